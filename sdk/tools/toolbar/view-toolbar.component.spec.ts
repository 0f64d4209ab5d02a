/*
 * Runs the toolbar against a store with real engine, camera and view state, while chapters,
 * breakpoint and load progress are given as plain values. Tests call open() first, since it sets
 * the fixture and store that the other helpers read. Then they change the view settings through
 * show(), by clicks or by resetting the store, and wait until the fixture is stable. Which panel
 * is there is mostly read from the last button's label: Explore ends the main panel, a Close
 * button the others.
 */
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { EngineCameraState } from '../../engine-bridge/camera/engine-camera.state';
import { EngineTool } from '../../engine-bridge/engine/engine.model';
import { getActiveTool } from '../../engine-bridge/engine/engine.selectors';
import { EngineState } from '../../engine-bridge/engine/engine.state';
import { PendoService } from '../../shell/analytics/pendo.service';
import { BreakpointSize } from '../../shell/elements/breakpoint.model';
import {
  DefaultUIConfig,
  UIConfig,
  UIElement,
  UIStatus,
  ViewWindow,
} from '../../shell/elements/ui-elements';
import { provideTestStore } from '../../shell/testing/test-store';
import * as ViewActions from '../../shell/view/view.actions';
import { getUI } from '../../shell/view/view.selectors';
import { ViewState } from '../../shell/view/view.state';
import { ViewService } from '../../ui/view-service/view.service';
import { ViewToolbarComponent } from './view-toolbar.component';
import { ViewToolsMode } from './view-tools-mode';

type Panel = 'media' | 'tools' | 'visibilityLayers';

const LAYERS = { current: { layers: [{ name: 'skin', objectIds: [] }], index: 0, position: 0 } };
const createChapter = (id: string): object => ({ id, info: { displayName: `Chapter ${id}` } });

describe('ViewToolbarComponent', () => {
  let fixture: ComponentFixture<ViewToolbarComponent>;
  let store: Store;
  // Looks through the whole host, a leaving panel included. Despite the cast it gives null where
  // no element has the label.
  const find = (name: string) =>
    fixture.nativeElement.querySelector(`[aria-label="${name}"]`) as HTMLButtonElement;
  /** Of the panel that is there, or coming. */
  const names = () =>
    [...fixture.nativeElement.querySelectorAll('.view-toolbar__panel:not(.leaving) button')].map(
      (button) => (button as HTMLElement).ariaLabel ?? (button as HTMLElement).innerText.trim(),
    );

  // The visibilityLayers argument is spread over every chapter last, so it replaces layers that a
  // chapter brings itself.
  async function open({
    chapters = ['1', '2', '3'].map((id) => createChapter(id)),
    visibilityLayers = LAYERS,
    selected = '1',
    isAnimated = false,
    size = BreakpointSize.Large,
  }) {
    TestBed.configureTestingModule({
      providers: [
        provideTestStore([EngineState, EngineCameraState, ViewState], {
          breakpoint: { breakpoint: size },
          engineProgress: { storyLoadProgress: 1 },
          storyChapters: {
            chapters: chapters.map((chapter) => ({ ...chapter, visibilityLayers })),
            chaptersViewed: [],
            selectedChapter: selected,
            isChapterAnimated: isAnimated,
          },
        }),
      ],
    });
    TestBed.overrideProvider(PendoService, { useValue: {} });
    store = TestBed.inject(Store);
    // Has to come before the component is created, and gives show() full settings of each panel to
    // copy.
    store.dispatch([new ViewActions.SetWindows([]), new ViewActions.SetUI(DefaultUIConfig)]);
    fixture = TestBed.createComponent(ViewToolbarComponent);
    await fixture.whenStable();
  }

  async function show(...panels: Panel[]): Promise<void> {
    // Copies each panel's settings and changes only the status. Several panels go into one
    // dispatch, so their order in the call doesn't decide which one shows.
    const ui = store.selectSnapshot(getUI);
    const changes = panels.map((name) => [name, { ...ui[name], status: UIStatus.Show }]);
    store.dispatch(new ViewActions.SetUI(Object.fromEntries(changes) as Partial<UIConfig>));
    await fixture.whenStable();
  }

  // Each row adds a panel that chooseMode() asks about earlier: layers before tools, tools before
  // media. With media and tools both on Show, the tools win.
  it.each<[Panel[], string]>([
    [[], 'Explore'],
    [['media'], 'Close Media Bar'],
    [['media', 'tools'], 'Close Explore Tools'],
    [['media', 'tools', 'visibilityLayers'], 'Close Visibility Layers'],
  ])('of %j shows the last', async (panels, name) => {
    // The media panel needs an animated chapter, or the toolbar would stay at Explore.
    await open({ isAnimated: true });
    await show(...panels);
    expect(names().at(-1)).toBe(name);
  });

  it('keeps to its main panel without layers, under a cover, and while it is locked', async () => {
    await open({ visibilityLayers: { current: { layers: [], index: 0, position: 0 } } });
    await show('visibilityLayers');
    expect(names().at(-1)).toBe('Explore');
    store.dispatch(new ViewActions.ToggleWindow(ViewWindow.Whiteboard, true));
    await show('tools');
    expect(names().at(-1)).toBe('Explore');

    store.dispatch(new ViewActions.ToggleWindow(ViewWindow.Whiteboard, false));
    fixture.componentRef.setInput('lockMode', true);
    // Under the lock, panel() takes this mode and no longer asks the settings. Empty is neither
    // Tools nor a wide panel, so hasMain stays true and Explore remains.
    fixture.componentRef.setInput('mode', ViewToolsMode.Empty);
    await fixture.whenStable();
    expect(names().at(-1)).toBe('Explore');
  });

  it('leads through the chapters, as far as they go', async () => {
    await open({ selected: '3' });
    const counter = 'Toggle Chapter List, Chapter 3 of 3';
    expect(fixture.nativeElement.textContent).toContain(counter);
    const [previous, next] = [find('Previous Chapter'), find('Next Chapter')];
    expect([previous.ariaDisabled, next.ariaDisabled]).toEqual(['false', 'true']);
    // It keeps the focus, or the next press would lead back.
    next.focus();
    expect(document.activeElement).toBe(next);

    // A test module that has been used can't be configured again, so the second open() needs a
    // reset first.
    TestBed.resetTestingModule();
    await open({ size: BreakpointSize.Small });
    expect(names()).toEqual(['Previous Chapter', 'Next Chapter', 'Explore']);
  });

  it('opens the list of chapters upwards, also with more room below', async () => {
    await open({});
    // The bar's lower edge lies 40% down the window, which leaves 60% below it and less than 40%
    // above. A list placed by room alone would open downwards.
    fixture.nativeElement.style.cssText = 'position: fixed; bottom: 60%';
    const opener = fixture.nativeElement.querySelector('[data-test=viewChaptersButton]');
    opener.click();
    await fixture.whenStable();
    const list = document.querySelector('.view-chapters')!.getBoundingClientRect();
    expect(list.bottom).toBeLessThanOrEqual(opener.getBoundingClientRect().top);
  });

  /** The bar hangs on the end of the line. */
  it.each([
    ['ltr', 'right'],
    ['rtl', 'left'],
  ] as const)(
    'keeps the pager where it is pressed, in chapters that play or not (%s)',
    async (dir, end) => {
      await open({});
      fixture.nativeElement.dir = dir;
      // Distance between the end edges of the bar and the button. In rtl it has the opposite sign,
      // which doesn't matter, as it is only compared with itself.
      const measure = () => {
        const bar = fixture.nativeElement.querySelector('app-pillbox').getBoundingClientRect();
        return bar[end] - find('Next Chapter').getBoundingClientRect()[end];
      };
      const place = measure();
      const state = store.snapshot();
      store.reset({ ...state, storyChapters: { ...state.storyChapters, isChapterAnimated: true } });
      await fixture.whenStable();
      // Proves that the switch to an animated chapter has arrived. Without it, equal distances
      // could just mean that nothing had changed.
      expect(fixture.nativeElement.querySelector('[data-test=viewToolsPlay]')).not.toBeNull();
      expect(measure()).toBe(place);
    },
  );

  it('takes a tool away with the second click, and all of them on its way out', async () => {
    await open({});
    find('Explore').click();
    await fixture.whenStable();
    const used: (string | null)[] = [];
    // The first Hide picks the tool, the second goes back to Select, Fade picks again, and closing
    // the bar ends with Select.
    for (const tool of ['Hide', 'Hide', 'Fade', 'Close Explore Tools']) {
      find(tool).click();
      await fixture.whenStable();
      used.push(store.selectSnapshot(getActiveTool));
    }
    expect(used).toEqual([EngineTool.Hide, EngineTool.Select, EngineTool.Fade, EngineTool.Select]);
    expect(names().at(-1)).toBe('Explore');
  });

  // Neither way presses the exit button, so the tool is reset by the cleanup of the component's
  // effect, which runs when the panel changes and on destroy.
  it.each<[string, () => unknown]>([
    ['another comes in its place', () => show('visibilityLayers')],
    ['a page switches off the toolbar', () => fixture.destroy()],
  ])('takes the tool away with its bar when %s', async (_, takeBar) => {
    await open({});
    await show('tools');
    find('Hide').click();
    await takeBar();
    expect(store.selectSnapshot(getActiveTool)).toBe(EngineTool.Select);
  });

  it.each<[Panel, object]>([
    ['visibilityLayers', { chapters: [createChapter('1')] }],
    ['media', { isChapterAnimated: false }],
  ])('leaves %s closed after a chapter that has nothing for it', async (panel, changes) => {
    await open({ isAnimated: true });
    await show(panel);
    const { storyChapters } = store.snapshot();
    // First a chapter without content for the panel, then the former one again. The second round
    // shows that the panel was really closed in the settings and not just hidden for a while.
    for (const next of [{ ...storyChapters, ...changes }, storyChapters]) {
      // Takes a fresh snapshot each round. An older one would bring back the status Show, which
      // the toolbar has just set to Hide.
      store.reset({ ...store.snapshot(), storyChapters: next });
      await fixture.whenStable();
      expect(names().at(-1)).toBe('Explore');
    }
  });

  it('has no empty bar where the only chapter is read aloud', async () => {
    const media = { a: { data: { clipId: 'a', streamType: 'audio' } } };
    await open({ chapters: [{ ...createChapter('1'), media }] });
    expect(fixture.nativeElement.querySelectorAll('app-pillbox')).toHaveLength(1);
  });

  it('leads from its button to the tool in hand, and from elsewhere nowhere', async () => {
    await open({});
    // The toolbar moves the focus to the pressed tool only if the focus was inside it when the
    // panel changed.
    find('Explore').focus();
    await show('tools');
    expect(document.activeElement).toBe(find('Select'));

    find('Close Explore Tools').click();
    await fixture.whenStable();
    // Closing has led the focus back to Explore, so it must leave the toolbar before the tools are
    // opened from elsewhere.
    (document.activeElement as HTMLElement).blur();
    await show('tools');
    expect(document.activeElement).toBe(document.body);
  });

  it('leads back at once to what opened a panel', async () => {
    await open({ isAnimated: true });
    for (const [opener, panel, exit] of [
      ['Explore', 'tools', 'Close Explore Tools'],
      ['Next Chapter', 'media', 'Close Media Bar'],
    ] as const) {
      find(opener).focus();
      await show(panel);
      // A click from a script doesn't move the focus, and the toolbar leads back only if it holds
      // the focus while the panel closes.
      find(exit).focus();
      find(exit).click();
      await fixture.whenStable();
      // Looked up anew, because the main panel's buttons are built again. The toolbar finds the
      // new one by the label of the old.
      expect(document.activeElement).toBe(find(opener));
    }

    // This opener is outside the toolbar and stays in the document, so the same element gets the
    // focus back.
    const menu = document.body.appendChild(document.createElement('button'));
    menu.focus();
    await show('visibilityLayers');
    find('Close Visibility Layers').focus();
    find('Close Visibility Layers').click();
    await fixture.whenStable();
    expect(document.activeElement).toBe(menu);
    // It hangs on the body and not in the fixture, so it would otherwise stay for the next test.
    menu.remove();
  });

  it('leads to the layers again when they are asked for again', async () => {
    await open({});
    const ask = () => TestBed.inject(ViewService).toggleToolbar(UIElement.VisibilityLayers);
    const isThere = () => expect(document.activeElement?.role).toBe('slider');
    ask();
    // Repeats the check until it passes, as the focus may come on a timer, like the 200 ms in
    // takeFocusWhenAsked().
    await vi.waitFor(isThere);
    // Takes the focus off the slider. Otherwise the second wait would pass at once and prove
    // nothing.
    find('Close Visibility Layers').focus();
    ask();
    await vi.waitFor(isThere);
  });
});
