/*
 * Checks which lights reach the scene, and when. Tests change `lights`, then call `getHanded`,
 * which runs one frame and returns the list passed to `setLights`, or undefined if nothing was
 * passed. The engine is started once, so all tests share one table of lights, which is put back to
 * the enabled defaults before each of them.
 */
import { Orvex } from '../orvex';
import type { LightConfig } from '../../render/types';
import { startEngine } from '../start-for-tests';

const { log, renderer } = Orvex;
const { lights } = renderer;
const lamp: LightConfig = { mode: 'point', pos: { x: 1, y: 2, z: 3 } };

/** The lights that the next frame hands to the scene, if it does. */
function getHanded(): LightConfig[] | undefined {
  const setLights = vi.spyOn(renderer.getScene(), 'setLights');
  // Spying again on a method that is already spied on gives the same spy, so the calls of earlier
  // frames must be dropped.
  setLights.mockClear();
  renderer.prepareFrame();
  return setLights.mock.lastCall?.[0].slice();
}

const paramsOf = (...lightIds: string[]) => lightIds.map((id) => lights.lights[id].params);

beforeAll(startEngine);
beforeEach(() => {
  vi.spyOn(log, 'error').mockReturnValue();
  vi.spyOn(log, 'warn').mockReturnValue();
  lights.removeCustomLights();
  // This also marks the list as changed, so the first frame of a test hands over a list.
  lights.restoreDefaults();
});
afterEach(() => vi.restoreAllMocks());

it('hands its lights over in order, and only when they have changed', () => {
  expect(getHanded()).toEqual(paramsOf('light0', 'light1', 'light2', 'light3'));
  // Both are on already, and 1 counts as true, so nothing changes.
  lights.setEnabled({ light0: true, light1: 1 });
  expect(getHanded()).toBeUndefined();
  lights.setEnabled({ light1: false, missing: true, light3: false });
  expect(log.error).toHaveBeenCalledWith(
    'Orvex.renderer.lights.setEnabled',
    'Light not found: missing',
  );
  expect(getHanded()).toEqual(paramsOf('light0', 'light2'));
  // Without `light1`, the place of `light2` goes from 2 to 1.
  expect(lights.lights['light2'].index).toBe(1);
});

it('keeps the lights of content apart from its own', () => {
  // Every plain object inherits a `constructor`, yet this id must count as free. The third record
  // clashes by its `lightId`; its key doesn't matter.
  lights.addLights({
    lamp: { lightId: 'lamp', enabled: true, params: lamp },
    constructor: { lightId: 'constructor' },
    double: { lightId: 'lamp', params: {} },
  });
  const message = 'The lightId already exists: lamp';
  expect(log.warn).toHaveBeenCalledExactlyOnceWith('Orvex.renderer.lights.addLights', message);
  expect(getHanded()?.at(-1)).toBe(lamp);
  lights.restoreDefaults();
  expect(getHanded()).toHaveLength(4);
  lights.setEnabled({ constructor: true });
  expect(getHanded()?.at(-1)).toEqual({});
  lights.removeCustomLights();
  expect(getHanded()).toHaveLength(4);
  expect(Object.keys(lights.lights)).toEqual(lights.defaultLightIds);
});

it('changes single parameters in the record that it was given', () => {
  const params = { ...lamp };
  lights.addLight({ lightId: 'lamp', enabled: true, params });
  // Uses up the change made by adding, so that the next list can only come from `setLight`.
  getHanded();
  lights.setLight({ lightId: 'lamp', specular: false, extra: 1 } as any);
  expect(params).toEqual({ ...lamp, specular: false });
  expect(getHanded()?.at(-1)).toBe(params);
  lights.setLight({ lightId: 'gone' });
  expect(log.error).toHaveBeenCalledWith('Light gone does not exist');
});

it('can leave the scene in the dark', () => {
  const { lights: defaults } = lights;
  lights.removeAllLights();
  expect(getHanded()).toEqual([]);
  // `removeAllLights` puts a new table in place, so the old one still holds the four entries,
  // which serve as records here.
  lights.addLights(defaults);
  expect(getHanded()).toHaveLength(4);
});
