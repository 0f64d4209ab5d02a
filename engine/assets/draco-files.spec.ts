/*
 * Runs Draco loading against mocked workers, so that each test decides when and how a decoder
 * answers. The workers are created once, when the engine starts, and both the turn of the decoders
 * and the ids still awaiting an answer carry over from one test to the next. The tests therefore
 * depend on running in the order written.
 */
import { Orvex } from '../orvex';
import { startEngine } from '../start-for-tests';
import { files } from './test-files';

const { log, workers } = Orvex;
const { geometries } = Orvex.assets;

/** Decoders that do what the test tells them. */
const decoders: any[] = [];

describe('Draco files', () => {
  const answers: any[] = [];
  const load = (id: string) =>
    geometries.parseAsset(id, files.dracoGeometry([1, 2, 3]), (asset) => answers.push(asset));
  const mesh = {
    positions: Uint16Array.of(0, 0, 0, 1, 0, 0, 0, 1, 0),
    indices: Uint8Array.of(0, 1, 2),
  };

  beforeAll(() => {
    // Both mocks must be in place before the engine starts, as geometries.init reads the parameter
    // and loads its two workers.
    vi.spyOn(Orvex.request, 'getSearchParam').mockReturnValue('true');
    vi.spyOn(workers, 'loadWorker').mockImplementation(() => {
      const decoder = { postMessage: vi.fn() };
      decoders.push(decoder);
      return decoder as any;
    });
    startEngine();
  });
  beforeEach(() => {
    answers.length = 0;
    vi.spyOn(log, 'error').mockClear().mockReturnValue();
  });

  it('go to two decoders in turn, with what makes their numbers real', () => {
    for (const name of ['a', 'b', 'c']) load(`m/${name}`);
    const posted = decoders.map(({ postMessage }) => postMessage.mock.calls);
    expect(posted.map((calls) => calls.map(([[, id]]: any) => id))).toEqual([
      ['m/a', 'm/c'],
      ['m/b'],
    ]);
    const [[payload, id, context], [bytes]] = posted[0][0];
    expect([...payload]).toEqual([1, 2, 3]);
    expect(payload.buffer).toBe(bytes);
    expect([...context.positionScale, ...context.uvTranslates[1]]).toEqual([10, 10, 10, 5, 6]);

    const geometry = { ...context.geometry, ...mesh };
    decoders[0].onmessage({ data: [1, id, { ...context, geometry }] });
    expect(answers).toEqual([geometries.geometries['m/a']]);
    // For x, stored 0 and 1 become 0 * 10 + 1 = 1 and 1 * 10 + 1 = 11; y is moved by 2 instead.
    expect(answers[0].boundary).toMatchObject({ xmin: 1, xmax: 11, ymin: 2, ymax: 12 });
    expect(geometries.getCompressionStats()).toEqual({ compressed: 1, uncompressed: 0 });
  });

  it.each([
    ['can not decode the mesh', [0, 'm/b', 'no mesh'], 'no mesh : m/b'],
    ['sends something odd', [1, 'm/c', null], expect.stringContaining(' : m/c')],
  ])('are answered when a decoder %s', (_, data, message) => {
    // Answers are matched by id alone, so the first decoder can reply for m/b, which was posted to
    // the second.
    decoders[0].onmessage({ data });
    expect(answers).toEqual([null]);
    expect(log.error).toHaveBeenCalledExactlyOnceWith('Orvex.assets.geometries', message);
  });

  it('do without a decoder that can not start', () => {
    // Three earlier loads leave the second decoder next in turn, so it gets m/d and the first gets
    // m/e.
    for (const name of ['d', 'e']) load(`m/${name}`);
    const [broken, working] = decoders;
    broken.onerror({ message: 'not found' });
    expect(answers).toEqual([null]);
    load('m/f');
    expect(working.postMessage.mock.lastCall[0][1]).toBe('m/f');
    working.onerror({ message: 'not found' });
    // The second decoder still owed m/d and m/f, which adds two nulls to the one for m/e.
    expect(answers).toEqual([null, null, null]);
    expect(() => load('m/g')).toThrow('No Draco decoder');
  });
});
