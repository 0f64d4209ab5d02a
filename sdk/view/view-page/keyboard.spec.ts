/*
 * Presses keys on the page and checks what the shortcuts call, what they announce and whether the
 * browser still acts on the key. A helper binds the shortcuts to a given view, drawer and layout,
 * and another sends one key and returns the browser's answer. The helper for binding has to come
 * first, as it also sets up the injector that some tests then spy on.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import { TestBed } from '@angular/core/testing';
import { UIElement } from '../../shell/elements/ui-elements';
import { provideTestStore } from '../../shell/testing/test-store';
import { ViewStateDefaults } from '../../shell/view/view.model';
import { LayoutService } from '../../ui/layout/layout.service';
import { ViewService } from '../../ui/view-service/view.service';
import { watchKeyboard } from './keyboard';

const { Search, Help, Toolbar, Tools, ColumnToggle } = UIElement;
const KEYS = ['2', 'Delete', '/', '?', ',', 'PageDown', 'R'];

// Even when nothing is offered, the panel, the next chapter and the reset remain: the first two
// ask only whether the story is in front, and the reset asks nothing. In the last case the toggle
// of the column is visible, so the panel's key turns the column and not the drawer.
it.each([
  [[], ['drawer', 'nextChapter', 'resetChapter']],
  [
    [Search, Help],
    ['toggleSearch', 'toggleHelp', 'drawer', 'nextChapter', 'resetChapter'],
  ],
  [
    [Toolbar, Tools, ColumnToggle],
    [
      'toggleToolbar',
      'selectTool',
      'hideSelectedStructures',
      'toggleColumn',
      'nextChapter',
      'resetChapter',
    ],
  ],
])('opens and takes with keys only what the page offers: %j', (offered, expected) => {
  const isOffered = (element: UIElement) => (offered as UIElement[]).includes(element);
  const done: unknown[] = [];
  // Answers to any method name with a function that notes the name, so a call nobody expected
  // would show up in the list as well.
  const view = new Proxy({}, { get: (_, name) => () => done.push(name) });
  listen(isOffered, view, () => !!done.push('drawer'));
  // Only the comma is pressed with Ctrl, for the panel. By itself it would go to the previous
  // chapter.
  for (const key of KEYS) press(key, key === ',');
  expect(done).toEqual(expected);
});

it('opens the bar of the tools with one that takes structures away, once', () => {
  const done: unknown[] = [];
  const note = (name: string) => (what: unknown) => done.push([name, what]);
  // The bar counts as open after three notes. Key 1 leaves one, as Select needs no bar. Key 2
  // finds it closed and adds two, the opening and the tool. Key 3 then finds three, and only takes
  // its tool.
  const isOpen = () => done.length > 2;
  const view = { toggleToolbar: note('open'), selectTool: note('take') };
  listen(
    () => true,
    view,
    () => true,
    isOpen,
  );
  for (const key of ['1', '2', '3']) press(key);
  expect(done).toEqual([
    ['take', 'Select'],
    ['open', Tools],
    ['take', 'Hide'],
    ['take', 'Fade'],
  ]);
});

it('tells what a key has changed, and when there was nothing to change', () => {
  const undo = vi.fn();
  // The animation returns nothing here, so the test leaves open which state is announced. The call
  // to undo is there to prove that it isn't used.
  const view = { undo, toggleToolbar: () => {}, selectTool: () => {}, toggleAnimation: () => {} };
  listen(() => true, view);
  const announce = vi.spyOn(TestBed.inject(LiveAnnouncer), 'announce').mockResolvedValue();
  for (const key of ['2', ' ']) press(key);
  press('z', true);
  expect(announce.mock.calls.flat()).toEqual([
    'Hide tool',
    expect.stringMatching(/^Animation/),
    'Nothing to undo',
  ]);
  expect(undo).not.toHaveBeenCalled();
});

it.each([
  [true, ['Info panel opened']],
  [false, ['Info panel closed']],
  [undefined, []],
])('tells whether the panel is open, where there is one: %s', (isOpen, expected) => {
  // With nothing offered there is no toggle for the column, so the drawer is asked. Undefined
  // means that there is none, and then nothing may be said.
  listen(
    () => false,
    {},
    () => isOpen,
  );
  const announce = vi.spyOn(TestBed.inject(LiveAnnouncer), 'announce').mockResolvedValue();
  press(',', true);
  expect(announce.mock.calls.flat()).toEqual(expected);
});

it('turns no chapters behind the tutorial', () => {
  const nextChapter = vi.fn();
  listen(() => true, { nextChapter });
  // Replaced after the keys are bound, which works because the layout is asked anew with each
  // press.
  vi.spyOn(TestBed.inject(LayoutService), 'isUIHidden').mockReturnValue(true);
  press('PageDown');
  expect(nextChapter).not.toHaveBeenCalled();
});

it.each([
  ['scrolls the page around the viewer', 'PageDown', 'nextChapter'],
  ['opens a search of its own, as Firefox does,', '/', 'toggleSearch'],
])('no browser %s with %s', (_, key, call) => {
  listen(() => true, { [call]: () => {} });
  // False means that the default was prevented, so the browser leaves the key alone.
  expect(press(key)).toBe(false);
});

function listen(
  isOffered: (element: UIElement) => boolean,
  view: object,
  drawer: () => boolean | undefined = () => true,
  isToolsVisible = () => false,
) {
  // The prototype keeps the real methods that decide what is offered, while the answers they build
  // on are replaced. The constructor doesn't run, so a method that needs one of its fields would
  // need that here, too.
  const layout: LayoutService = Object.assign(Object.create(LayoutService.prototype), {
    isUIHidden: () => false,
    isUIEnabled: isOffered,
    isVisible: isOffered,
    isToolsVisible,
  });
  // Keys are bound only while the state of the view allows input, so its defaults have to be
  // there.
  TestBed.configureTestingModule({
    providers: [provideTestStore([], { view: ViewStateDefaults })],
  });
  TestBed.overrideProvider(ViewService, { useFactory: () => view, deps: [] });
  TestBed.overrideProvider(LayoutService, { useValue: layout });
  TestBed.runInInjectionContext(() => watchKeyboard(drawer));
}

/** Tells whether the browser still does what it does for the key. */
function press(key: string, ctrlKey = false): boolean {
  // Without `cancelable`, preventing the default would have no effect and the result would always
  // be true. Bubbling takes the event to listeners above the body.
  const init = { key, ctrlKey, bubbles: true, cancelable: true };
  return document.body.dispatchEvent(new KeyboardEvent('keydown', init));
}
