/*
 * Checks that stored backgrounds are read with fallbacks for unusable parts, that CSS survives a
 * round trip, and how transparency and lightness are judged.
 */
import { DefaultBackground, GradientBackground } from './gradient-background';

/**
 * The static methods can be taken off the class because they refer to it by name, not through
 * `this`.
 */
const { deserialize, equals, fromCSS, isLight, isTransparent, toCSS } = GradientBackground;

describe('GradientBackground', () => {
  it.each<[string, object, GradientBackground | null]>([
    ['nothing', {}, null],
    [
      'fractions',
      { colors: [1, 1, 1, 1, 0, 0.5, 0, 0.5] },
      new GradientBackground([255, 255, 255, 1, 0, 128, 0, 0.5], 'radial', [0, 100]),
    ],
    [
      'a text',
      {
        colors: 'from rgba(1, 2, 3, 0.5) to rgb(4,5,6)',
        gradientType: 'linear',
        colorStops: [10, 90],
      },
      new GradientBackground([1, 2, 3, 0.5, 4, 5, 6, 1], 'linear', [10, 90]),
    ],
    [
      'nonsense',
      { colors: [1, 2], gradientType: 7, colorStops: [1] },
      new GradientBackground([], 'radial', [0, 100]),
    ],
  ])('reads %s', (_name, stored, expected) => {
    expect(deserialize(stored)).toEqual(expected);
  });

  it('writes CSS that it reads back', () => {
    const css = toCSS(DefaultBackground);
    expect(css).toBe(
      'radial-gradient(circle, rgba(245,245, 245, 1) 0%, rgba(245,245, 245, 1) 100%)',
    );
    expect(equals(fromCSS(css), DefaultBackground)).toBe(true);

    // The alpha 128 / 255 has a long fraction, which must come through the text unchanged, since
    // `equals` compares exactly.
    const tinted = new GradientBackground([1, 2, 3, 128 / 255, 4, 5, 6, 0], 'linear', [20, 80]);
    expect(equals(fromCSS(toCSS(tinted)), tinted)).toBe(true);
    expect(equals(tinted, DefaultBackground)).toBe(false);
  });

  it('knows what shows through it, and whether it is light', () => {
    const withAlpha = (second: number) =>
      new GradientBackground([0, 0, 0, 0, 9, 9, 9, second], 'radial', [0, 100]);
    // Both alphas have to be 0; a second one of 0.1 already makes the background visible.
    expect(isTransparent(withAlpha(0))).toBe(true);
    expect(isTransparent(withAlpha(0.1))).toBe(false);
    expect(isTransparent(null)).toBe(false);
    expect(isLight(DefaultBackground)).toBe(true);
    expect(isLight(withAlpha(1))).toBe(false);
    // The same black counts as light once fully transparent, because the page behind it is taken
    // to be white.
    expect(isLight(withAlpha(0))).toBe(true);
  });
});
