import { TAP_DISTANCE } from '../../shell/input/gestures';

/** Covers the page while a menu is open, and closes that when it is clicked. */
const MENU_BACKDROP = '.cdk-overlay-transparent-backdrop';

/**
 * Browsers make a click of a finger only where it taps. One that moves beside an open menu closes that, too, and goes on
 * as a press on the canvas, if the model lies there. Returns the function that ends this.
 */
export function swipePastMenus(area: HTMLElement, canvas: HTMLElement): () => void {
  const presses = new Map<number, PointerEvent>();

  const onDown = (event: PointerEvent) => {
    const { target, pointerId, pointerType, isPrimary } = event;
    if (isPrimary) presses.clear(); // The last end was never told.
    const isBeside = (target as Element).matches(MENU_BACKDROP);
    if (isBeside && pointerType !== 'mouse') presses.set(pointerId, event);
  };
  const onMove = (event: PointerEvent) => {
    const first = presses.get(event.pointerId);
    if (!first || isNear(first, event)) return;
    const backdrop = first.target as HTMLElement;
    backdrop.click();
    backdrop.style.pointerEvents = 'none'; // It stays until the menu has faded out.
    // Browsers may still take a short way for a tap, which would press what lay behind.
    backdrop.addEventListener('touchend', (end) => {
      if (end.cancelable) end.preventDefault();
    });
    const moved = [...presses.values()];
    presses.clear();
    for (const press of moved) {
      if (!area.contains(document.elementFromPoint(press.clientX, press.clientY))) continue;
      canvas.setPointerCapture(press.pointerId); // Or the backdrop would take the finger with it.
      canvas.dispatchEvent(new PointerEvent('pointerdown', press));
    }
    // A busy page hears of a whole swipe at once.
    window.dispatchEvent(new PointerEvent('pointermove', event));
  };
  const onUp = ({ pointerId }: PointerEvent) => void presses.delete(pointerId);

  const listen = (change: 'addEventListener' | 'removeEventListener') => {
    window[change]('pointerdown', onDown as EventListener, true);
    window[change]('pointermove', onMove as EventListener, true);
    window[change]('pointerup', onUp as EventListener, true);
    window[change]('pointercancel', onUp as EventListener, true);
  };
  listen('addEventListener');
  return () => listen('removeEventListener');
}

function isNear(press: PointerEvent, { clientX, clientY }: PointerEvent): boolean {
  return Math.hypot(clientX - press.clientX, clientY - press.clientY) < TAP_DISTANCE;
}
