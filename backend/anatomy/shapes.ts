/** Solids by their distance functions: negative inside. Lengths are in centimetres. */
export interface Shape {
  at(x: number, y: number, z: number): number;
  box: Box;
}

export type Vec = readonly [x: number, y: number, z: number];
/** A point of a tube and the tube's radius there. */
export type Knot = readonly [x: number, y: number, z: number, radius: number];

export interface Box {
  min: [number, number, number];
  max: [number, number, number];
}

const AXES = [0, 1, 2] as const;

function boxAround([x, y, z]: Vec, [rx, ry, rz]: Vec): Box {
  return { min: [x - rx, y - ry, z - rz], max: [x + rx, y + ry, z + rz] };
}

function joinBoxes(boxes: Box[], margin = 0): Box {
  const pick = (side: 'min' | 'max', choose: (...values: number[]) => number, sign: number) =>
    AXES.map((axis) => choose(...boxes.map((box) => box[side][axis])) + sign * margin);
  return {
    min: pick('min', Math.min, -1) as Box['min'],
    max: pick('max', Math.max, 1) as Box['max'],
  };
}

export function ball(center: Vec, radius: number): Shape {
  return ellipsoid(center, [radius, radius, radius]);
}

export function ellipsoid([cx, cy, cz]: Vec, [rx, ry, rz]: Vec): Shape {
  const smallest = Math.min(rx, ry, rz);
  return {
    box: boxAround([cx, cy, cz], [rx, ry, rz]),
    at(x, y, z) {
      const [px, py, pz] = [(x - cx) / rx, (y - cy) / ry, (z - cz) / rz];
      const unit = Math.sqrt(px * px + py * py + pz * pz);
      const [qx, qy, qz] = [px / rx, py / ry, pz / rz];
      const slope = Math.sqrt(qx * qx + qy * qy + qz * qz);
      return slope < 1e-6 ? -smallest : (unit * (unit - 1)) / slope;
    },
  };
}

/** A box with round edges. */
export function block([cx, cy, cz]: Vec, half: Vec, round: number): Shape {
  const [hx, hy, hz] = half.map((length) => length - round);
  return {
    box: boxAround([cx, cy, cz], half),
    at(x, y, z) {
      const [dx, dy, dz] = [Math.abs(x - cx) - hx, Math.abs(y - cy) - hy, Math.abs(z - cz) - hz];
      const outside = Math.hypot(Math.max(dx, 0), Math.max(dy, 0), Math.max(dz, 0));
      return outside + Math.min(Math.max(dx, dy, dz), 0) - round;
    },
  };
}

/** An upright cylinder with an oval section and round edges. */
export function drum([cx, cy, cz]: Vec, [rx, half, rz]: Vec, round: number): Shape {
  const base = ellipsoid([0, 0, 0], [rx - round, rx, rz - round]);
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

/** A chain of cones with round ends. */
export function tube(knots: readonly Knot[], softness = 0): Shape {
  const segments = knots.slice(1).map((to, index) => {
    const from = knots[index];
    const way = [to[0] - from[0], to[1] - from[1], to[2] - from[2]];
    const squared = way[0] ** 2 + way[1] ** 2 + way[2] ** 2 || 1e-9;
    return { from, way, squared, growth: to[3] - from[3] };
  });
  return {
    box: joinBoxes(knots.map(([x, y, z, r]) => boxAround([x, y, z], [r, r, r]))),
    at(x, y, z) {
      let distance = Infinity;
      for (const { from, way, squared, growth } of segments) {
        const [px, py, pz] = [x - from[0], y - from[1], z - from[2]];
        const along = (px * way[0] + py * way[1] + pz * way[2]) / squared;
        const t = along < 0 ? 0 : along > 1 ? 1 : along;
        const [qx, qy, qz] = [px - t * way[0], py - t * way[1], pz - t * way[2]];
        const d = Math.sqrt(qx * qx + qy * qy + qz * qz) - from[3] - t * growth;
        distance = softness ? softMin(distance, d, softness) : Math.min(distance, d);
      }
      return distance;
    },
  };
}

/** A tube through a smooth curve. */
export function hose(knots: readonly Knot[], stepsPerKnot = 5): Shape {
  return tube(smooth(knots, stepsPerKnot));
}

/** More knots on the smooth curve through the given ones. */
export function smooth(knots: readonly Knot[], steps: number): Knot[] {
  const at = (index: number) => knots[Math.min(Math.max(index, 0), knots.length - 1)];
  const curve: Knot[] = [];
  for (let index = 0; index < knots.length - 1; index++) {
    const [a, b, c, d] = [at(index - 1), at(index), at(index + 1), at(index + 2)];
    for (let step = 0; step < steps; step++) {
      const t = step / steps;
      const blend = (axis: number) =>
        0.5 *
        (2 * b[axis] +
          (c[axis] - a[axis]) * t +
          (2 * a[axis] - 5 * b[axis] + 4 * c[axis] - d[axis]) * t * t +
          (3 * b[axis] - a[axis] - 3 * c[axis] + d[axis]) * t * t * t);
      curve.push([blend(0), blend(1), blend(2), Math.max(blend(3), 0.02)]);
    }
  }
  curve.push(knots[knots.length - 1]);
  return curve;
}

function softMin(a: number, b: number, softness: number): number {
  if (a === Infinity) return b;
  const h = Math.max(softness - Math.abs(a - b), 0) / softness;
  return Math.min(a, b) - 0.25 * h * h * softness;
}

/** One solid, with soft seams of about that width. */
export function merge(softness: number, ...shapes: Shape[]): Shape {
  return {
    box: joinBoxes(
      shapes.map(({ box }) => box),
      softness / 4,
    ),
    at(x, y, z) {
      let distance = Infinity;
      for (const shape of shapes) {
        const d = shape.at(x, y, z);
        distance = softness ? softMin(distance, d, softness) : Math.min(distance, d);
      }
      return distance;
    },
  };
}

/** Takes the tools away from a solid. */
export function cut(shape: Shape, softness: number, ...tools: Shape[]): Shape {
  return {
    box: shape.box,
    at(x, y, z) {
      let distance = -shape.at(x, y, z);
      for (const tool of tools) distance = softMin(distance, tool.at(x, y, z), softness || 1e-6);
      return -distance;
    },
  };
}

/** What two solids share. */
export function common(softness: number, a: Shape, b: Shape): Shape {
  return {
    box: {
      min: AXES.map((axis) => Math.max(a.box.min[axis], b.box.min[axis])) as Box['min'],
      max: AXES.map((axis) => Math.min(a.box.max[axis], b.box.max[axis])) as Box['max'],
    },
    at: (x, y, z) => -softMin(-a.at(x, y, z), -b.at(x, y, z), softness || 1e-6),
  };
}

/** All on one side of a plane: where the normal doesn't point. */
export function half(through: Vec, normal: Vec): Shape {
  const length = Math.hypot(...normal);
  const [nx, ny, nz] = normal.map((part) => part / length);
  return {
    box: { min: [-1e3, -1e3, -1e3], max: [1e3, 1e3, 1e3] },
    at: (x, y, z) => (x - through[0]) * nx + (y - through[1]) * ny + (z - through[2]) * nz,
  };
}

/** All but a solid. */
export function complement(shape: Shape): Shape {
  return {
    box: { min: [-1e3, -1e3, -1e3], max: [1e3, 1e3, 1e3] },
    at: (x, y, z) => -shape.at(x, y, z),
  };
}

/** Larger, or smaller, by a distance. */
export function grow(shape: Shape, distance: number): Shape {
  return {
    box: joinBoxes([shape.box], distance),
    at: (x, y, z) => shape.at(x, y, z) - distance,
  };
}

/** A relief on the surface. */
export function carve(
  shape: Shape,
  depth: (x: number, y: number, z: number) => number,
  most: number,
): Shape {
  return {
    box: joinBoxes([shape.box], most),
    at: (x, y, z) => {
      const distance = shape.at(x, y, z);
      return Math.abs(distance) > 3 * most + 1 ? distance : distance + depth(x, y, z);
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
  const corners = [0, 1, 2, 3, 4, 5, 6, 7].map((corner): Box => {
    const offset = AXES.map((axis) =>
      (corner >> axis) & 1 ? shape.box.max[axis] - about[axis] : shape.box.min[axis] - about[axis],
    );
    const point = m.map(
      (row, axis) => about[axis] + row[0] * offset[0] + row[1] * offset[1] + row[2] * offset[2],
    );
    return boxAround(point as unknown as Vec, [0, 0, 0]);
  });
  return {
    box: joinBoxes(corners),
    at(x, y, z) {
      const [px, py, pz] = [x - about[0], y - about[1], z - about[2]];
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

/** On both sides of the body. */
export function both(shape: Shape): Shape {
  return {
    box: joinBoxes([shape.box, mirror(shape).box]),
    at: (x, y, z) => shape.at(Math.abs(x), y, z),
  };
}

/** Lays a curve on a surface: each knot moves to it, half sunk in. */
export function drape(knots: readonly Knot[], surface: Shape): Knot[] {
  const step = 0.01;
  return smooth(knots, 4).map(([x, y, z, radius]) => {
    for (let round = 0; round < 8; round++) {
      const d = surface.at(x, y, z);
      const slope = [
        surface.at(x + step, y, z) - d,
        surface.at(x, y + step, z) - d,
        surface.at(x, y, z + step) - d,
      ];
      const length = Math.hypot(...slope) || 1;
      const way = 0.8 * (d - 0.3 * radius);
      x -= (way * slope[0]) / length;
      y -= (way * slope[1]) / length;
      z -= (way * slope[2]) / length;
    }
    return [x, y, z, radius];
  });
}
