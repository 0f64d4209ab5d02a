/** The browser would centre it, and so move the page around a frame further than it must. */
export function focusInSight(control: HTMLElement): void {
  control.focus({ preventScroll: true });
  // Chromium would lead to the frame's corner, as long as what was opened is still on its way in.
  const moves = document.getAnimations().filter((animation) => animation instanceof CSSTransition);
  void Promise.allSettled(moves.map(({ finished }) => finished)).then(() => {
    // Not while people are in the page around the frame, nor where they have already gone on.
    if (control.matches(':focus')) control.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  });
}
