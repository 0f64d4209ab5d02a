/*
 * Builds the bones, teeth, brain and eyes of a head from simple solids that are merged, cut and
 * carved, and lists them as named structures. Height runs along y, the face looks towards negative
 * z, and paired parts are drawn at positive x. Several structures share their geometry: the
 * braincase shapes both the skull and the galea, the eye sockets hollow the skull and hold back
 * the brain, and one row of teeth also cuts its own bed into the lower jaw. Moving a shared shape
 * therefore changes the fit of its neighbours too.
 */
import { ramp } from '../ramp';
import {
  add,
  ball,
  block,
  both,
  carve,
  common,
  cross,
  cut,
  dot,
  ellipsoid,
  grow,
  half,
  hose,
  merge,
  normalize,
  scale,
  strap,
  tube,
  turn,
  type Shape,
  type StrapKnot,
  type Vec,
} from '../shapes';
import { describe, type Structure } from '../structure';

export const braincase = merge(
  2.4,
  ellipsoid([0, 172.1, 2], [7.2, 6.9, 8.3]),
  ellipsoid([0, 171.4, -2.6], [5.5, 6.1, 5.7]),
  ellipsoid([0, 169, 5.4], [5.4, 4.6, 4.8]),
  ellipsoid([0, 166.6, 2.4], [4.9, 2.2, 5.2]),
);
/**
 * The first radii are 0.7 smaller than those of the braincase, which sets the thickness of the
 * skull's wall: at the sides 7.2 against 6.5. The braincase's lowest ellipsoid has no counterpart
 * here, so the floor stays thicker.
 */
const cranialCavity = merge(
  2,
  ellipsoid([0, 172.2, 2], [6.5, 6.2, 7.6]),
  ellipsoid([0, 171.8, -2.4], [4.8, 5, 5]),
  ellipsoid([0, 169.2, 5.3], [4.7, 3.9, 4.1]),
);

/** Rims of the eye sockets, and the bridge between them. */
const rims = merge(
  0.8,
  both(
    hose([
      [0.6, 169.5, -8.1, 0.62],
      [2.6, 170, -8, 0.55],
      [4.5, 169.6, -7, 0.55],
      [5.4, 168.3, -5.9, 0.5],
      [5.3, 166.7, -5.7, 0.5],
      [4.7, 165.3, -6.4, 0.7],
      [3, 165.2, -7.5, 0.55],
      [1.6, 166, -8, 0.48],
      [1.1, 167.8, -8.1, 0.5],
    ]),
  ),
  both(
    hose([
      [0.3, 169.2, -8.3, 0.5],
      [0.35, 168, -8.9, 0.42],
      [0.45, 167, -9.4, 0.34],
    ]),
    0.1,
  ),
  ellipsoid([0, 168.4, -7.4], [1.1, 1.5, 1.5]),
);

const cheekbone = merge(
  1,
  ellipsoid([4.7, 164.4, -6], [1.5, 1.25, 1.1]),
  strap(
    [
      [5.2, 164.6, -5.4, 0.9, 0.42],
      [6.4, 165, -3.4, 0.62, 0.3],
      [6.8, 165.6, -1.2, 0.55, 0.28],
      [6.5, 166.4, 1, 0.85, 0.4],
      [6.2, 166.6, 2.4, 0.9, 0.4],
    ],
    [1, 0, 0],
  ),
);

/** Half of a dental arch, from its middle to the last tooth; `out` moves it outwards. */
function archPoint(share: number, out = 0): { x: number; z: number; angle: number } {
  // The share must stay below about 1.1: past a quarter turn the cosine is negative, and its power
  // of 0.9 would be NaN.
  const angle = share * 1.42;
  const [width, depth] = [2.75 + out, 4 + out];
  // With `out` at 0, share 0 gives x 0 and z -8.4, the front of the arch; share 1 gives about x
  // 2.72 and z -5.13.
  return {
    x: width * Math.sin(angle),
    z: -4.4 - depth * Math.cos(angle) ** 0.9,
    angle,
  };
}

/**
 * The strap follows the same arch as the teeth, and faces away from the arch's centre at z -4.4;
 * that offset has to match the one in archPoint.
 */
const upperJaw = merge(
  0.9,
  ellipsoid([0, 164.6, -5], [3.1, 2.1, 2.9]),
  both(
    strap(
      [0, 0.2, 0.4, 0.6, 0.8, 0.97].map((share): StrapKnot => {
        const { x, z } = archPoint(share, -0.22);
        return [x, 163.2, z, 1, 0.52];
      }),
      ([x, , z]) => [x, 0, z + 4.4],
    ),
    0.1,
  ),
  both(ellipsoid([2.6, 164.6, -6.8], [1.4, 1.4, 0.9])),
);

/** Narrower behind. */
const eyeSockets = both(
  merge(
    1,
    turn(block([3.2, 167.55, -7.6], [1.85, 1.62, 1.9], 1.2), [3.2, 167.55, -7.6], [0, -14, -6]),
    ellipsoid([2.9, 167.6, -5.4], [1.2, 1.2, 1.9]),
  ),
);
/** The bone between the eyes and the brain. */
const SOCKET_WALL = 0.6;

/**
 * The grown sockets are taken out of the cavity before the cavity is taken out of the bone, so a
 * wall of 0.6 remains between the two hollows.
 */
const openings: Shape[] = [
  cut(cranialCavity, 0.2, grow(eyeSockets, SOCKET_WALL)),
  eyeSockets,
  // The opening of the nose, like a pear.
  merge(
    0.9,
    ellipsoid([0, 165.7, -8.6], [0.72, 1.3, 3.2]),
    both(ellipsoid([0.62, 164.8, -8.4], [0.72, 0.78, 3.4])),
  ),
  // Room for the temples' muscles.
  both(ellipsoid([8.5, 168, -3.9], [2.1, 4, 3])),
  both(
    tube([
      [7.2, 166.6, 2, 0.36],
      [4.6, 166.6, 2, 0.3],
    ]),
  ),
  ellipsoid([0, 164.9, 3.6], [1.5, 3, 1.75]),
];

/**
 * The solid parts are merged before the openings are cut, so that no part fills an opening again.
 * The thin walls of the nose come last, because the opening of the nose would cut them away.
 */
const skull = merge(
  0.1,
  cut(
    merge(
      1.2,
      braincase,
      rims,
      both(cheekbone),
      upperJaw,
      both(ellipsoid([5.1, 165, 3.3], [1.15, 1.9, 1.5])),
      both(ellipsoid([1.6, 165, 2], [0.7, 0.8, 1.1])),
    ),
    0.45,
    ...openings,
  ),
  // The nose's partition, and its walls towards the eyes.
  block([0, 165.6, -6.4], [0.14, 1.7, 1.7], 0.12),
  both(block([1.25, 167, -6.2], [0.18, 1.5, 1.7], 0.12)),
);

/**
 * From the middle backwards, for one side; both jaws use the same sizes, and the order decides
 * each tooth's place.
 */
const TEETH: { width: number; height: number; depth: number }[] = [
  { width: 0.86, height: 0.88, depth: 0.62 },
  { width: 0.68, height: 0.81, depth: 0.6 },
  { width: 0.76, height: 0.9, depth: 0.74 },
  { width: 0.7, height: 0.72, depth: 0.86 },
  { width: 0.68, height: 0.69, depth: 0.88 },
  { width: 0.98, height: 0.63, depth: 1 },
  { width: 0.94, height: 0.62, depth: 0.98 },
];
/**
 * The widths add up to 5.6, so with the start at 0.02 the row ends at 5.62 and each share stays
 * below 1. Wider teeth need a larger value here.
 */
const ARCH_LENGTH = 5.75;

/** A row of teeth whose edges lie at a height; `side` is 1 above and -1 below. */
function teeth(edge: number, side: number, out: number): Shape {
  let way = 0.02;
  const row = TEETH.map(({ width, height, depth }, index) => {
    // A tooth sits half its width past the end of the previous one: the first at 0.45 / 5.75, a
    // share of about 0.08, the last at about 0.9.
    const share = (way + width / 2) / ARCH_LENGTH;
    way += width;
    const { x, z, angle } = archPoint(share, out);
    // Only the block gets slimmer, while the way still grows by the full width, so the lower teeth
    // keep the spacing of the upper ones.
    const isSlim = side < 0 && index < 2;
    const center: Vec = [x, edge + (side * height) / 2, z];
    // This hides the imported `half` within the callback. The extra 0.12 lengthens the block at
    // both ends: the first upper tooth, centred at 161.94, spans 161.38 to 162.5 before it is
    // rounded and tilted.
    const half: Vec = [(width * (isSlim ? 0.84 : 0.97)) / 2, height / 2 + 0.12, depth / 2];
    const turned = (angle * 180) / Math.PI;
    // Each tooth turns about its own centre to follow the arch; the front three also tilt, in
    // opposite directions above and below.
    return turn(block(center, half, 0.2), center, [index < 3 ? side * 8 : 0, -turned, 0]);
  });
  return both(merge(0, ...row));
}

/**
 * Starts at x 0, so that the mirrored halves join at the chin.
 */
const jawBody: StrapKnot[] = [
  [0, 159, -8.15, 1.55, 0.62],
  [1.4, 159, -7.9, 1.5, 0.6],
  [2.9, 159.2, -6.1, 1.65, 0.62],
  [4.1, 159.9, -3.4, 1.35, 0.6],
  [4.9, 161, -1, 1.5, 0.5],
];
/**
 * The ellipsoid cuts a notch into the top of the rising branch, down to about 165.2, and leaves a
 * prong in front and one behind.
 */
const jaw = merge(
  1.1,
  both(
    strap(jawBody, ([x, , z]) => [x, 0, z + 4.2], 4, 0.3),
    0.15,
  ),
  both(
    cut(
      strap(
        [
          [4.95, 160.6, -0.5, 1.75, 0.42],
          [5.15, 163, 0, 1.6, 0.36],
          [5.4, 166, 0.1, 1.75, 0.34],
        ],
        [1, 0, 0.1],
      ),
      0.3,
      ellipsoid([5.4, 167.1, 0.05], [1.5, 1.9, 0.95]),
    ),
  ),
  both(
    tube([
      [4.9, 166.4, 1.5, 0.42],
      [6, 166.5, 1.4, 0.42],
    ]),
  ),
  both(ellipsoid([0.9, 158.3, -8.4], [1.2, 0.7, 0.55]), 0.2),
);

/** Ways of waves that cross on the brain, from all sides. */
const WAVES = Array.from({ length: 11 }, (_, i): Vec => {
  // Runs from about 0.95 down to 0.05. Upward directions suffice, since a wave along the opposite
  // direction has the same crests and troughs apart from its phase.
  const up = 1 - (i + 0.5) / 11;
  const side = Math.sqrt(1 - up * up);
  const angle = 3.67 + 2.4 * i;
  return [side * Math.cos(angle), up, side * Math.sin(angle)];
});
/**
 * Both the peak of `furrows` and the depth handed to `carve` with it.
 */
const FURROW_DEPTH = 0.4;

/** Furrows of the brain: they wind along the lines where the waves cancel out. */
function furrows(x: number, y: number, z: number): number {
  const place: Vec = [x, y - 171.6, z - 1];
  // The same all the way inwards, so that no furrow undercuts its edge.
  const outwards = scale(place, 1 / Math.hypot(place[0] / 6, place[1] / 5.6, place[2] / 7.6));
  let sum = 0;
  let slope: Vec = [0, 0, 0];
  WAVES.forEach((way, i) => {
    // The offset per wave keeps the crests from all falling on one spot.
    const phase = 2.35 * dot(way, outwards) + 3.67 * i;
    sum += Math.cos(phase);
    // The gradient of the sum, without its factor of -2.35; only its length matters below.
    slope = add(slope, scale(way, Math.sin(phase)));
  });
  // Along the surface, to the nearest such line: all furrows are equally wide.
  const steepness = Math.hypot(...cross(slope, normalize(place)));
  // Height divided by steepness estimates the way to the nearest zero line, in units of phase:
  // 2.35 of them make one unit of length. The floor of 0.4 avoids a division by zero on crests,
  // where a sum of 2 still gives 5 and thus no furrow.
  const distance = sum / Math.max(steepness, 0.4);
  // Full depth on the line itself, about 0.15 at a distance of 0.8, and almost nothing at 1.6.
  return FURROW_DEPTH * Math.exp(-((distance / 0.8) ** 2));
}

const cerebrum = merge(
  1.6,
  ellipsoid([0, 172.6, 1.9], [6.1, 5.5, 7.3]),
  ellipsoid([0, 172.3, -2.3], [4.4, 4, 4.4]),
  both(ellipsoid([3.9, 169.2, 0.4], [1.7, 1.9, 3.2])),
);
/**
 * The furrows are carved before the ball halves the brain, so the inner face stays smooth. The
 * ball comes closest to the middle at x 0.1, which leaves a gap of 0.2 between the mirrored
 * halves.
 */
const hemisphere = cut(
  // It bulges a little towards the other one: seen edge-on, a plane would flicker through the skull.
  common(0.6, carve(cerebrum, furrows, FURROW_DEPTH), ball([80.1, 172, 1.5], 80)),
  0.5,
  merge(1, ellipsoid([0, 166.4, 5], [5.6, 3, 4.8]), ellipsoid([0, 166.5, 0.5], [2.2, 2.6, 2.6])),
  grow(eyeSockets, SOCKET_WALL),
);
/** The cerebellum's furrows lie side by side around its width, and end before they meet at its sides. */
function folds(_x: number, y: number, z: number): number {
  const [up, back] = [y - 167.4, z - 5.6];
  // The factor 14 must be a whole number, or the waves would not meet where the angle jumps from
  // pi to -pi.
  return 0.1 * ramp(0.5, 1.7, Math.hypot(up, back)) * Math.sin(14 * Math.atan2(up, back));
}
const cerebellum = carve(
  merge(0.9, both(ellipsoid([2.2, 167.4, 5.6], [2.7, 1.8, 2.6]), 0.3)),
  folds,
  0.1,
);

/**
 * A layer from 0.05 below the bone's surface to 0.34 above it. Its lower rim slopes, from about
 * 173.2 at z -8 to 172.4 at z 8.
 */
const galea = cut(
  cut(
    common(0.5, grow(braincase, 0.34), half([0, 172.8, 0], [0, -1, -0.05])),
    0.5,
    // Above the temples it ends higher.
    both(ellipsoid([8.6, 170.4, -0.6], [4, 5.6, 6.8])),
  ),
  0.2,
  // It lies on the bone, so close that the meshes leave no gap.
  grow(braincase, -0.05),
);

/**
 * Shared by eyeball, iris and pupil, whose radii of 1.15, 1.19 and 1.22 let each lie just above
 * the one before.
 */
const EYE: Vec = [3.2, 167.6, -6.75];

/**
 * The bed in the mandible is cut with an edge at 161.5 and the lower teeth stand at 161.45, so
 * these two calls have to change together.
 */
export const head: Structure[] = [
  ...describe({ group: 'Skeleton/Bones of the head', material: 'Bone', cell: 0.28 }, [
    { key: 'Skull', name: 'Skull', latin: 'Cranium', fma: 46565, shape: skull },
    {
      key: 'Mandible',
      name: 'Mandible',
      latin: 'Mandibula',
      fma: 52748,
      shape: cut(jaw, 0.05, teeth(161.5, -1, -0.1)),
    },
    {
      key: 'Upper_Teeth',
      name: 'Upper teeth',
      latin: 'Dentes maxillares',
      material: 'Tooth',
      shape: teeth(161.5, 1, 0.05),
      cell: 0.16,
    },
    {
      key: 'Lower_Teeth',
      name: 'Lower teeth',
      latin: 'Dentes mandibulares',
      material: 'Tooth',
      shape: teeth(161.45, -1, -0.12),
      cell: 0.16,
    },
  ]),
  ...describe({ group: 'Muscles/Muscles of the head', material: 'Sinew', cell: 0.3 }, [
    {
      key: 'Epicranial_Aponeurosis',
      name: 'Epicranial aponeurosis',
      latin: 'Galea aponeurotica',
      fma: 46768,
      cell: 0.1,
      tolerance: 0.025,
      shape: galea,
    },
  ]),
  ...describe({ group: 'Nervous system/Brain', material: 'Brain', cell: 0.28 }, [
    {
      key: 'Cerebral_Hemisphere',
      name: 'cerebral hemisphere',
      latin: 'Hemispherium cerebri',
      fma: 61817,
      shape: hemisphere,
      cell: 0.23,
      paired: true,
    },
    {
      key: 'Cerebellum',
      name: 'Cerebellum',
      latin: 'Cerebellum',
      fma: 67944,
      shape: cerebellum,
      cell: 0.16,
    },
    {
      key: 'Brainstem',
      name: 'Brainstem',
      latin: 'Truncus encephali',
      fma: 79876,
      shape: tube(
        [
          [0, 169.6, 1.2, 1.3],
          [0, 168, 1.6, 1.55],
          [0, 165.8, 2.9, 0.95],
          [0, 163.6, 3.6, 0.6],
        ],
        0.8,
      ),
    },
  ]),
  ...describe({ group: 'Nervous system/Eyes', material: 'Eye', cell: 0.2, paired: true }, [
    {
      key: 'Eyeball',
      name: 'eyeball',
      latin: 'Bulbus oculi',
      fma: 12513,
      shape: ball(EYE, 1.15),
    },
    {
      key: 'Iris',
      name: 'iris',
      latin: 'Iris',
      fma: 58235,
      material: 'Iris',
      cell: 0.05,
      shape: common(0.05, ball(EYE, 1.19), ball([EYE[0], EYE[1], EYE[2] - 1.3], 0.62)),
    },
    {
      key: 'Pupil',
      name: 'pupil',
      latin: 'Pupilla',
      fma: 58252,
      material: 'Pupil',
      cell: 0.03,
      shape: common(0.03, ball(EYE, 1.22), ball([EYE[0], EYE[1], EYE[2] - 1.3], 0.28)),
    },
  ]),
];
