/*
 * Opens the view menu in a real DOM with a stubbed store and stubbed services, then checks which
 * entries it offers, which are disabled, and what a click passes on. Tests go through open(),
 * which turns a small Page description into store state, creates the component and clicks its
 * button. Entries are then looked up by their text in the whole document, because the menu is
 * drawn outside the component. The service mocks are shared between tests and emptied after each
 * one. A test that opens a second page must reset the testing module first.
 */
import { afterNextRender, Injector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EngineStateDefaults } from '../../engine-bridge/engine/engine.model';
import { QuizService } from '../../quiz/quiz.service';
import { ContentViewMode } from '../../shell/content-items/content-item';
import { BreakpointSize } from '../../shell/elements/breakpoint.model';
import { FullscreenUtils } from '../../shell/elements/fullscreen-utils';
import { DefaultUIConfig, MediaTemplate } from '../../shell/elements/ui-elements';
import { environment } from '../../shell/environment/environment';
import { mouse } from '../../shell/testing/real-input';
import { provideTestStore } from '../../shell/testing/test-store';
import { HelpTab, SearchDisplayMode, ViewStateDefaults } from '../../shell/view/view.model';
import { PartsService } from '../../ui/parts/parts.service';
import { MATERIAL_DEFAULTS } from '../../ui/shared-material.module';
import { ViewService } from '../../ui/view-service/view.service';
import { ViewMenuComponent } from './view-menu.component';

/**
 * Names only what differs from a large page with everything on, so an empty object stands for the
 * full menu. Typing disabled by the keys of DefaultUIConfig makes a misspelt element fail to
 * compile.
 */
interface Page {
  canFullscreen?: boolean;
  disabled?: (keyof typeof DefaultUIConfig)[];
  hasBoard?: boolean;
  isReady?: boolean;
  layers?: object[];
  quiz?: object;
  size?: BreakpointSize;
  viewMode?: ContentViewMode;
}

/**
 * The order matters: the tests compare whole lists, so this is also the order on screen.
 */
const ALL = ['Anatomy Tree', 'Search', 'Layers', 'Draw', 'Take Quiz', 'Settings', 'Help'];
/**
 * Filtering keeps the order of ALL, so the result can be compared directly with what the menu
 * shows.
 */
const without = (...entries: string[]) => ALL.filter((entry) => !entries.includes(entry));

describe('ViewMenuComponent', () => {
  // These mocks exist before any test runs because the table of commands further down refers to
  // their functions while the tests are still being collected. Creating them in a beforeEach would
  // come too late.
  const quizService = { takeQuiz: vi.fn() };
  const viewService = {
    showLabels: vi.fn(),
    toggleHelp: vi.fn(),
    toggleSearch: vi.fn(),
    toggleToolbar: vi.fn(),
    toggleTutorial: vi.fn(),
    toggleWhiteboard: vi.fn(),
  };

  // Items of an open submenu are found too, after those of the main menu, so at(-1) gives the last
  // entry of the submenu.
  const items = () => [...document.querySelectorAll<HTMLButtonElement>('[mat-menu-item]')];
  const getText = (item: HTMLElement) => item.textContent.trim();
  // The match is exact after trimming. The exclamation mark only quiets the compiler: a missing
  // entry gives undefined, which the toBeDefined checks rely on.
  const find = (text: string) => items().find((item) => getText(item) === text)!;

  async function open(page: Page = {}) {
    const { disabled = [], isReady = true, layers = [{}], size = BreakpointSize.Large } = page;
    // Must be set before the component is created, since the component asks once, while its fields
    // are initialised.
    vi.spyOn(FullscreenUtils, 'canFullscreen').mockReturnValue(page.canFullscreen ?? true);
    const media = { ...DefaultUIConfig.media, template: MediaTemplate.Full };
    // Pairs of name and switched-off config, spread last into the ui state so that they win over
    // the defaults. For example, ['search'] replaces only the search config, with enable set to
    // false.
    const off = disabled.map((name) => [name, { ...DefaultUIConfig[name], enable: false }]);
    const chapter = {
      id: 'c1',
      readyState: { model: isReady },
      visibilityLayers: { current: { layers } },
    };
    // The page's values replace whole properties: { questions: [] } leaves no question, while
    // quizSettings stays as it is here.
    const quiz = { questions: [{}], quizSettings: {}, quizModeActive: false, ...page.quiz };
    TestBed.configureTestingModule({
      providers: [
        MATERIAL_DEFAULTS,
        provideTestStore([], {
          bookmarks: { selectedBookmark: { viewMode: page.viewMode } },
          breakpoint: { breakpoint: size },
          engine: EngineStateDefaults,
          engineProgress: { storyLoadProgress: 1 },
          quiz,
          storyChapters: { chapters: [chapter], selectedChapter: 'c1', isChapterAnimated: true },
          view: {
            ...ViewStateDefaults,
            openWindows: [],
            ui: { ...DefaultUIConfig, media, ...Object.fromEntries(off) },
          },
        }),
        {
          provide: PartsService,
          useValue: { isCutOff: () => true, isThere: () => page.hasBoard ?? true },
        },
        { provide: QuizService, useValue: quizService },
        { provide: ViewService, useValue: viewService },
      ],
    });
    const fixture = TestBed.createComponent(ViewMenuComponent);
    await fixture.whenStable();
    const click = async (element: HTMLElement) => {
      element.click();
      await fixture.whenStable();
    };
    // The first button inside the component itself opens the menu. Entries are not in the document
    // before this click.
    await click(fixture.nativeElement.querySelector('button'));
    return { click, fixture };
  }

  // Restoring puts the spied FullscreenUtils methods back. Clearing empties the call records of
  // the shared mocks; without it, the second row that uses toggleSearch would count two calls and
  // fail its exactly-once check.
  afterEach(() => {
    vi.restoreAllMocks();
    vi.clearAllMocks();
  });

  // Each row changes one condition and names the entries that remain. On a small page,
  // toSpliced(5, 0, ...) puts the media bar between Take Quiz at index 4 and Settings at index 5,
  // and returns a copy, so ALL stays intact for the other rows.
  it.each<[string, Page, string[]]>([
    ['all is there', {}, ALL],
    ['there is no search', { disabled: ['search'] }, without('Anatomy Tree', 'Search')],
    ['the chapter has no layers', { layers: [] }, without('Layers')],
    ['there is no quiz', { quiz: { questions: [] } }, without('Take Quiz')],
    ['the quiz is locked', { quiz: { quizModeLocked: true } }, without('Take Quiz')],
    ['the quiz is off', { quiz: { quizSettings: { enabled: false } } }, without('Take Quiz')],
    ['questions have no place', { disabled: ['column', 'drawer'] }, without('Take Quiz')],
    ['only content is wanted', { viewMode: ContentViewMode.Content }, without('Take Quiz')],
    ['the page is small', { size: BreakpointSize.Small }, ALL.toSpliced(5, 0, 'Open Media Bar')],
    ['nothing can be set', { disabled: ['fullscreen', 'toggleLabels'] }, without('Settings')],
    ['there are no labels to switch', { disabled: ['fullscreen', 'labels'] }, without('Settings')],
    ['there is no help', { disabled: ['help', 'whiteboard'] }, without('Draw', 'Help')],
  ])('when %s, offers what fits', async (_, page, entries) => {
    await open(page);
    expect(items().map(getText)).toEqual(entries);
  });

  it('offers a tab where the page cannot fill the screen, but not in a native app', async () => {
    // With the labels switch off, the fullscreen entry is all that Settings can hold. In a native
    // app that goes as well, and Settings with it.
    const page: Page = { canFullscreen: false, disabled: ['toggleLabels'] };
    const { click } = await open(page);
    await click(find('Settings'));
    expect(getText(items().at(-1)!)).toBe('Open in New Tab');

    const { native } = environment;
    // Registered before the value changes, so the shared environment is put back even if an
    // expectation below fails.
    onTestFinished(() => void (environment.native = native));
    environment.native = true;
    // A testing module can't be configured again once it has created something. The reset also
    // destroys the first menu, whose items would otherwise be counted too.
    TestBed.resetTestingModule();
    await open(page);
    expect(items().map(getText)).toEqual(without('Settings'));
  });

  it('opens a submenu beside itself, however soon', async () => {
    const { click } = await open();
    // Holds the main menu at the first frame of its opening while the submenu is placed, then lets
    // it finish. The list is taken before the click, so only motions already running are held. A
    // submenu placed by the unfinished size would miss the final right edge.
    const motions = document.getAnimations();
    for (const motion of motions) {
      motion.pause();
      motion.currentTime = 0;
    }
    await click(find('Settings'));
    for (const motion of motions) motion.finish();
    const submenu = [...document.querySelectorAll('.mat-mdc-menu-panel')].at(-1)!;
    const { right } = find('Settings').getBoundingClientRect();
    // Zero digits allow a difference of less than half a pixel.
    expect(submenu.getBoundingClientRect().left).toBeCloseTo(right, 0);
  });

  it('takes presses while it fades in', async () => {
    await open();
    const panel = document.querySelector('.mat-mdc-menu-panel')!;
    // Pausing keeps the panel in mid-animation for as long as the check needs.
    for (const motion of panel.getAnimations()) motion.pause();
    await vi.waitFor(() => expect(panel.classList).toContain('mat-menu-panel-animating'));
    const { x, y } = find('Settings').getBoundingClientRect();
    // Asks the browser what a press at that point would hit. If the panel ignored the pointer, the
    // element beneath would answer. closest() is needed because the hit may be a child of the
    // button.
    expect(document.elementFromPoint(x + 20, y + 20)?.closest('button')).toBe(find('Settings'));
  });

  it('keeps a submenu open on the straight way there, until the mouse rests on another entry', async () => {
    const { fixture } = await open();
    const moveTo = async (text: string) => {
      // Finishes running motions first, so that the rectangle is measured where the entry comes to
      // rest.
      for (const motion of document.getAnimations()) motion.finish();
      const { x, y, width, height } = find(text).getBoundingClientRect();
      await mouse('mouseMoved', [x + width / 2, y + height / 2], 'none');
      // The pointer is moved by the browser, not by a dispatched event, so the test waits until
      // the entry really counts as hovered.
      await vi.waitFor(() => expect(find(text).matches(':hover')).toBe(true), 3000);
      await fixture.whenStable();
    };
    const isOpen = (text: string) => find(text).ariaExpanded === 'true';
    // Settings lies on the way from Help to Launch Tutorial, an entry of Help's submenu. Passing
    // over it must not switch submenus; stopping there must.
    await moveTo('Help');
    await vi.waitFor(() => expect(isOpen('Help')).toBe(true));
    await moveTo('Settings');
    await moveTo('Launch Tutorial');
    // That nothing happens can't be awaited, so a fixed pause gives a delayed switch time to show
    // itself.
    await new Promise((resolve) => setTimeout(resolve, 400));
    expect(isOpen('Help')).toBe(true);
    await moveTo('Settings');
    await vi.waitFor(() => expect(isOpen('Settings')).toBe(true), 3000);
    expect(isOpen('Help')).toBe(false);
    // Parks the pointer in the bottom left corner, so that it doesn't hover over an entry in a
    // later test.
    await mouse('mouseMoved', [1, innerHeight - 1], 'none');
  });

  it.each([
    [1, 'true'],
    [2, 'false'],
  ])('after %i quick presses of Escape in a submenu, is open: %s', async (presses, stays) => {
    const { click, fixture } = await open();
    await click(find('Settings'));
    const press = { key: 'Escape', keyCode: 27, bubbles: true };
    // There is no await between presses, so the second comes before the menu has settled. The
    // focused element is read anew each time, as the first press may move the focus. One press
    // closes only the submenu, two close the main menu as well.
    for (let n = 0; n < presses; n++) {
      document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', press));
    }
    await fixture.whenStable();
    expect(fixture.nativeElement.querySelector('button').ariaExpanded).toBe(stays);
  });

  it('hears no key that comes as it leaves the page', async () => {
    const { click, fixture } = await open();
    await click(find('Settings'));
    // Destroys the component within the next render, which the key below sets off. Nothing is
    // awaited before the checks, so the removal happens while that key is still being handled.
    afterNextRender(() => fixture.destroy(), { injector: TestBed.inject(Injector) });
    // An error thrown in an event listener doesn't reach the caller of dispatchEvent; the browser
    // reports it on the window. Hence this listener.
    const onError = vi.fn((event: Event) => event.preventDefault());
    window.addEventListener('error', onError);
    onTestFinished(() => window.removeEventListener('error', onError));
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'z' }));
    expect(items()).toEqual([]);
    expect(onError).not.toHaveBeenCalled();
  });

  it('waits for the model, and for the end of a quiz', async () => {
    const getDisabled = () =>
      items()
        .filter((item) => item.disabled)
        .map(getText);
    const { click } = await open({ isReady: false });
    // Launch Tutorial is drawn only once Help is open, so it can be listed as disabled only after
    // this click.
    await click(find('Help'));
    expect(getDisabled()).toEqual(['Draw', 'Take Quiz', 'Launch Tutorial']);

    TestBed.resetTestingModule();
    await open({ quiz: { quizModeActive: true } });
    expect(getDisabled()).toEqual(['Take Quiz']);

    TestBed.resetTestingModule();
    await open({ hasBoard: false });
    // The waiting note is part of the entry's text, so find('Draw') would not match here.
    expect(getDisabled()).toEqual([expect.stringMatching(/^Draw\s+Waiting for the network...$/)]);
  });

  // A slash leads through a submenu: 'Settings/Hide Labels' clicks Settings, then Hide Labels.
  // Labels are on at the start, so that entry passes false.
  it.each([
    ['Anatomy Tree', viewService.toggleSearch, [SearchDisplayMode.Tree, true]],
    ['Search', viewService.toggleSearch, [SearchDisplayMode.List, true]],
    ['Layers', viewService.toggleToolbar, ['visibilityLayers']],
    ['Draw', viewService.toggleWhiteboard, [true]],
    ['Take Quiz', quizService.takeQuiz, []],
    ['Settings/Hide Labels', viewService.showLabels, [false]],
    ['Help/Launch Tutorial', viewService.toggleTutorial, [true]],
    ['Help/3D Navigation Basics', viewService.toggleHelp, [HelpTab.Basics]],
    ['Help/Keyboard Shortcuts', viewService.toggleHelp, [HelpTab.Shortcuts]],
  ])('passes on %s', async (path, command, values) => {
    const { click } = await open();
    for (const entry of path.split('/')) await click(find(entry));
    expect(command).toHaveBeenCalledExactlyOnceWith(...values);
  });

  it('knows when the page has become fullscreen by itself', async () => {
    const { click, fixture } = await open();
    await click(find('Settings'));
    expect(find('Enter Fullscreen')).toBeDefined();
    // The spy comes before the event, because the component asks for the state anew when the event
    // arrives.
    vi.spyOn(FullscreenUtils, 'isFullscreen').mockReturnValue(true);
    document.body.dispatchEvent(new Event('fullscreenchange'));
    await fixture.whenStable();
    expect(find('Exit Fullscreen')).toBeDefined();
  });

  it('leads out of a fullscreen that is older than itself', async () => {
    // Set before open(), since no event will follow: the component has to read the state as it is
    // created.
    vi.spyOn(FullscreenUtils, 'isFullscreen').mockReturnValue(true);
    const { click } = await open();
    await click(find('Settings'));
    expect(find('Exit Fullscreen')).toBeDefined();
  });
});
