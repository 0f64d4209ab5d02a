/** On its way, a mouse never rests for so long. */
const REST_TIME = 300; // ms

/** The entry that waits until the mouse moves or rests there. */
let entered: Element | undefined;
/** Where the mouse was last. */
let place: string;
let timeout: ReturnType<typeof setTimeout>;

/**
 * Entries hear of the mouse only when it moves, not when their menu opens under it: people may be using the keyboard.
 * The straight way into an open submenu often leads over entries beside its own, which would close it at once. They hear
 * of the mouse only when it rests there or clicks.
 */
export function keepSubmenusInReach(): void {
  document.addEventListener('mouseenter', holdBack, true);
  document.addEventListener('mousemove', onMove, true);
  document.addEventListener('mousedown', letIn, true);
}

function holdBack(event: MouseEvent): void {
  const { isTrusted, target } = event;
  if (!isTrusted || !(target instanceof Element) || !target.matches('[role^=menuitem]')) return;
  event.stopPropagation();
  clearTimeout(timeout);
  entered = target;
}

function onMove({ screenX, screenY }: MouseEvent): void {
  const now = `${screenX} ${screenY}`;
  if (now === place) return; // Some browsers tell of a move also when only the page has changed.
  place = now;
  clearTimeout(timeout);
  if (!entered) return;
  if (!entered.closest('[role=menu]')?.querySelector('[aria-expanded=true]')) return letIn();
  // A busy page hears only before its next frame that the mouse has gone on.
  const rest = setTimeout(() => {
    requestAnimationFrame(() => rest === timeout && letIn());
  }, REST_TIME);
  timeout = rest;
}

function letIn(): void {
  if (entered?.matches(':hover')) entered.dispatchEvent(new MouseEvent('mouseenter'));
  entered = undefined;
}
