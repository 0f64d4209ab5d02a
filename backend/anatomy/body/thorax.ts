import { both, ellipsoid, grow, hose, merge, tube, type Knot, type Shape } from '../shapes';
import { describe, type Structure } from '../structure';
import { spineDepth } from './spine';

interface Rib {
  /** Height at the spine, and where the bone ends in front. */
  y: number;
  drop: number;
  /** Half width of the chest. */
  width: number;
  /** The way around the chest that is bone, of half a turn. */
  length: number;
  front: number;
}

const RIBS: Rib[] = [
  { y: 147.2, drop: 4.6, width: 6.2, length: 0.86, front: -4.6 },
  { y: 145, drop: 7.2, width: 9, length: 0.88, front: -6.8 },
  { y: 142.4, drop: 8.6, width: 10.9, length: 0.88, front: -8 },
  { y: 139.7, drop: 9.6, width: 12.1, length: 0.87, front: -8.7 },
  { y: 137, drop: 10.2, width: 12.9, length: 0.86, front: -9.1 },
  { y: 134.3, drop: 10.8, width: 13.4, length: 0.84, front: -9.2 },
  { y: 131.6, drop: 11.4, width: 13.6, length: 0.81, front: -9.1 },
  { y: 128.9, drop: 11.6, width: 13.5, length: 0.76, front: -8.8 },
  { y: 126.2, drop: 11.4, width: 13.1, length: 0.7, front: -8.3 },
  { y: 123.5, drop: 10.6, width: 12.4, length: 0.63, front: -7.6 },
  { y: 120.7, drop: 6.4, width: 11.2, length: 0.44, front: -7 },
  { y: 117.9, drop: 3.4, width: 9.6, length: 0.31, front: -7 },
];

/** A point of a rib: 0 at the spine, 1 at the middle of the chest. */
function ribPoint({ y, drop, width, front }: Rib, share: number, radius: number): Knot {
  const back = spineDepth(y) + 3.4;
  const angle = Math.PI * share;
  const middle = (back + front) / 2;
  // The ribs leave the spine backwards, and lie closer in front.
  const x = width * Math.sin(angle) ** 0.85;
  const z = middle + (back - middle) * Math.cos(angle) + 0.9 * Math.sin(2 * angle);
  return [x, y - drop * share ** 1.15, z, radius];
}

function createRib(rib: Rib): Shape {
  const head: Knot = [1.9, rib.y + 0.2, spineDepth(rib.y) + 1.2, 0.55];
  const shares = Array.from({ length: 11 }, (_, index) => 0.1 + (index / 10) * (rib.length - 0.1));
  const bone = shares.map((share) => ribPoint(rib, share, 0.46));
  const inner = bone.map(([x, y, z, r]): Knot => [x, y - 0.42, z, r * 0.82]);
  return merge(0.5, hose([head, ...bone], 2), hose(inner, 2));
}

/** The gristle between the bone's end and the breastbone, or the rib above. */
const cartilages = RIBS.slice(0, 10).map((rib, index) => {
  const start = ribPoint(rib, rib.length - 0.02, 0.5);
  const next = ribPoint(rib, Math.min(rib.length + 0.05, 0.93), 0.5);
  const landing: Knot =
    index < 7
      ? [
          1.5,
          [141.6, 138.2, 135.6, 133, 130.4, 128, 126.2][index],
          [-7.1, -8.5, -9.1, -9.5, -9.7, -9.6, -9.3][index],
          0.5,
        ]
      : ribPoint(RIBS[index - 1], RIBS[index - 1].length + 0.045, 0.45);
  return hose([start, next, landing], 5);
});

const sternum = merge(
  0.7,
  both(ellipsoid([1, 142, -7.1], [1.9, 2.2, 0.75])),
  ellipsoid([0, 139.4, -8], [1.5, 1.8, 0.7]),
  tube([
    [0, 137.5, -8.7, 0.9],
    [0, 127.5, -10, 1.05],
  ]),
  both(
    tube([
      [0.8, 137, -8.8, 0.7],
      [1.1, 128, -10, 0.75],
    ]),
  ),
  tube([
    [0, 126.6, -10, 0.6],
    [0, 124, -9.7, 0.35],
  ]),
);

const NUMBERS = [
  'First',
  'Second',
  'Third',
  'Fourth',
  'Fifth',
  'Sixth',
  'Seventh',
  'Eighth',
  'Ninth',
  'Tenth',
  'Eleventh',
  'Twelfth',
];
const ROMAN = ['I', 'II', 'III', 'IV', 'V', 'VI', 'VII', 'VIII', 'IX', 'X', 'XI', 'XII'];

export const thorax: Structure[] = [
  ...describe(
    { group: 'Skeleton/Thorax', material: 'Bone', paired: true },
    RIBS.map((rib, index) => ({
      key: `${NUMBERS[index]}_Rib`,
      name: `${NUMBERS[index].toLowerCase()} rib`,
      latin: `Costa ${ROMAN[index]}`,
      shape: createRib(rib),
      cell: 0.5,
    })),
  ),
  ...describe({ group: 'Skeleton/Thorax', material: 'Bone' }, [
    {
      key: 'Sternum',
      layout: 'plain',
      name: 'Sternum',
      latin: 'Sternum',
      fma: 7485,
      shape: sternum,
      cell: 0.45,
    },
    {
      key: 'Costal_Cartilages',
      name: 'costal cartilages',
      latin: 'Cartilagines costales',
      fma: 7591,
      material: 'Cartilage',
      shape: merge(0, ...cartilages),
      cell: 0.46,
      paired: true,
    },
  ]),
];

/** The room inside the ribs, on one side. */
export const chestCavity = merge(
  2,
  ellipsoid([4.6, 142, 0.4], [3.6, 6.4, 4.3]),
  ellipsoid([6, 134, -0.2], [5.6, 9, 7.1]),
  ellipsoid([6.6, 125, 0], [5.9, 9, 7.6]),
);
export const chestSolid = grow(both(chestCavity), 1.4);
