/** Takes the place of a page storage that the browser forbids. */
export class MemoryStorage implements Storage {
  /**
   * A Map keeps the order of insertion, and setting a key again leaves it in its place, so
   * key(index) stays steady.
   */
  private readonly items = new Map<string, any>();

  get keys(): string[] {
    return [...this.items.keys()];
  }
  get length(): number {
    return this.items.size;
  }
  clear(): void {
    this.items.clear();
  }
  getItem(key: string): any {
    return this.items.get(key);
  }
  key(index: number): string | null {
    // Past the last key the list gives undefined, which becomes the null that Storage asks for.
    return this.keys[index] ?? null;
  }
  removeItem(key: string): void {
    this.items.delete(key);
  }
  setItem(key: string, value: unknown): void {
    this.items.set(key, value);
  }
}
