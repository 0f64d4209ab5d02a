/*
 * Builds the bones of the arm, hand, hip, leg and foot from merged and cut solids and gathers them
 * in `limbs`. Large bones are written directly in body coordinates, with x outwards, y up and z
 * towards the back. Points of the hand and foot are written in a local frame and converted by
 * `hand` and `foot`; from them `smallBone` shapes single bones, and `chainBones` lines up the
 * phalanges of a finger or toe. The tables are read in order, so a row's position decides its
 * ordinal and Roman numeral. All of it runs once, while the module loads.
 */
import {
  ball,
  cut,
  ellipsoid,
  merge,
  tube,
  turn,
  type Knot,
  type Shape,
  type Vec,
} from '../shapes';
import { describe, type Structure } from '../structure';

/** A long bone of the hand or foot: thick at its ends, thin between them. */
function smallBone(from: Vec, to: Vec, radius: number, waist = 0.62): Shape {
  // A share of 0 is `from` and 1 is `to`; the scale multiplies the radius.
  const at = (share: number, scale: number): Knot => [
    from[0] + share * (to[0] - from[0]),
    from[1] + share * (to[1] - from[1]),
    from[2] + share * (to[2] - from[2]),
    radius * scale,
  ];
  // The ends are drawn in to 6% and 93% of the way, and the narrowest place lies at 62%, nearer to
  // `to`. So direction matters: `from` has to be the base. A radius of 0.62 with the usual waist
  // gives 0.62, 0.42, 0.38 and 0.56 along the bone.
  return tube([at(0.06, 1), at(0.28, waist + 0.06), at(0.62, waist), at(0.93, 0.9)], 0.15);
}

// Shoulder and arm

const clavicle = tube(
  [
    [1.9, 143.6, -6.6, 1.05],
    [5.5, 144.6, -6.6, 0.72],
    [10.5, 145.4, -3.4, 0.66],
    [14.6, 145.6, 0.2, 0.85],
  ],
  0.4,
);

/**
 * The inner turn tilts only the cutting ellipsoid, which takes off a slanting side. The outer one
 * then swings the finished blade round its own centre. That pivot repeats the ellipsoid's centre,
 * so a blade that is moved needs both changed, or the turn will also shift it.
 */
const blade = turn(
  cut(
    ellipsoid([10.6, 135.4, 8.2], [4.9, 8, 0.95]),
    0.6,
    // The blade is a triangle that stands on its tip.
    turn(ellipsoid([18, 128, 8.2], [6.4, 12, 6]), [18, 128, 8.2], [0, 0, -28]),
  ),
  [10.6, 135.4, 8.2],
  [-8, 30, 0],
);
/**
 * The last part is the shoulder's socket. It is hollowed before the merge, so the cut spares the
 * blade and the two ridges. The hollow of 2.5 surrounds the humerus's head of 2.25, and its centre
 * is 0.2 further back, which leaves as little as 0.05 of room.
 */
const scapula = merge(
  0.8,
  blade,
  tube(
    [
      [7.4, 139.4, 9.6, 0.55],
      [11.6, 142, 7.8, 0.7],
      [15.4, 145, 4.4, 0.85],
      [16.6, 145.6, 1.6, 0.95],
    ],
    0.3,
  ),
  tube(
    [
      [13.4, 141.6, 4.2, 1],
      [13.6, 143.8, 0.4, 0.75],
      [13.6, 142.6, -1.6, 0.6],
    ],
    0.3,
  ),
  cut(ball([14.3, 140.4, 3.6], 1.9), 0.2, ball([17.1, 141, 2.4], 2.5)),
);

/**
 * The second tube lies across the shaft and forms the elbow's hinge. The ulna's notch is placed
 * round its middle knot, so the two have to be moved together.
 */
const humerus = merge(
  0.9,
  ball([17.1, 141, 2.2], 2.25),
  ellipsoid([18.9, 140.4, 1.6], [1.35, 1.7, 1.5]),
  tube(
    [
      [18.2, 138.4, 1.7, 1.75],
      [19, 132, 1.6, 1.18],
      [20, 122, 1.7, 1.02],
      [20.9, 115, 1.9, 1.15],
      [21.3, 112.6, 1.8, 1.2],
    ],
    0.6,
  ),
  tube(
    [
      [19.2, 111.6, 1.9, 0.85],
      [21, 111, 1.5, 1.05],
      [23.6, 111.2, 1.4, 0.95],
    ],
    0.3,
  ),
);
/**
 * The ball cut from the upper end leaves a hook open to the front. Its radius of 1.25 is a little
 * more than the hinge's 1.05 at that place.
 */
const ulna = merge(
  0.6,
  cut(ellipsoid([20.5, 110.8, 3], [1.2, 2.1, 1.5]), 0.3, ball([20.6, 111.2, 1.5], 1.25)),
  tube(
    [
      [20.7, 109, 2.6, 1.15],
      [21.6, 104, 2.2, 0.82],
      [22.9, 95, 1.6, 0.66],
      [24, 88, 1.2, 0.62],
      [24.1, 86.9, 1.1, 0.78],
    ],
    0.4,
  ),
);
/**
 * It thickens towards the wrist, from 0.78 to 1.35, while the ulna gets thinner. At their lower
 * ends the centres are about 2.6 apart and the radii add up to 2.13, so the two bones stay
 * separate.
 */
const radius = merge(
  0.5,
  ellipsoid([23.3, 109.1, 1.5], [1.15, 0.75, 1.15]),
  tube(
    [
      [23.2, 107.6, 1.5, 0.78],
      [23.6, 104.4, 1.2, 0.95],
      [25.4, 97, 0.6, 0.78],
      [26.6, 90, 0.6, 0.95],
      [26.7, 87.3, 0.8, 1.35],
    ],
    0.4,
  ),
);

// Hand: measured from the wrist, along the fingers and across the palm. The palm looks forwards.

const ALONG: Vec = [0.2, -0.975, -0.09];
/**
 * Positive values lead towards the thumb, negative ones towards the little finger. This direction
 * and `ALONG` are almost exactly of length 1 and at right angles, so distances in the hand keep
 * their size in the body.
 */
const ACROSS: Vec = [0.975, 0.2, -0.02];
/**
 * `forward` is subtracted because the front has the smaller z. For example, `hand(2.5, 2.6, 0.6)`
 * gives about [28.56, 83.87, 0.12].
 */
const hand = (across: number, along: number, forward = 0): Vec => [
  25.6 + across * ACROSS[0] + along * ALONG[0],
  85.9 + across * ACROSS[1] + along * ALONG[1],
  1 + across * ACROSS[2] + along * ALONG[2] - forward,
];

/**
 * `size` is the extent across the body; `handBones` derives the other two from it, as 0.82 and
 * 0.85 of it.
 */
const CARPALS: [
  key: string,
  latin: string,
  across: number,
  along: number,
  size: number,
  fma: number,
][] = [
  ['Scaphoid', 'Os scaphoideum', 1.35, 0.75, 0.82, 23709],
  ['Lunate', 'Os lunatum', 0.1, 0.6, 0.76, 23712],
  ['Triquetral', 'Os triquetrum', -1.1, 0.8, 0.66, 23715],
  ['Pisiform', 'Os pisiforme', -1.35, 1.1, 0.46, 23718],
  ['Trapezium', 'Os trapezium', 2.1, 1.95, 0.74, 23721],
  ['Trapezoid', 'Os trapezoideum', 1.15, 2.1, 0.6, 23724],
  ['Capitate', 'Os capitatum', 0.2, 1.95, 0.82, 23727],
  ['Hamate', 'Os hamatum', -0.95, 2.1, 0.76, 23730],
];

/**
 * Points are pairs of across and along. The thumb is missing because it needs its own forward
 * offsets and has only two phalanges, so `handBones` builds it apart. That is why a finger's
 * ordinal is found at its index plus one.
 */
const FINGERS = [
  {
    name: 'index finger',
    latin: 'indicis',
    base: [1.25, 2.9],
    knuckle: [2, 8.8],
    tip: [3, 17.2],
    bones: [4.1, 2.4, 1.7],
  },
  {
    name: 'middle finger',
    latin: 'digiti medii',
    base: [0.3, 2.9],
    knuckle: [0.5, 9],
    tip: [0.7, 18.2],
    bones: [4.5, 2.8, 1.8],
  },
  {
    name: 'ring finger',
    latin: 'digiti anularis',
    base: [-0.6, 2.9],
    knuckle: [-1, 8.5],
    tip: [-1.7, 17.1],
    bones: [4.1, 2.6, 1.8],
  },
  {
    name: 'little finger',
    latin: 'digiti minimi',
    base: [-1.4, 2.8],
    knuckle: [-2.4, 7.8],
    tip: [-3.9, 14.4],
    bones: [3.2, 1.9, 1.6],
  },
] as const;

/**
 * In lower case for the names; keys get their capitals from `capitalize`.
 */
const ORDINALS = ['first', 'second', 'third', 'fourth', 'fifth'];
const ROMAN = ['I', 'II', 'III', 'IV', 'V'];
/**
 * A `kinds` number picks from this list and from the Latin one below, so both need the same order.
 */
const PHALANXES = ['proximal', 'middle', 'distal'];
const PHALANX_LATIN = ['proximalis', 'media', 'distalis'];

/**
 * Taken from the parameters of `describe`, so the lists here are checked against whatever it
 * accepts.
 */
type Entry = Parameters<typeof describe>[1][number];

/**
 * Lays the bones end to end on the straight line from start to end. `names.kinds` needs one number
 * for each length: the thumb passes [0, 2] for its two bones, as it has no middle phalanx, and a
 * missing number would put 'undefined' into the name and key.
 */
function chainBones(
  names: { of: string; latin: string; kinds: number[] },
  start: Vec,
  end: Vec,
  lengths: readonly number[],
  radius: number,
): Entry[] {
  // Lengths are scaled to fit the line, so only their proportions count. The index finger's 4.1 of
  // 8.2 puts its first joint exactly halfway.
  const total = lengths.reduce((sum, length) => sum + length, 0);
  // `way` is in the unit of the lengths: 0 gives the start and `total` the end.
  const at = (way: number): Vec =>
    start.map((value, axis) => value + (way / total) * (end[axis] - value)) as unknown as Vec;
  let way = 0;
  return lengths.map((length, index) => {
    const kind = names.kinds[index];
    // Each end is drawn in by 0.06, which leaves 0.12 between neighbours for the joint: the
    // thumb's second bone runs from 3.16 to 5.34. Each bone is also 13% of the first radius
    // thinner than the one before, so a finger's 0.56 falls to about 0.41 at the third.
    const shape = smallBone(
      at(way + 0.06),
      at(way + length - 0.06),
      radius * (1 - 0.13 * index),
      0.6,
    );
    // Moves on only after the shape is made, since both of its ends are counted from the old
    // value.
    way += length;
    const name = `${PHALANXES[kind]} phalanx of ${names.of}`;
    return {
      key: capitalize(name),
      name,
      latin: `Phalanx ${PHALANX_LATIN[kind]} ${names.latin}`,
      shape,
      cell: 0.27,
    };
  });
}

function capitalize(name: string): string {
  // `gap` is empty at the start of the text and a space before later words, so only later words
  // get an underscore: 'distal phalanx of thumb' becomes 'Distal_Phalanx_Of_Thumb'.
  return name.replace(/(^| )(\w)/g, (_, gap, letter) => (gap ? '_' : '') + letter.toUpperCase());
}

/**
 * The pisiform is recognised by its key and set 0.8 forwards, because it would otherwise sink into
 * the triquetral, which has nearly the same place. A renamed key would lose that offset. The
 * finger chains start 0.1 beyond the knuckle, clear of the metacarpal's head.
 */
const handBones: Entry[] = [
  ...CARPALS.map(([key, latin, across, along, size, fma]) => ({
    key,
    name: key.toLowerCase(),
    latin,
    fma,
    shape: ellipsoid(hand(across, along, key === 'Pisiform' ? 0.8 : 0), [
      size,
      0.82 * size,
      0.85 * size,
    ]),
    cell: 0.3,
  })),
  {
    key: 'First_Metacarpal',
    name: 'first metacarpal',
    latin: 'Os metacarpi I',
    shape: smallBone(hand(2.5, 2.6, 0.6), hand(4.5, 6.1, 1.6), 0.66),
    cell: 0.3,
  },
  ...chainBones(
    { of: 'thumb', latin: 'pollicis', kinds: [0, 2] },
    hand(4.6, 6.2, 1.6),
    hand(6.3, 11.2, 2),
    [3.1, 2.3],
    0.62,
  ),
  ...FINGERS.flatMap(({ name, latin, base, knuckle, tip, bones }, index) => [
    {
      key: `${capitalize(ORDINALS[index + 1])}_Metacarpal`,
      name: `${ORDINALS[index + 1]} metacarpal`,
      latin: `Os metacarpi ${ROMAN[index + 1]}`,
      shape: smallBone(hand(base[0], base[1]), hand(knuckle[0], knuckle[1]), 0.62),
      cell: 0.3,
    },
    ...chainBones(
      { of: name, latin, kinds: [0, 1, 2] },
      hand(knuckle[0], knuckle[1] + 0.1, 0.1),
      hand(tip[0], tip[1], 0.9),
      bones,
      0.56,
    ),
  ]),
];

// Pelvis and leg

const hipBone = cut(
  merge(
    1,
    // The wing, open to the front.
    turn(ellipsoid([8.4, 98.6, 2], [1.25, 7.4, 7]), [8.4, 98.6, 2], [0, -38, -20]),
    tube(
      [
        [11.6, 103.6, -4.4, 0.8],
        [13, 105.6, 0, 0.85],
        [10.6, 106.2, 4.6, 0.85],
        [5.4, 102.6, 7.6, 0.9],
      ],
      0.6,
    ),
    ball([9.2, 91.9, 0.8], 3.1),
    tube(
      [
        [7.4, 91.4, -1.6, 1.2],
        [3.6, 90.4, -4.8, 0.95],
        [1.2, 89, -5.6, 1.15],
      ],
      0.5,
    ),
    tube(
      [
        [1.2, 88.6, -5.4, 0.95],
        [3, 85.4, -3, 0.8],
        [5.6, 82.4, 0.8, 1.1],
      ],
      0.5,
    ),
    tube(
      [
        [8.6, 89.6, 2.6, 1.6],
        [7.4, 85.6, 3.4, 1.45],
        [5.9, 82.4, 1.6, 1.6],
      ],
      0.5,
    ),
    tube(
      [
        [8.4, 94, 3.4, 1.7],
        [4.9, 97, 6, 1.7],
      ],
      0.5,
    ),
  ),
  0.3,
  ball([11, 91.6, 0.5], 2.65),
);

/**
 * Knots run from the hip down. Their x falls from 14.1 to 10.1, so the shaft slants inwards to the
 * knee, and it is thinnest, at 1.12, around y 66.
 */
const femurShaft = merge(
  1.1,
  ball([10.6, 91.6, 0.5], 2.4),
  tube([
    [11.2, 91, 0.6, 1.6],
    [14, 88.6, 1.2, 1.7],
  ]),
  ellipsoid([15.3, 89.6, 1.9], [1.5, 2.4, 1.8]),
  tube(
    [
      [14.1, 86.4, 1.3, 1.8],
      [13.4, 78, 0.6, 1.2],
      [12, 66, 0.4, 1.12],
      [10.6, 55, 0.9, 1.4],
      [10.1, 51.6, 1, 2.1],
    ],
    0.8,
  ),
);
/**
 * The notch is cut from the two rounded ends before they meet the shaft, so the shaft's thick
 * lower end stays whole.
 */
const femur = merge(
  1,
  femurShaft,
  cut(
    merge(
      0.8,
      ellipsoid([8, 49.4, 1.5], [1.95, 2.1, 2.9]),
      ellipsoid([12.2, 49.4, 1.5], [1.95, 2.1, 2.9]),
    ),
    0.5,
    ellipsoid([10.1, 47.6, 3.6], [0.9, 2, 2.4]),
  ),
);

/**
 * The top lies at y 47.1 and the femur's rounded ends stop at 47.3. The knee therefore has only
 * 0.2 of room, and a change to either height has to respect it.
 */
const tibia = merge(
  0.9,
  ellipsoid([9.9, 45.6, 1.2], [3.9, 1.5, 2.8]),
  tube(
    [
      [9.8, 44, 0.9, 2.5],
      [9.6, 40, 0.2, 1.75],
      [9.3, 30, 0, 1.35],
      [9, 18, 0.4, 1.12],
      [9, 10.4, 0.9, 1.5],
      [9, 8.4, 1, 1.85],
    ],
    0.7,
  ),
  tube([
    [7.5, 8.6, 0.9, 0.9],
    [7.2, 6.8, 0.9, 0.62],
  ]),
  ellipsoid([9.7, 42, -1.2], [0.9, 1.3, 0.8]),
);
/**
 * It starts below the tibia's top and ends at y 4.9, lower than the tibia's inner knob at about
 * 6.2.
 */
const fibula = tube(
  [
    [13.2, 43.6, 2.8, 1.1],
    [12.9, 40.6, 2.7, 0.68],
    [12.3, 25, 2.3, 0.62],
    [11.5, 11, 1.9, 0.72],
    [11.3, 7, 1.7, 1],
    [11.2, 5.6, 1.6, 0.7],
  ],
  0.4,
);

// Foot: measured forwards from the ankle and outwards from its middle line, which points a little outwards.

const foot = ([outwards, y, forward]: Vec): Vec => [
  9.2 + outwards * 0.985 + forward * 0.14,
  y,
  1.2 + outwards * 0.1 - forward * 0.985,
];
/**
 * Takes a centre in body coordinates, so callers have to apply `foot` themselves, unlike with the
 * helper of the same name in leg.ts. A bare foot point would land near the body's middle line.
 */
const at = (center: Vec, size: Vec) => ellipsoid(center, size);

/**
 * The talus shows the conversion: `foot([0, 6, 0.4])` gives about [9.26, 6, 0.81].
 */
const TARSALS: [key: string, latin: string, shape: Shape, fma: number][] = [
  [
    'Talus',
    'Talus',
    merge(0.6, at(foot([0, 6, 0.4]), [1.75, 1.3, 2]), at(foot([-0.5, 5.2, 2.9]), [1.2, 1.1, 1.2])),
    9708,
  ],
  [
    'Calcaneus',
    'Calcaneus',
    merge(0.8, at(foot([0.3, 3, -2.9]), [1.5, 2, 2]), at(foot([0.5, 3.2, 0.2]), [1.4, 1.3, 2.6])),
    24496,
  ],
  ['Navicular', 'Os naviculare', at(foot([-0.8, 4.7, 4.6]), [1.55, 1.2, 0.75]), 24499],
  ['Cuboid', 'Os cuboideum', at(foot([1.6, 2.9, 4.4]), [1.15, 1.05, 1.6]), 24527],
  ['Medial_Cuneiform', 'Os cuneiforme mediale', at(foot([-1.8, 4, 6.2]), [0.72, 1.2, 1.1]), 24518],
  [
    'Intermediate_Cuneiform',
    'Os cuneiforme intermedium',
    at(foot([-0.6, 4.4, 6.1]), [0.58, 0.95, 0.85]),
    24519,
  ],
  [
    'Lateral_Cuneiform',
    'Os cuneiforme laterale',
    at(foot([0.5, 4, 6.1]), [0.62, 0.95, 1.05]),
    24520,
  ],
];

/**
 * Points are outwards, up and forwards in the foot's frame. `bones` has two lengths for the great
 * toe and three for the others, which has to agree with the kinds chosen in `footBones`.
 */
const TOES = [
  {
    name: 'great toe',
    latin: 'hallucis',
    base: [-1.9, 3.8, 7.4],
    ball: [-2.2, 1.9, 13],
    end: [-1.7, 1.4, 18.3],
    bones: [3, 2.3],
  },
  {
    name: 'second toe',
    latin: 'digiti secundi',
    base: [-0.6, 4.2, 7.1],
    ball: [-0.4, 1.9, 13.4],
    end: [-0.1, 1, 18],
    bones: [2.5, 1.2, 0.9],
  },
  {
    name: 'third toe',
    latin: 'digiti tertii',
    base: [0.5, 3.9, 7.2],
    ball: [1, 1.8, 12.9],
    end: [1.3, 0.95, 17],
    bones: [2.3, 1, 0.85],
  },
  {
    name: 'fourth toe',
    latin: 'digiti quarti',
    base: [1.5, 3.3, 6.3],
    ball: [2.3, 1.7, 12],
    end: [2.6, 0.9, 15.7],
    bones: [2.1, 0.9, 0.8],
  },
  {
    name: 'little toe',
    latin: 'digiti minimi',
    base: [2.4, 2.6, 5.7],
    ball: [3.6, 1.5, 10.7],
    end: [3.8, 0.85, 14],
    bones: [1.9, 0.75, 0.75],
  },
] as const;

/**
 * `ball` is renamed to `head` here so that it does not hide the imported function. Index 0, the
 * great toe, gets thicker bones and no middle phalanx. Each toe starts 0.15 in front of its
 * metatarsal's head to keep the joint open.
 */
const footBones: Entry[] = [
  ...TARSALS.map(([key, latin, shape, fma]) => ({
    key,
    name: key.replace('_', ' ').toLowerCase(),
    latin,
    fma,
    shape,
    cell: 0.36,
  })),
  ...TOES.flatMap(({ name, latin, base, ball: head, end, bones }, index) => [
    {
      key: `${capitalize(ORDINALS[index])}_Metatarsal`,
      name: `${ORDINALS[index]} metatarsal`,
      latin: `Os metatarsi ${ROMAN[index]}`,
      shape: smallBone(foot(base), foot(head), index ? 0.62 : 0.95),
      cell: 0.31,
    },
    ...chainBones(
      { of: name, latin, kinds: index ? [0, 1, 2] : [0, 2] },
      foot([head[0], head[1], head[2] + 0.15]),
      foot(end),
      bones,
      index ? 0.5 : 0.8,
    ),
  ]),
];

/**
 * Each bone brings its own cell, coarser the larger it is: 0.88 for the femur, but 0.27 for a
 * phalanx, whose details a large cell would lose.
 */
export const limbs: Structure[] = [
  ...describe({ group: 'Skeleton/Upper limbs', material: 'Bone', paired: true }, [
    {
      key: 'Clavicle',
      name: 'clavicle',
      latin: 'Clavicula',
      fma: 13321,
      shape: clavicle,
      cell: 0.56,
    },
    { key: 'Scapula', name: 'scapula', latin: 'Scapula', fma: 13394, shape: scapula, cell: 0.5 },
    { key: 'Humerus', name: 'humerus', latin: 'Humerus', fma: 13303, shape: humerus, cell: 0.73 },
    { key: 'Ulna', name: 'ulna', latin: 'Ulna', fma: 23466, shape: ulna, cell: 0.6 },
    { key: 'Radius', name: 'radius', latin: 'Radius', fma: 23463, shape: radius, cell: 0.6 },
  ]),
  ...describe({ group: 'Skeleton/Hands', material: 'Bone', paired: true }, handBones),
  ...describe({ group: 'Skeleton/Lower limbs', material: 'Bone', paired: true }, [
    {
      key: 'Hip_Bone',
      name: 'hip bone',
      latin: 'Os coxae',
      fma: 16585,
      shape: hipBone,
      cell: 0.62,
    },
    { key: 'Femur', name: 'femur', latin: 'Femur', fma: 9611, shape: femur, cell: 0.88 },
    {
      key: 'Patella',
      layout: 'plain',
      name: 'patella',
      latin: 'Patella',
      fma: 24485,
      shape: ellipsoid([10.1, 50.4, -2.5], [2, 2.2, 0.95]),
      cell: 0.62,
    },
    { key: 'Tibia', name: 'tibia', latin: 'Tibia', fma: 24476, shape: tibia, cell: 0.81 },
    { key: 'Fibula', name: 'fibula', latin: 'Fibula', fma: 24479, shape: fibula, cell: 0.63 },
  ]),
  ...describe({ group: 'Skeleton/Feet', material: 'Bone', paired: true }, footBones),
];
