/** The innermost one that has more to show, from the given one outwards. */
export function findScrollBox(start: Element | null): Element | null {
  let box = start;
  while (box && !canScroll(box)) box = box.parentElement;
  return box;
}

/** While nothing has the focus, keys scroll what was pressed last. */
let pressed: EventTarget | null = null;
window.addEventListener('pointerdown', ({ target }) => (pressed = target), { capture: true });

/** Whether the key is pressed in something that it can scroll. */
export function isInScrollBox(event: KeyboardEvent): boolean {
  const [target] = event.composedPath();
  const start = target === document.body ? pressed : target;
  return start instanceof Element && !!findScrollBox(start);
}

function canScroll(box: Element): boolean {
  return box.scrollHeight > box.clientHeight && /auto|scroll/.test(getComputedStyle(box).overflowY);
}
