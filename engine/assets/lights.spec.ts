/*
 * Checks that a light library replaces the lights in the scene, and that a library without a
 * usable list leaves them alone. Each test starts with a single enabled light, added straight to
 * the renderer, against which the effect is measured.
 */
import { Orvex } from '../orvex';

const { log } = Orvex;
const { lights: libraries } = Orvex.assets;
const { lights } = Orvex.renderer;

describe('light libraries', () => {
  const done = vi.fn();
  const parse = (library: object) => libraries.parseLibrary('m/studio', library, {}, done);

  beforeEach(() => {
    lights.removeAllLights();
    lights.addLight({ lightId: 'sun', enabled: true, params: {} as any });
    done.mockClear();
    for (const level of ['error', 'warn'] as const) vi.spyOn(log, level).mockReturnValue();
  });
  afterEach(() => vi.restoreAllMocks());

  it('take the place of the lights that shine', () => {
    const params = { color: { r: 1, g: 0, b: 0 } } as any;
    // The record without an id and the null are skipped with an error each, and the two around
    // them are still added.
    parse({
      lights: [{ lightId: 'lamp', params }, { params }, null, { lightId: 'torch', params }],
    });
    const shining = Object.values(lights.lights).filter(({ enabled }) => enabled);
    expect(shining.map(({ lightId }) => lightId)).toEqual(['m/studio.lamp', 'm/studio.torch']);
    expect(log.error).toHaveBeenCalledTimes(2);
    // The id is taken, so this only warns; done is called all the same, or the loader would keep
    // waiting.
    parse({ lights: [] });
    expect(log.warn).toHaveBeenCalledOnce();
    expect(done).toHaveBeenCalledTimes(2);

    libraries.unloadLibrary('m/studio');
    expect(Object.keys(lights.lights)).toEqual(['sun']);
    // Unloading removes the library's own lights but does not switch the earlier ones back on.
    expect(lights.lights['sun'].enabled).toBe(false);
  });

  it.each([{}, { lights: 5 }])('leave them on when there are no others: %j', (library) => {
    parse(library);
    expect(lights.lights['sun'].enabled).toBe(true);
    expect(log.error).toHaveBeenCalledOnce();
    expect(done).toHaveBeenCalledOnce();
  });
});
