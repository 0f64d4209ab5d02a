/*
 * Builds the muscles of the head as strands of knots, each knot holding x, y, z, a width and
 * sometimes a depth. The knots are laid out first, some of them by hand and some through
 * `onSkull`, which fits them to the braincase. The exported list then passes each knot, fitted or
 * not, through `moveInto` with the head's outline, so the order is skull first and skin last.
 * Positions written in the table are therefore only starting points, and the finished knots may
 * lie elsewhere.
 */
import { grow, moveInto, moveTo, smooth } from '../../shapes';
import { braincase } from '../head';
import { headOutline } from '../outline';
import type { Muscle } from './muscle';

/**
 * How far the braincase is grown before knots are laid on it. It is in the same units as the
 * knots, so a larger value lifts the temporalis, frontalis and occipitalis off the bone together.
 */
const LIFT = 0.22;
/**
 * Only the position goes to `moveTo`; width and depth are handed on as they are. Pass all five
 * numbers: a missing depth would come out as undefined, and the default in `headMuscles` would
 * then set it to the width.
 */
const onSkull = ([x, y, z, width, depth]: number[]) => [
  ...moveTo(grow(braincase, LIFT), [x, y, z]),
  width,
  depth,
];

/** The skin over a muscle, and room for the muscle to swell. */
const COVER = 0.26;

/**
 * The temporalis is a fan, with one strand for each point of the smoothed arc. Its depth along z
 * shrinks on the way down: arc points at z -5.3 and 4.2 give middle knots at about -3.89 and 0.39,
 * and last knots at -2.33 and -1.38. The orbicularis oris starts and ends at x = -0.5, past the
 * middle, to go with `crosses`. Its relief peaks at 0.2 where y is 161.65 and falls to about 0.07
 * at 0.16 above or below, so moving the mouth means changing that height too.
 */
const muscles: Muscle[] = [
  {
    name: 'temporalis',
    latin: 'Musculus temporalis',
    fma: 49006,
    isSheet: true,
    strands: smooth(
      [
        [5.5, 171.8, -5.3],
        [6.2, 173.2, -3.5],
        [6.8, 173.8, -0.8],
        [7.1, 173.2, 2],
        [7.2, 171.4, 4.2],
      ],
      2,
    ).map(([x, y, z]) => [
      onSkull([x, y, z, 0.8, 0.2]),
      [0.4 * x + 4, 0.5 * y + 84.1, 0.45 * z - 1.5, 1, 0.36],
      [5.7, 165.6, 0.1 * z - 1.8, 0.5, 0.22],
    ]),
    cell: 0.25,
  },
  {
    name: 'masseter',
    latin: 'Musculus masseter',
    fma: 48996,
    isSheet: true,
    strands: [
      [
        [6.3, 164.8, -3.6, 1.2, 0.3],
        [6.2, 162.6, -2.4, 1.5, 0.62],
        [5.5, 160.2, -1, 1.2, 0.35],
      ],
    ],
    cell: 0.25,
  },
  {
    name: 'frontalis',
    latin: 'Venter frontalis musculi occipitofrontalis',
    fma: 46758,
    isSheet: true,
    strands: [
      [
        [1.7, 170.4, -9.2, 1.2, 0.26],
        onSkull([1.8, 172, -8.6, 1.3, 0.28]),
        onSkull([1.8, 173.8, -7.6, 1.3, 0.24]),
      ],
      [
        [4.1, 170.5, -8.2, 1.1, 0.26],
        onSkull([4.1, 172, -7.4, 1.2, 0.28]),
        onSkull([4, 173.7, -6.4, 1.2, 0.24]),
      ],
    ],
    cell: 0.2,
  },
  {
    name: 'orbicularis oculi',
    latin: 'Musculus orbicularis oculi',
    fma: 46779,
    isSheet: true,
    strands: [
      [
        [1.4, 167.6, -9, 0.75, 0.28],
        [1.5, 168.4, -9, 0.75, 0.28],
        [2.1, 169.3, -9.1, 0.9, 0.28],
        [3.6, 169.8, -8.6, 0.95, 0.28],
        [5, 168.9, -7.4, 0.95, 0.28],
        [5.3, 167, -7, 0.95, 0.28],
        [4.2, 165.6, -7.9, 0.9, 0.28],
        [2.4, 165.7, -8.8, 0.8, 0.28],
        [1.5, 166.7, -9, 0.75, 0.28],
        // The ring's ends lie over each other.
        [1.4, 167.6, -9, 0.75, 0.28],
        [1.5, 168.4, -9, 0.75, 0.28],
      ],
    ],
    cell: 0.2,
  },
  {
    name: 'zygomaticus major',
    latin: 'Musculus zygomaticus major',
    fma: 46810,
    strands: [
      [
        [5.2, 164.4, -6.9, 0.35],
        [4, 163, -7.7, 0.42],
        [2.5, 161.7, -8.2, 0.3],
      ],
    ],
    cell: 0.2,
  },
  {
    name: 'levator labii superioris',
    latin: 'Musculus levator labii superioris',
    fma: 46802,
    strands: [
      [
        [2.5, 164.7, -8.8, 0.35],
        [2.1, 164, -9, 0.42],
        [1.6, 163, -9.2, 0.35],
      ],
    ],
    cell: 0.2,
  },
  {
    name: 'orbicularis oris',
    latin: 'Musculus orbicularis oris',
    fma: 46841,
    isSheet: true,
    strands: [
      [
        [-0.5, 162.4, -9.4, 0.85, 0.3],
        [1.5, 162.3, -9.1, 0.85, 0.3],
        [2.6, 161.7, -8.3, 0.75, 0.3],
        [1.5, 161, -8.9, 0.85, 0.3],
        [-0.5, 160.9, -9.2, 0.85, 0.3],
      ],
    ],
    crosses: true,
    // Closed lips
    relief: (_x, y) => 0.2 * Math.exp(-(((y - 161.65) / 0.16) ** 2)),
    cell: 0.16,
  },
  {
    name: 'occipitalis',
    latin: 'Venter occipitalis musculi occipitofrontalis',
    fma: 46759,
    isSheet: true,
    strands: [
      [
        onSkull([1.7, 167.6, 10, 1, 0.24]),
        onSkull([1.8, 169.8, 10.6, 1.1, 0.3]),
        onSkull([1.7, 172.6, 10.3, 1, 0.24]),
      ],
      [
        onSkull([3.9, 167.8, 8.8, 1, 0.24]),
        onSkull([4.1, 169.9, 9.6, 1.1, 0.3]),
        onSkull([3.8, 172.6, 9.5, 1, 0.24]),
      ],
    ],
    cell: 0.25,
  },
  {
    name: 'buccinator',
    latin: 'Musculus buccinator',
    fma: 46834,
    isSheet: true,
    strands: [
      [
        [4.3, 162, -2.6, 1.2, 0.3],
        [3.9, 161.8, -5.4, 1.3, 0.32],
        [2.6, 161.6, -7.8, 0.7, 0.3],
      ],
    ],
    cell: 0.22,
  },
  {
    name: 'depressor anguli oris',
    latin: 'Musculus depressor anguli oris',
    fma: 46828,
    isSheet: true,
    strands: [
      [
        [3, 158.2, -7.5, 0.8, 0.25],
        [2.9, 159.8, -7.9, 0.6, 0.3],
        [2.6, 161.4, -8.3, 0.35, 0.25],
      ],
    ],
    cell: 0.2,
  },
  {
    name: 'depressor labii inferioris',
    latin: 'Musculus depressor labii inferioris',
    fma: 46815,
    isSheet: true,
    strands: [
      [
        [1.9, 158, -8.4, 0.6, 0.25],
        [1.6, 159.2, -8.8, 0.7, 0.3],
        [1.2, 160.4, -9.1, 0.7, 0.25],
      ],
    ],
    cell: 0.2,
  },
  {
    name: 'mentalis',
    latin: 'Musculus mentalis',
    fma: 46824,
    strands: [
      [
        [0.5, 160, -8.7, 0.35],
        [0.6, 159, -9, 0.5],
        [0.7, 158.1, -9, 0.4],
      ],
    ],
    cell: 0.2,
  },
];

/**
 * A knot without a depth is as deep as it is wide, and from here on each knot has five numbers.
 * The margin given to `moveInto` is the knot's own depth plus the cover: the middle of the
 * masseter asks for 0.62 + 0.26 = 0.88, a zygomaticus knot of 0.35 for 0.61. Thick parts thus sink
 * deeper than thin ones. Entries are copied, so `muscles` keeps its first positions, and `relief`
 * still works with fixed coordinates that are not moved along.
 */
export const headMuscles: Muscle[] = muscles.map((muscle) => ({
  ...muscle,
  strands: muscle.strands.map((strand) =>
    strand.map(([x, y, z, width, depth = width]) => [
      ...moveInto(headOutline, [x, y, z], depth + COVER),
      width,
      depth,
    ]),
  ),
}));
