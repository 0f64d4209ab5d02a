import {
  afterRenderEffect,
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { Store } from '@ngxs/store';
import {
  combineLatest,
  debounceTime,
  delay,
  distinctUntilChanged,
  filter,
  fromEvent,
  map,
  merge,
  of,
  skip,
  switchMap,
  tap,
} from 'rxjs';
import { QuizService } from '../../quiz/quiz.service';
import { ViewQuizComponent } from '../../quiz/view-quiz.component';
import { UIStatus } from '../../shell/elements/ui-elements';
import { Application } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';
import { closeOnEscape } from '../../shell/input/close-on-escape';
import { createListener } from '../../shell/store/create-listener';
import { getScrim, getUI } from '../../shell/view/view.selectors';
import { getSelectedChapterModelReady } from '../../story/chapters/story-chapters.selectors';
import { getSelectedLabel } from '../../story/labels/labels.selectors';
import { LoadSuccess } from '../../story/load/story.actions';
import { StoryLanguageDirective } from '../../story/load/story-language.directive';
import { QuestionType } from '../../story/quiz/quiz-question';
import { QuizLifecycle } from '../../story/quiz/quiz.model';
import * as QuizSelectors from '../../story/quiz/quiz.selectors';
import { ContentBlocksComponent } from '../../ui/kit/content-blocks/content-blocks.component';
import { HtmlComponent } from '../../ui/kit/content-blocks/html.component';
import { EventFenceDirective } from '../../ui/kit/event-fence.directive';
import { PinButtonComponent } from '../../ui/kit/pin-button.component';
import { SpinnerComponent } from '../../ui/kit/spinner.component';
import { SiteHeaderType } from '../../ui/layout/layout.model';
import { getSiteHeader } from '../../ui/layout/layout.selectors';
import { LayoutService } from '../../ui/layout/layout.service';
import { getTextScale, TextRoom } from '../../ui/layout/text-scale';
import { viewportHeightUnit } from '../../ui/layout/viewport-height-unit';
import { PartsService } from '../../ui/parts/parts.service';
import { DrawerPanel } from '../../ui/view-service/drawer-panel';
import { ViewService } from '../../ui/view-service/view.service';
import { ViewContentModeComponent } from '../panels/view-content-mode.component';
import { ViewTitleComponent } from '../panels/view-title.component';

/** Offset from the lower edge of the view, in pixels, until it takes its place. */
const START = -56;
const HEADER_HEIGHT = 56;
/** Where half of the view is less, the open drawer takes more of it, and leaves a strip for the model and its buttons. */
const READING_HEIGHT = 192;
const MODEL_STRIP = 100;
/** A question shows with all its answers, and asks about the model. */
const QUIZ_HEIGHT = 320;
const QUIZ_MODEL_STRIP = 144;
/** Who answers on the model itself must hit a small vessel with a finger. */
const PICKING_STRIP = 200;
/** The header, and a whole button below it. */
const BUTTON_ROOM = 128;
/** Everybody else can do with this part of a low view. Who reads needs no more than the buttons. */
const LARGEST_QUIZ_STRIP = 0.4;
/** A low quiz has its buttons beside the answers where there is so much room. The styles say the same. */
const BROAD = 528;
const LARGEST_STRIP = 0.3;
/** A list of structures needs this much above the open drawer. */
const SEARCH_ROOM = 360;

/** Above and below what the drawer holds. The styles say the same. */
const BODY_PADDING = 32;

const QUIET_TIME = 300; // ms

/** What the column holds, on pages that have no room for one: a sheet that is pulled up from the lower edge. */
@Component({
  selector: 'app-view-drawer',
  imports: [
    ContentBlocksComponent,
    EventFenceDirective,
    HtmlComponent,
    PinButtonComponent,
    SpinnerComponent,
    StoryLanguageDirective,
    ViewContentModeComponent,
    ViewQuizComponent,
    ViewTitleComponent,
  ],
  templateUrl: './view-drawer.component.html',
  styleUrl: './view-drawer.component.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewDrawerComponent implements AfterViewInit {
  protected readonly DrawerPanel = DrawerPanel;

  /** Whether it can be opened. Left out, that depends on what it holds. */
  readonly canExpand = input<boolean>(undefined, { alias: 'expandable' });
  readonly offsetYChange = output<number>();

  protected readonly layoutService = inject(LayoutService);
  private readonly listener = createListener();
  protected readonly partsService = inject(PartsService);
  private readonly quizService = inject(QuizService);
  private readonly store = inject(Store);
  private readonly viewService = inject(ViewService);

  private readonly drawer = viewChild<ElementRef<HTMLElement>>('drawer');
  private readonly body = viewChild<ElementRef<HTMLElement>>('body');
  private readonly quiz = viewChild<ElementRef<HTMLElement>>('quiz');
  private readonly toggle = viewChild('toggle', { read: ElementRef<HTMLElement> });
  private readonly ui = this.store.selectSignal(getUI);
  private readonly isSearching = computed(() => this.ui().search.status === UIStatus.Show);
  protected readonly scrim = this.store.selectSignal(getScrim);

  readonly open = signal(false);
  private gaveWayToSearch = false;
  readonly mode = computed(() => this.viewService.inferDrawerMode(this.ui()));
  readonly expandable = computed(() => this.open() || this.hasBody());
  /** A title alone has nothing below it. */
  private readonly hasBody = computed(
    () =>
      this.canExpand() ??
      (this.mode() !== DrawerPanel.Content || this.layoutService.getVisibleContent() === 'full'),
  );

  protected readonly offsetY = signal(START);
  protected readonly halfStop = signal(0);
  /** What a quiz doesn't need of it stays below the window: were it lower, the quiz would be laid out in another way. */
  protected readonly height = signal(0);
  private readonly quizHeight = signal(Infinity);
  /** In its lowest place, the header shows. */
  protected readonly closedHeight = inject(TextRoom).rowHeight;

  private readonly selectedLabel = this.store.selectSignal(getSelectedLabel);
  protected readonly label = computed(() =>
    this.mode() === DrawerPanel.LabelInfo ? this.selectedLabel() : null,
  );

  protected readonly quizLocked = this.store.selectSignal(QuizSelectors.getQuizModeLocked);
  protected readonly quizActive = this.store.selectSignal(QuizSelectors.getQuizModeActive);
  private readonly quizSettings = this.store.selectSignal(QuizSelectors.getQuizSettings);
  private readonly progress = this.store.selectSignal(QuizSelectors.getQuizProgress);
  private readonly question = this.store.selectSignal(QuizSelectors.getActiveQuestion);
  private readonly submitted = this.store.selectSignal(QuizSelectors.getActiveExplained);
  private readonly quizStage = this.store.selectSignal(QuizSelectors.getLifecycle);
  private readonly isPicking = computed(
    () =>
      this.quizActive() &&
      this.question()?.type === QuestionType.SelectAnatomy &&
      !this.submitted(),
  );
  /** The model shows what was right, too. In a broad view it has half of the height, and the text scrolls. */
  private readonly isExplaining = computed(
    () => this.quizStage() === QuizLifecycle.Explanation && !!this.submitted(),
  );
  protected readonly quizProgress = computed(() => {
    const { index, total } = this.progress();
    const isAsked = this.quizStage() !== QuizLifecycle.Review && index >= 0;
    const isShown = this.quizSettings().showProgress && isAsked;
    return isShown ? `Question ${index + 1} of ${total}` : '';
  });

  constructor() {
    const isOpenInSight = computed(() => this.open() && !this.layoutService.isUIHidden());
    closeOnEscape(isOpenInSight, () => this.toggleDrawer(false));
    closeOnEscape(
      computed(() => !!this.label()),
      () => this.handleBackClick(),
    );
    effect(() => {
      if (this.open() && !this.hasBody()) untracked(() => this.toggleDrawer(false));
    });
    effect(() => {
      const isSearching = this.isSearching();
      untracked(() => (isSearching ? this.makeRoom() : this.returnFromSearch()));
    });
    effect(() => {
      this.closedHeight();
      this.quizActive();
      this.quizHeight();
      this.isPicking();
      this.isExplaining();
      const isPlaced = untracked(this.offsetY) !== START;
      if (isPlaced) untracked(() => this.toggleDrawer(this.open()));
    });
    effect((onCleanup) => {
      const quiz = this.quiz()?.nativeElement;
      if (!quiz) return;
      const observer = new ResizeObserver(() =>
        this.quizHeight.set(quiz.offsetHeight + BODY_PADDING),
      );
      observer.observe(quiz);
      onCleanup(() => {
        observer.disconnect();
        this.quizHeight.set(Infinity);
      });
    });
    afterRenderEffect(() => {
      const body = this.body()?.nativeElement;
      if (this.label() && body) body.scrollTop = 0;
    });
    // Who was in it goes on at the button that opens it again, and so does who leaves a quiz: before its own button goes.
    afterRenderEffect(() => {
      if (!this.open()) this.leaveFocus(this.body());
    });
    effect(() => {
      if (!this.quizActive()) untracked(() => this.leaveFocus(this.drawer()));
    });
  }

  ngAfterViewInit(): void {
    const isExpandedInitially = () => this.ui().drawer.isExpandedInitially;
    const resized = merge(fromEvent(window, 'resize'), fromEvent(window, 'orientationchange'));
    const refreshed = merge(of(null), resized).pipe(
      // After printing, a frame is told of the size that it had before.
      map(() => `${innerWidth} ${innerHeight}`),
      distinctUntilChanged(),
      map((_, index) => index === 0 && isExpandedInitially()),
      switchMap((isOpen) =>
        of(isOpen).pipe(
          delay(0),
          tap(() => this.measure()),
          delay(0),
        ),
      ),
    );
    // Whoever answers a question goes on with it.
    const isAnswering = () => this.open() && this.quizActive();
    this.listener.follow(refreshed, (isOpen) => this.toggleDrawer(isOpen || isAnswering()));
    // The next visitor may not know what the last one has left open.
    this.listener.onDispatched(LoadSuccess, () => this.toggleDrawer(isExpandedInitially()));

    const quizActive = this.store.select(QuizSelectors.getQuizModeActive);
    // What the quiz has opened goes with it, and stays when it is taken again.
    let wasOpen = false;
    const quizTaken = quizActive.pipe(debounceTime(0), distinctUntilChanged(), skip(1));
    this.listener.follow(quizTaken, (isActive) => {
      if (isActive) wasOpen = this.open();
      else this.toggleDrawer(wasOpen);
    });
    const isQuizReady = combineLatest([
      this.store.select(getSelectedChapterModelReady).pipe(debounceTime(QUIET_TIME)),
      quizActive,
      // An embedding page may go on with it, up to the results.
      this.store.select(QuizSelectors.getActiveQuestionId),
      this.store.select(QuizSelectors.getLifecycle),
    ]).pipe(
      filter(([isReady, isActive]) => isReady && isActive),
      delay(0),
    );
    this.listener.follow(isQuizReady, () => this.toggleDrawer(true));
  }

  toggleDrawer(open = !this.open()): void {
    const isOpen = open && this.expandable();
    this.gaveWayToSearch = false;
    if (isOpen) this.measure();
    if (isOpen && this.isSearching() && !this.hasSearchRoom()) {
      this.viewService.toggleSearch(null, false);
    }
    this.slide(isOpen ? this.halfStop() : -this.closedHeight());
    this.open.set(isOpen);
  }

  /** Where it is now, also on its way. */
  getDrawerY(): number | null {
    const drawer = this.drawer();
    return drawer ? (this.viewService.getComputedTransform(drawer.nativeElement)?.y ?? null) : null;
  }

  protected handleBackClick(): void {
    this.viewService.clearSelectedLabel();
  }

  protected handleExitClick(): void {
    void this.quizService.leaveQuiz();
  }

  /** On a low page, the search and the open drawer take each other's place. */
  private makeRoom(): void {
    if (!this.open() || this.hasSearchRoom()) return;
    this.toggleDrawer(false);
    this.gaveWayToSearch = true;
  }
  private returnFromSearch(): void {
    if (this.gaveWayToSearch) this.toggleDrawer(true);
  }
  private hasSearchRoom(): boolean {
    return window.innerHeight + this.halfStop() >= SEARCH_ROOM;
  }

  private leaveFocus(part: ElementRef<HTMLElement> | undefined): void {
    const isIn = part?.nativeElement.contains(document.activeElement);
    if (isIn) this.toggle()?.nativeElement.focus({ preventScroll: true });
  }

  private slide(offset: number): void {
    this.offsetY.set(offset);
    this.offsetYChange.emit(offset);
  }

  private measure(): void {
    const siteHeader = this.store.selectSnapshot(getSiteHeader);
    const isViewer = environment.application === Application.Viewer;
    const height = 100 * viewportHeightUnit(siteHeader, !isViewer);
    const headerHeight = siteHeader === SiteHeaderType.Hide ? 0 : HEADER_HEIGHT;
    const half = 0.5 * (window.innerHeight - headerHeight);
    const wanted = (this.quizActive() ? QUIZ_HEIGHT : READING_HEIGHT) * getTextScale();
    const readable = Math.min(wanted, height - this.getModelStrip(height));
    const needed = Math.min(readable, this.closedHeight() + this.quizHeight());
    this.height.set(Math.ceil(Math.max(half, readable)));
    this.halfStop.set(Math.floor(-Math.max(half, needed)));
  }

  private getModelStrip(viewHeight: number): number {
    if (this.isPicking()) return Math.min(PICKING_STRIP, viewHeight - BUTTON_ROOM);
    if (!this.quizActive()) return Math.min(MODEL_STRIP, LARGEST_STRIP * viewHeight);
    const strip = Math.min(QUIZ_MODEL_STRIP, LARGEST_QUIZ_STRIP * viewHeight);
    const isBroad = window.innerWidth >= BROAD;
    if (!this.isExplaining() || !isBroad) return strip;
    return Math.min(viewHeight / 2, Math.max(strip, viewHeight - READING_HEIGHT));
  }
}
