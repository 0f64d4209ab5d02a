import { isForViewer, isWithin } from './key-owner';

export interface KeyBinding {
  /**
   * A typed character ("R", "?"), a named key ("pagedown", "space") or a combination ("meta+shift+z"). "command" is
   * the same as "meta".
   */
  keys: string[];
  run: (event: KeyboardEvent) => void;
  /** Keeps the browser from doing what it does for the key. */
  preventDefault?: boolean;
  /** Runs on while the keys are held. All others run once, or a long press would pass over chapters. */
  repeats?: boolean;
}

const MODIFIERS = ['ctrl', 'alt', 'shift', 'meta'] as const;
const NAMES: Record<string, string> = { del: 'delete', space: ' ', command: 'meta' };
const BUTTONS = 'button, summary, [role="button"], [role="tab"], [role^="menuitem"]';

/** Binds keys of the viewer, and returns the function that unbinds them all. Buttons keep the space bar. */
export function bindKeys(bindings: KeyBinding[]): () => void {
  const entries = bindings.flatMap((binding) => binding.keys.map((keys) => ({ binding, keys })));
  const onKeyDown = (event: KeyboardEvent) => {
    if (!isForViewer(event) || (event.key === ' ' && isWithin(event, BUTTONS))) return;
    const binding = entries.find(({ keys }) => matches(event, keys))?.binding;
    if (binding?.preventDefault) event.preventDefault();
    if (binding?.repeats || !event.repeat) binding?.run(event);
  };
  document.addEventListener('keydown', onKeyDown);
  return () => document.removeEventListener('keydown', onKeyDown);
}

/** Keyboards of other alphabets have letters of their own where the shortcuts are. */
export function readKey({ key, code, shiftKey }: KeyboardEvent): string {
  if (!/^[^\0-\u024f]/.test(key)) return key;
  const character = code === 'Comma' ? ',' : /^Key(.)$/.exec(code)?.[1];
  return (shiftKey ? character : character?.toLowerCase()) ?? key;
}

function matches(event: KeyboardEvent, keys: string): boolean {
  const isCharacter = keys.length === 1;
  const key = readKey(event);
  if (isCharacter) {
    // Shift belongs to the typing of many characters.
    return key === keys && !event.ctrlKey && !event.altKey && !event.metaKey;
  }
  const names = keys.split('+').map((name) => NAMES[name] ?? name);
  return (
    key.toLowerCase() === names.at(-1) &&
    MODIFIERS.every((modifier) => event[`${modifier}Key`] === names.includes(modifier))
  );
}
