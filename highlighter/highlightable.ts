import { findTouched, growHighlight } from './merge';
import {
  findAppearances,
  getIndicesOf,
  getPlace,
  readPlace,
  selectPlace,
  type Place,
} from './search';
import { trimEnd, trimStart } from './selected-content';
import { readShownText, type ShownText } from './shown-text';

/** A highlight as the host keeps it: `occurrence` counts the text's appearances in its section from 0. */
export interface SavedHighlight {
  text: string;
  occurrence: number;
}

export interface HighlightRecord extends SavedHighlight {
  sectionId: string;
}

/** The selection takes in whole blocks, links or tables, which a highlight can't hold. */
export interface HighlightError {
  errorCode: 100;
}

interface MarkedHighlight {
  text: string;
  hid: string;
}

interface FoundHighlight {
  saved: SavedHighlight;
  place: Place;
}

interface Merge {
  mergedHID?: string;
  /** The highlights that were changed or taken in, as the host has saved them. */
  oldNodes: HighlightRecord[];
}

declare global {
  interface Window {
    /** The native side of the reading view. */
    Android?: { removeHighlight(json: string): void };
  }
}

const STRUCTURE = ['a', 'p', 'li', 'section', 'table', 'td', 'th', 'img'].flatMap((name) => [
  `<${name}>`,
  `</${name}>`,
]);
const TRIES_FOR_A_FREE_ID = 20;

/** One section of the reading view, whose text can be highlighted. */
export class Highlightable {
  /** What the host keeps of each highlight, by its id: several where the text has changed and they overlap now. */
  private readonly kept = new Map<string, SavedHighlight[]>();
  private shown?: ShownText;

  constructor(
    readonly element: HTMLElement,
    readonly id: string,
    readonly highlights: SavedHighlight[],
  ) {
    for (const found of outerFirst(this.find(highlights))) this.draw(found);
  }

  /** Draws a saved highlight again. */
  highlightText(saved: SavedHighlight): void {
    for (const found of this.find([saved])) this.draw(found);
  }

  private find(highlights: SavedHighlight[]): FoundHighlight[] {
    return highlights.flatMap((saved) => {
      const place = findAppearances(this.getShownText(), saved.text)[saved.occurrence];
      return place && saved.text.trim() ? { saved, place } : [];
    });
  }

  private draw({ saved, place }: FoundHighlight): void {
    selectPlace(this.element, place);
    const kept = [saved];
    // The host never hears of the merged text: without any of these, a part of it would be lost.
    const marked = this.mark((oldNodes) => kept.unshift(...oldNodes));
    if (marked && 'hid' in marked) this.kept.set(marked.hid, kept);
    getSelection()!.removeAllRanges();
  }

  /** Highlights the selection, together with the highlights that it touches. */
  mark(onMerge = removeFromHost): MarkedHighlight | HighlightError | undefined {
    const selection = getSelection()!;
    if (!selection.rangeCount || selection.isCollapsed) return undefined;
    const range = trimEnd(selection.getRangeAt(0));
    if (holdsStructure(range)) return { errorCode: 100 };
    if (!this.element.contains(range.commonAncestorContainer)) return undefined;
    if (!range.toString().trim()) return undefined; // Nothing would find it again.
    trimStart(range);
    this.getShownText(); // before anything changes

    const wholeElement =
      selection.anchorNode === selection.focusNode && selection.anchorNode instanceof Element;
    const { mergedHID, oldNodes }: Merge = wholeElement
      ? { oldNodes: [] }
      : this.mergeHighlightsInNode(range.commonAncestorContainer, range);
    onMerge(oldNodes);
    if (mergedHID) return { text: this.getText(mergedHID), hid: mergedHID };

    const hid = this._randomId();
    const span = this.createHighlightTag(hid);
    span.append(range.extractContents());
    range.insertNode(span);
    return { text: this.getText(hid), hid };
  }

  /** Lets the first highlight that the range reaches grow over the range and take in those that follow. */
  mergeHighlightsInNode(ancestor: Node, range: Range): Merge {
    const touched = findTouched(ancestor, range);
    if (!touched.length) return { oldNodes: [] };
    const records = new Map(
      touched.map(({ dataset }) => [dataset['hid']!, this.getRecords(dataset['hid']!)]),
    );
    const [target] = touched;
    const mergedHID = target.dataset['hid']!;
    const absorbed = growHighlight(target, range, () => this.createHighlightTag(mergedHID));
    // Those of which only a part has moved along would lose the rest when they are drawn again.
    absorbed.push(...[...records.keys()].filter((hid) => this.isTorn(hid, mergedHID)));
    this.unite([mergedHID, ...absorbed]);
    this.kept.delete(mergedHID);
    const oldNodes = [...new Set([mergedHID, ...absorbed])].flatMap((hid) => records.get(hid)!);
    return { mergedHID, oldNodes };
  }

  createHighlightTag(hid: string): HTMLElement {
    const span = document.createElement('span');
    span.setAttribute('class', 'highlight');
    span.setAttribute('onclick', 'Highlighter.select(this)');
    span.setAttribute('data-hid', hid);
    return span;
  }

  createHighlight(): HighlightRecord | HighlightError | undefined {
    const selection = getSelection()!;
    const marked = this.mark();
    if (!marked || 'errorCode' in marked) {
      selection.removeAllRanges();
      return marked;
    }
    const [record] = this.getRecords(marked.hid);
    this.kept.set(marked.hid, [record]);
    selection.modify('move', 'forward', 'character');
    return record;
  }

  removeHighlight(hid: string): HighlightRecord {
    const [record, ...others] = this.getRecords(hid);
    for (const span of this.getSpans(hid)) span.replaceWith(...span.childNodes);
    this.kept.delete(hid);
    removeFromHost(others);
    return record;
  }

  /** Which appearance of the text the highlight is. */
  _getOccurenceCount(text: string, hid: string): number {
    const shown = this.getShownText();
    const { start } = readPlace(shown, this.getPlace(hid));
    const appearances = findAppearances(shown, text);
    return Math.max(
      0,
      appearances.findIndex((place) => place.start === start),
    );
  }

  /** Five hexadecimal digits, which no highlight of the page has yet. */
  _randomId(): string {
    let hid = '';
    for (let tries = 0; tries < TRIES_FOR_A_FREE_ID; tries++) {
      hid = Math.floor((1 + Math.random()) * 0x10000).toString(16);
      if (!document.querySelector(`[data-hid="${hid}"]`)) break;
    }
    return hid;
  }

  _getIndicesOf(search: string, text: string): number[] {
    return getIndicesOf(search, text);
  }

  /** Gives all pieces of the highlights the first one's id. None stays inside another. */
  private unite([mergedHID, ...absorbed]: string[]): void {
    for (const span of absorbed.flatMap((hid) => this.getSpans(hid))) {
      span.dataset['hid'] = mergedHID;
    }
    for (const span of this.getSpans(mergedHID)) {
      if (span.parentElement!.closest(`[data-hid="${mergedHID}"]`)) {
        span.replaceWith(...span.childNodes);
      }
    }
  }

  /** Does one of its pieces lie inside the other highlight, and another one outside? */
  private isTorn(hid: string, outerHID: string): boolean {
    const isInside = (span: HTMLElement) =>
      !!span.parentElement!.closest(`[data-hid="${outerHID}"]`);
    return new Set(this.getSpans(hid).map(isInside)).size > 1;
  }

  private getRecords(hid: string): HighlightRecord[] {
    const kept = this.kept.get(hid);
    if (kept) return kept.map(({ text, occurrence }) => ({ sectionId: this.id, text, occurrence }));
    const text = this.getText(hid);
    return [{ sectionId: this.id, text, occurrence: this._getOccurenceCount(text, hid) }];
  }

  private getSpans(hid: string): HTMLElement[] {
    return [...this.element.querySelectorAll<HTMLElement>(`[data-hid="${hid}"]`)];
  }

  private getText(hid: string): string {
    const { text } = readPlace(this.getShownText(), this.getPlace(hid));
    // Nothing was shown there at first: it has been unfolded since.
    return (
      text ||
      this.getSpans(hid)
        .map((span) => span.innerText)
        .join('')
    );
  }

  private getPlace(hid: string): Place {
    const spans = this.getSpans(hid);
    if (!spans.length) return { start: 0, end: 0 };
    const content = document.createRange();
    content.setStartBefore(spans[0]);
    content.setEndAfter(spans.at(-1)!);
    return getPlace(this.element, content);
  }

  /** The text as it is before the first highlight, and after a reload: highlights that grow take words out of their style. */
  private getShownText(): ShownText {
    return (this.shown ??= readShownText(this.element));
  }
}

function removeFromHost(records: HighlightRecord[]): void {
  for (const record of records) window.Android?.removeHighlight(JSON.stringify(record));
}

/** A highlight inside another is drawn after it: the other way round, they would become one. */
function outerFirst(highlights: FoundHighlight[]): FoundHighlight[] {
  const ordered: FoundHighlight[] = [];
  for (const outer of highlights) {
    const { start, end } = outer.place;
    const inner = ordered.findIndex(({ place }) => start <= place.start && place.end <= end);
    ordered.splice(inner < 0 ? ordered.length : inner, 0, outer);
  }
  return ordered;
}

function holdsStructure(range: Range): boolean {
  const elements = [...range.cloneContents().children];
  return elements.some(({ outerHTML }) => STRUCTURE.some((tag) => outerHTML.includes(tag)));
}
