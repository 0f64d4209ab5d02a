/*
 * Models the bones of one arm at positive x, in the body's centimetres, from collarbone to
 * fingertips. The long bones are blended from tubes, straps and ellipsoids placed directly in body
 * coordinates, and neighbours share joint centres so that they fit without touching by much. The
 * hand is laid out in its own axes from the wrist, and `hand` turns such places into body
 * coordinates. Joint chains come first, then the bones strung along them, and `arm` gathers both
 * groups for the body.
 */
import {
  ball,
  block,
  cut,
  ellipsoid,
  merge,
  plate,
  smooth,
  strap,
  tube,
  turn,
  type Knot,
  type Shape,
  type Vec,
} from '../shapes';
import { describe, type Structure } from '../structure';
import { ORDINALS, ROMAN, toKey } from './names';
import { chainBones, smallBone, type BoneEntry } from './small-bones';

/**
 * Each knot is x, y, z and a radius. Smoothing them before the tube is drawn lets a shaft curve
 * instead of bending at its knots.
 */
const bone = (...knots: Knot[]) => tube(smooth(knots, 6));

/**
 * Centre of the shoulder joint, shared by two bones. The head has radius 2.35 and the socket is
 * cut with 2.55 around a point 0.1 lower, so the gap is 0.1 at the top and 0.3 at the bottom.
 * Moving this point moves both.
 */
const HUMERAL_HEAD: Vec = [18, 143.8, 2.2];

const clavicle = merge(
  0.5,
  bone(
    [1.9, 146.3, -6.3, 1.05],
    [3.4, 146.7, -6.9, 0.72],
    [6, 147.3, -7, 0.6],
    [9.6, 148.2, -4.9, 0.56],
    [13, 148.5, -1.7, 0.6],
    [16, 148.2, 0.4, 0.62],
  ),
  ellipsoid([17, 148, 0.8], [1.3, 0.55, 0.9]),
);

const blade = plate({
  origin: [11.2, 139.8, 7.7],
  right: [8.4, 0, -5.6],
  up: [0, 1, -0.12],
  outline: [
    [-3.9, 8],
    [-4.9, 3.4],
    [-4.6, -2.4],
    [-2.8, -8],
    [-1.6, -8.8],
    [-0.6, -8],
    [1.6, -3],
    [3.9, 1.8],
    [4.7, 5.6],
    [2.4, 7],
    [-1, 8.6],
  ],
  thickness: 0.24,
  round: 0.5,
  // Bends the thin blade: the offset is 0.5 at the origin, 0.02 at right 4, up 0, and below zero
  // towards the far corners.
  bulge: (right, up) => 0.5 - 0.03 * right * right - 0.008 * up * up,
});
/**
 * The last part carries the socket. It is hollowed before it joins the rest, so the ball takes
 * nothing from the blade or the ridges.
 */
const scapula = merge(
  0.5,
  blade,
  // Its thick outer edge.
  tube(
    [
      [10.6, 131.5, 9.6, 0.5],
      [12.6, 136.4, 7.4, 0.5],
      [14.3, 142.7, 4.7, 0.75],
    ],
    0.3,
  ),
  // The ridge behind, and its end above the shoulder.
  strap(
    [
      [7.3, 143.5, 10.6, 0.8, 0.3],
      [10.1, 145, 9.8, 1.4, 0.26],
      [13.3, 146.1, 7.6, 1.6, 0.28],
      [16.6, 147.4, 5.4, 0.9, 0.34],
    ],
    [0, 1, 0.25],
  ),
  strap(
    [
      [16.2, 147.3, 5.8, 0.8, 0.36],
      [18.8, 147.7, 3.4, 1.25, 0.4],
      [19.1, 147.3, 1, 0.95, 0.38],
    ],
    [0.3, 1, 0],
  ),
  // Raven's beak.
  tube(
    [
      [14.2, 145.6, 3, 0.85],
      [14.1, 147, 0.6, 0.7],
      [14.9, 146.3, -1.6, 0.6],
    ],
    0.4,
  ),
  cut(
    ellipsoid([15, 143.6, 3.6], [1.2, 2.1, 1.7]),
    0.15,
    ball([HUMERAL_HEAD[0], HUMERAL_HEAD[1] - 0.1, HUMERAL_HEAD[2]], 2.55),
  ),
);

/**
 * The groove between the two bumps beside the head is cut before the shaft joins them, so it can't
 * notch the shaft. The flat strap starts at y 119, above the shaft's end at 118.4: that overlap
 * keeps the bone in one piece.
 */
const humerus = merge(
  0.8,
  ball(HUMERAL_HEAD, 2.35),
  cut(
    merge(
      0.5,
      ellipsoid([19.8, 143, 1.5], [1.25, 1.9, 1.6]),
      ellipsoid([18.7, 142.6, 0], [0.9, 1.3, 0.9]),
    ),
    0.3,
    tube([
      [19.6, 146, -0.7, 0.35],
      [19.6, 138, -0.3, 0.35],
    ]),
  ),
  bone(
    [18.9, 141, 1.8, 1.9],
    [19.4, 137.4, 1.8, 1.45],
    [20.2, 131, 1.8, 1.2],
    [21.2, 124, 2, 1.08],
    [22, 118.4, 2.2, 1.1],
  ),
  // Broad and flat above the elbow.
  strap(
    [
      [22, 119, 2.2, 1.3, 1],
      [22.5, 116, 2.2, 2.2, 0.75],
      [22.7, 114, 2.2, 2.9, 0.7],
    ],
    [0, 0, 1],
  ),
  tube(
    [
      [21, 113.1, 2.1, 1.15],
      [22.2, 113.2, 2.1, 0.8],
      [24.1, 113.2, 1.7, 1.1],
    ],
    0.2,
  ),
  ellipsoid([19.7, 114.4, 2.6], [0.8, 0.8, 0.7]),
);

/**
 * The notch is cut along the line on which the humerus ends, x running across at y 113.1, z 2.1.
 * Its radius of 1.25 leaves 0.1 around the humerus's 1.15 there.
 */
const ulna = merge(
  0.5,
  cut(
    merge(
      0.6,
      ellipsoid([21.6, 112.8, 3.9], [1.15, 2.2, 1.3]),
      ellipsoid([21.5, 111.1, 1.9], [1, 0.9, 1]),
    ),
    0.15,
    tube([
      [18, 113.1, 2.1, 1.25],
      [26, 113.1, 2.1, 1.25],
    ]),
  ),
  bone(
    [21.7, 110.6, 3.2, 1.05],
    [22.2, 106, 3.2, 0.82],
    [23.2, 100, 2.6, 0.68],
    [24.4, 93, 1.5, 0.58],
    [25.3, 88.7, 0.9, 0.72],
  ),
  tube([
    [25.2, 88.2, 1.2, 0.5],
    [25.2, 87.2, 1.4, 0.26],
  ]),
);
/**
 * The dish in the head is cut around [24.1, 113.2, 1.7], where the humerus has its outer knob:
 * radius 1.2 against 1.1. Only then is the head tilted about its own centre, and the dish tilts
 * with it.
 */
const radius = merge(
  0.4,
  turn(
    cut(ellipsoid([24.1, 111.4, 1.8], [1.2, 0.72, 1.2]), 0.1, ball([24.1, 113.2, 1.7], 1.2)),
    [24.1, 111.4, 1.8],
    [0, 0, 10],
  ),
  bone(
    [24.2, 111, 1.8, 0.78],
    [24.2, 109.2, 1.9, 0.7],
    [24.3, 107.6, 1.7, 0.86],
    [25.6, 102, 1.4, 0.72],
    [26.8, 95, 0.8, 0.74],
    [27.5, 89.4, 0.5, 1.1],
  ),
  ellipsoid([27.4, 88.5, 0.5], [1.65, 1.15, 1.1]),
  tube([
    [28.6, 88.2, 0.4, 0.5],
    [28.8, 87, 0.4, 0.3],
  ]),
);

// The hand is measured from the wrist: across the palm towards the thumb, along the fingers, and out of the palm,
// which looks forwards.

const WRIST: Vec = [27, 86.9, 0.4];
/**
 * These three directions are nearly of length 1 and square to each other. `hand` doesn't normalize
 * them, so other lengths would stretch the hand.
 */
const ACROSS: Vec = [0.975, 0.215, 0.05];
const ALONG: Vec = [0.215, -0.97, -0.1];
const PALM: Vec = [0.03, 0.11, -0.99];
/**
 * The index finger's knuckle, 2.1 across, 9.4 along and 0.1 out, lands at about [31.07, 78.24,
 * -0.53]. Zeros give the wrist itself.
 */
export const hand = (across: number, along: number, out = 0): Vec =>
  WRIST.map(
    (value, axis) => value + across * ACROSS[axis] + along * ALONG[axis] + out * PALM[axis],
  ) as unknown as Vec;

/**
 * Centres are in the hand's axes. Sizes become so only when the block is turned by 12 about z,
 * close to the hand's own lean: 0.215 / 0.975 is the tangent of 12.4 degrees.
 */
const CARPALS: [key: string, latin: string, center: Vec, size: Vec, fma: number][] = [
  ['Scaphoid', 'Os scaphoideum', [1.3, 0.8, 0.2], [0.85, 0.72, 0.66], 23709],
  ['Lunate', 'Os lunatum', [0, 0.65, 0], [0.66, 0.68, 0.74], 23712],
  ['Triquetral', 'Os triquetrum', [-1.2, 1, -0.1], [0.62, 0.7, 0.62], 23715],
  ['Pisiform', 'Os pisiforme', [-1.4, 1.2, 0.9], [0.45, 0.55, 0.45], 23718],
  ['Trapezium', 'Os trapezium', [2.2, 2, 0.4], [0.75, 0.66, 0.7], 23721],
  ['Trapezoid', 'Os trapezoideum', [1.2, 2.15, -0.1], [0.52, 0.6, 0.7], 23724],
  ['Capitate', 'Os capitatum', [0.2, 2, 0], [0.62, 0.95, 0.75], 23727],
  ['Hamate', 'Os hamatum', [-0.95, 2.2, 0.1], [0.68, 0.8, 0.74], 23730],
];

interface Finger {
  name: string;
  latin: string;
  /** Ends of the metacarpal. */
  base: Vec;
  /**
   * The metacarpal ends here and the first phalanx starts here, so the two stay joined.
   */
  knuckle: Vec;
  /** How much the finger leans across the palm. */
  lean: number;
  /** Lengths of the phalanges. */
  bones: number[];
}

/**
 * The order counts: a finger's place here picks its joints in `fingers` and, one further on, its
 * ordinal and Roman numeral, since the thumb comes first.
 */
const FINGERS: Finger[] = [
  {
    name: 'index finger',
    latin: 'indicis',
    base: [1.2, 2.95, 0],
    knuckle: [2.1, 9.4, 0.1],
    lean: 0.1,
    bones: [4.3, 2.6, 1.8],
  },
  {
    name: 'middle finger',
    latin: 'digiti medii',
    base: [0.25, 3.1, -0.1],
    knuckle: [0.45, 9.6, 0],
    lean: 0.015,
    bones: [4.8, 3, 1.9],
  },
  {
    name: 'ring finger',
    latin: 'digiti anularis',
    base: [-0.65, 3.1, -0.1],
    knuckle: [-1.15, 9, 0.1],
    lean: -0.06,
    bones: [4.4, 2.8, 1.9],
  },
  {
    name: 'little finger',
    latin: 'digiti minimi',
    base: [-1.5, 3, 0],
    knuckle: [-2.6, 8.2, 0.3],
    lean: -0.15,
    bones: [3.5, 2, 1.7],
  },
];

/** The fingers bend a little, each joint more. */
const BEND = [0.22, 0.5, 0.72];

/**
 * Returns the start and one joint after each length, in body coordinates. BEND has three angles,
 * so a fourth length would give NaN.
 */
function fingerJoints(start: readonly number[], lean: number, lengths: readonly number[]): Vec[] {
  let [across, along, out] = start;
  const joints = [hand(across, along, out)];
  lengths.forEach((length, index) => {
    across += length * lean;
    // Each angle is measured from the straight hand, not from the bone before. The index finger's
    // first phalanx of 4.3 bends by 0.22 radians: along grows by 4.20 to 13.60, out by 0.94 to
    // 1.04.
    along += length * Math.cos(BEND[index]);
    out += length * Math.sin(BEND[index]);
    joints.push(hand(across, along, out));
  });
  return joints;
}

export const fingers: Vec[][] = FINGERS.map(({ knuckle, lean, bones }) =>
  fingerJoints(knuckle, lean, bones),
);
/**
 * The first stretch is the metacarpal and the other two are phalanges, so the bones below take
 * `thumb.slice(1)` for the chain.
 */
export const thumb: Vec[] = [
  hand(2.6, 2.6, 0.7),
  hand(4.3, 6.4, 1.9),
  hand(5.3, 9.5, 2.5),
  hand(5.9, 12.1, 2.9),
];

/**
 * A carpal is rounded by 0.85 of its smallest size, 0.56 for the scaphoid, which makes a pebble of
 * the block. It turns about its own centre and so stays in place.
 */
const handBones: BoneEntry[] = [
  ...CARPALS.map(([key, latin, center, size, fma]) => ({
    key,
    name: key.toLowerCase(),
    latin,
    fma,
    shape: turn(
      block(hand(...center), size, 0.85 * Math.min(...size)),
      hand(...center),
      [0, 0, 12],
    ) as Shape,
    cell: 0.2,
  })),
  {
    key: 'First_Metacarpal',
    name: 'first metacarpal',
    latin: 'Os metacarpi I',
    shape: smallBone(thumb[0], thumb[1], 0.74),
  },
  ...chainBones({ of: 'thumb', latin: 'pollicis' }, thumb.slice(1), 0.68),
  ...FINGERS.flatMap(({ name, latin, base, knuckle }, index) => [
    {
      key: toKey(`${ORDINALS[index + 1]} metacarpal`),
      name: `${ORDINALS[index + 1].toLowerCase()} metacarpal`,
      latin: `Os metacarpi ${ROMAN[index + 1]}`,
      shape: smallBone(hand(...base), hand(...knuckle), 0.66),
    },
    ...chainBones({ of: name, latin }, fingers[index], 0.6),
  ]),
];

/**
 * The cells given here are upper bounds: the body makes them finer where a bone's longest side is
 * under 48 cells. A bone 4.8 long gets 0.1 instead of 0.2, while the humerus keeps 0.28.
 */
export const arm: Structure[] = [
  ...describe(
    {
      group: 'Skeleton/Upper limbs',
      material: 'Bone',
      cell: 0.28,
      paired: true,
    },
    [
      {
        key: 'Clavicle',
        name: 'clavicle',
        latin: 'Clavicula',
        fma: 13321,
        shape: clavicle,
      },
      {
        key: 'Scapula',
        name: 'scapula',
        latin: 'Scapula',
        fma: 13394,
        shape: scapula,
        cell: 0.22,
      },
      {
        key: 'Humerus',
        name: 'humerus',
        latin: 'Humerus',
        fma: 13303,
        shape: humerus,
      },
      { key: 'Ulna', name: 'ulna', latin: 'Ulna', fma: 23466, shape: ulna },
      {
        key: 'Radius',
        name: 'radius',
        latin: 'Radius',
        fma: 23463,
        shape: radius,
      },
    ],
  ),
  ...describe({ group: 'Skeleton/Hands', material: 'Bone', cell: 0.2, paired: true }, handBones),
];
