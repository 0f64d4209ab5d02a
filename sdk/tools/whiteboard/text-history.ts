import { readKey } from '../../shell/input/key-binder';

/** What stood in a text before each change. The browser's own history goes on to other texts. */
export class TextHistory {
  private readonly texts = [''];
  private index = 0;
  /** Where the last change ended. */
  private end = 0;

  /** A word that grows is a single change. */
  add(text: string): void {
    const last = this.texts[this.index];
    if (text === last) return;
    const { end } = this;
    const growth = text.length - last.length;
    let start = 0;
    while (start < text.length && text[start] === last[start]) start++;
    this.end = start + Math.max(growth, 0);
    const isInWord = growth === 1 && start === end && /\S\S/.test(text.slice(end - 1, end + 1));
    if (!isInWord) this.index++;
    this.texts.splice(this.index, Infinity, text);
  }

  /** The text so many changes later, or earlier. Undefined where there were no more. */
  step(count: number): string | undefined {
    const text = this.texts[this.index + count];
    if (text === undefined) return undefined;
    this.index += count;
    this.end = -1;
    return text;
  }
}

/** What a key asks for: -1 to undo, 1 to redo, or else 0. */
export function readStep(event: KeyboardEvent): number {
  const key = readKey(event).toLowerCase();
  if (!(event.ctrlKey || event.metaKey) || (key !== 'z' && key !== 'y')) return 0;
  return event.shiftKey || key === 'y' ? 1 : -1;
}
