/*
 * Tests points, rays, planes and spheres against boxes, single triangles, meshes and the whole
 * scene. The tests go from coarse to fine: a tree of objects, the world box of an object, the box
 * of a mesh in model space, the tree of triangles, and at last `rayTriangle`. Rays and points are
 * taken into the space of the model, so meshes needn't be transformed. Intermediate results live
 * in scratch variables of the module, so each has to be used before the next call that writes it.
 * Distances are counted in lengths of `dir`, which need not be a unit vector.
 */
import { mat4, vec3 } from 'gl-matrix';
import type { Plane, RayHit } from '../types';
import type { ObjectTree } from './culling';
import type { Renderable } from './renderable';
import { scene } from './scene';
import type { SceneObject } from './scene-object';

/**
 * Takes plain arrays as well as the vectors of gl-matrix.
 */
type Numbers = ArrayLike<number>;

/** What a render-library geometry node offers. */
interface GeometryNode {
  getObject(): DisplayObject | null;
}

interface DisplayObject {
  getKdTree(): TriangleNode | null;
  /**
   * Callers pass three times the triangle's number, and read the corners from `a`, `b` and `c`
   * afterwards.
   */
  getTrianglePositionOnSurface(
    triangle: number,
    a: Float32Array,
    b: Float32Array,
    c: Float32Array,
  ): void;
}

/**
 * Inner nodes have both children and no `triangles`, leaves the reverse. The recursive walks rely
 * on it and don't look for a missing child.
 */
interface TriangleNode {
  bb: { min: Numbers; max: Numbers };
  left: TriangleNode | null;
  right: TriangleNode | null;
  triangles: number[] | null;
}

type ObjectFilter = (object: any) => boolean;
type RenderableFilter = (renderable: Renderable) => boolean;

/** The beginning of a ray, and what may lie in its way. */
export interface Sight {
  origin: vec3;
  dir: vec3;
  /**
   * In lengths of `dir`: with a direction of length 2, a reach of 3 looks 6 units far. What lies
   * exactly at the reach is not in the way.
   */
  reach: number;
  objectFilter: (object: SceneObject) => boolean;
  renderableFilter: RenderableFilter;
}

/**
 * An absolute limit, used for the parts of a direction, the determinant of a triangle and the
 * distance of a hit.
 */
const TINY = 1e-8;
/**
 * As many entries of `results` are cleared after a cut, however few planes are given.
 */
const MOST_PLANES = 6;
/** Difference of two distances that are the same, as a share of them. */
const SAME_PLACE = 1e-5;
/**
 * An odd number, so the vote can't be a tie. Three rays have to agree, which lets two be misled by
 * a gap in the mesh.
 */
const INSIDE_TEST_RAYS = [
  [1, 0, 0],
  [0, 1, 0],
  [0, 0, 1],
  [-1, 0, 0],
  [0, -1, 0],
] as const;

// Scratch
const corners = [new Float32Array(3), new Float32Array(3), new Float32Array(3)] as const;
const e1 = vec3.create();
const e2 = vec3.create();
const p = vec3.create();
const s = vec3.create();
const q = vec3.create();
const boxMin = vec3.create();
const boxMax = vec3.create();
const inverse = mat4.create();
const modelOrigin = vec3.create();
const modelDir = vec3.create();
/**
 * Overwritten by each box test that is given it, so callers copy or compare the values at once.
 */
const rayRange = new Float32Array(2);
const stack: TriangleNode[] = [];
/**
 * Holds one triangle at a time. Whoever uses it sets `t` first, as `rayTriangle` writes only what
 * is nearer than that.
 */
const triangleHit: RayHit = { t: Infinity, u: 0, v: 0, w: 0, triangleIndex: -1 };
/** Of the last triangle that `rayTriangle` has hit. */
let isFromFront = false;
/** Distances along the ray, negative where it comes from behind a triangle. */
const crossings: number[] = [];

/** Geometric tests for culling, markers and brushes. They share scratch space, so none may run inside another. */
export const intersections = {
  createHit(objectId?: string): RayHit {
    // With `t` at Infinity any real crossing is nearer and replaces it.
    return { t: Infinity, u: 0, v: 0, w: 0, triangleIndex: -1, objectId };
  },

  pointAabb(point: Numbers, min: Numbers, max: Numbers): boolean {
    // Points on the border count as inside.
    for (let i = 0; i < 3; i++) if (point[i] < min[i] || point[i] > max[i]) return false;
    return true;
  },

  aabbAabb(minA: Numbers, maxA: Numbers, minB: Numbers, maxB: Numbers): boolean {
    // Boxes overlap unless they are apart on some axis. Touching is enough.
    for (let i = 0; i < 3; i++) if (minA[i] > maxB[i] || minB[i] > maxA[i]) return false;
    return true;
  },

  /** `out` gets where the ray enters the box and where it leaves. */
  rayAabb(
    origin: Numbers,
    dir: Numbers,
    min: Numbers,
    max: Numbers,
    out?: Float32Array | number[] | null,
  ): boolean {
    // Beginning at 0 leaves out what lies behind the origin, and gives 0 as the entrance when the
    // origin is inside.
    let near = 0;
    let far = Infinity;
    for (let i = 0; i < 3; i++) {
      // A ray along the slab never meets its two planes, so only the origin decides. Dividing
      // could give NaN for an origin on the border, 0 / 0, and spoil the range.
      if (Math.abs(dir[i]) < TINY) {
        if (origin[i] < min[i] || origin[i] > max[i]) return false;
        continue;
      }
      const t1 = (min[i] - origin[i]) / dir[i];
      const t2 = (max[i] - origin[i]) / dir[i];
      // A negative direction meets `max` first, hence the inner min and max. The ray is in the box
      // from the last entrance to the first exit.
      near = Math.max(near, Math.min(t1, t2));
      far = Math.min(far, Math.max(t1, t2));
      // Leaves before `out` is written, so a miss keeps its old values.
      if (near > far) return false;
    }
    if (out) {
      out[0] = near;
      out[1] = far;
    }
    return true;
  },

  /** From both sides. A nearer crossing than that of `hit` replaces it. */
  rayTriangle(
    origin: Numbers,
    dir: Numbers,
    a: Numbers,
    b: Numbers,
    c: Numbers,
    hit?: RayHit | null,
  ): boolean {
    // The Möller–Trumbore test. It solves for the distance and for the weights of the corners
    // without computing the plane of the triangle.
    const x1 = b[0] - a[0];
    const y1 = b[1] - a[1];
    const z1 = b[2] - a[2];
    const x2 = c[0] - a[0];
    const y2 = c[1] - a[1];
    const z2 = c[2] - a[2];
    const dx = dir[0];
    const dy = dir[1];
    const dz = dir[2];
    const px = dy * z2 - dz * y2;
    const py = dz * x2 - dx * z2;
    const pz = dx * y2 - dy * x2;
    const determinant = px * x1 + py * y1 + pz * z1;
    // Near zero the ray runs along the triangle's plane, or the triangle has no area. Dividing
    // would give useless numbers.
    if (determinant > -TINY && determinant < TINY) return false;
    const sx = origin[0] - a[0];
    const sy = origin[1] - a[1];
    const sz = origin[2] - a[2];
    const u = (px * sx + py * sy + pz * sz) / determinant;
    // `u` is the weight of `b`, `v` that of `c`, and the rest, `w`, that of `a`. None may be
    // negative, so the edges still count as hit.
    if (u < 0 || u > 1) return false;
    const qx = sy * z1 - sz * y1;
    const qy = sz * x1 - sx * z1;
    const qz = sx * y1 - sy * x1;
    const v = (qx * dx + qy * dy + qz * dz) / determinant;
    if (v < 0 || u + v > 1) return false;
    const t = (qx * x2 + qy * y2 + qz * z2) / determinant;
    // Leaves out triangles behind the origin and those that the origin lies on.
    if (t < TINY) return false;
    // Positive when the corners run counterclockwise as seen from the origin. Misses don't change
    // it, so it has to be read right after a hit.
    isFromFront = determinant > 0;
    // The result is true even if `hit` holds something nearer and stays as it is. `triangleIndex`
    // is left to the caller, who knows the number.
    if (hit && t < hit.t) {
      hit.t = t;
      hit.u = u;
      hit.v = v;
      hit.w = 1 - u - v;
    }
    return true;
  },

  /**
   * -1 for a box that the plane cuts away, 0 for one that it crosses, 1 for one that it leaves alone. Of what lies less
   * than `fadeDistance` behind it, something is left.
   */
  planeAabb(n: Numbers, d: number, min: Numbers, max: Numbers, fadeDistance = 0): number {
    // Both start at `d` and add, axis by axis, the corner that makes n·p + d smallest or largest.
    // For n = [1, 0, 0], d = -5 and a box from -1 to 1 that gives -6 and -4, so the box is left
    // alone.
    let nearest = d;
    let farthest = d;
    for (let i = 0; i < 3; i++) {
      nearest += n[i] * (n[i] >= 0 ? min[i] : max[i]);
      farthest += n[i] * (n[i] >= 0 ? max[i] : min[i]);
    }
    // Positive values lie on the side that is cut away. If even the smallest is beyond the fade
    // distance, nothing of the box is left.
    if (nearest > fadeDistance) return -1;
    // A box that only touches the plane has 0 as its largest value and counts as left alone.
    return farthest > 0 ? 0 : 1;
  },

  /** Hot: runs for every shown object in every frame. */
  planesAabb(planes: Plane[], min: Numbers, max: Numbers, results?: any[] | null): number {
    // Without planes, a box is left alone.
    let combined = 1;
    for (let index = 0; index < planes.length; index++) {
      const { n, d, fade, fadeDistance } = planes[index];
      const result = intersections.planeAabb(n, d, min, max, fade ? fadeDistance : 0);
      if (results) results[index] = result;
      // A later 1 doesn't replace a 0, so one crossing plane is enough for the whole result to be
      // 0.
      if (result < 1) combined = result;
      if (result === -1) {
        // The remaining planes were not tested. Null keeps results of an earlier call from being
        // taken for theirs.
        if (results) for (let i = index + 1; i < MOST_PLANES; i++) results[i] = null;
        return -1;
      }
    }
    return combined;
  },

  /** Whether a mesh encloses a point of its own space: the majority of five rays decides. */
  pointPolyhedron(point: Numbers, geometryNode: GeometryNode): boolean {
    const object = geometryNode.getObject();
    const tree = object?.getKdTree();
    // A mesh without a tree encloses nothing.
    if (!tree) return false;
    let votes = 0;
    for (const dir of INSIDE_TEST_RAYS) {
      // `findCrossings` only adds, so what the last ray left would be counted again.
      crossings.length = 0;
      findCrossings(tree, object!, point, dir);
      // A ray that starts inside a closed mesh crosses it an odd number of times, one from outside
      // an even number.
      votes += crossings.length % 2;
    }
    return votes > INSIDE_TEST_RAYS.length / 2;
  },

  rayPolyhedron(
    origin: Numbers,
    dir: Numbers,
    geometryNode: GeometryNode,
    record?: RayHit | null,
  ): RayHit | null {
    const hit = record ?? intersections.createHit();
    const object = geometryNode.getObject();
    const tree = object?.getKdTree();
    if (!tree) return null;
    crossings.length = 0;
    findCrossings(tree, object!, origin, dir, hit);
    // Any crossing counts, even if `record` came with a smaller `t` and was therefore not changed.
    // Pass a fresh one to learn where this mesh is hit.
    return crossings.length ? hit : null;
  },

  pointObject(point: Numbers, objectId: string): boolean {
    // Has to be the id of an existing leaf, as the meshes are read from it without a check.
    const object = scene.objects[objectId] as SceneObject;
    readBox(object.getBoundary());
    if (!intersections.pointAabb(point, boxMin, boxMax)) return false;
    // A matrix that can't be inverted belongs to an object squashed flat, which encloses no point.
    if (!mat4.invert(inverse, object.getWorldMatrix())) return false;
    vec3.transformMat4(modelOrigin, point as vec3, inverse);
    return object.renderables.some(({ boundary, geometryNode }) => {
      // The box of a mesh is in model space, unlike that of the object above, so it is compared
      // with `modelOrigin`. Both use the same scratch box, one after the other.
      readBox(boundary);
      const isNear = geometryNode && intersections.pointAabb(modelOrigin, boxMin, boxMax);
      return isNear && intersections.pointPolyhedron(modelOrigin, geometryNode);
    });
  },

  rayObjectAabb(
    origin: Numbers,
    dir: Numbers,
    objectId: string,
    out?: Float32Array | number[] | null,
  ): boolean {
    readBox(scene.objects[objectId].getBoundary());
    return intersections.rayAabb(origin, dir, boxMin, boxMax, out);
  },

  /** The first of the object's meshes that the ray hits, in their order. */
  rayObject(
    origin: Numbers,
    dir: Numbers,
    objectId: string,
    hit?: RayHit | null,
    filter?: RenderableFilter | null,
  ): RayHit | null {
    // The world box comes first, since it spares most misses the inverse matrix and the walk
    // through the triangles.
    if (!intersections.rayObjectAabb(origin, dir, objectId)) return null;
    const object = scene.objects[objectId] as SceneObject;
    if (!enterModelSpace(object, origin, dir)) return null;
    for (const renderable of object.renderables) {
      if (!renderable.geometryNode || (filter && !filter(renderable))) continue;
      readBox(renderable.boundary);
      // Tested with the transformed ray, because this box is in model space.
      if (!intersections.rayAabb(modelOrigin, modelDir, boxMin, boxMax)) continue;
      const found = intersections.rayPolyhedron(
        modelOrigin,
        modelDir,
        renderable.geometryNode,
        hit,
      );
      if (found) return found;
    }
    return null;
  },

  raySceneAabb(origin: Numbers, dir: Numbers, filter?: ObjectFilter | null) {
    const found: { object: any; tmin: number; tmax: number }[] = [];
    const visit = (node: any) => {
      if (!node) return;
      // Only inner nodes have their own box tested. In a leaf the boxes of the objects decide.
      if (node.left) {
        if (!intersections.rayAabb(origin, dir, node.bb.min, node.bb.max)) return;
        visit(node.left);
        visit(node.right);
        return;
      }
      for (const object of node.objects) {
        if (filter && !filter(object)) continue;
        if (!intersections.rayObjectAabb(origin, dir, object.objectId, rayRange)) continue;
        // The numbers are copied here, because the next object overwrites `rayRange`.
        found.push({ object, tmin: rayRange[0], tmax: rayRange[1] });
      }
    };
    visit(scene.getKdTree());
    return found.length ? found.sort((a, b) => a.tmin - b.tmin) : null;
  },

  /** One hit for each object, the nearest first. */
  rayScene(
    origin: Numbers,
    dir: Numbers,
    objectFilter?: ObjectFilter | null,
    renderableFilter?: RenderableFilter | null,
  ): RayHit[] | null {
    const hits: RayHit[] = [];
    for (const { object } of intersections.raySceneAabb(origin, dir, objectFilter) ?? []) {
      const { objectId } = object;
      // A new record for each object, so a near hit on one doesn't hide the hit on another.
      const fresh = intersections.createHit(objectId);
      const hit = intersections.rayObject(origin, dir, objectId, fresh, renderableFilter);
      if (hit) hits.push(hit);
    }
    // Sorted again, since the order of boxes is not that of triangles: a ray can enter a large box
    // first and meet its mesh last.
    return hits.length ? hits.sort((a, b) => a.t - b.t) : null;
  },

  /** Something that lies in the way, not always the nearest. The guess is looked at first. Hot: runs for every marker. */
  findObstacle(sight: Sight, guess?: SceneObject | null): SceneObject | null {
    // The guess may have been destroyed, or its id given to another object, since it was found.
    const isThere = guess && scene.objects[guess.objectId] === guess;
    if (isThere && isInTheWay(guess, sight)) return guess;
    return searchObstacle(scene.getKdTree(), sight);
  },

  /** The triangles whose surrounding sphere reaches the given one. */
  spherePolyhedron(geometryNode: GeometryNode, center: Numbers, radius: number): number[] {
    // Finds the centre and radius of the circle through the three corners, then compares two
    // spheres. `selectTriangles` passes on only triangles from tree nodes whose box meets the box
    // of the given sphere.
    return selectTriangles(geometryNode, center, radius, (a, b, c) => {
      vec3.subtract(e1, b as vec3, a as vec3);
      vec3.subtract(e2, c as vec3, a as vec3);
      vec3.cross(p, e1, e2);
      // Not the area, but the divisor for the centre: twice the squared length of the cross
      // product. It is 0 when the corners lie on one line, and such triangles are left out.
      const area = 2 * vec3.squaredLength(p);
      if (area === 0) return false;
      // For edges [1, 0, 0] and [0, 1, 0] the two products add up to [1, 1, 0]. Divided by 2 that
      // is [0.5, 0.5, 0], the middle of the longest side.
      vec3.scale(s, vec3.cross(s, p, e1), vec3.squaredLength(e2));
      vec3.scaleAndAdd(s, s, vec3.cross(q, e2, p), vec3.squaredLength(e1));
      vec3.scale(s, s, 1 / area);
      // Until `a` is added, `s` runs from that corner to the centre, so its length is the radius.
      // The order of these two lines matters.
      const reach = vec3.length(s) + radius;
      vec3.add(s, s, a as vec3);
      return vec3.distance(s, center as vec3) <= reach;
    });
  },

  /** The triangles that lie wholly inside the sphere. */
  sphereInPolyhedron(geometryNode: GeometryNode, center: Numbers, radius: number): number[] {
    // Squares are compared, which needs no root. A corner on the surface counts as inside.
    const isInside = (corner: Float32Array) =>
      vec3.squaredDistance(corner as vec3, center as vec3) <= radius * radius;
    return selectTriangles(
      geometryNode,
      center,
      radius,
      (a, b, c) => isInside(a) && isInside(b) && isInside(c),
    );
  },
};

/**
 * Each call replaces the scratch box, so the last one has to be done with.
 */
function readBox(box: { xmin: number; ymin: number; zmin: number } & Record<string, any>): void {
  vec3.set(boxMin, box.xmin, box.ymin, box.zmin);
  vec3.set(boxMax, box['xmax'], box['ymax'], box['zmax']);
}

/** False for an object of size 0. */
function enterModelSpace(object: SceneObject, origin: Numbers, dir: Numbers): boolean {
  // Leaves its results in `modelOrigin` and `modelDir`, which are valid until the next object is
  // entered.
  if (!mat4.invert(inverse, object.getWorldMatrix())) return false;
  vec3.transformMat4(modelOrigin, origin as vec3, inverse);
  // Not made a unit vector, so that distances stay those of the world.
  for (let i = 0; i < 3; i++) {
    // Only the upper 3×3 part is used, because moving an object doesn't turn a direction. For an
    // object of scale 4, [1, 0, 0] becomes [0.25, 0, 0], and `t` stays the same as in the world.
    modelDir[i] = inverse[i] * dir[0] + inverse[4 + i] * dir[1] + inverse[8 + i] * dir[2];
  }
  return true;
}

function searchObstacle(node: ObjectTree, sight: Sight): SceneObject | null {
  if (!node.left) {
    for (const object of node.objects) if (isInTheWay(object, sight)) return object;
    return null;
  }
  if (!isReached(node.bb.min, node.bb.max, sight.origin, sight.dir, sight.reach)) return null;
  // The right side is searched only if the left one has nothing, as any obstacle will do.
  return searchObstacle(node.left, sight) ?? searchObstacle(node.right!, sight);
}

function isInTheWay(object: SceneObject, sight: Sight): boolean {
  const { origin, dir, reach, objectFilter, renderableFilter } = sight;
  // From here on the tests go from cheap to dear: filter, world box, inverse matrix, then
  // triangles.
  if (!objectFilter(object)) return false;
  readBox(object.getBoundary());
  if (!isReached(boxMin, boxMax, origin, dir, reach)) return false;
  if (!enterModelSpace(object, origin, dir)) return false;
  return object.renderables.some((renderable) => {
    const mesh: DisplayObject | null | undefined = renderable.geometryNode?.getObject();
    const tree = mesh && renderableFilter(renderable) && mesh.getKdTree();
    return !!tree && isCrossed(tree, mesh, reach);
  });
}

/** Whether the ray that entered the model's space meets a triangle so soon. */
function isCrossed(node: TriangleNode, mesh: DisplayObject, reach: number): boolean {
  if (!isReached(node.bb.min, node.bb.max, modelOrigin, modelDir, reach)) return false;
  if (!node.triangles) {
    return isCrossed(node.left!, mesh, reach) || isCrossed(node.right!, mesh, reach);
  }
  const [a, b, c] = corners;
  for (const triangle of node.triangles) {
    mesh.getTrianglePositionOnSurface(3 * triangle, a, b, c);
    // With `t` set to the reach, only a nearer crossing changes it. The result of `rayTriangle`
    // wouldn't do, as it is true for farther ones too.
    triangleHit.t = reach;
    intersections.rayTriangle(modelOrigin, modelDir, a, b, c, triangleHit);
    if (triangleHit.t < reach) return true;
  }
  return false;
}

function isReached(min: Numbers, max: Numbers, origin: Numbers, dir: Numbers, reach: number) {
  // The entrance of the box has to be nearer than the reach. For an origin inside the box it is 0.
  return intersections.rayAabb(origin, dir, min, max, rayRange) && rayRange[0] < reach;
}

/** Adds where the ray crosses the mesh to `crossings`. `hit` ends as the nearest one. */
function findCrossings(
  node: TriangleNode,
  object: DisplayObject,
  origin: Numbers,
  dir: Numbers,
  hit?: RayHit,
): void {
  // Boxes beyond the nearest hit are still searched, because `pointPolyhedron` needs the number of
  // all crossings.
  if (!intersections.rayAabb(origin, dir, node.bb.min, node.bb.max)) return;
  if (!node.triangles) {
    findCrossings(node.left!, object, origin, dir, hit);
    findCrossings(node.right!, object, origin, dir, hit);
    return;
  }
  const [a, b, c] = corners;
  for (const triangle of node.triangles) {
    object.getTrianglePositionOnSurface(3 * triangle, a, b, c);
    // Reset for each triangle, or farther ones would leave the values of a nearer one in place.
    triangleHit.t = Infinity;
    if (!intersections.rayTriangle(origin, dir, a, b, c, triangleHit)) continue;
    // The sign keeps the way in and the way out apart, even at equal distances.
    addCrossing(isFromFront ? triangleHit.t : -triangleHit.t);
    // From here on only `hit` is concerned. The values are copied, since `triangleHit` is used
    // again for the next triangle.
    if (!hit || triangleHit.t >= hit.t) continue;
    const { t, u, v, w } = triangleHit;
    Object.assign(hit, { t, u, v, w, triangleIndex: triangle });
  }
}

/** Triangles that share an edge or a corner are crossed there at once, unless the ray only touches the mesh. */
function addCrossing(crossing: number): void {
  // 5 and 5.00001 are taken for one crossing, as they differ by less than 0.00005. 5 and -5 stay
  // two, so a ray that only grazes an edge counts in and out and remains even.
  const isNear = (other: number) => Math.abs(other - crossing) <= SAME_PLACE * Math.abs(crossing);
  if (!crossings.some(isNear)) crossings.push(crossing);
}

function selectTriangles(
  geometryNode: GeometryNode,
  center: Numbers,
  radius: number,
  accepts: (a: Float32Array, b: Float32Array, c: Float32Array) => boolean,
): number[] {
  const selected: number[] = [];
  const object = geometryNode.getObject();
  const tree = object?.getKdTree();
  if (!tree) return selected;
  // The box around the sphere is enough to pass over whole branches. `accepts` does the exact
  // test.
  const min = [center[0] - radius, center[1] - radius, center[2] - radius];
  const max = [center[0] + radius, center[1] + radius, center[2] + radius];
  const [a, b, c] = corners;
  stack.length = 0;
  stack.push(tree);
  while (stack.length) {
    // The right child comes off the stack first, so the triangles are in no order that callers
    // could rely on.
    const node = stack.pop()!;
    if (!intersections.aabbAabb(node.bb.min, node.bb.max, min, max)) continue;
    if (node.left) stack.push(node.left);
    if (node.right) stack.push(node.right);
    for (const triangle of node.triangles ?? []) {
      object!.getTrianglePositionOnSurface(3 * triangle, a, b, c);
      // The corners are scratch and change with the next triangle, so `accepts` must not keep
      // them.
      if (accepts(a, b, c)) selected.push(triangle);
    }
  }
  return selected;
}
