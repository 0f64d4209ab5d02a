import { isInScrollBox } from './scroll-box';

export const TEXT_FIELDS =
  'input, textarea, select, [contenteditable]:not([contenteditable="false"])';

/** What lies over the viewer and has the keyboard to itself while it is open. */
const COVERS = '.cdk-overlay-container :is([role$="dialog"], [role="menu"]), [data-owns-keys]';

export const CLOSING_MENU = '.mat-menu-panel-exit-animation';

/** What is on its way out takes no input any more. */
const LEAVING = `[inert], ${CLOSING_MENU}`;

/** What is beside the model and uses the keys that move, while it has the focus, unless it is about moving the model. */
const PANELS = '[role$="dialog"]:not([data-leaves-keys]), [role="menu"], [role="tablist"]';
const MOVING_KEYS = /^Arrow|^(Home|End)$/;

/** The one place that decides whether a key is for the viewer, or for what lies on top of it or has the focus. */
export function isForViewer(event: KeyboardEvent): boolean {
  return (
    !event.defaultPrevented &&
    !isTyping(event) &&
    !isCovered() &&
    !(MOVING_KEYS.test(event.key) && isWithin(event, PANELS)) &&
    !(/^Page/.test(event.key) && isInScrollBox(event))
  );
}

/** Whether the key goes into a text. */
export function isTyping(event: KeyboardEvent): boolean {
  return isWithin(event, TEXT_FIELDS);
}

export function isWithin(event: Event, selector: string): boolean {
  const [target] = event.composedPath();
  return target instanceof Element && !!target.closest(selector);
}

function isCovered(): boolean {
  return [...document.querySelectorAll(COVERS)].some((cover) => !cover.closest(LEAVING));
}
