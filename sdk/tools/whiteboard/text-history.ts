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

/** Also of what undoes the undoing. */
export const isUndoKey = (event: KeyboardEvent): boolean =>
  (event.ctrlKey || event.metaKey) && /^[yz]$/i.test(readKey(event));
