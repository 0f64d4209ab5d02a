/*
 * Checks the evaluation of queries and the lexer beneath it, both reached through the `Orvex`
 * object. Queries run against a small source of named id lists, and the answer is joined into one
 * text, so that order counts as well as membership. The lexer is then driven by itself, with rules
 * that refuse matches, switch the state or give several tokens.
 */
import { Orvex } from '../orvex';

const { GraphMatcher, SelectionLexer } = Orvex.utils.selection;

const LEAVES: Record<string, string[]> = {
  heart: ['atrium', 'ventricle', 'aorta'],
  vessels: ['aorta', 'cava'],
  'left_side-1': ['atrium', 'lung'],
};
const ALL = ['atrium', 'ventricle', 'aorta', 'cava', 'lung'];
/**
 * An unknown name gives an empty list and no name gives all ids, on which the cases with a missing
 * operand rest.
 */
const source = { access: (name?: string) => (name === undefined ? ALL : (LEAVES[name] ?? [])) };
const match = (query: string) => new GraphMatcher().match(source, query)?.join(' ');

it.each([
  ['heart', 'atrium ventricle aorta'],
  ['heart<AND>vessels', 'aorta'],
  ['vessels<OR>heart', 'aorta cava atrium ventricle'],
  ['heart<XOR>vessels', 'atrium ventricle cava'],
  ['heart<NOT>vessels', 'atrium ventricle'],
  ['heart<OR>vessels<AND>left_side-1', 'atrium'],
  ['heart<OR>(vessels<AND>left_side-1)', 'atrium ventricle aorta'],
  ['heart<NOT>vessels<NOT>left_side-1', 'ventricle'],
  ['<NOT>heart', 'cava lung'],
  ['heart<NOT>', 'cava lung'],
  ['vessels <OR> heart', 'aorta cava'],
  ['(heart<AND>vessels', 'aorta'],
  ['heart<AND>nothing', ''],
  ['heart<MAYBE>vessels', 'atrium ventricle aorta'],
  ['', undefined],
])('selects by %s', (query, leaves) => {
  expect(match(query)).toBe(leaves);
});

it('refuses a parenthesis that nobody has opened', () => {
  expect(() => match('heart)<OR>vessels')).toThrow('Mismatched parentheses.');
});

it('takes the longest match that no action refuses, by the rules of its state', () => {
  const lexer = new SelectionLexer((character) => `?${character}`)
    .addRule(/a/, () => 'a')
    .addRule(/a+b?/, function (text) {
      this.reject = text.endsWith('b');
      return text;
    })
    .addRule(/\(/, function () {
      this.state = 2;
      return undefined;
    })
    .addRule(/\w+/, (text) => [...text], [2]);
  const tokens: unknown[] = [];
  lexer.setInput('aaab-a(bc');
  for (let token = lexer.lex(); token !== undefined; token = lexer.lex()) tokens.push(token);
  // `aaab`, `aab` and `ab` are refused in turn, so `a` comes three times before `b` goes to the
  // fallback. After `(` only the rule of state 2 applies, and its one match gives two tokens.
  expect(tokens).toEqual(['a', 'a', 'a', '?b', '?-', 'a', 'b', 'c']);
});
