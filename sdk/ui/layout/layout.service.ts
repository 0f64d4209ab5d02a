/*
 * Decides from the store and the measured page which elements of the viewer show, and whether its
 * text goes in a column or a drawer. `isVisible` takes an element's own rule if there is one, and
 * otherwise goes by its `enable` and `status` settings. Of the rules, only the logo's doesn't ask
 * `isUIHidden`, which clears the page while something covers it or nothing has loaded. Store
 * values are read through functions made by `read`; the page size is the one value kept here.
 */
import { DestroyRef, inject, Injectable, signal } from '@angular/core';
import { Store, TypedSelector } from '@ngxs/store';
import { BreakpointSize } from '../../shell/elements/breakpoint.model';
import { getBreakpoint } from '../../shell/elements/breakpoint.selectors';
import {
  LayoutMode,
  LoaderTemplate,
  MediaTemplate,
  UIConfig,
  UIElement,
  UIElementConfig,
  UIStatus,
  ViewLayout,
  ViewWindow,
} from '../../shell/elements/ui-elements';
import { Application } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';
import * as ViewSelectors from '../../shell/view/view.selectors';
import * as ChapterSelectors from '../../story/chapters/story-chapters.selectors';
import { hasVisibilityLayers } from '../../story/chapters/visibility-layers';
import { getChapterLabels } from '../../story/labels/labels.selectors';
import { getStoryLoadProgress } from '../../story/progress/engine-progress.selectors';
import { getQuizModeActive } from '../../story/quiz/quiz.selectors';

/**
 * Only 'full' earns a column. A title is enough for a drawer or for the title on its own, and
 * 'none' opens neither.
 */
export type VisibleContent = 'full' | 'titleOnly' | 'none';

/** On a page as low as this, in pixels, a drawer would cover everything. */
const LOWEST_FOR_DRAWER = 384;
/**
 * In pixels; raises the height limit of low pages wherever the application isn't the `Viewer`.
 */
const HEADER_HEIGHT = 56;
/**
 * In pixels, and asked only of low pages: from the `Large` breakpoint on, a wide page gets its
 * column without it.
 */
const NARROWEST_FOR_COLUMN = 708;

/**
 * Tells which elements show. Every answer is that of the moment, and a template or `computed` that asks is asked again
 * when it may have changed.
 */
@Injectable({ providedIn: 'root' })
export class LayoutService {
  /**
   * Must stay the first field: initialisers run in order, and the readers below use the store as
   * they are made.
   */
  private readonly store = inject(Store);

  private readonly ui = this.read(ViewSelectors.getUI);
  private readonly openWindow = this.read(ViewSelectors.getOpenWindow);
  private readonly isWhiteboardOpen = this.read(
    ViewSelectors.shouldWindowOpen(ViewWindow.Whiteboard),
  );
  private readonly layoutMode = this.read(ViewSelectors.getLayout);
  private readonly breakpoint = this.read(getBreakpoint);
  private readonly chapter = this.read(ChapterSelectors.getSelectedChapter);
  private readonly chapterIndex = this.read(ChapterSelectors.getSelectedChapterIndex);
  private readonly chapterCount = this.read(ChapterSelectors.getChapterCount);
  private readonly chapterAudio = this.read(ChapterSelectors.getSelectedChapterAudio);
  private readonly chapterLayers = this.read(ChapterSelectors.getSelectedChapterCurrentLayers);
  private readonly chapterLabels = this.read(getChapterLabels);
  private readonly isChapterAnimated = this.read(ChapterSelectors.getIsChapterAnimated);
  private readonly isQuizActive = this.read(getQuizModeActive);
  private readonly loadProgress = this.read(getStoryLoadProgress);
  private readonly pageSize = signal(measurePage());

  /**
   * The functions run only when asked, so each answer uses current values. An element without an
   * entry falls back to `isUIVisible`.
   */
  private readonly rules: Partial<Record<UIElement, () => boolean>> = {
    [UIElement.Audio]: () => this.isAudioVisible(),
    [UIElement.Camera]: () => this.isCameraVisible(),
    [UIElement.Column]: () => this.isColumnVisible(),
    [UIElement.ColumnToggle]: () => this.isColumnToggleVisible(),
    [UIElement.Drawer]: () => this.isDrawerVisible(),
    [UIElement.Logo]: () => this.isLogoVisible(),
    [UIElement.Media]: () => this.isMediaVisible(),
    [UIElement.Mediabar]: () => this.isMediabarVisible(),
    [UIElement.Menu]: () => this.isMenuVisible(),
    [UIElement.Pagination]: () => this.isPaginationVisible(),
    [UIElement.ScrubberButton]: () => this.isScrubberVisible(UIElement.ScrubberButton),
    [UIElement.ScrubberItem]: () => this.isScrubberVisible(UIElement.ScrubberItem),
    [UIElement.TitleOnly]: () => this.isTitleOnlyVisible(),
    [UIElement.Toolbar]: () => this.isToolbarVisible(),
    [UIElement.Undo]: () => this.isUndoVisible(),
    [UIElement.VisibilityLayers]: () => this.isVisibilityLayersVisible(),
  };

  constructor() {
    const measure = () => this.pageSize.set(measurePage());
    const observer = new ResizeObserver(measure);
    // Also catches changes of the body's size that no window resize announces.
    observer.observe(document.body);
    // The observer comes only after the first picture in a new size.
    window.addEventListener('resize', measure);
    // Both the observer and the listener hold on to this service, so they have to end with its
    // injector.
    inject(DestroyRef).onDestroy(() => {
      observer.disconnect();
      window.removeEventListener('resize', measure);
    });
  }

  /** The signal tells readers of changes. Its own value comes late within a dispatch, the snapshot's never. */
  private read<T>(selector: TypedSelector<T>): () => T {
    const changes = this.store.selectSignal(selector);
    return () => {
      // Called only to make the reader depend on the signal. Without it a `computed` would keep
      // its first answer, as a snapshot tells nobody of changes.
      changes();
      return this.store.selectSnapshot(selector);
    };
  }

  private get layout() {
    return this.getViewLayout(this.layoutMode());
  }

  /**
   * False while the breakpoint is unknown. The check for null is needed because `null >= 0` is
   * true in JavaScript.
   */
  private isAtLeast(size: BreakpointSize): boolean {
    const breakpoint = this.breakpoint();
    return breakpoint !== null && breakpoint >= size;
  }

  isLoaderShown(template: LoaderTemplate): boolean {
    return this.openWindow() === ViewWindow.Loader && this.ui().loader.template === template;
  }
  /** Nothing has loaded yet that the ring could lie over. */
  isRingAlone(): boolean {
    // An index of 0 or below passes, so the ring over a later chapter leaves the elements on the
    // page.
    return this.isLoaderShown(LoaderTemplate.Circle) && this.chapterIndex() <= 0;
  }
  /**
   * `openWindow` yields a single window, so the whiteboard, which can be open along with the
   * loader, is asked for separately. Windows not named here, such as `Help`, leave the elements
   * showing.
   */
  isUIHidden(): boolean {
    const openWindow = this.openWindow();
    if (this.isRingAlone() || this.loadProgress() === 0) return true;
    // People go on drawing while a chapter loads.
    if (this.isWhiteboardOpen()) return true;
    const covers = [ViewWindow.OnDemand, ViewWindow.Interact, ViewWindow.Tutorial];
    return openWindow !== null && covers.includes(openWindow);
  }

  isVisible(element: UIElement): boolean {
    // `??` goes on only where no rule exists; a rule's false is final.
    return this.rules[element]?.() ?? this.isUIVisible(element);
  }

  /**
   * Any status but `Hide` passes, `Collapse` included. For an element with a rule of its own,
   * calling this directly skips that rule; `isVisible` applies it.
   */
  isUIVisible(element: UIElement): boolean {
    const config = this.getConfig(element);
    if (!config) {
      console.warn(`Attempting to check visibility of a non-existent element: ${element}`);
      return false;
    }
    return !this.isUIHidden() && config.enable && config.status !== UIStatus.Hide;
  }

  /**
   * Looks at the switch alone, whatever covers the page, and takes a missing setting for off
   * without a warning.
   */
  isUIEnabled(element: UIElement): boolean {
    return this.getConfig(element)?.enable ?? false;
  }

  /** Whether people can open it, though it may not be open now. */
  offers(element: UIElement): boolean {
    return !this.isUIHidden() && this.isUIEnabled(element);
  }
  offersTools(): boolean {
    return this.offers(UIElement.Toolbar) && this.offers(UIElement.Tools);
  }
  /** Where people can't, nothing on the page leads back either. */
  offersHiding(): boolean {
    return this.offersTools() || this.offers(UIElement.ContextActions);
  }

  /**
   * The title's enum value isn't its key in the settings, while other elements are looked up by
   * their value. The cast lets through values that are no key, hence the possible `undefined`.
   */
  private getConfig(element: UIElement): UIElementConfig | undefined {
    const key = element === UIElement.TitleOnly ? 'titleOnly' : element;
    return this.ui()[key as keyof UIConfig];
  }

  /** The rules that need only the element's switch. */
  isCameraVisible(): boolean {
    // Unlike in `isUIVisible`, `status` plays no part in these three: set to `Hide`, it doesn't
    // take the element away.
    return !this.isUIHidden() && this.ui().camera.enable;
  }
  isToolbarVisible(): boolean {
    return !this.isUIHidden() && this.ui().toolbar.enable;
  }
  isUndoVisible(): boolean {
    return !this.isUIHidden() && this.ui().undo.enable;
  }
  isToolsVisible(): boolean {
    return this.isUIVisible(UIElement.Tools);
  }
  isSearchColumnVisible(): boolean {
    return this.isUIVisible(UIElement.Search);
  }

  isAudioVisible(): boolean {
    const hasAudio = !!this.chapterAudio();
    return !this.isUIHidden() && this.ui().audio.enable && hasAudio;
  }

  isMediaVisible(): boolean {
    const isAnimated = this.isChapterAnimated();
    return !this.isUIHidden() && isAnimated && this.ui().media.enable;
  }

  /**
   * Either reason is enough: a chapter with a voice but no animation has the bar without `Media`.
   */
  isMediabarVisible(): boolean {
    return this.isMediaVisible() || this.isAudioVisible();
  }

  isScrubberVisible(element: UIElement): boolean {
    const hasScrubber = this.isMediaVisible() && this.ui().media.template === MediaTemplate.Full;
    const isLarge = this.isAtLeast(BreakpointSize.Medium);
    // Lets just one of the two forms show. At `Medium` the button gets true === true and the item
    // true === false; below that, or with the size unknown, it is the other way round.
    return hasScrubber && isLarge === (element === UIElement.ScrubberButton);
  }

  isColumnVisible(): boolean {
    return this.ui().column.status !== UIStatus.Collapse && this.hasColumn();
  }
  /**
   * Passes over the `Collapse` status, so the toggle remains when the column is closed and can
   * open it again.
   */
  isColumnToggleVisible(): boolean {
    return !this.isQuizActive() && this.hasColumn();
  }
  private hasColumn(): boolean {
    return (
      !this.isUIHidden() &&
      this.layout === ViewLayout.Column &&
      this.ui().column.enable &&
      this.getVisibleContent() === 'full'
    );
  }

  isDrawerVisible(): boolean {
    if (this.isUIHidden() || this.layout !== ViewLayout.Drawer) return false;
    const { drawer, nodeInfo, labelInfo } = this.ui();
    // Details of a structure or a label open the drawer even when its own switch is off or the
    // chapter has nothing to tell.
    return (
      (drawer.enable && this.getVisibleContent() !== 'none') ||
      nodeInfo.status === UIStatus.Show ||
      labelInfo.status === UIStatus.Show
    );
  }

  /** The logo stays when everything else is hidden. */
  isLogoVisible(): boolean {
    return this.openWindow() !== ViewWindow.OnDemand && this.ui().logo.enable;
  }

  isMenuVisible(): boolean {
    const { menu, fullscreen, help, search, tools, whiteboard, tutorial } = this.ui();
    const items = [fullscreen, help, search, tools, whiteboard, tutorial];
    // A menu without entries doesn't show. Layers count as an entry only if the chapter has some,
    // the others by their switch.
    const hasItems = items.some(({ enable }) => enable) || this.isVisibilityLayersVisible();
    return !this.isUIHidden() && menu.enable && hasItems;
  }

  isPaginationVisible(): boolean {
    const chapterCount = this.chapterCount();
    return !this.isUIHidden() && chapterCount > 1 && this.ui().pagination.enable;
  }

  /** A drawer has the title already. */
  isTitleOnlyVisible(): boolean {
    // Goes by the drawer's switch and not by whether it is open. With the switch off, an upright
    // page shows the title by itself.
    const hasDrawer = this.layout === ViewLayout.Drawer && this.ui().drawer.enable;
    return (
      !this.isUIHidden() &&
      !hasDrawer &&
      this.isAtLeast(BreakpointSize.Large) &&
      this.ui().titleOnly.enable &&
      this.getVisibleContent() === 'titleOnly'
    );
  }

  isVisibilityLayersVisible(): boolean {
    const hasLayers = hasVisibilityLayers(this.chapterLayers());
    return !this.isUIHidden() && this.ui().visibilityLayers.enable && hasLayers;
  }

  isNodeInfoColumnVisible(): boolean {
    // With the drawer switched off there is no other place for the details, so the column takes
    // them at any size.
    const hasRoom = this.isAtLeast(BreakpointSize.Large) || !this.ui().drawer.enable;
    return this.isUIVisible(UIElement.NodeInfo) && hasRoom;
  }

  isNodeInfoVisible(layout: ViewLayout): boolean {
    // Chosen by breakpoint alone, not by `getViewLayout`, so for a given size exactly one of the
    // two layouts passes.
    const place = this.isAtLeast(BreakpointSize.Large) ? ViewLayout.Column : ViewLayout.Drawer;
    return this.isUIVisible(UIElement.NodeInfo) && layout === place;
  }

  /** What the selected chapter has to tell beside the model. */
  getVisibleContent(): VisibleContent {
    const [chapter, ui] = [this.chapter(), this.ui()];
    const labels = this.chapterLabels();
    // Labels and legend count only while switched on, and a description of blanks counts as none.
    // A running quiz is enough by itself.
    const isFull =
      (ui.labelList.enable && labels.length > 0) ||
      !!chapter?.info?.description?.trim() ||
      (ui.legend.enable && !!chapter?.legend?.length) ||
      this.isQuizActive() ||
      !!chapter?.contentBlocks?.length;
    if (isFull) return 'full';
    return chapter?.info?.displayName?.trim() ? 'titleOnly' : 'none';
  }

  /** Wide pages have a column, high ones a drawer, unless one of them was asked for. */
  getViewLayout(mode: LayoutMode): ViewLayout {
    if (mode === LayoutMode.ColumnOnly) return ViewLayout.Column;
    if (mode === LayoutMode.DrawerOnly) return ViewLayout.Drawer;
    const { width, height } = this.pageSize();
    // Comes before the breakpoint, so even the largest upright page gets a drawer. A square one
    // counts as wide.
    if (width < height) return ViewLayout.Drawer;
    const header = environment.application === Application.Viewer ? 0 : HEADER_HEIGHT;
    // At `Medium`, a page of 800 by 430 gets a column where the header counts, as 430 is at most
    // 384 + 56 = 440. In the `Viewer` the limit is 384 and it gets a drawer.
    const isLow = height <= LOWEST_FOR_DRAWER + header && width >= NARROWEST_FOR_COLUMN;
    return this.isAtLeast(BreakpointSize.Large) || isLow ? ViewLayout.Column : ViewLayout.Drawer;
  }
}

/**
 * Gives a new object at each call, so setting the signal alerts its readers even if the size is
 * the same.
 */
function measurePage(): { width: number; height: number } {
  return document.body.getBoundingClientRect();
}
