/**
 * A second finger turns any touch into a gesture on the model. What has landed on a label goes on as a press on the
 * canvas, and ends for the label. Returns the function that ends this.
 */
export function gatherFingers(area: HTMLElement, canvas: HTMLElement): () => void {
  const down = new Set<number>();
  /** Where the fingers are that haven't landed on the canvas. */
  const strays = new Map<number, PointerEvent>();

  const press = ({ pointerId, pointerType, isPrimary, clientX, clientY }: PointerEvent) => {
    const init = { pointerId, pointerType, isPrimary, clientX, clientY };
    canvas.dispatchEvent(new PointerEvent('pointerdown', init));
  };
  const onDown = (event: PointerEvent) => {
    if (event.pointerType !== 'touch') return;
    const { pointerId, target, isTrusted, isPrimary } = event;
    if (isTrusted && isPrimary) {
      // The last end was never told.
      down.clear();
      strays.clear();
    }
    down.add(pointerId);
    if (target === canvas) strays.delete(pointerId);
    else strays.set(pointerId, event);
    // What was passed on to the canvas is no new finger.
    if (!isTrusted || down.size < 2) return;
    if (target !== canvas) event.stopPropagation();
    for (const [id, stray] of [...strays]) {
      if (id !== pointerId)
        window.dispatchEvent(new PointerEvent('pointercancel', { pointerId: id }));
      press(stray);
    }
  };
  const onMove = (event: PointerEvent) => {
    if (strays.has(event.pointerId)) strays.set(event.pointerId, event);
  };
  const onUp = ({ pointerId }: PointerEvent) => {
    down.delete(pointerId);
    strays.delete(pointerId);
  };

  area.addEventListener('pointerdown', onDown, true);
  window.addEventListener('pointermove', onMove, true);
  window.addEventListener('pointerup', onUp, true);
  window.addEventListener('pointercancel', onUp, true);
  return () => {
    area.removeEventListener('pointerdown', onDown, true);
    window.removeEventListener('pointermove', onMove, true);
    window.removeEventListener('pointerup', onUp, true);
    window.removeEventListener('pointercancel', onUp, true);
  };
}
