/*
 * Shapes the skull, jaw, teeth, brain and eyes in one frame and lists them as entries with shared
 * group and material. The pieces depend on each other by position: the skull is hollowed by the
 * cavity that holds the brain, and the jaw by a row of teeth. The brain case and face are also
 * used uncut, slightly grown, as the solid under the skin.
 */
import {
  ball,
  block,
  both,
  carve,
  common,
  cut,
  ellipsoid,
  grow,
  half,
  merge,
  tube,
  type Shape,
} from '../shapes';
import { describe } from '../structure';

/** The inside of the skull; the brain fills it. */
export const CRANIAL_CAVITY = ellipsoid([0, 170, 1.6], [6.2, 6.4, 8]);

/**
 * Its size less that of CRANIAL_CAVITY gives the thickness of the bone: 7.4 - 6.2 is 1.2 at the
 * sides, and at the top 177.8 - 176.4 is 1.4. Change the two together.
 */
const braincase = merge(
  2,
  ellipsoid([0, 170.2, 1.6], [7.4, 7.6, 9.3]),
  ellipsoid([0, 164.8, 1.5], [5.2, 3.2, 6.5]),
);

const face = merge(
  1.6,
  ellipsoid([0, 163.8, -4.6], [5, 5, 3.9]),
  ellipsoid([0, 160.6, -6.2], [2.9, 2.1, 2.5]),
  both(
    tube([
      [0.6, 167.3, -7.9, 0.8],
      [3.2, 168, -7.4, 0.9],
      [5.7, 166.6, -5, 0.8],
    ]),
  ),
  both(
    tube([
      [3.6, 162.3, -7, 1.1],
      [5.6, 162.8, -5.2, 1],
      [6.7, 164, -1.5, 0.55],
      [6.9, 164.6, 1.4, 0.6],
    ]),
  ),
  tube([
    [0, 167.2, -8, 0.9],
    [0, 165.2, -8.7, 0.7],
  ]),
);

const mastoid = both(ellipsoid([5.6, 161.6, 2.8], [1.2, 2, 1.5]));

/**
 * All bone is merged before anything is cut. The face reaches back into the cavity, so hollowing
 * the brain case first would let the face fill part of it again. The last tube starts inside the
 * cavity and leaves below the bone, which opens the way for the cord.
 */
const skull = cut(
  merge(1.4, braincase, face, mastoid),
  0.5,
  CRANIAL_CAVITY,
  both(ellipsoid([3.1, 165, -7.7], [1.95, 1.75, 3.6])),
  // The opening of the nose.
  merge(
    0.8,
    ellipsoid([0, 163.6, -8.4], [0.7, 1.4, 3.6]),
    both(ellipsoid([0.65, 162.4, -8.2], [0.75, 0.8, 3.4])),
  ),
  // Room for the temples' muscles and, below, for the spinal cord.
  both(ellipsoid([8.1, 165.6, -3.4], [1.9, 3.4, 3.1])),
  tube([
    [0, 166, 2.2, 1.5],
    [0, 158, 2.2, 1.7],
  ]),
);

/** Teeth along an arch: narrow in front, broad behind. */
function teeth(y: number, radius: number, depth: number): Shape {
  const row = Array.from({ length: 7 }, (_, index) => {
    // Angles run from 0.11 beside the middle to 1.34 at the back. With radius 2.75 the first tooth
    // sits at x 0.31, about its own half width of 0.32, so it meets its mirror image without a
    // gap.
    const angle = 0.11 + index * 0.205;
    const size = index < 3 ? 0.32 : 0.42;
    const center = [radius * Math.sin(angle) * 1.02, y, -5 - depth * Math.cos(angle)] as const;
    return block(center, [size, 0.52, 0.9 * size], 0.16);
  });
  return both(merge(0, ...row));
}

/**
 * The first two tubes share the knot at [5, 157.7, -1.2], which joins the body of the jaw to its
 * rising branch. The teeth cut out at the end nearly match those of Lower_Teeth; move one row and
 * the other must follow.
 */
const jaw = cut(
  merge(
    1,
    both(
      tube(
        [
          [0, 155.7, -8.2, 1.15],
          [2, 155.9, -7.4, 1.05],
          [3.9, 156.6, -4.6, 1],
          [5, 157.7, -1.2, 0.95],
        ],
        0.5,
      ),
    ),
    both(
      tube([
        [5, 157.7, -1.2, 0.95],
        [5.4, 160.5, -0.3, 0.8],
        [5.6, 163, 0.7, 0.65],
      ]),
    ),
    both(
      tube([
        [5.1, 158.8, -2, 0.8],
        [5.3, 162, -2.7, 0.4],
      ]),
    ),
    ellipsoid([0, 154.9, -8.6], [1.3, 0.9, 0.9]),
  ),
  0.2,
  teeth(157.5, 2.8, 3.2),
);

/** Folds of the brain's surface. */
const folds = (x: number, y: number, z: number) => {
  const a = Math.sin(1.9 * x + 1.6 * Math.sin(1.1 * y + 0.4 * z));
  const b = Math.sin(1.7 * z + 1.5 * Math.sin(1.2 * x + 0.7 * y));
  const c = Math.sin(1.8 * y + 1.4 * Math.sin(1.0 * z + 0.6 * x));
  // Grooves follow the lines where the three waves cancel out. There the depth is 0.34; where the
  // sum is 0.5 it is already down to about 0.08. The same 0.34 is handed to carve as the limit, so
  // both numbers must change together.
  const ridge = Math.abs(a + b + c);
  return 0.34 * Math.exp(-3 * ridge);
};

const cerebrum = merge(
  1.2,
  ellipsoid([0, 170.7, 1.4], [5.95, 5.65, 7.7]),
  both(ellipsoid([4.2, 167.3, -1], [2.1, 2.3, 4.4])),
);
/**
 * Carving comes before halving, so the flat inner face stays free of folds. It stands at x 0.16,
 * which leaves a cleft of 0.32 to the other side. The last ellipsoid makes room for the
 * cerebellum.
 */
const hemisphere = cut(
  common(0.5, carve(cerebrum, folds, 0.34), half([0.16, 0, 0], [-1, 0, 0])),
  0.5,
  ellipsoid([0, 164.3, 4.6], [5.4, 2.3, 4.3]),
);
const cerebellum = carve(
  merge(0.8, both(ellipsoid([2.2, 164.6, 4.9], [2.6, 1.9, 2.4]))),
  (_x, y, z) => 0.1 * Math.sin(7 * y + 2 * z),
  0.1,
);

/**
 * Values in an entry take the place of the shared ones, as with the material of the teeth. The
 * iris reaches forward to z -7.72 and the eyeball to -7.65, so the iris shows by 0.07.
 */
export const head = [
  ...describe({ group: 'Skeleton/Skull', material: 'Bone' }, [
    { key: 'Skull', name: 'Skull', latin: 'Cranium', fma: 46565, shape: skull, cell: 0.56 },
    { key: 'Mandible', name: 'Mandible', latin: 'Mandibula', fma: 52748, shape: jaw, cell: 0.54 },
    {
      key: 'Upper_Teeth',
      name: 'Upper teeth',
      latin: 'Dentes maxillares',
      material: 'Tooth',
      shape: teeth(158.5, 2.75, 3.25),
      cell: 0.3,
    },
    {
      key: 'Lower_Teeth',
      name: 'Lower teeth',
      latin: 'Dentes mandibulares',
      material: 'Tooth',
      shape: teeth(157.45, 2.7, 3.1),
      cell: 0.3,
    },
  ]),
  ...describe({ group: 'Nervous system', material: 'Nerve' }, [
    {
      key: 'Cerebral_Hemisphere',
      name: 'cerebral hemisphere',
      latin: 'Hemispherium cerebri',
      fma: 61817,
      shape: hemisphere,
      cell: 0.45,
      paired: true,
    },
    {
      key: 'Cerebellum',
      name: 'Cerebellum',
      latin: 'Cerebellum',
      fma: 67944,
      shape: cerebellum,
      cell: 0.42,
    },
    {
      key: 'Brainstem',
      name: 'Brainstem',
      latin: 'Truncus encephali',
      fma: 79876,
      shape: tube(
        [
          [0, 167.5, 0.8, 1.2],
          [0, 165.5, 1, 1.5],
          [0, 163, 1.9, 1.05],
          [0, 160.5, 2.3, 0.75],
        ],
        0.6,
      ),
      cell: 0.45,
    },
    {
      key: 'Iris',
      name: 'iris',
      latin: 'Iris',
      fma: 58235,
      material: 'Iris',
      shape: cut(
        ellipsoid([3.1, 165, -7.56], [0.62, 0.62, 0.16]),
        0,
        tube([
          [3.1, 165, -9, 0.24],
          [3.1, 165, -5, 0.24],
        ]),
      ),
      cell: 0.12,
      paired: true,
    },
    {
      key: 'Eyeball',
      name: 'eyeball',
      latin: 'Bulbus oculi',
      fma: 12513,
      material: 'Eye',
      shape: ball([3.1, 165, -6.4], 1.25),
      cell: 0.3,
      paired: true,
    },
  ]),
];

/** For the skin to lie on. */
export const headSolid = merge(2, grow(braincase, 0.6), grow(face, 0.7));
