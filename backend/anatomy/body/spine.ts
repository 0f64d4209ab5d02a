import {
  both,
  cut,
  drum,
  ellipsoid,
  hose,
  merge,
  smooth,
  tube,
  type Knot,
  type Shape,
} from '../shapes';
import { describe, type Structure } from '../structure';

interface Region {
  letter: string;
  name: string;
  count: number;
  /** Height of the first and of the last. */
  from: number;
  to: number;
  /** Half width of the body, first and last. */
  width: [number, number];
  /** How far the thorns behind and beside reach, and how much the one behind drops. */
  thorn: number;
  drop: number;
  side: number;
  fma: number[];
}

const REGIONS: Region[] = [
  {
    letter: 'C',
    name: 'cervical',
    count: 7,
    from: 160.2,
    to: 149.2,
    width: [1.05, 1.25],
    thorn: 2.1,
    drop: 0.7,
    side: 1.5,
    fma: [12519, 12520, 12521, 12522, 12523, 12524, 12525],
  },
  {
    letter: 'T',
    name: 'thoracic',
    count: 12,
    from: 146.9,
    to: 117.6,
    width: [1.35, 2.0],
    thorn: 3.1,
    drop: 2.3,
    side: 2,
    fma: [9165, 9187, 9209, 9248, 9922, 9945, 9968, 9991, 10014, 10037, 10059, 10081],
  },
  {
    letter: 'L',
    name: 'lumbar',
    count: 5,
    from: 114.4,
    to: 100.9,
    width: [2.15, 2.5],
    thorn: 3,
    drop: 0.6,
    side: 2.4,
    fma: [13072, 13073, 13074, 13075, 13076],
  },
];

/** The column's curve, seen from the side: height and depth. */
const CURVE = smooth(
  [
    [0, 162, 1.6, 1],
    [0, 155, 1, 1],
    [0, 148, 2.6, 1],
    [0, 134, 5.4, 1],
    [0, 120, 4.6, 1],
    [0, 108, 2.3, 1],
    [0, 100, 3.2, 1],
    [0, 94, 6, 1],
    [0, 88, 6.8, 1],
  ],
  12,
);

/** Where the bodies of the spine lie at a height. */
export function spineDepth(height: number): number {
  const index = Math.max(
    CURVE.findIndex(([, y]) => y <= height),
    1,
  );
  const [[, y1, z1], [, y2, z2]] = [CURVE[index - 1], CURVE[index]];
  return z1 + ((height - y1) / (y2 - y1)) * (z2 - z1);
}

function createVertebra(region: Region, index: number): { shape: Shape; y: number; width: number } {
  const share = index / (region.count - 1);
  const y = region.from + share * (region.to - region.from);
  const width = region.width[0] + share * (region.width[1] - region.width[0]);
  const z = spineDepth(y);
  const height = Math.abs(region.to - region.from) / (region.count - 1);
  const back = z + 0.75 * width;
  const isAtlas = region.letter === 'C' && index === 0;
  const { thorn, drop, side } = region;
  const body = drum([0, y, z], [width, 0.38 * height, 0.8 * width], 0.25);
  const parts = [
    both(
      tube([
        [0.55 * width, y + 0.1, back, 0.42],
        [0.8 * width, y, back + 0.9, 0.45],
        [0, y - 0.2, back + 2, 0.5],
      ]),
    ),
    both(
      tube([
        [0.7 * width, y + 0.1, back + 0.4, 0.5],
        [width + side, y + (region.letter === 'T' ? 0.5 : 0.1), back + 0.9, 0.42],
      ]),
    ),
    tube([
      [0, y - 0.2, back + 1.9, 0.5],
      [0, y - drop, back + 1.6 + thorn, 0.36],
    ]),
    both(ellipsoid([0.8 * width, y + 0.35 * height, back + 1], [0.45, 0.5, 0.45])),
  ];
  const solid = isAtlas
    ? merge(
        0.5,
        both(ellipsoid([1.7, y, z + 0.7], [0.8, 0.7, 1.1])),
        tube([
          [-1.5, y, z - 0.7, 0.4],
          [0, y, z - 1.2, 0.45],
          [1.5, y, z - 0.7, 0.4],
        ]),
        ...parts.slice(0, 2),
      )
    : merge(0.5, body, ...parts);
  const canal = tube([
    [0, y + 3, back + 0.65, 0.78],
    [0, y - 3, back + 0.65, 0.78],
  ]);
  return { shape: cut(solid, 0.2, canal), y, width };
}

const vertebrae = REGIONS.flatMap((region) =>
  Array.from({ length: region.count }, (_, index) => ({
    region,
    index,
    ...createVertebra(region, index),
  })),
);

const SPECIAL: Record<string, [name: string, latin: string]> = {
  C1: ['Atlas', 'Atlas'],
  C2: ['Axis', 'Axis'],
};
const ORDINALS = [
  'First',
  'Second',
  'Third',
  'Fourth',
  'Fifth',
  'Sixth',
  'Seventh',
  'Eighth',
  'Ninth',
  'Tenth',
  'Eleventh',
  'Twelfth',
];
const ROMAN = ['I', 'II', 'III', 'IV', 'V', 'VI', 'VII', 'VIII', 'IX', 'X', 'XI', 'XII'];
const LATIN: Record<string, string> = { C: 'cervicalis', T: 'thoracica', L: 'lumbalis' };

const discs = vertebrae.slice(2).map(({ y, width }, index) => {
  const above = vertebrae[index + 1];
  const middle = (y + above.y) / 2;
  const radius = (width + above.width) / 2 - 0.05;
  return drum([0, middle, spineDepth(middle)], [radius, 0.16 * (above.y - y), 0.8 * radius], 0.1);
});

const sacrum = cut(
  merge(
    0.9,
    ellipsoid([0, 97.2, 4.4], [2.6, 1.9, 1.9]),
    ellipsoid([0, 94.2, 5.9], [2.2, 2, 1.5]),
    ellipsoid([0, 91.2, 6.9], [1.6, 1.9, 1]),
    both(ellipsoid([3.6, 96.4, 5], [1.9, 2.1, 1.6])),
    both(ellipsoid([2.4, 93.4, 6.3], [1.6, 2, 1])),
    tube([
      [0, 97, 6.6, 0.6],
      [0, 91.5, 8.1, 0.4],
    ]),
  ),
  0.3,
  ...[96.3, 94.4, 92.6].map((y, index) =>
    both(
      tube([
        [1.9 - 0.25 * index, y, 0, 0.36],
        [1.9 - 0.25 * index, y, 12, 0.36],
      ]),
    ),
  ),
);

const cord: Knot[] = [160, 152, 144, 136, 128, 120, 113].map((y, index) => {
  const vertebra = vertebrae.reduce((a, b) => (Math.abs(a.y - y) < Math.abs(b.y - y) ? a : b));
  return [0, y, spineDepth(y) + 0.75 * vertebra.width + 0.65, index === 6 ? 0.2 : 0.5];
});

export const spine: Structure[] = [
  ...describe(
    { group: 'Skeleton/Spine', material: 'Bone' },
    vertebrae.map(({ region, index, shape }) => {
      const code = `${region.letter}${index + 1}`;
      const [name, latin] = SPECIAL[code] ?? [
        `${ORDINALS[index]} ${region.name} vertebra`,
        `Vertebra ${LATIN[region.letter]} ${ROMAN[index]}`,
      ];
      return {
        key: name.replaceAll(' ', '_'),
        name,
        latin,
        fma: region.fma[index],
        shape,
        cell: 0.44,
      };
    }),
  ),
  ...describe({ group: 'Skeleton/Spine', material: 'Bone' }, [
    { key: 'Sacrum', name: 'Sacrum', latin: 'Os sacrum', fma: 16202, shape: sacrum, cell: 0.48 },
    {
      key: 'Coccyx',
      name: 'Coccyx',
      latin: 'Os coccygis',
      fma: 20229,
      shape: tube(
        [
          [0, 89.3, 7.2, 0.8],
          [0, 87.6, 6.9, 0.6],
          [0, 86, 6, 0.4],
        ],
        0.2,
      ),
      cell: 0.38,
    },
    {
      key: 'Intervertebral_Discs',
      name: 'Intervertebral discs',
      latin: 'Disci intervertebrales',
      fma: 10446,
      material: 'Cartilage',
      shape: merge(0, ...discs),
      cell: 0.5,
    },
  ]),
  ...describe({ group: 'Nervous system', material: 'Nerve' }, [
    {
      key: 'Spinal_Cord',
      name: 'Spinal cord',
      latin: 'Medulla spinalis',
      fma: 7647,
      shape: hose(cord),
      cell: 0.5,
    },
  ]),
];
