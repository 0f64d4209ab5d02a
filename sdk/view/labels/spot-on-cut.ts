import type { SceneLeaf } from '../../engine-bridge/engine-types';
import type { Marker } from './label-follower';

type Place = Pick<Marker, 'object'> & { pos: ArrayLike<number> };
type ClipPlane = ReturnType<typeof Orvex.renderer.clip.getActiveClips>[number];

/** So far from its old place, a pin still touches what it named, also at the edge of that. In the world. */
const NEAR = 0.3;

// Scratch
const pos = new Float32Array(3);
const way = new Float32Array(3);
const canvasPos = new Float32Array(2);

/**
 * Where a label's spot is drawn, in pixels from the canvas's upper left corner. Where the spot itself is cut away, that
 * is on the face of the cut, straight behind it: a pin would hang in the air. Valid until the next call. Hot.
 */
export function findSpotOnCut(marker: Marker): ArrayLike<number> {
  return moveOnCut(marker)
    ? Orvex.renderer.worldPositionToCanvas(pos, canvasPos)
    : marker.canvasPos;
}

/** The same in the world. */
export function findPlaceOnCut(place: Place): number[] {
  return Array.from(moveOnCut(place) ? pos : place.pos);
}

/** Whether nothing of the label's structure is left behind its spot: on the cut, it would name another one. Hot. */
export function isNothingLeft(marker: Marker): boolean {
  if (!marker.object || moveOnCut(marker) < NEAR) return false;
  // From within a solid or its hollow, one meets its far wall.
  const isLeft = ({ shown, objectId }: SceneLeaf) =>
    shown && !!Orvex.math.intersections.rayObject(pos, way, objectId);
  return !marker.object.getLeafObjects().some(isLeft);
}

/** Whether a cut has taken all of the structure away, and not just where the spot is. Hot. */
export function isStructureCutAway({ object }: Marker): boolean {
  if (!object || !Orvex.renderer.clip.getActiveClips().length) return false;
  return object.isClippable() && Orvex.scene.isCutAway(object.objectId);
}

/**
 * Takes `pos` along `way` from the spot to the face of the cut, if that has taken the spot away. A soft cut ends where
 * half of the model is left. What planes may not cut stands there whole, with its spots. Returns how far that is.
 */
function moveOnCut({ pos: spot, object }: Place): number {
  const clips = Orvex.renderer.clip.getActiveClips();
  if (!clips.length || object?.isClippable() === false) return 0;
  pos.set(spot);
  way.fill(0);
  let farthest = 0;
  for (const plane of clips) {
    const outside = measureOutside(plane, pos);
    if (outside <= 0) continue;
    farthest = Math.max(farthest, outside);
    for (let axis = 0; axis < 3; axis++) {
      pos[axis] -= outside * plane.n[axis];
      way[axis] -= plane.n[axis];
    }
  }
  return farthest;
}

export function isCutAway(place: ArrayLike<number>): boolean {
  return Orvex.renderer.clip.getActiveClips().some((plane) => measureOutside(plane, place) > 0);
}

function measureOutside({ n, d, fade, fadeDistance }: ClipPlane, place: ArrayLike<number>) {
  const distance = n[0] * place[0] + n[1] * place[1] + n[2] * place[2] + d;
  return fade ? distance - fadeDistance / 2 : distance;
}
