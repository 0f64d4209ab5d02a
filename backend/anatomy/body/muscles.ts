import {
  boxDistance,
  boxesMeet,
  carve,
  grow,
  merge,
  mirror,
  smoothMax,
  slopeAt,
  smooth,
  strap,
  tube,
  type Knot,
  type Shape,
  type StrapKnot,
} from '../shapes';
import { describe, type Structure } from '../structure';
import { arm, fingers, hand } from './arm';
import { head } from './head';
import { leg, toes } from './leg';
import { envelope, wall } from './outline';
import { headSolid } from './head';

/** A muscle by its heads: each a strand from origin to insertion. */
interface Muscle {
  name: string;
  latin: string;
  fma: number;
  strands: (readonly number[])[][];
  /** Flat, and lying on the body like a cloth. */
  isSheet?: boolean;
  cell?: number;
  relief?: (x: number, y: number, z: number) => number;
}

const HEAD: Muscle[] = [
  {
    name: 'temporalis',
    latin: 'Musculus temporalis',
    fma: 49006,
    isSheet: true,
    strands: [
      [
        [5.9, 173.4, -4.4, 1, 0.2],
        [6.6, 169.6, -3.8, 0.9, 0.5],
        [5.6, 165.8, -2.4, 0.5, 0.3],
      ],
      [
        [6.9, 174.2, -0.6, 1.2, 0.2],
        [7.1, 170, -2, 1, 0.5],
        [5.7, 165.8, -1.8, 0.5, 0.3],
      ],
      [
        [7.1, 171.6, 3.2, 1.2, 0.2],
        [7.1, 168.8, -0.2, 0.8, 0.45],
        [5.7, 165.8, -1.2, 0.4, 0.3],
      ],
    ],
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
        [1.6, 170.4, -9.2, 1.3, 0.2],
        [1.9, 173.6, -8.5, 1.5, 0.2],
        [2.1, 176.6, -6, 1.2, 0.12],
      ],
      [
        [4.2, 170.4, -8.2, 1.1, 0.2],
        [4.3, 173.4, -7.2, 1.3, 0.2],
        [4.1, 176, -5, 1, 0.12],
      ],
    ],
    cell: 0.25,
  },
  {
    name: 'orbicularis oculi',
    latin: 'Musculus orbicularis oculi',
    fma: 46779,
    isSheet: true,
    strands: [
      [
        [1.2, 167.6, -9, 0.6, 0.2],
        [2, 169.4, -9, 0.7, 0.2],
        [3.7, 170, -8.5, 0.8, 0.2],
        [5.2, 168.9, -7, 0.85, 0.2],
        [5.5, 166.9, -6.5, 0.85, 0.2],
        [4.2, 165.2, -7.5, 0.8, 0.2],
        [2.4, 165.5, -8.7, 0.7, 0.2],
        [1.2, 167.4, -9, 0.6, 0.2],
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
        [2.7, 165.4, -8.5, 0.4],
        [2.1, 164, -8.9, 0.42],
        [1.5, 162.8, -9.1, 0.3],
      ],
    ],
    cell: 0.2,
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
        [2.6, 158.2, -7.6, 0.9, 0.25],
        [2.7, 159.8, -8, 0.6, 0.3],
        [2.5, 161.3, -8.2, 0.3, 0.25],
      ],
    ],
    cell: 0.2,
  },
  {
    name: 'sternocleidomastoid',
    latin: 'Musculus sternocleidomastoideus',
    fma: 13407,
    strands: [
      [
        [1.6, 146.8, -6.9, 0.4],
        [3.4, 151.4, -4.9, 0.9],
        [5, 157.6, -1.5, 1.15],
        [5.8, 163.6, 2.2, 0.9],
        [5.6, 166, 3.6, 0.5],
      ],
      [
        [5.4, 147.9, -6.6, 0.5],
        [5, 152, -4, 0.85],
        [5.4, 157.6, -0.8, 0.9],
      ],
    ],
  },
  {
    name: 'sternohyoid',
    latin: 'Musculus sternohyoideus',
    fma: 13341,
    strands: [
      [
        [1.1, 147.2, -5.8, 0.45],
        [1.1, 152.6, -5, 0.6],
        [0.9, 157.4, -4.7, 0.4],
      ],
    ],
    cell: 0.25,
  },
  {
    name: 'digastric muscle',
    latin: 'Musculus digastricus',
    fma: 46291,
    strands: [
      [
        [0.9, 157.6, -7.6, 0.4],
        [1.6, 157.5, -5.6, 0.55],
        [2.4, 157.8, -3.6, 0.3],
        [4, 160, -0.4, 0.45],
        [5, 163.6, 2.6, 0.35],
      ],
    ],
    cell: 0.25,
  },
  {
    name: 'scalene muscles',
    latin: 'Musculi scaleni',
    fma: 13385,
    strands: [
      [
        [2.6, 160, 1.6, 0.5],
        [3.8, 154, 1, 1],
        [5.6, 148.4, -1.4, 0.6],
      ],
      [
        [2.8, 161, 2.8, 0.5],
        [4.6, 154.6, 3, 1.1],
        [7, 148.4, 2, 0.6],
      ],
    ],
  },
  {
    name: 'splenius capitis',
    latin: 'Musculus splenius capitis',
    fma: 22653,
    strands: [
      [
        [0.9, 149, 9.4, 0.6],
        [2.2, 156, 7.2, 1.5],
        [3.4, 162, 6.8, 1.6],
        [4.6, 166, 6.4, 0.8],
      ],
    ],
  },
];

const TRUNK: Muscle[] = [
  {
    name: 'trapezius',
    latin: 'Musculus trapezius',
    fma: 9626,
    isSheet: true,
    strands: [
      [
        [1, 167.4, 9.8, 0.8, 0.25],
        [3.4, 157.4, 7, 1.6, 0.5],
        [7.6, 151.6, 4.6, 1.6, 0.6],
        [14, 148.9, 1, 1.2, 0.3],
      ],
      [
        [0.8, 159, 8.4, 1.6, 0.3],
        [4.4, 153.6, 7.6, 1.8, 0.6],
        [10.6, 150, 5.4, 1.8, 0.6],
        [17, 148.4, 3.4, 1.3, 0.3],
      ],
      [
        [0.8, 152.6, 10, 1.6, 0.3],
        [6, 150, 9.8, 1.8, 0.6],
        [12, 148.4, 8.2, 1.6, 0.5],
        [16.6, 147.8, 5.4, 1, 0.3],
      ],
      [
        [0.8, 147.4, 11.4, 1.7, 0.3],
        [6, 147, 11.8, 1.7, 0.6],
        [13.4, 146.8, 8.8, 1.1, 0.35],
      ],
      [
        [0.8, 141.6, 12.3, 1.8, 0.3],
        [5, 143.4, 12.4, 1.7, 0.5],
        [10.4, 145.8, 10.4, 1, 0.35],
      ],
      [
        [0.8, 135, 12.5, 1.8, 0.3],
        [4, 139, 12.6, 1.6, 0.45],
        [8.6, 144.6, 11.2, 1, 0.35],
      ],
      [
        [0.7, 126.6, 11.9, 1, 0.25],
        [2.6, 134, 12.6, 1.5, 0.4],
        [7.4, 143.4, 11.4, 0.8, 0.35],
      ],
    ],
  },
  {
    name: 'latissimus dorsi',
    latin: 'Musculus latissimus dorsi',
    fma: 13357,
    isSheet: true,
    strands: [
      [
        [1, 128, 12, 1.6, 0.25],
        [7.4, 130.6, 11.6, 2, 0.45],
        [14, 133.4, 7.6, 1.6, 0.8],
        [17.4, 137.4, 1.6, 0.8, 0.4],
      ],
      [
        [1, 122.4, 10.9, 2, 0.22],
        [7.6, 125.8, 11, 2.2, 0.45],
        [14.4, 131, 7, 1.7, 0.9],
        [17.4, 137, 1.4, 0.8, 0.4],
      ],
      [
        [1.2, 116, 9.7, 2, 0.2],
        [8, 120.6, 10, 2.2, 0.42],
        [14.6, 128.4, 6, 1.7, 0.95],
        [17.3, 136.6, 1.2, 0.8, 0.4],
      ],
      [
        [2.4, 109.4, 9, 2, 0.18],
        [8.6, 115.4, 9, 2.2, 0.4],
        [14.6, 125.6, 5, 1.6, 0.9],
        [17.2, 136.2, 1, 0.8, 0.4],
      ],
      [
        [6.6, 107.4, 8.8, 1.4, 0.2],
        [11.4, 114, 7, 1.8, 0.4],
        [14.8, 124, 3.8, 1.3, 0.8],
        [17.1, 135.8, 0.8, 0.8, 0.4],
      ],
    ],
  },
  {
    name: 'infraspinatus',
    latin: 'Musculus infraspinatus',
    fma: 32546,
    isSheet: true,
    strands: [
      [
        [8, 142, 11, 1.2, 0.35],
        [13, 143, 9, 1.2, 0.8],
        [19.2, 143.8, 3.8, 0.6, 0.4],
      ],
      [
        [8, 138.4, 11, 1.6, 0.35],
        [13, 140.4, 8.6, 1.3, 0.9],
        [19.2, 143.2, 3.8, 0.6, 0.4],
      ],
      [
        [9, 134.4, 10.6, 1.3, 0.35],
        [13.2, 138, 8, 1.1, 0.8],
        [19.1, 142.6, 3.8, 0.6, 0.4],
      ],
    ],
  },
  {
    name: 'teres major',
    latin: 'Musculus teres major',
    fma: 32550,
    strands: [
      [
        [9.6, 132, 10.4, 0.7],
        [13.4, 134.8, 8, 1.5],
        [16.8, 137, 3.6, 1.2],
        [18.8, 137.4, 0.8, 0.5],
      ],
    ],
  },
  {
    name: 'erector spinae',
    latin: 'Musculus erector spinae',
    fma: 71302,
    strands: [
      [
        [2, 93, 10, 0.6],
        [2.5, 101, 8.2, 1.7],
        [2.9, 110, 6.8, 2],
        [3.1, 120, 7.9, 1.7],
        [3, 132, 9.8, 1.3],
        [2.4, 143, 9.4, 1.1],
        [1.8, 150, 8, 0.8],
      ],
    ],
  },
  {
    name: 'pectoralis major',
    latin: 'Musculus pectoralis major',
    fma: 9627,
    isSheet: true,
    strands: [
      [
        [8.4, 148, -6, 1.4, 0.4],
        [12.6, 144.6, -6.4, 1.5, 0.9],
        [19.3, 137.2, -0.6, 0.7, 0.4],
      ],
      [
        [3.6, 146.6, -7.6, 1.6, 0.4],
        [9.4, 143, -7.9, 1.7, 1],
        [15.4, 139.8, -4.7, 1.3, 1.1],
        [19.3, 136.8, -0.6, 0.7, 0.4],
      ],
      [
        [1.6, 142.6, -8.9, 1.8, 0.4],
        [8.4, 139.8, -9.3, 1.8, 1.2],
        [15, 138.6, -5.5, 1.3, 1.3],
        [19.3, 136.4, -0.6, 0.7, 0.4],
      ],
      [
        [1.7, 138.4, -10, 1.8, 0.4],
        [8.2, 136.4, -10, 1.8, 1.3],
        [14.8, 137.2, -6.1, 1.3, 1.4],
        [19.3, 136, -0.6, 0.7, 0.4],
      ],
      [
        [1.9, 134.4, -10.8, 1.8, 0.4],
        [8, 133.2, -10.3, 1.7, 1.2],
        [14.4, 135.8, -6.5, 1.3, 1.4],
        [19.2, 135.6, -0.6, 0.7, 0.4],
      ],
      [
        [3.4, 131, -11, 1.2, 0.35],
        [8.8, 131.3, -9.9, 1.2, 0.85],
        [14.2, 134.4, -6.5, 1.1, 1.1],
        [19.2, 135.2, -0.6, 0.6, 0.4],
      ],
    ],
  },
  {
    name: 'serratus anterior',
    latin: 'Musculus serratus anterior',
    fma: 13397,
    isSheet: true,
    strands: [
      [
        [12.4, 138, 5, 1.2, 0.4],
        [13.9, 136.4, 0, 1.1, 0.6],
        [12.2, 134, -6, 0.4, 0.25],
      ],
      [
        [13, 135.6, 5.4, 1.2, 0.4],
        [14.6, 133.2, 0, 1.1, 0.6],
        [12.9, 130.6, -5.9, 0.4, 0.25],
      ],
      [
        [13.2, 133, 6, 1.2, 0.4],
        [15, 130, 0.4, 1.1, 0.6],
        [13.6, 127.2, -5, 0.4, 0.25],
      ],
      [
        [13, 130.6, 6.8, 1.2, 0.4],
        [14.9, 126.8, 1.2, 1.1, 0.6],
        [14.1, 124, -3.6, 0.4, 0.25],
      ],
      [
        [12.4, 128.4, 7.6, 1.2, 0.4],
        [14.6, 124, 2.6, 1, 0.55],
        [14.4, 121, -1.6, 0.4, 0.25],
      ],
    ],
  },
  {
    name: 'rectus abdominis',
    latin: 'Musculus rectus abdominis',
    fma: 9628,
    isSheet: true,
    strands: [
      [
        [4.3, 130.8, -10.7, 2.8, 0.35],
        [3.6, 124, -10.7, 3, 0.7],
        [3.4, 116, -10, 2.9, 0.9],
        [3.3, 108, -9.3, 2.8, 0.9],
        [2.7, 100, -8.9, 2.3, 0.85],
        [1.5, 92.6, -7.4, 1.1, 0.45],
      ],
    ],
    relief: (_x, y) =>
      0.5 * [126.6, 120.4, 114.2].reduce((sum, at) => sum + Math.exp(-(((y - at) / 0.5) ** 2)), 0),
  },
  {
    name: 'external oblique',
    latin: 'Musculus obliquus externus abdominis',
    fma: 13335,
    isSheet: true,
    strands: [
      [
        [11.6, 130, -7.4, 1.3, 0.3],
        [8.8, 122.6, -9.2, 1.8, 0.45],
        [6.9, 116, -9.4, 1.2, 0.3],
      ],
      [
        [13.2, 126.6, -5.2, 1.3, 0.3],
        [11.2, 118.4, -7.4, 2, 0.55],
        [7, 109.6, -8.9, 1.4, 0.3],
      ],
      [
        [14, 122.8, -2.4, 1.3, 0.3],
        [12.6, 114, -5.2, 2, 0.65],
        [8, 104.4, -8.4, 1.5, 0.3],
      ],
      [
        [13.6, 105.4, -3.4, 0.9, 0.3],
        [10.4, 100.4, -6.9, 1.7, 0.34],
        [5, 95.4, -8, 1.2, 0.3],
      ],
      [
        [14, 119.4, 1.2, 1.3, 0.3],
        [13.7, 111.4, -1.8, 2, 0.75],
        [12, 104.4, -6, 1.4, 0.3],
      ],
      [
        [13, 117, 4.6, 1.2, 0.3],
        [13.6, 110.8, 1.8, 1.8, 0.75],
        [13.8, 106.8, -1.4, 1.4, 0.35],
      ],
      [
        [11.4, 115.4, 6.8, 1.2, 0.3],
        [12.7, 110.8, 4.8, 1.5, 0.65],
        [13, 107.4, 2.4, 1.2, 0.35],
      ],
    ],
  },
  {
    name: 'iliopsoas',
    latin: 'Musculus iliopsoas',
    fma: 64918,
    strands: [
      [
        [2.8, 119, 3.6, 0.6],
        [4, 110, 2.4, 1.6],
        [6, 101, -0.6, 1.8],
        [8.9, 94.4, -3.4, 1.4],
        [12, 86, 2.2, 0.5],
      ],
      [
        [9.8, 104, 1, 1],
        [9, 98.6, -1.6, 1.6],
        [9.4, 94, -3.6, 1.2],
      ],
    ],
  },
];

const ARM: Muscle[] = [
  {
    name: 'deltoid',
    latin: 'Musculus deltoideus',
    fma: 32521,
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
        [...hand(1.5, 1.8, 0.9), 0.5],
        [...hand(2.9, 4, 1.9), 1.35],
        [...hand(4.3, 6.6, 2.3), 0.5],
      ],
    ],
    cell: 0.25,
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

const LEG: Muscle[] = [
  {
    name: 'gluteus maximus',
    latin: 'Musculus gluteus maximus',
    fma: 22314,
    isSheet: true,
    strands: [
      [
        [6, 103.4, 8.8, 1.5, 0.6],
        [10.6, 98.4, 9, 2.1, 1.4],
        [15.2, 91, 5, 1.4, 0.7],
      ],
      [
        [3.8, 99.8, 10, 1.7, 0.7],
        [9.2, 94.6, 10.4, 2.3, 2],
        [15, 87.4, 5.4, 1.5, 0.8],
      ],
      [
        [2.4, 95.8, 10.4, 1.7, 0.7],
        [7.8, 90.6, 10.6, 2.3, 2.2],
        [14.2, 83.6, 5, 1.5, 0.8],
      ],
      [
        [2, 91.8, 9.8, 1.5, 0.7],
        [6.6, 87, 9.6, 2.1, 2],
        [12.8, 80.4, 4.4, 1.3, 0.7],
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
    strands: [
      [
        [13.2, 103.4, -3.8, 0.8, 0.5],
        [15.2, 97.4, -3.6, 1.3, 1.1],
        [16.4, 89.6, -1.8, 1.1, 0.7],
        [17.3, 80, 0.6, 1.5, 0.3],
        [16.7, 66, 0.8, 1.5, 0.28],
        [14.6, 54, 0.4, 1.1, 0.28],
        [13.1, 47.2, -0.2, 0.8, 0.28],
      ],
    ],
  },
  {
    name: 'sartorius',
    latin: 'Musculus sartorius',
    fma: 22353,
    isSheet: true,
    strands: [
      [
        [12.8, 102.8, -5.2, 0.5, 0.4],
        [11.8, 94, -7.6, 1.1, 0.6],
        [8.4, 81, -7.2, 1.2, 0.65],
        [4.8, 68, -3, 1.2, 0.65],
        [4.4, 56, 2, 1.1, 0.6],
        [5.6, 49, 3.4, 0.7, 0.4],
        [8, 43.6, -0.4, 0.6, 0.25],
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
        [10, 54, -3.6, 0.6],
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
        [9.6, 26, 5.7, 0.55],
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
        [11, 16, -0.9, 0.45],
        [10.2, 9.8, -2, 0.4],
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
      [
        [11.6, 5.4, -1.6, 0.4],
        [11.8, 5, -5, 0.75],
        [11.6, 3.8, -9, 0.3],
      ],
    ],
    cell: 0.25,
  },
];

/** The furrow that stays between muscles, and what lies over them. */
const FURROW = 0.05;
const FAT = 0.35;

const isBone = ({ material }: Structure) => material === 'Bone';
const bones = [...arm, ...leg, ...head].filter(isBone).map(({ shape }) => shape);
const under = merge(1, envelope, grow(headSolid, 1));

function toShape({ strands, isSheet, relief }: Muscle): Shape {
  const parts = strands.map((strand) =>
    isSheet
      ? strap(strand as unknown as StrapKnot[], ([x, y, z]) => slopeAt(under, [x, y, z], 0.5))
      : tube(smooth(strand as unknown as Knot[], 5)),
  );
  const solid = merge(isSheet ? 1 : 0.35, ...parts);
  return relief ? carve(solid, relief, 0.5) : solid;
}

/**
 * Fills the room between bones and skin: each muscle swells until it meets another one, or what it lies on, and a
 * furrow stays between them.
 */
function pack(raw: Shape, swell: number, others: Shape[]): Shape {
  const swollen = grow(raw, swell);
  const near = others.filter((other) => other !== raw && boxesMeet(swollen.box, other.box));
  return {
    box: swollen.box,
    at(x, y, z) {
      const own = raw.at(x, y, z);
      if (own > swell + 1) return own - swell;
      let nearest = own + 1;
      for (const other of near) {
        if (boxDistance(other.box, x, y, z) < nearest) {
          nearest = Math.min(nearest, other.at(x, y, z));
        }
      }
      const distance = smoothMax(own - swell, (own - nearest) / 2 + FURROW, 0.3);
      return distance > 1 ? distance : smoothMax(distance, under.at(x, y, z) + FAT, 0.4);
    },
  };
}

const GROUPS = [
  {
    group: 'Muscles/Muscles of the head and neck',
    muscles: HEAD,
    cell: 0.33,
    swell: 0.15,
  },
  {
    group: 'Muscles/Muscles of the trunk',
    muscles: TRUNK,
    cell: 0.36,
    swell: 0.5,
  },
  {
    group: 'Muscles/Muscles of the arms',
    muscles: ARM,
    cell: 0.33,
    swell: 0.55,
  },
  {
    group: 'Muscles/Muscles of the legs',
    muscles: LEG,
    cell: 0.42,
    swell: 0.55,
  },
].map(({ muscles, ...rest }) => ({
  ...rest,
  muscles: muscles.map((muscle) => ({ muscle, raw: toShape(muscle) })),
}));
const raws = GROUPS.flatMap(({ muscles }) => muscles.map(({ raw }) => raw));
const everything = [...raws, ...raws.map(mirror), ...bones, wall];

export const muscles: Structure[] = GROUPS.flatMap(({ group, cell, swell, muscles }) =>
  describe(
    { group, material: 'Muscle', cell, paired: true },
    muscles.map(({ muscle, raw }) => ({
      key: muscle.name.replaceAll(' ', '_').replace(/(^|_)\w/g, (letter) => letter.toUpperCase()),
      name: muscle.name,
      latin: muscle.latin,
      fma: muscle.fma,
      shape: pack(raw, swell, everything),
      cell: muscle.cell ?? cell,
      fibres: muscle,
    })),
  ),
);
