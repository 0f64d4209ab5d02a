/*
 * Shapes the lungs, the airways and the diaphragm. Both lungs start as one solid filling the
 * chest, from which the room for the heart, spine and belly is taken, and which is then split into
 * sides and lobes. The diaphragm is a shell of the same belly, so the lungs' floor and the domes
 * below follow one surface. The airways are built separately from hoses, tubes and ellipsoids,
 * with ripples for the rings of windpipe and bronchi. A change to the belly or to the space
 * between the lungs therefore moves several organs at once.
 */
import {
  block,
  both,
  carve,
  common,
  cut,
  ellipsoid,
  grow,
  half,
  hose,
  merge,
  normalize,
  shell,
  strap,
  subtract,
  tube,
  type Knot,
  type Shape,
} from '../shapes';
import { describe, type Structure } from '../structure';
import { chestCavity } from './thorax';

/** All below the diaphragm: two domes, the right one higher. */
export const belly = cut(
  common(
    1,
    merge(
      3,
      ellipsoid([6.2, 117, -0.2], [7.2, 14, 8.5]),
      ellipsoid([-6.2, 116, -0.2], [7.2, 13.6, 8.4]),
      // The heart rests between them.
      ellipsoid([0, 116.4, -0.6], [7.4, 12, 8]),
    ),
    // The lowest ribs lie around it.
    strap(
      [
        [0, 100, 0, 10.4, 8.5],
        [0, 116.5, 0, 11.4, 8.5],
        [0, 123, 0, 12.9, 9.2],
        [0, 136, 0, 13.6, 10],
      ],
      [0, 0, 1],
    ),
  ),
  1.5,
  // Room for the spine and the ribs beside it.
  block([0, 124, 8.4], [4.5, 14, 6], 1.5),
);
/** Its edge follows the arch of the ribs in front, and reaches lower behind. */
const diaphragm = common(
  0.2,
  shell(belly, 0.58),
  both(half([0, 127.4, -9], [-0.85, -1, -0.5])),
  half([0, 117.4, 0], [0, -1, 0]),
);

/** Between the lungs: the spine and the gullet behind, the heart and its vessels in front. */
const middle = merge(
  1.5,
  tube([
    [0, 152, 4, 2.6],
    [0, 141, 4.6, 3],
    [0, 121, 4.6, 4.2],
  ]),
  // The aorta's arch.
  tube([
    [-2, 143.4, 0, 1.9],
    [-2.6, 142.6, 2.6, 1.9],
    [-2.2, 136, 4.4, 1.8],
  ]),
  strap(
    [
      [0.6, 153, -3, 2.6, 8],
      [0.5, 146, -3, 3.8, 8],
      [0.4, 140, -3.6, 4.8, 8],
      [0, 135, -4, 6.9, 8],
      [-1.2, 131, -5, 8, 8],
      [-1.6, 124, -5, 8, 8],
    ],
    [0, 0, 1],
  ),
);
/**
 * The room in the middle is cut out before the sides are parted, because it isn't symmetrical: at
 * y 124 it is centred on x -1.6 and reaches 8 to either side, so the left lung loses up to 9.6 and
 * the right one 6.4. Mirroring a single lung would lose that. The belly is grown by 0.5 to keep
 * the lungs off its surface. The bottom plane is slightly tilted: it lies at 119.4 for z 8 in the
 * back and at 117.8 for z -8 in front.
 */
const lungs = cut(
  common(1.2, both(chestCavity), half([0, 118.6, 0], [0, -1, 0.1])),
  1.6,
  middle,
  grow(belly, 0.5),
);
/**
 * A half keeps the side its direction points away from, so [-1, 0, 0] keeps positive x, the body's
 * right. The radius of 0 leaves the cut at the middle plane sharp.
 */
const rightLung = common(0, lungs, half([0, 0, 0], [-1, 0, 0]));
/**
 * The same cut turned round. Both sides come from one solid, so a change to `lungs` reaches all
 * five lobes.
 */
const leftLung = common(0, lungs, half([0, 0, 0], [1, 0, 0]));

/** The lobes part along a slope from high in the back to low in front, and on the right also across. */
const SLOPE = [0, 0.78, -0.62] as const;
/**
 * Keeps what lies over the slope. The boundary is at y 134.2 for z -0.4 and rises by about 0.79
 * for each centimetre towards the back: at z 5 it is near 138.5, at z -5 near 130.4. The upper
 * lobe thus sits mostly in front and the lower one behind.
 */
const above = (shape: Shape) =>
  common(0.4, shape, half([0, 134.2, -0.4], [0, -SLOPE[1], -SLOPE[2]]));
/**
 * Its plane is parallel to the one above but 0.3 lower, which leaves a cleft of about 0.23
 * measured square to it. With equal heights the lobes would touch, and the rounding of 0.4 would
 * be all that shows the border.
 */
const below = (shape: Shape) => common(0.4, shape, half([0, 133.9, -0.4], SLOPE));

/** With rings of gristle across its way, which should be nearly straight. */
function ringed(knots: readonly Knot[], gap: number, depth: number): Shape {
  // The rings are counted along the straight line from the first knot to the last, not along the
  // curve, so a strong bend would stretch or slant them. It takes at least two different knots to
  // have a direction. The sine repeats after each `gap`: the windpipe is 13.2 long with a gap of
  // 0.95, which makes about 14 rings. The wave never exceeds `depth`, and that bound is what
  // `carve` gets as its last argument.
  const [wx, wy, wz] = normalize(subtract(knots[knots.length - 1], knots[0]));
  return carve(
    hose(knots),
    (x, y, z) => depth * Math.sin(((2 * Math.PI) / gap) * (wx * x + wy * y + wz * z)),
    depth,
  );
}

/**
 * The right lung has three lobes: what lies above the slope is parted once more, the upper lobe
 * from y 135.2 up and the middle one from 134.9 down, again with a cleft of 0.3. The left lung has
 * only the slope. Entries may replace what their group sets, as the middle lobe does with its
 * cell. The diaphragm goes furthest: it is listed with the airways but names its own group and
 * material, so it belongs to the muscles of the trunk.
 */
export const breathing: Structure[] = [
  ...describe(
    { group: 'Respiratory system/Lungs', material: 'Lung', cell: 0.42, layout: 'draco' },
    [
      {
        key: 'Superior_Lobe_of_Right_Lung',
        name: 'Superior lobe of right lung',
        latin: 'Lobus superior pulmonis dextri',
        fma: 7333,
        shape: common(0.4, above(rightLung), half([0, 135.2, 0], [0, -1, 0])),
      },
      {
        key: 'Middle_Lobe_of_Right_Lung',
        name: 'Middle lobe of right lung',
        latin: 'Lobus medius pulmonis dextri',
        fma: 7383,
        cell: 0.3,
        shape: common(0.4, above(rightLung), half([0, 134.9, 0], [0, 1, 0])),
      },
      {
        key: 'Inferior_Lobe_of_Right_Lung',
        name: 'Inferior lobe of right lung',
        latin: 'Lobus inferior pulmonis dextri',
        fma: 7337,
        shape: below(rightLung),
      },
      {
        key: 'Superior_Lobe_of_Left_Lung',
        name: 'Superior lobe of left lung',
        latin: 'Lobus superior pulmonis sinistri',
        fma: 7370,
        shape: above(leftLung),
      },
      {
        key: 'Inferior_Lobe_of_Left_Lung',
        name: 'Inferior lobe of left lung',
        latin: 'Lobus inferior pulmonis sinistri',
        fma: 7371,
        shape: below(leftLung),
      },
    ],
  ),
  ...describe({ group: 'Respiratory system/Airways', material: 'Cartilage', cell: 0.22 }, [
    {
      key: 'Nasal_Cartilages',
      name: 'Nasal cartilages',
      latin: 'Cartilagines nasi',
      fma: 59502,
      shape: cut(
        merge(
          0.5,
          hose([
            [0, 167, -9.5, 0.42],
            [0, 165.8, -10.3, 0.55],
            [0, 164.8, -10.7, 0.62],
          ]),
          both(ellipsoid([0.95, 164.6, -9.6], [0.5, 0.6, 0.85]), 0.1),
        ),
        0.1,
        both(ellipsoid([0.55, 163.9, -9.8], [0.3, 0.6, 0.6])),
      ),
    },
    {
      key: 'Nasal_Cavity',
      name: 'Nasal cavity',
      latin: 'Cavitas nasi',
      fma: 54378,
      material: 'Intestine',
      // With its way down to the larynx.
      shape: merge(
        0.6,
        both(ellipsoid([0.6, 165.6, -6.2], [0.7, 1.9, 2.5])),
        ellipsoid([0, 165.3, -8.4], [0.8, 1.5, 1.5]),
        hose([
          [0, 165.2, -4.2, 1.1],
          [0, 164.6, -1.9, 1.1],
          [0, 162.6, -1.1, 1.1],
          [0, 159.8, -1.7, 0.9],
        ]),
      ),
    },
    {
      key: 'Larynx',
      name: 'Larynx',
      latin: 'Larynx',
      fma: 55097,
      cell: 0.16,
      tolerance: 0.02,
      shape: merge(
        0.3,
        cut(
          merge(
            0.5,
            both(ellipsoid([0.9, 155.2, -3.4], [0.95, 1.9, 1.5]), 0.2),
            ellipsoid([0, 155.7, -4.7], [0.5, 1.2, 0.7]),
            ellipsoid([0, 153.1, -2.7], [1.35, 0.9, 1.35]),
            hose([
              [2.3, 158.6, -2.2, 0.3],
              [1.2, 158.4, -4.4, 0.36],
              [0, 158.3, -5, 0.4],
              [-1.2, 158.4, -4.4, 0.36],
              [-2.3, 158.6, -2.2, 0.3],
            ]),
            // It hangs from that bone by a membrane.
            both(
              strap(
                [
                  [1.7, 157.4, -2.8, 0.9, 0.2],
                  [0.9, 157.3, -4.1, 0.9, 0.2],
                  [0, 157.2, -4.5, 0.9, 0.2],
                ],
                ([x, , z]) => [x, 0, z + 2],
              ),
            ),
          ),
          0.2,
          tube([
            [0, 160, -2.6, 0.75],
            [0, 150, -2.6, 0.75],
          ]),
        ),
        // The lid
        strap(
          [
            [0, 156.8, -4, 0.5, 0.3],
            [0, 158.8, -3.5, 0.9, 0.26],
            [0, 160.4, -2.6, 0.7, 0.24],
          ],
          [0, 0.4, 1],
        ),
      ),
    },
    {
      key: 'Trachea',
      name: 'Trachea',
      latin: 'Trachea',
      fma: 7394,
      tolerance: 0.012,
      shape: ringed(
        [
          [0, 152.6, -2.8, 0.98],
          [0.1, 147, -0.4, 0.98],
          [0.2, 140.4, 2.2, 0.98],
        ],
        0.95,
        0.08,
      ),
    },
    {
      key: 'Bronchi',
      name: 'Bronchi',
      latin: 'Bronchi',
      fma: 7409,
      tolerance: 0.014,
      shape: merge(
        0.3,
        ringed(
          [
            [0.2, 140.6, 2.2, 0.8],
            [2.8, 137.8, 2.4, 0.66],
            [5, 135.8, 2.2, 0.55],
          ],
          0.9,
          0.06,
        ),
        ringed(
          [
            [0.2, 140.6, 2.2, 0.76],
            [-3, 138, 2.6, 0.62],
            [-5.6, 136, 2.4, 0.5],
          ],
          0.9,
          0.06,
        ),
        ...[
          [4, 136.8, 2.3, 6.2, 139.6, 1.6],
          [5, 135.8, 2.2, 8.2, 133.6, 0.4],
          [5, 135.8, 2.2, 7, 131.4, 3],
          [-4.6, 136.8, 2.5, -6.8, 139.6, 1.6],
          [-5.6, 136, 2.4, -8.8, 133.4, 0.6],
          [-5.6, 136, 2.4, -7.4, 131.2, 3.2],
        ].map(([ax, ay, az, bx, by, bz]) =>
          tube([
            [ax, ay, az, 0.42],
            [bx, by, bz, 0.26],
          ]),
        ),
      ),
    },
    {
      key: 'Diaphragm',
      name: 'Diaphragm',
      latin: 'Diaphragma',
      fma: 13295,
      group: 'Muscles/Muscles of the trunk',
      material: 'Flesh',
      shape: diaphragm,
      cell: 0.3,
    },
  ]),
];
