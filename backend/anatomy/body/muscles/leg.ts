/*
 * Lists the muscles of hip, leg and foot as strands for one side of the body. Those of the thigh
 * and calf are written straight in body coordinates, while the small muscles of the foot are
 * written in the foot's own frame and turned into positions by `foot`. The long toe extensor also
 * takes its ends from the joints in `toes`. Because this happens while the module loads, a change
 * to the foot or toes moves these strands with it, but not the tendons that were typed in as plain
 * numbers.
 */
import { foot, toes } from '../leg';
import type { Muscle } from './muscle';

/**
 * Knots hold four numbers, or five in the sheets, where width and depth differ. Some strands share
 * places that must be edited together: both heads of the gastrocnemius reach [9.4, 13, 5.6], and
 * only the first runs on to the heel. The toe tendons start at [11, 16, -0.9], a knot of their
 * muscle's main strand, and `slice(1)` leaves out the first toe. Each remaining toe needs two
 * joints. In the extensor digitorum brevis, the row [0.7, 0.1] gives x values 1.09, 0.7 and 0.805
 * before `foot` is applied.
 */
export const legMuscles: Muscle[] = [
  {
    name: 'gluteus maximus',
    latin: 'Musculus gluteus maximus',
    fma: 22314,
    isSheet: true,
    strands: [
      [
        [6, 103.4, 8.8, 1.5, 0.6],
        [10.6, 98.4, 9, 2.1, 1.4],
        [15.2, 91, 5, 1.4, 0.4],
      ],
      [
        [4.9, 101.7, 9.5, 1.7, 0.7],
        [9.9, 96.6, 9.8, 2.2, 1.7],
        [15.2, 89.2, 5.3, 1.5, 0.4],
      ],
      [
        [3.8, 99.8, 10, 1.7, 0.7],
        [9.2, 94.6, 10.4, 2.3, 2],
        [15, 87.4, 5.4, 1.5, 0.4],
      ],
      [
        [3, 97.8, 10.3, 1.7, 0.7],
        [8.5, 92.6, 10.6, 2.3, 2.1],
        [14.7, 85.5, 5.2, 1.5, 0.4],
      ],
      [
        [2.4, 95.8, 10.4, 1.7, 0.7],
        [7.8, 90.6, 10.6, 2.3, 2.2],
        [14.2, 83.6, 5, 1.5, 0.4],
      ],
      [
        [2.1, 93.8, 10.2, 1.7, 0.7],
        [7.2, 88.8, 10.2, 2.2, 2.1],
        [13.5, 82, 4.7, 1.4, 0.4],
      ],
      [
        [2, 91.8, 9.8, 1.5, 0.7],
        [6.6, 87, 9.6, 2.1, 2],
        [12.8, 80.4, 4.4, 1.3, 0.4],
      ],
    ],
  },
  {
    name: 'gluteus medius',
    latin: 'Musculus gluteus medius',
    fma: 22315,
    isSheet: true,
    strands: [
      [
        [13, 104.6, -2.6, 1.3, 0.4],
        [14.9, 99.4, -0.8, 1.5, 1.2],
        [15.7, 93, 2, 0.8, 0.5],
      ],
      [
        [13.8, 106.4, 1, 1.6, 0.4],
        [15.1, 99.8, 2, 1.6, 1.3],
        [15.7, 93, 2.4, 0.8, 0.5],
      ],
      [
        [10.8, 106, 5, 1.5, 0.4],
        [13.6, 99.8, 5, 1.6, 1.2],
        [15.6, 93, 2.8, 0.8, 0.5],
      ],
    ],
  },
  {
    name: 'tensor fasciae latae',
    latin: 'Musculus tensor fasciae latae',
    fma: 22423,
    isSheet: true,
    cell: 0.28,
    strands: [
      [
        [13.2, 103.4, -3.8, 0.8, 0.5],
        [15.2, 97.4, -3.6, 1.3, 1.1],
        [16.4, 89.6, -1.8, 1.1, 0.7],
        [17.3, 80, 0.6, 1.5, 0.3],
        [16.7, 66, 0.8, 1.5, 0.28],
        [14.6, 54, 0.4, 1.1, 0.28],
        [12.7, 46, -0.3, 0.7, 0.28],
      ],
    ],
  },
  {
    name: 'sartorius',
    latin: 'Musculus sartorius',
    fma: 22353,
    isSheet: true,
    cell: 0.32,
    strands: [
      [
        [12.8, 102.8, -5.2, 0.5, 0.4],
        [11.8, 94, -7.6, 1.1, 0.6],
        [8.4, 81, -7.2, 1.2, 0.65],
        [4.8, 68, -3, 1.2, 0.65],
        [4.4, 56, 2, 1.1, 0.6],
        [5.4, 49, 3.4, 0.7, 0.4],
        [5.3, 46.4, 1.8, 0.65, 0.25],
        [6.5, 44.2, -0.2, 0.6, 0.22],
        [7.9, 42.4, -1.3, 0.5, 0.2],
      ],
    ],
  },
  {
    name: 'rectus femoris',
    latin: 'Musculus rectus femoris',
    fma: 22430,
    strands: [
      [
        [11.4, 98.6, -3.9, 0.5],
        [12, 91, -5.8, 1.4],
        [11.8, 80, -6.7, 2.2],
        [11, 68, -6.1, 2],
        [10.3, 59.6, -4.6, 0.9],
        [10, 55.4, -3.8, 0.55],
        [9.9, 53.2, -3.2, 0.3],
      ],
    ],
  },
  {
    name: 'vastus lateralis',
    latin: 'Musculus vastus lateralis',
    fma: 22431,
    strands: [
      [
        [15.8, 90, 0.4, 0.6],
        [15.6, 80, -1.2, 2],
        [14.6, 68, -2, 2.3],
        [13.4, 59, -2.4, 1.8],
        [11.6, 54.4, -3, 0.6],
      ],
      [
        [14.8, 88, 3.6, 0.5],
        [15.2, 80, 2.6, 1.4],
        [14.3, 69, 2, 1.6],
        [13.2, 60, 0.6, 1.2],
        [11.8, 54.8, -2.6, 0.5],
      ],
    ],
  },
  {
    name: 'vastus medialis',
    latin: 'Musculus vastus medialis',
    fma: 22432,
    strands: [
      [
        [11.8, 84, -1.8, 0.5],
        [9, 72, -3.8, 1.8],
        [7, 62, -3.2, 2.4],
        [6.8, 56.4, -2.2, 1.9],
        [8.6, 52.6, -3, 0.55],
      ],
    ],
  },
  {
    name: 'adductor longus',
    latin: 'Musculus adductor longus',
    fma: 22454,
    strands: [
      [
        [1.8, 91, -6.2, 0.5],
        [4.8, 84, -4.8, 1.5],
        [8, 76, -2, 1.4],
        [11.2, 68, 0.4, 0.5],
      ],
    ],
  },
  {
    name: 'pectineus',
    latin: 'Musculus pectineus',
    fma: 22440,
    strands: [
      [
        [3.6, 92.8, -5.8, 0.7],
        [7.2, 88.8, -4, 1.3],
        [11.4, 84, 1.2, 0.5],
      ],
    ],
  },
  {
    name: 'gracilis',
    latin: 'Musculus gracilis',
    fma: 43882,
    strands: [
      [
        [1.5, 89.4, -5.4, 0.5],
        [2.6, 79, -2, 1.1],
        [3.8, 66, 1.2, 1],
        [4.8, 55, 3.4, 0.45],
        [5.8, 49, 2.8, 0.32],
        [8, 43.2, 0, 0.28],
      ],
    ],
  },
  {
    name: 'adductor magnus',
    latin: 'Musculus adductor magnus',
    fma: 22459,
    strands: [
      [
        [4.4, 84.6, 0, 1],
        [5.8, 77, 1.8, 2.6],
        [8, 67, 2.2, 2],
        [7.8, 57.4, 2.6, 0.7],
        [7, 52.8, 2.6, 0.35],
      ],
    ],
  },
  {
    name: 'biceps femoris',
    latin: 'Musculus biceps femoris',
    fma: 22356,
    strands: [
      [
        [7.6, 84.8, 4.6, 0.7],
        [10.8, 77, 6.8, 1.7],
        [13.2, 66, 6.2, 2],
        [14, 56, 5, 1.2],
        [13.8, 50, 4.2, 0.5],
        [13.4, 46, 3.6, 0.38],
      ],
    ],
  },
  {
    name: 'semitendinosus',
    latin: 'Musculus semitendinosus',
    fma: 22357,
    strands: [
      [
        [6.9, 84.8, 4.8, 0.7],
        [8.2, 75, 7.6, 1.7],
        [8.2, 65, 7.2, 1.6],
        [7, 56, 6.2, 0.5],
        [6.2, 50, 4.4, 0.32],
        [7.8, 43.2, 0.4, 0.28],
      ],
    ],
  },
  {
    name: 'semimembranosus',
    latin: 'Musculus semimembranosus',
    fma: 22438,
    strands: [
      [
        [6.4, 84, 4, 0.6],
        [5.4, 73, 5, 1.5],
        [5.8, 62.6, 5, 2],
        [6.4, 54, 4.8, 1.2],
        [7, 47.4, 4, 0.4],
      ],
    ],
  },
  {
    name: 'gastrocnemius',
    latin: 'Musculus gastrocnemius',
    fma: 22541,
    strands: [
      [
        [7.4, 53.6, 4.6, 0.6],
        [7.1, 46, 6.1, 1.7],
        [7.5, 38, 7, 2.2],
        [8.6, 31, 6.6, 1.4],
        [9.2, 25, 5.7, 0.6],
        [9.4, 13, 5.6, 0.48],
        [9.2, 5, 7.2, 0.55],
      ],
      [
        [12.2, 53.6, 4.4, 0.6],
        [12.5, 46, 5.9, 1.7],
        [12.3, 39, 6.7, 2],
        [10.9, 32.6, 6.4, 1.3],
        [9.6, 26, 5.7, 0.6],
        [9.4, 13, 5.6, 0.48],
      ],
    ],
  },
  {
    name: 'soleus',
    latin: 'Musculus soleus',
    fma: 22559,
    strands: [
      [
        [13, 43.6, 4.2, 0.8],
        [12.4, 36, 4.5, 2.2],
        [10.4, 28, 4.8, 2.5],
        [9.6, 20.4, 4.8, 1.3],
        [9.4, 14, 5.1, 0.5],
      ],
    ],
  },
  {
    name: 'tibialis anterior',
    latin: 'Musculus tibialis anterior',
    fma: 22532,
    strands: [
      [
        [11.7, 45, -0.6, 0.6],
        [11.6, 38.4, -1.7, 1.4],
        [10.9, 30, -1.7, 1.3],
        [9.7, 20, -1.3, 0.55],
        [8.6, 10.4, -1.7, 0.36],
        [7.6, 5.6, -5.2, 0.32],
      ],
    ],
  },
  {
    name: 'fibularis longus',
    latin: 'Musculus fibularis longus',
    fma: 22539,
    strands: [
      [
        [13.8, 44.8, 2.2, 0.6],
        [14.3, 36.6, 2, 1.2],
        [13.7, 27, 2.6, 1],
        [12.7, 16, 3.8, 0.42],
        [12.2, 7.6, 4.4, 0.35],
        [12.6, 4, 0.6, 0.28],
      ],
    ],
  },
  {
    name: 'extensor digitorum longus',
    latin: 'Musculus extensor digitorum longus',
    fma: 22534,
    strands: [
      [
        [13.1, 44.4, 0.4, 0.5],
        [13.1, 36.6, -0.5, 1.05],
        [12.3, 27, -0.4, 0.95],
        [11, 16, -0.9, 0.37],
        [10.2, 9.8, -2, 0.35],
      ],
      ...toes.slice(1).map((joints) => [
        [11, 16, -0.9, 0.3],
        [10.3, 9, -2.4, 0.26],
        [joints[0][0] - 0.4, 5, joints[0][2] + 6, 0.22],
        [joints[0][0], joints[0][1] + 0.75, joints[0][2], 0.2],
        [joints[1][0], joints[1][1] + 0.6, joints[1][2], 0.16],
      ]),
    ],
    cell: 0.2,
  },
  {
    name: 'flexor digitorum longus',
    latin: 'Musculus flexor digitorum longus',
    fma: 51072,
    strands: [
      [
        [8.2, 38, 2.8, 0.5],
        [7.6, 29, 3.1, 1.2],
        [7.3, 19, 3.3, 0.85],
        [7, 10.6, 3.4, 0.4],
        [6.8, 6, 1.6, 0.3],
      ],
    ],
  },
  {
    name: 'extensor digitorum brevis',
    latin: 'Musculus extensor digitorum brevis',
    fma: 51141,
    strands: [
      [-0.6, 0.5],
      [0.7, 0.1],
      [1.8, 0],
    ].map(([outwards, rise]) => [
      [...foot([1.6, 5, 2.6]), 0.4],
      [...foot([0.7 * outwards + 0.6, 5.3, 5.6]), 0.6],
      [...foot([outwards, 4 + rise, 9.4]), 0.24],
      [...foot([1.15 * outwards, 2.8 + rise, 13]), 0.16],
    ]),
    cell: 0.22,
  },
  {
    name: 'abductor hallucis',
    latin: 'Musculus abductor hallucis',
    fma: 37448,
    strands: [
      [
        [...foot([-1.4, 2.4, -3.4]), 0.5],
        [...foot([-2.5, 2.5, 2.6]), 1],
        [...foot([-3, 2, 9]), 0.55],
        [...foot([-3.4, 1.6, 14]), 0.3],
      ],
    ],
    cell: 0.25,
  },
  {
    name: 'abductor digiti minimi of the foot',
    latin: 'Musculus abductor digiti minimi pedis',
    fma: 37452,
    strands: [
      [
        [...foot([1.5, 2, -3.4]), 0.5],
        [...foot([2.7, 1.8, 2]), 0.9],
        [...foot([3.6, 1.5, 7.4]), 0.6],
        [...foot([4.4, 1.3, 11.6]), 0.3],
      ],
    ],
    cell: 0.25,
  },
  {
    name: 'flexor digitorum brevis',
    latin: 'Musculus flexor digitorum brevis',
    fma: 37450,
    strands: [
      [
        [...foot([0.2, 1.4, -3.2]), 0.6],
        [...foot([0.2, 1.8, 2.4]), 1.1],
        [...foot([0.6, 1.4, 8]), 0.7],
        [...foot([1, 0.9, 12.6]), 0.35],
      ],
    ],
    cell: 0.25,
  },
  {
    name: 'interosseous muscles of the foot',
    latin: 'Musculi interossei pedis',
    fma: 37454,
    strands: [-1.4, -0.1, 1.1, 2.2].map((outwards) => [
      [...foot([0.9 * outwards, 3.8, 7.8]), 0.3],
      [...foot([outwards, 2.9, 10.4]), 0.5],
      [...foot([1.15 * outwards, 1.9, 13.4]), 0.25],
    ]),
    cell: 0.22,
  },
];
