import {
  both,
  carve,
  common,
  giveRoom,
  grow,
  half,
  hose,
  merge,
  mirror,
  slopeAt,
  strap,
  type Knot,
  type Shape,
  type StrapKnot,
} from '../shapes';
import { describe, type Structure } from '../structure';
import { arm } from './arm';
import { head } from './head';
import { leg } from './leg';
import { armMuscles } from './muscles/arm';
import { headMuscles } from './muscles/head';
import { legMuscles } from './muscles/leg';
import type { Muscle } from './muscles/muscle';
import { neckMuscles } from './muscles/neck';
import { trunkMuscles } from './muscles/trunk';
import { toKey } from './names';
import { envelope, headOutline, wall } from './outline';

const GROUPS = [
  { name: 'Muscles of the head', muscles: headMuscles, cell: 0.25, swell: 0.15 },
  { name: 'Muscles of the neck', muscles: neckMuscles, cell: 0.3, swell: 0.2 },
  { name: 'Muscles of the trunk', muscles: trunkMuscles, cell: 0.34, swell: 0.5 },
  { name: 'Muscles of the arms', muscles: armMuscles, cell: 0.33, swell: 0.55 },
  { name: 'Muscles of the legs', muscles: legMuscles, cell: 0.42, swell: 0.55 },
];
/** From this radius on, a muscle swells fully; sinews hardly do. */
const FLESHY = 0.8;
/** What stays open between two muscles. */
const FURROW = 0.05;
/** How much of limbs' bones stays free. */
const BARE = 0.3;
/** Up to this radius, a muscle gives way to nobody; where it is thicker, at least half of it stays. */
const SINEW = 0.5;
/** In cells, the radius from which on a mesh shows a cord without gaps. */
const LEAST_CORD = 0.85;
/** Skin and fat over the muscles. */
const COVER = 0.25;

/** Ends a hair before the middle: a cut there leaves nothing of the other side's muscles. */
const RIGHT = half([0.005, 0, 0], [-1, 0, 0]);
const surface = merge(1, envelope, headOutline);
const facing = ([x, y, z]: readonly number[]) => slopeAt(surface, [x, y, z], 0.5);

/** The muscle as it would be without neighbours, swollen to fill the room around it. */
function createCore({ strands, isSheet, relief }: Muscle, swell: number): Shape {
  const thicken = (radius: number) => radius + swell * Math.min(radius / FLESHY, 1);
  const parts = strands.map((strand) => {
    if (isSheet) {
      const knots = strand.map(([x, y, z, width, depth]): StrapKnot => [
        x,
        y,
        z,
        width + swell,
        thicken(depth),
      ]);
      return strap(knots, facing);
    }
    const knots = strand.map(([x, y, z, radius]): Knot => [x, y, z, thicken(radius)]);
    return hose(knots);
  });
  const plain = merge(isSheet ? 1 : 0.35, ...parts);
  return relief ? carve(plain, relief, 0.5) : plain;
}

/** What holds a muscle together where neighbours would part it. */
function createCords({ strands }: Muscle, cell: number): Shape {
  const thin = (knot: readonly number[]) => {
    const radius = knot[4] ?? knot[3];
    return Math.max(Math.min(radius, SINEW), radius / 2, LEAST_CORD * cell);
  };
  const cords = strands.map((strand) =>
    hose(strand.map((knot): Knot => [knot[0], knot[1], knot[2], thin(knot)])),
  );
  return merge(0, ...cords);
}

const cores = GROUPS.flatMap(({ name, muscles, cell: usual, swell }) =>
  muscles.map((muscle) => {
    const cell = muscle.cell ?? usual;
    return {
      muscle,
      group: `Muscles/${name}`,
      cell,
      core: createCore(muscle, muscle.isInner ? 0 : swell),
      cords: createCords(muscle, cell),
    };
  }),
);

const bonesOf = (structures: Structure[]) =>
  structures.filter(({ material }) => material === 'Bone').map(({ shape }) => shape);
const belly = grow(wall, BARE);
const neighbours = [
  ...cores.flatMap(({ core, muscle }) => (muscle.crosses ? [core] : [core, mirror(core)])),
  ...[...bonesOf(arm), ...bonesOf(leg)].map((shape) => grow(shape, BARE)),
  ...bonesOf(head),
];

/** For the skin to lie on; the face has a shape of its own. */
export const muscleRelief = both(
  merge(
    1,
    ...cores
      .filter(({ muscle }) => !headMuscles.includes(muscle))
      .map(({ core }) => grow(core, COVER)),
  ),
  0.8,
);

export const muscles: Structure[] = cores.flatMap(({ muscle, group, cell, core, cords }) => {
  const others = muscle.isInner ? neighbours : [...neighbours, belly];
  const whole = merge(0.3, giveRoom(core, others, FURROW), cords);
  return describe({ group, material: 'Muscle', cell, paired: true, layout: 'draco' }, [
    {
      key: toKey(muscle.name),
      name: muscle.name,
      latin: muscle.latin,
      fma: muscle.fma,
      shape: muscle.crosses ? common(0, whole, RIGHT) : whole,
      fibres: muscle,
    },
  ]);
});
