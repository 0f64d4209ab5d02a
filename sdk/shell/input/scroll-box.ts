/** The innermost one that has more to show, from the given one outwards. */
export function findScrollBox(start: Element | null): Element | null {
  let box = start;
  while (box && !canScroll(box)) box = box.parentElement;
  return box;
}

export function isInScrollBox(target: EventTarget | null | undefined): boolean {
  return target instanceof Element && !!findScrollBox(target);
}

function canScroll(box: Element): boolean {
  return box.scrollHeight > box.clientHeight && /auto|scroll/.test(getComputedStyle(box).overflowY);
}
