import {
  isInside,
  keepBoxInSight,
  Layer,
  MARGIN,
  Offset,
  PIN_CENTER,
  Size,
} from './label-geometry';

/** Between the places that are tried. */
const STRIDE = 32;
/** Between those around the best of these. */
const STEP = 8;
/** What covers the model is counted in squares as wide as this. */
const CELL = 16;
/** A box goes so far rather than hide as much of the model as it can, or a pixel of a label. */
const WORTH = 600;
/** To hide as much of what it names is worse by this. */
const WORTH_OF_NAMED = 8;
/** So far above or below what it names, a box may as well be further. */
const FAR = 120;

/**
 * Where a box stands on free ground close to what it names, or else hides as little as it can. `named` are places all over
 * that, and `model` over everything. `measureWay` and `measureHidden` tell what else speaks against a place. Hot: a click
 * waits for it. `Math.hypot`, and patterns in place of indices, take many times as long.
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
  const measureRise = createRise(named);
  // One of those in a square tells how far away it is.
  const apart = [...new Map(named.map((spot) => [findSquare(spot, layer), spot])).values()];
  let best: Offset = [0, 0];
  let least = Infinity;
  const tryPlace = (x: number, y: number) => {
    const place = keepBoxInSight([x, y], box, layer);
    let cost = measureWay(place) + measureRise(place);
    if (cost >= least) return;
    cost += WORTH * measureModel(place, box);
    if (cost >= least) return;
    cost += WORTH * measureHidden(place);
    if (cost >= least) return;
    let distance = Infinity;
    for (const spot of apart) distance = Math.min(distance, getDistance(spot, place, box));
    cost += distance;
    if (cost >= least) return;
    best = place;
    least = cost;
  };
  for (let y = 0; y < layer.height; y += STRIDE) {
    for (let x = 0; x < layer.width; x += STRIDE) tryPlace(x, y);
  }
  const [left, top] = best;
  for (let y = top - STRIDE; y <= top + STRIDE; y += STEP) {
    for (let x = left - STRIDE; x <= left + STRIDE; x += STEP) tryPlace(x, y);
  }
  return best;
}

/** Counted row by row, each of which begins with an empty one, as does the layer with a row of them. */
function findSquare(spot: Offset, layer: Layer): number {
  const width = Math.ceil(layer.width / CELL) + 1;
  return Math.ceil(spot[1] / CELL) * width + Math.ceil(spot[0] / CELL);
}

/** Tells how much of the model a box would hide. */
function createCover(layer: Layer, named: Offset[], model: Offset[]) {
  const rows = Math.ceil(layer.height / CELL);
  const columns = Math.ceil(layer.width / CELL);
  const width = columns + 1;
  // Of each square with all above it and to its left: four of them tell what any rectangle holds.
  const sums = new Uint32Array((rows + 1) * width);
  const mark = (places: Offset[], weight: number) => {
    for (const spot of places) {
      const isThere = isInside(spot[0], spot[1], layer.width, layer.height);
      if (isThere) sums[findSquare(spot, layer)] = weight;
    }
  };
  mark(model, 1);
  mark(named, WORTH_OF_NAMED);
  for (let row = 1; row <= rows; row++) {
    for (let square = row * width + 1; square < (row + 1) * width; square++) {
      sums[square] += sums[square - 1] + sums[square - width] - sums[square - width - 1];
    }
  }
  return (place: Offset, box: Size): number => {
    const left = place[0];
    const top = place[1];
    const first = Math.round((top - MARGIN) / CELL);
    const start = Math.round((left - MARGIN) / CELL);
    const last = Math.min(Math.round((top + box.height + MARGIN) / CELL), rows);
    const end = Math.min(Math.round((left + box.width + MARGIN) / CELL), columns);
    const getSum = (row: number) => sums[row * width + end] - sums[row * width + start];
    // It mostly covers a little of something that matters, such as a face: the first bit counts most.
    return Math.sqrt((getSum(last) - getSum(first)) / (last - first) / (end - start));
  };
}

/** Tells how far above or below what it names a box is: from afar, it seems to name what is as high up as its title. */
function createRise(named: Offset[]) {
  const heights = named.map((spot) => spot[1]);
  const highest = Math.min(...heights);
  const lowest = Math.max(...heights);
  return (place: Offset): number =>
    Math.min(Math.max(highest - place[1] - PIN_CENTER, 0, place[1] - lowest), FAR);
}

/** From a spot to the nearest edge of a box. */
export function getDistance(spot: Offset, place: Offset, { width, height }: Size): number {
  const right = spot[0] - place[0];
  const down = spot[1] - place[1];
  const beside = Math.max(-right, 0, right - width);
  const above = Math.max(-down, 0, down - height);
  return Math.sqrt(beside * beside + above * above);
}
