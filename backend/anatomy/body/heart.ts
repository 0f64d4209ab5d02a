import {
  add,
  common,
  cross,
  cut,
  drape,
  ellipsoid,
  giveRoom,
  grow,
  half,
  merge,
  normalize,
  scale,
  shell,
  tube,
  type Knot,
  type Shape,
  type Vec,
} from '../shapes';
import { describe, type Fibres, type Structure } from '../structure';
import { greatVessels, greatVesselSolids } from './great-vessels';

// The heart's own axis runs from its base, behind and to the right, to its tip in front and to the left.

const leftVentricle = tube(
  [
    [-1.7, 134.8, -1.7, 3],
    [-3.4, 133, -3.2, 3.55],
    [-5.2, 131.2, -4.8, 3],
    [-6.9, 129.5, -6.3, 1.9],
    [-7.5, 128.9, -6.8, 1.3],
  ],
  0.9,
);
const leftVentricleRoom = merge(
  0.7,
  tube(
    [
      [-1.7, 135, -1.6, 1.9],
      [-3.3, 133.1, -3.1, 2.2],
      [-5, 131.4, -4.6, 1.6],
      [-6.2, 130.2, -5.7, 0.75],
    ],
    0.6,
  ),
  // The way out, to the aorta.
  tube([
    [-2.2, 134.2, -3, 1.2],
    [-0.3, 137.2, -3.7, 1.1],
  ]),
);

const rightVentricle = merge(
  1.1,
  tube(
    [
      [2.3, 132.6, -4.4, 2.5],
      [0.2, 131.3, -5.9, 2.6],
      [-2.8, 130.1, -6.9, 2.1],
      [-5.7, 129.2, -7.4, 1.2],
    ],
    0.9,
  ),
  tube(
    [
      [-0.2, 132.6, -6.6, 2.2],
      [-1.4, 135.6, -6.8, 1.75],
      [-1.9, 137.6, -6, 1.45],
    ],
    0.6,
  ),
);
const rightVentricleRoom = merge(
  0.7,
  tube(
    [
      [2.3, 132.8, -4.4, 1.9],
      [0.2, 131.5, -5.9, 2],
      [-2.7, 130.3, -6.9, 1.5],
      [-5, 129.5, -7.3, 0.6],
    ],
    0.6,
  ),
  tube([
    [-0.2, 132.8, -6.6, 1.6],
    [-1.4, 135.6, -6.8, 1.25],
    [-2, 138.4, -5.6, 1.1],
  ]),
);

const leftAtrium = merge(
  0.9,
  ellipsoid([-0.6, 136.3, 1.1], [3.7, 2.5, 2.1]),
  tube([
    [-3.4, 136.9, -0.6, 1.3],
    [-4.5, 137, -2.8, 1],
    [-4.2, 136.6, -4.4, 0.65],
  ]),
);
const rightAtrium = merge(
  0.9,
  ellipsoid([4, 134, -1.9], [2.6, 3.6, 2.8]),
  tube([
    [3.7, 136.6, -3.6, 1.5],
    [2.6, 137.4, -5.2, 1.1],
    [1.2, 137, -6, 0.65],
  ]),
);

const chambers = [leftVentricle, rightVentricle, leftAtrium, rightAtrium];
const heartSolid = merge(1, ...chambers);
const rooms = merge(
  0,
  leftVentricleRoom,
  rightVentricleRoom,
  grow(leftAtrium, -0.8),
  grow(rightAtrium, -0.5),
);

/** The walls of one chamber: its part of the whole heart, without the rooms. */
function wallOf(chamber: Shape): Shape {
  const reach = (other: Shape) => grow(other, 0.6);
  const others = chambers.filter((other) => other !== chamber).map(reach);
  return cut(common(0.1, heartSolid, giveRoom(reach(chamber), others, 0.02)), 0.2, rooms);
}

const onHeart = (knots: Knot[], sunk = 0.2) => tube(drape(knots, heartSolid, sunk));

/** Flaps that meet in the middle of an opening and hang into the room behind it. */
function valve(center: Vec, way: Vec, radius: number, flaps: number): Shape {
  const along = (share: number) => add(center, scale(way, share));
  const tip = along(1);
  const cone = tube([
    [...center, radius],
    [...tip, 0.3 * radius],
  ]);
  const side = normalize(cross(way, [1, 0, 0]));
  const other = normalize(cross(way, side));
  const slits = Array.from({ length: flaps }, (_, index) => {
    const angle = (2 * Math.PI * index) / flaps + 0.4;
    const outwards = add(scale(side, Math.cos(angle)), scale(other, Math.sin(angle)));
    return tube([
      [...tip, 0.12 * radius],
      [...add(tip, scale(outwards, 3 * radius)), 0.3 * radius],
    ]);
  });
  const ring = half(along(0.15), scale(way, -1));
  return cut(common(0.05, shell(cone, 0.22), ring), 0.1, ...slits);
}

const anteriorGroove: Knot[] = [
  [-3.2, 136.4, -6.6, 0.26],
  [-3.5, 134.6, -7.6, 0.25],
  [-4, 132.4, -8.4, 0.23],
  [-5.4, 130.4, -8.6, 0.2],
  [-7, 128.6, -8, 0.14],
];
const rightGroove: Knot[] = [
  [0.8, 136.4, -5.6, 0.26],
  [2.4, 135, -6.6, 0.25],
  [3.8, 132.6, -5.8, 0.24],
  [3.8, 130.8, -3.8, 0.22],
  [1.6, 130, -2, 0.18],
  [-1.4, 129.6, -3, 0.14],
];
const leftGroove: Knot[] = [
  [-3.2, 136.4, -6.4, 0.25],
  [-5, 135.6, -4.4, 0.24],
  [-5.6, 134.8, -2, 0.22],
  [-4.6, 133.6, 0, 0.18],
  [-2.6, 132.2, 0.4, 0.13],
];
const fatter = (knots: Knot[], radius: number) => knots.map(([x, y, z]): Knot => [x, y, z, radius]);

/** Fibres wind around the ventricles. */
const SPIRAL: Fibres = {
  strands: [
    [
      [-0.6, 136.6, -2.4, 3],
      [-3, 133.2, -4.4, 3.4],
      [-7.2, 128.6, -7.2, 3],
    ],
  ],
  twist: 1.5,
};

export const heart: Structure[] = [
  ...describe({ group: 'Heart/Chambers', material: 'Heart', cell: 0.22, beats: true }, [
    {
      key: 'Left_Ventricle',
      name: 'Left ventricle',
      latin: 'Ventriculus sinister',
      fma: 7101,
      shape: wallOf(leftVentricle),
      fibres: SPIRAL,
    },
    {
      key: 'Right_Ventricle',
      name: 'Right ventricle',
      latin: 'Ventriculus dexter',
      fma: 7098,
      shape: wallOf(rightVentricle),
      fibres: SPIRAL,
    },
    {
      key: 'Left_Atrium',
      name: 'Left atrium',
      latin: 'Atrium sinistrum',
      fma: 7097,
      material: 'Atrium',
      shape: wallOf(leftAtrium),
    },
    {
      key: 'Right_Atrium',
      name: 'Right atrium',
      latin: 'Atrium dextrum',
      fma: 7096,
      material: 'Atrium',
      shape: wallOf(rightAtrium),
    },
    {
      key: 'Papillary_Muscles',
      name: 'Papillary muscles',
      latin: 'Musculi papillares',
      fma: 12227,
      material: 'Atrium',
      cell: 0.14,
      shape: merge(
        0.1,
        tube([
          [-5.9, 130.2, -4.2, 0.75],
          [-4, 132.2, -3, 0.36],
        ]),
        tube([
          [-5, 130, -6.6, 0.75],
          [-3.8, 132.4, -4.6, 0.36],
        ]),
        tube([
          [-3.6, 129.6, -7, 0.6],
          [-1.2, 131.2, -6.2, 0.3],
        ]),
        // The strings that hold the valves.
        ...[
          [-4, 132.2, -3, -2.6, 133.9, -1.2],
          [-4, 132.2, -3, -3.2, 133.9, -2.2],
          [-3.8, 132.4, -4.6, -2.4, 134, -3.2],
          [-3.8, 132.4, -4.6, -3, 134, -2.4],
          [-1.2, 131.2, -6.2, 1, 132.3, -5.4],
          [-1.2, 131.2, -6.2, 0.8, 131.6, -5],
        ].map(([ax, ay, az, bx, by, bz]) =>
          tube([
            [ax, ay, az, 0.1],
            [bx, by, bz, 0.09],
          ]),
        ),
      ),
    },
  ]),
  ...describe({ group: 'Heart/Valves', material: 'Valve', cell: 0.12, beats: true }, [
    {
      key: 'Mitral_Valve',
      name: 'Mitral valve',
      latin: 'Valva mitralis',
      fma: 7235,
      shape: valve([-1.6, 135, -1.6], [-1, -1.05, -0.85], 1.75, 2),
    },
    {
      key: 'Tricuspid_Valve',
      name: 'Tricuspid valve',
      latin: 'Valva tricuspidalis',
      fma: 7234,
      shape: valve([2.4, 132.9, -4], [-1.1, -0.55, -0.9], 1.75, 3),
    },
    {
      key: 'Aortic_Valve',
      name: 'Aortic valve',
      latin: 'Valva aortae',
      fma: 7236,
      shape: valve([-0.4, 137, -3.65], [0.45, 0.75, -0.15], 1, 3),
    },
    {
      key: 'Pulmonary_Valve',
      name: 'Pulmonary valve',
      latin: 'Valva trunci pulmonalis',
      fma: 7246,
      shape: valve([-1.9, 137.6, -6.1], [-0.1, 0.75, 0.45], 1, 3),
    },
  ]),
  ...describe(
    {
      group: 'Heart/Coronary vessels',
      material: 'Artery',
      cell: 0.15,
      beats: true,
    },
    [
      {
        key: 'Right_Coronary_Artery',
        name: 'Right coronary artery',
        latin: 'Arteria coronaria dextra',
        fma: 50039,
        shape: merge(
          0.1,
          onHeart(rightGroove),
          onHeart([
            [3.8, 132.4, -5.8, 0.17],
            [2.4, 130.8, -7, 0.14],
            [-0.4, 129.4, -7.8, 0.1],
          ]),
        ),
      },
      {
        key: 'Anterior_Interventricular_Artery',
        name: 'Anterior interventricular artery',
        latin: 'Ramus interventricularis anterior',
        fma: 3862,
        shape: merge(
          0.1,
          onHeart(anteriorGroove),
          onHeart([
            [-3.6, 134.4, -7.6, 0.16],
            [-5.4, 133, -6.8, 0.14],
            [-7, 131, -6.2, 0.1],
          ]),
          onHeart([
            [-4.1, 132.2, -8.4, 0.15],
            [-5.9, 131.2, -7.6, 0.12],
            [-7.4, 129.8, -6.8, 0.09],
          ]),
        ),
      },
      {
        key: 'Circumflex_Artery',
        name: 'Circumflex artery',
        latin: 'Ramus circumflexus',
        fma: 3895,
        shape: merge(
          0.1,
          onHeart(leftGroove),
          onHeart([
            [-5.4, 135, -3, 0.16],
            [-6.4, 133, -3, 0.14],
            [-7.2, 130.8, -4.2, 0.1],
          ]),
        ),
      },
      {
        key: 'Coronary_Veins',
        name: 'Coronary veins',
        latin: 'Venae cordis',
        fma: 71567,
        material: 'Vein',
        shape: merge(
          0.1,
          onHeart(anteriorGroove.map(([x, y, z, r]): Knot => [x + 0.55, y, z - 0.1, 0.9 * r])),
          onHeart(
            leftGroove
              .slice(1)
              .map(([x, y, z, r], index): Knot => [x, y - 0.5, z, r + 0.05 * index]),
          ),
        ),
      },
      {
        key: 'Epicardial_Fat',
        name: 'Fat of the heart',
        latin: 'Corpus adiposum epicardiacum',
        fma: 61971,
        material: 'Fat',
        cell: 0.2,
        shape: merge(
          0.5,
          onHeart(fatter(anteriorGroove, 0.42), 0.75),
          onHeart(fatter(rightGroove, 0.5), 0.7),
          onHeart(fatter(leftGroove, 0.5), 0.7),
        ),
      },
    ],
  ),
  ...greatVessels,
];

/** Lies between the lungs. */
export const mediastinum = merge(0.5, heartSolid, ...greatVesselSolids);
