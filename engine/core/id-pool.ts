/** Hands out ids and takes them back: a prefix with the lowest free number, or an id that the caller has chosen. */
export class IDPool {
  private readonly prefix: string;
  private readonly slots: boolean[] = [];
  private readonly generatedIds = new Set<string>();
  private readonly explicitIds = new Set<string>();

  constructor({ prefix = 'id' }: { prefix?: string } = {}) {
    this.prefix = prefix;
  }

  getId(id?: string): string {
    if (id) {
      if (this.containsId(id)) throw new Error(`ID already in use: ${id}`);
      this.explicitIds.add(id);
      return id;
    }
    let slot = 0;
    while (this.slots[slot] || this.explicitIds.has(this.prefix + slot)) slot++;
    this.slots[slot] = true;
    this.generatedIds.add(this.prefix + slot);
    return this.prefix + slot;
  }

  containsId(id: string): boolean {
    return this.explicitIds.has(id) || this.generatedIds.has(id);
  }

  putId(id: string): void {
    if (this.explicitIds.delete(id) || !this.generatedIds.delete(id)) return;
    this.slots[+id.slice(this.prefix.length)] = false;
  }
}
