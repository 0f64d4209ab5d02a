/*
 * Builds the spine from three regional tables: each vertebra takes its measures from its place
 * between the first and last of its region, and its depth and tilt from one side-view curve. The
 * vertebrae form a single list from top to bottom, and discs, cord and canalAt all rely on that
 * order. The list is computed at load time, so the tables and the curve must stand before it.
 */
import {
  both,
  carve,
  cut,
  drum,
  ellipsoid,
  hose,
  merge,
  plate,
  smooth,
  strap,
  tube,
  turn,
  type Knot,
  type Shape,
} from '../shapes';
import { describe, type Structure } from '../structure';
import { ORDINALS, ROMAN } from './names';

/**
 * Pairs hold the values of the first and last vertebra; those between are spaced evenly. The count
 * must be at least 2, because the steps are divided by count - 1.
 */
interface Region {
  letter: string;
  name: string;
  latin: string;
  count: number;
  /** From the first to the last: height, half width and half depth of the body. */
  y: [number, number];
  width: [number, number];
  depth: [number, number];
  /** The thorn behind: how long it is, how far it drops and half its height. */
  thorn: { length: [number, number]; drop: [number, number]; height: number };
  /** How far the wings reach sideways beyond the body, and backwards. */
  wing: { reach: [number, number]; back: number };
  /**
   * One number for each vertebra, from the top, so its length must equal count.
   */
  fma: number[];
}

/**
 * Regions must stay in order from the neck down, since their vertebrae are joined into one list
 * without sorting.
 */
const REGIONS: Region[] = [
  {
    letter: 'C',
    name: 'cervical',
    latin: 'cervicalis',
    count: 7,
    y: [163.7, 151.2],
    width: [1, 1.25],
    depth: [0.75, 0.85],
    thorn: { length: [1.4, 2.8], drop: [0.5, 1], height: 0.36 },
    wing: { reach: [1.3, 1.6], back: -0.6 },
    fma: [12519, 12520, 12521, 12522, 12523, 12524, 12525],
  },
  {
    letter: 'T',
    name: 'thoracic',
    latin: 'thoracica',
    count: 12,
    y: [148.7, 120.8],
    width: [1.35, 2],
    depth: [0.95, 1.5],
    thorn: { length: [3, 2.4], drop: [2, 1.6], height: 0.42 },
    wing: { reach: [2, 1.2], back: 0.7 },
    fma: [9165, 9187, 9209, 9248, 9922, 9945, 9968, 9991, 10014, 10037, 10059, 10081],
  },
  {
    letter: 'L',
    name: 'lumbar',
    latin: 'lumbalis',
    count: 5,
    y: [117.4, 103.6],
    width: [2.15, 2.55],
    depth: [1.55, 1.75],
    thorn: { length: [2.6, 2.2], drop: [0.5, 0.5], height: 0.95 },
    wing: { reach: [2.1, 2.3], back: -0.1 },
    fma: [13072, 13073, 13074, 13075, 13076],
  },
];

/** The column's curve, seen from the side: height and depth. */
const CURVE = smooth(
  [
    [0, 168, 3.4],
    [0, 163.7, 2.7],
    [0, 157, 1.5],
    [0, 151.2, 3],
    [0, 144, 5.6],
    [0, 135, 6.7],
    [0, 126, 5.9],
    [0, 118, 3.8],
    [0, 110, 2.3],
    [0, 104, 2.6],
    [0, 99, 4.8],
  ] as const,
  12,
);

/** Where the bodies of the spine lie at a height, and how the column leans there, in degrees. */
function spineAt(height: number): { z: number; lean: number } {
  // Finds the first point of the curve at or below the height, which works because the curve runs
  // downwards.
  const found = CURVE.findIndex(([, y]) => y <= height);
  // Heights beyond either end use the nearest stretch, continued as a straight line. The lower
  // limit of 1 guarantees a point before the chosen one.
  const index = found < 0 ? CURVE.length - 1 : Math.max(found, 1);
  const [[, y1, z1], [, y2, z2]] = [CURVE[index - 1], CURVE[index]];
  // Change of depth for each unit of height. Where z goes from 5.9 to 3.8 over a drop of 8, the
  // slope is 0.2625 and the lean about 14.7 degrees.
  const slope = (z2 - z1) / (y2 - y1);
  return {
    z: z1 + (height - y1) * slope,
    lean: (Math.atan(slope) * 180) / Math.PI,
  };
}

/**
 * Measures before the vertebra is tilted; only the shape includes the tilt. Width and depth are
 * halves, while height is the full height of the body.
 */
interface Vertebra {
  region: Region;
  index: number;
  y: number;
  z: number;
  width: number;
  depth: number;
  height: number;
  /** Middle of the canal for the cord. */
  canal: number;
  shape: Shape;
}

function createVertebra(region: Region, index: number): Vertebra {
  const share = index / (region.count - 1);
  const at = ([first, last]: [number, number]) => first + share * (last - first);
  const y = at(region.y);
  const [width, depth] = [at(region.width), at(region.depth)];
  // The body takes 76 % of the distance to the next vertebra and leaves the rest to the disc. In
  // the neck the distance is 12.5 / 6, about 2.08, so the body is 1.58 high and the gap 0.5.
  const height = (0.76 * (region.y[0] - region.y[1])) / (region.count - 1);
  const { z, lean } = spineAt(y);
  // The canal's middle lies 0.7 behind the body. The hole has radius 0.78, so it also shaves 0.08
  // off the body's back.
  const canal = z + depth + 0.7;
  const { letter, thorn, wing } = region;
  // The thorns in the middle of the chest are the steepest.
  const steep = letter === 'T' ? 2.2 * Math.sin(Math.PI * share) : 0;
  // A steep thorn points lower and reaches less far back: with steep at 2.2 the tip drops by a
  // further 2.2 and loses 0.66 of its reach.
  const tip = [
    0,
    y - at(thorn.drop) - steep,
    canal + 0.9 + at(thorn.length) - 0.3 * steep,
  ] as const;

  // Gives the body a waist: 0.14 deep at half height and nothing at the upper and lower edges.
  const body = carve(
    drum([0, y, z], [width, height / 2, depth], 0.4),
    (_x, py) => 0.14 * (1 - ((py - y) / (height / 2)) ** 2),
    0.2,
  );
  // Runs from the back of the body around the canal and ends at x 0.2, so that the mirrored halves
  // close behind it. The minimum of 1 keeps narrow vertebrae, those under a half width of about
  // 1.43, from crowding the canal.
  const arch = both(
    tube(
      [
        [0.62 * width, y + 0.24 * height, z + 0.7 * depth, 0.36],
        [Math.max(0.7 * width, 1), y + 0.12 * height, canal, 0.4],
        [0.2, y - 0.1 * height, canal + 1, 0.36],
      ],
      0.3,
    ),
  );
  // A negative back value brings the tips forward, as in the neck; a positive one sweeps them
  // backwards, as in the chest.
  const wings = both(
    hose([
      [Math.max(0.7 * width, 1), y + 0.15 * height, canal - 0.1, 0.45],
      [width + 0.6 * at(wing.reach), y + 0.2, canal + 0.5 * wing.back, 0.34],
      [width + at(wing.reach), y + 0.25, canal + wing.back, 0.42],
    ]),
  );
  // The upper knobs sit at canal + 0.3 and the lower ones at canal + 0.6, so the lower knobs of
  // one vertebra come to lie behind the upper knobs of the next.
  const joints = both(
    merge(
      0.2,
      ellipsoid([Math.max(0.7 * width, 1), y + 0.55 * height, canal + 0.3], [0.42, 0.62, 0.36]),
      ellipsoid(
        [Math.max(0.62 * width, 0.9), y - 0.4 * height, canal + 0.6],
        [0.4, 0.4 * height, 0.34],
      ),
    ),
  );
  const thornShape = strap(
    [
      [0, y - 0.1 * height, canal + 0.8, thorn.height, 0.3],
      [0, (y + tip[1]) / 2, (canal + 0.9 + tip[2]) / 2, thorn.height, 0.3],
      [...tip, 0.85 * thorn.height, 0.3],
    ],
    [1, 0, 0],
  );
  // The first neck vertebra is a ring without body or thorn. The second is an ordinary one with a
  // peg, which rises up to 2.9 above its centre and so reaches into that ring.
  const isAtlas = letter === 'C' && index === 0;
  const isAxis = letter === 'C' && index === 1;
  const solid = isAtlas
    ? merge(
        0.5,
        both(ellipsoid([1.8, y, z + 0.5], [0.85, 0.75, 1.1])),
        hose([
          [-1.8, y, z - 0.3, 0.42],
          [0, y, z - 1.15, 0.48],
          [1.8, y, z - 0.3, 0.42],
        ]),
        arch,
        both(
          tube([
            [2, y, z + 0.7, 0.5],
            [3.7, y - 0.1, z + 1, 0.45],
          ]),
        ),
      )
    : merge(0.45, body, arch, wings, joints, thornShape);
  const dens = ellipsoid([0, y + 1.5, z - 0.1], [0.5, 1.4, 0.5]);
  const hole = tube([
    [0, y + 3, canal, 0.78],
    [0, y - 3, canal, 0.78],
  ]);
  // The hole is cut after all parts are merged, or arch and joints could narrow the canal. Tilting
  // comes last, because every part above is laid out upright around the same centre.
  const shape = turn(
    cut(isAxis ? merge(0.4, solid, dens) : solid, 0.2, hole),
    [0, y, z],
    [lean, 0, 0],
  );
  return { region, index, y, z, width, depth, height, canal, shape };
}

const vertebrae: Vertebra[] = REGIONS.flatMap((region) =>
  Array.from({ length: region.count }, (_, index) => createVertebra(region, index)),
);
export const thoracic = vertebrae.filter(({ region }) => region.letter === 'T');

const SPECIAL: Record<string, string> = { C1: 'Atlas', C2: 'Axis' };

/** The last disc lies on the sacrum. */
const belowDiscs = [...vertebrae.slice(2), { y: 100.3, width: 2.5, depth: 1.7, height: 1.6 }];
/**
 * The list below starts at the third vertebra, so index + 1 is the vertebra directly above each
 * disc. The first pair has no disc between them, and 24 vertebrae give 23 discs, counting the one
 * on the sacrum.
 */
const discs = belowDiscs.map(({ y, width, depth, height }, index) => {
  const above = vertebrae[index + 1];
  // From the underside of the upper body to the top of the lower one. For the last disc that is
  // 102.29 to 101.1.
  const [top, bottom] = [above.y - above.height / 2, y + height / 2];
  const middle = (top + bottom) / 2;
  const { z, lean } = spineAt(middle);
  const disc = drum(
    [0, middle, z],
    // It fills the gap, also where the vertebrae lean towards each other.
    [(width + above.width) / 2, 0.62 * (top - bottom), (depth + above.depth) / 2],
    0.25,
  );
  return turn(disc, [0, middle, z], [lean, 0, 0]);
});

const sacrum = cut(
  merge(
    0.8,
    plate({
      origin: [0, 96.6, 6],
      right: [1, 0, 0],
      up: [0, 1, -0.42],
      outline: [
        [-5.5, 3.6],
        [-2.4, 4.4],
        [2.4, 4.4],
        [5.5, 3.6],
        [5.1, 0.6],
        [2.9, -3.6],
        [1.3, -6.6],
        [-1.3, -6.6],
        [-2.9, -3.6],
        [-5.1, 0.6],
      ],
      thickness: 0.95,
      // Thickest in the middle and thinner outwards: 1.1 at the centre, but about 0.23 at 5 to the
      // side.
      bulge: (right, up) => 1.1 - 0.07 * up * up - 0.035 * right * right,
    }),
    turn(drum([0, 100.3, 4.2], [2.5, 0.9, 1.7], 0.3), [0, 100.3, 4.2], [-28, 0, 0]),
    both(ellipsoid([3.7, 98.7, 5.6], [1.9, 2.1, 1.5])),
    strap(
      [
        [0, 99.6, 6.9, 0.5, 0.35],
        [0, 96, 8.6, 0.45, 0.3],
        [0, 92.2, 8.4, 0.3, 0.25],
      ],
      [1, 0, 0],
    ),
  ),
  0.3,
  ...[98.6, 96.6, 94.7, 93].map((y, index) =>
    both(
      tube([
        [2.5 - 0.3 * index, y - 1, 0, 0.36],
        [2.5 - 0.3 * index, y + 0.8, 14, 0.34],
      ]),
    ),
  ),
);

/**
 * Must stay below the hole's radius of 0.78 in createVertebra; the neck's 0.56 leaves 0.22 around
 * the cord.
 */
const CORD_RADIUS: Record<string, number> = { C: 0.56, T: 0.46, L: 0.34 };

/** How deep the canal of the spine lies at a height. */
export function canalAt(height: number): number {
  const below = vertebrae.findIndex(({ y }) => y < height);
  // Catches both ends: 0 means above the first vertebra and gives its canal, while -1 means none
  // is lower, and at(-1) gives the last one's.
  if (below < 1) return vertebrae.at(below)!.canal;
  const [upper, lower] = [vertebrae[below - 1], vertebrae[below]];
  const share = (upper.y - height) / (upper.y - lower.y);
  return upper.canal + share * (lower.canal - upper.canal);
}

/** The cord runs in the canals of the spine. From its end in the loins, a bundle of nerves runs on. */
const cord: Knot[] = [
  [0, 164.6, 3.9, 0.55],
  ...vertebrae
    .slice(1)
    .map(({ y, canal, region }): Knot => [0, y, canal, CORD_RADIUS[region.letter]]),
  [0, 99, 6.6, 0.24],
  [0, 95.4, 7.9, 0.12],
];

export const spine: Structure[] = [
  ...describe(
    { group: 'Skeleton/Spine', material: 'Bone', cell: 0.24 },
    vertebrae.map(({ region, index, shape }) => {
      // The index starts anew in each region, so letter and number together tell the vertebrae
      // apart: C1 and C2 get their own names, T1 does not.
      const special = SPECIAL[`${region.letter}${index + 1}`];
      const name = special ?? `${ORDINALS[index]} ${region.name} vertebra`;
      return {
        key: name.replaceAll(' ', '_'),
        name,
        latin: special ?? `Vertebra ${region.latin} ${ROMAN[index]}`,
        fma: region.fma[index],
        shape,
      };
    }),
  ),
  ...describe({ group: 'Skeleton/Spine', material: 'Bone', cell: 0.3 }, [
    {
      key: 'Sacrum',
      name: 'Sacrum',
      latin: 'Os sacrum',
      fma: 16202,
      shape: sacrum,
    },
    {
      key: 'Coccyx',
      name: 'Coccyx',
      latin: 'Os coccygis',
      fma: 20229,
      shape: tube(
        [
          [0, 90.2, 8.4, 0.85],
          [0, 88.6, 7.9, 0.62],
          [0, 87.2, 7.1, 0.42],
        ],
        0.2,
      ),
    },
    {
      key: 'Intervertebral_Discs',
      name: 'Intervertebral discs',
      latin: 'Disci intervertebrales',
      fma: 10446,
      material: 'Cartilage',
      shape: merge(0, ...discs),
    },
  ]),
  ...describe({ group: 'Nervous system/Nerves', material: 'Nerve', cell: 0.22 }, [
    {
      key: 'Spinal_Cord',
      name: 'Spinal cord',
      latin: 'Medulla spinalis',
      fma: 7647,
      shape: hose(cord, 2),
    },
  ]),
];
