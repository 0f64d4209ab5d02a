import type { Marker } from './label-follower';

// Scratch
const pos = new Float32Array(3);
const canvasPos = new Float32Array(2);

/**
 * Where a label's spot is drawn, in pixels from the canvas's upper left corner. Where the spot itself is cut away, that
 * is on the face of the cut, straight behind it: a pin would hang in the air. A soft cut ends where half of the model is
 * left. Valid until the next call. Hot.
 */
export function findSpotOnCut(marker: Marker): ArrayLike<number> {
  const clips = Orvex.renderer.clip.getActiveClips();
  if (!clips.length) return marker.canvasPos;
  pos.set(marker.pos);
  let isCutAway = false;
  for (const { n, d, fade, fadeDistance } of clips) {
    const distance = n[0] * pos[0] + n[1] * pos[1] + n[2] * pos[2] + d;
    const outside = fade ? distance - fadeDistance / 2 : distance;
    if (outside <= 0) continue;
    isCutAway = true;
    for (let axis = 0; axis < 3; axis++) pos[axis] -= outside * n[axis];
  }
  return isCutAway ? Orvex.renderer.worldPositionToCanvas(pos, canvasPos) : marker.canvasPos;
}
