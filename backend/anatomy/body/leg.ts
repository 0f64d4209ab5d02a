/*
 * Models the bones of one leg and foot, with the patellar ligament and the menisci, as solid
 * shapes and turns them into the structures of `leg`. Points are body coordinates: x grows
 * outwards from the middle, y up from the floor, and z towards the back, so the front has the
 * smaller z. Foot points are written in the foot's own frame and reach body coordinates through
 * `foot`; the toes' joints are worked out once in `toes`, from which the phalanges are then built.
 * Everything is evaluated while the module loads, so a constant has to stand above the first line
 * that uses it.
 */
import {
  ball,
  common,
  cut,
  ellipsoid,
  half,
  hose,
  merge,
  plate,
  smooth,
  strap,
  tube,
  type Knot,
  type Shape,
  type Vec,
} from '../shapes';
import { describe, type Structure } from '../structure';
import { ORDINALS, ROMAN, toKey } from './names';
import { chainBones, smallBone, type BoneEntry } from './small-bones';

/**
 * Each knot is x, y, z and a radius. The knots pass through `smooth` before they become a tube,
 * unlike in the plain `tube` calls, which take their few knots as written.
 */
const bone = (...knots: Knot[]) => tube(smooth(knots, 6));

/**
 * Centre shared by the hip's socket and the femur's ball, so both move together. The femur's ball
 * has radius 2.4 and the hollow 2.6, which leaves a gap of 0.2 all round. The neck of the femur
 * and the hip's other parts have fixed numbers and would not follow a change here.
 */
const FEMORAL_HEAD: Vec = [8.9, 93.2, 0.7];

/**
 * The hollow for the femur is cut last, out of the finished merge, so that no part added to the
 * hip can reach into the joint. The socket's ball of 3.35 less the hollow of 2.6 leaves a wall of
 * about 0.75.
 */
const hipBone = cut(
  merge(
    0.9,
    // The wing, open to the front and wide above.
    plate({
      origin: [9.6, 100, 1.4],
      right: [0.5, 0, -0.87],
      up: [0, 1, 0],
      outline: [
        [6.9, 3.2],
        [5.6, 5.2],
        [2.6, 6.9],
        [-1.6, 7.2],
        [-5.4, 5.4],
        [-8.4, 2.4],
        [-8.2, -1.2],
        [-6.4, -2.2],
        [-4.4, -5.4],
        [-1, -7.6],
        [3, -6.4],
        [4.6, -2.6],
        [5.6, 0],
      ],
      thickness: 0.42,
      // Bends the wing: the arch is highest at right 1.4 and falls to nothing 7.4 to either side,
      // and it grows with height above -2. At right 1.4 and up 3 it gives 0.4 * 5 * 1 - 0.3 = 1.7.
      // Low down or beyond the arch the product turns negative, and the floor of -0.8 stops it at
      // -1.1: at right 1.4 and up -7.6 it would otherwise reach -2.54.
      bulge: (right, up) => Math.max(0.4 * (up + 2) * (1 - ((right - 1.4) / 7.4) ** 2), -0.8) - 0.3,
    }),
    // Its thick edge.
    bone(
      [12.6, 103, -4.4, 0.75],
      [13.6, 105.3, -2.6, 0.72],
      [14, 107, 0.6, 0.82],
      [11.6, 107.1, 4.4, 0.75],
      [8.2, 105.2, 6.6, 0.72],
      [5.2, 102, 8.8, 0.85],
    ),
    ellipsoid([5.9, 99.4, 7.2], [1.4, 2.8, 1.8]),
    ellipsoid([11.2, 98.2, -3.6], [0.9, 1.5, 0.9]),
    // The socket opens outwards, forwards and down.
    common(
      0.4,
      ball(FEMORAL_HEAD, 3.35),
      half([FEMORAL_HEAD[0] + 0.7, FEMORAL_HEAD[1], FEMORAL_HEAD[2]], [0.8, -0.45, -0.35]),
    ),
    tube(
      [
        [7.6, 93, -1.8, 1.5],
        [4.4, 92.4, -5, 0.85],
        [1.5, 91.6, -6.2, 0.95],
      ],
      0.5,
    ),
    strap(
      [
        [1.2, 92, -6.2, 0.9, 0.7],
        [1.1, 89.6, -5.9, 0.9, 0.75],
        [2.6, 86.8, -4.1, 0.85, 0.5],
        [4.6, 84.4, -1.2, 0.9, 0.6],
        [6, 83.8, 1.2, 1, 0.8],
      ],
      [-0.3, 0, -1],
    ),
    bone([8.7, 91, 3, 2], [7.9, 87.6, 4, 1.5], [6.7, 84.7, 2.9, 1.75]),
    tube([
      [8, 91, 4.4, 0.8],
      [6.4, 90, 5.4, 0.3],
    ]),
  ),
  0.25,
  ball(FEMORAL_HEAD, 2.6),
);

/**
 * The notch at the back and the groove in front are cut from the knee end alone, before it joins
 * the shaft, so neither takes anything from the shaft itself. The groove lies at x 9.9, in line
 * with the patella and its ligament; moving one means moving the others.
 */
const femur = merge(
  0.9,
  ball(FEMORAL_HEAD, 2.4),
  tube([
    [9.6, 92.6, 0.8, 1.55],
    [13.4, 89.4, 1.7, 1.8],
  ]),
  ellipsoid([14.8, 91, 2.5], [1.35, 2.5, 1.9]),
  ellipsoid([12.3, 85.8, 3.1], [0.9, 1.2, 0.9]),
  bone(
    [14, 88.4, 1.9, 2],
    [13.7, 84, 1.5, 1.6],
    [13, 76, 0.6, 1.36],
    [11.8, 66, 0.2, 1.32],
    [10.6, 57.6, 0.8, 1.5],
    [10.1, 54.4, 1.1, 2],
  ),
  cut(
    merge(
      0.9,
      ellipsoid([7.8, 50.9, 2], [1.75, 2.3, 3]),
      ellipsoid([12, 51, 1.8], [1.8, 2.3, 3]),
      ellipsoid([9.9, 52.4, 0.2], [3.1, 2, 1.9]),
    ),
    0.5,
    ellipsoid([9.9, 48.8, 4], [1, 2.4, 2.8]),
    tube([
      [9.9, 55, -2.5, 0.8],
      [9.9, 49, -2.3, 0.8],
    ]),
  ),
);

/**
 * The two ellipsoids cut from the top sit at x 7.8 and 12, right under the femur's rounded ends,
 * and are slightly larger than those. They reach x 9.7 and 10.1 towards each other, so a narrow
 * ridge stays between them. They go down to y 48, while the femur ends at about 48.6, and the
 * menisci at 48.5 fill that space.
 */
const tibia = merge(
  0.8,
  cut(
    ellipsoid([9.9, 46.8, 1.6], [4, 2, 2.6]),
    0.3,
    ellipsoid([7.8, 50.5, 1.8], [1.9, 2.5, 3.2]),
    ellipsoid([12, 50.5, 1.8], [1.9, 2.5, 3.2]),
  ),
  bone(
    [9.8, 45, 1.3, 2.5],
    [9.6, 41, 0.6, 1.8],
    [9.4, 34, 0.2, 1.42],
    [9.2, 24, 0.4, 1.25],
    [9, 15, 1, 1.12],
    [9, 10.8, 1.4, 1.6],
  ),
  // The sharp edge in front.
  tube(
    [
      [9.9, 43.6, -1.1, 0.75],
      [9.3, 36, -1.1, 0.42],
      [8.9, 14, 0.3, 0.3],
    ],
    0.3,
  ),
  ellipsoid([9.1, 9.6, 1.5], [1.9, 0.9, 1.7]),
  tube([
    [7.6, 9.4, 1.5, 0.95],
    [7.2, 7.4, 1.5, 0.6],
  ]),
);
/**
 * Its lower end reaches y 5.9, deeper than the tibia's inner knob at 6.8, and the talus sits
 * between the two. Changing either x there opens the ankle or runs into the talus.
 */
const fibula = merge(
  0.4,
  ellipsoid([13.3, 45.2, 3.2], [1.1, 1.3, 1.2]),
  bone(
    [13.2, 44.4, 3.2, 0.85],
    [13, 40, 3.1, 0.6],
    [12.8, 28, 2.9, 0.62],
    [12.2, 16, 2.7, 0.58],
    [11.5, 9, 2.5, 0.8],
  ),
  ellipsoid([11.5, 7.6, 2.5], [0.7, 1.7, 1]),
);

/** A crescent between the knee's bones. */
const meniscus = (x: number) =>
  hose([
    [9.9, 48.5, 0.2, 0.3],
    [x + 0.5 * (x - 9.9), 48.5, -0.3, 0.42],
    [x + 0.75 * (x - 9.9), 48.5, 1.8, 0.5],
    [x + 0.5 * (x - 9.9), 48.5, 3.6, 0.45],
    [9.9, 48.5, 3, 0.3],
  ]);

// The foot is measured outwards from its middle line, up from the floor, and forwards from the ankle. It points a
// little outwards.

export const foot = ([outwards, y, forward]: Vec): Vec => [
  9.3 + outwards * 0.985 + forward * 0.14,
  y,
  1.8 + outwards * 0.1 - forward * 0.985,
];
/**
 * Only the centre is converted by `foot`. The size stays along the body's axes, as sideways, up
 * and front to back, so these ellipsoids are not turned with the foot; at its slant of about 8
 * degrees the difference is small.
 */
const at = (center: Vec, size: Vec) => ellipsoid(foot(center), size);

/**
 * The key also supplies the English name: `footBones` turns its underscore into a space and lowers
 * the case, so 'Medial_Cuneiform' becomes 'medial cuneiform'. Only the first underscore is
 * replaced, so a key should have no more than one.
 */
const TARSALS: [key: string, latin: string, shape: Shape, fma: number][] = [
  [
    'Talus',
    'Talus',
    merge(
      0.5,
      at([-0.1, 7, 0.2], [1.5, 1.2, 1.9]),
      at([-0.1, 6, -0.2], [1.7, 1, 2.2]),
      at([-0.7, 5.6, 2.9], [1.2, 1.15, 1.3]),
    ),
    9708,
  ],
  [
    'Calcaneus',
    'Calcaneus',
    merge(
      0.9,
      at([0.2, 3.2, -4], [1.55, 2.3, 1.7]),
      at([0.5, 3.7, -1.4], [1.3, 1.6, 2.6]),
      at([1, 3.6, 1.8], [1.25, 1.3, 1.8]),
      at([-1, 4.2, 0.2], [0.9, 0.5, 0.9]),
    ),
    24496,
  ],
  ['Navicular', 'Os naviculare', at([-0.9, 5, 4.6], [1.7, 1.3, 0.75]), 24499],
  ['Cuboid', 'Os cuboideum', at([1.7, 3, 4.7], [1.2, 1.1, 1.7]), 24527],
  ['Medial_Cuneiform', 'Os cuneiforme mediale', at([-1.9, 4.2, 6.5], [0.75, 1.35, 1.2]), 24518],
  [
    'Intermediate_Cuneiform',
    'Os cuneiforme intermedium',
    at([-0.7, 4.8, 6.3], [0.62, 1, 0.9]),
    24519,
  ],
  ['Lateral_Cuneiform', 'Os cuneiforme laterale', at([0.4, 4.4, 6.4], [0.66, 1, 1.1]), 24520],
];

/** Base and head of the metatarsal, end of the toe, and its phalanges' lengths. */
const TOES = [
  {
    name: 'great toe',
    latin: 'hallucis',
    base: [-2, 3.9, 7.8],
    head: [-2.5, 1.75, 14],
    end: [-1.9, 1.35, 20],
    bones: [3.4, 2.5],
  },
  {
    name: 'second toe',
    latin: 'digiti secundi',
    base: [-0.7, 4.5, 7.3],
    head: [-0.5, 1.9, 14.6],
    end: [-0.1, 0.85, 19.8],
    bones: [2.8, 1.4, 1],
  },
  {
    name: 'third toe',
    latin: 'digiti tertii',
    base: [0.4, 4.2, 7.6],
    head: [1, 1.8, 14.1],
    end: [1.4, 0.8, 18.7],
    bones: [2.5, 1.1, 1],
  },
  {
    name: 'fourth toe',
    latin: 'digiti quarti',
    base: [1.5, 3.5, 6.6],
    head: [2.4, 1.65, 13.1],
    end: [2.8, 0.75, 17.2],
    bones: [2.2, 1, 0.9],
  },
  {
    name: 'little toe',
    latin: 'digiti minimi',
    base: [2.6, 2.6, 5.9],
    head: [3.7, 1.45, 11.8],
    end: [4, 0.7, 15.4],
    bones: [2, 0.8, 0.8],
  },
] as const;

/** The toes rise a little in their middle. */
function toeJoints({ head, end, bones }: (typeof TOES)[number]): Vec[] {
  // The lengths count only in proportion to their sum, since the toe always spans exactly from
  // head to end. The great toe's sum is 3.4 + 2.5 = 5.9.
  const total = bones.reduce<number>((sum, length) => sum + length, 0);
  let way = 0;
  // The leading 0 adds the joint at the head, so a toe has one joint more than it has bones: three
  // for the great toe, four for the others.
  return [0, ...bones].map((length) => {
    way += length;
    // For the great toe the shares are 0, 3.4 / 5.9 = 0.576, and 1.
    const share = way / total;
    const [x, y, z] = head.map((value, axis) => value + share * (end[axis] - value));
    // The lift is zero at both ends and at most 0.275 halfway. The great toe's middle joint lies
    // at 1.52 on the straight line and is raised by 0.27 to about 1.79. `foot` passes the height
    // on unchanged.
    return foot([x, y + 1.1 * share * (1 - share), z]);
  });
}
/**
 * Keeps the order of `TOES`, because `footBones` finds a toe's joints by the same index.
 */
export const toes: Vec[][] = TOES.map(toeJoints);

/**
 * Index 0 is the great toe, and as a falsy value it picks the thicker radii, 1.05 and 0.9. The
 * metatarsals end at `foot(head)`, which is also the first joint of their toe, so bone and toe
 * stay in line when a head is moved.
 */
const footBones: BoneEntry[] = [
  ...TARSALS.map(([key, latin, shape, fma]) => ({
    key,
    name: key.replace('_', ' ').toLowerCase(),
    latin,
    fma,
    shape,
    cell: 0.25,
  })),
  ...TOES.flatMap(({ name, latin, base, head }, index) => [
    {
      key: toKey(`${ORDINALS[index]} metatarsal`),
      name: `${ORDINALS[index].toLowerCase()} metatarsal`,
      latin: `Os metatarsi ${ROMAN[index]}`,
      shape: smallBone(foot(base), foot(head), index ? 0.7 : 1.05),
    },
    ...chainBones({ of: name, latin }, toes[index], index ? 0.55 : 0.9),
  ]),
];

/**
 * The ligament and the menisci override the group's material and use finer cells, because at 0.33
 * a cell would be about as large as they are thick. The material matters elsewhere too: the
 * muscles give way only to those structures of this list that are marked 'Bone'.
 */
export const leg: Structure[] = [
  ...describe(
    {
      group: 'Skeleton/Lower limbs',
      material: 'Bone',
      cell: 0.33,
      paired: true,
    },
    [
      {
        key: 'Hip_Bone',
        name: 'hip bone',
        latin: 'Os coxae',
        fma: 16585,
        shape: hipBone,
      },
      { key: 'Femur', name: 'femur', latin: 'Femur', fma: 9611, shape: femur },
      {
        key: 'Patella',
        layout: 'plain',
        name: 'patella',
        latin: 'Patella',
        fma: 24485,
        shape: merge(
          0.8,
          ellipsoid([9.9, 52.6, -2.6], [2.1, 1.6, 1]),
          ellipsoid([9.9, 51.2, -2.5], [1.2, 1.8, 0.8]),
        ),
      },
      {
        key: 'Patellar_Ligament',
        name: 'patellar ligament',
        latin: 'Ligamentum patellae',
        fma: 44576,
        material: 'Sinew',
        cell: 0.12,
        shape: strap(
          [
            [9.9, 51.6, -2.7, 0.9, 0.25],
            [9.9, 50, -3, 1, 0.3],
            [9.9, 47.4, -2.5, 1, 0.32],
            [9.9, 44.6, -1.9, 0.85, 0.3],
            [9.9, 42.4, -1.1, 0.5, 0.2],
          ],
          [0, 0, 1],
        ),
      },
      { key: 'Tibia', name: 'tibia', latin: 'Tibia', fma: 24476, shape: tibia },
      {
        key: 'Menisci',
        name: 'menisci',
        latin: 'Menisci',
        fma: 44581,
        material: 'Cartilage',
        cell: 0.2,
        shape: merge(0, meniscus(8.3), meniscus(11.4)),
      },
      {
        key: 'Fibula',
        name: 'fibula',
        latin: 'Fibula',
        fma: 24479,
        shape: fibula,
      },
    ],
  ),
  ...describe({ group: 'Skeleton/Feet', material: 'Bone', cell: 0.22, paired: true }, footBones),
];
