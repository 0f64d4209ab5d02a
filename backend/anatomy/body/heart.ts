import {
  add,
  carve,
  common,
  cross,
  cut,
  dot,
  ellipsoid,
  giveRoom,
  grow,
  half,
  hose,
  merge,
  moveTo,
  normalize,
  scale,
  smooth,
  subtract,
  tube,
  type Knot,
  type Shape,
  type Vec,
} from '../shapes';
import { describe, type Fibres, type Structure } from '../structure';
import { greatVessels, venousWays } from './great-vessels';

// The heart's own axis runs from its base, behind and to the right, to its tip in front and to the left.

const leftVentricle = tube(
  [
    [-2, 134.8, -1.9, 2.9],
    [-3.4, 133.1, -2.7, 3.5],
    [-5.2, 131.1, -3.6, 3.05],
    [-6.8, 129.4, -4.3, 2],
    [-7.5, 128.6, -4.6, 1.35],
  ],
  0.9,
);
const leftVentricleRoom = merge(
  0.7,
  tube(
    [
      [-2.2, 134.9, -1.9, 1.85],
      [-3.4, 133.1, -2.6, 2.2],
      [-5, 131.3, -3.3, 1.65],
      [-6.2, 130, -3.9, 0.75],
    ],
    0.6,
  ),
  // The way out, to the aorta, as wide as its valve.
  tube([
    [-2.2, 134.2, -3, 1.2],
    [0.5, 138.3, -4, 1.3],
  ]),
);

const rightVentricle = common(
  0.1,
  merge(
    1.1,
    tube(
      [
        [2.4, 132.4, -3.5, 2.55],
        [0.2, 131.1, -4.9, 2.6],
        [-2.8, 129.8, -5.6, 2.1],
        [-5.7, 128.8, -5.8, 1.25],
      ],
      0.9,
    ),
    tube(
      [
        [0.2, 132.4, -5.9, 2.2],
        [-1.3, 135.4, -6.5, 1.75],
        [-1.9, 137.5, -6, 1.45],
      ],
      0.6,
    ),
  ),
  // Ends evenly, in the pulmonary trunk.
  half([-1.9, 137.8, -6], [-0.2, 1, 0.3]),
);
const rightVentricleRoom = merge(
  0.7,
  tube(
    [
      [2.4, 132.5, -3.5, 2],
      [0.2, 131.2, -4.8, 2.05],
      [-2.7, 130, -5.6, 1.5],
      [-5, 129.2, -5.8, 0.6],
    ],
    0.6,
  ),
  tube([
    [0.2, 132.6, -5.9, 1.6],
    [-1.3, 135.4, -6.5, 1.25],
    [-2.3, 139.9, -5.4, 1.1],
  ]),
);

const leftAtrium = merge(
  0.9,
  ellipsoid([-0.8, 136.4, 0.9], [3.6, 2.4, 2.2]),
  ellipsoid([-3, 136.7, -1.7], [2.2, 1.9, 2.2]),
  // Its ear looks out beside the pulmonary trunk.
  ruffle(
    tube(
      [
        [-4.3, 137, -2.6, 1.25],
        [-4.9, 136.6, -4.2, 0.95],
        [-4.4, 136, -5.4, 0.5],
      ],
      0.3,
    ),
  ),
);
const rightAtrium = merge(
  0.9,
  ellipsoid([4, 134.1, -2], [2.6, 3.5, 2.8]),
  // Its ear lies around the aorta.
  ruffle(
    tube(
      [
        [3.9, 136, -3.6, 1.7],
        [2.8, 136.9, -5.1, 1.25],
        [1.3, 136.8, -6, 0.65],
      ],
      0.3,
    ),
  ),
);

/** The edges of an atrium's ear are notched. */
function ruffle(ear: Shape): Shape {
  return carve(
    ear,
    (x, y, z) => 0.09 * Math.sin(4.2 * x + 1.5 * z) * Math.sin(3.6 * y - 2 * z),
    0.1,
  );
}

interface Valve {
  center: Vec;
  /** From the ring to the free edge of the flaps. */
  way: Vec;
  radius: number;
  flaps: number;
  /** How wide it stays at the edge, as a share of the radius. */
  opening: number;
}

const mitralValve: Valve = {
  center: [-2.5, 135.1, -2.1],
  way: [-0.9, -1.4, -0.4],
  radius: 1.85,
  flaps: 2,
  opening: 0.42,
};
const tricuspidValve: Valve = {
  center: [2.9, 133.1, -3.1],
  way: [-1.3, -0.9, -0.3],
  radius: 1.9,
  flaps: 3,
  opening: 0.45,
};

/** The directions across a valve. */
function sidesOf({ way }: Valve): [Vec, Vec] {
  const side = normalize(cross(way, [1, 0, 0]));
  return [side, normalize(cross(way, side))];
}

const FLAP = 0.21;

/** Thin flaps that hang from a ring into the room behind it; filled, they are the way through as well. */
function flapsOf(valve: Valve, areFilled = false): Shape {
  const { center, way, radius, flaps, opening } = valve;
  const length = Math.hypot(...way);
  const axis = normalize(way);
  const [side, other] = sidesOf(valve);
  return {
    box: grow(ellipsoid(add(center, scale(way, 0.5)), [radius, radius, radius]), 0.4).box,
    at(x, y, z) {
      const from = subtract([x, y, z], center);
      const along = dot(from, axis) / length;
      const [u, v] = [dot(from, side), dot(from, other)];
      const share = Math.min(Math.max(along, 0), 1);
      const width = radius * (1 - (1 - opening) * share * (1.6 - 0.6 * share));
      // All edges are round.
      const outwards = 0.8 * (Math.hypot(u, v) - width);
      const wall = areFilled ? Math.max(outwards, 0) : Math.abs(outwards);
      // Between two flaps the edge is notched.
      const edge = 0.62 + 0.38 * Math.abs(Math.sin((flaps * Math.atan2(v, u)) / 2));
      const end = Math.max(-length * along, 0.7 * length * (along - edge), 0);
      return Math.hypot(wall, end) - FLAP / 2;
    },
  };
}

const heartSolid = merge(1, leftVentricle, rightVentricle, leftAtrium, rightAtrium);
/** Nowhere is the wall between the two ventricles thinner than this. */
const SEPTUM = 0.6;
const rightRoom = cut(rightVentricleRoom, 0.3, grow(leftVentricleRoom, SEPTUM));
const rooms = merge(
  0.15,
  // Where two rooms meet, the wall between them ends round: a mesh tears a sharp edge.
  merge(0.5, leftVentricleRoom, rightRoom, grow(leftAtrium, -0.5), grow(rightAtrium, -0.45)),
  // No wall reaches into a valve.
  ...[mitralValve, tricuspidValve].map((valve) => grow(flapsOf(valve, true), 0.04)),
);

/** Between two structures, in centimetres: where they overlap, a section shows holes. */
const GAP = 0.018;

/** What lies nearer to a chamber than to the others. */
function shareOf(chamber: Shape, others: Shape[]): Shape {
  const reach = (shape: Shape) => grow(shape, 0.6);
  return giveRoom(reach(chamber), others.map(reach), GAP / 2);
}
/** The walls of a chamber: its share of the whole heart, without the rooms. They reach all around each way in. */
const wallOf = (share: Shape, ...ways: Shape[]) =>
  cut(
    cut(common(0.1, heartSolid, share), 0.2, rooms),
    0.35,
    ...ways.map((way) => common(0.4, way, grow(share, -0.25))),
  );

/** All that is nearer to one shape than to the other. */
const sideOf = (one: Shape, other: Shape): Shape => ({
  ...heartSolid,
  at: (x, y, z) => (one.at(x, y, z) - other.at(x, y, z)) / 2,
});
/** The left ventricle bulges into the right one, which has its own side of the wall there too. */
const rightSide = merge(0.3, sideOf(rightVentricle, leftVentricle), grow(rightRoom, SEPTUM / 2));
const leftSide: Shape = { ...rightSide, at: (x, y, z) => -rightSide.at(x, y, z) };
const ventricles = wallOf(
  shareOf(merge(0, leftVentricle, rightVentricle), [leftAtrium, rightAtrium]),
);

/** Strings from a muscle's tip to the nearest places of a valve's edge. */
function stringsTo(valve: Valve, tip: Vec): Shape[] {
  const { center, way, radius, opening } = valve;
  const [side, other] = sidesOf(valve);
  const edge = Array.from({ length: 16 }, (_, index): Vec => {
    const angle = (2 * Math.PI * index) / 16;
    const outwards = add(scale(side, Math.cos(angle)), scale(other, Math.sin(angle)));
    return add(add(center, scale(way, 0.8)), scale(outwards, 1.2 * opening * radius));
  });
  const gap = (place: Vec) => Math.hypot(...subtract(place, tip));
  return edge
    .sort((a, b) => gap(a) - gap(b))
    .slice(0, 5)
    .map((place) =>
      tube([
        [...tip, 0.1],
        [...place, 0.08],
      ]),
    );
}

/** A muscle that holds a valve. */
const papillaryMuscle = (valve: Valve, root: Vec, tip: Vec, radius: number): Shape =>
  merge(
    0.1,
    tube([
      [...root, radius],
      [...tip, 0.4 * radius],
    ]),
    ...stringsTo(valve, tip),
  );

/** A course on the heart's surface; in the furrow between two chambers where these are given. */
function layOnHeart(knots: readonly Knot[], between?: [Shape, Shape]): Knot[] {
  const middle = between && sideOf(...between);
  return smooth(knots, 5).map(([x, y, z, radius]) => {
    const surface = grow(heartSolid, (between ? 0.5 : 0.3) * radius);
    let place = moveTo(surface, [x, y, z]);
    for (let round = 0; middle && round < 5; round++) {
      place = moveTo(surface, moveTo(middle, place));
    }
    return [...place, radius];
  });
}
/** Follows a course beside it, and a little higher or deeper. */
const beside = (course: readonly Knot[], [dx, dy, dz]: Vec, radius: (share: number) => number) =>
  layOnHeart(
    course
      .filter((_, index) => index % 4 === 0)
      .map(([x, y, z], index, all) => [x + dx, y + dy, z + dz, radius(index / (all.length - 1))]),
  );

// The courses of the coronary vessels. All taper on their way.

const anteriorCourse = layOnHeart(
  [
    [-3.5, 136, -6.6, 0.23],
    [-3.7, 134.4, -7.2, 0.22],
    [-4.3, 132.4, -7.2, 0.2],
    [-5.4, 130.4, -7, 0.17],
    [-6.9, 128.4, -6, 0.13],
  ],
  [leftVentricle, rightVentricle],
);
const rightCourse = layOnHeart(
  [
    [1.6, 135.6, -6, 0.22],
    [2.8, 134.8, -6, 0.22],
    [4.2, 132.6, -5.2, 0.21],
    [4.2, 130.6, -3, 0.2],
    [2.4, 130, -1.2, 0.17],
  ],
  [rightAtrium, rightVentricle],
);
const leftCourse = layOnHeart(
  [
    [-3.7, 135.8, -6.2, 0.22],
    [-5, 135.2, -4.8, 0.2],
    [-5.9, 134.9, -2.6, 0.18],
    [-5, 134.4, 0, 0.15],
    [-3, 133.8, 1, 0.12],
  ],
  [leftAtrium, leftVentricle],
);
const posteriorCourse = layOnHeart(
  [
    [1.4, 130.6, -0.6, 0.15],
    [-1, 130, -1, 0.14],
    [-3.6, 128.8, -2.4, 0.12],
    [-5.6, 128, -3.8, 0.08],
  ],
  [leftVentricle, rightVentricle],
);
/** Behind the heart, the right artery bends into the furrow between the ventricles. */
const BEND = { from: 18, to: 3 };
const rightBend = layOnHeart([
  rightCourse[BEND.from],
  [1.7, 130.6, -1.8, 0.17],
  posteriorCourse[BEND.to],
]);

/** Runs up beside the anterior artery, and on into the left vein. */
const anteriorVein = beside(
  anteriorCourse.slice(4).reverse(),
  [-0.5, 0.25, 0.1],
  (share) => 0.1 + 0.1 * share,
);
const leftVein = beside(leftCourse, [-0.2, -0.45, 0], (share) => 0.2 + 0.12 * share);
const posteriorVein = beside(posteriorCourse, [0, 0, 0.45], (share) => 0.2 - 0.12 * share);
/** Collects the veins below the left atrium, and ends in the wall of the right one. */
const sinus: Knot[] = [
  ...layOnHeart([
    leftVein[leftVein.length - 1],
    [-1.2, 133.2, 0.8, 0.34],
    [0.2, 133.1, -0.6, 0.35],
  ]),
  [1.2, 133, -0.93, 0.35],
  [1.8, 133, -1.07, 0.3],
];
const posteriorVeinEnd = layOnHeart([posteriorVein[0], [0.1, 133.1, -0.5, 0.22]]);

/** A branch that leaves a course at a share of its length. */
const branch = (course: readonly Knot[], share: number, radius: number, ...through: Vec[]) => {
  const [x, y, z] = course[Math.round(share * (course.length - 1))];
  const places: Vec[] = [[x, y, z], ...through];
  return layOnHeart(
    places.map((place, index): Knot => [
      ...place,
      Math.max(radius * (1 - (0.55 * index) / (places.length - 1)), 0.055),
    ]),
  );
};
/** Fat fills the furrow under a vessel. */
const bedOf = (course: readonly Knot[]): Knot[] => {
  const floor = grow(heartSolid, -0.3);
  return course.map(([x, y, z, radius]) => [...moveTo(floor, [x, y, z]), 0.34 + 0.6 * radius]);
};
const vessels = (...courses: (readonly Knot[])[]) =>
  merge(0.08, ...courses.map((course) => hose(course, 2)));

/** Fibres wind around the ventricles. */
const SPIRAL: Fibres = {
  strands: [
    [
      [-0.6, 136.8, -2.4, 3],
      [-3, 133, -4, 3.4],
      [-7.6, 128, -5.6, 3],
    ],
  ],
  twist: 1.5,
};

export const heart: Structure[] = [
  ...describe(
    { group: 'Heart/Chambers', material: 'Heart', cell: 0.11, tolerance: 0.016, beats: true },
    [
      {
        key: 'Left_Ventricle',
        name: 'Left ventricle',
        latin: 'Ventriculus sinister',
        fma: 7101,
        shape: ventricles,
        within: leftSide,
        wall: rightSide,
        fibres: SPIRAL,
      },
      {
        key: 'Right_Ventricle',
        name: 'Right ventricle',
        latin: 'Ventriculus dexter',
        fma: 7098,
        shape: ventricles,
        within: rightSide,
        wall: rightSide,
        fibres: SPIRAL,
      },
      {
        key: 'Left_Atrium',
        name: 'Left atrium',
        latin: 'Atrium sinistrum',
        fma: 7097,
        material: 'Atrium',
        cell: 0.1,
        shape: wallOf(
          shareOf(leftAtrium, [rightAtrium, leftVentricle, rightVentricle]),
          venousWays.left,
        ),
      },
      {
        key: 'Right_Atrium',
        name: 'Right atrium',
        latin: 'Atrium dextrum',
        fma: 7096,
        material: 'Atrium',
        cell: 0.1,
        shape: wallOf(
          shareOf(rightAtrium, [leftAtrium, leftVentricle, rightVentricle]),
          venousWays.right,
        ),
      },
      {
        key: 'Papillary_Muscles',
        name: 'Papillary muscles',
        latin: 'Musculi papillares',
        fma: 12227,
        material: 'Atrium',
        layer: -1,
        cell: 0.1,
        tolerance: 0.018,
        shape: cut(
          // They end at the wall that they grow out of.
          common(
            0,
            grow(rooms, -0.05),
            merge(
              0.05,
              papillaryMuscle(mitralValve, [-6, 130.4, -2.6], [-4.7, 132.3, -2.4], 0.66),
              papillaryMuscle(mitralValve, [-3.8, 130.6, -1.5], [-3.5, 132.4, -1.7], 0.66),
              papillaryMuscle(tricuspidValve, [-0.4, 130.2, -3], [0.5, 131.2, -2.9], 0.5),
            ),
          ),
          0,
          grow(flapsOf(mitralValve), GAP),
          grow(flapsOf(tricuspidValve), GAP),
        ),
      },
    ],
  ),
  ...describe(
    {
      group: 'Heart/Valves',
      material: 'Valve',
      cell: 0.07,
      tolerance: 0.016,
      beats: true,
      layer: -1,
    },
    [
      {
        key: 'Mitral_Valve',
        name: 'Mitral valve',
        latin: 'Valva mitralis',
        fma: 7235,
        shape: flapsOf(mitralValve),
      },
      {
        key: 'Tricuspid_Valve',
        name: 'Tricuspid valve',
        latin: 'Valva tricuspidalis',
        fma: 7234,
        shape: flapsOf(tricuspidValve),
      },
      {
        key: 'Aortic_Valve',
        name: 'Aortic valve',
        latin: 'Valva aortae',
        fma: 7236,
        shape: flapsOf({
          center: [-0.4, 137, -3.65],
          way: [0.3, 0.9, -0.1],
          radius: 1.1,
          flaps: 3,
          opening: 0.2,
        }),
      },
      {
        key: 'Pulmonary_Valve',
        name: 'Pulmonary valve',
        latin: 'Valva trunci pulmonalis',
        fma: 7246,
        // It ends at the wall of its ventricle.
        shape: cut(
          flapsOf({
            center: [-1.9, 137.4, -6.1],
            way: [-0.1, 0.9, 0.45],
            radius: 1.15,
            flaps: 3,
            opening: 0.2,
          }),
          0.1,
          grow(ventricles, GAP),
        ),
      },
    ],
  ),
  ...describe(
    {
      group: 'Heart/Coronary vessels',
      material: 'Artery',
      cell: 0.08,
      tolerance: 0.014,
      beats: true,
      layer: 2,
    },
    [
      {
        key: 'Right_Coronary_Artery',
        name: 'Right coronary artery',
        latin: 'Arteria coronaria dextra',
        fma: 50039,
        shape: vessels(
          [[0.2, 137.2, -4.4, 0.24], ...rightCourse.slice(6, BEND.from + 1)],
          rightBend,
          posteriorCourse.slice(BEND.to),
          branch(rightCourse, 0.35, 0.12, [1.4, 134, -8], [-0.6, 133.4, -8.4]),
          branch(rightCourse, 0.5, 0.15, [2.2, 130.2, -6.4], [-0.6, 128.8, -7], [-3.2, 128, -7]),
        ),
      },
      {
        key: 'Anterior_Interventricular_Artery',
        name: 'Anterior interventricular artery',
        latin: 'Ramus interventricularis anterior',
        fma: 3862,
        shape: vessels(
          [leftCourse[0], ...anteriorCourse.slice(2)],
          branch(anteriorCourse, 0.2, 0.15, [-5.4, 133.4, -6.2], [-7.2, 131, -5]),
          branch(anteriorCourse, 0.46, 0.13, [-5.9, 131.4, -6.4], [-7.7, 129.6, -5.4]),
          branch(anteriorCourse, 0.3, 0.09, [-2.6, 133, -8], [-1.6, 132, -8]),
          branch(anteriorCourse, 0.6, 0.09, [-3.8, 130.4, -7.6], [-2.6, 129.4, -7.6]),
        ),
      },
      {
        key: 'Circumflex_Artery',
        name: 'Circumflex artery',
        latin: 'Ramus circumflexus',
        fma: 3895,
        shape: vessels(
          [[-1.2, 137.2, -4, 0.24], ...leftCourse],
          branch(leftCourse, 0.35, 0.14, [-6.8, 133, -3.6], [-8, 130.4, -3.8]),
          branch(leftCourse, 0.7, 0.12, [-5.8, 132.4, -0.4], [-6.8, 130.4, -1.8]),
        ),
      },
      {
        key: 'Coronary_Veins',
        name: 'Coronary veins',
        latin: 'Venae cordis',
        fma: 71567,
        material: 'Vein',
        shape: vessels(
          [...anteriorVein, ...leftVein.slice(1)],
          sinus,
          posteriorVein,
          posteriorVeinEnd,
        ),
      },
      {
        key: 'Epicardial_Fat',
        layer: -1,
        name: 'Fat of the heart',
        latin: 'Corpus adiposum epicardiacum',
        fma: 61971,
        material: 'Fat',
        cell: 0.16,
        tolerance: 0.03,
        shape: carve(
          merge(
            0.4,
            ...[anteriorCourse, rightCourse.slice(4), leftCourse, posteriorCourse].map((course) =>
              tube(bedOf(course)),
            ),
          ),
          (x, y, z) => 0.05 * Math.sin(3.1 * x + y) * Math.sin(2.7 * y - 1.3 * z),
          0.05,
        ),
      },
    ],
  ),
  ...greatVessels,
];
