/*
 * Puts together the viewer's screen. Signals derived from the store and the layout tell the
 * template what to show, how much room there is and what covers what. The constructor prepares the
 * scene; once the view exists, the story is asked for and the watchers start, in a fixed order and
 * within the component's injection context. The drawer reports its offset back, and the heights
 * that depend on it follow. When the screen goes, it resets the state that it leaves in the store.
 */
import {
  afterRenderEffect,
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  linkedSignal,
  OnDestroy,
  runInInjectionContext,
  signal,
  viewChild,
} from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { Store } from '@ngxs/store';
import { filter, take } from 'rxjs';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { getEnginePosition } from '../../engine-bridge/engine/engine.selectors';
import { QuizService } from '../../quiz/quiz.service';
import { PendoService } from '../../shell/analytics/pendo.service';
import { GradientBackground } from '../../shell/colors/gradient-background';
import { BreakpointSize } from '../../shell/elements/breakpoint.model';
import { getBreakpoint } from '../../shell/elements/breakpoint.selectors';
import { FullscreenUtils } from '../../shell/elements/fullscreen-utils';
import {
  InteractType,
  LoaderTemplate,
  UIElement,
  ViewWindow,
} from '../../shell/elements/ui-elements';
import { environment } from '../../shell/environment/environment';
import { keepFocus } from '../../shell/input/keep-focus';
import { leaveFocusToPage } from '../../shell/input/leave-focus';
import { pressOnce } from '../../shell/input/press-once';
import { clickForEachFinger } from '../../shell/input/shared-screen';
import { createListener } from '../../shell/store/create-listener';
import * as ViewActions from '../../shell/view/view.actions';
import * as ViewSelectors from '../../shell/view/view.selectors';
import { getEmbedded } from '../../shell/widget/widget.selectors';
import {
  getSelectedChapter,
  getSelectedChapterBackground,
  getStoryChapters,
} from '../../story/chapters/story-chapters.selectors';
import * as LabelActions from '../../story/labels/labels.actions';
import { getIncomingStoryInfo, getStoryId } from '../../story/load/story.selectors';
import * as ProgressActions from '../../story/progress/engine-progress.actions';
import { getChunkLoadProgress } from '../../story/progress/engine-progress.selectors';
import { EngineCameraBarComponent } from '../../tools/camera-bar/engine-camera-bar.component';
import { ViewMenuComponent } from '../../tools/menu/view-menu.component';
import { ViewToolbarComponent } from '../../tools/toolbar/view-toolbar.component';
import { ViewUndoComponent } from '../../tools/undo/view-undo.component';
import { ViewWhiteboardComponent } from '../../tools/whiteboard/view-whiteboard.component';
import { ViewTourComponent } from '../../tour/view-tour.component';
import { ErrorPageComponent } from '../../ui/error-page/error-page.component';
import { LayoutService } from '../../ui/layout/layout.service';
import { TextRoom } from '../../ui/layout/text-scale';
import { PartsService } from '../../ui/parts/parts.service';
import { ViewService } from '../../ui/view-service/view.service';
import { ViewIphone12WarningComponent } from '../../ui/warnings/view-iphone12-warning.component';
import { ButtonLoaderComponent } from '../covers/button-loader.component';
import { HandLoaderComponent } from '../covers/hand-loader.component';
import { PlayLoaderComponent } from '../covers/play-loader.component';
import { StoryPictureComponent } from '../covers/story-picture.component';
import { ViewContentWarningComponent } from '../covers/view-content-warning.component';
import { ViewLoaderComponent } from '../covers/view-loader.component';
import { ViewNetworkNoticeComponent } from '../covers/view-network-notice.component';
import { ViewOnDemandComponent } from '../covers/view-ondemand.component';
import { ViewPrintComponent } from '../covers/view-print.component';
import { ViewProgressComponent } from '../covers/view-progress.component';
import { EngineAudioComponent } from '../frame/engine-audio.component';
import { ViewColumnContainerComponent } from '../frame/view-column-container.component';
import { ViewColumnToggleComponent } from '../frame/view-column-toggle.component';
import { ViewDrawerComponent } from '../frame/view-drawer.component';
import { ViewLogoComponent } from '../frame/view-logo.component';
import { ViewMenuColumnComponent } from '../frame/view-menu-column.component';
import { ViewPaperTextComponent } from '../panels/view-paper-text.component';
import { ViewTitleComponent } from '../panels/view-title.component';
import { trackFirstClick, trackView } from './analytics';
import { startAudioOnce } from './audio-start';
import { watchChapters, watchPageTitle } from './chapter-changes';
import { detectDevice, prepareScene, stayOnPage } from './first-steps';
import { watchGraphics } from './graphics';
import { watchKeyboard } from './keyboard';
import { watchLabelSpace } from './label-space';
import { watchLayout } from './layout-changes';
import { watchLoading } from './loading';
import { watchNetwork } from './network';
import { watchNodes } from './node-changes';
import { watchReadingDirection } from './reading-direction';
import { refusePresses } from './refuse-presses';
import { watchTitleCard, watchUndoBar } from './tag-obstacles';
import { watchTour } from './tour-scene';
import { keepUnsavedWork } from './unsaved-work';
import { watchViewHeight } from './view-height';

/** The toolbar leaves the rest of it to the logo. */
const FULL_LOGO_ROOM = 512; // px
/** In a view that is lower, the buttons of the camera would be too small to hit. */
const CAMERA_BAR_ROOM = 160; // px

/** The viewer's screen: everything around the model, for as long as a story is shown. */
@Component({
  selector: 'app-view-page',
  imports: [
    ButtonLoaderComponent,
    EngineAudioComponent,
    EngineCameraBarComponent,
    ErrorPageComponent,
    HandLoaderComponent,
    PlayLoaderComponent,
    ViewColumnContainerComponent,
    ViewColumnToggleComponent,
    ViewContentWarningComponent,
    ViewDrawerComponent,
    ViewIphone12WarningComponent,
    ViewLoaderComponent,
    ViewLogoComponent,
    ViewMenuComponent,
    ViewMenuColumnComponent,
    StoryPictureComponent,
    ViewNetworkNoticeComponent,
    ViewOnDemandComponent,
    ViewPaperTextComponent,
    ViewPrintComponent,
    ViewProgressComponent,
    ViewTitleComponent,
    ViewToolbarComponent,
    ViewTourComponent,
    ViewUndoComponent,
    ViewWhiteboardComponent,
  ],
  templateUrl: './view-page.component.html',
  styleUrl: './view-page.component.css',
  host: { '(click)': 'trackClick($event)' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewPageComponent implements AfterViewInit, OnDestroy {
  /**
   * Templates reach only members of their component, so the enums and the flag are handed on as
   * fields.
   */
  protected readonly InteractType = InteractType;
  protected readonly LoaderTemplate = LoaderTemplate;
  protected readonly ViewWindow = ViewWindow;
  protected readonly isNative = environment.native;

  /**
   * Kept for what runs after construction, where inject() by itself would throw.
   */
  private readonly injector = inject(Injector);
  private readonly layoutService = inject(LayoutService);
  protected readonly partsService = inject(PartsService);
  private readonly pendoService = inject(PendoService);
  private readonly quizService = inject(QuizService);
  private readonly store = inject(Store);
  private readonly viewService = inject(ViewService);

  /**
   * Reading a required query before the view has been created throws, so this is read only after a
   * render.
   */
  readonly engineContainer = viewChild.required<ElementRef<HTMLElement>>('engineContainer');
  private readonly titleCard = viewChild<ElementRef<HTMLElement>>('titleCard');
  /**
   * Asks for the host element, as the size is measured on it; without "read" the query would give
   * the component itself.
   */
  private readonly undoBar = viewChild(ViewUndoComponent, { read: ElementRef });
  /**
   * Read once from the address, so later changes of the query don't reach this field. It uses the
   * view service, which therefore has to be declared above it.
   */
  protected readonly content = this.viewService.normalizeQueryParams(
    inject(ActivatedRoute).snapshot.queryParams,
  );

  // What shows

  protected readonly audioVisible = this.isVisible(UIElement.Audio);
  protected readonly cameraVisible = this.isVisible(UIElement.Camera);
  protected readonly columnVisible = this.isVisible(UIElement.Column);
  protected readonly drawerVisible = this.isVisible(UIElement.Drawer);
  protected readonly logoVisible = this.isVisible(UIElement.Logo);
  protected readonly menuVisible = this.isVisible(UIElement.Menu);
  protected readonly nodeInfoVisible = this.isVisible(UIElement.NodeInfo);
  protected readonly searchVisible = this.isVisible(UIElement.Search);
  protected readonly titleOnlyVisible = this.isVisible(UIElement.TitleOnly);
  protected readonly toolbarVisible = this.isVisible(UIElement.Toolbar);
  protected readonly undoVisible = this.isVisible(UIElement.Undo);

  protected readonly ui = this.store.selectSignal(ViewSelectors.getUI);
  protected readonly openWindow = this.store.selectSignal(ViewSelectors.getOpenWindow);
  protected readonly inputEnabled = this.store.selectSignal(ViewSelectors.getInputEnabled);
  protected readonly interactType = this.store.selectSignal(ViewSelectors.getInteractType);
  protected readonly usePrintImage = this.store.selectSignal(ViewSelectors.getUsePrintImage);
  protected readonly chapter = this.store.selectSignal(getSelectedChapter);
  private readonly chapters = this.store.selectSignal(getStoryChapters);
  /** Of any chapter: from then on, there is something to see in the others too. */
  private readonly hasModel = computed(() =>
    this.chapters().some(({ readyState }) => readyState.model),
  );
  private readonly isLoading = this.store.selectSignal(
    ViewSelectors.shouldWindowOpen(ViewWindow.Loader),
  );
  /** It stands for the model until that comes, under the ring and under what invites people to begin. */
  protected readonly isPictureShown = computed(
    () =>
      this.layoutService.isRingAlone() ||
      (!!this.content.id && this.openWindow() === ViewWindow.Interact && this.isLoading()),
  );
  /** The first picture stands in its place at once. Later, what comes in or out moves it gently. */
  protected readonly isSettled = signal(false);
  /** For the story that the address names: on a slow line, its stage stays empty for long. */
  protected readonly isWaiting = computed(
    () =>
      !!this.content.id && !this.hasModel() && this.layoutService.isLoaderShown(LoaderTemplate.Bar),
  );

  /** The address names no story, and no other page has this one to show a story in. */
  protected readonly isLost = computed(
    () => !this.content.id && !this.isEmbedded() && !this.incoming().id && !this.storyId(),
  );
  /**
   * These three are read by the signal above them. That works because a computed signal doesn't
   * run before it is first read, when all fields are set.
   */
  protected readonly isEmbedded = this.store.selectSignal(getEmbedded);
  private readonly incoming = this.store.selectSignal(getIncomingStoryInfo);
  private readonly storyId = this.store.selectSignal(getStoryId);

  /**
   * The store counts from 0 to 1 and the template gets percent: 0.25 becomes 25.
   */
  private readonly progress = this.store.selectSignal(getChunkLoadProgress);
  protected readonly chunkLoadProgress = computed(() => 100 * this.progress());
  private readonly background = this.store.selectSignal(getSelectedChapterBackground);
  /**
   * A chapter without a background counts as dark.
   */
  protected readonly isBackgroundLight = computed(() => {
    const background = this.background();
    return !!background && GradientBackground.isLight(background);
  });
  private readonly breakpoint = this.store.selectSignal(getBreakpoint);
  /**
   * While the position is unknown, width and height count as infinite, so neither of the two
   * signals below is refused for lack of room. Once it is known, 511 px is too narrow for the
   * first and 159 px too low for the second, while 512 and 160 are enough. The first also needs a
   * breakpoint above the small one.
   */
  private readonly enginePosition = this.store.selectSignal(getEnginePosition);
  /** Beside the column, a phone that lies on its side has less room than its width tells. */
  protected readonly isWide = computed(
    () =>
      (this.breakpoint() ?? 0) > BreakpointSize.Small &&
      (this.enginePosition()?.width ?? Infinity) >= FULL_LOGO_ROOM,
  );
  /** An open drawer leaves little of a phone that lies on its side, and so does a page that is drawn larger. */
  protected readonly hasCameraRoom = computed(
    () => (this.enginePosition()?.height ?? Infinity) >= CAMERA_BAR_ROOM,
  );
  /** A panel stands where otherwise the column would. */
  protected readonly isPanelIn = computed(
    () => !this.columnVisible() && (this.searchVisible() || this.nodeInfoVisible()),
  );
  /**
   * Tells whether the whiteboard is wanted, which can hold while another window lies over it. The
   * signal below therefore compares the window that is really on top.
   */
  protected readonly isWhiteboardOpen = this.store.selectSignal(
    ViewSelectors.shouldWindowOpen(ViewWindow.Whiteboard),
  );
  /** The drawing waits under what covers the view, and stays in sight while a chapter loads. */
  protected readonly isWhiteboardCovered = computed(() => {
    // Anything but these two counts as a cover. With the loader on top, the drawing stays in
    // sight; with the tour on top, it waits.
    const openWindow = this.openWindow();
    return openWindow !== ViewWindow.Whiteboard && openWindow !== ViewWindow.Loader;
  });
  /** On a phone the drawing tools take up the whole width. */
  protected readonly isLogoCovered = computed(
    () => this.isLost() || (this.isWhiteboardOpen() && !this.isWide()),
  );

  /**
   * Called while the fields are set up, because it injects the store and turns window events into
   * a signal, and both need an injection context.
   */
  protected readonly viewHeightUnit = watchViewHeight();
  protected readonly hasNetwork = watchNetwork();
  protected readonly networkNotice = viewChild.required(ViewNetworkNoticeComponent);
  /**
   * May be absent and then counts as 0, while the other warning is required. As they overlap,
   * heights of 40 and 64 give 64 and not 104.
   */
  private readonly contentWarning = viewChild(ViewContentWarningComponent);
  private readonly deviceWarning = viewChild.required(ViewIphone12WarningComponent);
  /** One lies on the other. */
  protected readonly warningHeight = computed(() =>
    Math.max(this.contentWarning()?.height() ?? 0, this.deviceWarning().height()),
  );

  // The drawer lifts what lies above it

  readonly drawerY = signal(0);
  private readonly closedHeight = inject(TextRoom).rowHeight;
  /**
   * Offsets go upwards and are negative. With a row of 48 px, the drawer is closed at exactly -48,
   * and any other offset, such as -300, counts as open.
   */
  readonly drawerOpen = computed(() => this.drawerY() !== -this.closedHeight());
  private readonly drawer = viewChild(ViewDrawerComponent);
  /** Under what covers the view, it waits as people left it. */
  protected readonly hasDrawer = linkedSignal<boolean, boolean>({
    source: this.drawerVisible,
    // Say the drawer is visible: it is there. If the whole interface is then hidden, it stays,
    // because it was there before. If it alone turns invisible, it goes. At the first run there is
    // nothing before, so a drawer that starts invisible isn't created.
    computation: (isVisible, before) =>
      isVisible || (!!before?.value && this.layoutService.isUIHidden()),
  });
  /** While a structure is described, there is no drawer to see. Until it tells its place, it is closed. */
  protected readonly drawerHeight = computed(() =>
    this.drawerVisible() && !this.nodeInfoVisible() ? -this.drawerY() || this.closedHeight() : 0,
  );

  constructor() {
    // Needs no view, so it comes before the first render. What needs elements waits for the hook
    // below.
    prepareScene();
    afterRenderEffect(() => {
      // Read first, so that the effect runs again when the first model comes or when the chapters
      // no longer have one.
      const hasModel = this.hasModel();
      // Asking for the box makes the browser lay out the page now. Without it, the first placement
      // and the change below could be drawn as one, and the picture would glide into its place.
      this.engineContainer().nativeElement.getBoundingClientRect(); // Takes its place.
      this.isSettled.set(hasModel);
    });
  }

  ngAfterViewInit(): void {
    // Lifecycle hooks run outside the injection context, yet the watchers inject their services
    // and tie their listeners to this component.
    runInInjectionContext(this.injector, () => this.start());
  }

  ngOnDestroy(): void {
    // The store outlives this screen. Without these resets, the next one would begin with the
    // quiz, progress and label of the last.
    this.quizService.exitQuiz();
    this.store.dispatch(new EngineActions.SetDisplay(false));
    this.store.dispatch(new ProgressActions.ResetProgress());
    this.store.dispatch(new LabelActions.RemoveContextLabel());
    // Fullscreen belongs to the document and would otherwise remain after the screen has gone.
    if (FullscreenUtils.isFullscreen()) FullscreenUtils.exitFullscreen();
  }

  protected handleDrawerOffsetChange(offset: number): void {
    // The one place that moves the drawer's offset; whether it is open and how far it lifts things
    // both derive from it.
    this.drawerY.set(offset);
  }

  protected trackClick(event: Event): void {
    // Hears clicks that bubble up from anywhere on the screen. People's clicks while input is off
    // don't get here, as they are stopped at the window first.
    trackFirstClick(this.store, this.pendoService, event);
  }

  private isVisible(element: UIElement) {
    // Makes a new signal at each call, so it is called once per field and not from the template.
    return computed(() => this.layoutService.isVisible(element));
  }

  private start(): void {
    const { id, type, lang } = this.content;
    // Set before the story is asked for, so that loading begins with the language known.
    this.viewService.setViewLanguage(lang);
    // While the story loads on demand, nothing is fetched until that is lifted. The first false
    // value is taken and no later one, so the story is started once. Without an id in the address,
    // the viewer waits to be given a story.
    this.store
      .select(ViewSelectors.getOnDemand)
      .pipe(
        filter((onDemand) => !onDemand),
        take(1),
      )
      .subscribe(() =>
        id ? this.viewService.initStory(id, type, lang) : this.viewService.awaitStory(),
      );
    this.store.dispatch(new LabelActions.SetDraggable({ tag: true, pin: false }));
    this.store.dispatch(new EngineActions.SetAutoplay(true));
    // Read once, at the start. The bar turns on both the progress bar and the loader's window,
    // another template only the window, and none neither of them.
    const { template } = this.store.selectSnapshot(ViewSelectors.getUI).loader;
    this.store.dispatch(new EngineActions.ToggleProgressBar(template === LoaderTemplate.Bar));
    if (template !== LoaderTemplate.None) {
      this.store.dispatch(new ViewActions.ToggleWindow(ViewWindow.Loader, true));
    }
    detectDevice();
    stayOnPage();
    keepUnsavedWork();

    // Most of them act at once, in this order.
    watchReadingDirection();
    watchLayout(this);
    // Remembers the scene when the tour comes up and puts it back once the tour is no longer
    // wanted. Another window that covers the tour for a while doesn't end it.
    watchTour();
    watchKeyboard(() => {
      // Looked up at each press, since the drawer comes and goes. Undefined tells that there was
      // nothing to toggle; otherwise the answer is read after toggling and so tells the new state.
      const drawer = this.drawer();
      if (!drawer?.expandable()) return undefined;
      drawer.toggleDrawer();
      return drawer.open();
    });
    // Stops events at the window in the capture phase. That silences listeners deeper in the page
    // and those added to the window later, but none added there earlier, so its place in this
    // order matters.
    refusePresses();
    keepFocus();
    pressOnce();
    leaveFocusToPage();
    clickForEachFinger('.engine');
    watchLoading();
    watchGraphics();
    watchLabelSpace();
    // While a panel is in, no element is handed on, and the tags get the card's room back.
    // Otherwise a card of 200 by 40 px keeps 216 by 56 clear, with 8 px on each side.
    watchTitleCard(computed(() => (this.isPanelIn() ? undefined : this.titleCard())));
    watchUndoBar(this.undoBar);
    watchNodes();
    watchPageTitle();
    watchChapters();
    startAudioOnce();
    // Passes over an empty id and the preview, and takes one id only, so a story loaded later
    // doesn't count as another view.
    const firstStoryId = this.store.select(getStoryId).pipe(
      filter((storyId) => !!storyId && storyId !== 'preview'),
      take(1),
    );
    // The callback comes later, when the injection context of this method has ended, so it is
    // entered again for the tracking.
    createListener().follow(firstStoryId, () =>
      runInInjectionContext(this.injector, () => trackView()),
    );
  }
}
