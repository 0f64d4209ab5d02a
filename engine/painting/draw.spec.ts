/*
 * Runs strokes through `draw` on a started engine and reads the colours back from the rendered
 * canvas, so picking, capture and texture coordinates are tested together. The engine, the
 * `sheets` object and its paint are shared by the tests, which makes their order matter: the first
 * erasing test works on a line that an earlier one has left. `stroke` paints and records,
 * `lookFrom` prepares the view, and `isRed` tells red paint from the bare material. Tests that
 * need another mesh create their own object and show it alone.
 */
import { Orvex } from '../orvex';
import { mat3, mat4 } from 'gl-matrix';
import type { LightConfig } from '../../render/types';
import type { SceneObject } from '../scene/scene-object';
import { startEngine } from '../start-for-tests';

const { assets, log, renderer, scene } = Orvex;
const { camera, canvas, draw } = renderer;

const CELLS = 10;

/** Two sheets of small triangles, 20 wide, that face away from each other. */
function createSheets() {
  const positions: number[] = [];
  const indices: number[] = [];
  for (const [z, order] of [
    [0, [0, 2, 3, 0, 3, 1]],
    [2, [0, 3, 2, 0, 1, 3]],
  ] as const) {
    for (let cell = 0; cell < CELLS * CELLS; cell++) {
      // The cells cover -10 to 10 on both axes: cell 23 is in column 3 of row 2, so it starts at x
      // = 2 * 3 - 10 = -4 and y = 2 * 2 - 10 = -6.
      const [x, y] = [2 * (cell % CELLS) - CELLS, 2 * Math.floor(cell / CELLS) - CELLS];
      const first = positions.length / 3;
      positions.push(x, y, z, x + 2, y, z, x, y + 2, z, x + 2, y + 2, z);
      indices.push(...order.map((corner) => first + corner));
    }
  }
  return { positions, indices };
}

/** The same as most files have it. */
function createQuantizedSheets() {
  const { positions, indices } = createSheets();
  const vertexCount = positions.length / 3;
  // Unsigned numbers cannot hold -10, so all coordinates are raised by 10 and the matrix takes
  // that off again: -10 is stored as 0, and 10 as 20. The normals are signed bytes, two for each
  // vertex, which is how encoded ones are recognized.
  return {
    positions: Uint16Array.from(positions, (value) => value + CELLS),
    positionDecodeMat: mat4.fromTranslation(mat4.create(), [-CELLS, -CELLS, -CELLS]),
    normals: new Int8Array(2 * vertexCount).fill(127),
    uvs: [new Uint16Array(2 * vertexCount)],
    uvDecodeMats: [mat3.create()],
    indices: Uint16Array.from(indices),
  };
}

function createObject(objectId: string, config: object): SceneObject {
  const [geometryId, materialId] = [`${objectId}/geometry`, `${objectId}/material`];
  const geometry = { type: 'geometry', ...config };
  const mesh = assets.geometries.createGeometry(geometryId, { geometry, compressed: false })!;
  const material = { baseColor: { r: 0, g: 0.2, b: 0.2 } };
  assets.materials.createMaterial(materialId, { material }, () => {});
  const object = scene.createObject({ objectId, geometryId, materialId, shown: true });
  const [renderable] = (object as SceneObject).renderables;
  renderable.attachAsset('geometry', mesh);
  renderable.attachAsset('material', assets.materials.materials[materialId]);
  return object as SceneObject;
}

function readPixel(x: number, y: number) {
  const entry = { x, y, r: 0, g: 0, b: 0, a: 0 };
  renderer.getScene().readPixels([entry], 1);
  return entry;
}

/** Whether the surface is red at a place of the canvas. */
function isRed(x: number, y: number): boolean {
  // A place where nothing opaque was drawn fails the test here instead of counting as unpainted.
  const { r, g, a } = readPixel(x, y);
  expect(a).toBe(255);
  return r > g + 50;
}

function lookFrom(x: number, y: number, z: number): void {
  // Aims at the sheet on the viewer's side. From z = 20 that one, at z = 2, is 18 away, just as
  // the other is from z = -18.
  camera.setLookAt({ eye: { x, y, z }, look: { x: 0, y: 0, z: z > 0 ? 2 : 0 } });
  renderer.prepareFrame();
}

function stroke(...points: [number, number][]): void {
  const [first, ...others] = points;
  draw.beginStroke(...first);
  for (const point of others) draw.strokeTo(...point);
  draw.record();
}

const isBlank = () => {
  const { width, height } = canvas.annotationCanvas!;
  return canvas.context2D!.getImageData(0, 0, width, height).data.every((value) => !value);
};

beforeAll(() => {
  startEngine();
  const params: LightConfig = { mode: 'ambient', color: { r: 1, g: 1, b: 1 } };
  renderer.lights.clearEnabled();
  renderer.lights.addLight({ lightId: 'everywhere', enabled: true, params });
  createObject('sheets', createSheets());
  // Before `init` there is no offscreen canvas yet, so this call has to return without touching
  // it.
  draw.updateCanvas();
  expect(draw.initalized).toBe(false);
  draw.init();
  draw.brushRadius = 4;
});
beforeEach(() => lookFrom(0, 0, -18));
afterEach(() => vi.restoreAllMocks());

it('shows a stroke at once, and leaves it on the surface', () => {
  draw.beginStroke(16, 16);
  draw.strokeTo(48, 16);
  expect([...canvas.context2D!.getImageData(32, 16, 1, 1).data]).toEqual([255, 0, 0, 255]);
  // Until `record` the stroke exists only on the canvas above, so the model itself is still bare.
  expect(isRed(32, 16)).toBe(false);
  const { g } = readPixel(32, 16);
  draw.record();
  expect(isBlank()).toBe(true);
  // Nothing else has changed, on the painted triangles neither.
  for (const y of [6, 8, 10, 22, 24, 26]) expect([y, readPixel(32, y).g]).toEqual([y, g]);
  // The line ends at 16 and 48, but the round caps add the radius of 4, so the paint runs from 12
  // to 52.
  for (const x of [14, 24, 32, 40, 50]) expect([x, isRed(x, 16)]).toEqual([x, true]);
  for (const y of [8, 24, 32, 48]) expect([y, isRed(32, y)]).toEqual([y, false]);

  // Twice as far away, all is half as large.
  lookFrom(0, 0, -36);
  // The line was 16 above the middle at y = 32 and is now 8 above it, at 24, and reaches 2 pixels
  // to each side instead of 4.
  expect([isRed(32, 24), isRed(32, 28)]).toEqual([true, false]);
  lookFrom(0, 0, 20);
  expect([isRed(32, 16), isRed(32, 32)]).toEqual([false, false]);
});

it('keeps earlier strokes beside and below later ones', () => {
  stroke([16, 48], [48, 48]);
  draw.setBrushColor(0, 0, 1);
  // Crosses both red lines, so it touches triangles that already have paint; their old paint has
  // to come along into the new patch.
  stroke([32, 10], [32, 54]);
  draw.setBrushColor(1, 0, 0);
  for (const y of [16, 48]) {
    expect([16, 24, 32, 40, 48].map((x) => isRed(x, y))).toEqual([true, true, false, true, true]);
  }
});

it('erases', () => {
  draw.erase = true;
  stroke([16, 16], [24, 16]);
  draw.erase = false;
  expect([16, 24, 40, 48].map((x) => isRed(x, 16))).toEqual([false, false, true, true]);
});

it('erases in one touch', () => {
  draw.erase = true;
  // Reaches well past the places tested below: the farthest are about 23 pixels from the middle of
  // this single dab.
  draw.brushRadius = 90;
  stroke([32, 32]);
  draw.erase = false;
  draw.brushRadius = 4;
  expect([16, 32, 48].map((x) => isRed(x, 48))).toEqual([false, false, false]);
});

it('paints on a mesh that morphs, and leaves nothing behind', () => {
  const { memory } = renderer.getScene().stats;
  renderer.prepareFrame();
  renderer.compile();
  const before = { ...memory };
  const { positions, indices } = createSheets();
  const morph = createObject('morphing', { positions, indices });
  // Every third number, from the second on, is a y, so this is the same mesh, 8 higher.
  const raised = positions.map((value, index) => (index % 3 === 1 ? value + 8 : value));
  const morphGeometry = { keys: [0, 1], targets: [{ positions }, { positions: raised }] };
  const asset = assets.morphs.createMorph('morphing/morph', { morphGeometry });
  morph.renderables[0].morphId = 'morphing/morph';
  morph.renderables[0].attachAsset('morph', asset);
  scene.setEnabledObjects({ objects: { morphing: true }, replace: true });
  renderer.prepareFrame();
  stroke([16, 32], [48, 32]);
  expect([16, 32, 48].map((y) => isRed(32, y))).toEqual([false, true, false]);
  // Halfway between the two targets the mesh is 4 higher, so the paint from y = 0 is now looked
  // for at [0, 4, 0].
  asset.morphGeometry.setFactor(0.5);
  renderer.prepareFrame();
  const moved = renderer.worldPositionToCanvas([0, 4, 0], [0, 0]);
  expect([isRed(...(moved as [number, number])), isRed(32, 32)]).toEqual([true, false]);

  scene.destroyObject('morphing');
  assets.geometries.destroyAsset('morphing/geometry');
  assets.morphs.destroyAsset('morphing/morph');
  renderer.prepareFrame();
  renderer.compile();
  expect(memory.positions).toBe(before.positions);
  scene.setEnabledObjects({ objects: { sheets: true }, replace: true });
});

it.each(['new', 'come again'])(
  'paints on meshes with quantized numbers and textures of their own, %s',
  () => {
    const error = vi.spyOn(log, 'error').mockReturnValue();
    // In the first round there is nothing to destroy. In the second this removes the painted
    // object, and the new one under the same ids must start bare.
    scene.destroyObject('quantized');
    assets.geometries.destroyAsset('quantized/geometry');
    assets.materials.destroyAsset('quantized/material');
    createObject('quantized', createQuantizedSheets());
    scene.setEnabledObjects({ objects: { quantized: true }, replace: true });
    renderer.prepareFrame();
    expect(isRed(32, 16)).toBe(false);
    stroke([16, 16], [48, 16]);
    expect([14, 32, 50].map((x) => isRed(x, 16))).toEqual([true, true, true]);
    expect([8, 24].map((y) => isRed(32, y))).toEqual([false, false]);
    expect(error).not.toHaveBeenCalled();
  },
);

it('paints over the pictures of a material, also when that comes again, and no longer than the mesh stays', () => {
  const { positions, indices } = createSheets();
  // Two numbers for each vertex, and one set in all, so the paint goes by the second set, `uv1`.
  const uvs = [new Float32Array((2 * positions.length) / 3)];
  const [renderable] = createObject('dressed', { positions, indices, uvs }).renderables;
  const image = new ImageData(new Uint8ClampedArray([0, 50, 50, 255]), 1, 1);
  const picture = renderer.getScene().addNode({ type: 'library' })!.addNode({
    type: 'texture',
    image,
  });
  assets.materials.materials['dressed/material'].textures.push(picture!);
  scene.setEnabledObjects({ objects: { dressed: true }, replace: true });
  renderer.prepareFrame();
  stroke([16, 16], [48, 16]);
  renderable.setMaterial('dressed/material');
  expect([16, 32, 48].map((x) => isRed(x, 16))).toEqual([true, true, true]);
  stroke([32, 32], [32, 48]);
  expect([24, 40].map((y) => isRed(32, y))).toEqual([false, true]);

  // The renderable gets its own geometry back in place of the painted copy, which makes
  // `PaintedMesh.update` give up and take the paint off.
  renderable.detachGeometry();
  renderable.detachMaterial();
  renderable.attachAsset('geometry', assets.geometries.geometries['dressed/geometry']);
  renderable.attachAsset('material', assets.materials.materials['dressed/material']);
  renderer.prepareFrame();
  expect([readPixel(32, 16).a, isRed(32, 16)]).toEqual([255, false]);
  scene.destroyObject('dressed');
});

it('does nothing without a stroke, beside the model, or when that has gone', () => {
  const error = vi.spyOn(log, 'error').mockReturnValue();
  // `capture` is the step that renders, so no call means that `record` found no mesh to bake.
  const render = vi.spyOn(renderer, 'forceRenderFrame');
  draw.record();
  draw.beginStroke(32, 32);
  scene.destroyObject('quantized');
  draw.record();
  lookFrom(0, 0, -100);
  stroke([2, 2], [60, 2]);
  expect(render).not.toHaveBeenCalled();
  expect(error).not.toHaveBeenCalled();
  expect(isBlank()).toBe(true);
});
