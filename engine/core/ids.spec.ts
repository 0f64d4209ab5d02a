/*
 * Checks through the public `Orvex` object how ids are handed out, freed and refused, and how a
 * component replays its last publication to late subscribers. The id tests start from a new map or
 * pool and compare whole runs of ids, so the order of adding and removing is what counts. The
 * topic test does the same with a list of what the listeners heard.
 */
import { Orvex } from '../orvex';

const { utils } = Orvex;

describe('id map', () => {
  it('counts up, and hands out the id that was freed last', () => {
    const map = new utils.Map<string>({}, 10);
    const add = () => map.addItem('item');
    expect([add(), add(), add()]).toEqual([10, 11, 12]);
    expect(map.removeItem(10)).toBe('item');
    map.removeItem(11);
    expect(map.removeItem(11)).toBeUndefined();
    // Freeing 10 and then 11 leaves the count at 11. As 12 is still taken, 13 follows, and 10
    // stays free.
    expect([add(), add(), add()]).toEqual([11, 13, 14]);
  });

  it('counts behind a prefix, past ids that are taken', () => {
    const map = new utils.Map<string>({}, 'node');
    const add = () => map.addItem('item');
    expect([add(), add(), map.addItem('node3', 'own')]).toEqual(['node0', 'node1', 'node3']);
    expect([add(), add()]).toEqual(['node2', 'node4']);
    expect(() => map.addItem('node3', 'other')).toThrow("ID clash: 'node3'");
    expect(map.items['node3']).toBe('own');
  });

  it('goes on counting after a named item has left', () => {
    const map = new utils.Map<string>();
    expect(map.removeItem('constructor')).toBeUndefined();
    map.addItem('constructor', 'item');
    // The name is no number, so the count stays at 0.
    map.removeItem('constructor');
    expect([map.addItem('a'), map.addItem('b')]).toEqual([0, 1]);
  });
});

it('hands out the lowest free id that nobody has chosen', () => {
  const pool = new utils.IDPool();
  expect([pool.getId(), pool.getId(), pool.getId('id2'), pool.getId()]).toEqual([
    ...['id0', 'id1', 'id2', 'id3'],
  ]);
  for (const id of ['id0', 'id2']) {
    expect(() => pool.getId(id)).toThrow(`ID already in use: ${id}`);
    pool.putId(id);
    expect(pool.containsId(id)).toBe(false);
    expect(pool.getId()).toBe(id);
  }
  pool.putId('unknown');
  // Putting back an id that was not given out frees nothing.
  expect(pool.getId()).toBe('id4');
});

it('remembers the last publication of a topic, unless told to forget it', () => {
  const component = new Orvex.Component();
  const heard: string[] = [];
  const hear = (name: string) => (value: unknown) => void heard.push(`${name} ${value}`);
  component.publish('topic', 1);
  component.publish('topic', 2, true);
  const leaving = hear('leaving');
  component.once('topic', hear('once'));
  // Runs at once with the remembered 1, before `leaving` listens, and again at 3, where it removes
  // `leaving` before its turn.
  const handle = component.on('topic', () => component.off('topic', leaving));
  component.on('topic', leaving);
  component.publish('topic', 3);
  component.off(handle);
  component.publish('topic', 4);
  expect(heard).toEqual(['once 1', 'leaving 1']);
});
