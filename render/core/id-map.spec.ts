/*
 * Covers both ways to add an item: under an id that the map makes, and under a given one that may
 * be taken.
 */
import { Plexora_error } from './errors';
import { Plexora_Map } from './id-map';

describe('id map', () => {
  it('makes ids that are free and never come again', () => {
    const map = new Plexora_Map<string>();
    map.addItem(3, 'explicit');
    const ids = ['a', 'b', 'c'].map((item) => map.addItem(item));
    // Freeing 2 leaves the counter alone, so 'd' gets 5.
    map.removeItem(2);
    expect([...ids, map.addItem('d')]).toEqual([1, 2, 4, 5]);
    expect(new Plexora_Map<string>(undefined, 8).addItem('e')).toBe(9);
  });

  it('reports an id that is taken, and gives it to the new item', () => {
    const fatalError = vi.spyOn(Plexora_error, 'fatalError').mockImplementation(() => {});
    // A plain array would inherit 'constructor' and report a clash at the first add.
    const map = new Plexora_Map<string>(Object.create(null));
    map.addItem('constructor', 'old');
    expect(fatalError).not.toHaveBeenCalled();
    expect(map.addItem('constructor', 'new')).toBe('constructor');
    expect(fatalError.mock.calls).toEqual([[13, "ID clash: 'constructor'"]]);
    expect(map.items['constructor']).toBe('new');
  });
});
