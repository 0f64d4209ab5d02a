/*
 * Decodes quantized vertices, takes meshes apart for picks, meets rays with triangles, builds
 * tangents and converts rotations. A pick can go from a ray to a point in a triangle's plane, on
 * to the weights of the corners, and back from weights to a point. The ray and weight functions
 * share scratch vectors that the next call overwrites. Matrices are flat arrays, column by column.
 */
import { mat4, quat, vec3 } from 'gl-matrix';

type NumberArray = ArrayLike<number>;
type Out = Float32Array | number[];
type Quaternion = [x: number, y: number, z: number, w: number];
type PositionArray = Float32Array | Uint16Array;
type IndexArray = Uint8Array | Uint16Array | Uint32Array | number[];

const TO_DEGREES = 57.295779579;
const SMALLEST_AXIS = 0.001;
/** Stands in for the area of a triangle whose texture coordinates span none. */
const SMALLEST_UV_AREA = 0.001;

// Scratch
const edge1 = vec3.create();
const edge2 = vec3.create();
const normal = vec3.create();
const ray = vec3.create();
const offset = vec3.create();

export const Plexora_math_ORTHO_OBJ = {
  left: -1,
  right: 1,
  bottom: -1,
  top: 1,
  near: 0.1,
  far: 5000,
};
export const Plexora_math_LOOKAT_OBJ = {
  eye: { x: 0, y: 0, z: 10 },
  look: { x: 0, y: 0, z: 0 },
  up: { x: 0, y: 1, z: 0 },
};
export const Plexora_math_LOOKAT_ARRAYS = { eye: [0, 0, 10], look: [0, 0, 0], up: [0, 1, 0] };

/** The matrix holds a scale and a translation. `out` may be `position`. */
export function Plexora_math_decompressPosition(
  out: Out,
  position: NumberArray,
  matrix: NumberArray,
): Out {
  // Scales lie at 0, 5 and 10, the translation at 12 to 14. Each component depends on its own
  // input alone, which is why writing in place works.
  out[0] = position[0] * matrix[0] + matrix[12];
  out[1] = position[1] * matrix[5] + matrix[13];
  out[2] = position[2] * matrix[10] + matrix[14];
  return out;
}

export function Plexora_math_decompressUV(out: Out, uv: NumberArray, matrix: NumberArray): Out {
  // Here the matrix is 3 by 3: scales at 0 and 4, translation at 6 and 7.
  out[0] = uv[0] * matrix[0] + matrix[6];
  out[1] = uv[1] * matrix[4] + matrix[7];
  return out;
}

/** The unit normal of two signed bytes, read the way the GPU reads them. */
export function Plexora_math_octDecodeVec2(a: number, b: number, out: Out): Out {
  // Maps -128 to 127 evenly onto -1 to 1; 0 gives 1/255, so no byte stands for exactly 0.
  const x = (2 * a + 1) / 255;
  const y = (2 * b + 1) / 255;
  const z = 1 - Math.abs(x) - Math.abs(y);
  // A negative z means that x and y were folded outwards. For 127, 127 both are 1 and z is -1, and
  // unfolding gives 0, 0, -1.
  const isFolded = z < 0;
  out[0] = isFolded ? (1 - Math.abs(y)) * (x >= 0 ? 1 : -1) : x;
  out[1] = isFolded ? (1 - Math.abs(x)) * (y >= 0 ? 1 : -1) : y;
  out[2] = z;
  return vec3.normalize(out as vec3, out as vec3) as Out;
}

/** A mesh without shared vertices, whose triangles carry their numbers as colours. */
export function Plexora_math_getPickPrimitives(
  positions: PositionArray,
  indices: IndexArray | null | undefined,
  isQuantized: boolean,
): { positions: PositionArray; colors: Uint8Array } {
  // Vertices are taken as unshared already, and the caller gets its own array back, not a copy.
  if (!indices) return { positions, colors: getTriangleColors(positions.length / 3) };
  const size = 3 * indices.length;
  const expanded = isQuantized ? new Uint16Array(size) : new Float32Array(size);
  return {
    positions: expand(expanded, positions, indices),
    colors: getTriangleColors(indices.length),
  };
}

export function Plexora_math_getPickPositions(
  positions: PositionArray,
  indices: IndexArray,
): Float32Array {
  return expand(new Float32Array(3 * indices.length), positions, indices);
}

/**
 * Fits the vertex order of getPickPositions for the same indices.
 */
export function Plexora_math_getPickColors(indices: IndexArray): Uint8Array {
  return getTriangleColors(indices.length);
}

function expand<T extends PositionArray>(out: T, positions: PositionArray, indices: IndexArray): T {
  for (let i = 0; i < indices.length; i++) {
    out[3 * i] = positions[3 * indices[i]];
    out[3 * i + 1] = positions[3 * indices[i] + 1];
    out[3 * i + 2] = positions[3 * indices[i] + 2];
  }
  return out;
}

/** The lowest byte is the red one. */
function getTriangleColors(numVertices: number): Uint8Array {
  const colors = new Uint8Array(4 * numVertices);
  for (let vertex = 0; vertex < numVertices; vertex++) {
    const triangle = Math.floor(vertex / 3);
    // A byte array keeps the low 8 bits of each value, so no mask is needed: triangle 258 becomes
    // 2, 1, 0, 0.
    colors[4 * vertex] = triangle;
    colors[4 * vertex + 1] = triangle >> 8;
    colors[4 * vertex + 2] = triangle >> 16;
    colors[4 * vertex + 3] = triangle >> 24;
  }
  return colors;
}

/** Where the ray meets the plane of a triangle. */
export function Plexora_math_rayPlaneIntersect(
  origin: NumberArray,
  direction: NumberArray,
  a: NumberArray,
  b: NumberArray,
  c: NumberArray,
  out: Out = vec3.create() as Float32Array,
): Out {
  // Normalised into scratch, so the caller's direction stays as it is and t below is a distance.
  vec3.normalize(ray, direction as vec3);
  vec3.subtract(edge1, b as vec3, a as vec3);
  vec3.subtract(edge2, c as vec3, a as vec3);
  vec3.normalize(normal, vec3.cross(normal, edge1, edge2));
  vec3.subtract(offset, a as vec3, origin as vec3);
  // From [1, 2, 10] straight down onto the plane z = y, t is 8 and the point [1, 2, 2]. A negative
  // t, behind the origin, is accepted, and so is a point outside the triangle.
  const t = vec3.dot(offset, normal) / vec3.dot(ray, normal);
  return vec3.scaleAndAdd(out as vec3, origin as vec3, ray, t) as Out;
}

/** The weights of the corners; null for a triangle without area. */
export function Plexora_math_cartesianToBarycentric(
  point: NumberArray,
  a: NumberArray,
  b: NumberArray,
  c: NumberArray,
  out: Out,
): Out | null {
  vec3.subtract(edge2, c as vec3, a as vec3);
  vec3.subtract(edge1, b as vec3, a as vec3);
  vec3.subtract(offset, point as vec3, a as vec3);
  const d22 = vec3.dot(edge2, edge2);
  const d21 = vec3.dot(edge2, edge1);
  const d2w = vec3.dot(edge2, offset);
  const d11 = vec3.dot(edge1, edge1);
  const d1w = vec3.dot(edge1, offset);
  // The squared length of the edges' cross product, 0 when the corners lie on one line. Returning
  // here leaves out unwritten.
  const denominator = d22 * d11 - d21 * d21;
  if (denominator === 0) return null;
  // For corners [0, 0, 0], [4, 0, 0], [0, 4, 4] and point [1, 2, 2] the denominator is 32 * 16 =
  // 512, so C gets 16 * 16 / 512 = 0.5 and B gets 32 * 4 / 512 = 0.25. Outside the triangle at
  // least one weight is negative.
  const weightC = (d11 * d2w - d21 * d1w) / denominator;
  const weightB = (d22 * d1w - d21 * d2w) / denominator;
  out[0] = 1 - weightC - weightB;
  out[1] = weightB;
  out[2] = weightC;
  return out;
}

export function Plexora_math_barycentricToCartesian(
  weights: NumberArray,
  a: NumberArray,
  b: NumberArray,
  c: NumberArray,
  out: Out = vec3.create() as Float32Array,
): Out {
  // Read before the first write, so out may be the weights array.
  const [w0, w1, w2] = [weights[0], weights[1], weights[2]];
  for (let i = 0; i < 3; i++) out[i] = w0 * a[i] + w1 * b[i] + w2 * c[i];
  return out;
}

/** A tangent for each vertex: the sum over its triangles, not normalised. */
export function Plexora_math_buildTangents(
  positions: PositionArray,
  indices: IndexArray | null | undefined,
  uvs: NumberArray,
  positionDecodeMat?: NumberArray | null,
  uvDecodeMat?: NumberArray | null,
): Float32Array {
  const tangents = new Float32Array(positions.length);
  const corners = [vec3.create(), vec3.create(), vec3.create()] as Float32Array[];
  const cornerUVs = [new Float32Array(2), new Float32Array(2), new Float32Array(2)];
  const vertices = [0, 0, 0];
  const numCorners = indices?.length ?? positions.length / 3;
  // One or two corners left over at the end are ignored.
  for (let first = 0; first + 2 < numCorners; first += 3) {
    for (let i = 0; i < 3; i++) {
      const vertex = indices ? indices[first + i] : first + i;
      vertices[i] = vertex;
      // Copied, so that decoding in place leaves the mesh as it was.
      for (let axis = 0; axis < 3; axis++) corners[i][axis] = positions[3 * vertex + axis];
      cornerUVs[i][0] = uvs[2 * vertex];
      cornerUVs[i][1] = uvs[2 * vertex + 1];
      if (positionDecodeMat) {
        Plexora_math_decompressPosition(corners[i], corners[i], positionDecodeMat);
      }
      if (uvDecodeMat) Plexora_math_decompressUV(cornerUVs[i], cornerUVs[i], uvDecodeMat);
    }
    const [uv0, uv1, uv2] = cornerUVs;
    const u1 = uv1[0] - uv0[0];
    const v1 = uv1[1] - uv0[1];
    const u2 = uv2[0] - uv0[0];
    const v2 = uv2[1] - uv0[1];
    const area = u1 * v2 - v1 * u2 || SMALLEST_UV_AREA;
    for (let axis = 0; axis < 3; axis++) {
      const e1 = corners[1][axis] - corners[0][axis];
      const e2 = corners[2][axis] - corners[0][axis];
      // Solves the two edges for the direction in which u grows. With edges [2, 0], [2, 2] and
      // coordinate steps (0, 1), (1, 1) the area is -1, and y gives (0 * 1 - 2 * 1) / -1 = 2.
      const tangent = (e1 * v2 - e2 * v1) / area;
      for (const vertex of vertices) tangents[3 * vertex + axis] += tangent;
    }
  }
  return tangents;
}

export function Plexora_math_log2(x: number): number {
  return Math.log2(x);
}

/**
 * Subtracting 1 changes the lowest set bit and those under it, so 8 & 7 is 0 but 6 & 5 is 4. 0
 * passes as well.
 */
export function Plexora_math_isPOT(x: number): boolean {
  return (x & (x - 1)) === 0;
}

export function Plexora_math_cross3Vec4(u: NumberArray, v: NumberArray): number[] {
  return [u[1] * v[2] - u[2] * v[1], u[2] * v[0] - u[0] * v[2], u[0] * v[1] - u[1] * v[0], 0];
}

export function Plexora_math_setCellMat4(m: Out, row: number, column: number, value: number): void {
  m[row + 4 * column] = value;
}

export function Plexora_math_identityQuaternion(): Quaternion {
  return [0, 0, 0, 1];
}

export function Plexora_math_angleAxisQuaternion(
  x: number,
  y: number,
  z: number,
  degrees: number,
): Quaternion {
  // A quaternion holds half the angle: 90 degrees about z give [0, 0, 0.7071, 0.7071]. The axis
  // has to be of unit length.
  const half = ((degrees / 180) * Math.PI) / 2;
  const sine = Math.sin(half);
  return [x * sine, y * sine, z * sine, Math.cos(half)];
}

/**
 * The result turns by q first, then by p.
 */
export function Plexora_math_mulQuaternions(p: Quaternion, q: Quaternion): Quaternion {
  return quat.multiply([0, 0, 0, 1], p, q) as Quaternion;
}

export function Plexora_math_newMat4FromQuaternion(q: Quaternion): mat4 {
  return mat4.fromQuat(mat4.create(), q);
}

export function Plexora_math_normalizeQuaternion(q: Quaternion): Quaternion {
  return quat.normalize([0, 0, 0, 1], q) as Quaternion;
}

export function Plexora_math_angleAxisFromQuaternion(q: Quaternion) {
  // acos needs a unit quaternion; [0, 0, 3, 3] becomes 90 degrees about z.
  const [x, y, z, unitW] = Plexora_math_normalizeQuaternion(q);
  // Rounding can take it past 1.
  const w = Math.min(1, Math.max(-1, unitW));
  const angle = 2 * Math.acos(w) * TO_DEGREES;
  const sine = Math.sqrt(1 - w * w);
  // Close to no turn or a full one the divisor nears 0, so x, y and z are returned undivided: tiny
  // values, not a unit axis.
  const length = sine < SMALLEST_AXIS ? 1 : sine;
  return { x: x / length, y: y / length, z: z / length, angle };
}
