import { isDrawn, isHidden } from './shown-text';

/** What a selection holds at its lowest level, in document order: texts, and elements such as pictures. */
export type Leaf = ChildNode;

/**
 * The range to highlight. A triple click selects up to the start of the next block, though nothing in there looks
 * selected: such an end moves back to the last text before it.
 */
export function trimEnd(range: Range): Range {
  const trimmed = range.cloneRange();
  let left: Node | null = null;
  while (
    trimmed.endOffset === 0 &&
    trimmed.endContainer !== trimmed.commonAncestorContainer &&
    trimmed.endContainer.parentNode
  ) {
    left = trimmed.endContainer;
    trimmed.setEndBefore(left);
  }
  if (!(left instanceof Element)) return range;
  const last = leavesIn(trimmed).findLast(isDrawn);
  if (last) trimmed.setEndAfter(last);
  return trimmed;
}

/** A selection can begin at the end of a text, of which it holds nothing: such a start moves on to the first content. */
export function trimStart(range: Range): void {
  const [first] = leavesIn(range);
  if (first && first !== range.startContainer) range.setStartBefore(first);
}

/** Splits the texts at both ends of the range, so that it holds whole leaves only, and returns them. */
export function splitOffLeaves(range: Range): Leaf[] {
  const { startContainer, startOffset, endContainer, endOffset } = range;
  if (endContainer instanceof Text && endOffset < endContainer.length) {
    endContainer.splitText(endOffset);
  }
  if (startContainer instanceof Text && startOffset > 0 && startOffset < startContainer.length) {
    const selected = startContainer.splitText(startOffset);
    range.setStart(selected, 0);
    if (endContainer === startContainer) range.setEnd(selected, selected.length);
  }
  return leavesIn(range);
}

function leavesIn(range: Range): Leaf[] {
  return leavesOf(range.commonAncestorContainer).filter((leaf) => holdsContentOf(range, leaf));
}

/** What is hidden stays whole: outside of its element it would show. */
function leavesOf(node: Node): Leaf[] {
  if (node instanceof Comment) return [];
  if (!node.hasChildNodes() || isHidden(node)) return [node as Leaf];
  return [...node.childNodes].flatMap(leavesOf);
}

function holdsContentOf(range: Range, leaf: Node): boolean {
  if (!range.intersectsNode(leaf)) return false;
  if (!(leaf instanceof Text)) {
    const index = [...leaf.parentNode!.childNodes].indexOf(leaf as ChildNode);
    return (
      range.comparePoint(leaf.parentNode!, index) === 0 &&
      range.comparePoint(leaf.parentNode!, index + 1) === 0
    );
  }
  const from = leaf === range.startContainer ? range.startOffset : 0;
  const to = leaf === range.endContainer ? range.endOffset : leaf.length;
  return to > from;
}
