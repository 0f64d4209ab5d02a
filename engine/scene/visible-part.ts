/*
 * Tells whether cutting planes leave anything of a group of objects, down to single triangles. The
 * search narrows from the object tree to an object's renderables and then to the mesh's own
 * triangle tree, and stops at the first piece that survives. A box test comes first at each level:
 * -1 means cut away, 1 means untouched, and 0 means that a plane runs through, so the finer parts
 * must decide. A point is kept where n · p + d is at most 0.
 */
import { mat4, vec3, vec4 } from 'gl-matrix';
import type { DisplayObject } from '../../render/types';
import type { Plane } from '../types';
import type { ObjectTree } from './culling';
import { intersections } from './intersections';
import type { SceneObject } from './scene-object';

type TriangleTree = NonNullable<ReturnType<DisplayObject['getKdTree']>>;

const triangleCorners = [new Float32Array(3), new Float32Array(3), new Float32Array(3)] as const; // scratch

/** Whether the planes leave some of the surfaces: a thin structure fills little of its box. */
export function isPartLeft(
  node: ObjectTree,
  planes: Plane[],
  isMeant: (object: SceneObject) => boolean = () => true,
): boolean {
  if (intersections.planesAabb(planes, node.bb.min, node.bb.max) === -1) return false;
  const { left, right, objects } = node;
  if (left) return isPartLeft(left, planes, isMeant) || isPartLeft(right!, planes, isMeant);
  // An untouched box is no answer yet, since its objects may not be meant or may have no mesh.
  return objects.some((object) => isMeant(object) && isObjectLeft(object, planes));
}

function isObjectLeft({ renderables, worldMatrix }: SceneObject, planes: Plane[]): boolean {
  const ownPlanes = planes.map((plane) => toObjectSpace(plane, worldMatrix));
  return renderables.some((renderable) => {
    const { xmin, ymin, zmin, xmax, ymax, zmax } = renderable.boundary;
    const place = intersections.planesAabb(ownPlanes, [xmin, ymin, zmin], [xmax, ymax, zmax]);
    const mesh = renderable.getRenderObject();
    // Most lie on one side: their triangles needn't be sorted.
    if (!mesh || place !== 0) return !!mesh && place === 1;
    const tree = mesh.getKdTree();
    return !!tree && isMeshLeft(tree, mesh, ownPlanes);
  });
}

function toObjectSpace({ n, d }: Plane, worldMatrix: mat4): Plane {
  const plane = vec4.fromValues(n[0], n[1], n[2], d);
  // A world plane times the transposed matrix is the same plane in object space, without an
  // inverse. With a shift of 5 along x, the plane x - 7 becomes x - 2.
  vec4.transformMat4(plane, plane, mat4.transpose(mat4.create(), worldMatrix));
  return { n: [plane[0], plane[1], plane[2]], d: plane[3] };
}

function isMeshLeft(node: TriangleTree, mesh: DisplayObject, planes: Plane[]): boolean {
  const place = intersections.planesAabb(planes, node.bb.min, node.bb.max);
  if (place !== 0) return place === 1;
  if (!node.triangles) {
    return isMeshLeft(node.left!, mesh, planes) || isMeshLeft(node.right!, mesh, planes);
  }
  return node.triangles.some((triangle) => {
    // Overwrites the shared corners, so nothing may hold on to them past this test.
    mesh.getTrianglePositionOnSurface(3 * triangle, ...triangleCorners);
    return planes.reduce<readonly vec3[]>(cut, triangleCorners).length > 0;
  });
}

/** What a plane leaves of a polygon. */
function cut(corners: readonly vec3[], { n, d }: Plane): vec3[] {
  const heights = corners.map((corner) => vec3.dot(n, corner) + d);
  return corners.flatMap((corner, index) => {
    const next = (index + 1) % corners.length;
    const [height, nextHeight] = [heights[index], heights[next]];
    const kept = height <= 0 ? [corner] : [];
    if (height <= 0 === nextHeight <= 0) return kept;
    // The two ends lie on different sides, so the divisor is never 0. Heights -1 and 3 give -1 /
    // -4 = 0.25, a quarter of the way along the edge.
    const share = height / (height - nextHeight);
    return [...kept, vec3.lerp(vec3.create(), corner, corners[next], share)];
  });
}
