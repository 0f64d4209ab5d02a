import { smooth, subtract, tube, type Knot, type Shape, type Vec } from '../shapes';
import type { describe } from '../structure';
import { toKey } from './names';

export type BoneEntry = Parameters<typeof describe>[1][number];

/** A long bone of the hand or foot: thick at its ends, thin between them. */
export function smallBone(from: Vec, to: Vec, thickness: number): Shape {
  const way = subtract(to, from);
  const length = Math.hypot(...way);
  const radius = Math.min(thickness, length / 2);
  const at = (along: number, size: number): Knot => {
    const share = along / length;
    return [
      from[0] + share * way[0],
      from[1] + share * way[1],
      from[2] + share * way[2],
      size * radius,
    ];
  };
  const end = 0.92 * radius;
  const shaft = length - 2 * end;
  // Short ones have hardly a waist.
  const waist = Math.min(shaft / (2 * radius), 1);
  return tube(
    smooth(
      [
        at(end, 1),
        at(end + 0.25 * shaft, 1 - 0.32 * waist),
        at(end + 0.63 * shaft, 1 - 0.38 * waist),
        at(end + shaft, 0.9),
      ],
      4,
    ),
    0.1,
  );
}

const KINDS = ['proximal', 'middle', 'distal'];
const LATIN_KINDS = ['proximalis', 'media', 'distalis'];

/** The phalanges between a finger's joints; two joints have no middle one between them. */
export function chainBones(
  names: { of: string; latin: string },
  joints: readonly Vec[],
  radius: number,
): BoneEntry[] {
  const count = joints.length - 1;
  return joints.slice(1).map((joint, index) => {
    const kind = index === count - 1 ? 2 : index;
    const name = `${KINDS[kind]} phalanx of ${names.of}`;
    return {
      key: toKey(name),
      name,
      latin: `Phalanx ${LATIN_KINDS[kind]} ${names.latin}`,
      shape: smallBone(joints[index], joint, radius * (1 - 0.13 * index)),
    };
  });
}
