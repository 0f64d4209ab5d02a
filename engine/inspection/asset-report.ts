/*
 * Measures what the enabled objects cost in vertices, triangles and texels, and sets that against
 * the canvas area they take up. One pass over the objects fills three tables, by object, by
 * geometry and by picture, and notes which geometries use each picture. How widely a picture is
 * shared is known only after that pass, so the texel figures are worked out in two later ones. The
 * tables hold the same texture records by reference, so a late correction shows in all of them.
 */
import type { TextureMap } from '../../render/types';
import type { Renderable } from '../scene/renderable';
import { scene } from '../scene/scene';
import type { SceneObject } from '../scene/scene-object';
import { inspection } from './inspection';

interface TextureStats {
  src: string;
  width: number;
  height: number;
  objectIds: string[];
  /**
   * Counts uses, not objects. An object that uses the picture on two meshes counts twice and is
   * listed twice in `objectIds`.
   */
  count: number;
  /** How many meshes share the picture. */
  atlasSharing: number;
  atlas: boolean;
  /** Its size, or one mesh's share of it. */
  adjustedTexels: number;
}

interface GeometryStats {
  geometryId: string;
  vertices: number;
  triangles: number;
  /**
   * Summed over all uses, where `vertices` is for one. A geometry of 12 triangles that is used
   * three times has a `totalTriangles` of 36.
   */
  totalVertices: number;
  totalTriangles: number;
  objectIds: string[];
  count: number;
}

interface ObjectStats {
  objectId: string;
  vertices: number;
  triangles: number;
  textures: TextureStats[];
  canvasBounds: { min: number[]; max: number[] };
  /**
   * Area of the upright rectangle around the projected box. It isn't cut off at the edge of the
   * canvas, so it can exceed the canvas itself.
   */
  pixelCoverage: number;
  trianglesPerPixel: number;
  texelsPerPixel: number;
}

/** What the objects that are switched on cost, and what they cover of the canvas. */
export function createAssetReport() {
  const objectStats: Record<string, ObjectStats> = {};
  const geometryStats: Record<string, GeometryStats> = {};
  const textureStats: Record<string, TextureStats> = {};
  const meshesByTexture = new Map<TextureStats, Set<string>>();

  const countTexture = ({ core }: TextureMap, objectId: string, geometryId: string) => {
    const { width, height, image } = core;
    const src =
      core.compressedSrc ?? core.src ?? (image as HTMLImageElement | undefined)?.src ?? '';
    const stats = (textureStats[src] ??= {
      ...{ src, width, height, objectIds: [], count: 0, atlasSharing: 0, atlas: false },
      adjustedTexels: width * height,
    });
    // A set, so that a geometry counts once however often it is drawn. Two objects with the same
    // geometry and picture give a `count` of 2 but an `atlasSharing` of 1.
    const meshes = meshesByTexture.get(stats) ?? new Set();
    meshesByTexture.set(stats, meshes.add(geometryId));
    stats.count++;
    stats.objectIds.push(objectId);
    return stats;
  };

  const countMesh = ({ geometryId, geometryNode, textureNodes }: Renderable, objectId: string) => {
    const id = geometryId!;
    // Positions come as three numbers for each vertex, and indices as three for each triangle. A
    // missing list counts as 0.
    const vertices = (geometryNode!.getPositions()?.length ?? 0) / 3;
    const triangles = (geometryNode!.getIndices()?.length ?? 0) / 3;
    const stats = (geometryStats[id] ??= {
      ...{ geometryId: id, vertices, triangles, totalVertices: 0, totalTriangles: 0 },
      ...{ objectIds: [], count: 0 },
    });
    stats.count++;
    stats.totalVertices += vertices;
    stats.totalTriangles += triangles;
    stats.objectIds.push(objectId);
    const textures = (textureNodes ?? []) as TextureMap[];
    return { vertices, triangles, textures: textures.map((t) => countTexture(t, objectId, id)) };
  };

  for (const object of Object.values(scene.enabledObjects).filter(isDrawn)) {
    const { objectId } = object;
    const meshes = object.renderables.map((renderable) => countMesh(renderable, objectId));
    object._setBoundaryDirty();
    const { min, max, pixelCoverage } = inspection.boundaryToScreen(object.getBoundary());
    const triangles = sum(meshes.map((mesh) => mesh.triangles));
    objectStats[objectId] = {
      objectId,
      vertices: sum(meshes.map((mesh) => mesh.vertices)),
      triangles,
      textures: meshes.flatMap((mesh) => mesh.textures),
      canvasBounds: { min, max },
      pixelCoverage,
      trianglesPerPixel: triangles / pixelCoverage,
      texelsPerPixel: 0,
    };
  }

  // Has to wait until all objects are counted, as each may add a geometry. A picture of 64 by 64
  // on four geometries goes from 4096 texels to 1024.
  for (const [stats, { size }] of meshesByTexture) {
    stats.atlasSharing = size;
    stats.atlas = size > 1;
    stats.adjustedTexels /= size;
  }
  const objects = Object.values(objectStats);
  for (const object of objects) {
    // Sorted after the division above, so the first texture is the one with the largest share. It
    // alone decides `texelsPerPixel`, which is 0 for an object without textures.
    object.textures = sortDown(object.textures, ({ adjustedTexels }) => adjustedTexels);
    object.texelsPerPixel = (object.textures[0]?.adjustedTexels ?? 0) / object.pixelCoverage;
  }
  return {
    totalVertices: sum(objects.map(({ vertices }) => vertices)),
    totalTriangles: sum(objects.map(({ triangles }) => triangles)),
    objectStats,
    geometryStats,
    textureStats,
    objectsByTrianglesPerPixel: sortDown(objects, ({ trianglesPerPixel }) => trianglesPerPixel),
    objectsByTexelsPerPixel: sortDown(objects, ({ texelsPerPixel }) => texelsPerPixel),
    geometriesByTriangleCount: sortDown(
      Object.values(geometryStats),
      ({ triangles, count }) => triangles * count,
    ),
    texturesBySize: sortDown(Object.values(textureStats), ({ adjustedTexels }) => adjustedTexels),
  };
}

/**
 * The length is checked because `every` is true for an empty list. One mesh that can't be rendered
 * keeps the whole object out of the report.
 */
function isDrawn({ renderables }: SceneObject): boolean {
  return renderables.length > 0 && renderables.every((renderable) => renderable.isRenderable());
}

function sum(values: number[]): number {
  return values.reduce((total, value) => total + value, 0);
}

/**
 * Returns a new array and leaves `items` as it was. Equal items keep their order.
 */
function sortDown<T>(items: T[], measure: (item: T) => number): T[] {
  return items.toSorted((a, b) => measure(b) - measure(a));
}
