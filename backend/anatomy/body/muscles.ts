import {
  common,
  cut,
  ellipsoid,
  grow,
  half,
  merge,
  smooth,
  tube,
  turn,
  type Knot,
  type Shape,
} from '../shapes';
import { describe, type Structure } from '../structure';

/** A sheet of strands that lie side by side. */
const fan = (...strands: Knot[][]): Shape =>
  merge(
    1.8,
    ...strands.map((strand) =>
      tube(
        smooth(
          strand.map(([x, y, z, r]): Knot => [x, y, z, 1.18 * r]),
          4,
        ),
      ),
    ),
  );
const belly = (...knots: Knot[]): Shape => tube(smooth(knots, 4), 0.4);

const flank = merge(
  3,
  ellipsoid([0, 112, -0.4], [13.6, 14.5, 9.6]),
  ellipsoid([0, 101, 0], [13.9, 8, 9]),
);
const externalOblique = common(
  0.5,
  cut(grow(flank, 0.75), 0.1, grow(flank, -0.6)),
  common(
    0.5,
    half([6.4, 112, 0], [-1, -0.12, 0]),
    common(0.5, half([0, 121.5, 0], [0.25, 1, 0.3]), half([0, 100.5, 0], [0.15, -1, 0.1])),
  ),
);

const rectusAbdominis = merge(
  0.25,
  ...[
    [120.2, 2.5, -9.3],
    [115.2, 2.5, -10],
    [110.2, 2.5, -10.2],
    [101.2, 6.3, -9.6],
  ].map(([y, height, z]) => ellipsoid([3, y, z], [2.75, height, 0.95])),
);

export const muscles: Structure[] = [
  ...describe(
    { group: 'Muscles/Muscles of the trunk', material: 'Muscle', paired: true, hidden: true },
    [
      {
        key: 'Temporalis',
        name: 'temporalis',
        latin: 'Musculus temporalis',
        fma: 49006,
        shape: ellipsoid([7, 167.6, -1.8], [0.9, 3.6, 4]),
        cell: 0.79,
      },
      {
        key: 'Masseter',
        name: 'masseter',
        latin: 'Musculus masseter',
        fma: 48996,
        shape: belly([6.4, 162.6, -3.4, 0.6], [6, 159.6, -2.6, 0.95], [5.3, 157.2, -1.8, 0.6]),
        cell: 0.66,
      },
      {
        key: 'Sternocleidomastoid',
        name: 'sternocleidomastoid',
        latin: 'Musculus sternocleidomastoideus',
        fma: 13407,
        shape: belly(
          [1.5, 144.2, -7, 0.55],
          [3.6, 150, -4.6, 1],
          [5.6, 156.4, -0.2, 1.05],
          [6, 161, 2.8, 0.7],
        ),
        cell: 0.73,
      },
      {
        key: 'Trapezius',
        name: 'trapezius',
        latin: 'Musculus trapezius',
        fma: 9626,
        shape: fan(
          [
            [0.7, 161.6, 7.4, 0.6],
            [4.4, 152, 5.4, 0.9],
            [10, 146.8, 3.6, 0.9],
            [14.6, 146.6, 1.6, 0.6],
          ],
          [
            [0.7, 150, 6.6, 0.6],
            [6, 147.4, 7.2, 0.9],
            [14.6, 146.4, 4.4, 0.6],
          ],
          [
            [0.7, 142, 9.4, 0.5],
            [6, 143.6, 10.2, 0.8],
            [12.6, 143.6, 8, 0.6],
          ],
          [
            [0.7, 133, 10.6, 0.5],
            [5, 138.6, 11, 0.75],
            [9.6, 142, 9.8, 0.6],
          ],
          [
            [0.6, 122, 9.8, 0.4],
            [3.6, 132, 11, 0.6],
            [7.6, 140, 10.4, 0.5],
          ],
        ),
        cell: 0.99,
      },
      {
        key: 'Latissimus_Dorsi',
        name: 'latissimus dorsi',
        latin: 'Musculus latissimus dorsi',
        fma: 13357,
        shape: fan(
          [
            [1, 127, 10, 0.4],
            [8, 128.4, 10.8, 0.7],
            [14.4, 131.6, 7.4, 1.1],
            [18.2, 136, 2.4, 0.6],
          ],
          [
            [1, 119, 9.4, 0.4],
            [8.6, 121, 9.8, 0.7],
            [14.6, 127.4, 6.6, 1.1],
            [18, 135, 2.2, 0.6],
          ],
          [
            [1.4, 110, 7.4, 0.4],
            [8.6, 113, 8.6, 0.65],
            [14, 122, 5.8, 1],
            [17.8, 134, 2, 0.6],
          ],
          [
            [6, 105.6, 7.8, 0.4],
            [11, 112, 7.6, 0.6],
            [14.2, 121, 5, 0.9],
            [17.6, 133, 1.8, 0.6],
          ],
        ),
        cell: 1.1,
      },
      {
        key: 'Pectoralis_Major',
        name: 'pectoralis major',
        latin: 'Musculus pectoralis major',
        fma: 9627,
        shape: fan(
          [
            [4, 143.6, -7.4, 0.6],
            [10, 142.4, -6.6, 1.1],
            [18.6, 135.4, -0.4, 0.6],
          ],
          [
            [1.6, 140.6, -8.6, 0.7],
            [8.6, 139.2, -8.6, 1.35],
            [18.6, 134.4, -0.4, 0.6],
          ],
          [
            [1.6, 136.8, -9.8, 0.7],
            [8, 135.4, -9.9, 1.4],
            [15, 135.6, -5, 1.3],
            [18.6, 133.4, -0.4, 0.6],
          ],
          [
            [1.8, 132.8, -10.6, 0.7],
            [8, 131.4, -10.4, 1.3],
            [14.4, 133.6, -5.4, 1.2],
            [18.6, 132.4, -0.4, 0.6],
          ],
          [
            [3, 129, -10.8, 0.6],
            [9, 129.2, -10, 0.95],
            [14, 132.4, -5.4, 0.95],
            [18.6, 132, -0.4, 0.5],
          ],
        ),
        cell: 0.99,
      },
      {
        key: 'Rectus_Abdominis',
        name: 'rectus abdominis',
        latin: 'Musculus rectus abdominis',
        fma: 9628,
        shape: rectusAbdominis,
        cell: 0.88,
      },
      {
        key: 'External_Oblique',
        name: 'external oblique',
        latin: 'Musculus obliquus externus abdominis',
        fma: 13335,
        shape: externalOblique,
        cell: 0.78,
      },
    ],
  ),
  ...describe(
    { group: 'Muscles/Muscles of the arms', material: 'Muscle', paired: true, hidden: true },
    [
      {
        key: 'Deltoid',
        name: 'deltoid',
        latin: 'Musculus deltoideus',
        fma: 32521,
        shape: merge(
          0.9,
          belly([12.6, 145.4, -3.2, 0.7], [18, 140.4, -2.4, 1.9], [20.1, 127.6, 0.9, 0.6]),
          belly([17, 146.2, 1.4, 0.8], [20.8, 140, 2, 1.8], [20.4, 127.4, 1.7, 0.6]),
          belly([13, 143.6, 8, 0.7], [18.2, 139.6, 6.4, 1.9], [20.1, 127.6, 2.7, 0.6]),
        ),
        cell: 0.92,
      },
      {
        key: 'Biceps_Brachii',
        name: 'biceps brachii',
        latin: 'Musculus biceps brachii',
        fma: 37670,
        shape: belly(
          [17.2, 138.4, -0.8, 0.6],
          [18.8, 130, -1.4, 1.5],
          [20, 121, -1.5, 2],
          [21.4, 113.4, -0.8, 1],
          [23, 107.6, 0.4, 0.4],
        ),
        cell: 0.88,
      },
      {
        key: 'Triceps_Brachii',
        name: 'triceps brachii',
        latin: 'Musculus triceps brachii',
        fma: 37688,
        shape: merge(
          0.6,
          belly(
            [16.4, 138, 4.6, 0.7],
            [18.2, 128, 4.6, 1.9],
            [20, 117, 4.2, 1.4],
            [20.6, 112.2, 4, 0.6],
          ),
          belly(
            [19.8, 136, 3.6, 0.7],
            [20.8, 126, 4.2, 1.7],
            [21, 116, 4, 1.2],
            [20.6, 112.2, 4, 0.6],
          ),
        ),
        cell: 0.88,
      },
      {
        key: 'Brachioradialis',
        name: 'brachioradialis',
        latin: 'Musculus brachioradialis',
        fma: 38485,
        shape: belly(
          [22, 117, 1, 0.6],
          [24.2, 109, -0.4, 1.4],
          [25.5, 100, -0.7, 1],
          [27, 88, 0, 0.32],
        ),
        cell: 0.75,
      },
      {
        key: 'Flexors_of_Forearm',
        name: 'flexors of the forearm',
        latin: 'Musculi flexores antebrachii',
        fma: 37371,
        shape: merge(
          0.4,
          belly(
            [19.4, 111.4, 0.8, 0.6],
            [21.2, 104, -0.7, 1.6],
            [23.4, 95, -0.7, 1],
            [25.6, 86.6, -0.3, 0.35],
          ),
          belly(
            [19.4, 111, 1.6, 0.6],
            [20.6, 103, 1.2, 1.5],
            [22.4, 94, 0.8, 0.9],
            [24.2, 86.4, 0.3, 0.35],
          ),
        ),
        cell: 0.77,
      },
      {
        key: 'Extensors_of_Forearm',
        name: 'extensors of the forearm',
        latin: 'Musculi extensores antebrachii',
        fma: 37372,
        shape: merge(
          0.4,
          belly(
            [23.8, 111.4, 2.6, 0.6],
            [24.8, 103.4, 3, 1.35],
            [25.7, 94, 2.3, 0.85],
            [26.2, 86.6, 1.7, 0.35],
          ),
          belly(
            [23, 110.4, 3.4, 0.5],
            [22.8, 102, 3.7, 1.2],
            [23.8, 93, 3, 0.75],
            [24.8, 86, 2, 0.3],
          ),
        ),
        cell: 0.77,
      },
    ],
  ),
  ...describe(
    { group: 'Muscles/Muscles of the legs', material: 'Muscle', paired: true, hidden: true },
    [
      {
        key: 'Gluteus_Maximus',
        name: 'gluteus maximus',
        latin: 'Musculus gluteus maximus',
        fma: 22314,
        shape: turn(ellipsoid([8.2, 93.4, 7.8], [5.4, 8.4, 3.4]), [8.2, 93.4, 7.8], [0, 18, 30]),
        cell: 1.1,
      },
      {
        key: 'Gluteus_Medius',
        name: 'gluteus medius',
        latin: 'Musculus gluteus medius',
        fma: 22315,
        shape: turn(ellipsoid([13.2, 98, 2.8], [1.8, 6, 5.2]), [13.2, 98, 2.8], [0, -20, -12]),
        cell: 0.99,
      },
      {
        key: 'Rectus_Femoris',
        name: 'rectus femoris',
        latin: 'Musculus rectus femoris',
        fma: 22430,
        shape: belly(
          [11.2, 97.4, -4, 0.6],
          [11.8, 86, -4.6, 1.9],
          [11.6, 72, -4.2, 2.2],
          [10.8, 60, -3.4, 1.4],
          [10.3, 53.4, -2.9, 0.6],
        ),
        cell: 0.99,
      },
      {
        key: 'Vastus_Lateralis',
        name: 'vastus lateralis',
        latin: 'Musculus vastus lateralis',
        fma: 22431,
        shape: belly(
          [16, 88.4, 0.4, 0.8],
          [16.2, 76, -0.4, 2.6],
          [14.8, 62, -0.8, 2.4],
          [12.8, 54.4, -1.6, 1.1],
          [11.4, 52, -2.2, 0.5],
        ),
        cell: 1.06,
      },
      {
        key: 'Vastus_Medialis',
        name: 'vastus medialis',
        latin: 'Musculus vastus medialis',
        fma: 22432,
        shape: belly(
          [11.2, 82, -0.8, 0.8],
          [9.2, 70, -1.9, 2],
          [7.8, 58.6, -1.5, 2.2],
          [7.8, 53.6, -1.4, 1.4],
          [9, 51.2, -2.2, 0.5],
        ),
        cell: 1.01,
      },
      {
        key: 'Sartorius',
        name: 'sartorius',
        latin: 'Musculus sartorius',
        fma: 22353,
        shape: belly(
          [13, 102, -4.8, 0.5],
          [11, 90, -6.2, 0.85],
          [7.8, 76, -4.6, 0.9],
          [5.6, 62, -0.8, 0.85],
          [5.8, 51, 1.8, 0.7],
          [7.6, 44, 0, 0.35],
        ),
        cell: 0.79,
      },
      {
        key: 'Adductor_Magnus',
        name: 'adductor magnus',
        latin: 'Musculus adductor magnus',
        fma: 22459,
        shape: belly(
          [4.8, 84, 0.6, 1],
          [6.6, 77, 1, 2.7],
          [8, 66, 1.6, 2],
          [8, 56, 2.2, 0.8],
          [7.4, 51.8, 2.2, 0.4],
        ),
        cell: 1.01,
      },
      {
        key: 'Biceps_Femoris',
        name: 'biceps femoris',
        latin: 'Musculus biceps femoris',
        fma: 22356,
        shape: belly(
          [7.6, 84, 4.8, 0.8],
          [11, 72, 5.4, 2],
          [12.8, 60, 5, 1.7],
          [13.6, 50.6, 4.2, 0.8],
          [13.4, 44.6, 3.4, 0.4],
        ),
        cell: 0.97,
      },
      {
        key: 'Semitendinosus',
        name: 'semitendinosus',
        latin: 'Musculus semitendinosus',
        fma: 22357,
        shape: belly(
          [6.8, 84, 4.8, 0.8],
          [7.2, 72, 5.6, 2],
          [7.2, 60, 5.4, 1.6],
          [6.6, 50, 4.4, 0.6],
          [7.2, 43.6, 1.2, 0.35],
        ),
        cell: 0.97,
      },
      {
        key: 'Gastrocnemius',
        name: 'gastrocnemius',
        latin: 'Musculus gastrocnemius',
        fma: 22541,
        shape: merge(
          0.5,
          belly(
            [7.8, 51.6, 4.2, 0.6],
            [7.4, 43, 6, 2.2],
            [8.2, 34, 5.4, 1.7],
            [9, 24, 4.5, 0.6],
            [9.4, 5.4, 5, 0.5],
          ),
          belly(
            [12.4, 51.6, 4.2, 0.6],
            [12.4, 43.6, 5.9, 2],
            [11, 35, 5.3, 1.5],
            [9.2, 25, 4.6, 0.55],
          ),
        ),
        cell: 0.97,
      },
      {
        key: 'Soleus',
        name: 'soleus',
        latin: 'Musculus soleus',
        fma: 22559,
        shape: belly(
          [13, 42.6, 3.6, 0.7],
          [12.2, 35, 3.2, 1.9],
          [10.4, 27, 3, 2],
          [9.3, 17, 3.8, 0.8],
          [9.3, 11, 4.4, 0.5],
        ),
        cell: 0.92,
      },
      {
        key: 'Tibialis_Anterior',
        name: 'tibialis anterior',
        latin: 'Musculus tibialis anterior',
        fma: 22532,
        shape: belly(
          [11.8, 43.4, -0.9, 0.6],
          [11.4, 36, -1.6, 1.5],
          [10.6, 26, -1.6, 1.2],
          [9, 14, -1.5, 0.45],
          [7.8, 7, -3, 0.32],
        ),
        cell: 0.77,
      },
    ],
  ),
];
