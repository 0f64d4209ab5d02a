import { isInside, keepBoxInSight, Layer, MARGIN, Offset, Size } from './label-geometry';

/** Between the places that are tried. */
const STEP = 8;
/** What covers the model is counted in squares as wide as this. */
const CELL = 16;
/** A box goes so far rather than hide as much of the model as it can, or a pixel of a label. */
const WORTH = 400;

/**
 * Where a box stands on free ground close to what it names, or else hides as little as it can. `named` are places all over
 * that, and `model` over everything. `measureWay` and `measureHidden` tell what else speaks against a place.
 */
export function findClearPlace(
  box: Size,
  layer: Layer,
  named: Offset[],
  model: Offset[],
  measureWay: (place: Offset) => number,
  measureHidden: (place: Offset) => number,
): Offset {
  const measureModel = createCover(layer, named, model);
  let best: Offset = [0, 0];
  let least = Infinity;
  for (let y = 0; y < layer.height; y += STEP) {
    for (let x = 0; x < layer.width; x += STEP) {
      const place = keepBoxInSight([x, y], box, layer);
      let cost = measureWay(place);
      if (cost >= least) continue;
      cost += WORTH * (measureModel(place, box) + measureHidden(place));
      if (cost >= least) continue;
      cost += Math.min(...named.map((spot) => getDistance(spot, place, box)));
      if (cost >= least) continue;
      best = place;
      least = cost;
    }
  }
  return best;
}

/** Tells how much of the model a box would hide. What it names counts twice. */
function createCover(layer: Layer, named: Offset[], model: Offset[]) {
  const columns = Math.ceil(layer.width / CELL);
  const cells = new Uint8Array(columns * Math.ceil(layer.height / CELL));
  const mark = (places: Offset[], weight: number) => {
    for (const [x, y] of places) {
      const cell = Math.floor(y / CELL) * columns + Math.floor(x / CELL);
      if (isInside(x, y, layer.width, layer.height)) cells[cell] = weight;
    }
  };
  mark(model, 1);
  mark(named, 2);
  return ([left, top]: Offset, { width, height }: Size): number => {
    const [start, first] = [left, top].map((edge) => Math.round((edge - MARGIN) / CELL));
    const end = Math.round((left + width + MARGIN) / CELL);
    const last = Math.round((top + height + MARGIN) / CELL);
    let hidden = 0;
    for (let row = first; row < last; row++) {
      for (let column = start; column < end; column++) hidden += cells[row * columns + column] ?? 0;
    }
    // It mostly covers a little of something that matters, such as a face: the first bit counts most.
    return Math.sqrt(hidden / (last - first) / (end - start));
  };
}

/** From a spot to the nearest edge of a box. Hot: `Math.hypot` takes many times as long. */
export function getDistance([x, y]: Offset, [left, top]: Offset, { width, height }: Size): number {
  const across = Math.max(left - x, 0, x - left - width);
  const down = Math.max(top - y, 0, y - top - height);
  return Math.sqrt(across * across + down * down);
}
