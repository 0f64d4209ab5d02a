/** On its way, a mouse never rests for so long. */
const REST_TIME = 300; // ms

/** The entry that waits until the mouse rests there. */
let crossed: Element | undefined;
let timeout: ReturnType<typeof setTimeout>;

/**
 * The straight way into an open submenu often leads over entries beside its own. They would close it at once, so they
 * hear of the mouse only when it rests there or clicks.
 */
export function keepSubmenusInReach(): void {
  document.addEventListener('mouseenter', holdBack, true);
  document.addEventListener('mousemove', awaitRest, true);
  document.addEventListener('mousedown', letIn, true);
}

function holdBack(event: MouseEvent): void {
  const { isTrusted, target } = event;
  if (!isTrusted || !(target instanceof Element) || !target.matches('[role^=menuitem]')) return;
  if (!target.closest('[role=menu]')?.querySelector('[aria-expanded=true]')) return;
  event.stopPropagation();
  crossed = target;
  awaitRest();
}

/** A busy page hears only before its next frame that the mouse has gone on. */
function awaitRest(): void {
  clearTimeout(timeout);
  if (!crossed) return;
  const rest = setTimeout(() => {
    requestAnimationFrame(() => rest === timeout && letIn());
  }, REST_TIME);
  timeout = rest;
}

function letIn(): void {
  if (crossed?.matches(':hover')) crossed.dispatchEvent(new MouseEvent('mouseenter'));
  crossed = undefined;
}
