import type { Muscle } from './muscle';

export const headMuscles: Muscle[] = [
  {
    name: 'temporalis',
    latin: 'Musculus temporalis',
    fma: 49006,
    isSheet: true,
    strands: [
      [5.5, 171.8, -5.3],
      [6.2, 174, -3.5],
      [6.8, 174.8, -0.8],
      [7.1, 174, 2],
      [7.2, 171.4, 4.2],
    ].map(([x, y, z]) => [
      [x, y, z, 1, 0.14],
      [0.4 * x + 4, 0.5 * y + 84.1, 0.45 * z - 1.5, 1, 0.45],
      [5.7, 165.6, 0.1 * z - 1.8, 0.5, 0.3],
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
        [1.6, 170.4, -9.2, 1.3, 0.2],
        [1.9, 173.5, -8.15, 1.5, 0.2],
        [2.1, 176.6, -6, 1.2, 0.12],
      ],
      [
        [4.2, 170.4, -8.2, 1.1, 0.2],
        [4.2, 173.3, -6.9, 1.3, 0.2],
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
    name: 'orbicularis oris',
    latin: 'Musculus orbicularis oris',
    fma: 46841,
    isSheet: true,
    strands: [
      [
        [-0.2, 162.7, -9.4, 0.55, 0.24],
        [1.5, 162.7, -9.1, 0.6, 0.26],
        [2.7, 161.7, -8.3, 0.55, 0.26],
        [1.5, 160.7, -8.9, 0.6, 0.26],
        [-0.2, 160.6, -9.2, 0.55, 0.24],
      ],
    ],
    cell: 0.2,
  },
  {
    name: 'occipitalis',
    latin: 'Venter occipitalis musculi occipitofrontalis',
    fma: 46759,
    isSheet: true,
    strands: [
      [
        [2.8, 167.6, 9.4, 2.2, 0.12],
        [2.9, 169.8, 10.2, 2.3, 0.22],
        [2.6, 173.6, 9.9, 1.8, 0.1],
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
        [2.6, 158.2, -7.6, 0.9, 0.25],
        [2.7, 159.8, -8, 0.6, 0.3],
        [2.5, 161.3, -8.2, 0.3, 0.25],
      ],
    ],
    cell: 0.2,
  },
];
