import { cut, drape, ellipsoid, grow, hose, merge, tube, type Shape } from '../shapes';
import { describe, type Structure } from '../structure';

const leftVentricle = tube(
  [
    [-1.5, 127.2, -2.7, 3.2],
    [-4, 124.7, -4.8, 3.35],
    [-6.2, 122, -6.3, 2],
    [-7.1, 121, -6.9, 1.2],
  ],
  0.8,
);
const leftChamber = tube(
  [
    [-1.3, 127.6, -2.5, 1.9],
    [-4, 124.7, -4.8, 2],
    [-5.7, 122.7, -6, 0.8],
  ],
  0.6,
);

const rightVentricle = merge(
  0.8,
  tube(
    [
      [1.5, 126.2, -4.9, 2.6],
      [-1.2, 123.9, -6.4, 2.55],
      [-4.6, 121.9, -7.3, 1.2],
    ],
    0.8,
  ),
  tube([
    [0.3, 127, -5.9, 2],
    [-1.3, 130, -5.9, 1.45],
  ]),
);
const rightChamber = merge(
  0.5,
  tube(
    [
      [1.6, 126.4, -4.9, 2],
      [-1.2, 123.9, -6.4, 2],
      [-3.9, 122.2, -7.1, 0.7],
    ],
    0.6,
  ),
  tube([
    [0.3, 127, -5.9, 1.4],
    [-1.3, 129.6, -5.9, 0.8],
  ]),
);

const leftAtrium = merge(
  0.7,
  ellipsoid([-0.7, 128.9, 0.3], [3.5, 2.4, 2.2]),
  tube([
    [-3.2, 129.4, -1.2, 1.1],
    [-4.1, 129, -3, 0.75],
  ]),
);
const rightAtrium = merge(
  0.7,
  ellipsoid([3.3, 126.6, -2.4], [2.5, 3.7, 2.7]),
  tube([
    [3, 129, -4, 1.2],
    [1.2, 129.6, -5.2, 0.75],
  ]),
);

export const heartSolid = merge(0.5, leftVentricle, rightVentricle, leftAtrium, rightAtrium);

/** Where the heart beats towards. */
export const HEART_CENTER = [-2.4, 125, -4.2] as const;

const hollow = (wall: Shape, room: Shape, ...others: Shape[]) =>
  cut(wall, 0.15, room, ...others.map((other) => grow(other, 0.07)));

const onHeart = (knots: Parameters<typeof drape>[0]) => tube(drape(knots, heartSolid));

export const heart: Structure[] = [
  ...describe({ group: 'Heart', material: 'Heart' }, [
    {
      key: 'Left_Ventricle',
      name: 'Left ventricle',
      latin: 'Ventriculus sinister',
      fma: 7101,
      shape: hollow(leftVentricle, leftChamber),
      cell: 0.39,
      beats: 0.1,
    },
    {
      key: 'Right_Ventricle',
      name: 'Right ventricle',
      latin: 'Ventriculus dexter',
      fma: 7098,
      shape: hollow(rightVentricle, rightChamber, leftVentricle),
      cell: 0.38,
      beats: 0.1,
    },
    {
      key: 'Left_Atrium',
      name: 'Left atrium',
      latin: 'Atrium sinistrum',
      fma: 7097,
      material: 'Atrium',
      shape: hollow(leftAtrium, grow(leftAtrium, -0.6), leftVentricle),
      cell: 0.32,
      beats: -0.06,
    },
    {
      key: 'Right_Atrium',
      name: 'Right atrium',
      latin: 'Atrium dextrum',
      fma: 7096,
      material: 'Atrium',
      shape: hollow(
        rightAtrium,
        grow(rightAtrium, -0.6),
        rightVentricle,
        leftVentricle,
        leftAtrium,
      ),
      cell: 0.32,
      beats: -0.06,
    },
    {
      key: 'Mitral_Valve',
      name: 'Mitral valve',
      latin: 'Valva mitralis',
      fma: 7235,
      material: 'Cartilage',
      shape: cut(
        ellipsoid([-1.5, 127, -2.4], [1.9, 0.28, 1.7]),
        0.1,
        tube([
          [-1.5, 130, -2.4, 0.35],
          [-1.5, 124, -2.4, 0.35],
        ]),
      ),
      cell: 0.24,
    },
    {
      key: 'Tricuspid_Valve',
      name: 'Tricuspid valve',
      latin: 'Valva tricuspidalis',
      fma: 7234,
      material: 'Cartilage',
      shape: cut(
        ellipsoid([2.1, 126.6, -4.4], [1.6, 1.7, 0.28]),
        0.1,
        tube([
          [2.1, 126.6, -8, 0.35],
          [2.1, 126.6, 0, 0.35],
        ]),
      ),
      cell: 0.24,
    },
  ]),
  ...describe({ group: 'Heart/Coronary arteries', material: 'Artery' }, [
    {
      key: 'Right_Coronary_Artery',
      name: 'Right coronary artery',
      latin: 'Arteria coronaria dextra',
      fma: 50039,
      shape: onHeart([
        [0.6, 129, -6.6, 0.3],
        [2.8, 127.6, -6.8, 0.28],
        [3.8, 124.4, -5.4, 0.26],
        [2.6, 121.8, -4, 0.22],
        [-1, 121, -3.6, 0.16],
      ]),
      cell: 0.24,
    },
    {
      key: 'Anterior_Interventricular_Artery',
      name: 'Anterior interventricular artery',
      latin: 'Ramus interventricularis anterior',
      fma: 3862,
      shape: onHeart([
        [-2.6, 129, -6, 0.3],
        [-3.8, 126.8, -8, 0.26],
        [-5.2, 124, -8.6, 0.22],
        [-6.8, 121.4, -8.6, 0.15],
      ]),
      cell: 0.24,
    },
    {
      key: 'Circumflex_Artery',
      name: 'Circumflex artery',
      latin: 'Ramus circumflexus',
      fma: 3895,
      shape: onHeart([
        [-3, 129, -5.4, 0.28],
        [-5.4, 128, -3.6, 0.26],
        [-6, 126, -1.4, 0.22],
        [-4.8, 123.6, -0.6, 0.15],
      ]),
      cell: 0.24,
    },
  ]),
  ...describe({ group: 'Heart/Great vessels', material: 'Artery' }, [
    {
      key: 'Base_of_aorta',
      name: 'Ascending aorta',
      latin: 'Aorta ascendens',
      fma: 3734,
      shape: hose([
        [-0.6, 128.2, -3.2, 1.2],
        [0.2, 130.4, -3.9, 1.4],
        [1.2, 134, -3.4, 1.3],
        [1, 136.6, -2.4, 1.25],
      ]),
      cell: 0.39,
    },
    {
      key: 'Aortic_Arch',
      name: 'Aortic arch',
      latin: 'Arcus aortae',
      fma: 3768,
      shape: hose([
        [1, 136.4, -2.4, 1.25],
        [0.2, 138.1, -1.2, 1.22],
        [-1.3, 138.4, 0.5, 1.16],
        [-2.2, 136.6, 2.3, 1.12],
      ]),
      cell: 0.39,
    },
    {
      key: 'Pulmonary_Trunk',
      name: 'Pulmonary trunk',
      latin: 'Truncus pulmonalis',
      fma: 8612,
      material: 'Vein',
      shape: merge(
        0.6,
        hose([
          [-1.4, 130.2, -5.8, 1.35],
          [-1.9, 132.4, -4.4, 1.3],
          [-1.9, 133.6, -2.4, 1.2],
        ]),
        hose([
          [-1.9, 133.4, -2.5, 1],
          [-4, 133, -0.6, 0.85],
          [-6.2, 132.2, 0.4, 0.6],
        ]),
        hose([
          [-1.8, 133.4, -2.3, 1],
          [1.4, 133, -0.1, 0.85],
          [5.4, 131.6, 0.6, 0.65],
        ]),
      ),
      cell: 0.39,
    },
    {
      key: 'Pulmonary_Veins',
      name: 'Pulmonary veins',
      latin: 'Venae pulmonales',
      fma: 66643,
      shape: merge(
        0.2,
        tube([
          [-2.6, 129.8, 1, 0.7],
          [-6.4, 131.2, 1.8, 0.5],
        ]),
        tube([
          [-2.6, 128, 1, 0.7],
          [-6.4, 126.8, 2, 0.5],
        ]),
        tube([
          [1.6, 129.8, 1, 0.7],
          [5.6, 130.6, 1.8, 0.5],
        ]),
        tube([
          [1.6, 128, 1, 0.7],
          [5.6, 126.6, 2, 0.5],
        ]),
      ),
      cell: 0.38,
    },
    {
      key: 'Superior_Vena_Cava',
      name: 'Superior vena cava',
      latin: 'Vena cava superior',
      fma: 4720,
      material: 'Vein',
      shape: hose([
        [3.2, 129, -2.2, 1.1],
        [3.5, 133, -2.4, 1.05],
        [3.2, 138.4, -2.8, 1],
      ]),
      cell: 0.39,
    },
    {
      key: 'Inferior_Vena_Cava',
      name: 'Inferior vena cava',
      latin: 'Vena cava inferior',
      fma: 10951,
      material: 'Vein',
      shape: hose([
        [3, 124.4, -1.8, 1.25],
        [2.6, 120, 0, 1.25],
        [2, 112, 0.6, 1.2],
        [1.6, 102.4, 0.8, 1.1],
      ]),
      cell: 0.45,
    },
  ]),
];
