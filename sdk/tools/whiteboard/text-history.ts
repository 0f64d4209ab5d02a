import { readKey } from '../../shell/input/key-binder';

/** What stood in a text before each change. The browser's own history goes on to other texts. */
export class TextHistory {
  private readonly texts = [''];
  private index = 0;

  /** A word that grows is a single change. */
  add(text: string): void {
    if (text === this.texts[this.index]) return;
    const isInWord = /\S\S$/.test(text) && text.slice(0, -1) === this.texts[this.index];
    if (!isInWord) this.index++;
    this.texts.splice(this.index, Infinity, text);
  }

  /** The text so many changes later, or earlier. Undefined where there were no more. */
  step(count: number): string | undefined {
    const text = this.texts[this.index + count];
    if (text !== undefined) this.index += count;
    return text;
  }
}

/** What a key asks for: -1 to undo, 1 to redo, or else 0. */
export function readStep(event: KeyboardEvent): number {
  const key = readKey(event).toLowerCase();
  if (!(event.ctrlKey || event.metaKey) || (key !== 'z' && key !== 'y')) return 0;
  return event.shiftKey || key === 'y' ? 1 : -1;
}
