/*
 * Stores items under given or counted ids in a record that the caller can supply and read
 * directly; a taken id is reported, then overwritten.
 */
import { errors, Plexora_error } from './errors';

/** Items by id. Ids that it makes itself count upwards and never come twice. */
export class Plexora_Map<T> {
  private nextId: number;

  constructor(
    readonly items: Record<string | number, T> = [] as unknown as Record<string | number, T>,
    baseId = 0,
  ) {
    this.nextId = baseId + 1;
  }

  addItem(item: T): number;
  addItem(id: string | number, item: T): string | number;
  addItem(...args: [T] | [string | number, T]): string | number {
    if (args.length === 1) {
      // Given ids can lie ahead of the counter: with 3 taken, it goes from 2 to 4.
      while (this.items[this.nextId]) this.nextId++;
      this.items[this.nextId] = args[0];
      return this.nextId++;
    }
    const [id, item] = args;
    if (this.items[id]) Plexora_error.fatalError(errors.ID_CLASH, `ID clash: '${id}'`);
    this.items[id] = item;
    return id;
  }

  removeItem(id: string | number): void {
    delete this.items[id];
  }
}
