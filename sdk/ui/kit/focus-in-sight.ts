/** The browser would centre it, and so move the page around a frame further than it must. */
export function focusInSight(control: HTMLElement): void {
  control.focus({ preventScroll: true });
  control.scrollIntoView({ block: 'nearest', inline: 'nearest' });
}
