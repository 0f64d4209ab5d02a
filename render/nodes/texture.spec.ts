/*
 * Checks texture nodes mostly by the pixels that a test scene shows, and otherwise by core fields,
 * reported errors and statistics. `textured` wraps the given nodes, or one quad that fills the
 * scene, in a texture node, and `mapped` supplies the texture coordinates. Tests about the order
 * of arrival hold pictures back with `holdPictures` and let them in by address. Those about a lost
 * context go through `loseContext` and then look at the pixels again.
 */
import { Plexora_error } from '../core/errors';
import { createTestScene, expectPixel, quad, type Pixel } from '../display/test-scene';
import type { NodeConfig } from '../types';
import { holdPictures, loseContext, paint, paintURL } from './test-pictures';
import type { TextureMap } from './texture';

const RED: Pixel = [255, 0, 0, 255];
const GREEN: Pixel = [0, 255, 0, 255];
const BLUE: Pixel = [0, 0, 255, 255];
/**
 * What a layer shows before its picture has come, unless the config names a `preloadColor`.
 */
const GREY: Pixel = [147, 147, 147, 255];

type Place = Parameters<typeof quad>[0];

/** A quad with the whole picture on it, the right way up. */
const mapped = (place: Place = {}, size = 1): NodeConfig =>
  quad(place, { uvs: [[0, 0, size, 0, size, size, 0, size]] });

const textured = (config: NodeConfig, ...nodes: NodeConfig[]): NodeConfig => ({
  type: 'texture',
  ...config,
  nodes: nodes.length ? nodes : [mapped()],
});

/** Red above blue. */
const picture = () => paint(64, 64, ['red'], ['blue']);

/** The same, compressed: a DDS file of 8 by 8 texels. A whole chain has 4 levels. */
function createDDS(numLevels: number): Uint8Array {
  const RED_BLOCK = [0x00, 0xf8, 0x1f, 0x00, 0, 0, 0, 0];
  const BLUE_BLOCK = [0x1f, 0x00, 0x00, 0xf8, 0, 0, 0, 0];
  // The first level has two rows of two blocks, red above blue. The smaller levels are all red, so
  // a blue pixel can only come from the first one.
  const levels = [[RED_BLOCK, RED_BLOCK, BLUE_BLOCK, BLUE_BLOCK], [RED_BLOCK], [RED_BLOCK]];
  // `flat(2)` joins levels and blocks into one list of bytes: 4 levels make 4 + 1 + 1 + 1 = 7
  // blocks of 8 bytes, 56 in all, and 1 level makes 32.
  const blocks = [...levels, [RED_BLOCK]].slice(0, numLevels).flat(2);
  const file = new Uint8Array(128 + blocks.length);
  // A view of the 128 bytes before the blocks as 32 words, so the offset 20 below counts words and
  // not bytes.
  const header = new Uint32Array(file.buffer, 0, 32);
  header.set([0x20534444, 124, 0x20000, 8, 8, 0, 0, numLevels]);
  header.set([4, 0x31545844], 20);
  file.set(blocks, 128);
  return file;
}

function spyOnErrors() {
  // The stub returns, so the code after a reported error keeps running and a test can see what it
  // leaves behind.
  return vi.spyOn(Plexora_error, 'fatalError').mockImplementation(() => {});
}

describe('texture node', () => {
  // Runs after a failed test too, so that no spy on errors or uploads reaches the next one.
  afterEach(() => {
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });

  it('shows a texel, then a preview, then the picture, whatever else arrives', async () => {
    const arrive = holdPictures();
    const [src, preloadSrc] = [paintURL(64, 64, ['red']), paintURL(4, 4, ['lime'])];
    // Without `a` the texel is opaque. The left quad takes this blue, while the right one names no
    // colour and starts grey.
    const config = { src, preloadSrc, preloadColor: { r: 0, g: 0, b: 1 } };
    const scene = createTestScene();
    scene.addNode(textured(config, mapped({ right: 0 })));
    scene.addNode(textured({ src, preloadSrc }, mapped({ left: 0 })));
    expectPixel(scene, -0.5, 0, BLUE);
    expectPixel(scene, 0.5, 0, GREY);
    await arrive(preloadSrc);
    expectPixel(scene, -0.5, 0, GREEN);
    await arrive(src);
    expectPixel(scene, -0.5, 0, RED);
    // The preview comes once more, after the picture. `isLoaded` is set by then, so it must change
    // nothing.
    await arrive(preloadSrc);
    expectPixel(scene, -0.5, 0, RED);
  });

  it('shows the picture that was set last, not the one that came last', async () => {
    const arrive = holdPictures();
    const [first, second] = [paintURL(4, 4, ['red']), paintURL(4, 4, ['lime'])];
    const scene = createTestScene();
    const texture = scene.addNode(textured({ src: first })) as TextureMap;
    texture.setSrc(second);
    await arrive(second);
    // `core.src` already holds the second address, so the first picture fails the comparison in
    // `loadPicture` although it comes last.
    await arrive(first);
    expectPixel(scene, 0, 0, GREEN);
  });

  it('repeats pictures with sides of powers of two, and shows the others once', () => {
    const scene = createTestScene();
    const columns = (size: number) => paint(size, size, ['red', 'lime']);
    // With a size of 2 the coordinates run from 0 to 2 across the quad. At x = 0.25 that is 1.25:
    // a repeated picture shows its place 0.25, which is red, and a clamped one its right edge,
    // which is green. At x = -0.75 it is 0.25, red either way.
    scene.addNode(textured({ image: columns(32) }, mapped({ bottom: 0 }, 2)));
    scene.addNode(textured({ image: columns(30) }, mapped({ top: 0 }, 2)));
    expectPixel(scene, 0.25, 0.5, RED);
    expectPixel(scene, 0.25, -0.5, GREEN);
    expectPixel(scene, -0.75, -0.5, RED);
  });

  it('shows pictures that the device can’t take, or can’t sample as asked', () => {
    const scene = createTestScene();
    // For a picture of 30 by 30 `_setCoreTexture` replaces these by linear filtering and clamped
    // edges; taken literally they would show black.
    const sampling = { minFilter: 'linearMipMapLinear', wrapS: 'repeat', wrapT: 'repeat' };
    const image = paint(30, 30, ['red', 'lime']);
    scene.addNode(textured({ image, ...sampling }, mapped({ bottom: 0 })));
    const largest = scene.getGL().getParameter(scene.getGL().MAX_TEXTURE_SIZE);
    // Twice as wide as the GPU allows, so it can't go up at its own size.
    const long = paint(2 * largest, 1, ['red', 'lime']);
    scene.addNode(textured({ image: long }, mapped({ top: 0 })));
    for (const y of [-0.5, 0.5]) {
      expectPixel(scene, -0.5, y, RED);
      expectPixel(scene, 0.5, y, GREEN);
    }
  });

  it('adds its layer to those around it', () => {
    const scene = createTestScene();
    // A grey of 128 used as alpha: of the full red, 128 is left in both the red and the alpha
    // channel. The quad outside the inner node keeps all of it.
    const veil = { image: paint(4, 4, ['#808080']), applyTo: 'alpha' };
    const outer = textured(
      { image: picture() },
      textured(veil, mapped({ right: 0 })),
      mapped({ left: 0 }),
    );
    scene.addNode(outer);
    expectPixel(scene, -0.5, 0.5, [128, 0, 0, 128]);
    expectPixel(scene, 0.5, 0.5, RED);
    const hashes = Object.values(scene.engine.display._objects).map(({ texture }) => texture.hash);
    // Each layer adds its coordinate set and its flags, the outermost first. 1025 is 1 for the
    // base colour plus 1024 for 'multiply'; 1032 has 8 for alpha in place of the 1.
    expect(hashes).toEqual(['/0/1025/0/1032', '/0/1025']);
  });

  // A row without a report expects none. A rejected value adds no bit: 'size' leaves the 1024 of
  // 'multiply', and 'screen' leaves the 1 of the base colour. 'st1' is reported, yet its digit is
  // still read.
  it.each<[NodeConfig, uvLayerIdx: number, flags: number, report?: string]>([
    [{ applyFrom: 'uv12', applyTo: 'color' }, 12, 1025],
    [{ applyTo: 'normals', blendMode: 'add', swizzledNormals: true }, 0, 16912],
    [{ applyTo: 'metallicRoughness' }, 0, 1024],
    [{ applyFrom: null, applyTo: null }, 0, 1025],
    [
      { applyFrom: 'st1' },
      1,
      1025,
      "texture applyFrom value is unsupported - should be 'uv<index>'",
    ],
    [{ applyFrom: 'uvx' }, 0, 1025, "texture applyFrom value invalid - should be 'uv<index>'"],
    [{ applyTo: 'size' }, 0, 1024, 'texture applyTo value is unsupported: size'],
    [
      { blendMode: 'screen' },
      0,
      1,
      "texture layer blendMode value is unsupported - should be either 'add' or 'multiply'",
    ],
  ])('reads %j', (config, uvLayerIdx, flags, report) => {
    const fatalError = spyOnErrors();
    const { core } = createTestScene().addNode(textured(config)) as TextureMap;
    expect([core.uvLayerIdx, core.flags]).toEqual([uvLayerIdx, flags]);
    // `reject` passes `errors.NODE_CONFIG_EXPECTED`, which is the 4 here.
    expect(fatalError.mock.calls).toEqual(report ? [[4, report]] : []);
  });

  it('reports a sampling that there is none of', () => {
    const fatalError = spyOnErrors();
    createTestScene().addNode(textured({ wrapS: 'Repeat' }));
    const message = "Unrecognised value for texture node property 'wrapS' value: 'Repeat'";
    // One report and no more, since a node without a picture sets up just its preloaded texel.
    expect(fatalError.mock.calls).toEqual([[5, message]]);
  });

  it.each([4, 2, 1])('shows a compressed picture with %d levels upright', async (numLevels) => {
    const scene = createTestScene();
    const compressedSrc = URL.createObjectURL(new Blob([createDDS(numLevels) as BlobPart]));
    scene.addNode({ type: 'texture', coreId: 'skin', compressedSrc, containerFormat: 'dds' });
    // Shares the core of the node above through `coreId`, so it shows a picture that it never
    // loaded itself. Its own config has no source to read.
    const node = scene.addNode(textured({ coreId: 'skin' })) as TextureMap;
    expectPixel(scene, 0, 0.5, GREY);
    // The blob is read asynchronously, so the pixel is tried until the picture has replaced the
    // grey texel.
    await vi.waitFor(() => expectPixel(scene, 0, 0.5, RED));
    expectPixel(scene, 0, -0.5, BLUE);
    // Neither way up nor mip levels are left over from it.
    node.setImage(paint(256, 256, ['lime'], ['blue']));
    expectPixel(scene, 0, 0.5, GREEN);
    expectPixel(scene, 0, -0.5, BLUE);
  });

  it('keeps its picture when a container is none', () => {
    const fatalError = spyOnErrors();
    const scene = createTestScene();
    const node = scene.addNode(textured({ image: picture() })) as TextureMap;
    // `readContainer` answers with a message here, so `parse` doesn't get as far as an upload and
    // the layer keeps its texture.
    node.setCompressedImage(new TextEncoder().encode('<html>'), 'dds');
    expect(fatalError.mock.calls).toEqual([[5, 'Invalid DDS File: Magic number invalid.']]);
    expectPixel(scene, 0, 0.5, RED);
    // `loadContainer` turns the format down before it asks for any bytes, so the address is not
    // read.
    scene.addNode(textured({ compressedSrc: 'data:,', containerFormat: 'png' }));
    const message = "Compressed textures require containerFormat parameter to be 'dds' or 'pvr'";
    expect(fatalError).toHaveBeenLastCalledWith(4, message);
  });

  it('shows its picture again after a lost context, wherever it came from', async () => {
    const scene = createTestScene();
    const compressedImage = createDDS(4);
    const compressedSrc = URL.createObjectURL(new Blob([compressedImage as BlobPart]));
    const sources = [
      { image: picture() },
      { src: picture().toDataURL() },
      { compressedImage, containerFormat: 'dds' },
      { compressedSrc, containerFormat: 'dds' },
    ];
    // Two of the four sources arrive asynchronously, both at first and possibly after the context
    // is back, hence the waiting.
    const expectPictures = () =>
      vi.waitFor(() => {
        for (const x of [-0.75, -0.25, 0.25, 0.75]) {
          expectPixel(scene, x, 0.5, RED);
          expectPixel(scene, x, -0.5, BLUE);
        }
      });
    sources.forEach((source, index) => {
      // Four quads side by side, each 0.5 wide: the left edges are -1, -0.5, 0 and 0.5, which puts
      // the centres at the x values tried above.
      const left = index / 2 - 1;
      scene.addNode(textured(source, mapped({ left, right: left + 0.5 })));
    });
    await expectPictures();
    await loseContext(scene);
    await expectPictures();
  });

  it('needs no network to come back after a lost context', async () => {
    const scene = createTestScene();
    const compressedSrc = URL.createObjectURL(new Blob([createDDS(4) as BlobPart]));
    scene.addNode(textured({ compressedSrc, containerFormat: 'dds' }));
    await vi.waitFor(() => expectPixel(scene, 0, 0.5, RED));
    // From here on the address leads nowhere, so the red after the loss can only come from the
    // bytes that `setCompressedImage` kept.
    URL.revokeObjectURL(compressedSrc);
    await loseContext(scene);
    expectPixel(scene, 0, 0.5, RED);
  });

  it('leaves the others alone when the GPU refuses a picture, also on a restored context', async () => {
    const scene = createTestScene();
    const gl = scene.getGL()!;
    const refused = paint(4, 4, ['lime']);
    // Bound before the spy takes its place, so that the other pictures still reach the GPU.
    const upload = gl.texImage2D.bind(gl) as (...args: unknown[]) => void;
    vi.spyOn(gl, 'texImage2D').mockImplementation((...args: unknown[]) => {
      if (args.includes(refused)) throw new DOMException('From elsewhere', 'SecurityError');
      upload(...args);
    });
    // The exception leaves `showPicture` before `setImage` stores the picture. Had it been stored,
    // `restore` would upload it again and throw again.
    expect(() => scene.addNode(textured({ image: refused }))).toThrow('From elsewhere');
    scene.addNode(textured({ image: picture() }));
    await loseContext(scene);
    expectPixel(scene, 0, 0.5, RED);
  });

  it('takes a picture that comes while the context is lost', async () => {
    const fatalError = spyOnErrors();
    const scene = createTestScene();
    const node = scene.addNode(textured({ image: paint(4, 4, ['lime']) })) as TextureMap;
    // The bytes go into the core before `parse` tries to upload them, so `restore` finds them
    // there and not the green picture.
    await loseContext(scene, () => node.setCompressedImage(createDDS(4), 'dds'));
    expectPixel(scene, 0, 0.5, RED);
    expectPixel(scene, 0, -0.5, BLUE);
    expect(fatalError).not.toHaveBeenCalled();
  });

  it('lets go of its texture with the last node that shows it', async () => {
    const arrive = holdPictures();
    const src = paintURL(8, 8, ['red']);
    const scene = createTestScene();
    const first = scene.addNode(textured({ coreId: 'skin', src })) as TextureMap;
    const second = scene.addNode(textured({ coreId: 'skin' })) as TextureMap;
    const { core } = second;
    const gl = scene.getGL()!;
    // The second node still uses the core, so the texture stays, and the load that the first node
    // began must still serve it.
    first.destroy();
    scene.render();
    await arrive(src);
    expectPixel(scene, 0, 0, RED);
    // Taken before the node goes, because the core has no texture to ask about afterwards.
    const { texture } = core.texture!;
    second.destroy();
    scene.render();
    expect(gl.isTexture(texture)).toBe(false);
    // A picture that comes after the release must not give the core a new texture.
    await arrive(src);
    expect(core.texture).toBeUndefined();
  });

  it('counts what it uploads', () => {
    const scene = createTestScene();
    scene.addNode(textured({ image: paint(64, 32, ['red']) }));
    scene.addNode(textured({ image: paint(64, 32, ['red']) }));
    // Each picture has 64 * 32 texels of 4 bytes, 8192 bytes, which makes 16384 for the two. The
    // preloaded texels are not counted.
    expect(scene.stats.textures).toEqual({ baseColor: { '64x32': 2, memory: 2 * 64 * 32 * 4 } });
    expect(scene.stats.memory.textures).toBe(2 * 64 * 32 * 4);
  });
});
