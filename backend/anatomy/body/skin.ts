import { both, common, cut, ellipsoid, half, merge, smooth, tube, type Knot } from '../shapes';
import type { Structure } from '../structure';
import { headSolid } from './skull';

const limb = (...knots: Knot[]) => tube(smooth(knots, 3), 1);

const ear = cut(
  ellipsoid([8.2, 164.6, 1.6], [0.75, 3, 1.9]),
  0.3,
  ellipsoid([8.9, 164.9, 1.3], [0.6, 1.9, 1.1]),
);

const face = merge(
  1,
  headSolid,
  tube(
    [
      [0, 166.4, -8.6, 0.9],
      [0, 162.6, -10.6, 1.05],
    ],
    0.3,
  ),
  both(ellipsoid([0.9, 162, -9.5], [0.85, 0.7, 0.9])),
  both(ellipsoid([3.6, 160.2, -5.4], [3.2, 3.6, 3.6])),
  ellipsoid([0, 156, -6.9], [3.2, 2.4, 3]),
  both(ellipsoid([4.6, 158.2, -1.4], [1.9, 2.6, 3])),
  ellipsoid([0, 159.2, -8.5], [1.9, 0.55, 0.9]),
  ellipsoid([0, 158.1, -8.4], [1.6, 0.6, 0.95]),
);

const trunk = merge(
  5,
  both(ellipsoid([6, 134, 0.2], [9.6, 13, 9.7])),
  ellipsoid([0, 113, -0.5], [13.8, 15, 10.3]),
  both(ellipsoid([6.4, 96, 0.4], [10, 9.5, 9.4])),
  both(ellipsoid([7, 91.6, 6.6], [6.8, 7.6, 5.4])),
  both(ellipsoid([7.4, 134, -6.6], [5.6, 4, 3.1])),
);

const neck = merge(
  3,
  tube([
    [0, 161, 1.6, 5.2],
    [0, 150, 1.4, 5.3],
    [0, 146, 1.6, 6.2],
  ]),
  both(limb([3, 148.4, 3, 3.4], [10, 145.4, 2.4, 3], [16.6, 142.6, 2, 4])),
);

const arm = merge(
  1.6,
  limb(
    [16.6, 140.8, 2, 5.4],
    [18.8, 132, 1.8, 5],
    [20.1, 122, 1.6, 4.5],
    [21.4, 112, 1.8, 3.9],
    [22.6, 105, 1.4, 4.1],
    [24.6, 95, 0.9, 3.2],
    [25.7, 87.4, 0.8, 2.45],
  ),
  ellipsoid([26.8, 81, 0.4], [3.6, 5.4, 1.5]),
);
const fingers = merge(
  0.3,
  tube([
    [28.2, 83.8, -0.4, 1.2],
    [31.4, 80.4, -1.3, 1.1],
    [34.2, 75.4, -2.1, 0.85],
  ]),
  tube([
    [29.2, 78.4, 0, 1.05],
    [31.9, 69.4, -1.2, 0.78],
  ]),
  tube([
    [27.9, 78, 0.1, 1.05],
    [29.9, 68, -1.4, 0.78],
  ]),
  tube([
    [26.5, 78.2, 0, 1],
    [27.4, 68.7, -1.3, 0.74],
  ]),
  tube([
    [25.1, 78.6, 0, 0.92],
    [24.7, 70.8, -1, 0.66],
  ]),
);

const leg = merge(
  2,
  limb(
    [9.8, 92, 1.4, 8.6],
    [11.2, 80, 0.6, 8.3],
    [11, 66, 0.8, 7.1],
    [10.2, 53, 1, 5.9],
    [10, 47, 1, 5.4],
    [10, 38, 2.4, 5.7],
    [9.6, 28, 2, 4.6],
    [9.2, 14, 1.6, 3.3],
    [9.1, 7, 1.6, 3.3],
  ),
  ellipsoid([9.6, 3.4, 3.6], [2.9, 3.3, 4]),
  tube(
    [
      [9.2, 5, 0, 3],
      [9.6, 3.4, -6, 2.7],
      [10, 2.2, -11, 2.2],
    ],
    1,
  ),
  ellipsoid([10.4, 1.9, -11.4], [4.4, 1.8, 3.6]),
);
const toes = merge(
  0.2,
  tube([
    [8.6, 1.5, -13, 1.3],
    [9.1, 1.4, -17, 1.15],
  ]),
  ...[10.9, 12.2, 13.3, 14.2].map((x, index) =>
    tube([
      [x - 0.3, 1.3, -12, 0.95],
      [x, 1, -16.8 + 1.05 * index, 0.75],
    ]),
  ),
);

const whole = merge(
  1.2,
  merge(3, face, neck, trunk),
  both(merge(0.8, arm, fingers)),
  both(merge(0.6, leg, toes)),
  both(ear),
);

const above = (height: number) => half([0, height, 0], [0, -1, 0]);
const below = (height: number) => half([0, height, 0], [0, 1, 0]);
const beside = both(half([21, 0, 0], [-1, 0, 0]));

export const skin: Structure[] = [
  {
    key: 'Skin',
    name: 'Skin',
    latin: 'Cutis',
    fma: 7163,
    group: 'Integument',
    material: 'Skin',
    shape: whole,
    cell: 1.75,
    // Face, hands and feet have finer features than the rest.
    regions: [
      { inside: above(152), cell: 1 },
      { inside: common(0, below(88), beside), cell: 0.62 },
      { inside: below(9), cell: 0.95 },
    ],
  },
];
