import type { Marker } from './label-follower';

type ClipPlane = ReturnType<typeof Orvex.renderer.clip.getActiveClips>[number];

// Scratch
const pos = new Float32Array(3);
const canvasPos = new Float32Array(2);

/**
 * Where a label's spot is drawn, in pixels from the canvas's upper left corner. Where the spot itself is cut away, that
 * is on the face of the cut, straight behind it: a pin would hang in the air. A soft cut ends where half of the model is
 * left. What planes may not cut stands there whole, with its spots. Valid until the next call. Hot.
 */
export function findSpotOnCut(marker: Marker): ArrayLike<number> {
  const clips = Orvex.renderer.clip.getActiveClips();
  if (!clips.length) return marker.canvasPos;
  pos.set(marker.pos);
  let isMoved = false;
  for (const plane of clips) {
    const outside = measureOutside(plane, pos);
    if (outside <= 0) continue;
    isMoved = true;
    for (let axis = 0; axis < 3; axis++) pos[axis] -= outside * plane.n[axis];
  }
  const isCut = isMoved && marker.object?.isClippable() !== false;
  return isCut ? Orvex.renderer.worldPositionToCanvas(pos, canvasPos) : marker.canvasPos;
}

export function isCutAway(place: ArrayLike<number>): boolean {
  return Orvex.renderer.clip.getActiveClips().some((plane) => measureOutside(plane, place) > 0);
}

function measureOutside({ n, d, fade, fadeDistance }: ClipPlane, place: ArrayLike<number>) {
  const distance = n[0] * place[0] + n[1] * place[1] + n[2] * place[2] + d;
  return fade ? distance - fadeDistance / 2 : distance;
}
