import { vec3 } from 'gl-matrix';
import { SceneLeaf } from '../engine-types';

/** How far from a structure's middle the outermost surface lies that hides it from there; 0 where it shows itself. */
export function measureCover(objectId: string, middle: vec3, outwards: vec3): number {
  const { math, renderer, scene } = Orvex;
  let reach = 2 * math.getBoundaryDiag(scene.getBoundary());
  if (!Number.isFinite(reach)) return 0;
  const start = vec3.scaleAndAdd(vec3.create(), middle, outwards, reach);
  const inwards = vec3.negate(vec3.create(), outwards);
  const cut = renderer.clip.findCut(start, inwards);
  vec3.scaleAndAdd(start, start, inwards, cut);
  reach -= cut;
  const outermost = math.intersections.rayScene(start, inwards, isSeen, isOpaque)?.[0];
  const isOwn = !!outermost && scene.getLeaves(objectId).includes(outermost.objectId!);
  return outermost && !isOwn ? Math.max(reach - outermost.t, 0) : 0;
}

function isSeen(leaf: SceneLeaf): boolean {
  return leaf.isSeen();
}

function isOpaque(renderable: SceneLeaf['renderables'][number]): boolean {
  return renderable.occludesMarkers();
}
