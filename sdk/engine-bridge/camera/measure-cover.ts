import { vec3 } from 'gl-matrix';
import { SceneLeaf } from '../engine-types';

/** How far from a structure's middle the outermost surface lies that hides it from there; 0 where it shows itself. */
export function measureCover(objectId: string, middle: vec3, outwards: vec3): number {
  const { math, scene } = Orvex;
  const sight = lookFromOutside(middle, outwards);
  if (!sight) return 0;
  const { origin, dir, reach, objectFilter, renderableFilter } = sight;
  const outermost = math.intersections.rayScene(origin, dir, objectFilter, renderableFilter)?.[0];
  const isOwn = !!outermost && scene.getLeaves(objectId).includes(outermost.objectId!);
  return outermost && !isOwn ? Math.max(reach - outermost.t, 0) : 0;
}

/** The way to a place from outside of the model, or from where a cut has left something of it. */
export function lookFromOutside(place: vec3, outwards: vec3) {
  const { math, renderer, scene } = Orvex;
  const distance = 2 * math.getBoundaryDiag(scene.getBoundary());
  if (!Number.isFinite(distance)) return null;
  const origin = vec3.scaleAndAdd(vec3.create(), place, outwards, distance);
  const dir = vec3.negate(vec3.create(), outwards);
  const cut = renderer.clip.findCut(origin, dir);
  vec3.scaleAndAdd(origin, origin, dir, cut);
  return { origin, dir, reach: distance - cut, objectFilter: isSeen, renderableFilter: isOpaque };
}

function isSeen(leaf: SceneLeaf): boolean {
  return leaf.isSeen();
}

/** Labels count what could fade as see-through, also while it is whole. People see no more through it then. */
export function isOpaque(renderable: SceneLeaf['renderables'][number]): boolean {
  return renderable.occludesMarkers() || !renderable.getRenderObject()?.isTranslucent();
}
