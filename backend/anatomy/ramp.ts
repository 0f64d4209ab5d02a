/** Rises gently from 0 to 1 while the value goes from one end to the other. */
export function ramp(from: number, to: number, value: number): number {
  const share = Math.min(Math.max((value - from) / (to - from), 0), 1);
  return share * share * (3 - 2 * share);
}
