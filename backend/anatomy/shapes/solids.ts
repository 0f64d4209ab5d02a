/*
 * Builds solids as signed distance functions, each with a box that lets callers skip points far
 * away. Ball and drum lean on the ellipsoid, whose scaled point toDistance turns into a length.
 * Block, drum and plate measure to a core drawn in from the surface and then take the rounding off
 * again, which is what makes their edges round.
 */
import { boxAround, type Shape } from './shape';
import { cross, normalize, type Vec } from './vector';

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
export function toDistance(
  px: number,
  py: number,
  pz: number,
  qx: number,
  qy: number,
  qz: number,
  smallest: number,
): number {
  // Check with a ball of radius 2 and a point 3 from its center: unit is 1.5, slope 0.75, and 1.5
  // · 0.5 / 0.75 gives 1, which is exact. With unequal radii it is an estimate, but still zero
  // right on the surface.
  const unit = Math.sqrt(px * px + py * py + pz * pz);
  const slope = Math.sqrt(qx * qx + qy * qy + qz * qz);
  // Inside, nothing is farther from the surface than the smallest radius.
  return slope < 1e-6 ? -smallest : Math.max((unit * (unit - 1)) / slope, -smallest);
}

/** A box with round edges. */
export function block([cx, cy, cz]: Vec, half: Vec, round: number): Shape {
  // With a half length of 5 and a round of 1 the core reaches to 4. A point at 5 is 1 outside it,
  // and less the round that gives 0: the surface.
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
  // Asked at height 0 only, so the tall radius adds nothing to the slope. The round must stay
  // below rx and rz, or the core has no section left.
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

/** A plate with a polygon for an outline, in a plane of its own. */
export function plate(config: {
  origin: Vec;
  /** The plane's directions; the outline is measured along them. */
  right: Vec;
  up: Vec;
  outline: readonly (readonly [right: number, up: number])[];
  /**
   * Counts from the middle plane to one face, so the plate is twice as thick.
   */
  thickness: number;
  /** How round the outline's corners are. */
  round?: number;
  /** How far the plate bulges out of the plane. */
  bulge?: (right: number, up: number) => number;
}): Shape {
  const { origin, outline, thickness, round = thickness, bulge } = config;
  const right = normalize(config.right);
  const front = normalize(cross(right, config.up));
  // Taken anew, so that the axes are at right angles even where the given up leans. It must not
  // run parallel to right.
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
        // An edge that spans the point's height on one side flips the sign; an odd number of flips
        // means inside. The half-open comparisons count a corner shared by two edges once.
        if (above === below && above === beside) sign = -sign;
      }
      const side = sign * Math.sqrt(squared) + round;
      const face = Math.abs(w) - thickness + Math.min(round, thickness);
      const outside = Math.hypot(Math.max(side, 0), Math.max(face, 0));
      return outside + Math.min(Math.max(side, face), 0) - Math.min(round, thickness);
    },
  };
}
