/*
 * Lays pictures of flat red and green over squares, and checks both what shows and which region a
 * pick reports. The tests go through the modes, loading and a lost context, a picture too large
 * for the device, quantized coordinates, nested maps and wrong coordinate names. Places given to
 * expectPixel run from -1 to 1, while those given to a pick are canvas pixels.
 */
import { Plexora_error } from '../core/errors';
import {
  createTestScene,
  expectPixel,
  quad,
  type Pixel,
  type TestScene,
} from '../display/test-scene';
import type { NodeConfig } from '../types';
import type { RegionMap } from './region-map';
import { quantizedQuad } from './test-meshes';
import { loseContext, paint } from './test-pictures';

const WHITE: Pixel = [255, 255, 255, 255];
const NOTHING: Pixel = [0, 0, 0, 0];
const RED = { r: 1, g: 0, b: 0 };

/**
 * The first entry has the same red as the second but half the alpha. The picture is opaque, so
 * finding 'left' shows that alpha counts in the match.
 */
const REGIONS = [
  { color: { ...RED, a: 0.5 }, data: 'see-through' },
  { color: RED, data: 'left' },
  { color: { r: 0, g: 1, b: 0 }, data: 'right' },
];

/** A square whose left half is one region and whose right half is another. */
function addMap(scene: TestScene, config: NodeConfig, size = 64): RegionMap {
  const shape = quad({}, { uvs: [[0, 0, 1, 0, 1, 1, 0, 1]] });
  const image = paint(size, size, ['red', 'lime']);
  return scene.addNode({ type: 'regionMap', image, nodes: [shape], ...config }) as RegionMap;
}

const pickRegion = (scene: TestScene, x: number) => scene.pick(x, 32, { regionPick: true });

describe('region map node', () => {
  afterEach(() => vi.restoreAllMocks());

  it('marks a region, hides it, or hides all others', () => {
    const scene = createTestScene();
    const map = addMap(scene, { regionColor: RED, highlightFactor: { r: 0.2, g: 1, b: 1 } });
    const expectHalves = (left: Pixel, right: Pixel) => {
      expectPixel(scene, -0.5, 0, left);
      expectPixel(scene, 0.5, 0, right);
    };
    expectHalves(WHITE, WHITE);
    map.setMode('highlight');
    // Red is scaled by 0.2: 255 * 0.2 = 51.
    expectHalves([51, 255, 255, 255], WHITE);
    map.setMode('hide');
    expectHalves(NOTHING, WHITE);
    map.setMode('isolate');
    expectHalves(WHITE, NOTHING);
    // Without a colour no region is singled out, so isolating hides both halves.
    map.setRegionColor();
    expectHalves(NOTHING, NOTHING);
    // An unknown mode falls back to info, which hides nothing.
    map.setMode('glow');
    expectHalves(WHITE, WHITE);
    expect(map.core.mode).toBe('info');
  });

  // 64 is a power of two and 48 isn't, which covers both ways of wrapping and filtering.
  it.each([64, 48])('tells which region lies at a place, on %d texels', async (size) => {
    const scene = createTestScene();
    const src = paint(size, size, ['red', 'lime']).toDataURL();
    addMap(scene, { image: undefined, src, regionData: REGIONS });
    const expectRegions = () => {
      expect(pickRegion(scene, 10)!.regionData).toBe('left');
      expect(pickRegion(scene, 50)!.regionData).toBe('right');
    };
    // The picture is still loading, and the grey in its place belongs to no region.
    expect(pickRegion(scene, 10)!.regionData).toEqual({});
    await vi.waitFor(expectRegions);
    await loseContext(scene);
    // Needs no waiting: the loaded picture was kept and goes to the new context at once.
    expectRegions();
  });

  it('keeps its regions apart when the device can’t take the whole picture', () => {
    const scene = createTestScene();
    const largest = scene.getGL().getParameter(scene.getGL().MAX_TEXTURE_SIZE);
    addMap(scene, { image: paint(1.5 * largest, 1, ['red', 'lime']), regionData: REGIONS });
    // These pixels lie on either side of the border, where a blend of red and green would match
    // neither region.
    expect([31, 32].map((x) => pickRegion(scene, x)!.regionData)).toEqual(['left', 'right']);
  });

  it('lies on quantized coordinates as on others', () => {
    const scene = createTestScene();
    const nodes = [quantizedQuad({ normals: undefined })];
    addMap(scene, { mode: 'hide', regionColor: RED, regionData: REGIONS, nodes });
    expectPixel(scene, 0.25, 0.5, NOTHING);
    expectPixel(scene, 0.75, 0.5, WHITE);
    // The same spot as the white pixel above: 56 / 32 - 1 = 0.75.
    expect(scene.pick(56, 16, { regionPick: true })!.regionData).toBe('right');
  });

  it('holds for what is below it, and nothing beside', () => {
    const scene = createTestScene();
    const half = (place: object) => quad(place, { uvs: [[0, 0, 1, 0, 1, 1, 0, 1]] });
    const image = paint(4, 4, ['red']);
    const inner = { type: 'regionMap', image, nodes: [half({ right: 0 })] };
    // The outer map has no region colour, so isolating hides what it holds for. The inner one is
    // in mode info and shows its half.
    addMap(scene, { mode: 'isolate', nodes: [inner, half({ left: 0 })] });
    expectPixel(scene, -0.5, 0, WHITE);
    expectPixel(scene, 0.5, 0, NOTHING);
  });

  it('reports coordinates that there are none of, and lies on none', () => {
    // Replaced so that the node is still made after the report and its -1 can be read.
    const fatalError = vi.spyOn(Plexora_error, 'fatalError').mockImplementation(() => {});
    const scene = createTestScene();
    expect(addMap(scene, { applyFrom: null }).core.uvLayerIdx).toBe(0);
    expect(addMap(scene, { applyFrom: 'uv2' }).core.uvLayerIdx).toBe(2);
    expect(addMap(scene, { applyFrom: 'uv2b' }).core.uvLayerIdx).toBe(-1);
    const message = "texture applyFrom value invalid - should be 'uv<index>'";
    expect(fatalError.mock.calls).toEqual([[4, message]]);
  });
});
