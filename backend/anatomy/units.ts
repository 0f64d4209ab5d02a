/** The body is described in centimetres from the floor; the engine's cameras expect it about their origin. */
export const SCALE = 0.36;
const MIDDLE = 90;

export function toEngine([x, y, z]: readonly number[]): [x: number, y: number, z: number] {
  return [x * SCALE, (y - MIDDLE) * SCALE, z * SCALE];
}
