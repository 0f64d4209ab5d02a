type Id = string | number;

/** Items by id. The id freed last is handed out first. */
export class IdMap<T> {
  private next: Id;
  private readonly prefix: string | null;

  /** Generated ids count up from a number, or from 0 behind a prefix. */
  constructor(
    readonly items: Record<Id, T> = Object.create(null),
    base: number | string = 0,
  ) {
    this.prefix = typeof base === 'string' ? base : null;
    this.next = typeof base === 'string' ? `${base}0` : base;
  }

  addItem(item: T): Id;
  addItem(id: Id, item: T): Id;
  addItem(...args: [T] | [Id, T]): Id {
    if (args.length === 1) {
      const id = this.takeNext();
      this.items[id] = args[0];
      return id;
    }
    const [id, item] = args;
    if (this.items[id]) throw new Error(`ID clash: '${id}'`);
    this.items[id] = item;
    return id;
  }

  removeItem(id: Id): T | undefined {
    const item = this.items[id];
    if (!item) return undefined;
    delete this.items[id];
    // Among numbers, there is nothing to count on from a name.
    if (this.prefix !== null) this.next = id;
    else if (Number.isFinite(+id)) this.next = +id;
    return item;
  }

  private takeNext(): Id {
    let id = this.next;
    for (;;) {
      this.next = this.follow(id);
      if (!this.items[id]) return id;
      id = this.next;
    }
  }

  private follow(id: Id): Id {
    if (this.prefix === null) return +id + 1;
    return this.prefix + ((parseInt(`${id}`.slice(this.prefix.length), 10) || 0) + 1);
  }
}
