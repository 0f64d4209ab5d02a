/*
 * Checks the geometry helpers on small meshes and turns whose results can be worked out by hand.
 * The quad below serves both with shared vertices and taken apart, and inexact floats are rounded
 * before they are compared.
 */
import * as math from './math';

/**
 * Adding 0 turns -0 into 0, as toEqual would tell the two apart.
 */
const round = (values: ArrayLike<number>) =>
  Array.from(values, (value) => Math.round(value * 1e4) / 1e4 + 0);

// A quad in the plane z = 0
const POSITIONS = new Float32Array([0, 0, 0, 2, 0, 0, 2, 2, 0, 0, 2, 0]);
const INDICES = new Uint16Array([0, 1, 2, 0, 2, 3]);

describe('render math', () => {
  it('decodes quantized values in place', () => {
    // Scale 2, 3, 4 and translation 10, 20, 30 stand among cells of 9 that must not be read: y
    // becomes 2 * 3 + 20 = 26.
    const scaleAndMove = [2, 9, 9, 9, 9, 3, 9, 9, 9, 9, 4, 9, 10, 20, 30, 1];
    const position = new Float32Array([1, 2, 3]);
    math.Plexora_math_decompressPosition(position, position, scaleAndMove);
    expect([...position]).toEqual([12, 26, 42]);
    const uv = math.Plexora_math_decompressUV([], [1, 2], [2, 9, 9, 9, 3, 9, 10, 20, 1]);
    expect(uv).toEqual([12, 26]);
  });

  // The bytes 127 and -128 stand for exactly 1 and -1, while 0 becomes 1/255, hence the small
  // values beside it.
  it.each([
    [127, 127, [0, 0, -1]],
    [0, 0, [0.004, 0.004, 1]],
    [-128, 0, [-1, 0, -0.0039]],
    [-128, -128, [0, 0, -1]],
    [63, 0, [0.7071, 0.0056, 0.7071]],
  ])('decodes the normal %d, %d', (a, b, normal) => {
    expect(round(math.Plexora_math_octDecodeVec2(a, b, []))).toEqual(normal);
  });

  it('takes triangles apart and numbers them for picks', () => {
    const quantized = math.Plexora_math_getPickPrimitives(
      new Uint16Array(POSITIONS),
      INDICES,
      true,
    );
    expect(quantized.positions).toEqual(
      new Uint16Array([0, 0, 0, 2, 0, 0, 2, 2, 0, 0, 0, 0, 2, 2, 0, 0, 2, 0]),
    );
    // Three vertices of triangle 0, then the first of triangle 1, at four bytes each.
    expect([...quantized.colors.subarray(0, 16)]).toEqual([...Array(12).fill(0), 1, 0, 0, 0]);
    expect(math.Plexora_math_getPickPositions(POSITIONS, INDICES)).toEqual(
      new Float32Array(quantized.positions),
    );

    // Enough triangles to need three bytes: the last is number 0x10202, so red is 2, green 2 and
    // blue 1.
    const triangles = new Float32Array(9 * 0x10203);
    const { positions, colors } = math.Plexora_math_getPickPrimitives(triangles, null, false);
    expect(positions).toBe(triangles);
    expect([...colors.subarray(-4)]).toEqual([2, 2, 1, 0]);
  });

  it('finds the point of a triangle that a ray meets', () => {
    const corners = [
      [0, 0, 0],
      [4, 0, 0],
      [0, 4, 4],
    ] as const;
    // Not of unit length, and checked below to stay as it was.
    const direction = [0, 0, -5];
    // The corners span the plane z = y, so the ray down at y = 2 meets it at z = 2.
    const point = math.Plexora_math_rayPlaneIntersect([1, 2, 10], direction, ...corners);
    expect(round(point)).toEqual([1, 2, 2]);
    expect(direction).toEqual([0, 0, -5]);
    const weights = math.Plexora_math_cartesianToBarycentric(point, ...corners, [])!;
    expect(round(weights)).toEqual([0.25, 0.25, 0.5]);
    expect(round(math.Plexora_math_barycentricToCartesian(weights, ...corners))).toEqual([1, 2, 2]);

    // Corners on one line have no area; the output must then stay unwritten.
    const untouched = [7, 7, 7];
    const line = [
      [0, 0, 0],
      [1, 0, 0],
      [2, 0, 0],
    ] as const;
    expect(math.Plexora_math_cartesianToBarycentric([1, 0, 0], ...line, untouched)).toBeNull();
    expect(untouched).toEqual([7, 7, 7]);
  });

  it('sums the tangents of the triangles around a vertex', () => {
    // The texture lies on the quad turned by a quarter: u grows with y.
    const uvs = new Float32Array([0, 0, 0, 1, 1, 1, 1, 0]);
    // Each triangle adds 2 along y; vertices 0 and 2 belong to both and get 4.
    const tangents = math.Plexora_math_buildTangents(POSITIONS, INDICES, uvs);
    expect(round(tangents)).toEqual([0, 4, 0, 0, 2, 0, 0, 4, 0, 0, 2, 0]);

    const apart = math.Plexora_math_getPickPositions(POSITIONS, INDICES);
    const apartUVs = new Float32Array([0, 0, 0, 2, 2, 2, 0, 0, 2, 2, 2, 0]);
    const half = [0.5, 0, 0, 0, 0.5, 0, 0, 0, 1];
    const triple = [3, 0, 0, 0, 0, 3, 0, 0, 0, 0, 3, 0, 0, 0, 0, 1];
    // Positions are tripled and the doubled coordinates halved again, so each tangent is 3 * 2 =
    // 6; without shared vertices nothing is summed.
    const decoded = math.Plexora_math_buildTangents(apart, null, apartUVs, triple, half);
    expect(round(decoded)).toEqual(Array.from({ length: 18 }, (_, i) => (i % 3 === 1 ? 6 : 0)));

    const collapsed = new Float32Array([0, 0, 0, 0, 1, 1, 1, 1]);
    // The first two corners share their texture coordinates, so the area is 0 and 0.001 takes its
    // place: 2 / 0.001 = 2000.
    const steep = math.Plexora_math_buildTangents(POSITIONS, [0, 1, 2], collapsed);
    expect(round(steep.subarray(0, 3))).toEqual([2000, 0, 0]);
  });

  it('turns about an axis', () => {
    const quarter = math.Plexora_math_angleAxisQuaternion(0, 0, 1, 90);
    const eighth = math.Plexora_math_angleAxisQuaternion(1, 0, 0, 45);
    const matrix = math.Plexora_math_newMat4FromQuaternion(quarter);
    expect(round(matrix)).toEqual([0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1]);
    // First about x, then about z
    const both = math.Plexora_math_mulQuaternions(quarter, eighth);
    expect(round(both)).toEqual([0.2706, 0.2706, 0.6533, 0.6533]);

    const { x, y, z, angle } = math.Plexora_math_angleAxisFromQuaternion([0, 0, 3, 3]);
    expect(round([x, y, z, angle])).toEqual([0, 0, 1, 90]);
    // Many lengths are tried, because a normalised w slightly above 1 would make acos return NaN.
    for (let w = 0.1; w < 20; w += 0.1) {
      const still = math.Plexora_math_angleAxisFromQuaternion([1e-9, 0, 0, w]);
      expect(still.angle).toBeCloseTo(0, 4);
    }
  });

  it.each([
    [0, true],
    [1, true],
    [6, false],
    [256, true],
  ])('knows whether %d is a power of two', (value, expected) => {
    expect(math.Plexora_math_isPOT(value)).toBe(expected);
  });
});
