import { immerable } from 'immer';

/** What lies behind the model: one colour running into another. */
export class GradientBackground {
  static readonly [immerable] = true;

  constructor(
    /** Two colours: red, green and blue from 0 to 255, alpha from 0 to 1. */
    readonly colors: number[],
    readonly gradientType: 'radial' | 'linear',
    /** Where each colour sits, in percent. */
    readonly colorStops: number[],
  ) {}
}

export const DefaultBackground: GradientBackground = {
  colors: [245, 245, 245, 1, 245, 245, 245, 1],
  gradientType: 'radial',
  colorStops: [0, 100],
};
