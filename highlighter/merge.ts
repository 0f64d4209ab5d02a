import { splitOffLeaves, type Leaf } from './selected-content';

/** The span that takes in the next piece of content, unless that lies in another parent. */
interface Growth {
  span: HTMLElement;
  createSpan: () => HTMLElement;
}

/** The outermost highlights below `ancestor` that hold some of the selected content. */
export function findTouched(ancestor: Node, range: Range): HTMLElement[] {
  if (!(ancestor instanceof Element)) return [];
  const leaves = splitOffLeaves(range);
  return [...ancestor.querySelectorAll<HTMLElement>('[data-hid]')].filter((highlight) => {
    const outer = highlight.parentElement!.closest('[data-hid]');
    const isOutermost = outer === ancestor || !ancestor.contains(outer);
    return isOutermost && leaves.some((leaf) => highlight.contains(leaf));
  });
}

/**
 * Grows the highlight `target` over all selected content. Elements that lose their content stay in place, highlights
 * that follow are taken in whole, and content in other parents gets spans of its own from `createSpan`. Returns the ids
 * of the highlights taken in; those inside other elements just move along.
 */
export function growHighlight(
  target: HTMLElement,
  range: Range,
  createSpan: () => HTMLElement,
): string[] {
  const leaves = splitOffLeaves(range);
  const first = leaves.findIndex((leaf) => target.contains(leaf));
  const before = leaves.slice(0, first);
  const after = leaves.slice(first).filter((leaf) => !target.contains(leaf));
  growBackwards({ span: target, createSpan }, before);
  return growForwards({ span: target, createSpan }, after);
}

function growBackwards(growth: Growth, leaves: Leaf[]): void {
  while (leaves.length) {
    const node = neighbourHolding(leaves.at(-1)!, growth.span);
    if (node.parentNode !== growth.span.parentNode) {
      growth.span = growth.createSpan();
      node.after(growth.span);
    }
    const content = rangeOver(node);
    const first = leaves.find((leaf) => node.contains(leaf))!;
    if (first !== node) content.setStartBefore(first);
    growth.span.prepend(first === node ? node : content.extractContents());
    leaves = leaves.filter((leaf) => !growth.span.contains(leaf));
  }
}

function growForwards(growth: Growth, leaves: Leaf[]): string[] {
  const absorbed: string[] = [];
  while (leaves.length) {
    const node = neighbourHolding(leaves[0], growth.span);
    if (node.parentNode !== growth.span.parentNode) {
      growth.span = growth.createSpan();
      node.before(growth.span);
    }
    if (node instanceof HTMLElement && node.dataset['hid']) {
      absorbed.push(node.dataset['hid']);
      growth.span.append(...node.childNodes);
      node.remove();
    } else {
      const last = leaves.findLast((leaf) => node.contains(leaf))!;
      const content = rangeOver(node);
      if (last !== node) content.setEndAfter(highlightAround(last, node) ?? last);
      growth.span.append(last === node ? node : content.extractContents());
    }
    leaves = leaves.filter((leaf) => !growth.span.contains(leaf));
  }
  return absorbed;
}

/** The node that holds the leaf and is a sibling of the span, or of the nearest element around it that has one. */
function neighbourHolding(leaf: Leaf, span: HTMLElement): ChildNode {
  let node: ChildNode = leaf;
  while (!node.parentNode!.contains(span)) node = node.parentElement!;
  return node;
}

function rangeOver(node: Node): Range {
  const range = document.createRange();
  range.selectNodeContents(node);
  return range;
}

/** The outermost highlight inside `node` that holds the leaf: it is taken in whole. */
function highlightAround(leaf: Leaf, node: Node): Element | undefined {
  let found: Element | undefined;
  for (let parent = leaf.parentElement; parent && parent !== node; parent = parent.parentElement) {
    if (parent.hasAttribute('data-hid')) found = parent;
  }
  return found;
}
