/** Items under ids that it gives out itself, or that its users choose. */
export class HandleMap<T = unknown> {
  private nextId: number;

  constructor(
    readonly items: Record<string | number, T | undefined> = {},
    start = 0,
  ) {
    this.nextId = start + 1;
  }

  addItem(item?: T): number;
  addItem<Id extends string | number>(id: Id, item: T): Id;
  addItem(...args: [item?: T] | [id: string | number, item: T]): string | number {
    if (args.length < 2) {
      // Ids that are already taken in a record passed to the constructor are skipped: with `{ 1:
      // 'taken' }` and start 0, the first id given out is 2.
      while (this.items[this.nextId] != null) this.nextId++;
      this.items[this.nextId] = args[0] as T;
      return this.nextId++;
    }
    const [id, item] = args as [string | number, T];
    // Null and undefined count as free, so an id that holds either can be taken again.
    if (this.items[id] != null) throw new Error(`ID clash: '${id}'`);
    this.items[id] = item;
    return id;
  }

  removeItem(id: string | number): void {
    delete this.items[id];
  }
}
