import { boxAround, boxDistance, boxesMeet, joinBoxes, type Box, type Shape } from './shape';
import { normalize, type Vec } from './vector';

const EVERYWHERE: Box = { min: [-1e3, -1e3, -1e3], max: [1e3, 1e3, 1e3] };

export function softMin(a: number, b: number, softness: number): number {
  const gap = a < b ? b - a : a - b;
  const least = a < b ? a : b;
  if (gap >= softness) return least;
  const share = (softness - gap) / softness;
  return least - 0.25 * share * share * softness;
}

function smoothMax(a: number, b: number, softness: number): number {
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

/** What is left of a solid that others press on: they meet halfway, and a furrow stays between them. */
export function giveRoom(shape: Shape, others: Shape[], furrow: number): Shape {
  const near = others.filter((other) => other !== shape && boxesMeet(shape.box, other.box));
  return {
    box: shape.box,
    at(x, y, z) {
      const own = shape.at(x, y, z);
      if (own > 1) return own;
      let nearest = own + 1;
      for (const other of near) {
        if (boxDistance(other.box, x, y, z) < nearest) {
          nearest = Math.min(nearest, other.at(x, y, z));
        }
      }
      return smoothMax(own, (own - nearest) / 2 + furrow, 0.3);
    },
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
