import { add, cross, dot, normalize, scale, smooth, subtract, type Vec } from '../shapes';
import type { Fibres } from '../structure';
import type { Mesh } from '../formats/quantize';

/** Centimetres of the surface, across the fibres, that one picture covers. */
const PICTURE_WIDTH = 3.2;
/** Where on the picture the sinews end and the flesh begins. */
const SINEW = 0.2;
/** Thinner than this share of the muscle's greatest thickness is sinew. */
const SLIM = 0.36;

interface Strand {
  points: Vec[];
  /** A direction across the strand that turns as little as possible. */
  sides: Vec[];
  /** Places on the picture, along it. */
  along: number[];
  /** Pictures around it. */
  around: number;
}

/** Lays pictures on a mesh so that their v runs along the fibres. */
export function layFibres(mesh: Mesh, { strands, isSheet, twist = 0 }: Fibres): Mesh {
  const thickness = (knot: readonly number[]) => knot[4] ?? knot[3];
  const thickest = Math.max(...strands.flat().map(thickness));
  const ways = strands.map((knots) => prepareStrand(smooth(knots, 4), thickness, thickest));
  return isSheet && ways.length > 1 ? laySheet(mesh, ways) : wrapStrands(mesh, ways, twist);
}

function prepareStrand(
  knots: (readonly number[])[],
  thickness: (knot: readonly number[]) => number,
  thickest: number,
): Strand {
  const points = knots.map(([x, y, z]): Vec => [x, y, z]);
  const ways = points.slice(1).map((to, i) => normalize(subtract(to, points[i])));
  let side: Vec = Math.abs(ways[0][2]) < 0.9 ? [0, 0, 1] : [1, 0, 0];
  const sides = points.map((_, i) => {
    const way = ways[Math.min(i, ways.length - 1)];
    side = normalize(subtract(side, scale(way, dot(side, way))));
    return side;
  });
  const isFlesh = knots.map((knot) => thickness(knot) > SLIM * thickest);
  const first = isFlesh.indexOf(true);
  const last = isFlesh.lastIndexOf(true);
  const along = points.map((_, i) => {
    // Tendons are sinew all along.
    if (first < 0) return 1;
    if (i < first) return (SINEW * i) / first;
    if (i > last) return 1 - (SINEW * (points.length - 1 - i)) / (points.length - 1 - last);
    return SINEW + ((1 - 2 * SINEW) * (i - first)) / Math.max(last - first, 1);
  });
  const radius = Math.max(...knots.map(thickness));
  return {
    points,
    sides,
    along,
    around: Math.max(Math.round((7 * radius) / PICTURE_WIDTH), 1),
  };
}

interface Place {
  distance: number;
  /** On the picture, along the strand. */
  v: number;
  /** Around the strand, from 0 to 1. */
  turn: number;
}

/** The nearest place of a strand. */
function locate({ points, sides, along }: Strand, point: Vec): Place {
  let best: Place = { distance: Infinity, v: 0, turn: 0 };
  for (let i = 0; i + 1 < points.length; i++) {
    const way = subtract(points[i + 1], points[i]);
    const fromKnot = subtract(point, points[i]);
    const part = dot(fromKnot, way) / dot(way, way);
    const t = Math.min(Math.max(part, 0), 1);
    const offset = subtract(fromKnot, scale(way, t));
    const distance = Math.hypot(...offset);
    if (distance >= best.distance) continue;
    const other = cross(normalize(way), sides[i]);
    const turn = Math.atan2(dot(other, offset), dot(sides[i], offset)) / (2 * Math.PI) + 0.5;
    // The picture goes on beyond the strand's ends.
    const isBeyond = (part < 0 && i === 0) || (part > 1 && i === points.length - 2);
    const v = along[i] + (isBeyond ? part : t) * (along[i + 1] - along[i]);
    best = { distance, v, turn };
  }
  return best;
}

/** Steps along a sheet, and from each of its strands to the next. */
const STEPS = 12;
const STEPS_ACROSS = 4;
/** Where strands come together, a picture gets no narrower than that, in centimetres. */
const LEAST_WIDTH = 0.8;

interface SheetPlace {
  at: readonly number[];
  /** On the picture, and how that changes from here. */
  u: number;
  v: number;
  slopeU: Vec;
  slopeV: Vec;
}

/** Across a sheet the picture goes on from strand to strand. */
function laySheet(mesh: Mesh, strands: Strand[]): Mesh {
  const places = spreadSheet(strands);
  const count = mesh.positions.length / 3;
  const uv = new Float32Array(2 * count);
  for (let vertex = 0; vertex < count; vertex++) {
    const point = pointOf(mesh, vertex);
    const sums = [0, 0, 0];
    for (const { at, u, v, slopeU, slopeV } of places) {
      const offset = subtract(point, at);
      const weight = 1 / (dot(offset, offset) + 0.02) ** 3;
      sums[0] += weight;
      sums[1] += weight * (u + dot(offset, slopeU));
      sums[2] += weight * (v + dot(offset, slopeV));
    }
    // Beyond the strands' ends, sinew goes on.
    uv.set([sums[1] / sums[0], Math.min(Math.max(sums[2] / sums[0], 0), 1)], 2 * vertex);
  }
  return { ...mesh, uv };
}

/** Places all over the sheet that the strands hold. */
function spreadSheet(strands: Strand[]): SheetPlace[] {
  const rows = strands.map(divide);
  let width = 0;
  const knots = rows.map((row, i) => {
    const gap = i && Math.hypot(...subtract(row[STEPS / 2], rows[i - 1][STEPS / 2]));
    width += gap / PICTURE_WIDTH;
    return row.map((place) => [...place, width]);
  });
  const grid = rows[0].map((_, step) =>
    smooth(
      knots.map((row) => row[step]),
      STEPS_ACROSS,
    ),
  );
  return grid.flatMap((line, step) =>
    line.map((at, i) => {
      const [left, right] = [line[Math.max(i - 1, 0)], line[Math.min(i + 1, line.length - 1)]];
      const [start, end] = [grid[Math.max(step - 1, 0)][i], grid[Math.min(step + 1, STEPS)][i]];
      const [across, along] = [subtract(right, left), subtract(end, start)];
      const [aa, ab, bb] = [dot(across, across), dot(across, along), dot(along, along)];
      const area = aa * bb - ab * ab || 1e-9;
      // They tell how far an offset leads across and along, which need not be at right angles.
      const toAcross = scale(subtract(scale(across, bb), scale(along, ab)), 1 / area);
      const toAlong = scale(subtract(scale(along, aa), scale(across, ab)), 1 / area);
      const slope = (axis: number) =>
        add(scale(toAcross, right[axis] - left[axis]), scale(toAlong, end[axis] - start[axis]));
      const slopeU = slope(4);
      const steepness = LEAST_WIDTH * Math.hypot(...slopeU);
      return {
        at,
        u: at[4],
        v: at[3],
        slopeU: scale(slopeU, 1 / Math.max(steepness, 1)),
        slopeV: slope(3),
      };
    }),
  );
}

/** Places at even steps along a strand, each followed by how far along the picture it is. */
function divide({ points, along }: Strand): number[][] {
  const lengths = [0];
  for (let i = 1; i < points.length; i++) {
    lengths.push(lengths[i - 1] + Math.hypot(...subtract(points[i], points[i - 1])));
  }
  return Array.from({ length: STEPS + 1 }, (_, step) => {
    const length = (step / STEPS) * lengths[points.length - 1];
    const next = Math.max(
      lengths.findIndex((end) => end >= length),
      1,
    );
    const share = (length - lengths[next - 1]) / (lengths[next] - lengths[next - 1]);
    const [from, to] = [next - 1, next].map((i) => [...points[i], along[i]]);
    return from.map((value, i) => value + share * (to[i] - value));
  });
}

/** Around a strand the picture comes back to where it began: there, and between strands, corners are doubled. */
function wrapStrands(mesh: Mesh, strands: Strand[], twist: number): Mesh {
  const count = mesh.positions.length / 3;
  const places = strands.map((strand) =>
    Array.from({ length: count }, (_, vertex) => locate(strand, pointOf(mesh, vertex))),
  );
  const corners = new Map<string, number>();
  const sources: number[] = [];
  const uv: number[] = [];
  const indices = new Uint32Array(mesh.indices.length);
  for (let t = 0; t < mesh.indices.length; t += 3) {
    const triangle = [...mesh.indices.subarray(t, t + 3)];
    const gap = (strand: number) =>
      triangle.reduce((sum, vertex) => sum + places[strand][vertex].distance, 0);
    const nearest = strands.reduce((best, _, i) => (gap(i) < gap(best) ? i : best), 0);
    const turns = triangle.map((vertex) => places[nearest][vertex].turn);
    const isSplit = Math.max(...turns) - Math.min(...turns) > 0.5;
    triangle.forEach((vertex, side) => {
      const isBehind = isSplit && turns[side] < 0.5;
      const key = `${vertex} ${nearest} ${isBehind}`;
      let corner = corners.get(key);
      if (corner === undefined) {
        corner = sources.length;
        corners.set(key, corner);
        sources.push(vertex);
        const v = blend(places.map((ofStrand) => ofStrand[vertex]));
        uv.push((turns[side] + (isBehind ? 1 : 0)) * strands[nearest].around + twist * v, v);
      }
      indices[t + side] = corner;
    });
  }
  const spread = (values: Float32Array) =>
    new Float32Array(sources.flatMap((vertex) => [...values.subarray(3 * vertex, 3 * vertex + 3)]));
  return {
    positions: spread(mesh.positions),
    normals: spread(mesh.normals),
    indices,
    uv: new Float32Array(uv),
  };
}

/** Where strands meet, flesh and sinew pass softly from one to the other. */
function blend(places: Place[]): number {
  const sums = [0, 0];
  for (const { distance, v } of places) {
    const weight = 1 / (distance * distance + 0.02) ** 3;
    sums[0] += weight;
    sums[1] += weight * v;
  }
  return sums[1] / sums[0];
}

function pointOf({ positions }: Mesh, vertex: number): Vec {
  return [positions[3 * vertex], positions[3 * vertex + 1], positions[3 * vertex + 2]];
}
