/*
 * Pins down by examples how titles, names, address lists and element ids come out, edge cases
 * included.
 */
import { ElementIdPipe } from './element-id.pipe';
import { TextUtils } from './text-utils';

describe('TextUtils', () => {
  // In the third title, the split parts "amp;" from the "&" that 38 gives, so nothing is decoded
  // twice. In the fourth, fromCharCode keeps 16 bits: 65601 - 65536 = 65, an "A".
  it.each([
    ['Heart &#38; lungs', 'Heart & lungs'],
    ['Heart &amp; lungs', 'Heart & lungs'],
    ['&#38;amp; &#38;#60;', '&amp; &#60;'],
    ['&#65601;', 'A'],
    ['<b onclick="a()">bold</b></textarea>', '<b onclick="a()">bold</b></textarea>'],
    [null, ''],
  ])('reads the title %j as %j', (title, text) => {
    expect(TextUtils.normalize(title)).toBe(text);
  });

  it('makes words of names', () => {
    expect(TextUtils.prettyPrint(' maleAdultHeart ')).toBe('Male Adult Heart');
    expect(TextUtils.toTitleCase('left VENTRICLE, a4-chamber')).toBe('Left Ventricle, A4-chamber');
  });

  it('finds the addresses in a list', () => {
    expect(TextUtils.parseEmails(' a@b.c, ,d@e , ')).toEqual(['a@b.c', 'd@e']);
  });

  it.each([
    ['first.last+tag@site.example', true],
    ['me@localhost', true],
    ['@site.example', false],
    ['me@', false],
    ['me@my site.example', false],
    ['me@you@site.example', false],
    ['me@site..example', false],
  ])('says of the address %s: %s', (address, isValid) => {
    expect(TextUtils.validateEmail(address)).toBe(isValid);
  });
});

it('makes element ids that any selector can name', () => {
  const { transform } = new ElementIdPipe();
  // The pattern has no u flag, so the emoji counts as two characters: with the dot, the é and the
  // underscore already there, that makes five.
  expect(transform('bone-1.é😀_A')).toBe('bone_1_____A');
  expect(transform(null)).toBe('');
});
