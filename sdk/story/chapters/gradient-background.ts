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

  /** As a background image. */
  static toCSS({ colors, gradientType, colorStops }: GradientBackground): string {
    const [first, second] = colorStops.map((stop, index) => {
      const [r, g, b, a] = colors.slice(4 * index);
      return `rgba(${r},${g}, ${b}, ${a}) ${stop}%`;
    });
    const shape = gradientType === 'radial' ? 'radial-gradient(circle' : 'linear-gradient(180deg';
    return `${shape}, ${first}, ${second})`;
  }

  static isTransparent(background: GradientBackground | null | undefined): boolean {
    if (!background?.colors.length) return false;
    const { colors } = background;
    return colors[3] === 0 && (colors.length <= 4 || colors[7] === 0);
  }
}

export const DefaultBackground: GradientBackground = {
  colors: [245, 245, 245, 1, 245, 245, 245, 1],
  gradientType: 'radial',
  colorStops: [0, 100],
};
