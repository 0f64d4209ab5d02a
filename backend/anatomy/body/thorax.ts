import {
  add,
  band,
  ellipsoid,
  merge,
  normalize,
  scale,
  smooth,
  strap,
  subtract,
  tube,
  type Shape,
  type StrapKnot,
  type Vec,
} from '../shapes';
import { describe, type Structure } from '../structure';
import { ORDINALS, ROMAN } from './names';
import { thoracic } from './spine';

interface Rib {
  /** Half width of the chest here. */
  width: number;
  /** Where the bone ends in front: height and depth, and how far around the chest, of half a turn. */
  end: [y: number, z: number, share: number];
}

const RIBS: Rib[] = [
  { width: 6.5, end: [145.4, -5.4, 0.84] },
  { width: 8.9, end: [141.9, -7.8, 0.86] },
  { width: 10.8, end: [138.2, -9, 0.86] },
  { width: 12, end: [134.8, -9.8, 0.86] },
  { width: 12.8, end: [131.3, -10.2, 0.85] },
  { width: 13.3, end: [127.9, -10.2, 0.83] },
  { width: 13.6, end: [124.6, -9.9, 0.8] },
  { width: 13.7, end: [121.6, -9.2, 0.76] },
  { width: 13.5, end: [118.9, -8.4, 0.72] },
  { width: 13, end: [116.6, -7.6, 0.68] },
  { width: 12.2, end: [116.2, -7, 0.5] },
  { width: 11, end: [116.4, -6, 0.36] },
];

/** Where the chest's axis runs; flat sides of the ribs face away from it. */
const AXIS_DEPTH = -0.5;
const outwards = ([x, , z]: readonly number[]): Vec => [x, 0, z - AXIS_DEPTH];

/** A point of a rib: 0 at the spine, 1 at the middle of the chest. */
function ribPoint(index: number, share: number, height = 0.68, depth = 0.32): StrapKnot {
  const { width, end } = RIBS[index];
  const { y, canal } = thoracic[index];
  const back = canal + 1.8;
  const top = y + 0.9;
  const angle = Math.PI * share;
  const middle = (back + end[1]) / 2;
  const x = width * Math.sin(angle) ** 0.8;
  const z = middle + (back - middle) * Math.cos(angle) + 0.8 * Math.sin(2 * angle);
  // Down steadily, and a little faster along the side.
  const fall = (share / end[2]) ** 1.12;
  return [x, top - (top - end[0]) * fall, z, height, depth];
}

/** From this share on, a rib runs along the chest. */
const NECK_END = 0.12;
/** Its narrowest place, beside the spine. */
function neckOf(index: number): Vec {
  const { y, z, width, depth } = thoracic[index];
  return [width + 1.1, y + 1, z + depth + 0.9];
}

function createRib(index: number): Shape {
  const { y, z, width, depth } = thoracic[index];
  const head: StrapKnot[] = [
    [width - 0.1, y + 0.9, z + 0.6 * depth, 0.42, 0.36],
    [...neckOf(index), 0.36, 0.3],
  ];
  const length = RIBS[index].end[2];
  const inner = [NECK_END, 0.17, 0.24, 0.34, 0.44, 0.54, 0.64, 0.74];
  const shares = [...inner.filter((share) => share < length - 0.03), length];
  const isFirst = index === 0;
  const bone = shares.map((share) =>
    isFirst ? ribPoint(index, share, 0.85, 0.28) : ribPoint(index, share),
  );
  return strap([...head, ...bone], isFirst ? [0.2, 1, -0.3] : outwards, 3);
}

/** Where the ribs' gristle meets the breastbone. */
const LANDINGS: Vec[] = [
  [2.2, 144.9, -6.7],
  [1.4, 141.5, -8],
  [1.1, 139, -8.8],
  [1.3, 136.6, -9.4],
  [1.8, 134.5, -9.9],
  [1.7, 132.9, -10.2],
  [1.2, 131.7, -10.3],
];

const between = (a: readonly number[], b: readonly number[], share: number) =>
  a.map((value, axis) => value + share * (b[axis] - value)) as unknown as StrapKnot;

/** The gristle of the upper seven ribs reaches the breastbone, that of the next three the one above. */
const cartilageKnots: StrapKnot[][] = [];
for (let index = 0; index < 10; index++) {
  const length = RIBS[index].end[2];
  // It begins inside the bone.
  const start = ribPoint(index, length - 0.02, 0.4, 0.16);
  const on = ribPoint(index, length + 0.035, 0.55, 0.36);
  const landing = LANDINGS[index];
  if (landing) {
    const [x, y, z] = between(on, [...landing, 0, 0], 0.55);
    // The lower ones run down before they turn up.
    const sag = index > 3 ? 0.1 * (on[1] - landing[1]) - 0.08 * index : 0;
    const bend: StrapKnot = [x, y + sag, z - 0.2, 0.5, 0.36];
    cartilageKnots.push([start, on, bend, [...landing, 0.48, 0.36]]);
  } else {
    const above = cartilageKnots[index - 1];
    const end = between(above[1], above[2], 0.75);
    const [x, y, z] = between(on, end, 0.5);
    cartilageKnots.push([start, on, [x, y - 0.5, z - 0.2, 0.45, 0.34], end]);
  }
}
const cartilages = cartilageKnots.map((knots) => strap(knots, outwards));

const sternum = merge(
  0.5,
  strap(
    [
      [0, 145.6, -6.5, 2.5, 0.62],
      [0, 144, -7.1, 2.3, 0.62],
      [0, 141.8, -8, 1.45, 0.6],
    ],
    [0, 0.3, -1],
  ),
  strap(
    [
      [0, 141.2, -8.2, 1.4, 0.55],
      [0, 138, -9.1, 1.45, 0.5],
      [0, 134, -10, 1.9, 0.5],
      [0, 131.9, -10.4, 1.35, 0.48],
    ],
    [0, 0.2, -1],
  ),
  tube([
    [0, 131.4, -10.4, 0.55],
    [0, 128.6, -10, 0.32],
  ]),
);

const STEPS = 9;

/** The spaces between each rib and the next, from the spine to the front, by places on both. */
const spaces = RIBS.slice(1).map((_, index) => {
  const pair = [index, index + 1];
  const [own, next] = pair.map((rib) => RIBS[rib].end[2]);
  // They end aslant where the lower rib is the shorter one.
  const ends = [Math.min(own, next + 0.1), next];
  const [upper, lower] = pair.map((rib, side) => {
    const bone = Array.from({ length: STEPS + 1 }, (_, step): Vec => {
      const [x, y, z] = ribPoint(rib, NECK_END + (step / STEPS) * (ends[side] - NECK_END));
      return [x, y, z];
    });
    return smooth([neckOf(rib), ...bone], 2);
  });
  return upper.map((above, step) => [above, lower[step]] as const);
});
const towards = (from: Vec, to: Vec, distance: number) =>
  add(from, scale(normalize(subtract(to, from)), distance));

/** From the middle of a rib to where the muscle on its edge begins. */
const RIB_EDGE = 0.5;
const gaps = spaces.map((places) =>
  band(
    places.map(([above, below]) => [
      towards(above, below, RIB_EDGE),
      towards(below, above, RIB_EDGE),
    ]),
    0.44,
  ),
);

/** Ways inside these muscles, close to the upper rib. */
export const waysUnderRibs = spaces.map((places) =>
  places.map(([above, below]) => towards(above, below, 0.9)),
);

export const thorax: Structure[] = [
  ...describe(
    { group: 'Skeleton/Thorax', material: 'Bone', cell: 0.2, tolerance: 0.025, paired: true },
    RIBS.map((_, index) => ({
      key: `${ORDINALS[index]}_Rib`,
      name: `${ORDINALS[index].toLowerCase()} rib`,
      latin: `Costa ${ROMAN[index]}`,
      shape: createRib(index),
    })),
  ),
  ...describe({ group: 'Skeleton/Thorax', material: 'Bone', cell: 0.28 }, [
    {
      key: 'Sternum',
      layout: 'plain',
      name: 'Sternum',
      latin: 'Sternum',
      fma: 7485,
      shape: sternum,
    },
    {
      key: 'Costal_Cartilages',
      name: 'costal cartilages',
      latin: 'Cartilagines costales',
      fma: 7591,
      material: 'Cartilage',
      shape: merge(0.7, ...cartilages),
      cell: 0.22,
      tolerance: 0.035,
      paired: true,
    },
  ]),
  ...describe(
    { group: 'Muscles/Muscles of the trunk', material: 'Flesh', cell: 0.25, paired: true },
    [
      {
        key: 'Intercostal_Muscles',
        name: 'intercostal muscles',
        latin: 'Musculi intercostales',
        fma: 13354,
        tolerance: 0.035,
        shape: merge(0, ...gaps),
      },
    ],
  ),
];

/** The room inside the ribs, on one side. */
export const chestCavity = merge(
  2,
  ellipsoid([3.6, 142.4, 1.4], [2.9, 7.2, 4]),
  ellipsoid([4.7, 139.2, 0.6], [4, 6.5, 6]),
  ellipsoid([6.2, 134.2, -0.2], [5.7, 8.8, 7.7]),
  ellipsoid([6.7, 125.5, -0.2], [6.2, 9.6, 8]),
);
