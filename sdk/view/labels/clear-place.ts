import { Frame, isCovering, keepBoxInSight, Layer, Offset, Size } from './label-geometry';

/** Between the places that are tried. */
const STEP = 8;
/** A box goes as much further to leave free what it names. */
const WORTH = 240;
/** Further away, it would seem to belong to something else. */
const FARTHEST = 400;

/** The shortest way for a box to where it is clear of labels, or hides as little of them as it can nearby. */
export function findClearShift(
  own: Offset,
  box: Size,
  layer: Layer,
  structure: Frame,
  measureHidden: (place: Offset) => number,
): Offset {
  const measureCost = (place: Offset, way: number) => way + FARTHEST * measureHidden(place);
  let best: Offset = [0, 0];
  let least = measureCost(own, isCovering(own, box, structure) ? WORTH : 0);
  for (let y = own[1] % STEP; y < layer.height; y += STEP) {
    for (let x = own[0] % STEP; x < layer.width; x += STEP) {
      const place = keepBoxInSight([x, y], box, layer);
      const shift: Offset = [place[0] - own[0], place[1] - own[1]];
      const detour = isCovering(place, box, structure) ? WORTH : 0;
      const way = Math.hypot(shift[0], shift[1]) + detour;
      if (way >= Math.min(FARTHEST, least)) continue;
      // Whatever shows again is worth the way.
      const cost = measureCost(place, way);
      if (cost >= least) continue;
      best = shift;
      least = cost;
    }
  }
  return best;
}
