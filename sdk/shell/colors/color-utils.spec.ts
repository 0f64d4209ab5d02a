/*
 * Checks how texts and lists are read as two colours, how colours are converted between notations,
 * and where light ends and dark begins. The first and third groups are tables, one test for each
 * row.
 */
import { ColorUtils } from './color-utils';

describe('ColorUtils', () => {
  it.each<[unknown, number[], number[]]>([
    ['1,2,3,4,5,6', [1, 2, 3, 1], [4, 5, 6, 1]],
    ['red', [255, 0, 0, 1], [255, 0, 0, 1]],
    ['ffffff,000', [255, 255, 255, 1], [0, 0, 0, 1]],
    ['100,200,255', [100, 200, 255, 1], [100, 200, 255, 1]],
    ['rgba(1, 2, 3, 0.5),rgb(4, 5, 6)', [1, 2, 3, 0.5], [4, 5, 6, 1]],
    ['white,hsl(0, 100%, 50%)', [255, 255, 255, 1], [255, 0, 0, 1]],
    ['rgb(1,2,3),100,200,255', [1, 2, 3, 1], [100, 200, 255, 1]],
    ['radial-gradient(circle, rgb(1,2,3) 0%, #000 100%)', [1, 2, 3, 1], [0, 0, 0, 1]],
    ['no colour', [0, 0, 0, 0], [0, 0, 0, 0]],
    [
      [1, 2, 3],
      [1, 2, 3, 1],
      [1, 2, 3, 1],
    ],
    [
      [1, 2, 3, 4, 5, 6, 7],
      [1, 2, 3, 1],
      [4, 5, 6, 1],
    ],
    [
      ['red', [300, -1, 0, 0.5]],
      [255, 0, 0, 1],
      [255, 0, 0, 0.5],
    ],
  ])('reads two colours from %j', (colors, first, second) => {
    // 255 is the name of the property that holds the channels, not an index.
    expect(ColorUtils.getColors(colors).map((color) => color[255])).toEqual([first, second]);
  });

  it('reads no colours from anything else', () => {
    expect(ColorUtils.getColors(null)).toEqual([]);
    expect(ColorUtils.getColors({})).toEqual([]);
    expect(ColorUtils.convert(7)).toBeUndefined();
  });

  // The conversions run while the table is built, before any of its tests starts.
  it.each<[string, unknown, unknown]>([
    ['short hex', ColorUtils.hexToRgba('#abc'), [170, 187, 204, 1]],
    ['hex with alpha', ColorUtils.hexToRgba('FF000000', true), [1, 0, 0, 0]],
    ['no hex', ColorUtils.hexToRgba('#ab'), [0, 0, 0, 0]],
    ['fractions to hex', ColorUtils.rgbToHex([1, 0.5, 0], true), '#ff8000'],
    ['fractions and alpha to hex', ColorUtils.rgbaToHex([0, 0, 1, 0.5], true), '#0000ff80'],
    ['bytes to fractions', ColorUtils.scaleColor([255, 128, 0, 1]), [1, 0.5, 0, 1]],
    ['fractions to bytes', ColorUtils.scaleColor([1, 0.5, 0, 0.3]), [255, 128, 0, 0.3]],
  ])('converts %s', (_name, converted, expected) => {
    expect(converted).toEqual(expected);
  });

  // The limit is 140.25 and the weights add up to 1, so grey 128 scores 128 and is dark. Green 200
  // scores about 153, blue 200 only about 68.
  it('tells light from dark as the eye does', () => {
    expect(ColorUtils.isLight([255, 255, 255])).toBe(true);
    expect(ColorUtils.isLight([128, 128, 128])).toBe(false);
    expect(ColorUtils.isLight([0, 200, 0])).toBe(true);
    expect(ColorUtils.isLight([0, 0, 200])).toBe(false);
    // Two colours are averaged: 255 and 0 give 127.5, which is below the limit.
    expect(ColorUtils.isLight([255, 255, 255], [0, 0, 0])).toBe(false);
  });
});
