/*
 * Draws small scenes with the real engine, reads pixels back and compares them with values worked
 * out by hand. The engine starts once for all tests, so each has to leave the picture size and the
 * effects as it found them; the hooks clear the effects and the objects. Most checks rest on
 * alpha, which is 0 where nothing is drawn and 255 on an opaque cube. The shadow tests also swap
 * the pictures that get loaded.
 */
import { Orvex } from '../../orvex';
import { createCube } from '../../scene/cube-for-tests';
import type { SceneObject } from '../../scene/scene-object';
import { startEngine } from '../../start-for-tests';
import type { PostprocessEntry } from '../postprocess';

const { renderer, scene } = Orvex;
const { camera, canvas, groundShadow, postprocess } = renderer;
const effects = postprocess.effects as Record<string, any>;

const SIZE = 64;
const GREY = 128;

type Place = [x: number, y: number];

/** Places count from the top left. */
function read(...places: Place[]) {
  // Half a pixel further lies the middle of the pixel, clear of its borders.
  const pixels = places.map(([x, y]) => ({ x: x + 0.5, y: y + 0.5, r: 0, g: 0, b: 0, a: 0 }));
  renderer.getScene().readPixels(pixels, pixels.length);
  return pixels;
}

const readRow = (y: number) => read(...Array.from({ length: SIZE }, (_, x): Place => [x, y]));
const readColumn = () => read(...Array.from({ length: SIZE }, (_, y): Place => [32, y]));
const use = (...entries: PostprocessEntry[]) => postprocess.parse(entries);

function look(eye: [x: number, y: number, z: number]): void {
  const [x, y, z] = eye;
  camera.setLookAt({ eye: { x, y, z }, look: { x: 0, y: 0, z: 0 } });
  renderer.prepareFrame();
  renderer.prepareFrame();
}

beforeAll(startEngine);
afterEach(() => {
  postprocess.parse([]);
  scene.graph.destroySubtree(scene.rootObjects);
});

describe('on a grey half of the picture', () => {
  // From the front x runs to the left, so the cube fills the picture's right half.
  beforeEach(() => {
    createCube('half', { scale: { x: 50, y: 100, z: 1 }, translate: { x: -50 } });
    look([0, 0, -50]);
  });

  // The coefficient is multiplied by 100 and capped at 20, and the middle pixel comes on top: 0.9
  // would be 90 taps, but gives 20 + 1.
  it.each([
    { entry: { blur: 0 }, taps: 1 },
    { entry: {}, taps: 11 },
    { entry: { blur: 0.9 }, taps: 21 },
  ])('blur $entry takes the mean of $taps pixels', ({ entry, taps }) => {
    use({ effect: 'blur', ...entry });
    const reach = (taps - 1) / 2;
    const row = readRow(9);
    // The edge lies between 31 and 32. With 11 taps the reach is 5: pixel 26 sees up to 31 and
    // stays empty, while pixel 37 sees from 32 on and stays full.
    expect(row[31 - reach].a).toBe(0);
    expect(row[32 + reach].a).toBe(255);
    // Pixel 32 sees itself and `reach` more pixels of the cube: 6 of 11 give an alpha of 139 and a
    // red of 70. A precision of -0.5 allows a difference of about 1.6.
    expect(row[32].a).toBeCloseTo((255 * (reach + 1)) / taps, -0.5);
    expect(row[32].r).toBeCloseTo((GREY * (reach + 1)) / taps, -0.5);
  });

  it('radial blur leaves a disc sharp', () => {
    // Each pair lies on both sides of the cube's edge, near the top, in the middle and near the
    // bottom. A jump in alpha of more than 200 between neighbours means that no blur has spread
    // it.
    const isSharp = () => {
      const pixels = read([31, 2], [32, 2], [31, 32], [32, 32], [31, 61], [32, 61]);
      const [top, middle, bottom] = [0, 2, 4].map((i) => pixels[i + 1].a - pixels[i].a > 200);
      return { top, middle, bottom };
    };
    use({ effect: 'radialBlur', radius: 0.5, blur: 0.3 });
    expect(isSharp()).toEqual({ top: false, middle: true, bottom: false });
    // The expected results fit a height that runs from 1 at the top to -1 at the bottom. Seen from
    // the top, the middle is 1 away and the lowest pair about 1.9, so a radius of 1.5 takes in
    // just the first.
    effects['radialBlur'].setCenter(0, 1);
    expect(isSharp()).toEqual({ top: true, middle: false, bottom: false });
    effects['radialBlur'].setRadius(1.5);
    expect(isSharp()).toEqual({ top: true, middle: true, bottom: false });
  });

  // 255 * (128 / 255) ^ (1 / 2.2) is 186. At half opacity 93 is expected, half of that: the
  // correction has to work on the colour before it is multiplied by alpha, or the result would be
  // about 136.
  it.each([
    { entry: {}, opacity: 1, value: 186 },
    { entry: {}, opacity: 0.5, value: 93 },
    { entry: { toneMap: true }, opacity: 1, value: 155 },
    { entry: { gamma: 1 }, opacity: 1, value: GREY },
  ])(
    'gamma correction $entry makes $value of it at an opacity of $opacity',
    ({ entry, opacity, value }) => {
      (scene.objects['half'] as SceneObject).setOpacity(opacity);
      use({ effect: 'gammaCorrect', ...entry });
      const [{ r, a }] = read([40, 9]);
      expect(Math.abs(r - value)).toBeLessThan(2);
      expect(Math.abs(a - 255 * opacity)).toBeLessThan(2);
    },
  );

  it('effects change with their setters, and go back to their defaults', () => {
    use({ effect: 'gammaCorrect', gamma: 1 });
    effects['gammaCorrect'].setGamma(2.2);
    expect(read([40, 9])[0].r).toBeGreaterThan(180);
    use({ effect: 'blur', blur: 0.9 });
    // Without a value of its own, the second entry must not keep the 0.9 of the first.
    use({ effect: 'blur' });
    expect(effects['blur'].blurCoefficient).toBe(0.1);
  });

  it('steps by pixels of the new size after a resize', () => {
    const parent = canvas.canvas!.parentElement!;
    use({ effect: 'blur' }, { effect: 'fxaa' }, { effect: 'sao' });
    parent.style.width = '32px';
    renderer.resize();
    // These stages hold their own arrays of pixel steps, which `resize` has to bring up to date
    // without a new `parse`.
    for (const id of ['blurHorizontal', 'fxaa', 'saohblur', 'sao']) {
      const stage = renderer.getScene().getPostProcessStage(id) as any;
      expect((stage.uniforms ?? stage.config.uniforms).uTexelOffset[0], id).toBe(1 / 32);
    }
    // The other tests count on a picture 64 pixels wide.
    parent.style.width = '64px';
    renderer.resize();
  });
});

describe('anti-aliasing', () => {
  it('smooths the steps of a slanted edge, and nothing else', () => {
    const scale = { x: 50, y: 200 };
    createCube('slanted', { scale, pivot: { x: 1 }, translate: { x: -1 }, rotate: { z: 75 } });
    look([0, 0, -50]);
    const plain = readRow(32);
    use({ effect: 'fxaa' });
    const smooth = readRow(32);
    // The row may begin on the cube or beside it. If the first filled pixel is 0, the edge is at
    // the first empty one instead.
    const edge = plain.findIndex(({ a }) => a) || plain.findIndex(({ a }) => !a);
    const changes = smooth.map(({ g }, x) => Math.abs(g - plain[x].g));
    const isNear = (x: number) => Math.abs(x - edge) < 8;
    // At least two pixels next to the edge have to change clearly, and beyond 8 pixels from it not
    // one may change at all.
    expect(changes.filter((change, x) => change > 8 && isNear(x)).length).toBeGreaterThan(1);
    expect(changes.every((change, x) => !change || isNear(x))).toBe(true);
  });
});

describe('ambient occlusion', () => {
  it('darkens the corner between two surfaces', () => {
    createCube('floor', { scale: { x: 9, y: 1, z: 9 }, translate: { y: -1 } });
    createCube('wall', { scale: { x: 9, y: 9, z: 1 }, translate: { y: 9, z: 8 } });
    look([0, 8, -12]);
    // The first point lies where the floor meets the wall, the second out on the open floor.
    const places = [7, -2].map((z): Place => {
      const [x, y] = renderer.worldPositionToCanvas([0, 0, z], [0, 0]);
      return [Math.floor(x), Math.floor(y)];
    });
    // With a cutoff of 0 even slight occlusion darkens, so the corner doesn't have to pass a
    // threshold first.
    use({ effect: 'sao', sampleRadius: 3, intensity: 5, cutoff: 0 });
    const [corner, floor] = read(...places);
    expect(corner.r).toBeLessThan(GREY - 20);
    expect(floor.r).toBeGreaterThan(GREY - 10);
    expect(corner.a).toBe(255);
  });

  it('leaves nothing behind when the corner moves away', () => {
    createCube('floor', { scale: { x: 99, y: 1, z: 99 }, translate: { y: -1 } });
    createCube('wall', { scale: { x: 99, y: 9, z: 1 }, translate: { y: 9, z: 8 } });
    use({ effect: 'sao', sampleRadius: 3, intensity: 5, cutoff: 0 });
    look([0, 8, -12]);
    expect(readColumn().some(({ r }) => r < GREY - 20)).toBe(true);
    // From high above, the places that were dark have to be written again with no occlusion, also
    // where the shader skips its samples.
    look([0, 80, -1]);
    expect(readColumn().every(({ r }) => r > GREY - 3)).toBe(true);
  });
});

describe('ground shadow', () => {
  /** A picture of one colour stands for those of the app. */
  function createPicture(red: number): string {
    const element = document.createElement('canvas');
    element.width = element.height = 4;
    const context = element.getContext('2d')!;
    context.fillStyle = `rgb(${red}, ${red}, ${red})`;
    context.fillRect(0, 0, 4, 4);
    return element.toDataURL();
  }

  const addresses: string[] = [];

  beforeEach(() => {
    // Fetched before the spy takes its place, as the replacement needs the real setter to load
    // anything.
    const source = Object.getOwnPropertyDescriptor(HTMLImageElement.prototype, 'src')!;
    vi.spyOn(HTMLImageElement.prototype, 'src', 'set').mockImplementation(function (
      this: HTMLImageElement,
      address: string,
    ) {
      addresses.push(address);
      // Unblurred pictures become white and the others mid-grey, so the strength of the shadow
      // tells which one was used.
      source.set!.call(this, createPicture(address.includes('blur_0') ? 255 : 128));
    });
    // The view reaches as far as the objects do.
    createCube('pole', { scale: { x: 0.01, y: 15, z: 0.01 } });
    look([0, 50, -1]);
  });
  afterEach(() => {
    groundShadow.destroy();
    vi.restoreAllMocks();
  });

  const update = { opacity: 0.5, translation: [0, -10, 0], scale: 20, blurAmount: 0 };
  const readColor = (point: [number, number, number]) => {
    const [x, y] = renderer.worldPositionToCanvas(point, [0, 0]);
    return read([Math.floor(x), Math.floor(y)])[0];
  };
  const readAlpha = (point: [number, number, number]) => readColor(point).a;

  it('is as strong as its picture and its opacity say, within its square', async () => {
    groundShadow.init();
    groundShadow.update(update);
    // Nothing shows yet, as the picture is still loading; hence the waiting in the next step.
    expect(readAlpha([5, -10, 5])).toBe(0);
    // White at an opacity of 0.5 gives 128. A scale of 20 reaches 10 to each side, so 8 lies
    // within the square and 13 outside.
    await vi.waitFor(() => expect(readAlpha([8, -10, 8])).toBeCloseTo(128, -0.5));
    expect(readAlpha([13, -10, 8])).toBe(0);
    groundShadow.update({ ...update, opacity: 0 });
    expect(readAlpha([8, -10, 8])).toBe(0);
    groundShadow.update({ ...update, opacity: 1, blurAmount: 0.3 });
    // Again 128, but now from the grey picture at full opacity.
    await vi.waitFor(() => expect(readAlpha([8, -10, 8])).toBeCloseTo(128, -0.5));
  });

  it('is black also where light falls on it', async () => {
    const dir = { x: 0, y: -15, z: -40 };
    renderer.lights.addLight({ lightId: 'lamp', enabled: true, params: { mode: 'dir', dir } });
    groundShadow.init();
    groundShadow.update({ ...update, scale: 60 });
    look([0, 5, -40]);
    await vi.waitFor(() => expect(readAlpha([0, -10, 0])).toBeGreaterThan(0));
    expect(readColor([0, -10, 0]).r).toBe(0);
    renderer.lights.removeLight('lamp');
  });

  it('is seen whole, however far it reaches beyond the model', async () => {
    groundShadow.init();
    groundShadow.update({ ...update, scale: 60 });
    look([0, 5, -40]);
    await vi.waitFor(() => expect(readAlpha([0, -10, -12])).toBeCloseTo(128, -0.5));
    // A scale of 60 reaches 30 to each side, so 28 is still just within.
    expect(readAlpha([0, -10, 28])).toBeCloseTo(128, -0.5);
  });

  it('keeps its picture, also that of 0, through an end and a new start', () => {
    groundShadow.init();
    groundShadow.update(update);
    groundShadow.init();
    // One end has to be enough, though `init` has run twice.
    groundShadow.destroy();
    expect(readAlpha([8, -10, 8])).toBe(0);
    addresses.length = 0;
    groundShadow.init();
    groundShadow.update(update);
    // Read without waiting: the picture has to be there from an earlier load, and the empty list
    // shows that it wasn't requested again.
    expect(readAlpha([8, -10, 8])).toBeCloseTo(128, -0.5);
    expect(addresses).toEqual([]);
  });
});
