/*
 * Describes the muscles of the arm and hand as data: each one is a set of strands, and each strand
 * a row of knots from one attachment to the other. muscles.ts turns the strands into solids,
 * merges those of one muscle, swells them and lets them give way to neighbours and bones. Most
 * points are body coordinates, with the front at smaller z; those in the hand come from `hand`,
 * and the long tendons follow the joints in `fingers`. Both are read while this list is built, so
 * arm.ts has to be loaded first, and tendons follow when its fingers are changed.
 */
import { fingers, hand } from '../arm';
import type { Muscle } from './muscle';

/**
 * A knot is x, y, z and radius; only the deltoid, with `isSheet`, has width and depth instead.
 * Swelling spares sinews: with 0.55 for the arms, a radius of 0.2 becomes 0.34 and 1.75 becomes
 * 2.3. The finger tendons begin at a knot of their muscle's belly, [25.4, 92, -1] or [26.7, 93,
 * 2.2], so they stay attached only if both copies move together. Flexor tendons pass in front of
 * the finger joints, extensors behind. A small `cell` keeps tendons fine, as the cord holding them
 * is at least 0.85 cells thick in radius: 0.17 at 0.2, but 0.28 at the usual 0.33.
 */
export const armMuscles: Muscle[] = [
  {
    name: 'deltoid',
    latin: 'Musculus deltoideus',
    fma: 32521,
    isRaised: true,
    isSheet: true,
    strands: [
      [
        [13, 148, -2.4, 1.2, 0.4],
        [17.6, 142.4, -3, 1.6, 1],
        [20.6, 134, -1.2, 1.1, 0.9],
        [21.3, 128, 1.2, 0.5, 0.35],
      ],
      [
        [16.4, 148, -1.2, 1.3, 0.4],
        [20.6, 142.4, -2.2, 1.7, 1.1],
        [22.2, 134, -0.2, 1.1, 0.9],
        [21.6, 128, 1.5, 0.5, 0.35],
      ],
      [
        [19.6, 147.6, 1.8, 1.5, 0.4],
        [22.7, 142.4, 1.6, 1.8, 1.1],
        [22.9, 134, 1.8, 1.2, 0.9],
        [21.7, 128, 1.8, 0.5, 0.35],
      ],
      [
        [18, 147.4, 5.6, 1.4, 0.4],
        [21.6, 141.6, 5.6, 1.7, 1.1],
        [22.5, 134, 3.8, 1.1, 0.9],
        [21.6, 128, 2.1, 0.5, 0.35],
      ],
      [
        [13.8, 146, 8.6, 1.2, 0.4],
        [18.6, 140.4, 7.8, 1.6, 1],
        [21.2, 133.6, 4.8, 1, 0.85],
        [21.4, 128, 2.3, 0.5, 0.35],
      ],
    ],
  },
  {
    name: 'biceps brachii',
    latin: 'Musculus biceps brachii',
    fma: 37670,
    isRaised: true,
    strands: [
      [
        [19.7, 141.6, -0.8, 0.35],
        [20.6, 134, -1.7, 1.1],
        [21.4, 126, -2, 1.75],
        [22.2, 119.6, -1.4, 1.15],
        [23.4, 113, -0.6, 0.4],
        [24.2, 108.6, 0.8, 0.3],
      ],
      [
        [15.2, 145.4, -1.6, 0.4],
        [17.6, 138.4, -1.5, 0.8],
        [19.4, 130, -1.6, 1.35],
        [20.4, 124, -1.8, 1.45],
        [21.7, 118.6, -1.2, 0.9],
        [23.2, 113, -0.6, 0.35],
      ],
    ],
  },
  {
    name: 'brachialis',
    latin: 'Musculus brachialis',
    fma: 37667,
    strands: [
      [
        [21.2, 128.6, 0.4, 0.6],
        [22.3, 121, 0.2, 1.9],
        [22.4, 115, -0.2, 1.5],
        [21.9, 110, 1.2, 0.5],
      ],
    ],
  },
  {
    name: 'triceps brachii',
    latin: 'Musculus triceps brachii',
    fma: 37688,
    isRaised: true,
    strands: [
      [
        [15.7, 141.6, 4, 0.5],
        [17.9, 134, 4.9, 1.5],
        [19.5, 126, 5.2, 1.8],
        [20.9, 119.6, 5, 1],
        [21.6, 114, 5, 0.55],
      ],
      [
        [20.5, 139, 3.9, 0.6],
        [22.2, 131, 4.5, 1.6],
        [22.9, 124.4, 4.7, 1.5],
        [22.3, 118.6, 4.9, 0.8],
        [21.7, 114.4, 5, 0.5],
      ],
    ],
  },
  {
    name: 'brachioradialis',
    latin: 'Musculus brachioradialis',
    fma: 38485,
    isRaised: true,
    strands: [
      [
        [23.2, 121.6, 1.6, 0.5],
        [25.1, 114.4, -0.4, 1.2],
        [26.3, 107, -0.9, 1.4],
        [27.3, 99.4, -0.7, 0.75],
        [27.9, 94, -0.4, 0.35],
        [28.4, 89, 0, 0.28],
      ],
    ],
  },
  {
    name: 'extensor carpi radialis',
    latin: 'Musculus extensor carpi radialis longus',
    fma: 38494,
    strands: [
      [
        [24.8, 117.4, 2.4, 0.5],
        [26.4, 110.4, 1.7, 1.2],
        [27, 104, 1.6, 1.1],
        [27.6, 96, 1.5, 0.45],
        [28, 90, 1.5, 0.28],
        [...hand(1.2, 3.2, -0.9), 0.22],
      ],
    ],
  },
  {
    name: 'pronator teres',
    latin: 'Musculus pronator teres',
    fma: 38450,
    strands: [
      [
        [19.9, 115.2, 1.4, 0.5],
        [22, 110.6, -0.7, 1],
        [25.4, 103.4, -0.2, 0.5],
      ],
    ],
  },
  {
    name: 'flexor carpi radialis',
    latin: 'Musculus flexor carpi radialis',
    fma: 38459,
    strands: [
      [
        [20, 114.4, 1.4, 0.5],
        [22.3, 107, -1.4, 1.1],
        [24.4, 100.4, -1.4, 0.85],
        [26, 94, -1.2, 0.32],
        [27.6, 88, -1, 0.25],
      ],
    ],
  },
  {
    name: 'flexor digitorum superficialis',
    latin: 'Musculus flexor digitorum superficialis',
    fma: 38469,
    strands: [
      [
        [20.2, 113.6, 1.8, 0.5],
        [21.9, 105, -0.7, 1.3],
        [23.8, 98, -1, 1.1],
        [25.4, 92, -1, 0.5],
        [26.6, 87.6, -1, 0.4],
      ],
      ...fingers.map((joints, index) => [
        [25.4, 92, -1, 0.3],
        [...hand(0.5 - 0.25 * index, 1, 1), 0.24],
        [...hand(1.5 - 1.1 * index, 6, 0.9), 0.2],
        [joints[0][0], joints[0][1], joints[0][2] - 0.8, 0.2],
        [joints[1][0], joints[1][1], joints[1][2] - 0.75, 0.16],
      ]),
    ],
    cell: 0.2,
  },
  {
    name: 'flexor carpi ulnaris',
    latin: 'Musculus flexor carpi ulnaris',
    fma: 38465,
    strands: [
      [
        [19.9, 113.8, 2.6, 0.5],
        [21, 105.4, 1.2, 1.3],
        [22.5, 98, 0.4, 1],
        [24, 92, -0.2, 0.45],
        [25.4, 87, -0.6, 0.28],
      ],
    ],
  },
  {
    name: 'extensor digitorum',
    latin: 'Musculus extensor digitorum',
    fma: 38500,
    strands: [
      [
        [25.2, 113.6, 3.2, 0.5],
        [25.6, 106.4, 3.7, 1.2],
        [26.1, 99, 3.2, 0.95],
        [26.7, 93, 2.2, 0.42],
        [27.1, 88, 1.7, 0.35],
      ],
      ...fingers.map((joints, index) => [
        [26.7, 93, 2.2, 0.3],
        [...hand(0.5 - 0.2 * index, 0.8, -1), 0.24],
        [...hand(1.5 - 1.1 * index, 6, -0.85), 0.2],
        [joints[0][0], joints[0][1], joints[0][2] + 0.78, 0.2],
        [joints[1][0], joints[1][1], joints[1][2] + 0.66, 0.16],
      ]),
    ],
    cell: 0.2,
  },
  {
    name: 'extensor carpi ulnaris',
    latin: 'Musculus extensor carpi ulnaris',
    fma: 38506,
    strands: [
      [
        [24.6, 113.6, 3.6, 0.5],
        [23.9, 106, 4.3, 1.1],
        [24.4, 98.6, 3.4, 0.8],
        [25.2, 92, 2.2, 0.35],
        [25.7, 87, 1.6, 0.28],
      ],
    ],
  },
  {
    name: 'thenar muscles',
    latin: 'Musculi thenaris',
    fma: 37378,
    strands: [
      [
        [...hand(1.3, 1.6, 0.9), 0.5],
        [...hand(2.9, 3.8, 1.9), 1.3],
        [...hand(4.4, 6.8, 2.2), 0.5],
      ],
      [
        [...hand(0.8, 3, 1), 0.5],
        [...hand(2.2, 5, 1.5), 1],
        [...hand(4, 7, 2), 0.5],
      ],
    ],
    cell: 0.25,
  },
  {
    name: 'interosseous muscles of the hand',
    latin: 'Musculi interossei manus',
    fma: 37426,
    strands: [
      [
        [...hand(2.4, 3.6, 0.6), 0.4],
        [...hand(2.7, 5.8, 0.6), 0.8],
        [...hand(2.7, 9.4, 0.3), 0.3],
      ],
      ...[0.75, -0.25, -1.15].map((across) => [
        [...hand(across, 3.6, 0.1), 0.3],
        [...hand(1.2 * across + 0.1, 6, 0.1), 0.55],
        [...hand(1.5 * across + 0.2, 9.4, 0.1), 0.25],
      ]),
    ],
    cell: 0.22,
  },
  {
    name: 'hypothenar muscles',
    latin: 'Musculi hypothenaris',
    fma: 37379,
    strands: [
      [
        [...hand(-1.4, 1.8, 0.9), 0.45],
        [...hand(-2.3, 4.6, 0.9), 1],
        [...hand(-2.8, 8, 0.7), 0.4],
      ],
    ],
    cell: 0.25,
  },
];
