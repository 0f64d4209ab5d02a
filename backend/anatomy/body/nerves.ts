/*
 * Models the larger nerves as hoses and tubes through knots of x, y, z and radius, and hands them
 * to `describe` with settings they share. Each nerve is drawn once and marked as paired. Roots
 * take their starting depth from the spine where they leave the canal, the ends in the hand come
 * from `hand`, and the nerves between the ribs follow ways worked out for the thorax. Nerves that
 * continue one another do so only by repeating the same coordinates, so such a point has to be
 * changed in every place where it occurs.
 */
import { hose, merge, tube, type Knot } from '../shapes';
import { describe, type Structure } from '../structure';
import { hand } from './arm';
import { canalAt, thoracic } from './spine';
import { waysUnderRibs } from './thorax';

/**
 * In the plexus, roots are drawn together by 0.6 * y + 60.6: those at 156.6 and 148.6, 8 apart,
 * pass 154.56 and 149.76, 4.8 apart. The trunk number then sets the rest of the way. Trunks 0, 1
 * and 2 end at [16.2, 139.6] with z 1, 1.75 and 2.5, exactly where the median, ulnar and radial
 * nerves begin. Likewise the sciatic roots meet at [5.6, 94, 6.4], its trunk forks at [10.4, 57,
 * 5.2], and the femoral roots meet at [5, 103, 1].
 */
export const nerves: Structure[] = describe(
  {
    group: 'Nervous system/Nerves',
    material: 'Nerve',
    cell: 0.15,
    tolerance: 0.035,
    paired: true,
  },
  [
    {
      key: 'Brachial_Plexus',
      name: 'brachial plexus',
      latin: 'Plexus brachialis',
      fma: 5906,
      shape: merge(
        0.2,
        // Five roots join to three trunks, which stay apart: the mesh would fray where they touch.
        ...[
          [156.6, 0],
          [154.4, 0],
          [152.4, 1],
          [150.4, 2],
          [148.6, 2],
        ].map(([y, trunk], index) =>
          hose([
            [0.2, y + 1.2, canalAt(y + 1.2), 0.2],
            [1.4, y + 0.6, 2.6 + 0.4 * index, 0.2],
            [4.4, 0.6 * y + 60.6, 1.6, 0.2],
            [7.4, 151.6 - trunk, 0.8, 0.22],
            [12.6 - 0.4 * trunk, 147.4 - 0.5 * trunk, 0.2 + 0.5 * trunk, 0.22],
            [16.2, 139.6, 1 + 0.75 * trunk, 0.2],
          ]),
        ),
      ),
    },
    {
      key: 'Median_Nerve',
      name: 'median nerve',
      latin: 'Nervus medianus',
      fma: 14385,
      shape: hose([
        [16.2, 139.6, 1, 0.24],
        [18.6, 127, 0, 0.24],
        [19.6, 121.6, -0.3, 0.24],
        [20.9, 118, -0.6, 0.24],
        [21.8, 113.4, -0.4, 0.24],
        [24.2, 102, -0.4, 0.22],
        [26.7, 88.4, -1.1, 0.2],
        [...hand(0.4, 3, 1.2), 0.18],
        [...hand(0.6, 6.6, 1.1), 0.1],
      ]),
    },
    {
      key: 'Ulnar_Nerve',
      name: 'ulnar nerve',
      latin: 'Nervus ulnaris',
      fma: 37319,
      shape: hose([
        [16.2, 139.6, 1.75, 0.22],
        [18.6, 132, 2.9, 0.22],
        [19.4, 126, 3.1, 0.22],
        [20, 119, 3.5, 0.22],
        [20.3, 114.4, 3.8, 0.22],
        [20.8, 109, 2.6, 0.22],
        [21.4, 104, 1.8, 0.2],
        [24.8, 89, -0.4, 0.18],
        [...hand(-1.6, 3.6, 1.1), 0.14],
      ]),
    },
    {
      key: 'Radial_Nerve',
      name: 'radial nerve',
      latin: 'Nervus radialis',
      fma: 37069,
      shape: hose([
        [16.2, 139.6, 2.5, 0.24],
        [18.8, 132, 3.6, 0.24],
        [21.8, 125, 3.4, 0.24],
        [23.6, 117, 0.8, 0.22],
        [25.4, 106, 0, 0.18],
        [27.6, 94, 0.2, 0.14],
      ]),
    },
    {
      key: 'Sciatic_Nerve',
      name: 'sciatic nerve',
      latin: 'Nervus ischiadicus',
      fma: 19034,
      shape: merge(
        0.3,
        // Its roots leave the spine and the holes of the sacrum.
        ...[
          [106.4, canalAt(106.4), 2.8, 102.6, 3.4],
          [102.6, 5.6, 3, 99.4, 3.6],
          [98.4, 6.7, 2.4, 96.8, 4.8],
          [97, 7.2, 2, 95, 6],
        ].map(([y, z, outX, outY, outZ]) =>
          hose([
            [0.2, y, z, 0.2],
            [outX, outY, outZ, 0.24],
            [5.6, 94, 6.4, 0.28],
          ]),
        ),
        hose([
          [5.6, 94, 6.4, 0.48],
          [9.4, 88, 5.6, 0.5],
          [10.6, 78, 4.2, 0.46],
          [10.8, 66, 4.2, 0.44],
          [10.4, 57, 5.2, 0.4],
        ]),
        hose([
          [10.4, 57, 5.2, 0.32],
          [10.6, 48, 5.8, 0.3],
          [10, 34, 4.2, 0.26],
          [8.6, 18, 3.9, 0.22],
          [7.3, 7.8, 4.3, 0.18],
        ]),
        hose([
          [10.4, 57, 5.2, 0.28],
          // Behind the head of the fibula and around its neck
          [12.8, 49, 5.2, 0.24],
          [14, 45, 5, 0.22],
          [14.5, 42.2, 3.8, 0.2],
          [14, 39.6, 2, 0.18],
          [13, 36, 1, 0.16],
          [11.6, 22, 0.2, 0.14],
        ]),
      ),
    },
    {
      key: 'Femoral_Nerve',
      name: 'femoral nerve',
      latin: 'Nervus femoralis',
      fma: 16487,
      shape: merge(
        0.2,
        ...[114.4, 111, 107.6].map((y) =>
          hose([
            [0.2, y, canalAt(y), 0.18],
            [2.8, y - 2.4, 3.6, 0.2],
            [5, 103, 1, 0.2],
          ]),
        ),
        hose([
          [5, 103, 1, 0.26],
          [7, 99, -0.8, 0.26],
          [9, 93, -4.8, 0.26],
          [10, 86, -4.4, 0.2],
          [10, 76, -3.8, 0.12],
        ]),
      ),
    },
    {
      key: 'Vagus_Nerve',
      name: 'vagus nerve',
      latin: 'Nervus vagus',
      fma: 5731,
      shape: hose([
        [0.6, 165.4, 2.9, 0.18],
        [3.2, 164.2, 2.2, 0.18],
        [3.7, 157, -0.4, 0.18],
        [3.6, 150, -1.6, 0.18],
        [2.4, 143, 1, 0.17],
        [1, 135, 3.8, 0.17],
        // Both reach the gullet, and the stomach with it.
        [0.4, 129, 3, 0.16],
        [-1.8, 126.4, 1.6, 0.16],
      ]),
    },
    {
      key: 'Intercostal_Nerves',
      name: 'intercostal nerves',
      latin: 'Nervi intercostales',
      fma: 6037,
      tolerance: 0.06,
      shape: merge(
        0,
        ...waysUnderRibs.map((way, index) => {
          // Ways and vertebrae are matched by index alone, so both lists must keep the same order,
          // and there must be a vertebra for each way; otherwise this destructuring throws.
          const { y, canal } = thoracic[index];
          // The first place of the way is dropped and replaced by two knots taken from the
          // vertebra, so that the nerve starts at the canal. The remaining places get a radius of
          // 0.15, a little thinner than the 0.19 at the root.
          return tube([
            [0.3, y, canal, 0.19],
            [2, y - 0.4, canal - 0.4, 0.19],
            ...way.slice(1).map((place): Knot => [...place, 0.15]),
          ]);
        }),
      ),
    },
    {
      key: 'Optic_Nerve',
      name: 'optic nerve',
      latin: 'Nervus opticus',
      fma: 50863,
      shape: hose([
        [3.1, 167.6, -5.8, 0.24],
        [2, 168, -3.4, 0.24],
        [0.2, 168.6, -0.6, 0.28],
        [0.3, 168.8, 0.4, 0.28],
      ]),
    },
  ],
);
