/** Solids by their distance functions: negative inside. Lengths are in centimetres. */
export interface Shape {
  at(x: number, y: number, z: number): number;
  box: Box;
}

export type Vec = readonly [x: number, y: number, z: number];
/** A point of a tube and the tube's radius there. */
export type Knot = readonly [x: number, y: number, z: number, radius: number];
/** A point of a strap, half its width and half its thickness there. */
export type StrapKnot = readonly [x: number, y: number, z: number, width: number, depth: number];

export interface Box {
  min: Vec;
  max: Vec;
}

const EVERYWHERE: Box = { min: [-1e3, -1e3, -1e3], max: [1e3, 1e3, 1e3] };

// Simple solids

export function ball(center: Vec, radius: number): Shape {
  return ellipsoid(center, [radius, radius, radius]);
}

export function ellipsoid([cx, cy, cz]: Vec, [rx, ry, rz]: Vec): Shape {
  const smallest = Math.min(rx, ry, rz);
  return {
    box: boxAround([cx, cy, cz], [rx, ry, rz]),
    at(x, y, z) {
      const px = (x - cx) / rx;
      const py = (y - cy) / ry;
      const pz = (z - cz) / rz;
      return toDistance(px, py, pz, px / rx, py / ry, pz / rz, smallest);
    },
  };
}

/** From a point in units of the radii, and the slope there. */
function toDistance(
  px: number,
  py: number,
  pz: number,
  qx: number,
  qy: number,
  qz: number,
  smallest: number,
): number {
  const unit = Math.sqrt(px * px + py * py + pz * pz);
  const slope = Math.sqrt(qx * qx + qy * qy + qz * qz);
  // Inside, nothing is farther from the surface than the smallest radius.
  return slope < 1e-6 ? -smallest : Math.max((unit * (unit - 1)) / slope, -smallest);
}

/** A box with round edges. */
export function block([cx, cy, cz]: Vec, half: Vec, round: number): Shape {
  const [hx, hy, hz] = half.map((length) => length - round);
  return {
    box: boxAround([cx, cy, cz], half),
    at(x, y, z) {
      const dx = Math.abs(x - cx) - hx;
      const dy = Math.abs(y - cy) - hy;
      const dz = Math.abs(z - cz) - hz;
      const outside = Math.hypot(Math.max(dx, 0), Math.max(dy, 0), Math.max(dz, 0));
      return outside + Math.min(Math.max(dx, dy, dz), 0) - round;
    },
  };
}

/** An upright cylinder with an oval section and round edges. */
export function drum([cx, cy, cz]: Vec, [rx, half, rz]: Vec, round: number): Shape {
  const base = ellipsoid([0, 0, 0], [rx - round, 1e3, rz - round]);
  return {
    box: boxAround([cx, cy, cz], [rx, half, rz]),
    at(x, y, z) {
      const side = base.at(x - cx, 0, z - cz);
      const cap = Math.abs(y - cy) - half + round;
      return (
        Math.hypot(Math.max(side, 0), Math.max(cap, 0)) + Math.min(Math.max(side, cap), 0) - round
      );
    },
  };
}

// Tubes and straps

/** Segments that share a box: what is far from it needs no closer look. */
const CHUNK = 6;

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

type Segment = (x: number, y: number, z: number) => number;

function chain<K extends readonly number[]>(
  knots: readonly K[],
  softness: number,
  createSegment: (from: K, to: K, index: number) => Segment,
): Shape {
  const boxes = knots.map((knot) => {
    const reach = Math.max(knot[3], knot[4] ?? 0);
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

/** A plate with a polygon for an outline, in a plane of its own. */
export function plate(config: {
  origin: Vec;
  /** The plane's directions; the outline is measured along them. */
  right: Vec;
  up: Vec;
  outline: readonly (readonly [right: number, up: number])[];
  thickness: number;
  /** How round the outline's corners are. */
  round?: number;
  /** How far the plate bulges out of the plane. */
  bulge?: (right: number, up: number) => number;
}): Shape {
  const { origin, outline, thickness, round = thickness, bulge } = config;
  const right = normalize(config.right);
  const front = normalize(cross(right, config.up));
  const up = cross(front, right);
  const count = outline.length;
  const reach = Math.max(...outline.map(([u, v]) => Math.hypot(u, v))) + thickness + 3;
  return {
    box: boxAround(origin, [reach, reach, reach]),
    at(x, y, z) {
      const px = x - origin[0];
      const py = y - origin[1];
      const pz = z - origin[2];
      const u = px * right[0] + py * right[1] + pz * right[2];
      const v = px * up[0] + py * up[1] + pz * up[2];
      const w = px * front[0] + py * front[1] + pz * front[2] - (bulge ? bulge(u, v) : 0);
      let squared = Infinity;
      let sign = 1;
      for (let i = 0, j = count - 1; i < count; j = i++) {
        const [ax, ay] = outline[i];
        const ex = outline[j][0] - ax;
        const ey = outline[j][1] - ay;
        const wx = u - ax;
        const wy = v - ay;
        const t = Math.min(Math.max((wx * ex + wy * ey) / (ex * ex + ey * ey), 0), 1);
        const bx = wx - ex * t;
        const by = wy - ey * t;
        squared = Math.min(squared, bx * bx + by * by);
        const above = v >= ay;
        const below = v < outline[j][1];
        const beside = ex * wy > ey * wx;
        if (above === below && above === beside) sign = -sign;
      }
      const side = sign * Math.sqrt(squared) + round;
      const face = Math.abs(w) - thickness + Math.min(round, thickness);
      const outside = Math.hypot(Math.max(side, 0), Math.max(face, 0));
      return outside + Math.min(Math.max(side, face), 0) - Math.min(round, thickness);
    },
  };
}

// Combinations

function softMin(a: number, b: number, softness: number): number {
  const gap = a < b ? b - a : a - b;
  const least = a < b ? a : b;
  if (gap >= softness) return least;
  const share = (softness - gap) / softness;
  return least - 0.25 * share * share * softness;
}

export function smoothMax(a: number, b: number, softness: number): number {
  return -softMin(-a, -b, softness);
}

/** One solid, with soft seams of about that width. */
export function merge(softness: number, ...shapes: Shape[]): Shape {
  const boxes = shapes.map(({ box }) => box);
  return {
    box: joinBoxes(boxes, softness / 4),
    at(x, y, z) {
      let distance = Infinity;
      for (let i = 0; i < shapes.length; i++) {
        if (boxDistance(boxes[i], x, y, z) > distance + softness) continue;
        const d = shapes[i].at(x, y, z);
        distance = distance === Infinity ? d : softMin(distance, d, softness);
      }
      return distance;
    },
  };
}

/** At most the distance to what is inside the box. */
export function boxDistance({ min, max }: Box, x: number, y: number, z: number): number {
  const dx = x < min[0] ? min[0] - x : x - max[0];
  const dy = y < min[1] ? min[1] - y : y - max[1];
  const dz = z < min[2] ? min[2] - z : z - max[2];
  return dx > dy ? (dx > dz ? dx : dz) : dy > dz ? dy : dz;
}

/** Takes the tools away from a solid. */
export function cut(shape: Shape, softness: number, ...tools: Shape[]): Shape {
  return {
    box: shape.box,
    at(x, y, z) {
      let distance = -shape.at(x, y, z);
      for (const tool of tools) {
        if (boxDistance(tool.box, x, y, z) > distance + softness) continue;
        distance = softMin(distance, tool.at(x, y, z), softness);
      }
      return -distance;
    },
  };
}

/** What solids share. */
export function common(softness: number, ...shapes: Shape[]): Shape {
  const pick = (side: 'min' | 'max', choose: (...values: number[]) => number) =>
    [0, 1, 2].map((axis) => choose(...shapes.map(({ box }) => box[side][axis]))) as unknown as Vec;
  return {
    box: { min: pick('min', Math.max), max: pick('max', Math.min) },
    at(x, y, z) {
      let distance = -shapes[0].at(x, y, z);
      for (let i = 1; i < shapes.length; i++) {
        distance = softMin(distance, -shapes[i].at(x, y, z), softness);
      }
      return -distance;
    },
  };
}

/** All on one side of a plane: where the normal doesn't point. */
export function half(through: Vec, normal: Vec): Shape {
  const [nx, ny, nz] = normalize(normal);
  const offset = through[0] * nx + through[1] * ny + through[2] * nz;
  return {
    box: EVERYWHERE,
    at: (x, y, z) => x * nx + y * ny + z * nz - offset,
  };
}

/** Larger, or smaller, by a distance. */
export function grow(shape: Shape, distance: number): Shape {
  return {
    box: joinBoxes([shape.box], distance),
    at: (x, y, z) => shape.at(x, y, z) - distance,
  };
}

/** The skin of a solid, of that thickness, half of it inside. */
export function shell(shape: Shape, thickness: number): Shape {
  return {
    box: joinBoxes([shape.box], thickness / 2),
    at: (x, y, z) => Math.abs(shape.at(x, y, z)) - thickness / 2,
  };
}

/** A relief on the surface: deeper where `depth` is positive. */
export function carve(
  shape: Shape,
  depth: (x: number, y: number, z: number) => number,
  most: number,
): Shape {
  return {
    box: joinBoxes([shape.box], most),
    at(x, y, z) {
      const distance = shape.at(x, y, z);
      return Math.abs(distance) > 4 * most + 1 ? distance : distance + depth(x, y, z);
    },
  };
}

/** Turns a solid about a point, by degrees about x, then y, then z. */
export function turn(shape: Shape, about: Vec, degrees: Vec): Shape {
  const [a, b, c] = degrees.map((angle) => (angle * Math.PI) / 180);
  const [sa, ca, sb, cb, sc, cc] = [a, b, c].flatMap((angle) => [Math.sin(angle), Math.cos(angle)]);
  // Rows of Rz · Ry · Rx; its transpose leads back.
  const m = [
    [cc * cb, cc * sb * sa - sc * ca, cc * sb * ca + sc * sa],
    [sc * cb, sc * sb * sa + cc * ca, sc * sb * ca - cc * sa],
    [-sb, cb * sa, cb * ca],
  ];
  const corners = [0, 1, 2, 3, 4, 5, 6, 7].map((corner) => {
    const offset = [0, 1, 2].map(
      (axis) => shape.box[(corner >> axis) & 1 ? 'max' : 'min'][axis] - about[axis],
    );
    const point = m.map(
      (row, axis) => about[axis] + row[0] * offset[0] + row[1] * offset[1] + row[2] * offset[2],
    );
    return boxAround(point as unknown as Vec, [0, 0, 0]);
  });
  return {
    box: joinBoxes(corners),
    at(x, y, z) {
      const px = x - about[0];
      const py = y - about[1];
      const pz = z - about[2];
      return shape.at(
        about[0] + m[0][0] * px + m[1][0] * py + m[2][0] * pz,
        about[1] + m[0][1] * px + m[1][1] * py + m[2][1] * pz,
        about[2] + m[0][2] * px + m[1][2] * py + m[2][2] * pz,
      );
    },
  };
}

/** The same on the other side of the body. */
export function mirror(shape: Shape): Shape {
  const { min, max } = shape.box;
  return {
    box: { min: [-max[0], min[1], min[2]], max: [-min[0], max[1], max[2]] },
    at: (x, y, z) => shape.at(-x, y, z),
  };
}

/** On both sides of the body, with a soft seam in the middle where they meet. */
export function both(shape: Shape, softness = 0): Shape {
  const squared = softness * softness;
  return {
    box: joinBoxes([shape.box, mirror(shape).box]),
    at: (x, y, z) => shape.at(squared ? Math.sqrt(x * x + squared) : Math.abs(x), y, z),
  };
}

/** Lays a curve on a surface: each knot moves to it, and sinks in by a share of its radius. */
export function drape(knots: readonly Knot[], surface: Shape, sunk = 0.3): Knot[] {
  return smooth(knots, 4).map(([x, y, z, radius]) => {
    let point: Vec = [x, y, z];
    for (let round = 0; round < 8; round++) {
      const distance = surface.at(...point) + sunk * radius;
      point = subtract(point, scale(slopeAt(surface, point, 0.02), 0.8 * distance));
    }
    return [...point, radius];
  });
}

/** Where a surface faces. */
export function slopeAt(shape: Shape, [x, y, z]: Vec, step: number): Vec {
  return normalize([
    shape.at(x + step, y, z) - shape.at(x - step, y, z),
    shape.at(x, y + step, z) - shape.at(x, y - step, z),
    shape.at(x, y, z + step) - shape.at(x, y, z - step),
  ]);
}

// Vectors and boxes

export function subtract(a: readonly number[], b: readonly number[]): Vec {
  return [a[0] - b[0], a[1] - b[1], a[2] - b[2]];
}

export function scale([x, y, z]: Vec, factor: number): Vec {
  return [x * factor, y * factor, z * factor];
}

export function dot(a: readonly number[], b: readonly number[]): number {
  return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}

export function cross(a: Vec, b: Vec): Vec {
  return [a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]];
}

export function normalize(vector: Vec): Vec {
  return scale(vector, 1 / (Math.hypot(...vector) || 1));
}

export function boxesMeet(a: Box, b: Box): boolean {
  return [0, 1, 2].every((axis) => a.min[axis] < b.max[axis] && b.min[axis] < a.max[axis]);
}

function boxAround([x, y, z]: Vec, [rx, ry, rz]: Vec): Box {
  return { min: [x - rx, y - ry, z - rz], max: [x + rx, y + ry, z + rz] };
}

function joinBoxes(boxes: Box[], margin = 0): Box {
  const pick = (side: 'min' | 'max', choose: (...values: number[]) => number, sign: number) =>
    [0, 1, 2].map(
      (axis) => choose(...boxes.map((box) => box[side][axis])) + sign * margin,
    ) as unknown as Vec;
  return { min: pick('min', Math.min, -1), max: pick('max', Math.max, 1) };
}
