import { Orvex } from '../orvex';
import type { ObjectConfig } from './node-record';
import type { SceneObject } from './scene-object';

const { assets, scene } = Orvex;

const CUBE = 'tests/cube';

/** A shown leaf: a cube from -1 to 1 in flat grey, unless the material says otherwise. */
export function createCube(
  objectId: string,
  config: Partial<ObjectConfig> = {},
  material: object = {},
): SceneObject {
  const materialId = `${objectId}/material`;
  const surface = { baseColor: { r: 0.5, g: 0.5, b: 0.5 }, emit: 1, ...material };
  assets.materials.destroyAsset(materialId);
  assets.materials.createMaterial(materialId, { material: surface }, () => {});
  const renderables = (config.renderables ?? [{}]).map((mesh) => {
    return { geometryId: CUBE, materialId, ...mesh };
  });
  const cube = scene.createObject({ objectId, shown: true, ...config, renderables }) as SceneObject;
  for (const renderable of cube.renderables) {
    renderable.attachAsset('geometry', getGeometry());
    renderable.attachAsset('material', assets.materials.materials[materialId]);
  }
  return cube;
}

function getGeometry() {
  const existing = assets.geometries.geometries[CUBE];
  if (existing) return existing;
  const corners = [-1, 1].flatMap((z) => [-1, 1].flatMap((y) => [-1, 1].map((x) => [x, y, z])));
  const sides = [
    [0, 2, 3, 1],
    [4, 5, 7, 6],
    [0, 1, 5, 4],
    [2, 6, 7, 3],
    [0, 4, 6, 2],
    [1, 3, 7, 5],
  ];
  const indices = sides.flatMap(([a, b, c, d]) => [a, b, c, a, c, d]);
  const geometry = { type: 'geometry', positions: corners.flat(), indices };
  return assets.geometries.createGeometry(CUBE, { geometry, compressed: false })!;
}
