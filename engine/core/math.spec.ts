/*
 * Checks the numeric functions against results found another way: by hand, by gl-matrix or by a
 * rule that the result must satisfy. Where floats and trigonometry leave small errors, `round`
 * cuts values to three decimals or the comparison allows for them. The curve class is tried in the
 * plane and in space.
 */
import { Orvex } from '../orvex';
import { mat3, mat4, vec3 } from 'gl-matrix';

const { math } = Orvex;
/**
 * Adding 0 turns -0 into 0, which `toEqual` would tell apart.
 */
const round = (values: ArrayLike<number>) => Array.from(values, (value) => +value.toFixed(3) + 0);

it.each([
  [0, 1, 1],
  [1, 0, -1],
  [3, -3, 2 * Math.PI - 6],
  [-3, 3, 6 - 2 * Math.PI],
  [0, 7, 7 - 2 * Math.PI],
])('turns from %f to %f by %f', (from, to, turn) => {
  expect(math.getShortRotation(from, to)).toBeCloseTo(turn);
  expect(math.lerpRadian(0.5, from, to)).toBeCloseTo(from + turn / 2);
});

it.each([1000, 1024, 8, 2 ** 29, 5, 1])('finds the next power of 2 from %i on', (value) => {
  const power = math.nextPowerOf2(value);
  expect(power).toBeGreaterThanOrEqual(value);
  // Half the power must be too small, or a smaller one would have done.
  expect(power / 2).toBeLessThan(value);
  expect(Number.isInteger(Math.log2(power))).toBe(true);
});

it('measures angles about the vertical from z towards x, and goes around it', () => {
  const [front, side]: vec3[] = [
    [0, 1, 2],
    [4, 3, 0],
  ];
  const [a, b] = [front, side].map((point) => math.cartesianToCylindrical(point));
  expect(round(b)).toEqual([4, 1.571, 3]);
  // The same vector serves as input and output, so the input must be read before anything is
  // written.
  expect(round(math.cylindricalToCartesian(b, b))).toEqual(side);
  // 15 lies halfway, so radius 2 and 4 give 3, angles 0 and π/2 give π/4, and heights 1 and 3 give
  // 2.
  const middle = math.lerpVec3Cylindrical(15, 10, 20, a, math.cartesianToCylindrical(side));
  const reach = 3 * Math.SQRT1_2;
  expect(round(math.cylindricalToCartesian(middle))).toEqual(round([reach, 2, reach]));
});

it('scales, then turns about x, y and z', () => {
  // gl-matrix multiplies on the right, so the call made last, the scaling, acts on a point first.
  const expected = mat4.create();
  mat4.rotateZ(expected, expected, 0.3);
  mat4.rotateY(expected, expected, -0.7);
  mat4.rotateX(expected, expected, 1.1);
  mat4.scale(expected, expected, [2, 3, 4]);
  const degrees = [1.1, -0.7, 0.3].map((angle) => angle / math.TO_RADIANS);
  const matrix = math.buildRotationScaleMat3(mat3.create(), degrees, [2, 3, 4]);
  expect(round(matrix)).toEqual(round(mat3.fromMat4(mat3.create(), expected)));
  expect(round(math.buildRotationScaleMat3(mat3.create()))).toEqual(round(mat3.create()));
});

it('decodes quantized numbers as their matrices would', () => {
  const m = mat4.fromTranslation(mat4.create(), [1, 2, 3]);
  mat4.scale(m, m, [0.5, 0.25, 2]);
  const q: vec3 = [10, 20, 30];
  const expected = vec3.transformMat4(vec3.create(), q, m);
  expect(round(math.decompressPosition(vec3.create(), q, m))).toEqual(round(expected));
  // 10 * 0.5 + 7 is 12, and 20 * 0.25 + 8 is 13.
  expect(math.decompressUV([0, 0], q, [0.5, 0, 0, 0, 0.25, 0, 7, 8, 1])).toEqual([12, 13]);
});

it('draws curves through their ends, in the plane and in space', () => {
  const line = new math.bezier(0, 0, 1, 1, 2, 2, 3, 3);
  expect(line.getLUT(3).map(({ x }) => +x.toFixed(3))).toEqual([0, 1, 2, 3]);
  expect(line.length()).toBeCloseTo(3 * Math.SQRT2);
  const k = 0.5523;
  // Twelve numbers make a curve in space, eight make one in the plane. Here z stays at 5.
  const arc = new math.bezier(1, 0, 5, 1, k, 5, k, 1, 5, 0, 1, 5);
  expect(arc.compute(1)).toEqual({ x: 0, y: 1, z: 5 });
  expect(Math.hypot(arc.compute(0.3).x, arc.compute(0.3).y)).toBeCloseTo(1, 2);
  expect(arc.length()).toBeCloseTo(Math.PI / 2, 2);
});
