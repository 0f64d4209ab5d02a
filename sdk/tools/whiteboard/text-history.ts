import { readKey } from '../../shell/input/key-binder';

/** What stood in a text before each change. The browser's own history goes on to other texts. */
export class TextHistory {
  private readonly texts = [''];
  private index = 0;
  /** Where the last character was typed. */
  private typedAt = -1;

  /** A word that grows is a single change. */
  add(text: string): void {
    const last = this.texts[this.index];
    if (text === last) return;
    const { start, end, removed } = findChange(last, text);
    const isTyped = end - start === 1;
    const goesOn = isTyped && !removed && start - 1 === this.typedAt;
    if (!goesOn || !/\S\S/.test(text.slice(start - 1, end))) this.index++;
    this.typedAt = isTyped ? start : -1;
    this.texts.splice(this.index, Infinity, text);
  }

  /** The text so many changes later, or earlier. Undefined where there were no more. */
  step(count: number): string | undefined {
    const text = this.texts[this.index + count];
    if (text === undefined) return undefined;
    this.index += count;
    this.typedAt = -1;
    return text;
  }
}

/** From where to where the new text differs, and how many characters of the old one have gone there. */
export function findChange(
  before: string,
  after: string,
): { start: number; end: number; removed: number } {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before[start] === after[start]) start++;
  let rest = 0;
  while (rest < shorter - start && before.at(-1 - rest) === after.at(-1 - rest)) rest++;
  return { start, end: after.length - rest, removed: before.length - rest - start };
}

/** What a key asks for: -1 to undo, 1 to redo, or else 0. */
export function readStep(event: KeyboardEvent): number {
  const key = readKey(event).toLowerCase();
  if (!(event.ctrlKey || event.metaKey) || (key !== 'z' && key !== 'y')) return 0;
  return event.shiftKey || key === 'y' ? 1 : -1;
}
