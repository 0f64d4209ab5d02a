/*
 * Presses synthetic keys on the page and reads from one spy which binding ran. Each key in the
 * list gets a binding that hands its own name to the spy, so the recorded calls tell who answered.
 * The bindings listen on the document, which the tests share, so they are made anew before each
 * test and unbound after it.
 */
import { bindKeys } from './key-binder';

const KEYS = ['R', '?', '.', 'pagedown', 'del', 'space', 'command+,', 'meta+z', 'meta+shift+z'];

describe('bindKeys', () => {
  const run = vi.fn();
  let unbind: () => void;

  beforeEach(() => {
    run.mockClear();
    // Only "meta+z" repeats, so the table below can show a held key that runs on beside a held
    // Page Down that does not.
    const bind = (key: string) => ({ keys: [key], run: () => run(key), repeats: key === 'meta+z' });
    unbind = bindKeys(KEYS.map(bind));
  });
  afterEach(() => unbind());

  function press(key: string, modifiers: KeyboardEventInit = {}, target: Element = document.body) {
    // It has to bubble to reach the listener on the document, and to be cancelable, or
    // `defaultPrevented` would stay false whatever a binding does.
    const event = new KeyboardEvent('keydown', {
      key,
      ...modifiers,
      bubbles: true,
      cancelable: true,
    });
    target.dispatchEvent(event);
    return event;
  }

  // Single characters ignore Shift but no other modifier, while longer names need exactly the
  // modifiers they list: "Z" with Meta and Shift is lowercased to "z", fails "meta+z" because
  // Shift is down, and matches "meta+shift+z". For "я" the letter comes from the code: "KeyZ"
  // gives "Z", and without Shift "z".
  it.each<[string, KeyboardEventInit, string | undefined]>([
    ['R', { shiftKey: true }, 'R'],
    ['r', {}, undefined],
    ['R', { shiftKey: true, ctrlKey: true }, undefined],
    ['?', { shiftKey: true }, '?'],
    ['.', { metaKey: true }, undefined],
    ['PageDown', {}, 'pagedown'],
    ['PageDown', { ctrlKey: true }, undefined],
    ['PageDown', { repeat: true }, undefined],
    ['z', { metaKey: true, repeat: true }, 'meta+z'],
    ['Delete', {}, 'del'],
    [' ', {}, 'space'],
    [',', { metaKey: true }, 'command+,'],
    ['z', { metaKey: true }, 'meta+z'],
    ['Z', { metaKey: true, shiftKey: true }, 'meta+shift+z'],
    ['z', { ctrlKey: true }, undefined],
    ['я', { code: 'KeyZ', metaKey: true }, 'meta+z'],
    ['К', { code: 'KeyR', shiftKey: true }, 'R'],
    ['б', { code: 'Comma', metaKey: true }, 'command+,'],
  ])('takes %j with %j for %j', (key, modifiers, expected) => {
    press(key, modifiers);
    expect(run.mock.calls).toEqual(expected ? [[expected]] : []);
  });

  it.each([
    '<input>',
    '<textarea></textarea>',
    '<select></select>',
    '<p contenteditable><b></b></p>',
  ])('leaves %s alone', (html) => {
    const field = document.body.appendChild(document.createElement('div'));
    field.innerHTML = html;
    // In the editable paragraph the key starts at the inner element, so the field has to be found
    // among its ancestors.
    press('.', {}, field.querySelector('b') ?? field.firstElementChild!);
    field.remove();
    expect(run).not.toHaveBeenCalled();
  });

  // The first list is heard with the body as target, the second with the `<i>`. A cover silences
  // both, unless it is inert or a menu that is closing. A dialog outside the overlay container
  // covers nothing and only keeps arrows, Home and End, which are not pressed here.
  it.each([
    ['<i data-owns-keys></i>', [], []],
    ['<i data-owns-keys inert></i>', ['.', 'pagedown'], ['.', 'pagedown']],
    ['<p class="cdk-overlay-container"><i role="dialog"></i></p>', [], []],
    ['<p class="cdk-overlay-container"><i role="alertdialog"></i></p>', [], []],
    ['<p class="cdk-overlay-container"><i role="menu"></i></p>', [], []],
    [
      '<p class="cdk-overlay-container"><i role="menu" class="mat-menu-panel-exit-animation"></i></p>',
      ['.', 'pagedown'],
      ['.', 'pagedown'],
    ],
    [
      '<p class="cdk-overlay-container"><i role="tooltip"></i></p>',
      ['.', 'pagedown'],
      ['.', 'pagedown'],
    ],
    ['<p role="dialog"><i></i></p>', ['.', 'pagedown'], ['.', 'pagedown']],
    [
      '<p style="height: 1em; overflow: auto"><i>A long<br />text</i></p>',
      ['.', 'pagedown'],
      ['.'],
    ],
  ])('with %s on the page, hears %j, and from there %j', (html, fromPage, fromThere) => {
    const layer = document.body.appendChild(document.createElement('div'));
    layer.innerHTML = html;
    const hear = (target: Element) => {
      run.mockClear();
      press('.', {}, target);
      press('PageDown', {}, target);
      return run.mock.calls.flat();
    };
    const heard = [hear(document.body), hear(layer.querySelector('i')!)];
    layer.remove();
    expect(heard).toEqual([fromPage, fromThere]);
  });

  it('lets Page Down scroll the text that was pressed last, to its end', () => {
    const text = document.body.appendChild(document.createElement('div'));
    text.setAttribute('style', 'height: 1em; overflow: auto');
    text.innerHTML = 'A long<br />text';
    // Page Down goes to the body, so what was pressed last decides which box it would scroll.
    const pressAfter = (place: Element) => {
      place.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
      press('PageDown');
    };
    pressAfter(text);
    expect(run).not.toHaveBeenCalled();
    pressAfter(document.body);
    expect(run).toHaveBeenCalledOnce();
    // The browser cuts this down to the furthest position. Less than a pixel is then left below,
    // so the box no longer holds Page Down back.
    text.scrollTop = 99;
    pressAfter(text);
    text.remove();
    expect(run).toHaveBeenCalledTimes(2);
  });

  it('lets the space bar press a button', () => {
    const button = document.body.appendChild(document.createElement('button'));
    press(' ', {}, button);
    press('.', {}, button);
    button.remove();
    expect(run.mock.calls).toEqual([['.']]);
  });

  it('keeps the browser from acting only where it is told to, and ends', () => {
    const end = bindKeys([{ keys: ['backspace', 'a'], run, preventDefault: true }]);
    expect(press('Backspace').defaultPrevented).toBe(true);
    expect(press('.').defaultPrevented).toBe(false);
    end();
    // "a" was bound with `preventDefault` until `end` ran, so an event left alone shows that the
    // listener is gone.
    expect(press('a').defaultPrevented).toBe(false);
  });
});
