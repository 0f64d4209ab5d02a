import { Bezier } from '../core/bezier';
import { log } from '../core/log';
import type { Point } from '../types';

/** How far a curve reaches beyond a point before it bends, as a share of its neighbours' distance. */
const TENSION = 0.25;

/** A smooth curve through points. Each stretch between two of them takes the same share of the parameter. */
export class CurvePath {
  private segments: Bezier[] = [];
  private length = 0;

  init(points: Point[]): void {
    this.segments = [];
    this.length = 0;
    if (points.length < 2) return log.error('curvePath init no enough points');
    const last = points.length - 1;
    for (let k = 1; k <= last; k++) {
      const [from, to] = [points[k - 1], points[k]];
      const leave = scaledDifference(k === 1 ? to : points[k], k === 1 ? from : points[k - 2]);
      const arrive = scaledDifference(k === last ? to : points[k + 1], from);
      // The ends reach out as if the path went straight on.
      const segment = new Bezier(
        ...[from.x, from.y, from.z],
        ...[from.x + leave.x, from.y + leave.y, from.z + leave.z],
        ...[to.x - arrive.x, to.y - arrive.y, to.z - arrive.z],
        ...[to.x, to.y, to.z],
      );
      this.segments.push(segment);
      this.length += segment.length();
    }
  }

  getPathLength(): number {
    return this.length;
  }

  /** The stretch at `u`, from 0 to 1, and the place in it. */
  getParameter(u: number): { i: number; t01: number } {
    const count = this.segments.length;
    const x = Math.min(Math.max(u * count, 0), count);
    const i = Math.min(Math.floor(x), count - 1);
    return { i, t01: x - i };
  }

  getPosition(u: number): { position: Point; i: number; t01: number } {
    const { i, t01 } = this.getParameter(u);
    return { position: this.segments[i].compute(t01) as Point, i, t01 };
  }
}

function scaledDifference(to: Point, from: Point): Point {
  return {
    x: TENSION * (to.x - from.x),
    y: TENSION * (to.y - from.y),
    z: TENSION * (to.z - from.z),
  };
}
