/** The innermost one that has more to show, or has it where the key leads, from the given one outwards. */
export function findScrollBox(start: Element | null, key = ''): Element | null {
  let box = start;
  while (box && !canScroll(box, key)) box = box.parentElement;
  return box;
}

/** While nothing has the focus, keys scroll what was pressed last. */
let pressed: EventTarget | null = null;
window.addEventListener('pointerdown', ({ target }) => (pressed = target), { capture: true });

/** Whether the key is pressed in something that it can scroll. */
export function isInScrollBox(event: KeyboardEvent): boolean {
  const [target] = event.composedPath();
  const start = target === document.body ? pressed : target;
  return start instanceof Element && !!findScrollBox(start, event.key);
}

function canScroll(box: Element, key: string): boolean {
  const hidden = box.scrollHeight - box.clientHeight;
  const { scrollTop } = box;
  const left = /Up$/.test(key) ? scrollTop : /Down$/.test(key) ? hidden - scrollTop : hidden;
  return left >= 1 && /auto|scroll/.test(getComputedStyle(box).overflowY);
}
