/*
 * Lists the muscles of the neck for one side, as plain strands in body coordinates. Nothing is
 * fitted to bone or skin here, so the numbers have to clear the neighbouring shapes by themselves.
 */
import type { Muscle } from './muscle';

/**
 * Each knot has a position and one thickness, as none of these muscles is a sheet. The two heads
 * of the sternocleidomastoid start apart, at x 1.6 and 5.4, and end almost in the same place near
 * [5.6, 166, 3.6], so move both ends together. The digastric thins to 0.3 at its middle knot,
 * between bellies of 0.55 and 0.45. The two muscles with the thinnest build, this one and the
 * sternohyoid, set a cell of their own.
 */
export const neckMuscles: Muscle[] = [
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
        [5.8, 163.6, 2.4, 0.7],
        [5.6, 166, 3.7, 0.4],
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
    name: 'levator scapulae',
    latin: 'Musculus levator scapulae',
    fma: 32519,
    strands: [
      [
        [2.8, 162.4, 3.4, 0.5],
        [4.4, 156, 4.6, 1.1],
        [7.6, 147.8, 8.2, 0.6],
      ],
    ],
  },
  {
    name: 'semispinalis capitis',
    latin: 'Musculus semispinalis capitis',
    fma: 22832,
    strands: [
      [
        [1.4, 148, 8.4, 0.6],
        [1.7, 156, 5.6, 1.2],
        [1.9, 163, 6.5, 1.4],
        [2, 167.4, 8.8, 0.9],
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
        [2.2, 156, 6.2, 1.3],
        [3.4, 162, 6.4, 1.5],
        [4.6, 166, 6.4, 0.8],
      ],
    ],
  },
];
