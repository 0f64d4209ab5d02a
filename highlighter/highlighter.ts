import {
  Highlightable,
  type HighlightError,
  type HighlightRecord,
  type SavedHighlight,
} from './highlightable';

interface HighlighterOptions {
  /** Hears which highlight was tapped. */
  onClick: ((hid: string) => void) | null;
}

const SECTION = 'data-highlightable-id';

/** Highlights text in the native host's reading view. The page and the native side call it. */
export const highlighter = {
  options: { onClick: null } as HighlighterOptions,
  highlightables: {} as Record<string, Highlightable>,

  /** Draws the saved highlights of every section. */
  init(options?: Partial<HighlighterOptions>): void {
    highlighter.options = { onClick: null, ...options };
    highlighter.highlightables = Object.create(null);
    for (const element of document.querySelectorAll<HTMLElement>(`[${SECTION}]`)) {
      const id = element.getAttribute(SECTION)!;
      highlighter.highlightables[id] = new Highlightable(element, id, readSaved(element));
    }
  },

  createHighlight(): HighlightRecord | HighlightError | undefined {
    const section = highlighter._findHighlightable();
    if (section) return section.createHighlight();
    getSelection()!.removeAllRanges();
    return undefined;
  },

  removeHighlight(hid: string): HighlightRecord | undefined {
    const section = document
      .querySelector(`[data-hid="${CSS.escape(hid)}"]`)
      ?.closest(`[${SECTION}]`);
    return section
      ? highlighter.highlightables[section.getAttribute(SECTION)!].removeHighlight(hid)
      : undefined;
  },

  /** A tap on a highlight inside another is meant for the inner one. */
  select(span: HTMLElement): void {
    const tapped = window.event?.target;
    const inner = tapped instanceof Element ? tapped.closest('[data-hid]') : null;
    if (inner && inner !== span && span.contains(inner)) return;
    highlighter.options.onClick?.(span.dataset['hid']!);
  },

  /** The section in which the selection began. */
  _findHighlightable(): Highlightable | undefined {
    const { anchorNode } = getSelection()!;
    const element = anchorNode instanceof Element ? anchorNode : anchorNode?.parentElement;
    const section = element?.closest(`[${SECTION}]`);
    return section ? highlighter.highlightables[section.getAttribute(SECTION)!] : undefined;
  },
};

/** A damaged list costs its own section the saved highlights, not the others theirs. */
function readSaved(element: HTMLElement): SavedHighlight[] {
  try {
    const saved: unknown = JSON.parse(element.getAttribute('data-highlights') ?? '[]');
    return Array.isArray(saved) ? saved.filter((item) => typeof item?.text === 'string') : [];
  } catch {
    return [];
  }
}

Object.assign(globalThis, { Highlighter: (globalThis as any).Highlighter ?? highlighter });
