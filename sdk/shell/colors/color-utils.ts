/** Red, green and blue from 0 to 255, alpha from 0 to 1. */
type Rgba = [red: number, green: number, blue: number, alpha: number];
type Channels = readonly number[];

/** Three numbers or more, with commas between them. */
const NUMBERS = /-?\d*\.?\d+(?:\s*,\s*-?\d*\.?\d+){2,15}/g;
/** As in "hsl(0, 100%, 50%)". */
const FUNCTION = /[\w-]+\([^()]*\)/;
const PARTS = new RegExp(`${FUNCTION.source}|${NUMBERS.source}|[^\\s,()]+`, 'g');
const HEX = /^#?(?:[\da-f]{3}|[\da-f]{6}|[\da-f]{8})$/i;
const TRANSPARENT: Rgba = [0, 0, 0, 0];
/** From here on a colour is light. */
const LIGHT = 140.25;

/** Reads colours the way people write them. Channels go from 0 to 255 unless a name says otherwise. */
export const ColorUtils = {
  is255(color: readonly (string | number)[]): boolean {
    return color.slice(0, 3).some((channel) => Number(channel) > 1);
  },

  isLight(first: Channels, second = first): boolean {
    return (ColorUtils.rgbToHSP(first) + ColorUtils.rgbToHSP(second)) / 2 > LIGHT;
  },

  /** The colour as the page's style engine resolves it. What it doesn't know is transparent. */
  getComputedColor(color: string): string {
    const element = document.createElement('i');
    element.style.backgroundColor = color;
    document.documentElement.append(element);
    const computed = getComputedStyle(element).backgroundColor;
    element.remove();
    return computed.replace(/\s/g, '');
  },

  convertChannels(channels: readonly (string | number)[]): Rgba {
    const [red, green, blue, alpha = 1] = channels.map((channel) =>
      Math.min(Math.max(Number(channel) || 0, 0), 255),
    );
    return [red, green, blue, Math.min(alpha, 1)];
  },

  /** A text or a list of channels. Nothing else is a colour. */
  convert(color: unknown): Rgba | undefined {
    if (Array.isArray(color)) return ColorUtils.convertChannels(color);
    if (typeof color !== 'string') return undefined;
    const numbers =
      color.match(NUMBERS) ?? ColorUtils.getComputedColor(toCssColor(color)).match(NUMBERS);
    // Only colours outside of RGB are resolved to a text without commas.
    return numbers ? ColorUtils.convertChannels(numbers[0].split(',')) : TRANSPARENT;
  },

  getColor(color: unknown): { 255: Rgba } {
    return { 255: ColorUtils.convert(color) ?? TRANSPARENT };
  },

  /** Whether `getColors` finds nothing but colours there. */
  areColors(colors: unknown): boolean {
    const parts = splitColors(colors);
    return parts.length > 0 && parts.every(isColor);
  },

  /** Two colours, from a text or a list of one or two. One colour serves twice. */
  getColors(colors: unknown): { 255: Rgba }[] {
    return splitColors(colors).map((color) => ColorUtils.getColor(color));
  },

  /** From 0 to 255 to 0 to 1, or the other way round. */
  scaleColor(color: Channels): number[] {
    const [red, green, blue, ...alpha] = color;
    const scale = ColorUtils.is255(color)
      ? (channel: number) => Math.round((channel / 255) * 100) / 100
      : (channel: number) => Math.round(channel * 255);
    return [...[red, green, blue].map(scale), ...alpha];
  },

  /** `decimal` gives red, green and blue from 0 to 1. What isn't hexadecimal is transparent. */
  hexToRgba(text: string, decimal = false): Rgba {
    if (!HEX.test(text)) return TRANSPARENT;
    let digits = text.replace('#', '');
    if (digits.length === 3) digits = digits.replace(/./g, '$&$&');
    const [red, green, blue, alpha = 255] = digits.match(/../g)!.map((pair) => parseInt(pair, 16));
    const range = decimal ? 255 : 1;
    return [red / range, green / range, blue / range, alpha / 255];
  },

  hexToRgb(text: string, decimal = false): number[] {
    return ColorUtils.hexToRgba(text, decimal).slice(0, 3);
  },

  rgbToHex(color: Channels, fromDecimal = false): string {
    const channels = fromDecimal ? ColorUtils.rgbFromDecimal(color) : color;
    const digits = channels.map((channel) => Math.round(channel).toString(16).padStart(2, '0'));
    return `#${digits.join('')}`;
  },

  rgbaToHex([red, green, blue, alpha]: Channels, fromDecimal = false): string {
    const rgb = [red, green, blue];
    return ColorUtils.rgbToHex([
      ...(fromDecimal ? ColorUtils.rgbFromDecimal(rgb) : rgb),
      alpha * 255,
    ]);
  },

  /** How bright the eye sees it. */
  rgbToHSP([red, green, blue]: Channels): number {
    return Math.sqrt(0.299 * red ** 2 + 0.587 * green ** 2 + 0.114 * blue ** 2);
  },

  rgbToDecimal(color: Channels): number[] {
    return color.map((channel) => channel / 255);
  },

  rgbFromDecimal(color: Channels): number[] {
    return color.map((channel) => Math.round(channel * 255));
  },
};

function isColor(color: unknown): boolean {
  if (typeof color === 'string')
    return color.match(NUMBERS) !== null || CSS.supports('color', toCssColor(color));
  return Array.isArray(color) && color.length > 2 && !color.some((channel) => isNaN(channel));
}

/** In an address hexadecimal colours often come without their "#", which would end it. */
function toCssColor(color: string): string {
  return HEX.test(color) ? color.replace(/^#?/, '#') : color;
}

/** Functions have commas of their own, and may stand in a gradient. */
function splitText(text: string): string[] {
  const found = FUNCTION.test(text) ? text.match(PARTS)!.filter(isColor).slice(0, 2) : [];
  return found.length ? found : (text.match(NUMBERS)?.join() ?? text).split(',');
}

function splitColors(colors: unknown): unknown[] {
  if (typeof colors === 'string') return splitColors(splitText(colors));
  if (!Array.isArray(colors) || !colors.length) return [];
  const isPair = colors.length === 2 || Array.isArray(colors[0]);
  if (isPair || colors.length === 1) return [colors[0], colors[1] ?? colors[0]];
  if (colors.length <= 4) return [colors, colors];
  const half = Math.floor(colors.length / 2);
  return [colors.slice(0, half), colors.slice(half)];
}
