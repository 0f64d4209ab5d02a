/*
 * Shapes the organs of chest, belly and neck by merging, cutting and intersecting simple solids
 * and tubes. The belly's two domes are the common measure: the diaphragm is a shell around their
 * surface, the lungs are cut away above it, and liver and spleen are kept inside it. Changing the
 * domes therefore reshapes all of these. Hollow organs follow lists of knots, and the finished
 * shapes are gathered by body system and passed to `describe`. Positive x is the body's right, and
 * z grows towards the back.
 */
import {
  both,
  carve,
  common,
  cut,
  ellipsoid,
  grow,
  half,
  hose,
  merge,
  smooth,
  tube,
  type Knot,
  type Shape,
} from '../shapes';
import { describe, type Structure } from '../structure';
import { heartSolid } from './heart';
import { chestCavity } from './thorax';

/** All below the diaphragm: two domes, the right one higher. */
const belly = merge(
  3,
  ellipsoid([6, 111, 0], [7.6, 12.4, 8.4]),
  ellipsoid([-6, 110, 0], [7.6, 12, 8.2]),
);

/**
 * The shell lies between the belly grown and shrunk by 0.16, so it is about 0.32 thick. `half`
 * keeps the side its direction points away from, which leaves only the upper part: above y = 113.6
 * at z = 0, and above 115 at z = 4.
 */
const diaphragm = common(
  0.2,
  cut(grow(belly, 0.16), 0.05, grow(belly, -0.16)),
  half([0, 113.6, 0], [0, -1, 0.35]),
);

/**
 * The right side of the chest from x = 1.3 outwards. The belly is grown by 0.35, more than the
 * diaphragm's 0.16, so that a gap stays between the two. The tube along the middle, widening from
 * 2.6 to 3.4, leaves room for what runs there.
 */
const lung = cut(
  common(0.8, chestCavity, half([1.3, 0, 0], [-1, 0, 0])),
  0.8,
  grow(belly, 0.35),
  tube([
    [0, 150, 3, 2.6],
    [0, 115, 4, 3.4],
  ]),
);
/**
 * The cavity is mirrored by asking it about -x, and its box has to be mirrored with it, or the two
 * would describe different places. Belly, heart and middle tube are not symmetrical copies but
 * stay where they are, which is why this lung is built anew instead of mirroring the finished
 * right one.
 */
const leftLung = cut(
  common(
    0.8,
    { ...chestCavity, at: (x, y, z) => chestCavity.at(-x, y, z), box: mirrorBox(chestCavity) },
    half([-1.3, 0, 0], [1, 0, 0]),
  ),
  0.8,
  grow(belly, 0.35),
  grow(heartSolid, 0.3),
  tube([
    [0, 150, 3, 2.6],
    [0, 115, 4, 3.4],
  ]),
);
/**
 * The heart is taken out with the same margin of 0.3 as on the left, but from its true place, so
 * the two lungs lose different amounts.
 */
const rightLung = cut(lung, 0.8, grow(heartSolid, 0.3));

/**
 * Minimum and maximum swap roles on x: a box from 1 to 12 becomes one from -12 to -1. Negating
 * without the swap would leave the minimum above the maximum. As a function declaration it can
 * already be used by `leftLung` further up.
 */
function mirrorBox({ box: { min, max } }: Shape): Shape['box'] {
  return { min: [-max[0], min[1], min[2]], max: [-min[0], max[1], max[2]] };
}

/** The lobes part along a slope from high in the back to low in front, and on the right also across. */
const OBLIQUE = [0, 0.8, -0.6] as const;
/**
 * Keeps what lies above y = 131.4 + 0.75 * (z + 0.5): at z = 3.5 that is 134.4, at z = -4.5 only
 * 128.4.
 */
const above = (shape: Shape) =>
  common(0.35, shape, half([0, 131.4, -0.5], [0, -OBLIQUE[1], -OBLIQUE[2]]));
/**
 * The same slope with the opposite direction, but set 0.3 lower in y. At z = 3.5 it ends at 134.1
 * where the upper part starts at 134.4, and that gap shows as the fissure between the lobes.
 */
const below = (shape: Shape) => common(0.35, shape, half([0, 131.1, -0.5], OBLIQUE));

/**
 * Turns a smooth pipe into a ribbed one: even knots become thinner by `depth` and odd ones
 * thicker. A windpipe radius of 0.95 with a depth of 0.09 alternates between 0.86 and 1.04. Keep
 * `depth` below the smallest radius, or a knot would get a negative one.
 */
const ringed = (knots: readonly Knot[], rings: number, depth: number) =>
  tube(
    smooth(knots, rings).map(([x, y, z, radius], index): Knot => [
      x,
      y,
      z,
      radius + (index % 2 ? depth : -depth),
    ]),
    depth,
  );

/**
 * A large right lobe and a flatter one reaching across the middle are joined, then hollowed from
 * below. The last step keeps only what fits in the belly shrunk by 0.35, so the liver takes on the
 * curve of the dome and stays clear of the diaphragm's inner face at 0.16.
 */
const liver = common(
  0.6,
  cut(
    merge(
      2.5,
      ellipsoid([6.8, 116, -0.4], [7.4, 7.8, 8]),
      ellipsoid([0.4, 117.6, -3.6], [6.8, 3.8, 4.4]),
    ),
    1.2,
    // The underside rests on stomach and kidney.
    ellipsoid([0.6, 108.4, 3.4], [8.6, 6.2, 6.8]),
  ),
  grow(belly, -0.35),
);

/**
 * Runs from the upper left to the outlet on the right. The last knot shares its position with the
 * first knot of the duodenum, and the gullet ends close enough to the first one to overlap it, so
 * these ends belong together.
 */
const stomachWay: Knot[] = [
  [-5.6, 118, 1.6, 2.7],
  [-6.6, 114.4, -0.8, 3.1],
  [-5.4, 110.2, -3.8, 2.7],
  [-1.6, 108.6, -4.8, 2],
  [1.8, 110, -3.8, 1.35],
];

/**
 * Goes up on the right, across the front, down on the left and back to the middle, ending low at y
 * = 84.4. The radius mostly narrows along the way. After smoothing, each third knot is drawn in to
 * 0.78 of its radius, such as 2.5 to 1.95, which makes the pouches.
 */
const colonWay: Knot[] = [
  [8.4, 97, -2.8, 2.5],
  [9.3, 102.6, -1.8, 2.25],
  [8.9, 108.2, -2.4, 2.1],
  [4.6, 105.8, -6, 2],
  [-1, 104.6, -6.8, 1.95],
  [-6, 107, -5.8, 1.95],
  [-9.4, 111.4, -1.2, 1.9],
  [-10, 105, -0.4, 1.85],
  [-9.4, 98.6, -1.6, 1.8],
  [-6, 94.6, -3.2, 1.75],
  [-1.8, 95.6, -0.6, 1.7],
  [0, 93, 3.2, 1.7],
  [0, 88.4, 3.8, 1.7],
  [0, 84.4, 2.2, 1.1],
];

/** Coils that fill the frame of the large intestine. */
const coils: Knot[] = Array.from({ length: 64 }, (_, index): Knot => {
  // Not rounded, so the gut sinks steadily by about 0.17 with each knot instead of dropping at the
  // end of a row.
  const row = index / 8;
  // Eight knots make slightly more than one full swing from side to side. The 2.02 in place of 2
  // shifts each row a little, so the coils do not lie exactly below each other.
  const swing = Math.sin((index / 8) * Math.PI * 2.02 + 0.4);
  // Moves back and forth about one and a half times per row, out of step with the swing, so that
  // neighbouring rows differ in depth.
  const depth = Math.sin((index / 8) * Math.PI * 3.1);
  // The first knot is at about [2.1, 103.6, -3.4], and the last row ends near y = 93. The sideways
  // reach shrinks from 5.4 to about 4.1 on the way down, and z stays between -5.4 and -1.4.
  return [5.4 * swing * (1 - 0.03 * row), 103.6 - 1.35 * row, -3.4 + 2 * depth, 1.15];
});

/**
 * Two overlapping ellipsoids, one above the other, blend into a single body. The third one hollows
 * the side that faces the spine, and the ureter starts inside that hollow, so the two need to move
 * together.
 */
const kidney = cut(
  merge(
    1.2,
    ellipsoid([6.3, 111.4, 5], [2, 2.8, 1.7]),
    ellipsoid([6.7, 107.6, 4.6], [2, 2.8, 1.7]),
  ),
  0.7,
  ellipsoid([3.9, 109.4, 4.4], [1.3, 1.5, 1.3]),
);

/**
 * An entry's own material stands beside that of its group, as with the cartilage of the trachea.
 * The upper right lobe is kept above y = 132.2 and the middle one below 131.9, the same gap of 0.3
 * as along the slope. Both bronchi start at [0, 137, 0.8], where the trachea ends. The bore of the
 * larynx runs from 158 to 149, past both ends of its body, so it is open throughout. Entries
 * marked as paired are modelled on the right only, and their names are written in lower case.
 */
export const organs: Structure[] = [
  ...describe({ group: 'Respiratory system', material: 'Lung' }, [
    {
      key: 'Superior_Lobe_of_Right_Lung',
      name: 'Superior lobe of right lung',
      latin: 'Lobus superior pulmonis dextri',
      fma: 7333,
      shape: common(0.35, above(rightLung), half([0, 132.2, 0], [0, -1, 0])),
      cell: 0.8,
    },
    {
      key: 'Middle_Lobe_of_Right_Lung',
      name: 'Middle lobe of right lung',
      latin: 'Lobus medius pulmonis dextri',
      fma: 7383,
      shape: common(0.35, above(rightLung), half([0, 131.9, 0], [0, 1, 0])),
      cell: 0.8,
    },
    {
      key: 'Inferior_Lobe_of_Right_Lung',
      name: 'Inferior lobe of right lung',
      latin: 'Lobus inferior pulmonis dextri',
      fma: 7337,
      shape: below(rightLung),
      cell: 0.8,
    },
    {
      key: 'Superior_Lobe_of_Left_Lung',
      name: 'Superior lobe of left lung',
      latin: 'Lobus superior pulmonis sinistri',
      fma: 7370,
      shape: above(leftLung),
      cell: 0.8,
    },
    {
      key: 'Inferior_Lobe_of_Left_Lung',
      name: 'Inferior lobe of left lung',
      latin: 'Lobus inferior pulmonis sinistri',
      fma: 7371,
      shape: below(leftLung),
      cell: 0.8,
    },
    {
      key: 'Trachea',
      name: 'Trachea',
      latin: 'Trachea',
      fma: 7394,
      material: 'Cartilage',
      shape: merge(
        0.2,
        ringed(
          [
            [0, 151.4, -2.6, 0.95],
            [0, 146, -1.6, 0.95],
            [0, 137, 0.8, 0.95],
          ],
          15,
          0.09,
        ),
        ringed(
          [
            [0, 137, 0.8, 0.8],
            [3, 134, 1.2, 0.62],
            [5.6, 132.4, 1.2, 0.45],
          ],
          8,
          0.06,
        ),
        ringed(
          [
            [0, 137, 0.8, 0.75],
            [-3.4, 133.8, 1.2, 0.58],
            [-6, 132.4, 1.2, 0.42],
          ],
          8,
          0.06,
        ),
      ),
      cell: 0.35,
    },
    {
      key: 'Larynx',
      name: 'Larynx',
      latin: 'Larynx',
      fma: 55097,
      material: 'Cartilage',
      shape: cut(
        merge(
          0.6,
          ellipsoid([0, 153.4, -3], [1.7, 1.9, 1.6]),
          ellipsoid([0, 154, -4.3], [0.6, 1.2, 0.7]),
        ),
        0.2,
        tube([
          [0, 158, -2.4, 0.8],
          [0, 149, -2.4, 0.8],
        ]),
      ),
      cell: 0.4,
    },
    {
      key: 'Diaphragm',
      name: 'Diaphragm',
      latin: 'Diaphragma',
      fma: 13295,
      material: 'Muscle',
      shape: diaphragm,
      cell: 0.96,
      hidden: true,
    },
  ]),
  ...describe({ group: 'Digestive system', material: 'Intestine' }, [
    {
      key: 'Oesophagus',
      name: 'Oesophagus',
      latin: 'Oesophagus',
      fma: 7131,
      shape: hose([
        [0, 151, -0.6, 0.7],
        [-0.2, 142, 1.2, 0.68],
        [-0.4, 132, 2.8, 0.66],
        [-1.2, 123, 2.4, 0.68],
        [-2.6, 118.6, 1.4, 0.75],
      ]),
      cell: 0.48,
    },
    {
      key: 'Stomach',
      name: 'Stomach',
      latin: 'Gaster',
      fma: 7148,
      material: 'Stomach',
      shape: tube(smooth(stomachWay, 4), 0.6),
      cell: 0.67,
    },
    {
      key: 'Liver',
      name: 'Liver',
      latin: 'Hepar',
      fma: 7197,
      material: 'Liver',
      shape: liver,
      cell: 0.8,
      layout: 'draco',
    },
    {
      key: 'Gallbladder',
      name: 'Gallbladder',
      latin: 'Vesica biliaris',
      fma: 7202,
      material: 'Gallbladder',
      shape: tube(
        [
          [4.8, 109.4, -5.8, 1.2],
          [4, 111.6, -3.8, 0.85],
          [3.2, 113, -2.4, 0.35],
        ],
        0.5,
      ),
      cell: 0.43,
    },
    {
      key: 'Pancreas',
      name: 'Pancreas',
      latin: 'Pancreas',
      fma: 7198,
      material: 'Pancreas',
      shape: carve(
        hose([
          [3, 108.4, -1, 1.5],
          [0.4, 110, -1.4, 1.15],
          [-4, 111.6, 1, 1],
          [-8.2, 113.4, 3.4, 0.6],
        ]),
        (x, y, z) => 0.1 * Math.sin(4 * x) * Math.sin(4 * y) * Math.sin(4 * z),
        0.1,
      ),
      cell: 0.43,
    },
    {
      key: 'Duodenum',
      name: 'Duodenum',
      latin: 'Duodenum',
      fma: 7206,
      shape: hose([
        [1.8, 110, -3.8, 1.2],
        [4.4, 110.8, -1.8, 1.15],
        [5, 107, -0.8, 1.15],
        [3.4, 104.4, -0.6, 1.1],
        [-1.4, 105.2, -1, 1.05],
      ]),
      cell: 0.48,
    },
    {
      key: 'Small_Intestine',
      name: 'Small intestine',
      latin: 'Intestinum tenue',
      fma: 7200,
      shape: hose(coils, 3),
      cell: 0.61,
    },
    {
      key: 'Large_Intestine',
      name: 'Large intestine',
      latin: 'Intestinum crassum',
      fma: 7201,
      material: 'Colon',
      shape: tube(
        smooth(colonWay, 8).map(([x, y, z, radius], index): Knot => [
          x,
          y,
          z,
          radius * (index % 3 ? 1 : 0.78),
        ]),
        0.35,
      ),
      cell: 0.64,
    },
    {
      key: 'Spleen',
      name: 'Spleen',
      latin: 'Splen',
      fma: 7196,
      material: 'Spleen',
      shape: common(
        0.5,
        cut(
          ellipsoid([-9.8, 114.6, 4.2], [2.8, 4.6, 3.4]),
          0.8,
          ellipsoid([-6.4, 114.4, 2], [3, 5, 4]),
        ),
        grow(belly, -0.3),
      ),
      cell: 0.58,
    },
  ]),
  ...describe({ group: 'Urinary system', material: 'Kidney' }, [
    {
      key: 'Kidney',
      name: 'kidney',
      latin: 'Ren',
      fma: 7203,
      shape: kidney,
      cell: 0.56,
      paired: true,
    },
    {
      key: 'Adrenal_Gland',
      name: 'adrenal gland',
      latin: 'Glandula suprarenalis',
      fma: 9604,
      material: 'Pancreas',
      shape: ellipsoid([5.4, 115, 4.6], [1.3, 1, 0.55]),
      cell: 0.38,
      paired: true,
    },
    {
      key: 'Ureter',
      name: 'ureter',
      latin: 'Ureter',
      fma: 9704,
      material: 'Gallbladder',
      shape: hose([
        [4.4, 109, 4.2, 0.4],
        [4.2, 104, 2.6, 0.25],
        [5, 97, 3, 0.24],
        [4.4, 91.6, 1.2, 0.24],
        [1.8, 89, -1, 0.24],
      ]),
      cell: 0.32,
      paired: true,
    },
    {
      key: 'Urinary_Bladder',
      name: 'Urinary bladder',
      latin: 'Vesica urinaria',
      fma: 15900,
      material: 'Gallbladder',
      shape: merge(
        1,
        ellipsoid([0, 90, -2.4], [3, 2.5, 2.3]),
        ellipsoid([0, 87.8, -2], [1.3, 1.4, 1.2]),
      ),
      cell: 0.58,
    },
  ]),
  ...describe({ group: 'Endocrine system', material: 'Thyroid' }, [
    {
      key: 'Thyroid_Gland',
      name: 'Thyroid gland',
      latin: 'Glandula thyroidea',
      fma: 9603,
      shape: merge(
        0.5,
        both(ellipsoid([1.7, 150.4, -2.9], [0.8, 2.1, 0.9])),
        tube([
          [-1.2, 149.4, -3.6, 0.5],
          [1.2, 149.4, -3.6, 0.5],
        ]),
      ),
      cell: 0.38,
    },
  ]),
];
