/*
 * Models the organs of the belly, together with tongue, pharynx, oesophagus, thyroid gland and
 * linea alba, and exports them as one list grouped by body system. The larger shapes are constants
 * made beforehand, and some depend on others: the stomach is cut out of the liver, and the coils
 * of the small intestine are laid to end in the colon. Points are x, y, z, with x positive on the
 * body's right, y upward and z negative in front. The fourth number of a knot is the radius there.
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
  strap,
  tube,
  type Knot,
} from '../shapes';
import { describe, type Structure } from '../structure';
import { belly } from './breathing';

/**
 * Runs from the upper left down and forward to the right. Its last knot lies about 0.45 from the
 * first one of the duodenum, with the same radius of 1.15, so the two overlap; move them together.
 * It must stand above `liver`, which uses it while the module loads.
 */
const stomach = tube(
  smooth(
    [
      [-6.9, 126.2, 1.4, 2.6],
      [-7.4, 123.8, 0.8, 3.8],
      [-7.3, 120.2, -1.2, 3.5],
      [-6.2, 116.8, -3.6, 2.9],
      [-3.8, 114.2, -5.3, 2.5],
      [-0.9, 114, -5.6, 2],
      [1.2, 115.2, -5, 1.4],
      [2.4, 116.2, -4.3, 1.15],
    ] as const,
    8,
  ),
  0.4,
);

/** Fills the right dome of the diaphragm, and tapers to the left over the stomach. */
const liver = cut(
  common(
    2.2,
    grow(belly, -0.45),
    // Its lower edge rises from the right flank to the left, its upper one falls a little.
    half([3, 117.6, -6], [-0.5, -1, 0.14]),
    half([0, 127.8, 0], [-0.42, 1, 0]),
  ),
  1.2,
  // The underside rests on stomach, gut and kidney.
  ellipsoid([2, 113.4, 4.4], [8.4, 9.6, 8]),
  ellipsoid([-6, 121, 3.4], [7, 5.2, 7.6]),
  grow(stomach, 0.15),
);

/**
 * Up on the right, across in front, down on the left and back to the middle. Knot 13, counted from
 * 0, is [0, 95.6, 4], where the rectum starts; `RECTUM` counts on that place, so a knot added or
 * removed before it changes the 13 there too. The first knots also receive the ends of the small
 * intestine and the appendix.
 */
const colonWay: Knot[] = [
  [8.8, 100, -3, 2.4],
  [9.8, 105, -2, 2.2],
  [9.8, 111, -1.6, 2.1],
  [8.6, 115.2, -3, 1.9],
  [4.8, 111.8, -6.6, 1.9],
  [-0.6, 110, -7.4, 1.9],
  [-5.8, 112, -6.6, 1.9],
  [-8.9, 118.4, -0.8, 1.8],
  [-10.4, 112, 0.6, 1.7],
  [-10.2, 104.6, 0.2, 1.65],
  [-8.4, 99, -1.6, 1.6],
  [-4.4, 96.4, -3.4, 1.55],
  [-2, 98.4, 0.4, 1.5],
  [0, 95.6, 4, 1.6],
  [0, 91, 5.4, 1.7],
  [0, 87, 3.4, 1.1],
];
/** Steps of the curve between two knots; four make a pouch. */
const COLON_STEPS = 10;
/**
 * Factors for the radius at four successive points of the curve: the first is the narrow ring, the
 * third the widest place. A radius of 2.2 thus swings between 1.76 and about 2.33. Since 10 steps
 * are no multiple of four, rings don't sit on every knot: point 10 takes the third factor.
 */
const POUCH = [0.8, 0.98, 1.06, 0.98];
/** The last part of the gut has none. */
const RECTUM = 13 * COLON_STEPS;

/**
 * Coils that fill the frame of the large intestine, in two layers, from the end of the duodenum to the caecum. All wind
 * alike, so that none touches the next.
 */
function createCoils(): Knot[] {
  // Lays a wave over a straight row. It depends on x alone: at x = 0 the knot moves 0.5 in z and
  // keeps its height, near x = 3.14 it rises by 0.6 and keeps its z.
  const knot = (x: number, y: number, z: number): Knot => [
    x,
    y + 0.6 * Math.sin(0.5 * x),
    z + 0.5 * Math.cos(0.5 * x),
    1,
  ];
  // Five rows go down in the front layer, then four go up behind it. Rows of one layer are 2.6
  // apart in height, more than the 2 that two tubes of radius 1 take up. The reach follows the
  // frame: 5.8 at the top of the front layer, 3.8 at its bottom.
  const rows = [
    ...[107.8, 105.2, 102.6, 100, 97.4].map((y, i) => ({ y, z: -5.9, reach: 5.8 - 0.5 * i })),
    ...[96.3, 98.9, 101.5, 104.1].map((y, i) => ({ y, z: -2.5, reach: 4 + 0.4 * i })),
  ];
  const coils = rows.flatMap(({ y, z, reach }, index) => {
    // Even rows end on the right and odd ones on the left, so that each begins on the side where
    // the one before stopped: row 0 goes from -5.8 to 5.8, row 1 from 5.3 to -5.3.
    const end = index % 2 ? -reach : reach;
    const row = [-1, -0.5, 0, 0.5, 1].map((share) => knot(share * end, y, z));
    const next = rows[index + 1];
    if (!next) return row;
    // The bend between two rows lies 1 further out than the row's end and halfway to the next one.
    // After row 0 that is x = 6.8 at a height of 106.5, before the wave is added.
    return [...row, knot(end + Math.sign(end), (y + next.y) / 2, (z + next.z) / 2)];
  });
  // The second knot is the last one of the duodenum, and the next two lead to the left, where row
  // 0 begins. The ninth row ends on the right, from where the two closing knots run into the
  // colon; with an even number of rows the gut would have to cross back.
  return [
    [-2.2, 110.2, -2.2, 1],
    [-3.4, 110.9, -2.4, 1],
    [-5.6, 110.8, -3.2, 1],
    [-7, 108.8, -4.8, 1],
    ...coils,
    [7, 104, -2.8, 0.9],
    [8.6, 103, -2.8, 0.9],
  ];
}

/**
 * Two overlapping ellipsoids blend into one body, and a third, nearer the middle, hollows its
 * inner side, where the ureter begins. Only the right side is modelled; the entry is marked
 * `paired`, like those of the ureter and the adrenal gland.
 */
const kidney = cut(
  merge(
    1.3,
    ellipsoid([6.5, 115.6, 4.5], [2.1, 3, 1.8]),
    ellipsoid([7.1, 111.6, 4.1], [2.1, 3, 1.8]),
  ),
  0.8,
  ellipsoid([4.2, 113.6, 3.7], [1.3, 1.6, 1.4]),
);

/**
 * Each call of `describe` takes what a group shares and then its entries, some of which name a
 * material or cell of their own. Neighbours join by overlapping knots, as where the pharynx meets
 * the oesophagus near a height of 152, so a change to one end concerns both entries. Liver and
 * spleen are both bounded by a slightly shrunken `belly`, and change with it.
 */
export const abdomen: Structure[] = [
  ...describe({ group: 'Digestive system', material: 'Intestine', cell: 0.32, layout: 'draco' }, [
    {
      key: 'Tongue',
      name: 'Tongue',
      latin: 'Lingua',
      fma: 54640,
      material: 'Stomach',
      cell: 0.26,
      shape: strap(
        [
          [0, 161.5, -7.6, 1.1, 0.45],
          [0, 161.9, -6, 1.8, 0.8],
          [0, 161.8, -4, 2, 1.2],
          [0, 160.2, -2.5, 1.8, 1.2],
          [0, 158.8, -2.1, 1.5, 0.9],
        ],
        ([, , z]) => [0, 1, z > -3.5 ? 1 : 0.2],
      ),
    },
    {
      key: 'Pharynx',
      name: 'Pharynx',
      latin: 'Pharynx',
      fma: 46688,
      material: 'Flesh',
      shape: strap(
        [
          [0, 164, -0.7, 1.7, 0.6],
          [0, 161, -0.8, 1.9, 0.7],
          [0, 157, -1.1, 1.9, 0.6],
          [0, 154, -1, 1.3, 0.75],
          [0, 152.2, -0.8, 0.85, 0.8],
        ],
        [0, 0, 1],
      ),
    },
    {
      key: 'Oesophagus',
      name: 'Oesophagus',
      latin: 'Oesophagus',
      fma: 7131,
      shape: hose([
        [0, 152.6, -0.8, 0.66],
        [-0.2, 145, 2.6, 0.64],
        [-0.3, 137, 4.4, 0.64],
        [-0.8, 131, 3.4, 0.66],
        [-2, 127.6, 2, 0.7],
        [-4.4, 124.6, 1.2, 1],
      ]),
    },
    {
      key: 'Stomach',
      name: 'Stomach',
      latin: 'Gaster',
      fma: 7148,
      material: 'Stomach',
      shape: stomach,
    },
    {
      key: 'Liver',
      name: 'Liver',
      latin: 'Hepar',
      fma: 7197,
      material: 'Liver',
      shape: liver,
    },
    {
      key: 'Gallbladder',
      name: 'Gallbladder',
      latin: 'Vesica biliaris',
      fma: 7202,
      material: 'Gallbladder',
      shape: hose([
        [5.8, 114.4, -6, 1.05],
        [5.2, 116.2, -4.8, 1.15],
        [4, 118.2, -2.8, 0.6],
        [3, 118.6, -2, 0.28],
      ]),
    },
    {
      key: 'Pancreas',
      name: 'Pancreas',
      latin: 'Pancreas',
      fma: 7198,
      material: 'Pancreas',
      shape: carve(
        hose([
          [3.8, 113.4, -1.8, 1.3],
          [2.2, 115.4, -2.4, 1.25],
          [-1.4, 116.8, -2.2, 1],
          [-5, 118.4, 0.6, 0.95],
          [-8.4, 120.4, 3.2, 0.55],
        ]),
        (x, y, z) => 0.09 * Math.sin(4 * x) * Math.sin(4 * y) * Math.sin(4 * z),
        0.1,
      ),
      cell: 0.26,
    },
    {
      key: 'Duodenum',
      name: 'Duodenum',
      latin: 'Duodenum',
      fma: 7206,
      shape: hose([
        [2, 116.4, -4.3, 1.15],
        [5, 116.8, -2.6, 1.15],
        [5.8, 112.6, -1.4, 1.2],
        [4.2, 109, -1.4, 1.15],
        [-0.8, 109.4, -2, 1.1],
        [-3.4, 110.9, -2.4, 1.05],
      ]),
    },
    {
      key: 'Small_Intestine',
      name: 'Small intestine',
      latin: 'Intestinum tenue',
      fma: 7200,
      shape: hose(createCoils(), 4),
    },
    {
      key: 'Large_Intestine',
      name: 'Large intestine',
      latin: 'Intestinum crassum',
      fma: 7201,
      material: 'Colon',
      // Pouches between narrow rings.
      shape: tube(
        smooth(colonWay, COLON_STEPS).map(([x, y, z, radius], index): Knot => [
          x,
          y,
          z,
          radius * (index < RECTUM ? POUCH[index % 4] : 0.95),
        ]),
      ),
    },
    {
      key: 'Vermiform_Appendix',
      name: 'Vermiform appendix',
      latin: 'Appendix vermiformis',
      fma: 14542,
      material: 'Colon',
      shape: hose([
        [7.6, 99.4, -2.8, 0.45],
        [6.4, 97.2, -4, 0.38],
        [5.4, 95.2, -3.6, 0.34],
        [4.2, 93.6, -3.4, 0.28],
      ]),
      cell: 0.2,
    },
    {
      key: 'Spleen',
      name: 'Spleen',
      latin: 'Splen',
      fma: 7196,
      material: 'Spleen',
      shape: common(
        0.6,
        cut(
          ellipsoid([-10.2, 122.4, 4.2], [3, 5.2, 3.8]),
          0.9,
          ellipsoid([-6.6, 121.8, 1.4], [3.2, 5.4, 4.4]),
        ),
        grow(belly, -0.4),
      ),
    },
  ]),
  ...describe({ group: 'Urinary system', material: 'Kidney', cell: 0.3 }, [
    {
      key: 'Kidney',
      name: 'kidney',
      latin: 'Ren',
      fma: 7203,
      shape: kidney,
      paired: true,
    },
    {
      key: 'Ureter',
      name: 'ureter',
      latin: 'Ureter',
      fma: 9704,
      material: 'Gallbladder',
      shape: hose([
        [6, 113.2, 4.2, 0.5],
        [4.9, 112.2, 3.6, 0.38],
        [4.7, 110, 2.4, 0.26],
        [4.6, 103, 0.6, 0.25],
        [5.6, 97, 2.6, 0.25],
        [4, 92.4, 1.4, 0.25],
        [1.8, 91, -1.4, 0.25],
      ]),
      cell: 0.2,
      paired: true,
    },
    {
      key: 'Urinary_Bladder',
      name: 'Urinary bladder',
      latin: 'Vesica urinaria',
      fma: 15900,
      material: 'Bladder',
      shape: merge(
        1.2,
        ellipsoid([0, 92.2, -2.8], [3.2, 2.4, 2.5]),
        ellipsoid([0, 90, -2.4], [1.6, 1.5, 1.4]),
      ),
    },
    {
      key: 'Prostate',
      name: 'Prostate',
      latin: 'Prostata',
      fma: 9600,
      material: 'Pancreas',
      shape: ellipsoid([0, 87.6, -2.2], [1.9, 1.3, 1.3]),
    },
  ]),
  ...describe({ group: 'Endocrine system', material: 'Thyroid', cell: 0.24 }, [
    {
      key: 'Thyroid_Gland',
      name: 'Thyroid gland',
      latin: 'Glandula thyroidea',
      fma: 9603,
      shape: merge(
        0.6,
        both(ellipsoid([1.7, 152.8, -3.2], [0.75, 2.1, 0.95])),
        tube([
          [-1.2, 151.6, -4, 0.5],
          [1.2, 151.6, -4, 0.5],
        ]),
      ),
    },
    {
      key: 'Adrenal_Gland',
      name: 'adrenal gland',
      latin: 'Glandula suprarenalis',
      fma: 9604,
      material: 'Pancreas',
      shape: ellipsoid([5.6, 119, 4], [1.3, 1, 0.6]),
      paired: true,
    },
  ]),
  ...describe({ group: 'Muscles/Muscles of the trunk', material: 'Sinew', cell: 0.2 }, [
    {
      key: 'Linea_Alba',
      name: 'Linea alba',
      latin: 'Linea alba',
      fma: 11336,
      shape: strap(
        [
          [0, 130, -9.9, 1.3, 0.3],
          [0, 124, -10.5, 0.9, 0.3],
          [0, 116, -9.8, 0.7, 0.3],
          [0, 108, -9.1, 0.6, 0.3],
          [0, 100, -8.6, 0.5, 0.3],
          [0, 93, -7.1, 0.6, 0.3],
        ],
        [0, 0, 1],
      ),
    },
  ]),
];
