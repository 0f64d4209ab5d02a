export interface CurvePoint {
  x: number;
  y: number;
  z?: number;
}

/** Pieces in which the length is measured. */
const LENGTH_STEPS = 100;

/** A cubic curve through the first and the last of its four points: eight numbers in the plane, twelve in space. */
export class Bezier {
  private readonly points: CurvePoint[];

  constructor(...numbers: number[]) {
    const size = numbers.length / 4;
    this.points = [0, 1, 2, 3].map((index) => {
      const [x, y, z] = numbers.slice(index * size, (index + 1) * size);
      return size === 3 ? { x, y, z } : { x, y };
    });
  }

  /** The point at `t`, from 0 to 1. */
  compute(t: number): CurvePoint {
    const s = 1 - t;
    const [a, b, c, d] = this.points;
    const blend = (p0: number, p1: number, p2: number, p3: number) =>
      s * s * s * p0 + 3 * s * s * t * p1 + 3 * s * t * t * p2 + t * t * t * p3;
    const point: CurvePoint = { x: blend(a.x, b.x, c.x, d.x), y: blend(a.y, b.y, c.y, d.y) };
    if (a.z !== undefined) point.z = blend(a.z, b.z!, c.z!, d.z!);
    return point;
  }

  length(): number {
    const points = this.getLUT(LENGTH_STEPS);
    return points.slice(1).reduce((sum, { x, y, z = 0 }, index) => {
      const previous = points[index];
      return sum + Math.hypot(x - previous.x, y - previous.y, z - (previous.z ?? 0));
    }, 0);
  }

  /** The curve in that many steps, both ends included. */
  getLUT(steps: number): CurvePoint[] {
    const count = Math.max(1, Math.floor(steps));
    return Array.from({ length: count + 1 }, (_, index) => this.compute(index / count));
  }
}
