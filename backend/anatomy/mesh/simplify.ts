import type { Net } from './surface';

/** Rounds in which edges collapse: the flattest places come first. */
const ROUNDS = 9;
/** A triangle may turn by about 60 degrees while its corners move. */
const LEAST_AGREEMENT = 0.5;
/** Numbers of a quadric: how far a point lies from a set of planes, squared, and the planes' weight. */
const WIDTH = 11;

/**
 * Takes out the corners that a surface can do without: flat places keep large triangles, curved ones small triangles.
 * The surface moves by about the tolerance at most, and some corners not at all.
 */
export function simplify(net: Net, tolerance: number, fixed?: Set<number>): Net {
  const points = net.points.slice();
  const count = points.length / 3;
  const corners = net.indices.slice();
  const quadrics = new Float64Array(WIDTH * count);
  const trianglesOf: number[][] = Array.from({ length: count }, () => []);
  for (let t = 0; t < corners.length; t += 3) {
    addPlane(quadrics, points, corners, t);
    for (let side = 0; side < 3; side++) trianglesOf[corners[t + side]].push(t);
  }

  const marks = new Int32Array(count).fill(-1);
  const changedIn = new Int8Array(count);
  const target = new Float64Array(3);
  let mark = 0;

  /** Corners that a triangle with `a` has, but neither `a` nor `b`. */
  const countShared = (a: number, b: number): number => {
    mark++;
    let shared = 0;
    for (const t of trianglesOf[a]) {
      for (let side = 0; side < 3; side++) marks[corners[t + side]] = mark;
    }
    marks[a] = marks[b] = -1;
    for (const t of trianglesOf[b]) {
      for (let side = 0; side < 3; side++) {
        const corner = corners[t + side];
        if (marks[corner] !== mark) continue;
        marks[corner] = -1;
        shared++;
      }
    }
    return shared;
  };

  const collapse = (a: number, b: number, round: number): void => {
    points.set(target, 3 * a);
    for (let i = 0; i < WIDTH; i++) quadrics[WIDTH * a + i] += quadrics[WIDTH * b + i];
    for (const t of trianglesOf[b]) {
      const hasBoth = corners[t] === a || corners[t + 1] === a || corners[t + 2] === a;
      if (hasBoth) {
        for (let side = 0; side < 3; side++) {
          const corner = corners[t + side];
          if (corner !== b) trianglesOf[corner] = trianglesOf[corner].filter((one) => one !== t);
        }
        corners[t] = corners[t + 1] = corners[t + 2] = 0;
      } else {
        for (let side = 0; side < 3; side++) if (corners[t + side] === b) corners[t + side] = a;
        trianglesOf[a].push(t);
      }
    }
    trianglesOf[b] = [];
    changedIn[a] = round;
  };

  for (let round = 1; round <= ROUNDS; round++) {
    const limit = (tolerance * (round / ROUNDS) ** 2) ** 2;
    for (let t = 0; t < corners.length; t += 3) {
      for (let side = 0; side < 3; side++) {
        const a = corners[t + side];
        const b = corners[t + ((side + 1) % 3)];
        if (a === b || changedIn[a] === round || changedIn[b] === round) continue;
        if (fixed?.has(a) || fixed?.has(b)) continue;
        if (findPlace(quadrics, points, a, b, target) > limit) continue;
        if (countShared(a, b) !== 2) continue;
        if (flips(points, corners, trianglesOf[a], a, b, target)) continue;
        if (flips(points, corners, trianglesOf[b], b, a, target)) continue;
        collapse(a, b, round);
        break;
      }
    }
  }
  return pack(points, corners);
}

/** Adds the plane of a triangle to the quadrics of its corners, weighted by its size. */
function addPlane(
  quadrics: Float64Array,
  p: Float64Array,
  corners: Uint32Array,
  triangle: number,
): void {
  const [a, b, c] = [3 * corners[triangle], 3 * corners[triangle + 1], 3 * corners[triangle + 2]];
  const [ux, uy, uz] = [p[b] - p[a], p[b + 1] - p[a + 1], p[b + 2] - p[a + 2]];
  const [vx, vy, vz] = [p[c] - p[a], p[c + 1] - p[a + 1], p[c + 2] - p[a + 2]];
  let [x, y, z] = [uy * vz - uz * vy, uz * vx - ux * vz, ux * vy - uy * vx];
  const size = Math.hypot(x, y, z);
  if (!size) return;
  [x, y, z] = [x / size, y / size, z / size];
  const d = -(x * p[a] + y * p[a + 1] + z * p[a + 2]);
  const terms = [x * x, x * y, x * z, x * d, y * y, y * z, y * d, z * z, z * d, d * d, 1];
  for (let side = 0; side < 3; side++) {
    const start = WIDTH * corners[triangle + side];
    for (let i = 0; i < WIDTH; i++) quadrics[start + i] += size * terms[i];
  }
}

const sum = new Float64Array(WIDTH);

/** Finds the best place for the corner that two become; returns its mean squared distance to their planes. */
function findPlace(
  quadrics: Float64Array,
  points: Float64Array,
  a: number,
  b: number,
  place: Float64Array,
): number {
  for (let i = 0; i < WIDTH; i++) sum[i] = quadrics[WIDTH * a + i] + quadrics[WIDTH * b + i];
  const [xx, xy, xz, xd, yy, yz, yd, zz, zd] = sum;
  for (let axis = 0; axis < 3; axis++) {
    place[axis] = (points[3 * a + axis] + points[3 * b + axis]) / 2;
  }
  // Pulled a little to the middle, so that the place is sound where the surface is flat.
  const pull = 1e-3 * sum[10];
  const [axx, ayy, azz] = [xx + pull, yy + pull, zz + pull];
  const bx = pull * place[0] - xd;
  const by = pull * place[1] - yd;
  const bz = pull * place[2] - zd;
  const cx = ayy * azz - yz * yz;
  const cy = xz * yz - xy * azz;
  const cz = xy * yz - xz * ayy;
  const determinant = axx * cx + xy * cy + xz * cz;
  if (Math.abs(determinant) > 1e-12 * sum[10] ** 3) {
    place[0] = (bx * cx + by * cy + bz * cz) / determinant;
    place[1] = (bx * cy + by * (axx * azz - xz * xz) + bz * (xy * xz - axx * yz)) / determinant;
    place[2] = (bx * cz + by * (xy * xz - axx * yz) + bz * (axx * ayy - xy * xy)) / determinant;
  }
  const [x, y, z] = place;
  const error =
    x * (xx * x + 2 * (xy * y + xz * z + xd)) +
    y * (yy * y + 2 * (yz * z + yd)) +
    z * (zz * z + 2 * zd) +
    sum[9];
  return Math.abs(error) / sum[10];
}

/** Whether one of a corner's triangles would turn over, or nearly so, if the corner moved. */
function flips(
  p: Float64Array,
  corners: Uint32Array,
  triangles: number[],
  moving: number,
  other: number,
  place: Float64Array,
): boolean {
  for (const t of triangles) {
    const side = corners[t] === moving ? 0 : corners[t + 1] === moving ? 1 : 2;
    const b = corners[t + ((side + 1) % 3)];
    const c = corners[t + ((side + 2) % 3)];
    if (b === other || c === other) continue;
    const [i, j, k] = [3 * moving, 3 * b, 3 * c];
    const [ux, uy, uz] = [p[k] - p[j], p[k + 1] - p[j + 1], p[k + 2] - p[j + 2]];
    const [vx, vy, vz] = [p[i] - p[j], p[i + 1] - p[j + 1], p[i + 2] - p[j + 2]];
    const [wx, wy, wz] = [place[0] - p[j], place[1] - p[j + 1], place[2] - p[j + 2]];
    const [ax, ay, az] = [uy * vz - uz * vy, uz * vx - ux * vz, ux * vy - uy * vx];
    const [bx, by, bz] = [uy * wz - uz * wy, uz * wx - ux * wz, ux * wy - uy * wx];
    const before = Math.sqrt(ax * ax + ay * ay + az * az);
    const after = Math.sqrt(bx * bx + by * by + bz * bz);
    if (ax * bx + ay * by + az * bz <= LEAST_AGREEMENT * before * after) return true;
    // Needles would show in the light.
    const longest = Math.max(ux * ux + uy * uy + uz * uz, wx * wx + wy * wy + wz * wz);
    if (after < 0.08 * longest) return true;
  }
  return false;
}

/** Leaves out what no triangle uses any more. */
function pack(points: Float64Array, corners: Uint32Array): Net {
  const places = new Int32Array(points.length / 3).fill(-1);
  const kept: number[] = [];
  const indices: number[] = [];
  for (let t = 0; t < corners.length; t += 3) {
    if (corners[t] === corners[t + 1]) continue;
    for (let side = 0; side < 3; side++) {
      const corner = corners[t + side];
      if (places[corner] < 0) {
        places[corner] = kept.length / 3;
        kept.push(points[3 * corner], points[3 * corner + 1], points[3 * corner + 2]);
      }
      indices.push(places[corner]);
    }
  }
  return { points: new Float64Array(kept), indices: new Uint32Array(indices) };
}
