/** Red, green and blue from 0 to 255, alpha from 0 to 1. */
type Rgba = [red: number, green: number, blue: number, alpha: number];
type Color = string | (string | number)[];

/** Three numbers or more, with commas between them. */
const NUMBERS = /-?\d*\.?\d+(?:\s*,\s*-?\d*\.?\d+){2,15}/g;

/** Reads colours the way people write them. */
export const ColorUtils = {
  /** The colour as the page's style engine resolves it. What it doesn't know is transparent. */
  getComputedColor(color: string): string {
    const element = document.createElement('i');
    element.style.backgroundColor = color;
    document.documentElement.append(element);
    const computed = getComputedStyle(element).backgroundColor;
    element.remove();
    return computed.replace(/\s/g, '');
  },

  convertChannels(channels: (string | number)[]): Rgba {
    const [red, green, blue, alpha = 1] = channels.map((channel) =>
      Math.min(Math.max(Number(channel) || 0, 0), 255),
    );
    return [red, green, blue, Math.min(alpha, 1)];
  },

  convert(color: Color): Rgba {
    if (typeof color !== 'string') return ColorUtils.convertChannels(color);
    const numbers = color.match(NUMBERS) ?? ColorUtils.getComputedColor(color).match(NUMBERS);
    // Only colours outside of RGB are resolved to a text without commas.
    return numbers ? ColorUtils.convertChannels(numbers[0].split(',')) : [0, 0, 0, 0];
  },

  getColor(color: Color): { 255: Rgba } {
    return { 255: ColorUtils.convert(color) };
  },

  /** Two colours, from a text or a list of one or two. One colour serves twice. */
  getColors(colors: string | (Color | number)[]): { 255: Rgba }[] {
    return splitColors(colors).map((color) => ColorUtils.getColor(color));
  },
};

function splitColors(colors: string | (Color | number)[]): Color[] {
  const list =
    typeof colors === 'string' ? (colors.match(NUMBERS)?.join() ?? colors).split(',') : colors;
  if (list.length <= 2) return [list[0], list.at(-1)] as Color[];
  const channels = list as (string | number)[];
  if (list.length <= 4) return [channels, channels];
  const half = Math.floor(list.length / 2);
  return [channels.slice(0, half), channels.slice(half)];
}
