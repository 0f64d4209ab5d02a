/*
 * Models the outside of the body as blended solids in one frame, with x sideways, y upwards from
 * the ground and z falling towards the front. Arms, legs, digits and ears are drawn at positive x
 * and mirrored with both where they are joined. The constants are built while the module loads.
 * The envelope leaves out head and digits; createSkin puts them back, adds the caller's muscles
 * and ends the result at the ground.
 */
import {
  both,
  cut,
  ellipsoid,
  grow,
  half,
  hose,
  merge,
  strap,
  tube,
  type Shape,
  type StrapKnot,
} from '../shapes';
import { fingers, hand, thumb } from './arm';
import { braincase } from './head';
import { foot, toes } from './leg';

/** Sections of an upright part: height, depth of the middle, half width and half depth. */
const upright = (...sections: [y: number, z: number, width: number, depth: number][]): Shape =>
  strap(
    sections.map(([y, z, width, depth]): StrapKnot => [0, y, z, width, depth]),
    [0, 0, 1],
    4,
  );

/** What the muscles of the trunk lie on. */
export const wall = upright(
  [144, 1.2, 6.4, 7],
  [141, 0.6, 10, 8.6],
  [135, 0, 12.7, 9.9],
  [128, -0.2, 13.8, 10.2],
  [121, -0.4, 13.5, 9.4],
  [114, -0.8, 11.9, 8.2],
  [107, -0.8, 11.2, 7.5],
  [101, -0.4, 11, 7.2],
  [97, 0, 9.6, 6.6],
);

/**
 * The outer side of the trunk, to be kept wider than the wall so that muscles fit between. At
 * height 128 the half widths are 15.9 and 13.8, which leaves 2.1 at each side.
 */
const trunk = upright(
  [148, 2.6, 7.4, 6.4],
  [145, 2, 12.6, 8],
  [141, 1.2, 15.6, 10.2],
  [135, 0.6, 16.5, 12.1],
  [128, 0.4, 15.9, 12.3],
  [120, 0.1, 14.5, 11.7],
  [112, -0.1, 13.7, 10.9],
  [106, 0.1, 14.5, 10.7],
  [100, 0.8, 16, 11.2],
  [94, 1.6, 16.9, 11.5],
  [89, 2, 16, 10.6],
);

/** Chest and shoulder blades. */
const masses = merge(
  2,
  both(ellipsoid([7, 138, 4.4], [9, 12, 8.8]), 1),
  both(ellipsoid([7.4, 136.6, -3.6], [8.8, 8.6, 8.1]), 1),
);

/**
 * The lowest upright section, at 146, lies below the trunk's top section at 148, so the two
 * overlap. The last hose runs down to x 16.6, beside the arm's first section, and so carries the
 * slope of the neck out to the shoulder.
 */
const neck = merge(
  3,
  // Over the collar bones.
  both(
    hose([
      [3, 146.6, -6.2, 1.7],
      [10, 148, -4.4, 1.6],
      [16, 147.6, 0.4, 2],
    ]),
  ),
  upright([164, 3.2, 5.6, 5.2], [157, 1.9, 6.1, 5.9], [151, 1.6, 6.2, 6.1], [146, 2.2, 8, 6.6]),
  both(
    hose([
      [2.4, 158, 5, 3.6],
      [6.4, 151.4, 5, 3.7],
      [12.6, 147.4, 3.6, 3.9],
      [16.6, 145, 2.6, 4],
    ]),
    0.5,
  ),
);

/**
 * The first section spans x 11.4 to 22.2 and so begins well inside the trunk. Without that overlap
 * the shoulder would lose its hold.
 */
const armOutline = strap(
  [
    [16.8, 143.6, 2, 5.4, 5.4],
    [19.4, 139, 1.9, 5, 5.6],
    [20.3, 132, 1.8, 4.7, 5.3],
    [21.2, 125, 1.6, 4.3, 4.9],
    [22, 118.4, 1.8, 4, 4.2],
    [22.8, 113, 2.2, 4.1, 3.9],
    [23.6, 107, 1.5, 4.5, 4],
    [25, 100, 1.1, 3.9, 3.4],
    [26.2, 93, 0.8, 3.1, 2.5],
    [27, 88, 0.5, 2.8, 1.9],
  ],
  [0, 0, 1],
);

/**
 * The results of hand are spread in front of the sizes, so they must be exactly three coordinates.
 * The web of the thumb ends at thumb[1], where the thumb's own outline starts.
 */
const handOutline = merge(
  0.9,
  strap(
    [
      [...hand(0, -0.6, 0), 2.7, 1.8],
      [...hand(0.2, 2.4, 0.1), 3.2, 1.7],
      [...hand(0, 6, 0.1), 3.8, 1.5],
      [...hand(-0.1, 8.4, 0.1), 3.8, 1.3],
    ],
    [0, 0.1, -1],
  ),
  hose(
    [
      [...hand(1.6, 2.2, 0.8), 1.6],
      [...hand(3.6, 5, 1.6), 1.5],
      [...thumb[1], 1.3],
    ],
    4,
  ),
);
/**
 * Each joint is a tenth of the starting radius thinner than the one before: 0.98, 0.882, 0.784 and
 * so on. The thumb skips its first joint, which the hand covers.
 */
const fingerOutlines = [
  ...fingers.map((joints, index) => ({
    joints,
    radius: index === 3 ? 0.84 : 0.98,
  })),
  { joints: thumb.slice(1), radius: 1.15 },
].map(({ joints, radius }) =>
  hose(
    joints.map((joint, index) => [...joint, radius * (1 - 0.1 * index)] as const),
    4,
  ),
);

/**
 * The inner edge stays on its own side of the middle: at the top 8.6 - 7.8 leaves 0.8 before x
 * reaches 0.
 */
const legOutline = strap(
  [
    [8.6, 92, 2, 7.8, 10],
    [9.3, 85, 1.6, 8.2, 9.6],
    [10.1, 76, 1.1, 8, 8.9],
    [10.4, 67, 0.8, 7.2, 7.8],
    [10.1, 59, 0.8, 5.8, 6.6],
    [9.9, 52, 0.7, 5.2, 5.9],
    [9.9, 46, 1.3, 5, 5.5],
    [10.2, 39, 2.3, 5.4, 5.9],
    [10.2, 33, 2.6, 5.2, 5.7],
    [9.8, 25, 2.4, 4.3, 4.7],
    [9.5, 16, 2.1, 3.3, 3.7],
    [9.4, 9, 1.8, 3.3, 3.8],
  ],
  [0, 0, 1],
);

/**
 * From heel to ball the sections grow wider and flatter, from 2.6 by 3.1 to 4.6 by 1.6. The
 * ellipsoid sits at the first section's place along the foot and rounds off the heel.
 */
const footOutline = merge(
  1.6,
  strap(
    [
      [...foot([0.2, 3.4, -4.6]), 2.6, 3.1],
      [...foot([0.2, 4, 0]), 2.9, 4],
      [...foot([0.1, 3.9, 4.4]), 3.5, 3.1],
      [...foot([0.3, 2.7, 9]), 4.3, 2.3],
      [...foot([0.5, 1.9, 13]), 4.6, 1.6],
    ],
    [0, 1, 0],
  ),
  ellipsoid(foot([0.2, 2.6, -4.6]), [2.8, 2.8, 2.6]),
);
const toeOutlines = toes.map((joints, index) =>
  tube(
    joints.map((joint) => [joint[0], joint[1] - 0.1, joint[2], index ? 0.92 : 1.5] as const),
    0.4,
  ),
);

/** The body without its head, fingers and toes: what its muscles fill. */
export const envelope = merge(
  2.6,
  merge(3, neck, trunk, masses),
  both(merge(3, armOutline, handOutline)),
  both(merge(2, legOutline, footOutline)),
);

const ear = merge(
  0.25,
  // Its rim, the fold inside it, and the knob before the opening.
  hose([
    [6.9, 167.9, 1.4, 0.34],
    [7.3, 169.8, 1.5, 0.36],
    [7.9, 170.7, 2.8, 0.38],
    [8.4, 169.8, 4.2, 0.36],
    [8.3, 167.8, 4.5, 0.36],
    [7.8, 165.9, 3.6, 0.38],
    [7.3, 164.6, 2.3, 0.5],
    [7, 165, 1.5, 0.4],
  ]),
  hose([
    [7.5, 169.4, 2.4, 0.3],
    [7.7, 168.4, 3.4, 0.32],
    [7.4, 166.6, 2.9, 0.3],
  ]),
  strap(
    [
      [7.4, 169.6, 2.8, 1.4, 0.34],
      [7.4, 167.6, 3, 1.7, 0.34],
      [7.1, 165.4, 2.5, 1.1, 0.34],
    ],
    [1, 0, -0.35],
  ),
  ellipsoid([7, 166.8, 1.2], [0.4, 0.55, 0.35]),
);

/**
 * The order matters: the hollows for the eyes are cut from the head before the lids are added, as
 * the same cut made later would also take the front of the lids. The nostrils are likewise cut
 * from the nose alone.
 */
const face = merge(
  0.35,
  cut(
    merge(
      1.6,
      grow(braincase, 0.85),
      upright(
        [172, -1.4, 7.2, 7.6],
        [169, -1.8, 7.4, 7.5],
        [166, -2.2, 7.3, 7.4],
        [163, -2.8, 6.8, 6.9],
        [160.8, -3.4, 5.6, 6],
        [159.2, -4.6, 3.9, 4.2],
        [158.7, -5.4, 2.2, 2.2],
      ),
      both(ellipsoid([4.5, 161.6, -1], [1.8, 3.2, 3.2]), 0.3),
      both(ellipsoid([4.5, 165, -5.7], [1.9, 1.5, 1.8]), 0.3),
      hose([
        [1.6, 169.8, -8.9, 0.5],
        [3.4, 170.2, -8.3, 0.55],
        [5.2, 169.2, -6.8, 0.5],
      ]),
      hose([
        [-1.6, 169.8, -8.9, 0.5],
        [-3.4, 170.2, -8.3, 0.55],
        [-5.2, 169.2, -6.8, 0.5],
      ]),
      ellipsoid([0, 158.9, -8.3], [2, 1.4, 1.5]),
    ),
    1.2,
    both(ellipsoid([3.1, 167.8, -9.9], [1.8, 0.95, 1.45])),
  ),
  // Nose.
  cut(
    merge(
      0.9,
      hose([
        [0, 169.2, -8.7, 0.75],
        [0, 167.2, -9.6, 0.78],
        [0, 165.6, -10.6, 0.85],
        [0, 164.9, -10.8, 0.95],
      ]),
      both(ellipsoid([1, 164.7, -9.8], [0.78, 0.75, 0.95]), 0.2),
    ),
    0.2,
    both(ellipsoid([0.6, 163.75, -10], [0.3, 0.4, 0.5])),
  ),
  // Closed lids.
  both(
    merge(
      0.3,
      ellipsoid([3.15, 167.7, -7.4], [1.7, 1, 1.45]),
      ellipsoid([3.15, 166.9, -7.25], [1.5, 0.75, 1.4]),
    ),
  ),
  // Lips.
  hose([
    [-2.6, 161.85, -8.85, 0.22],
    [-1.2, 162.45, -9.42, 0.38],
    [0, 162.35, -9.62, 0.4],
    [1.2, 162.45, -9.42, 0.38],
    [2.6, 161.85, -8.85, 0.22],
  ]),
  hose([
    [-2.5, 161.7, -8.85, 0.2],
    [-1.2, 161.1, -9.3, 0.42],
    [0, 161, -9.5, 0.46],
    [1.2, 161.1, -9.3, 0.42],
    [2.5, 161.7, -8.85, 0.2],
  ]),
);
/** What the muscles of the head fill. */
export const headOutline = face;

/** The whole surface of the body, around its muscles. */
export function createSkin(muscles: Shape): Shape {
  const digits = [...fingerOutlines, ...toeOutlines].map((shape) => both(shape));
  // Digits join the envelope with a small blend, because a wide one would fuse neighbouring
  // fingers and toes. The wider 1.8 then applies only between the finished body, the finished head
  // and the muscles.
  const whole = merge(
    1.8,
    merge(0.3, envelope, ...digits),
    merge(0.5, headOutline, both(ear)),
    muscles,
  );
  const floor = half([0, 0, 0], [0, -1, 0]);
  // The larger of two distances is inside only where both are, so a point within a sole but below
  // height 0 drops out. The box can stay as it was, since this step only takes away.
  return { box: whole.box, at: (x, y, z) => Math.max(whole.at(x, y, z), floor.at(x, y, z)) };
}
