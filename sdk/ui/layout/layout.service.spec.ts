/*
 * Checks what `LayoutService` shows, using a store filled by hand, so that a case states only how
 * it differs from a wide page with one chapter. `open` builds the slices, fakes the size of the
 * body and only then creates the service, which measures the page at once. One table names
 * elements that must show and others that must not. The remaining tests cover the choice of column
 * or drawer, answers asked for in the middle of a store change, and an element without a setting.
 */
import { computed } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { BreakpointSize } from '../../shell/elements/breakpoint.model';
import {
  DefaultUIConfig,
  LayoutMode,
  MediaTemplate,
  UIConfig,
  UIElement,
  UIStatus,
  ViewLayout,
  ViewWindow,
} from '../../shell/elements/ui-elements';
import { provideTestStore } from '../../shell/testing/test-store';
import { ViewStateDefaults, ViewStateModel } from '../../shell/view/view.model';
import { getOpenWindow } from '../../shell/view/view.selectors';
import { StoryChapter } from '../../story/chapters/story-chapter';
import { LayoutService } from './layout.service';

const { XSmall, Small, Medium, Large, XLarge } = BreakpointSize;

interface Page {
  /**
   * `null` stands for a size not yet known. Leaving it out gives `Large`, as a destructuring
   * default replaces only `undefined`.
   */
  size?: BreakpointSize | null;
  width?: number;
  height?: number;
  progress?: number;
  view?: Partial<ViewStateModel>;
  /**
   * Changes per element, laid over that element's default settings, so `{ legend: { enable: false
   * } }` keeps the legend's other fields.
   */
  ui?: Partial<Record<keyof UIConfig, object>>;
  chapter?: Partial<StoryChapter>;
  isAnimated?: boolean;
}

const described = { info: { displayName: 'The heart', description: 'It beats.' } };
/**
 * The blank description is trimmed to nothing, so this chapter counts as having a title only.
 */
const titled = { info: { displayName: 'The heart', description: ' ' } };
/**
 * Serves as the chapter's voice, but must give no audio once `lang` is 'de'.
 */
const narration = { data: { clipId: 'a', streamType: 'audio' as const } };

describe('LayoutService', () => {
  function open(page: Page): LayoutService {
    const { size = Large, width = 1200, height = 800, progress = 1, view, ui, chapter } = page;
    const settings = Object.entries(ui ?? {}).map(([element, changes]) => [
      element,
      { ...DefaultUIConfig[element as keyof UIConfig], ...changes },
    ]);
    // The order of the spreads matters: a page's `view` may replace the empty `openWindows`, while
    // the merged `ui` comes last and wins over both.
    const slices = {
      breakpoint: { breakpoint: size },
      engineProgress: { storyLoadProgress: progress },
      storyChapters: {
        chapters: [{ id: 'c1', ...chapter }],
        selectedChapter: 'c1',
        isChapterAnimated: page.isAnimated ?? false,
      },
      view: {
        ...ViewStateDefaults,
        openWindows: [],
        ...view,
        ui: { ...DefaultUIConfig, ...Object.fromEntries(settings) },
      },
    };
    TestBed.configureTestingModule({ providers: [provideTestStore([], slices)] });
    // Has to be in place before the service is injected, because its `pageSize` signal takes the
    // first measurement during construction.
    vi.spyOn(document.body, 'getBoundingClientRect').mockReturnValue(
      new DOMRect(0, 0, width, height),
    );
    return TestBed.inject(LayoutService);
  }

  // Each row holds a name, the page, the elements that must show and those that must not; elements
  // in neither list aren't checked. For the phone on its side, 800 by 380 is below the `Large`
  // breakpoint, but 380 is at most 384 and 800 at least 708, so it gets a column.
  it.each<[string, Page, UIElement[], UIElement[]]>([
    ['a wide page', { chapter: described }, [UIElement.Column], [UIElement.Drawer]],
    [
      'a wide page on a small screen',
      { size: Medium, chapter: described },
      [UIElement.Drawer],
      [UIElement.Column],
    ],
    [
      'a phone on its side',
      { size: Medium, width: 800, height: 380, chapter: described },
      [UIElement.Column],
      [UIElement.Drawer],
    ],
    [
      'an upright page',
      { width: 800, height: 1000, chapter: described },
      [UIElement.Drawer],
      [UIElement.Column, UIElement.ColumnToggle],
    ],
    [
      'a column that is closed',
      { chapter: described, ui: { column: { status: UIStatus.Collapse } } },
      [UIElement.ColumnToggle],
      [UIElement.Column],
    ],
    [
      'a chapter with only a title',
      {
        chapter: { ...titled, legend: [{ label: 'Vein', colors: [0, 0, 1] }] },
        ui: { legend: { enable: false } },
      },
      [UIElement.TitleOnly],
      [UIElement.Column, UIElement.Drawer],
    ],
    [
      'only a title on an upright page',
      { width: 1000, height: 1300, chapter: titled },
      [UIElement.Drawer],
      [UIElement.TitleOnly],
    ],
    [
      'only a title where there is no drawer',
      { width: 1000, height: 1300, chapter: titled, ui: { drawer: { enable: false } } },
      [UIElement.TitleOnly],
      [UIElement.Drawer],
    ],
    [
      'a chapter that says nothing',
      { size: Small, width: 300, height: 500 },
      [UIElement.Camera],
      [UIElement.TitleOnly, UIElement.Drawer],
    ],
    [
      'a structure that is described',
      { size: Small, width: 300, height: 500, ui: { nodeInfo: { status: UIStatus.Show } } },
      [UIElement.Drawer],
      [UIElement.NodeInfo],
    ],
    [
      'an animated chapter',
      { size: Medium, isAnimated: true, ui: { media: { template: MediaTemplate.Full } } },
      [UIElement.Media, UIElement.Mediabar, UIElement.ScrubberButton],
      [UIElement.ScrubberItem, UIElement.Audio],
    ],
    [
      'an animated chapter before the size is known',
      { size: null, isAnimated: true, ui: { media: { template: MediaTemplate.Full } } },
      [UIElement.ScrubberItem],
      [UIElement.ScrubberButton],
    ],
    [
      'a chapter with a voice',
      { chapter: { media: { a: narration } } },
      [UIElement.Audio, UIElement.Mediabar],
      [UIElement.Media],
    ],
    [
      'a voice in another language',
      { chapter: { media: { a: narration } }, view: { lang: 'de' } },
      [],
      [UIElement.Audio, UIElement.Mediabar],
    ],
    [
      'a chapter in layers',
      {
        chapter: {
          visibilityLayers: { src: {}, current: { layers: [{ name: 'Skin', objectIds: [] }] } },
        },
      },
      [UIElement.VisibilityLayers],
      [UIElement.Pagination],
    ],
    [
      'a story that has not begun to load',
      { progress: 0, chapter: described, isAnimated: true },
      [UIElement.Logo],
      [UIElement.Column, UIElement.Camera, UIElement.Menu, UIElement.Media, UIElement.Toolbar],
    ],
    [
      'a page that waits for its user',
      { view: { openWindows: [ViewWindow.Help, ViewWindow.OnDemand] } },
      [],
      [UIElement.Logo, UIElement.Camera],
    ],
    [
      'a chapter that loads under the whiteboard',
      { view: { openWindows: [ViewWindow.Loader, ViewWindow.Whiteboard] } },
      [UIElement.Logo],
      [UIElement.Camera, UIElement.Column],
    ],
    ['an open help window', { view: { openWindows: [ViewWindow.Help] } }, [UIElement.Camera], []],
  ])('arranges %s', (_name, page, shown, hidden) => {
    const layout = open(page);
    // Filtering keeps the order with the expected elements first, so the comparison fails both for
    // one that is missing and for one that shows but shouldn't.
    const visible = [...shown, ...hidden].filter((element) => layout.isVisible(element));
    expect(visible).toEqual(shown);
  });

  // The rows sit at the limits: 707 is a pixel too narrow for a column on a low page, and 1501 a
  // pixel too high for a page 1500 wide. The heights hold with or without the 56 pixels for a
  // header: 384 is within both limits, 384 and 440, and 450 is beyond both.
  it.each([
    [LayoutMode.Default, XSmall, 300, 500, ViewLayout.Drawer],
    [LayoutMode.Default, Medium, 800, 450, ViewLayout.Drawer],
    [LayoutMode.Default, Medium, 707, 380, ViewLayout.Drawer],
    [LayoutMode.Default, Medium, 708, 384, ViewLayout.Column],
    [LayoutMode.Default, XLarge, 1500, 1500, ViewLayout.Column],
    [LayoutMode.Default, XLarge, 1500, 1501, ViewLayout.Drawer],
    [LayoutMode.ColumnOnly, XSmall, 300, 500, ViewLayout.Column],
    [LayoutMode.DrawerOnly, XLarge, 1500, 900, ViewLayout.Drawer],
  ])('in mode %j at size %j lays %j by %j out as a %s', (mode, size, width, height, expected) => {
    expect(open({ size, width, height }).getViewLayout(mode)).toBe(expected);
  });

  it('has its readers ask again when the store has changed', () => {
    const layout = open({});
    const store = TestBed.inject(Store);
    const hasCamera = computed(() => layout.isVisible(UIElement.Camera));
    const answers = [hasCamera()];
    store.select(getOpenWindow).subscribe((window) => {
      // Passes over the value sent on subscribing and the one caused by the nested reset below,
      // which would otherwise go on without end.
      if (window === null) return;
      // The store still tells of the change before this one.
      store.reset({ ...store.snapshot(), view: { ...ViewStateDefaults, openWindows: [] } });
      answers.push(layout.isVisible(UIElement.Camera));
    });
    const openWindows = [ViewWindow.OnDemand];
    // `OnDemand` hides the camera, so an answer taken from the outer change would be false. The
    // nested reset has closed that window by the time of asking, hence the second true.
    store.reset({ ...store.snapshot(), view: { ...ViewStateDefaults, openWindows } });
    expect(answers).toEqual([true, true]);

    // A progress of 0 hides the camera again. The `computed` has kept its earlier answer and finds
    // the new one only if the service's signals told it of the change.
    store.reset({ ...store.snapshot(), engineProgress: { storyLoadProgress: 0 } });
    expect(hasCamera()).toBe(false);
  });

  it('warns of an element that has no setting', () => {
    // Replaces the real output, so the expected warning doesn't clutter the test run.
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    // `Layout` has neither a rule of its own nor an entry in the settings, so the question ends in
    // the fallback of `isUIVisible`.
    expect(open({}).isVisible(UIElement.Layout)).toBe(false);
    expect(warn).toHaveBeenCalledWith(
      'Attempting to check visibility of a non-existent element: layout',
    );
  });
});
