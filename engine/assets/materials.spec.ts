/*
 * Tests texture layers, materials and reflection libraries together on a started engine. Binary
 * requests are mocked and fail unless a test serves a file, so by default textures have to fall
 * back to their pictures. After each test the render library must have reported no fatal error,
 * which makes every case also a check that bad content is caught before it gets there.
 */
import { Orvex } from '../orvex';
import { Plexora_error } from '../../render/plexora';
import type { MaterialRecord } from './materials';
import { createCube } from '../scene/cube-for-tests';
import { startEngine } from '../start-for-tests';
import { files } from './test-files';
import { TEXTURE_FORMATS } from './texture-formats';
import type { TextureLayer } from './textures';

const { events, log, utils } = Orvex;
const { materials, reflections, textures } = Orvex.assets;
/**
 * Relies on the order of the list; a format inserted before these would silently change what the
 * tests cover.
 */
const [S3TC, PVRTC, ETC1] = TEXTURE_FORMATS;

/** A picture of one texel, which has an address of any name. */
const PICTURE = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=';

const onFatalError = vi.fn();

beforeAll(() => {
  startEngine();
  Plexora_error.setFatalErrorHandler(onFatalError);
});
beforeEach(() => {
  vi.spyOn(log, 'error').mockImplementation(() => {});
  // Fails at once, within the call. Tests that need a file replace this through serve.
  vi.spyOn(utils, 'getBinary').mockImplementation((url, _onSuccess, onFailure) => {
    onFailure!(new Error(url) as any);
  });
  // Reset because tests set it on the shared textures object, where it would otherwise last into
  // the next test.
  textures.format = null;
});
afterEach(() => {
  // Checked before the mocks are restored, and after every test, including those that expect
  // errors in the log.
  expect(onFatalError).not.toHaveBeenCalled();
  vi.restoreAllMocks();
});

const serve = (bytes: ArrayBuffer) =>
  vi.mocked(utils.getBinary).mockImplementation((_url, onSuccess) => onSuccess(bytes));

/**
 * Resolves with the very array it passed in, since load changes the list in place: layers are
 * filled in, and those without a picture are removed.
 */
const loadLayers = (layers: TextureLayer[]) =>
  new Promise<TextureLayer[]>((resolve) => textures.load(layers, () => resolve(layers)));

describe('texture layers', () => {
  // Swizzled normals have a file of their own only for S3TC and only when applied to normals; the
  // third case keeps the ordinary name. A .png or .jpg ending is replaced by the suffix, while
  // .PNG in capitals stays in the name.
  it.each([
    [S3TC, files.dds(), { src: 'body.png' }, 'body-dxt1.dds'],
    [
      S3TC,
      files.dds(),
      { src: 'n.jpg', applyTo: 'normals', swizzledNormals: true },
      'n-sw-dxt5.dds',
    ],
    [S3TC, files.dds(), { src: 'a.jpg', swizzledNormals: true }, 'a-dxt1.dds'],
    [PVRTC, files.pvr(2), { src: 'a.jpeg' }, 'a-pvrtc.pvr'],
    [
      PVRTC,
      files.pvr(2),
      { src: 'n.jpg', applyTo: 'normals', swizzledNormals: true },
      'n-pvrtc.pvr',
    ],
    [ETC1, files.pvr(6), { uri: 'a.png.PNG' }, 'a.png.PNG-etc1.pvr'],
  ])('come compressed as the GPU reads them: %#', async (format, file, layer, url) => {
    textures.format = format;
    serve(file);
    const [record] = await loadLayers([layer]);
    expect(utils.getBinary).toHaveBeenCalledWith(url, expect.anything(), expect.anything());
    expect(record).toMatchObject({
      type: 'texture',
      src: null,
      compressedSrc: url,
      containerFormat: format.container,
      compressedImage: file,
      swizzledNormals: format === S3TC && 'swizzledNormals' in layer,
    });
  });

  // The first case serves nothing, so the request fails; the others deliver bytes that must be
  // rejected by their content.
  it.each([
    ['missing', undefined],
    ['cut short', files.dds().slice(0, 135)],
    ['in another format', files.pvr(6)],
    ['no texture at all', new TextEncoder().encode('<html>').buffer],
  ])('fall back to the picture when the compressed one is %s', async (_, file) => {
    textures.format = S3TC;
    if (file) serve(file);
    const [layer] = await loadLayers([{ src: PICTURE, swizzledNormals: true }]);
    // The flag is cleared because it describes the compressed file, and the picture used in its
    // place is not swizzled.
    expect(layer).toMatchObject({ type: 'texture', compressedSrc: null, swizzledNormals: false });
    expect(layer.image!.width).toBe(1);
    expect(layer.compressedImage).toBe(undefined);
  });

  it('leave when they have no picture, and keep their order', async () => {
    const layers = await loadLayers([
      { src: PICTURE, blendMode: 'hack_add' },
      { src: 'data:image/png,broken' },
      { src: PICTURE, blendMode: 'add' },
      { src: PICTURE, blendMode: 'multiply' },
    ]);
    // The broken second layer is gone. Of the rest, hack_add comes out as add, add as over, and
    // multiply unchanged.
    expect(layers.map(({ blendMode }) => blendMode)).toEqual(['add', 'over', 'multiply']);
  });

  it('may be none', async () => {
    expect(await loadLayers([])).toEqual([]);
  });
});

describe('materials', () => {
  it('show their colour while their pictures take long', () => {
    vi.useFakeTimers();
    // Registered right away, so that real timers return even if an expectation below fails.
    onTestFinished(() => void vi.useRealTimers());
    textures.format = S3TC;
    // Never answers by itself; the test keeps the call and later invokes its success callback by
    // hand.
    const request = vi.mocked(utils.getBinary).mockImplementation(() => {});
    const [onMaterial, onFinish] = [vi.fn(), vi.fn()];
    events.on('assets.textures.finish', onFinish);
    materials.createMaterial('late', { texture: { layers: [{ src: 'a.png' }] } }, onMaterial);
    expect(onMaterial).not.toHaveBeenCalled();
    // A minute without an answer is enough for the material to be handed over without its texture.
    vi.advanceTimersByTime(60_000);
    expect(onMaterial).toHaveBeenCalledOnce();
    const [mesh] = createCube('cube').renderables;
    mesh.setMaterial('late');
    // The mesh already uses the material but has no texture, and the outstanding one is counted as
    // late.
    expect([mesh.textureNodes!.length, textures.late]).toEqual([0, 1]);

    // The second argument of the first request is its success callback. The texture now reaches
    // the mesh that is already drawn, and the material callback is not called again.
    request.mock.calls[0][1](files.dds());
    expect([mesh.textureNodes!.length, textures.late]).toEqual([1, 0]);
    expect(onFinish).toHaveBeenCalledOnce();
    expect(onMaterial).toHaveBeenCalledOnce();
  });

  const parse = (id: string, tree: object) =>
    new Promise<MaterialRecord>((resolve) => materials.parseAsset(id, tree, resolve));

  it('have changes towards the edge, with ends of their own', async () => {
    const {
      material,
      fresnels,
      glassFactor,
      textures: layers,
    } = await parse('m/glass', {
      type: 'material',
      baseColor: { r: 1, g: 0.5, b: 0 },
      alphaFresnel: { edge: 0.25 },
      specularFresnel: { power: 3, center: { r: 0.5, g: 0, b: 0 } },
      nodes: [{ type: 'flags', flags: { backfaces: true } }],
    });
    expect((material as any).getBaseColor()).toMatchObject({ r: 1, g: 0.5, b: 0 });
    const { alpha, specular } = fresnels as any;
    // A single number spreads over all three channels, so edge 0.25 becomes a grey. What the tree
    // leaves out takes defaults: the centre is white and the power 1.
    expect(alpha.getEdgeColor()).toEqual({ r: 0.25, g: 0.25, b: 0.25 });
    expect(alpha.getCenterColor()).toEqual({ r: 1, g: 1, b: 1 });
    expect([alpha.getPower(), specular.getPower()]).toEqual([1, 3]);
    // No edge was given for the specular change, and it comes out black.
    expect(specular.getEdgeColor()).toEqual({ r: 0, g: 0, b: 0 });
    expect([glassFactor, layers]).toEqual([1, []]);
    // The flags come from an entry in the tree's nodes, not from a field of the material itself.
    expect(materials.findMaterial('m/glass')!.flags!.backfaces).toBe(true);
  });

  it('load their pictures from their own folder, and from nowhere else', async () => {
    textures.format = S3TC;
    serve(files.dds());
    // Only the first stays within the material's folder. The second climbs out with plain dots,
    // the third with percent-encoded ones, and neither may lead to a request.
    const uris = ['diffuse.png?v=3', '../../../secret.png', '%2e%2e/x.png'];
    const layers = uris.map((uri) => ({ uri }));
    const record = await parse('m/skin.hi', { type: 'texture', layers });
    // The folder is named after the part of the id before the dot, so m/skin.hi reads from skin.
    // The query stays in the name, with the format's suffix after it.
    expect(vi.mocked(utils.getBinary).mock.calls.map(([url]) => url)).toEqual([
      '/content/states/m/materials/skin/diffuse.png?v=3-dxt1.dds',
    ]);
    expect(record.textures.length).toBe(1);
    expect(record.textureCompressionStats).toEqual({ compressed: 1, uncompressed: 0 });
    // The spy is set before the asset goes, to show that destroying a material also destroys the
    // textures it loaded.
    const destroy = vi.spyOn(record.textures[0], 'destroy');
    materials.destroyAsset('m/skin.hi');
    expect(destroy).toHaveBeenCalledOnce();
    expect(materials.findMaterial('m/skin.hi')).toBe(null);
  });

  it('share the reflections of their model', async () => {
    const scene = Orvex.renderer.getScene();
    const [createReflection, createLightmap] = [
      vi.spyOn(scene, 'createReflection'),
      vi.spyOn(scene, 'createLightmap'),
    ];
    const src = ['px.png', 'nx.png', 'py.png', 'ny.png', 'pz.png', 'nz.png'];
    // Two usable entries and three that must be skipped without stopping the rest: one without
    // src, one whose src is a string instead of a list of six faces, and a null.
    const library = {
      studio: { src },
      sky: { src, applyTo: 'lightmap' },
      ...{ none: {}, text: { src: 'px.png' }, gone: null },
    };
    const done = vi.fn();
    reflections.parseLibrary('m/reflections', library as any, {}, done);
    expect(done).toHaveBeenCalledOnce();
    expect(Object.keys(reflections.reflections)).toEqual([
      'm/reflections.studio',
      'm/reflections.sky',
    ]);
    expect(createReflection.mock.calls[0][1].src![0]).toBe(
      `/content/states/m/reflections/reflections/px.png?v=${Orvex.VERSION}`,
    );
    // Only the entry with applyTo set to lightmap becomes one.
    expect(createLightmap.mock.calls.map(([key]) => key)).toEqual(['m/reflections.sky']);

    // The short id studio is looked up in the reflection library of the same model, m/reflections.
    // There is no moon in it, which costs the material its lightmap but not its reflection.
    const tree = { type: 'material', reflectionId: 'studio', lightmapId: 'moon' };
    const { reflection, lightmap } = await parse('m/metal', tree);
    const { node } = reflections.reflections['m/reflections.studio'];
    // Equal core ids show that the material shares the library's node and did not create a second
    // one.
    expect(reflection!.getCoreId()).toBe(node.getCoreId());
    expect(lightmap).toBe(undefined);
    // Nodes can also be passed in directly, without any lookup by id.
    materials.createMaterial('m/mirror', { reflection: node, lightmap: node }, vi.fn());
    expect(materials.findMaterial('m/mirror')!.lightmap!.getCoreId()).toBe(node.getCoreId());
    expect(log.error).toHaveBeenLastCalledWith(
      'Orvex.assets.materials.parseManifest',
      'Lightmap not found: moon',
    );
    reflections.unloadLibrary('m/reflections');
    expect(reflections.reflections).toEqual({});
  });
});
