/*
 * Checks what a scene derives from its settings: projection and view matrices, hashes for lights
 * and reflections, clipping planes, and the events it hands to subscribers. Many tests ask whether
 * a change needs new programs or just a new picture, which needsPrograms tells from the scene's
 * branch mark. A new scene with one square is rendered before each test, so the marks of building
 * it are gone.
 */
import { mat4 } from 'gl-matrix';
import { createTestScene, quad } from '../display/test-scene';
import { spyOnErrors } from '../gl/test-context';
import type { TestScene } from '../display/test-scene';
import type { LightConfig } from '../types';

describe('scene node', () => {
  let scene: TestScene;
  beforeEach(() => {
    scene = createTestScene();
    scene.addNode(quad());
    scene.render();
  });
  afterEach(() => vi.restoreAllMocks());

  /** Which objects get new programs for a change. */
  function needsPrograms(change: () => void): boolean {
    // Clears marks left by earlier steps, so that what is read below comes from the change alone.
    scene.render();
    change();
    // Read before rendering, which clears the mark.
    const isMarked = scene.branchDirty;
    // The picture is drawn anew in either case, even when the programs stay.
    expect(scene.render()).toBe(true);
    return isMarked;
  }

  it('takes a projection’s defaults for what a call leaves out', () => {
    const perspective = (degrees: number, aspect: number) =>
      mat4.perspective(mat4.create(), (degrees * Math.PI) / 180, aspect, 0.1, 10000);
    // The angle is kept as given, but the matrix is built with no more than 120 degrees.
    scene.setProjection({ type: 'perspective', fov: 150, aspect: 1.5 });
    expect(scene.getProjection().fov).toBe(150);
    expect(scene.getProjectionMatrix()).toEqual(perspective(120, 1.5));
    scene.setProjection({ fov: 45 });
    // The aspect is back at 1 rather than at the 1.5 of the call before.
    expect(scene.getProjectionMatrix()).toEqual(perspective(45, 1));
    // For an unknown type the matrix is still the perspective one of 45 degrees, not 10. The pan
    // is multiplied from the left, so it shifts the projected picture, and its missing parts count
    // as 0.
    scene.setProjection({ type: 'fisheye', fov: 10, pan: { x: 0.5 } });
    const shifted = mat4.multiply(
      mat4.create(),
      mat4.fromTranslation(mat4.create(), [0.5, 0, 0]),
      perspective(45, 1),
    );
    expect(scene.getProjectionMatrix()).toEqual(shifted);
  });

  it('looks through the device’s matrix while there is one', () => {
    const turn = mat4.fromYRotation(mat4.create(), 1);
    scene.setCamera({ eye: [0, 0, 5], deviceMatrix: turn });
    const plain = mat4.fromTranslation(mat4.create(), [0, 0, -5]);
    // The device's matrix comes on the left, so it turns what the camera has already moved by -5.
    expect(scene.getViewMatrix()).toEqual(mat4.multiply(mat4.create(), turn, plain));
    scene.setDeviceMatrix(null);
    expect(mat4.equals(scene.getViewMatrix(), plain)).toBe(true);
  });

  // Each light adds a part, joined by slashes: its kind, s for specular, d for diffuse, and w or v
  // for world or view space. An ambient light adds an empty part, hence the slash at the end of
  // the second hash, and gives its colour to the ambient term instead.
  it.each<[LightConfig[], hash: string, ambient: number]>([
    [[{ mode: 'ambient', color: { r: 0.25 } }], '', 0.25],
    [[{}, { mode: 'ambient', color: { r: 1 } }], 'dirsdw/', 1],
    [
      [
        { mode: 'spot', specular: false },
        { space: 'view', diffuse: false },
      ],
      'spotdw/dirsv',
      0,
    ],
  ])('makes programs for the kinds of its lights: %j', (lights, hash, ambient) => {
    const { display } = scene.engine;
    // Three plain lights first, so that each case starts from a different hash.
    scene.setLights([{}, {}, {}]);
    expect(needsPrograms(() => scene.setLights(lights))).toBe(true);
    expect([display.lightHash, display._ambientColor[0]]).toEqual([hash, ambient]);
    // The same lights give the same hash, so the programs are kept.
    expect(needsPrograms(() => scene.setLights(lights))).toBe(false);
  });

  // The first row repeats the defaults, so nothing is new. The last changes only the transparency
  // mode, which costs a redraw but no programs.
  it.each([
    [false, 1, 1, false],
    [true, 1, 1, true],
    [false, 1, 2, false],
  ])('compiles anew for other fog (%s, %d), but for no transparency (%d)', (...values) => {
    const [fog, fogMode, transparencyMode, areNew] = values;
    const set = () => {
      scene.setFogEnabled(fog);
      scene.setFogMode(fogMode);
      scene.setTransparencyMode(transparencyMode);
    };
    expect(needsPrograms(set)).toBe(areNew);
    expect(needsPrograms(set)).toBe(false);
  });

  it('reports an unknown kind of light', () => {
    const onError = spyOnErrors();
    scene.setLights([{ mode: 'laser' }]);
    const message = "Light mode not supported - should be 'dir' or 'point' or 'spot' or 'ambient'";
    expect(onError.mock.calls).toEqual([[5, message]]);
  });

  it('finds a clipping plane by its distance or a point', () => {
    const n = new Float32Array([0, 0, 2]);
    // Spread into plain arrays, so that they compare with the literals below.
    const planes = () => scene.engine.display.clips.clips.map((plane) => [...plane.normalAndDist]);
    const cut = () =>
      scene.setClips([
        { n, d: 0, p: [0, 0, 1] },
        { n: [3, 0, 0], d: 2 },
      ]);
    expect(needsPrograms(cut)).toBe(true);
    // In the second plane the normal is brought to length 1, but the given distance of 2 isn't
    // divided by 3.
    expect(planes()).toEqual([
      [0, 0, 1, -1],
      [1, 0, 0, 2],
    ]);
    expect(needsPrograms(cut)).toBe(false);
    expect(needsPrograms(() => scene.setClips([{ n, fade: true }]))).toBe(true);
  });

  it('makes programs for reflections when the space changes that they lie in', () => {
    const log = vi.spyOn(console, 'log').mockReturnValue();
    const { display } = scene.engine;
    scene.createReflection('hall', { src: [] });
    scene.createReflection('park', { src: [] });
    scene.createReflection('lamp', { src: [], space: 'view' });
    // Plain objects inherit a member of this name, so a careless lookup would report that it
    // already exists.
    scene.createReflection('constructor', { src: [] });
    expect(needsPrograms(() => scene.activateReflection('hall'))).toBe(true);
    expect([display.reflectionsHash, display.lightmapsHash]).toEqual(['world', '']);
    // Both lie in world space, so the hash and the programs stay as they are.
    expect(needsPrograms(() => scene.activateReflection('park'))).toBe(false);
    expect(needsPrograms(() => scene.activateReflection('lamp'))).toBe(true);
    expect(needsPrograms(() => scene.destroyReflection('lamp'))).toBe(true);
    expect(display.reflectionsHash).toBe(';');
    expect(log).not.toHaveBeenCalled();
    // Each of these three calls names something missing or already there; it is logged, and
    // nothing is thrown.
    scene.activateReflection('lamp');
    scene.createReflection('hall', {});
    scene.destroyLightmap('hall');
    expect(log.mock.calls.flat()).toEqual([
      'Reflection not found: lamp',
      'Reflection already exists: hall',
      'Lightmap not found: hall',
    ]);
  });

  // A value is kept for later subscribers, who hear it as soon as they subscribe. With true as
  // third argument it reaches only those already there, so 'last' hears 1 and not 2. Unpublishing
  // tells the subscribers undefined and forgets the value, so the second 'once' waits for 3 and
  // misses 4.
  it('keeps what was last published for those who come later', () => {
    const heard: string[] = [];
    const hear = (name: string) => (data?: unknown) => heard.push(`${name} ${data}`);
    const first = scene.on('news', hear('first'));
    scene.publish('news', 1);
    scene.once('news', hear('once'));
    const late = scene.on('news', hear('late'));
    // Taking the entries out with splice leaves the list empty for the next round.
    expect(heard.splice(0)).toEqual(['first 1', 'once 1', 'late 1']);
    scene.off(first);
    scene.publish('news', 2, true);
    scene.on('news', hear('last'));
    expect(heard.splice(0)).toEqual(['late 2', 'last 1']);
    scene.off(late);
    scene.unpublish('news');
    scene.once('news', hear('once'));
    scene.publish('news', 3);
    scene.publish('news', 4);
    expect(heard).toEqual(['last undefined', 'last 3', 'once 3', 'last 4']);
  });

  // The new subscriber could hear the value twice, once as the kept one and once from the round of
  // calls still running.
  it('tells a subscriber once of the publication during which it came', () => {
    const heard = vi.fn();
    // Nothing has been published on this topic yet, so the callback can't run before handle has
    // its value.
    const handle = scene.on('news', () => {
      scene.off(handle);
      scene.on('news', heard);
    });
    scene.publish('news', 1);
    expect(heard).toHaveBeenCalledOnce();
    scene.publish('news', 2);
    expect(heard).toHaveBeenCalledTimes(2);
  });

  // Coordinates may be strings, which are turned into numbers, or come in an object. A miss gives
  // undefined and publishes nopick, and so does null, even though it names no place.
  it('picks at a place or as told, and publishes what was hit', () => {
    const published: string[] = [];
    scene.on('pick', () => published.push('pick'));
    scene.on('nopick', () => published.push('nopick'));
    expect([...scene.pick('12', '30')!.canvasPos!]).toEqual([12, 30]);
    expect([...scene.pick({ canvasPos: [40, 8] })!.canvasPos!]).toEqual([40, 8]);
    // With the square gone, the same place as before hits nothing.
    scene.removeNodes();
    expect(scene.pick(12, 30)).toBeUndefined();
    expect(scene.pick(null)).toBeUndefined();
    expect(published).toEqual(['pick', 'pick', 'nopick', 'nopick']);
  });
});
