/*
 * Builds a complete cube for tests: it registers a material for each object id and one geometry
 * that the cubes share, creates the object, and attaches both assets to its renderables itself.
 */
import { Orvex } from '../orvex';
import type { ObjectConfig } from './node-record';
import type { SceneObject } from './scene-object';

const { assets, scene } = Orvex;

const CUBE = 'tests/cube';
const BLACK = { r: 0, g: 0, b: 0 };
const GREY = { r: 0.5, g: 0.5, b: 0.5 };

/** A shown leaf: a cube from -1 to 1 that has one colour, grey, in any light. */
export function createCube(
  objectId: string,
  config: Partial<ObjectConfig> = {},
  surface: object = {},
): SceneObject {
  const materialId = `${objectId}/material`;
  const material = {
    ...{ baseColor: BLACK, specularColor: BLACK, emitColor: GREY, emit: 1 },
    ...surface,
  };
  // Tests reuse object ids, so a material that an earlier cube left under this id goes first.
  assets.materials.destroyAsset(materialId);
  assets.materials.createMaterial(materialId, { material }, () => {});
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
  const positions: number[] = [];
  const normals: number[] = [];
  const indices: number[] = [];
  for (const axis of [0, 1, 2]) {
    for (const sign of [-1, 1]) {
      // Faces don't share corners, since each needs its own normal: 6 faces give 24 corners and 36
      // indices.
      const first = positions.length / 3;
      // The second and fourth corners swap places with sign, so that both faces of an axis run
      // counterclockwise when seen from outside.
      for (const [u, v] of [
        [-1, -1],
        [sign, -sign],
        [1, 1],
        [-sign, sign],
      ]) {
        const corner = [sign, u, v];
        const normal = [sign, 0, 0];
        for (const i of [0, 1, 2]) {
          // Turns the face towards its axis: for axis 1, the corner (sign, u, v) becomes x = v, y
          // = sign, z = u.
          positions.push(corner[(i + 3 - axis) % 3]);
          normals.push(normal[(i + 3 - axis) % 3]);
        }
      }
      indices.push(...[0, 1, 2, 0, 2, 3].map((index) => first + index));
    }
  }
  const geometry = { type: 'geometry', positions, normals, indices };
  return assets.geometries.createGeometry(CUBE, { geometry, compressed: false })!;
}
