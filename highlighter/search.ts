/** Where something lies in a section, counted in the characters of its whole text. Highlights don't change that. */
export interface Place {
  start: number;
  end: number;
}

/** Where `search` appears in `text`; appearances never overlap. */
export function getIndicesOf(search: string, text: string): number[] {
  const indices: number[] = [];
  if (!search) return indices;
  for (
    let index = text.indexOf(search);
    index >= 0;
    index = text.indexOf(search, index + search.length)
  ) {
    indices.push(index);
  }
  return indices;
}

/**
 * The appearances of a text in a section, as the browser's own search finds them. Only that knows what a reader sees as
 * the same words. When it is done, selection and scrolling are as they were.
 */
export function* findAppearances(section: Element, text: string): Generator<Place> {
  const selection = getSelection()!;
  const selected = selection.rangeCount ? selection.getRangeAt(0) : null;
  const scrolled = getScrolled(section);
  try {
    selection.collapse(section, 0);
    while (text && window.find(text, true, false, false)) {
      const found = selection.getRangeAt(0);
      if (!section.contains(found.startContainer)) return;
      yield getPlace(section, found);
    }
  } finally {
    selection.removeAllRanges();
    if (selected) selection.addRange(selected);
    for (const { element, left, top } of scrolled) {
      element.scrollTo({ left, top, behavior: 'instant' });
    }
  }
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
    if (offset < end && end <= next) selected.setEnd(text, end - offset);
    offset = next;
  }
  const selection = getSelection()!;
  selection.removeAllRanges();
  selection.addRange(selected);
}

function getScrolled(section: Element) {
  const scrolled: { element: Element; left: number; top: number }[] = [];
  for (let element: Element | null = section; element; element = element.parentElement) {
    scrolled.push({ element, left: element.scrollLeft, top: element.scrollTop });
  }
  return scrolled;
}
