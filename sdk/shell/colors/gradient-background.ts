import { immerable } from 'immer';
import { ColorUtils } from './color-utils';

const RGBA = /rgba?\(\s*(\d{1,3})\s*,\s*(\d{1,3})\s*,\s*(\d{1,3})\s*(?:,\s*(\d+(?:\.\d*)?)\s*)?\)/g;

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

  static equals(one: GradientBackground, other: GradientBackground): boolean {
    return (
      one.gradientType === other.gradientType &&
      isSameList(one.colors, other.colors) &&
      isSameList(one.colorStops, other.colorStops)
    );
  }

  /** Reads what a story holds. Null where it holds nothing. */
  static deserialize(stored: object | null | undefined): GradientBackground | null {
    if (!stored || !Object.keys(stored).length) return null;
    const { colors, gradientType, colorStops } = stored as Record<string, unknown>;
    const type = /radial|linear/.test(`${gradientType}`) ? gradientType : 'radial';
    return new GradientBackground(
      readColors(colors),
      type as GradientBackground['gradientType'],
      Array.isArray(colorStops) && colorStops.length === 2 ? [...colorStops] : [0, 100],
    );
  }

  /** A CSS background image. */
  static toCSS({ colors, gradientType, colorStops }: GradientBackground): string {
    if (!colors.length) return 'none';
    const stops = [colors.slice(0, 4), colors.slice(4)].map(
      ([red, green, blue, alpha], index) =>
        `rgba(${red},${green}, ${blue}, ${alpha}) ${colorStops[index]}%`,
    );
    return gradientType === 'radial'
      ? `radial-gradient(circle, ${stops.join(', ')})`
      : `linear-gradient(180deg, ${stops.join(', ')})`;
  }

  static fromCSS(css: string): GradientBackground {
    const [first = 0, second = 100] = Array.from(css.matchAll(/(\d+)%/g), (match) => +match[1]);
    const type = css.includes('radial-gradient') ? 'radial' : 'linear';
    return new GradientBackground(parseRgbaPair(css), type, [first, second]);
  }

  static isTransparent(background: GradientBackground | null | undefined): boolean {
    const { colors = [] } = background ?? {};
    if (!colors.length) return false;
    return colors[3] === 0 && (colors.length <= 4 || colors[7] === 0);
  }

  /** What shows through is the embedding page, which is white more often than not. */
  static isLight(background: GradientBackground): boolean {
    const { colors } = background;
    if (GradientBackground.isTransparent(background)) return true;
    return Array.isArray(colors) && ColorUtils.isLight(colors.slice(0, 3));
  }
}

export const DefaultBackground: GradientBackground = {
  colors: [245, 245, 245, 1, 245, 245, 245, 1],
  gradientType: 'radial',
  colorStops: [0, 100],
};

/** The first two colours in a text, one behind the other. A single one serves twice. */
export function parseRgbaPair(text: string): number[] {
  const [first = [], second = first] = Array.from(
    text.matchAll(RGBA),
    ([, red, green, blue, alpha = '1']) => [red, green, blue, alpha].map(Number),
  );
  return [...first, ...second];
}

/** Some stories count the channels from 0 to 1. */
function readColors(colors: unknown): number[] {
  if (typeof colors === 'string') return parseRgbaPair(colors);
  if (!Array.isArray(colors) || colors.length !== 8) return [];
  return colors.map((channel, index) =>
    index % 4 === 3 || channel > 1 ? channel : Math.round(channel * 255),
  );
}

function isSameList(one: number[], other: number[]): boolean {
  return one.length === other.length && one.every((entry, index) => entry === other[index]);
}
