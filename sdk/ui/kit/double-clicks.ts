/** Menus, each with the backdrop that closes it. */
const OVERLAY = '.cdk-overlay-container > *';

/** A second click on the button itself, where nothing lies over it yet or ever, would close its menu again. */
const MENU_BUTTON = '[aria-haspopup=menu]';

/** What leads on step by step names the step that it shows. */
const STEPS = '[data-step]';

type Place = Element | string | null | undefined;

/** Where the first click went. */
let clicked: Place;

/**
 * Many people double-click on buttons. The second click then lies over a menu or a step that the first has opened, and
 * would close it again, or press what nobody has read.
 */
export function keepDoubleClicksBelow(): void {
  document.addEventListener('mousedown', checkClick, true);
  document.addEventListener('click', checkClick, true);
}

function checkClick(event: MouseEvent): void {
  const target = event.target as Element;
  const place = target.closest(OVERLAY) ?? target.closest<HTMLElement>(STEPS)?.dataset['step'];
  if (event.detail < 2) {
    clicked = place;
  } else if ((place && place !== clicked) || target.closest(MENU_BUTTON)) {
    event.preventDefault(); // What has opened keeps the focus, too.
    event.stopPropagation();
  }
}
