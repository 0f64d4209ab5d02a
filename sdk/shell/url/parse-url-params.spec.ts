/*
 * Tables of queries and what must come of them, first for the story's id and type, then for the
 * whole configuration. The first table sends its addresses through URLSearchParams, while the
 * second hands over plain records, as they are after decoding.
 */
import { environment } from '../environment/environment';
import { parseUrlParams } from './parse-url-params';
import { storyIdFromParams, storyTypeFromParams } from './story-params';

describe('the story of an address', () => {
  // Of the numbers after b, 62 becomes 10, and 123, which is 1 × 62 + 61, becomes 1z.
  // 9007199254740993 is one more than 2 to the power of 53: as a floating-point number it would be
  // rounded to an even neighbour and name another story.
  it.each([
    ['id=48Ab&be=other', '48Ab', 'bookmark'],
    ['id=production/maleAdult/heart.json', 'production/maleAdult/heart', 'module'],
    ['id=&be=ABC', 'ABC', 'bookmark'],
    ['b=62', '10', 'bookmark'],
    ['b=123', '1z', 'bookmark'],
    ['b=12abc', 'C', 'bookmark'],
    ['b=0', '', 'bookmark'],
    ['b=-5', '', 'bookmark'],
    ['b=x', '', 'bookmark'],
    ['b=9007199254740993', 'fFgnDxSe9', 'bookmark'],
    ['m=heart', 'production/maleAdult/heart', 'module'],
    ['m=heart&s=female', 'production/femaleAdult/heart', 'module'],
    ['m=production/maleAdult/heart&s=female', 'production/maleAdult/heart', 'module'],
    ['', '', 'bookmark'],
  ])('%s names %j, a %s', (address, id, type) => {
    const query = Object.fromEntries(new URLSearchParams(address));
    expect(storyIdFromParams(query)).toBe(id);
    expect(storyTypeFromParams(query)).toBe(type);
  });
});

describe('parseUrlParams', () => {
  // Expected colours are one flat list with four numbers for each: red, green, blue and opacity.
  const gradient = (...colors: number[]) => ({
    colors,
    gradientType: 'radial',
    colorStops: [0, 100],
  });

  // The row with valueOf is there because a plain object would find an inherited function under
  // that name, where the Map of parsers finds nothing. A camera's fourth triple is ignored.
  it.each<[Record<string, string>, object]>([
    [{}, { type: 'bookmark', id: '' }],
    [{ id: '1234' }, { type: 'bookmark', id: 1234 }],
    [
      { 'ui-info': 'FALSE', 'ui-all': 'True' },
      { 'ui-info': false, 'ui-all': true },
    ],
    [
      { 'label-scale': '1.5', a: '0x10', b: '', lang: 'En' },
      { 'label-scale': 1.5, a: 16, b: '', lang: 'En' },
    ],
    [{ 'load-rotate': '10' }, { 'load-rotate': 10 }],
    [{ 'load-rotate': 'true' }, { 'load-rotate': true }],
    [{ camera: '1,2,3' }, { camera: { eye: { x: 1, y: 2, z: 3 }, look: null, up: null } }],
    [
      { camera: '1,2,3,4,5,6,0,1,0,7,7,7' },
      {
        camera: { eye: { x: 1, y: 2, z: 3 }, look: { x: 4, y: 5, z: 6 }, up: { x: 0, y: 1, z: 0 } },
      },
    ],
    [{ camera: '1,2' }, { camera: null }],
    [{ camera: '1,x,3' }, { camera: null }],
    [{ background: '' }, { background: null }],
    [{ background: '0,0,0,0' }, { background: gradient(0, 0, 0, 0, 0, 0, 0, 0) }],
    [{ bgstd: '1,2,3,4,5,6' }, { background: gradient(1, 2, 3, 1, 4, 5, 6, 1) }],
    [
      { bgstd: '', 'background.colors': 'rgba(300, 2, 3, 0.5),rgba(4, 5, 6, 1)' },
      { background: gradient(255, 2, 3, 0.5, 4, 5, 6, 1) },
    ],
    [{ background: 'red,#0000ff' }, { background: gradient(255, 0, 0, 1, 0, 0, 255, 1) }],
    [{ background: 'nonsense' }, { background: gradient(0, 0, 0, 0, 0, 0, 0, 0) }],
    [{ background: 'lab(50 40 59)' }, { background: gradient(0, 0, 0, 0, 0, 0, 0, 0) }],
    [{ valueOf: '1' }, { valueOf: 1 }],
  ])('reads %j', (query, expected) => {
    // Only the expected fields are compared, so a row needn't repeat type and id.
    expect(parseUrlParams(query)).toMatchObject(expected);
  });

  it('leaves out what says nothing, and warns once of what is out of date', () => {
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    const config = parseUrlParams({ pre: '1', 'load-rotate': 'fast', dd: '2', bgstd: '' });
    // An exact comparison, unlike the table's, since it must show which names are gone. The empty
    // bgstd stays as text but gives no background.
    expect(config).toEqual({ type: 'bookmark', id: '', bgstd: '' });
    expect(warn.mock.calls).toEqual([
      [
        'The following URL parameters have been deprecated: "pre", "dd"\n' +
          `Please contact ${environment.supportEmail} for more information.`,
      ],
    ]);
    vi.restoreAllMocks();
  });
});
