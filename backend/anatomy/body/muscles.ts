import {
  both,
  boxDistance,
  boxesMeet,
  carve,
  grow,
  merge,
  mirror,
  slopeAt,
  smooth,
  smoothMax,
  strap,
  tube,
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
import { trunkMuscles } from './muscles/trunk';
import { toKey } from './names';
import { envelope, headOutline, wall } from './outline';

/** How far muscles swell to fill the room around them, in centimetres. */
const GROUPS = [
  { name: 'Muscles of the head and neck', muscles: headMuscles, cell: 0.3, swell: 0.15 },
  { name: 'Muscles of the trunk', muscles: trunkMuscles, cell: 0.34, swell: 0.5 },
  { name: 'Muscles of the arms', muscles: armMuscles, cell: 0.33, swell: 0.55 },
  { name: 'Muscles of the legs', muscles: legMuscles, cell: 0.42, swell: 0.55 },
];
/** What stays open between two muscles. */
const FURROW = 0.05;
/** Skin and fat over the muscles. */
const COVER = 0.25;

const surface = merge(1, envelope, headOutline);
const facing = ([x, y, z]: readonly number[]) => slopeAt(surface, [x, y, z], 0.5);

/** The muscle as it is described, before it swells. */
function createCore({ strands, isSheet, relief }: Muscle): Shape {
  const parts = strands.map((strand) =>
    isSheet
      ? strap(strand as unknown as StrapKnot[], facing)
      : tube(smooth(strand as unknown as Knot[], 5)),
  );
  const core = merge(isSheet ? 1 : 0.35, ...parts);
  return relief ? carve(core, relief, 0.5) : core;
}

const cores = GROUPS.flatMap(({ name, muscles, cell, swell }) =>
  muscles.map((muscle) => ({
    muscle,
    group: `Muscles/${name}`,
    cell: muscle.cell ?? cell,
    swell,
    core: createCore(muscle),
  })),
);

const isBone = ({ material }: Structure) => material === 'Bone';
const neighbours = [
  ...cores.flatMap(({ core }) => [core, mirror(core)]),
  ...[...arm, ...leg, ...head].filter(isBone).map(({ shape }) => shape),
  wall,
];

/** The muscle swells until it meets another one, or what it lies on, and a furrow stays between them. */
function fillRoom(core: Shape, swell: number): Shape {
  const swollen = grow(core, swell);
  const near = neighbours.filter((other) => other !== core && boxesMeet(swollen.box, other.box));
  return {
    box: swollen.box,
    at(x, y, z) {
      const own = core.at(x, y, z);
      if (own > swell + 1) return own - swell;
      let nearest = own + 1;
      for (const other of near) {
        if (boxDistance(other.box, x, y, z) < nearest) {
          nearest = Math.min(nearest, other.at(x, y, z));
        }
      }
      return smoothMax(own - swell, (own - nearest) / 2 + FURROW, 0.3);
    },
  };
}

/** For the skin to lie on. */
export const muscleRelief = both(
  merge(
    1,
    ...cores
      .filter(({ muscle }) => muscle.isRaised)
      .map(({ core, swell }) => grow(core, swell + COVER)),
  ),
  0.8,
);

export const muscles: Structure[] = cores.flatMap(({ muscle, group, cell, swell, core }) =>
  describe({ group, material: 'Muscle', cell, paired: true }, [
    {
      key: toKey(muscle.name),
      name: muscle.name,
      latin: muscle.latin,
      fma: muscle.fma,
      shape: fillRoom(core, swell),
      fibres: muscle,
    },
  ]),
);
