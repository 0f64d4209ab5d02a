import {
  ball,
  common,
  cut,
  grow,
  half,
  hose,
  merge,
  normalize,
  scale,
  smooth,
  subtract,
  tube,
  type Knot,
  type Shape,
  type Vec,
} from '../shapes';
import { describe, type Structure } from '../structure';

/** Thickness of a vessel's wall, and how round its edge is where it is cut. */
const WALL = 0.25;
const RIM = 0.24;

/** From the left ventricle over the arch and down to the pelvis. */
export const AORTA: readonly Knot[] = [
  [-0.9, 136.2, -3.4, 1.2],
  [-0.2, 137.6, -3.9, 1.5],
  [0.9, 139.4, -4, 1.4],
  [1.5, 142, -3.3, 1.35],
  [0.9, 143.7, -2.5, 1.32],
  [-0.8, 144.8, -1.2, 1.27],
  [-2.5, 144.1, 0.9, 1.22],
  [-2.9, 142, 2.9, 1.18],
  [-2.5, 136, 4.2, 1.12],
  [-1.9, 128, 3.6, 1.05],
  [-1, 121, 1.8, 1],
  [-0.8, 113, -0.1, 0.95],
  [0, 106.6, -0.5, 0.76],
];

/** The arteries of head and arms, from the arch on. */
export const ARCH_BRANCHES = {
  brachiocephalic: [
    [0.7, 144.4, -2.2, 0.72],
    [1.9, 147, -2, 0.64],
    [3, 149, -1.4, 0.58],
  ],
  leftCarotid: [
    [-1, 145, -0.9, 0.48],
    [-2.2, 147.4, -1.5, 0.44],
    [-3, 149.4, -1.5, 0.42],
  ],
  leftSubclavian: [
    [-2.2, 145, 0.2, 0.54],
    [-3, 148, -0.4, 0.5],
    [-5.8, 150, -0.8, 0.46],
  ],
} satisfies Record<string, Knot[]>;

/** Where the aorta's arch begins and ends. */
const ARCH_START = 3;
const ARCH_END = 7;

/** The half of the room that lies before one of the aorta's knots, or behind it. */
function halfAt(knot: number, side: 'before' | 'behind'): Shape {
  const [x, y, z] = AORTA[knot];
  const way = subtract(AORTA[knot + 1], AORTA[knot - 1]);
  return half([x, y, z], scale(way, side === 'before' ? 1 : -1));
}

/** A place of a vessel where it is cut through, and where the cut faces. */
interface End {
  place: Knot;
  facing: Vec;
}
const end = (place: Knot, facing: Vec): End => ({ place, facing });

interface Vessel {
  solid: Shape;
  ends: End[];
}

/** A tube all along: that shows where it is cut, and through its wall once that fades. */
function hollow(solid: Shape, ...cuts: Shape[]): Pick<Structure, 'shape' | 'lumen'> {
  return { shape: cut(solid, RIM, grow(solid, -WALL), ...cuts), lumen: grow(solid, -WALL / 2) };
}

/** One looks into the vessel at its ends. */
function open({ solid, ends }: Vessel) {
  const cuts = ends.map(({ place: [x, y, z, radius], facing }) =>
    common(0, ball([x, y, z], 3 * radius), half([x, y, z], scale(facing, -1))),
  );
  return hollow(solid, ...cuts);
}

/**
 * Leads on from the first end of a vessel, and hides the rim there: it lies so close around it that no step shows.
 * Without that vessel, one sees into its wall.
 */
export function leadOn({ solid, ends }: Vessel, way: Shape) {
  const { place, facing } = ends[0];
  const below = (depth: number) => subtract(place, scale(normalize(facing), depth));
  const lumen = common(0, grow(solid, -WALL), half(below(RIM), facing));
  return {
    material: 'OpenVein',
    tolerance: 0.008,
    shape: cut(merge(0.1, grow(solid, 0.01), way), 0, lumen),
    within: half(below(1.5 * RIM), scale(facing, -1)),
  };
}

/** The beginning of an artery that leaves the arch. It holds the artery itself. */
const stump = (knots: readonly Knot[]): Shape => grow(tube(smooth(knots, 5).slice(0, 6)), 0.07);

/** All of the aorta. Its stretches are cut from one mesh, so that their edges meet. */
const aorta = {
  cell: 0.07,
  tolerance: 0.008,
  ...open({
    solid: merge(0.5, hose(AORTA), ...Object.values(ARCH_BRANCHES).map(stump)),
    ends: [
      end([1.65, 146.4, -2.05, 0.72], [0.3, 1, -0.6]),
      // These two lie so close that one plane cuts both.
      end([-1.85, 146.7, -1.35, 0.52], [-0.3, 1, -0.65]),
      end([-2.76, 147.1, -0.22, 0.58], [-0.3, 1, -0.65]),
    ],
  }),
};

/** Runs between the ascending aorta and the descending one. */
const BETWEEN: Vec = [0, -0.06, 1];
const beside = (side: 1 | -1): Shape => half([0, 142, -0.2], scale(BETWEEN, side));

/** From the arch on. */
export const descendingAorta = {
  ...aorta,
  within: common(0, halfAt(ARCH_END, 'behind'), beside(-1)),
};

const pulmonaryTrunk: Vessel = {
  solid: merge(
    0.6,
    hose([
      // Wide enough to hold the end of the ventricle, also while it beats.
      [-1.85, 137.2, -6.2, 1.72],
      [-2.3, 139.2, -5, 1.45],
      [-2.4, 140.5, -2.9, 1.3],
    ]),
    hose([
      [-2.4, 140.4, -3, 1.1],
      [-4.4, 140.4, -0.8, 0.95],
      [-6.8, 139.6, 0.8, 0.78],
      [-8.6, 138.4, 1.4, 0.7],
    ]),
    hose([
      [-2.3, 140.4, -2.8, 1.1],
      [0.8, 140, -0.9, 1],
      [4.4, 139.2, 0.2, 0.88],
      [8, 138, 1.1, 0.74],
    ]),
  ),
  ends: [
    end([-7.4, 139.25, 1.05, 0.75], [-0.8, -0.4, -0.5]),
    end([6.6, 138.5, 0.75, 0.79], [0.8, -0.3, -0.55]),
  ],
};

const pulmonaryVeins: Vessel = {
  solid: merge(
    0.3,
    ...[
      [-1, 137.4, 1.6, -7.2, 137.8, 2],
      [-1, 135.4, 1.6, -7, 133.6, 2.4],
      [0.4, 137.4, 1.6, 6.8, 137, 2],
      [0.4, 135.4, 1.6, 6.8, 133.4, 2.4],
    ].map(([ax, ay, az, bx, by, bz]) =>
      hose([
        [ax, ay, az, 0.9],
        [0.4 * ax + 0.6 * bx, 0.4 * ay + 0.6 * by, az + 0.3, 0.68],
        [bx, by, bz, 0.6],
      ]),
    ),
  ),
  ends: [
    end([-6.5, 137.75, 1.97, 0.6], [-1, 0, -0.7]),
    end([-6.3, 133.8, 2.3, 0.6], [-1, -0.3, -0.7]),
    end([6.1, 137.05, 1.97, 0.6], [1, 0, -0.7]),
    end([6.1, 133.65, 2.3, 0.6], [1, -0.3, -0.7]),
  ],
};

export const superiorVenaCava: Vessel = {
  solid: hose([
    [3.9, 135.6, -1.8, 1.2],
    [4, 139, -2.4, 1.12],
    [3.8, 145.8, -2.9, 1.05],
  ]),
  ends: [
    end([3.8, 145.2, -2.9, 1.05], [0.1, 1, -0.6]),
    // In the atrium
    end([3.92, 136, -1.85, 1.2], [0, -1, -0.2]),
  ],
};

export const inferiorVenaCava: Vessel = {
  solid: hose([
    [3.6, 132.4, -1.2, 1.35],
    [3.3, 129.4, 0.2, 1.3],
    [3, 125.6, 1, 1.28],
  ]),
  ends: [
    end([3.1, 127.1, 0.9, 1.28], [0, -1, -0.6]),
    // In the atrium
    end([3.58, 132.1, -1.1, 1.35], [0, 1, -0.5]),
  ],
};

/** What the great veins hold. There the atria are open to them: the veins hide the edges, also while the heart beats. */
export const venousWays = {
  left: grow(pulmonaryVeins.solid, -WALL),
  right: merge(0, ...[superiorVenaCava, inferiorVenaCava].map(({ solid }) => grow(solid, -WALL))),
};

export const greatVessels: Structure[] = describe(
  { group: 'Heart/Great vessels', material: 'Artery', cell: 0.07, tolerance: 0.008 },
  [
    {
      key: 'Base_of_aorta',
      name: 'Ascending aorta',
      latin: 'Aorta ascendens',
      fma: 3734,
      ...aorta,
      within: common(0, halfAt(ARCH_START, 'before'), beside(1)),
    },
    {
      key: 'Aortic_Arch',
      name: 'Aortic arch',
      latin: 'Arcus aortae',
      fma: 3768,
      // Where the descending aorta isn't shown, one sees into the wall.
      material: 'OpenArtery',
      ...aorta,
      within: common(0, halfAt(ARCH_START, 'behind'), halfAt(ARCH_END, 'before')),
    },
    {
      key: 'Pulmonary_Trunk',
      name: 'Pulmonary trunk',
      latin: 'Truncus pulmonalis',
      fma: 8612,
      material: 'Vein',
      ...open(pulmonaryTrunk),
    },
    {
      key: 'Pulmonary_Veins',
      name: 'Pulmonary veins',
      latin: 'Venae pulmonales',
      fma: 66643,
      ...open(pulmonaryVeins),
    },
    {
      key: 'Superior_Vena_Cava',
      name: 'Superior vena cava',
      latin: 'Vena cava superior',
      fma: 4720,
      material: 'Vein',
      ...open(superiorVenaCava),
    },
    {
      key: 'Inferior_Vena_Cava',
      name: 'Inferior vena cava',
      latin: 'Vena cava inferior',
      fma: 10951,
      material: 'Vein',
      ...open(inferiorVenaCava),
    },
  ],
);
