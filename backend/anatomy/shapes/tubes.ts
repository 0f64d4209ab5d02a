import { merge, softMin } from './combine';
import { boxAround, joinBoxes, type Shape } from './shape';
import { toDistance } from './solids';
import { add, cross, dot, normalize, scale, subtract, type Vec } from './vector';

/** A point of a tube and the tube's radius there. */
export type Knot = readonly [x: number, y: number, z: number, radius: number];
/** A point of a strap, half its width and half its thickness there. */
export type StrapKnot = readonly [x: number, y: number, z: number, width: number, depth: number];

/** Segments that share a box: what is far from it needs no closer look. */
const CHUNK = 6;

type Segment = (x: number, y: number, z: number) => number;

/** A chain of cones with round ends. */
export function tube(knots: readonly Knot[], softness = 0): Shape {
  return chain(knots, softness, (from, to) => {
    const [ax, ay, az, ar] = from;
    const [wx, wy, wz] = [to[0] - ax, to[1] - ay, to[2] - az];
    const squared = wx * wx + wy * wy + wz * wz || 1e-9;
    const growth = to[3] - ar;
    return (x, y, z) => {
      const px = x - ax;
      const py = y - ay;
      const pz = z - az;
      const along = (px * wx + py * wy + pz * wz) / squared;
      const t = along < 0 ? 0 : along > 1 ? 1 : along;
      const qx = px - t * wx;
      const qy = py - t * wy;
      const qz = pz - t * wz;
      return Math.sqrt(qx * qx + qy * qy + qz * qz) - ar - t * growth;
    };
  });
}

/** A tube through a smooth curve. */
export function hose(knots: readonly Knot[], stepsPerKnot = 5): Shape {
  return tube(smooth(knots, stepsPerKnot));
}

/**
 * A flat tube through a smooth curve. Its flat sides look along `facing`, or, where that is a function, along what it
 * says for each place.
 */
export function strap(
  knots: readonly StrapKnot[],
  facing: Vec | ((knot: readonly number[]) => Vec),
  stepsPerKnot = 5,
  softness = 0,
): Shape {
  const curve = smooth(knots, stepsPerKnot);
  const faces = curve.map((knot) => (typeof facing === 'function' ? facing(knot) : facing));
  return chain(curve, softness, (from, to, index) => {
    const way = subtract(to, from);
    const length = Math.hypot(...way) || 1e-6;
    const axis = scale(way, 1 / length);
    const side = (face: Vec) => normalize(cross(axis, face));
    const [sx, sy, sz] = side(faces[index]);
    const [tx, ty, tz] = subtract(side(faces[index + 1]), [sx, sy, sz]);
    const [ax, ay, az] = from;
    const [wx, wy, wz] = axis;
    return (x, y, z) => {
      const px = x - ax;
      const py = y - ay;
      const pz = z - az;
      const along = px * wx + py * wy + pz * wz;
      const reached = along < 0 ? 0 : along > length ? length : along;
      const t = reached / length;
      const width = from[3] + t * (to[3] - from[3]);
      const depth = from[4] + t * (to[4] - from[4]);
      const across = px * (sx + t * tx) + py * (sy + t * ty) + pz * (sz + t * tz);
      const beyond = along - reached;
      const rest = px * px + py * py + pz * pz - along * along - across * across;
      const u = across / width;
      const v = Math.sqrt(Math.max(rest, 0)) / depth;
      const w = beyond / depth;
      return toDistance(u, v, w, u / width, v / depth, w / depth, Math.min(width, depth));
    };
  });
}

/** A band of even thickness, by places on its two edges, which are round. */
export function band(places: readonly (readonly [Vec, Vec])[], thickness: number): Shape {
  const radius = thickness / 2;
  // From the middle to the second edge.
  const sides = places.map(([one, other]) => scale(subtract(other, one), 0.5));
  const knots = places.map(([one], i): Knot => [
    ...add(one, sides[i]),
    Math.hypot(...sides[i]) + radius,
  ]);
  return chain(knots, 0, (from, to, index) => {
    const [ax, ay, az] = from;
    const way = subtract(to, from);
    const side = sides[index];
    const turn = subtract(sides[index + 1], side);
    const across = scale(add(side, sides[index + 1]), 0.5);
    // What leads from edge to edge need not be at right angles to the way.
    const [ww, ws, ss] = [dot(way, way), dot(way, across), dot(across, across)];
    const area = ww * ss - ws * ws || 1e-9;
    return (x, y, z) => {
      const px = x - ax;
      const py = y - ay;
      const pz = z - az;
      const pw = px * way[0] + py * way[1] + pz * way[2];
      const ps = px * across[0] + py * across[1] + pz * across[2];
      const t = Math.min(Math.max((pw * ss - ps * ws) / area, 0), 1);
      const sx = side[0] + t * turn[0];
      const sy = side[1] + t * turn[1];
      const sz = side[2] + t * turn[2];
      const qx = px - t * way[0];
      const qy = py - t * way[1];
      const qz = pz - t * way[2];
      const reach = (qx * sx + qy * sy + qz * sz) / (sx * sx + sy * sy + sz * sz);
      const u = Math.min(Math.max(reach, -1), 1);
      return Math.hypot(qx - u * sx, qy - u * sy, qz - u * sz) - radius;
    };
  });
}

function chain<K extends readonly number[]>(
  knots: readonly K[],
  softness: number,
  createSegment: (from: K, to: K, index: number) => Segment,
): Shape {
  const boxes = knots.map((knot) => {
    // Where knots lie close together, their soft seams add up.
    const reach = Math.max(knot[3], knot[4] ?? 0) + softness;
    return boxAround(knot as unknown as Vec, [reach, reach, reach]);
  });
  const segments = knots.slice(1).map((to, index) => createSegment(knots[index], to, index));
  const parts: Shape[] = [];
  for (let start = 0; start < segments.length; start += CHUNK) {
    const own = segments.slice(start, start + CHUNK);
    parts.push({
      box: joinBoxes(boxes.slice(start, start + CHUNK + 1)),
      at(x, y, z) {
        let distance = own[0](x, y, z);
        for (let i = 1; i < own.length; i++) {
          distance = softMin(distance, own[i](x, y, z), softness);
        }
        return distance;
      },
    });
  }
  return parts.length === 1 ? parts[0] : merge(softness, ...parts);
}

/** More knots on the smooth curve through the given ones. */
export function smooth<K extends readonly number[]>(knots: readonly K[], steps: number): K[] {
  const at = (index: number) => knots[Math.min(Math.max(index, 0), knots.length - 1)];
  const curve: K[] = [];
  for (let index = 0; index < knots.length - 1; index++) {
    const [a, b, c, d] = [at(index - 1), at(index), at(index + 1), at(index + 2)];
    for (let step = 0; step < steps; step++) {
      const t = step / steps;
      const blended = b.map((_, axis) => {
        const value =
          0.5 *
          (2 * b[axis] +
            (c[axis] - a[axis]) * t +
            (2 * a[axis] - 5 * b[axis] + 4 * c[axis] - d[axis]) * t * t +
            (3 * b[axis] - a[axis] - 3 * c[axis] + d[axis]) * t * t * t);
        return axis < 3 ? value : Math.max(value, 0.02);
      });
      curve.push(blended as unknown as K);
    }
  }
  curve.push(knots[knots.length - 1]);
  return curve;
}
