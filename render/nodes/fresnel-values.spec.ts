/*
 * Checks that fresnel values compare by content and that a list of members works like separate
 * arguments.
 */
import { ColorFresnel, ScalarFresnel } from './fresnel-values';

describe('fresnel values', () => {
  it('are equal when all members are', () => {
    // Makes a new object each time, so equality can not come from identity and a change does not
    // reach the next round.
    const color = () => new ColorFresnel([1, 0, 0], [0, 0, 1], 1, 0, 2);
    expect(ColorFresnel.isEqual(color(), color())).toBe(true);
    for (const change of [{ edge: [0, 1, 1] }, { center: [1, 0, 1] }, { power: 1 }]) {
      expect(ColorFresnel.isEqual(color(), Object.assign(color(), change))).toBe(false);
    }
    const scalar = (centerBias: number) => new ScalarFresnel(0, 1, centerBias, 0, 1);
    expect(ScalarFresnel.isEqual(scalar(1), scalar(1))).toBe(true);
    expect(ScalarFresnel.isEqual(scalar(1), scalar(0.9))).toBe(false);
  });

  it('are made from one list too', () => {
    expect(new ScalarFresnel([0, 1, 0.9, 0.1, 2])).toEqual(new ScalarFresnel(0, 1, 0.9, 0.1, 2));
  });
});
