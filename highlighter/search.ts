import type { ShownText } from './shown-text';

/** Where something lies in a section, counted in the characters of its whole text. Highlights don't change that. */
export interface Place {
  start: number;
  end: number;
}

/** Where `search` appears in `text`. Appearances don't overlap, unless `step` is shorter than `search`. */
export function getIndicesOf(search: string, text: string, step = search.length): number[] {
  const indices: number[] = [];
  if (!search) return indices;
  for (let index = text.indexOf(search); index >= 0; index = text.indexOf(search, index + step)) {
    indices.push(index);
  }
  return indices;
}

/**
 * The appearances of a highlight's text in its section. Those that overlap an earlier one come last, so that the others
 * keep the numbers under which highlights were saved. A highlight that has grown over several blocks can have lost the
 * blanks between them: only when its text is nowhere to be found, blanks don't count.
 */
export function findAppearances(shown: ShownText, text: string): Place[] {
  const exact = text.replace(/\s+/g, (blanks) => (blanks.includes('\n') ? '\n' : ' '));
  const places = locate(shown, exact);
  return places.length ? places : locate(withoutBlanks(shown), text.replace(/\s/g, ''));
}

/** What a reader sees of a place, and where that begins. Line ends around it belong to its neighbours. */
export function readPlace(
  { text, offsets }: ShownText,
  place: Place,
): { start: number; text: string } {
  let first = offsets.filter((offset) => offset < place.start).length;
  let end = offsets.filter((offset) => offset < place.end).length;
  if (text[first] === '\n') first++;
  if (text[end - 1] === '\n') end--;
  return { start: offsets[first], text: text.slice(first, end) };
}

export function getPlace(section: Element, content: Range): Place {
  const before = document.createRange();
  before.setStart(section, 0);
  before.setEnd(content.startContainer, content.startOffset);
  const start = before.toString().length;
  return { start, end: start + content.toString().length };
}

export function selectPlace(section: Element, { start, end }: Place): void {
  const selected = document.createRange();
  const texts = document.createTreeWalker(section, NodeFilter.SHOW_TEXT);
  let offset = 0;
  for (let text = texts.nextNode() as Text | null; text; text = texts.nextNode() as Text | null) {
    const next = offset + text.length;
    if (offset <= start && start < next) selected.setStart(text, start - offset);
    if (offset < end && end <= next) {
      selected.setEnd(text, end - offset);
      break;
    }
    offset = next;
  }
  const selection = getSelection()!;
  selection.removeAllRanges();
  selection.addRange(selected);
}

function locate({ text, offsets }: ShownText, search: string): Place[] {
  const apart = new Set(getIndicesOf(search, text));
  const all = new Set([...apart, ...getIndicesOf(search, text, 1)]);
  return [...all].map((index) => ({
    start: offsets[index],
    end: offsets[index + search.length - 1] + 1,
  }));
}

function withoutBlanks({ text, offsets }: ShownText): ShownText {
  return {
    text: text.replace(/\s/g, ''),
    offsets: offsets.filter((_, index) => text[index] !== ' ' && text[index] !== '\n'),
  };
}
