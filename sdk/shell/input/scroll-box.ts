/** The innermost one that has more to show, from the given one outwards. */
export function findScrollBox(start: Element | null): Element | null {
  let box = start;
  while (box && !canScroll(box)) box = box.parentElement;
  return box;
}

function canScroll(box: Element): boolean {
  return box.scrollHeight > box.clientHeight && /auto|scroll/.test(getComputedStyle(box).overflowY);
}
