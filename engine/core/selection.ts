/**
 * Turns a query into a list of ids in three steps. `SelectionLexer` cuts the text by rules,
 * `SelectionParser` puts the tokens into an order where operators follow their operands, and
 * `GraphMatcher` works through that order with a stack, asking a source for the ids of names. The
 * lexer keeps its place between calls, so a new text has to begin with `setInput`. An `undefined`
 * from an action means that reading goes on, while the matcher takes a falsy token as the end.
 */
type Token = string | false | null | undefined;
type Action = (this: SelectionLexer, match: string, ...groups: string[]) => Token | Token[];

interface Rule {
  pattern: RegExp;
  global: boolean;
  action: Action;
  start: number[];
}

interface Match {
  groups: string[];
  length: number;
  global: boolean;
  action: Action;
}

type Operators = Record<string, { precedence: number; associativity: 'left' | 'right' }>;

/** Gives the ids that a name stands for; without a name, all there are. */
interface SetSource {
  access(name?: string): string[];
}

/** Cuts a text into tokens. Odd states also use the rules of state 0. */
export class SelectionLexer {
  readonly rules: Rule[] = [];
  /**
   * What is left over from an action that gave several tokens; it goes out before more text is
   * read.
   */
  private tokens: Token[] = [];
  /** How many matches at the current place have been tried. */
  private tried = 0;
  state = 0;
  index = 0;
  input = '';
  /** Set by an action that refuses its match. */
  reject = false;

  constructor(private readonly defunct: (character: string) => Token = () => undefined) {}

  addRule(pattern: RegExp, action: Action, start: number[] | unknown = [0]): this {
    const { global } = pattern;
    // The added `g` makes `exec` start at `lastIndex`. A pattern that has it already is used
    // itself, not copied.
    const sticky = global ? pattern : new RegExp(pattern.source, `${pattern.flags}g`);
    this.rules.push({ pattern: sticky, global, action, start: Array.isArray(start) ? start : [0] });
    return this;
  }

  setInput(input: string): this {
    this.tokens = [];
    this.tried = 0;
    this.state = 0;
    this.index = 0;
    this.input = input;
    return this;
  }

  /** The next token; nothing at the end. */
  lex(): Token {
    if (this.tokens.length) return this.tokens.shift();
    this.reject = true;
    while (this.index <= this.input.length) {
      const matches = this.findMatches().slice(this.tried);
      const start = this.index;
      for (const match of matches) {
        this.tried++;
        this.index = start + match.length;
        this.reject = false;
        const result = match.action.apply(this, match.groups as [string, ...string[]]);
        if (this.reject) {
          this.index = start;
          continue;
        }
        // An empty match leaves the count as it is, so the next look at this place skips it
        // instead of matching it forever.
        if (match.length) this.tried = 0;
        const [token, ...others] = Array.isArray(result) ? result : [result];
        this.tokens.push(...others);
        if (token !== undefined) return token;
        break;
      }
      // Reading goes on after an accepted match without a token. When all were refused or none was
      // found, the next character goes to `defunct`.
      if (!this.reject && matches.length) continue;
      if (this.index >= this.input.length) return undefined;
      this.tried = 0;
      const token = this.defunct(this.input[this.index++]);
      if (token !== undefined) return token;
    }
    return undefined;
  }

  /** The longest first, but none before that of a global rule. */
  private findMatches(): Match[] {
    const matches: Match[] = [];
    for (const { pattern, global, action, start } of this.rules) {
      // An empty list fits every state. `[0]` alone reaches state 1 too, but `[0, 2]` doesn't.
      const applies =
        !start.length ||
        start.includes(this.state) ||
        (this.state % 2 === 1 && start.length === 1 && !start[0]);
      if (!applies) continue;
      pattern.lastIndex = this.index;
      const groups = pattern.exec(this.input);
      // `exec` also finds matches further on, which don't count here.
      if (!groups || groups.index !== this.index) continue;
      const match = { groups: [...groups], length: groups[0].length, global, action };
      let place = matches.length;
      // Only a strictly longer match moves ahead, so equal lengths stay in the order of their
      // rules.
      while (!global && place > 0 && !matches[place - 1].global) {
        if (match.length <= matches[place - 1].length) break;
        place--;
      }
      matches.splice(place, 0, match);
    }
    return matches;
  }
}

/** Puts operators behind what they join. */
export class SelectionParser {
  constructor(private readonly operators: Operators) {}

  /**
   * Operators wait on the stack until `yields`, a closing parenthesis or the end sends them out:
   * `heart<OR>(lungs<AND>left)` gives `heart lungs left <AND> <OR>`.
   */
  parse(tokens: string[]): string[] {
    const output: string[] = [];
    const stack: string[] = [];
    for (const token of tokens) {
      if (token === '(') {
        stack.push(token);
      } else if (token === ')') {
        while (stack.length && stack.at(-1) !== '(') output.push(stack.pop()!);
        if (!stack.length) throw new Error('Mismatched parentheses.');
        stack.pop();
      } else if (Object.hasOwn(this.operators, token)) {
        while (stack.length && this.yields(token, stack.at(-1)!)) output.push(stack.pop()!);
        stack.push(token);
      } else {
        output.push(token);
      }
    }
    // A parenthesis left open is dropped, as if it closed at the end.
    return [...output, ...stack.reverse().filter((token) => token !== '(')];
  }

  private yields(token: string, top: string): boolean {
    // An open parenthesis shields the operators below it until it is closed.
    if (top === '(') return false;
    const [mine, other] = [this.operators[token], this.operators[top]];
    if (mine.precedence === other.precedence) return mine.associativity !== 'right';
    return mine.precedence < other.precedence;
  }
}

/** What is in both lists, and what in only one. */
const setOperations: Record<string, (left: Set<string>, right: Set<string>) => string[]> = {
  '<AND>': (left, right) => [...left].filter((id) => right.has(id)),
  '<OR>': (left, right) => [...new Set([...left, ...right])],
  '<XOR>': (left, right) => [
    ...[...left].filter((id) => !right.has(id)),
    ...[...right].filter((id) => !left.has(id)),
  ],
  '<NOT>': (left, right) => [...left].filter((id) => !right.has(id)),
};

/**
 * With one rank for all, `heart<OR>lungs<AND>left` means `(heart<OR>lungs)<AND>left`.
 */
const LEFT_TO_RIGHT = { precedence: 1, associativity: 'left' } as const;

/** Evaluates queries such as "heart<OR>lungs": names joined strictly from left to right, unless in parentheses. */
export class GraphMatcher {
  /**
   * The `false` for a character outside the rules, such as a space, ends the query there: `heart
   * <OR> lungs` gives just `heart`.
   */
  private readonly lexer = new SelectionLexer(() => false)
    .addRule(/[A-z0-9-]+/, (match) => match)
    .addRule(/<[A-Z]+>/, (match) => match)
    .addRule(/\(|\)/, (match) => match);
  private readonly parser = new SelectionParser(
    Object.fromEntries(Object.keys(setOperations).map((name) => [name, LEFT_TO_RIGHT])),
  );

  parse(query: string): string[] {
    this.lexer.setInput(query);
    const tokens: string[] = [];
    for (let token = this.lexer.lex(); token; token = this.lexer.lex()) tokens.push(token);
    return this.parser.parse(tokens);
  }

  match(source: SetSource, query: string): string[] | undefined {
    const stack: string[][] = [];
    // A missing operand stands for all ids, so `<NOT>heart` gives everything outside `heart`.
    const pop = () => stack.pop() ?? source.access();
    for (const token of this.parse(query)) {
      // Own members only, or a name such as `constructor` would find an inherited function.
      const operation = Object.hasOwn(setOperations, token) ? setOperations[token] : undefined;
      if (!operation) {
        stack.push(source.access(token));
        continue;
      }
      // The right operand was pushed last and has to be popped first, which matters for `<NOT>`.
      const right = new Set(pop());
      stack.push(operation(new Set(pop()), right));
    }
    // Undefined for an empty query. Names without a known operator between them leave several
    // lists, of which the first is the answer.
    return stack[0];
  }
}

export const selection = { SelectionLexer, SelectionParser, GraphMatcher };
