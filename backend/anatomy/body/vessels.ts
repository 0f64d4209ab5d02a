/*
 * Turns hand-set knots, each a point with the vessel's radius there, into the shapes of arteries
 * and veins. Knots are smoothed, moved into the space between the skin and the leg bones, made
 * into tubes and merged into trees, which describe then lists with shared settings. Positive x is
 * the right side, y runs upwards and smaller z lies further to the front. Neighbouring structures
 * are separate tubes that meet because their end knots agree, so a joint must be changed on both
 * sides of it.
 */
import {
  both,
  cut,
  grow,
  merge,
  moveInto,
  moveTo,
  smooth,
  tube,
  type Knot,
  type Shape,
  type Vec,
} from '../shapes';
import { describe, type Structure } from '../structure';
import { fingers, hand } from './arm';
import {
  AORTA,
  ARCH_BRANCHES,
  descendingAorta,
  inferiorVenaCava,
  leadOn,
  superiorVenaCava,
} from './great-vessels';
import { foot, leg } from './leg';
import { skin } from './skin';

/**
 * Takes the first entry of the skin list, so its order matters. Both the room for vessels and the
 * layer that underSkin uses are measured from this shape.
 */
const [{ shape: surface }] = skin;
/** The skin over a vessel. */
const COVER = 0.15;
/** A mesh would show the end of a thinner one in crumbs. */
const LEAST_RADIUS = 0.1;

/** Vessels run under the skin, and at most touch the bones of the legs. */
const bones = leg
  .filter(({ material }) => material === 'Bone')
  .map(({ shape }) => both(grow(shape, -COVER)));
/**
 * The bones are already shrunk by COVER, which cancels the COVER that vessel adds to the radius.
 * With a radius of 0.4, a centre is asked to keep 0.55 from the walls. At the skin that leaves
 * 0.15 of cover, but the wall at a bone lies 0.15 inside it, so the tube may just touch the bone.
 * Both uses of COVER must change together.
 */
const room = cut(surface, 0, ...bones);

/** A vessel through a smooth curve, all of it in that room. */
const vessel = (knots: Knot[]): Shape =>
  tube(
    smooth(knots, 5).map(([x, y, z, radius]): Knot => [
      ...moveInto(room, [x, y, z], radius + COVER),
      Math.max(radius, LEAST_RADIUS),
    ]),
  );
/** Right below the skin, over all muscles. */
const underSkin = (knots: Knot[]): Knot[] =>
  smooth(knots, 3).map(([x, y, z, radius]) => [
    ...moveTo(grow(surface, -radius - COVER), [x, y, z]),
    radius,
  ]);

/**
 * Each branch is smoothed and moved on its own before the merge, so branches join only where one
 * starts at or inside another. In ARM, both branches of the forearm begin at the last knot of the
 * upper arm, with 0.26 against its 0.3.
 */
const tree = (...branches: Knot[][]): Shape =>
  merge(0.2, ...branches.map((branch) => vessel(branch)));
/**
 * Makes companions for given vessels and leaves their knots as they are. The first knot of ARM,
 * [11.4, 147, -1.2, 0.42], moved by [0, -0.75, -0.9] and scaled by 1.05, becomes [11.4, 146.25,
 * -2.1, 0.441]. The centres are then about 1.17 apart, more than the sum of both radii, 0.86.
 */
const shift = (branches: Knot[][], [dx, dy, dz]: number[], scale: number): Knot[][] =>
  branches.map((branch) =>
    branch.map(([x, y, z, radius]): Knot => [x + dx, y + dy, z + dz, radius * scale]),
  );

/** From the armpit to the palm. */
const ARM: Knot[][] = [
  [
    [11.4, 147, -1.2, 0.42],
    [15, 142.4, 0, 0.4],
    [17.7, 135, 0.7, 0.36],
    [18.9, 127, 0.8, 0.34],
    [20.3, 119, 0.7, 0.32],
    // Under the muscles of the elbow's crook
    [22.4, 112, 1, 0.3],
  ],
  [
    [22.4, 112, 1, 0.26],
    [23.6, 104, 0, 0.24],
    [26.8, 95, -1.4, 0.22],
    [28, 88.6, -0.9, 0.2],
    [...hand(1.8, 2.4, 1.4), 0.16],
    [...hand(1.4, 5, 1.2), 0.14],
  ],
  [
    [22.4, 112, 1, 0.26],
    [22.6, 104, 0.2, 0.24],
    [23.7, 96, -0.4, 0.22],
    [25.6, 88, -1.2, 0.2],
    [...hand(-1.4, 2.6, 1.3), 0.18],
    [...hand(-1.2, 5.2, 1.2), 0.16],
    [...hand(0.6, 6, 1.2), 0.15],
    [...hand(1.6, 5, 1.2), 0.14],
  ],
];
/** Ends in the arch of the palm, from which those of the fingers leave. */
const ulnar = smooth(ARM[2], 5);
/**
 * The index counts points of the smoothed curve, not knots: finger 0 leaves at point 33, finger 1
 * at 30, and so on back along the arch. A change to the smoothing or to the number of knots in
 * ARM[2] therefore moves these roots. The point brings its own radius, so the artery starts as
 * thick as the arch. Each finger needs four joints, of which the third is passed over.
 */
const digits = fingers.map((joints, index): Knot[] => [
  ulnar[33 - 3 * index],
  [joints[0][0] - 0.4, joints[0][1], joints[0][2] - 0.85, 0.13],
  [joints[1][0] - 0.4, joints[1][1], joints[1][2] - 0.7, 0.12],
  [joints[3][0], joints[3][1], joints[3][2] - 0.5, 0.11],
]);

/**
 * The main branch must stay first, since the veins of the leg copy THIGH[0] alone. It begins at
 * the last knot of Iliac_Artery. The second branch starts about 0.1 from the line of the first,
 * whose radius there is about 0.45, so its open end is hidden inside.
 */
const THIGH: Knot[][] = [
  [
    [7.8, 93, -5, 0.48],
    // Before the pectineus
    [9, 90.4, -6.3, 0.46],
    [9, 86, -6.2, 0.45],
    [9.2, 81, -4.8, 0.43],
    [8.8, 76, -3.1, 0.42],
    [8, 66, -0.4, 0.4],
    [8.8, 58, 2.8, 0.38],
    [10, 51, 5, 0.36],
    [10.3, 44, 4.8, 0.34],
  ],
  [
    [9.1, 87, -6.3, 0.34],
    [9.6, 84, -3.8, 0.32],
    [10.8, 80, -0.6, 0.3],
    [10.8, 71, 1.8, 0.24],
    [10.4, 63, 2.6, 0.16],
  ],
];
/**
 * Both branches begin at the last knot of THIGH[0], [10.3, 44, 4.8], but thinner than its 0.34, so
 * these three knots must move together. Knots given through foot depend on how it places them; the
 * others are fixed.
 */
const CALF: Knot[][] = [
  [
    [10.3, 44, 4.8, 0.28],
    [9.6, 32, 3.9, 0.25],
    [8.2, 18, 3.7, 0.22],
    [7, 8.4, 3.9, 0.2],
    [...foot([-0.8, 2.4, 2]), 0.16],
    [...foot([0.4, 2, 9]), 0.12],
  ],
  [
    [10.3, 44, 4.8, 0.26],
    [11.5, 41, 1.4, 0.24],
    [11.3, 31, 0.2, 0.22],
    [10.1, 16, -0.6, 0.2],
    [...foot([0, 7.6, 4.4]), 0.18],
    [...foot([-0.6, 5.6, 8]), 0.16],
    [...foot([-1, 3.4, 12.6]), 0.12],
  ],
];

/**
 * The last knot equals the first of ARM, so the artery passes into the arm without a step. The
 * right side puts a knot before these; on the left they form the outer part alone, as the inner
 * one comes from ARCH_BRANCHES.
 */
const SUBCLAVIAN: Knot[] = [
  [5.8, 150, -0.8, 0.46],
  [8.6, 149.2, -0.9, 0.44],
  [11.4, 147, -1.2, 0.42],
];
/**
 * Negating x mirrors knots across the middle, with order and radius kept: 5.8 becomes -5.8. This
 * is for vessels whose sides are listed one by one. Paired structures get their left side from the
 * scene graph, so their knots must stay on the right.
 */
const toLeft = (knots: Knot[]) => knots.map(([x, y, z, radius]): Knot => [-x, y, z, radius]);

// The vena cava lies on the right: from the left, these veins reach it across the middle.
const RENAL_VEIN: Knot[] = [
  [3, 114.2, 0.6, 0.45],
  [5, 113.2, 2.9, 0.36],
  [6.6, 113, 3.6, 0.3],
];
/**
 * The last knot is where the veins of the leg begin, which are THIGH[0] shifted: 7.8 - 0.6 = 7.2,
 * 93 - 0.2 = 92.8, -5 + 0.5 = -4.5, and 0.48 * 1.12 gives about 0.54. A change to that knot or to
 * the shift of Leg_Veins must be repeated here.
 */
const ILIAC_VEIN: Knot[] = [
  [4.4, 99.6, 1.6, 0.62],
  [5.2, 96.8, -1.5, 0.58],
  [6.3, 94.6, -3.9, 0.55],
  [7.2, 92.8, -4.5, 0.54],
];
/**
 * Starts about 0.45 from the first knot of ILIAC_VEIN, within its radius of 0.62, so the two join.
 * It then turns to the back, while the other turns to the front.
 */
const INNER_ILIAC_VEIN: Knot[] = [
  [4.2, 100, 1.6, 0.44],
  [5.2, 96.4, 3.8, 0.38],
  [5.2, 92.4, 4.6, 0.26],
  [5.8, 89.6, 4.2, 0.16],
];

/** Where the branches of a lung's vessels end. */
const RIGHT_LUNG: Vec[] = [
  [5.3, 145, 1.6],
  [8.4, 140.8, -2.2],
  [8.8, 140.2, 2.4],
  [9.9, 132.2, -4.2],
  [11, 130.6, -0.6],
  [9, 129.6, 4.6],
];
/**
 * The left places also lie 0.4 further out: 5.3 becomes -5.7. Their order is kept and matters,
 * because slice takes the first three, with y above 140, as one group and the last three, with y
 * below 133, as another, each with its own fork.
 */
const LEFT_LUNG = RIGHT_LUNG.map(([x, y, z]): Vec => [-x - 0.4, y, z]);

/** In the lungs, veins keep this far from arteries. */
const beside = ([x, y, z]: Vec): Vec => [x, y - 1.2, z + 1];

/** Straight out of a vessel's open end, which it covers. */
const outOf = ([x, y, z, radius]: Knot): Knot[] => [
  [x, y, z, radius],
  [x + 1.1 * Math.sign(x), y - 0.25, z + 0.2, 0.9 * radius],
];

/** Along a way, and from its end over a fork to all these places. */
function spread(way: Knot[], places: Vec[]): Shape {
  // The way needs at least one knot. For the veins, outOf gives two, and the thinner second one is
  // the root: 0.66 becomes 0.594.
  const root = way[way.length - 1];
  // Thickness along the branches follows from this. With 0.8, the trunk narrows to 0.56 at the
  // fork, and branches have 0.48 there, then 0.32, then the fixed 0.18. A root below 0.45 would
  // make them swell towards their tips.
  const radius = root[3];
  // The mean of the places on each axis. The first three of RIGHT_LUNG give [7.5, 142, 0.6]. An
  // empty list would give NaN, as zero is divided by zero.
  const middle = [0, 1, 2].map(
    (axis) => places.reduce((sum, place) => sum + place[axis], 0) / places.length,
  );
  // The fork lies 35% of the way from the root to the mean. From [6.5, 138.55, 0.7] towards [7.5,
  // 142, 0.6], that is about [6.85, 139.76, 0.67].
  const [x, y, z] = middle.map((value, axis) => root[axis] + 0.35 * (value - root[axis]));
  // Adding the fork gives even a way of one knot a second one. Branches start there thinner than
  // the trunk, 0.6 against 0.7, so their ends hide in it. Their next knot has gone 60% of the
  // distance in x, but 40% in z and 30% in y. Towards [8.4, 140.8, -2.2], that is about [7.78,
  // 140.07, -0.48].
  return tree(
    [...way, [x, y, z, 0.7 * radius]],
    ...places.map((place): Knot[] => [
      [x, y, z, 0.6 * radius],
      // Sideways first
      [0.4 * x + 0.6 * place[0], 0.7 * y + 0.3 * place[1], 0.6 * z + 0.4 * place[2], 0.4 * radius],
      [...place, 0.18],
    ]),
  );
}

/**
 * Settings given first to describe are shared, and an entry's own cell or material stands in for
 * them. The material follows the blood: arteries in the lungs carry blood poor in oxygen and so
 * look like veins, and the veins there look like arteries. An entry without fma, such as
 * Pulmonary_Vein_Branches, is numbered by its place in the body, so adding or moving entries
 * before it changes the id of its object.
 */
export const vessels: Structure[] = [
  ...describe(
    { group: 'Circulatory system/Arteries', material: 'Artery', cell: 0.22, tolerance: 0.035 },
    [
      {
        key: 'Descending_Aorta',
        name: 'Descending aorta',
        latin: 'Aorta descendens',
        fma: 3784,
        ...descendingAorta,
      },
      {
        key: 'Brachiocephalic_Trunk',
        name: 'Brachiocephalic trunk',
        latin: 'Truncus brachiocephalicus',
        fma: 3932,
        shape: vessel(ARCH_BRANCHES.brachiocephalic),
      },
      {
        key: 'right_subclavian_artery',
        name: 'Right subclavian artery',
        latin: 'Arteria subclavia dextra',
        fma: 4694,
        shape: vessel([[3, 149, -1.4, 0.48], ...SUBCLAVIAN]),
      },
      {
        key: 'left_subclavian_artery',
        name: 'Left subclavian artery',
        latin: 'Arteria subclavia sinistra',
        fma: 4694,
        shape: vessel(ARCH_BRANCHES.leftSubclavian),
      },
      {
        key: 'Left_Lower_Subclavian_artery',
        name: 'Left subclavian artery, outer part',
        latin: 'Arteria subclavia sinistra, pars lateralis',
        fma: 4694,
        shape: vessel(toLeft(SUBCLAVIAN)),
      },
      {
        key: 'Left_Common_Carotid_Artery',
        name: 'Left common carotid artery',
        latin: 'Arteria carotis communis sinistra',
        fma: 4058,
        shape: vessel(ARCH_BRANCHES.leftCarotid),
      },
      {
        key: 'Carotid_Artery',
        name: 'carotid artery',
        latin: 'Arteria carotis',
        fma: 3939,
        paired: true,
        cell: 0.15,
        shape: tree(
          [
            [3, 149, -1.4, 0.42],
            [3, 153, -1.8, 0.4],
            [3.2, 157.6, -1, 0.44],
          ],
          [
            [3.2, 157.6, -1, 0.32],
            [3.6, 160.6, 0.6, 0.3],
            [3.2, 165, 0.8, 0.26],
            [1.5, 168.4, -0.8, 0.24],
          ],
          // To the front of the brain, between its halves, and to its side
          [
            [1.5, 168.4, -0.8, 0.2],
            [0.3, 169.6, -3.4, 0.17],
            [0.2, 173, -5, 0.14],
            [0.2, 175.6, -1, 0.1],
            [0.2, 175, 3, 0.06],
          ],
          [
            [1.5, 168.4, -0.8, 0.2],
            [4, 170.4, -0.8, 0.17],
            [5, 172.2, 1.6, 0.12],
            [4.6, 173.4, 4.6, 0.06],
          ],
          [
            [3.2, 157.6, -1, 0.3],
            // Behind the jaw, and up into the muscle of the temple
            [3.6, 160.2, -1.6, 0.25],
            [4.1, 163.4, -0.5, 0.22],
            [4.7, 165.6, 0, 0.2],
            [5.7, 166.5, 0, 0.19],
            [6.6, 168.6, -0.4, 0.16],
            [7, 173, -1.6, 0.1],
          ],
        ),
      },
      {
        key: 'Pulmonary_Arteries',
        name: 'Pulmonary arteries in the lungs',
        latin: 'Arteriae pulmonales',
        fma: 66326,
        material: 'Vein',
        shape: merge(
          0.2,
          spread([[6.5, 138.55, 0.7, 0.8]], RIGHT_LUNG.slice(0, 3)),
          spread([[6.5, 138.55, 0.7, 0.8]], RIGHT_LUNG.slice(3)),
          spread([[-7.1, 139.35, 0.95, 0.78]], LEFT_LUNG.slice(0, 3)),
          spread([[-7.1, 139.35, 0.95, 0.78]], LEFT_LUNG.slice(3)),
        ),
      },
      {
        key: 'Arm_Arteries',
        name: 'arteries of the arm',
        latin: 'Arteriae membri superioris',
        fma: 22680,
        cell: 0.15,
        shape: tree(...ARM),
        paired: true,
      },
      {
        key: 'Digital_Arteries',
        name: 'arteries of the fingers',
        latin: 'Arteriae digitales palmares',
        fma: 22841,
        shape: tree(...digits),
        cell: 0.12,
        paired: true,
      },
      {
        key: 'interosseous_recurrent_artery',
        name: 'interosseous recurrent artery',
        latin: 'Arteria interossea recurrens',
        fma: 268669,
        shape: vessel([
          [22.6, 104, 0.2, 0.18],
          [23.2, 105, 1.9, 0.17],
          [23.2, 108, 3.4, 0.16],
          [23, 112, 4.2, 0.13],
        ]),
        cell: 0.12,
        paired: true,
      },
      {
        key: 'Coeliac_Trunk',
        name: 'Coeliac trunk and its branches',
        latin: 'Truncus coeliacus',
        fma: 14812,
        cell: 0.15,
        shape: tree(
          [
            [-0.9, 119.4, 1.2, 0.42],
            [-0.5, 119.8, -1, 0.38],
          ],
          [
            [-0.5, 119.8, -1, 0.3],
            [-3.4, 120, -0.6, 0.28],
            [-6, 119.6, 1.8, 0.26],
            [-8.8, 121.4, 3, 0.22],
          ],
          [
            [-0.5, 119.8, -1, 0.3],
            [2, 118.8, -1.8, 0.27],
            [4, 120.6, -1.6, 0.22],
          ],
        ),
      },
      {
        key: 'Superior_Mesenteric_Artery',
        name: 'Superior mesenteric artery',
        latin: 'Arteria mesenterica superior',
        fma: 14749,
        cell: 0.15,
        shape: tree(
          [
            [-0.8, 117.4, 0.7, 0.38],
            [-0.4, 114, -3.4, 0.34],
            [1.2, 106, -4, 0.24],
            [4.8, 101, -3, 0.15],
          ],
          [
            [0, 110.4, -3.8, 0.2],
            [-3, 107, -4, 0.15],
            [-4, 102, -4, 0.12],
          ],
        ),
      },
      {
        key: 'Renal_Artery',
        name: 'renal artery',
        latin: 'Arteria renalis',
        fma: 14751,
        shape: vessel([
          [0, 115.6, 0.3, 0.36],
          [2.6, 115, 1.6, 0.34],
          [5, 113.8, 3.4, 0.28],
          [6.6, 113.6, 4, 0.26],
        ]),
        paired: true,
      },
      {
        key: 'Iliac_Artery',
        name: 'iliac artery',
        latin: 'Arteria iliaca',
        fma: 14764,
        shape: tree(
          [
            AORTA[AORTA.length - 1],
            [2, 104, -0.7, 0.58],
            [4.2, 100.4, 0.8, 0.56],
            [6.4, 96.4, -1.6, 0.52],
            [7.8, 93, -5, 0.48],
          ],
          [
            [4.1, 100.6, 0.8, 0.42],
            [4.6, 97, 3, 0.36],
            [4.6, 93, 4.4, 0.26],
            [5.4, 90, 4, 0.16],
          ],
        ),
        paired: true,
      },
      {
        key: 'Leg_Arteries',
        name: 'arteries of the leg',
        latin: 'Arteriae membri inferioris',
        fma: 69333,
        cell: 0.15,
        shape: tree(...THIGH, ...CALF),
        paired: true,
      },
    ],
  ),
  ...describe(
    { group: 'Circulatory system/Veins', material: 'Vein', cell: 0.22, tolerance: 0.035 },
    [
      {
        key: 'Abdominal_Inferior_Vena_Cava',
        name: 'Inferior vena cava, abdominal part',
        latin: 'Vena cava inferior, pars abdominalis',
        fma: 10951,
        ...leadOn(
          inferiorVenaCava,
          vessel([
            [3, 125.6, 1, 1.23],
            [2.6, 121, 1.3, 1.25],
            [2, 113, -0.3, 1.2],
            [1.8, 106.8, -0.2, 0.85],
          ]),
        ),
        cell: 0.14,
      },
      {
        key: 'Brachiocephalic_Veins',
        name: 'Brachiocephalic veins',
        latin: 'Venae brachiocephalicae',
        fma: 4723,
        ...leadOn(
          superiorVenaCava,
          tree(
            [
              [3.8, 145.8, -2.9, 1],
              [4.2, 147.4, -3.1, 0.76],
              [4.8, 149, -2.8, 0.64],
            ],
            [
              [3.7, 145.6, -3, 0.8],
              [0.8, 146.5, -4, 0.7],
              [-3, 147.8, -3.6, 0.66],
              [-4.8, 149, -2.8, 0.64],
            ],
          ),
        ),
        cell: 0.1,
      },
      {
        key: 'Pulmonary_Vein_Branches',
        name: 'Pulmonary veins in the lungs',
        latin: 'Venae pulmonales, rami',
        material: 'Artery',
        shape: merge(
          0.2,
          spread(outOf([5.6, 137.2, 1.9, 0.66]), RIGHT_LUNG.slice(0, 3).map(beside)),
          spread(outOf([5.6, 133.8, 2.2, 0.67]), RIGHT_LUNG.slice(3).map(beside)),
          spread(outOf([-6, 137.8, 1.9, 0.67]), LEFT_LUNG.slice(0, 3).map(beside)),
          spread(outOf([-5.8, 133.9, 2.2, 0.67]), LEFT_LUNG.slice(3).map(beside)),
        ),
      },
      {
        key: 'Jugular_Vein',
        name: 'jugular vein',
        latin: 'Vena jugularis interna',
        fma: 4724,
        shape: vessel([
          [4.8, 149, -2.8, 0.6],
          [4.1, 153.4, -1.8, 0.56],
          [4.3, 158.4, -0.2, 0.5],
          [3.9, 164.4, 2, 0.42],
          // Along the inside of the skull
          [4.9, 166.4, 4.4, 0.36],
          [3.6, 168.6, 7.6, 0.34],
          [0.3, 170, 8.9, 0.32],
          [0, 174.4, 7.6, 0.28],
          [0, 177.6, 3, 0.24],
          [0, 176.6, -3, 0.16],
          [0, 172.6, -6, 0.16],
        ]),
        paired: true,
      },
      {
        key: 'Subclavian_Vein',
        name: 'subclavian vein',
        latin: 'Vena subclavia',
        fma: 4725,
        shape: vessel([
          [4.8, 149, -2.8, 0.56],
          [8, 148.4, -2.6, 0.52],
          [11.4, 146.2, -2.3, 0.48],
        ]),
        paired: true,
      },
      {
        key: 'Arm_Veins',
        name: 'veins of the arm',
        latin: 'Venae membri superioris',
        fma: 22907,
        cell: 0.15,
        shape: tree(...shift(ARM, [0, -0.75, -0.9], 1.05)),
        paired: true,
      },
      {
        key: 'Cephalic_Vein',
        name: 'cephalic vein',
        latin: 'Vena cephalica',
        fma: 13324,
        cell: 0.15,
        shape: vessel([
          [11.2, 146.4, -2.4, 0.26],
          [12.6, 146, -3.8, 0.26],
          ...underSkin([
            [16, 143.4, -5, 0.27],
            [19.6, 134, -3.6, 0.27],
            [23, 122, -2.8, 0.26],
            [24.6, 113, -2.1, 0.26],
            [27.4, 104, -2.6, 0.24],
            [28.6, 94, -1.4, 0.22],
          ]),
          [29.3, 88.2, 0.9, 0.18],
          [...hand(2, 2.6, -0.6), 0.15],
          [...hand(1.4, 5, -0.6), 0.12],
        ]),
        paired: true,
      },
      {
        key: 'Right_Renal_Vein',
        name: 'Right renal vein',
        latin: 'Vena renalis dextra',
        fma: 14334,
        shape: vessel([[1.4, 114.8, -0.7, 0.48], ...RENAL_VEIN]),
      },
      {
        key: 'Left_Renal_Vein',
        name: 'Left renal vein',
        latin: 'Vena renalis sinistra',
        fma: 14334,
        // Before the aorta
        shape: vessel([[1.4, 114.8, -0.7, 0.48], [-0.9, 114.9, -1.4, 0.46], ...toLeft(RENAL_VEIN)]),
      },
      {
        key: 'Hepatic_Portal_Vein',
        name: 'Hepatic portal vein',
        latin: 'Vena portae hepatis',
        fma: 50735,
        shape: tree(
          [
            [5.4, 101.4, -2.6, 0.15],
            [2, 106, -3.4, 0.32],
            [0.9, 112, -3, 0.44],
            [1.6, 116.6, -1.6, 0.6],
            [3.4, 120, -1.2, 0.55],
            [4.6, 122, -1, 0.4],
            [7, 124, -0.8, 0.2],
          ],
          [
            [1.4, 116.2, -1.6, 0.42],
            [-3.6, 117.4, -0.8, 0.36],
            [-8.6, 121, 3.2, 0.26],
            [-10.2, 122, 4, 0.2],
          ],
        ),
      },
      {
        key: 'Right_Iliac_Vein',
        name: 'Right iliac vein',
        latin: 'Vena iliaca dextra',
        fma: 14333,
        shape: tree(
          [[1.8, 107, -0.2, 0.8], [2.6, 103.6, 0.5, 0.66], ...ILIAC_VEIN],
          INNER_ILIAC_VEIN,
        ),
      },
      {
        key: 'Left_Iliac_Vein',
        name: 'Left iliac vein',
        latin: 'Vena iliaca sinistra',
        fma: 14333,
        shape: tree(
          // Behind the artery of the right side
          [
            [1.6, 106.8, -0.2, 0.75],
            [0.2, 104.9, 0.35, 0.64],
            [-2.2, 102.8, 0.7, 0.62],
            ...toLeft(ILIAC_VEIN),
          ],
          toLeft(INNER_ILIAC_VEIN),
        ),
      },
      {
        key: 'Leg_Veins',
        name: 'veins of the leg',
        latin: 'Venae membri inferioris',
        fma: 69334,
        cell: 0.15,
        shape: tree(...shift([THIGH[0], ...CALF], [-0.6, -0.2, 0.5], 1.12)),
        paired: true,
      },
      {
        key: 'Great_Saphenous_Vein',
        name: 'great saphenous vein',
        latin: 'Vena saphena magna',
        fma: 21376,
        cell: 0.15,
        shape: vessel([
          // From the femoral vein
          [8.3, 88.6, -5.9, 0.34],
          [7.6, 87.4, -7, 0.33],
          ...underSkin([
            [6.3, 85, -7.4, 0.32],
            [4.4, 78, -5.2, 0.3],
            [3.3, 64, -1, 0.3],
            [4, 53, 3.6, 0.3],
            [5.8, 40, 2, 0.28],
            [6.8, 22, 1, 0.24],
            [7, 10, 0.4, 0.22],
            [...foot([-2.8, 5, 6]), 0.18],
            [...foot([-2, 4, 11]), 0.14],
          ]),
        ]),
        paired: true,
      },
    ],
  ),
];
