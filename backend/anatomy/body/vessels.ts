import { hose, merge, type Knot, type Shape } from '../shapes';
import { describe, type Structure } from '../structure';

/** Thinner vessels would fall through the net. */
const THINNEST = 0.32;

const tree = (...branches: Knot[][]): Shape =>
  merge(
    0.25,
    ...branches.map((branch) =>
      hose(branch.map(([x, y, z, radius]): Knot => [x, y, z, Math.max(radius, THINNEST)])),
    ),
  );

/** From the armpit to the palm, for arteries and, a little beside, for veins. */
const arm = (offset: number, scale: number): Shape =>
  tree(
    [
      [11, 143.6, -1 + offset, 0.42 * scale],
      [15.4, 138.4, 0.4 + offset, 0.4 * scale],
      [17.7, 129, 0.9 + offset, 0.36 * scale],
      [19.2, 118, 0.5 + offset, 0.34 * scale],
      [21.2, 110.6, -0.3 + offset, 0.33 * scale],
    ],
    [
      [21.2, 110.6, -0.3 + offset, 0.28 * scale],
      [24, 102, -1.1 + offset, 0.24 * scale],
      [26.2, 91, -1.1 + offset, 0.22 * scale],
      [27, 86.4, -0.7 + offset, 0.2 * scale],
    ],
    [
      [21.2, 110.6, -0.3 + offset, 0.28 * scale],
      [22, 102, 0.2 + offset, 0.24 * scale],
      [23.8, 90, -0.3 + offset, 0.22 * scale],
      [25, 82, -0.7 + offset, 0.18 * scale],
      [27.4, 80.4, -0.9 + offset, 0.16 * scale],
    ],
  );

const leg = (offset: number, scale: number): Shape =>
  tree(
    [
      [7.4, 92, -4 + offset, 0.5 * scale],
      [9, 85, -3.7 + offset, 0.46 * scale],
      [9.5, 74, -2.2 + offset, 0.42 * scale],
      [8.9, 62, 1.4 + offset, 0.4 * scale],
      [10, 50, 4.6 + offset, 0.37 * scale],
      [10.2, 41, 3.8 + offset, 0.34 * scale],
    ],
    [
      [10.2, 41, 3.8 + offset, 0.28 * scale],
      [9.4, 28, 2.8 + offset, 0.25 * scale],
      [8, 14, 2.7 + offset, 0.22 * scale],
      [7.2, 6, 2.8 + offset, 0.2 * scale],
    ],
    [
      [10.2, 41, 3.8 + offset, 0.26 * scale],
      [11.2, 37, 0.6 + offset, 0.24 * scale],
      [10.6, 24, -1 + offset, 0.22 * scale],
      [9.4, 8.6, -1.8 + offset, 0.2 * scale],
      [9.6, 4.8, -7 + offset, 0.15 * scale],
    ],
  );

export const vessels: Structure[] = [
  ...describe({ group: 'Circulatory system/Arteries', material: 'Artery' }, [
    {
      key: 'Descending_Aorta',
      name: 'Descending aorta',
      latin: 'Aorta descendens',
      fma: 3784,
      shape: hose([
        [-2.2, 136.8, 2.2, 1.12],
        [-2.4, 130, 3.1, 1.05],
        [-2, 121, 2.4, 1],
        [-1, 112, 0.5, 0.92],
        [-0.7, 103, 0.8, 0.85],
      ]),
      cell: 0.6,
    },
    {
      key: 'Brachiocephalic_Trunk',
      name: 'Brachiocephalic trunk',
      latin: 'Truncus brachiocephalicus',
      fma: 3932,
      shape: hose([
        [0.6, 138.4, -1.7, 0.7],
        [1.8, 141, -1.8, 0.62],
        [2.8, 143, -1.7, 0.56],
      ]),
      cell: 0.45,
    },
    {
      key: 'right_subclavian_artery',
      name: 'Right subclavian artery',
      latin: 'Arteria subclavia dextra',
      fma: 4694,
      shape: hose([
        [2.8, 143, -1.7, 0.48],
        [5.6, 145.4, -1.8, 0.46],
        [8.4, 145, -1.6, 0.44],
        [11, 143.6, -1, 0.42],
      ]),
      cell: 0.41,
    },
    {
      key: 'left_subclavian_artery',
      name: 'Left subclavian artery',
      latin: 'Arteria subclavia sinistra',
      fma: 4694,
      shape: hose([
        [-1.9, 138.8, 0.6, 0.52],
        [-2.6, 142.6, -0.2, 0.5],
        [-4.4, 145.2, -1.2, 0.47],
        [-6.2, 145.5, -1.7, 0.46],
      ]),
      cell: 0.41,
    },
    {
      key: 'Left_Lower_Subclavian_artery',
      name: 'Left subclavian artery, outer part',
      latin: 'Arteria subclavia sinistra, pars lateralis',
      fma: 4694,
      shape: hose([
        [-6.2, 145.5, -1.7, 0.46],
        [-8.4, 145, -1.6, 0.44],
        [-11, 143.6, -1, 0.42],
      ]),
      cell: 0.41,
    },
    {
      key: 'Carotid_Artery',
      name: 'carotid artery',
      latin: 'Arteria carotis',
      fma: 3939,
      shape: tree(
        [
          [2.8, 143, -1.7, 0.42],
          [3, 148, -2, 0.4],
          [3.1, 154.4, -1.5, 0.44],
        ],
        [
          [3.1, 154.4, -1.5, 0.32],
          [3.6, 158.4, 0.2, 0.3],
          [3.4, 162.4, 0.8, 0.26],
        ],
        [
          [3.1, 154.4, -1.5, 0.3],
          [4.4, 157, -2.2, 0.25],
          [6.3, 161.6, -1, 0.2],
          [7.2, 167, -0.6, 0.16],
        ],
      ),
      cell: 0.42,
      paired: true,
    },
    {
      key: 'Arm_Arteries',
      name: 'arteries of the arm',
      latin: 'Arteriae membri superioris',
      fma: 22680,
      shape: arm(0, 1),
      cell: 0.44,
      paired: true,
    },
    {
      key: 'Leg_Arteries',
      name: 'arteries of the leg',
      latin: 'Arteriae membri inferioris',
      fma: 69333,
      shape: leg(0, 1),
      cell: 0.44,
      paired: true,
    },
    {
      key: 'Iliac_Artery',
      name: 'iliac artery',
      latin: 'Arteria iliaca',
      fma: 14764,
      shape: tree(
        [
          [-0.4, 103, 0.8, 0.6],
          [2.2, 100, 1.4, 0.58],
          [4.6, 96.8, 1, 0.54],
          [7.4, 92, -4, 0.5],
        ],
        [
          [4.4, 97, 1.2, 0.42],
          [4.8, 93.4, 3.6, 0.34],
          [4.6, 89, 3.8, 0.22],
        ],
      ),
      cell: 0.51,
      paired: true,
    },
    {
      key: 'Renal_Artery',
      name: 'renal artery',
      latin: 'Arteria renalis',
      fma: 14751,
      shape: hose([
        [-0.6, 110.4, 0.6, 0.36],
        [2.2, 110, 2.2, 0.34],
        [4.6, 109.4, 3.6, 0.3],
      ]),
      cell: 0.41,
      paired: true,
    },
    {
      key: 'interosseous_recurrent_artery',
      name: 'interosseous recurrent artery',
      latin: 'Arteria interossea recurrens',
      fma: 268669,
      shape: hose([
        [22.4, 104, 1.6, 0.17],
        [22.4, 107, 3, 0.16],
        [21.8, 110.4, 3.9, 0.13],
      ]),
      cell: 0.24,
      paired: true,
    },
  ]),
  ...describe({ group: 'Circulatory system/Veins', material: 'Vein' }, [
    {
      key: 'Brachiocephalic_Veins',
      name: 'Brachiocephalic veins',
      latin: 'Venae brachiocephalicae',
      fma: 4723,
      shape: tree(
        [
          [3.2, 138.4, -2.8, 0.9],
          [3.8, 141.4, -3.4, 0.7],
          [4.4, 144.2, -3.4, 0.62],
        ],
        [
          [3.2, 138.6, -2.9, 0.85],
          [0.4, 141, -4.2, 0.66],
          [-4.4, 144.2, -3.4, 0.62],
        ],
      ),
      cell: 0.48,
    },
    {
      key: 'Jugular_Vein',
      name: 'jugular vein',
      latin: 'Vena jugularis interna',
      fma: 4724,
      shape: hose([
        [4.4, 144.2, -3.4, 0.6],
        [4.2, 150, -2.4, 0.56],
        [4.4, 156, -0.6, 0.5],
        [4, 161, 1.6, 0.42],
      ]),
      cell: 0.46,
      paired: true,
    },
    {
      key: 'Subclavian_Vein',
      name: 'subclavian vein',
      latin: 'Vena subclavia',
      fma: 4725,
      shape: hose([
        [4.4, 144.2, -3.4, 0.56],
        [7.6, 144.4, -3, 0.52],
        [11, 142.8, -2, 0.48],
      ]),
      cell: 0.45,
      paired: true,
    },
    {
      key: 'Arm_Veins',
      name: 'veins of the arm',
      latin: 'Venae membri superioris',
      fma: 22907,
      shape: arm(-0.95, 1.05),
      cell: 0.44,
      paired: true,
    },
    {
      key: 'Leg_Veins',
      name: 'veins of the leg',
      latin: 'Venae membri inferioris',
      fma: 69334,
      shape: leg(0.95, 1.1),
      cell: 0.44,
      paired: true,
    },
    {
      key: 'Iliac_Vein',
      name: 'iliac vein',
      latin: 'Vena iliaca',
      fma: 14333,
      shape: hose([
        [1.6, 102.4, 0.9, 0.75],
        [3.2, 99, 2.2, 0.66],
        [5, 95.8, 1.8, 0.6],
        [7, 92, -3, 0.55],
      ]),
      cell: 0.51,
      paired: true,
    },
    {
      key: 'Great_Saphenous_Vein',
      name: 'great saphenous vein',
      latin: 'Vena saphena magna',
      fma: 21376,
      shape: hose([
        [8, 88, -5.6, 0.34],
        [6.2, 74, -4, 0.32],
        [4.8, 60, -0.6, 0.3],
        [5.2, 48, 1.4, 0.3],
        [5.6, 30, 1, 0.26],
        [6.4, 10, -0.6, 0.22],
        [7.4, 5.6, -5, 0.18],
      ]),
      cell: 0.45,
      paired: true,
    },
  ]),
];
