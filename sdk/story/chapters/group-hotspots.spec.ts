/*
 * Checks which records groupHotspots puts together as one label. Short strings stand for lists of
 * records, so a row reads as input and expected groups; the last case uses whole records.
 */
import { EngineHotspot } from '../labels/engine-hotspot';
import { groupHotspots } from './group-hotspots';

/** One record a letter. A capital is shown, a small one hidden. */
function group(letters: string, place: Partial<EngineHotspot> = { primitiveIndex: 6 }): string {
  // A place that is passed in replaces the default triangle altogether.
  const records = [...letters].map((title) => {
    const shown = title === title.toUpperCase();
    return { objectId: 'heart', ...place, title, shown };
  });
  return groupHotspots(records)
    .map((label) => label.map(({ title }) => title).join(''))
    .join(' ');
}

describe('groupHotspots', () => {
  it.each([
    ['Aa', 'Aa'],
    ['AB', 'AB'],
    ['AaBb', 'Aa Bb'],
    ['ABCD', 'AB CD'],
    // A label with one state, and one with two.
    ['ABb', 'A Bb'],
    ['AaB', 'Aa B'],
  ])('makes labels of %s on one triangle', (records, labels) => {
    expect(group(records)).toBe(labels);
  });

  it('goes by the position where there is no triangle, or the first one', () => {
    expect(group('Aa', { pos: [1, 2, 3] })).toBe('Aa');
    expect(group('Aa', { primitiveIndex: 0, pos: [1, 2, 3] })).toBe('Aa');
    // Index 0 counts as no triangle, and without a position either, each record stays alone.
    expect(group('Aa', { primitiveIndex: 0 })).toBe('A a');
  });

  it('keeps other places, objects and kinds apart, in the order of the story', () => {
    const records: EngineHotspot[] = [
      { objectId: 'heart', pos: [1, 0, 0] },
      { objectId: 'heart', pos: [1.0001, 0, 0] },
      { objectId: 'heart', pos: [1.1, 0, 0] },
      { objectId: 'lung', pos: [1, 0, 0] },
      { objectId: 'lung', pos: [1, 0, 0], type: 'circle-plus' },
      { objectId: 'lung', pos: [1, 0, 0], type: 'circle-minus-label' },
    ];
    const [a, b, c, d, e, f] = records;
    // Rounded to three decimals, 1.0001 equals 1 but 1.1 doesn't. The plus and minus circles count
    // as one kind, apart from the plain record.
    expect(groupHotspots(records)).toEqual([[a, b], [c], [d], [e, f]]);
  });
});
