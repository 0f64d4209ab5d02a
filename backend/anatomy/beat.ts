import type { MorphTarget } from './formats/morph';
import type { Mesh } from './formats/quantize';
import { ramp } from './ramp';

/** Times in the heart's second, and how far ventricles and atria are drawn together then. */
export const BEAT = [
  { time: 0, ventricles: 0, atria: 0.4 },
  { time: 0.16, ventricles: 1, atria: 0 },
  { time: 0.36, ventricles: 0.6, atria: 0 },
  { time: 0.7, ventricles: 0, atria: 0 },
  { time: 0.84, ventricles: 0, atria: 1 },
  { time: 1, ventricles: 0, atria: 0.4 },
];

/** The middle of the plane between atria and ventricles, which hardly moves, and the way from there to the tip. */
const BASE = [0, 135.6, -2.8];
const AXIS = [-0.69, -0.61, -0.39];
const ATRIA = [1.2, 136, -0.6];

/** As shares of the distance to the axis or the middle. */
const SQUEEZE = 0.15;
const ATRIAL_SQUEEZE = 0.07;
/** The tip rises, in centimetres. */
const LIFT = 0.5;
const SMOOTH_OVER = 4.5;

/** The shapes that a part of the heart takes during a beat. */
export function createBeat(mesh: Mesh): MorphTarget[] {
  return BEAT.map(({ ventricles, atria }) => {
    const positions = mesh.positions.slice();
    for (let i = 0; i < positions.length; i += 3) {
      const point = positions.subarray(i, i + 3);
      const along = AXIS.reduce((sum, way, axis) => sum + way * (point[axis] - BASE[axis]), 0);
      const below = ventricles * ramp(0, SMOOTH_OVER, along);
      const above = atria * ramp(0, SMOOTH_OVER, -along);
      for (let axis = 0; axis < 3; axis++) {
        const onAxis = BASE[axis] + along * AXIS[axis];
        point[axis] +=
          below * (SQUEEZE * (onAxis - point[axis]) - LIFT * AXIS[axis]) +
          above * ATRIAL_SQUEEZE * (ATRIA[axis] - point[axis]);
      }
    }
    return { positions, normals: mesh.normals };
  });
}
