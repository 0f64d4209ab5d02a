export interface KeyBinding {
  /**
   * A typed character ("R", "?"), a named key ("pagedown", "space") or a combination ("meta+shift+z"). "command" is
   * the same as "meta".
   */
  keys: string[];
  run: (event: KeyboardEvent) => void;
  /** Keeps the browser from doing what it does for the key. */
  preventDefault?: boolean;
}

const MODIFIERS = ['ctrl', 'alt', 'shift', 'meta'] as const;
const NAMES: Record<string, string> = { del: 'delete', space: ' ', command: 'meta' };
const TEXT_FIELDS = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])';

const BUTTONS = 'button, summary, [role="button"], [role="tab"], [role^="menuitem"]';

/**
 * Binds keys for the whole page, and returns the function that unbinds them all. Text fields keep theirs, and buttons
 * the space bar.
 */
export function bindKeys(bindings: KeyBinding[]): () => void {
  const entries = bindings.flatMap((binding) => binding.keys.map((keys) => ({ binding, keys })));
  const onKeyDown = (event: KeyboardEvent) => {
    if (isTyping(event) || (event.key === ' ' && isWithin(event, BUTTONS))) return;
    const binding = entries.find(({ keys }) => matches(event, keys))?.binding;
    if (binding?.preventDefault) event.preventDefault();
    binding?.run(event);
  };
  document.addEventListener('keydown', onKeyDown);
  return () => document.removeEventListener('keydown', onKeyDown);
}

/** Whether the key has done something already, or belongs to a text or an open menu. */
export function isTaken(event: KeyboardEvent): boolean {
  return event.defaultPrevented || isTyping(event) || isWithin(event, '[role="menu"]');
}

/** Whether the key goes into a text. */
export function isTyping(event: KeyboardEvent): boolean {
  return isWithin(event, TEXT_FIELDS);
}

function isWithin(event: KeyboardEvent, selector: string): boolean {
  const [target] = event.composedPath();
  return target instanceof Element && !!target.closest(selector);
}

function matches(event: KeyboardEvent, keys: string): boolean {
  const isCharacter = keys.length === 1;
  if (isCharacter) {
    // Shift belongs to the typing of many characters.
    return event.key === keys && !event.ctrlKey && !event.altKey && !event.metaKey;
  }
  const names = keys.split('+').map((name) => NAMES[name] ?? name);
  return (
    event.key.toLowerCase() === names.at(-1) &&
    MODIFIERS.every((modifier) => event[`${modifier}Key`] === names.includes(modifier))
  );
}
