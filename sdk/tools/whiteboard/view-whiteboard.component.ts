/*
 * Puts a layer for drawing and writing over the view. Strokes live in a WhiteboardCanvas and texts
 * in the labels signal, while mode, colour and sizes live in the store. ngAfterViewInit connects
 * them: what the store reports goes to the canvas and to the active text, and the component tells
 * the store whether there is paint or text. Resizing the engine's canvas redraws the strokes and
 * arranges the texts anew. ngOnDestroy empties both, brings back the header and may let the
 * animation play on.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import {
  AfterViewInit,
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  computed,
  ElementRef,
  inject,
  OnDestroy,
  signal,
  viewChild,
  viewChildren,
} from '@angular/core';
import { MatDialog } from '@angular/material/dialog';
import { MatSnackBar } from '@angular/material/snack-bar';
import { Actions, Store } from '@ngxs/store';
import { combineLatest, finalize, merge, skip, startWith, switchMap, take } from 'rxjs';
import { MoveCamera } from '../../engine-bridge/camera/engine-camera.actions';
import { CameraMotion } from '../../engine-bridge/camera/engine-camera.model';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import { PlayAnimation } from '../../engine-bridge/engine/engine.actions';
import { getWatermarkEnabled } from '../../engine-bridge/engine/engine.selectors';
import { GradientBackground } from '../../shell/colors/gradient-background';
import { makeId } from '../../shell/ids/make-id';
import { Gesture, recognizeGestures } from '../../shell/input/gestures';
import { Point } from '../../shell/input/pointer-track';
import { createListener } from '../../shell/store/create-listener';
import * as ViewActions from '../../shell/view/view.actions';
import * as ViewSelectors from '../../shell/view/view.selectors';
import { WhiteboardAnnotateMode } from '../../shell/view/whiteboard-options';
import { AnimationService } from '../../story/animation/animation.service';
import {
  getSelectedChapterBackground,
  getSelectedChapterId,
} from '../../story/chapters/story-chapters.selectors';
import { getStory } from '../../story/load/story.selectors';
import { ImageUtils } from '../../story/pictures/image-utils';
import { requestPicture } from '../../story/pictures/request-picture';
import { ImageType } from '../../story/pictures/snapshot-options';
import { TakePicture } from '../../story/pictures/story-thumbnails.actions';
import { ClipboardService } from '../../ui/clipboard/clipboard.service';
import { askFor, ConfirmDialogComponent } from '../../ui/kit/confirm-dialog.component';
import { SetHeader } from '../../ui/layout/layout.actions';
import { SiteHeaderType } from '../../ui/layout/layout.model';
import { getSiteHeader } from '../../ui/layout/layout.selectors';
import { ViewService } from '../../ui/view-service/view.service';
import { arrangeTexts } from './arrange-texts';
import { findModelRows } from './model-rows';
import { findFreePlace, TextBox } from './text-box';
import { readStep } from './text-history';
import { readSurroundings, TextSurroundings } from './text-surroundings';
import { ViewWhiteboardLabelComponent } from './view-whiteboard-label.component';
import { ViewWhiteboardToolsComponent } from './view-whiteboard-tools.component';
import { findEdge, WhiteboardCanvas } from './whiteboard-canvas';

/**
 * The cursor signal looks the current mode up here, so a new mode needs an entry too.
 */
const CURSORS = {
  [WhiteboardAnnotateMode.Text]: 'text',
  [WhiteboardAnnotateMode.Paint]: 'paint',
  [WhiteboardAnnotateMode.Erase]: 'erase',
};

const QUESTION = askFor({
  titleText: 'Delete drawing',
  bodyText: 'Closing deletes the drawing. Pictures that you have downloaded stay.',
  confirmText: 'Delete',
});

/** One text on the drawing. */
interface WhiteboardLabel {
  id: string;
  /** Its top left corner in the window. */
  pos: Point;
  /**
   * Read once, when addLabel creates the text; nothing in this class replaces it later.
   */
  surroundings: TextSurroundings;
  color: string;
  /** What could be read on the ground where it got its colour. */
  inkForGround: string;
  size: number;
}

/** Lets people draw and write on the view, and take the picture along. The drawing ends with it. */
@Component({
  selector: 'app-view-whiteboard',
  imports: [ViewWhiteboardLabelComponent, ViewWhiteboardToolsComponent],
  templateUrl: './view-whiteboard.component.html',
  styleUrl: './view-whiteboard.component.css',
  host: { '(document:keydown)': 'keepTexts($event)' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewWhiteboardComponent implements AfterViewInit, OnDestroy {
  /**
   * Templates reach only members of their class, so the enum has to be one.
   */
  protected readonly WhiteboardAnnotateMode = WhiteboardAnnotateMode;

  private readonly actions = inject(Actions);
  private readonly announcer = inject(LiveAnnouncer);
  private readonly changeDetector = inject(ChangeDetectorRef);
  private readonly clipboardService = inject(ClipboardService);
  private readonly dialog = inject(MatDialog);
  private readonly engineService = inject(EngineService);
  private readonly listener = createListener();
  private readonly snackBar = inject(MatSnackBar);
  private readonly store = inject(Store);
  private readonly viewService = inject(ViewService);

  private readonly root = viewChild.required<ElementRef<HTMLElement>>('root');
  private readonly tools = viewChild.required(ViewWhiteboardToolsComponent);
  /**
   * A required query throws when it is read before the view exists. The computed below reads it on
   * first use and then keeps the same WhiteboardCanvas, which is why fields set on that object
   * last.
   */
  private readonly canvasElement = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');
  /** Its buttons can be pressed before the first change detection. */
  private readonly drawing = computed(
    () =>
      new WhiteboardCanvas(this.canvasElement().nativeElement, (isDone) =>
        this.checkCanvasPaint(isDone),
      ),
  );
  /**
   * Does nothing until startMode replaces it, so startMode and ngOnDestroy can call it without a
   * check.
   */
  private stopGestures = () => {};

  /**
   * Each change sets a new array, and a changed text is a new object. A signal compares by
   * identity and would not notice a change made in place.
   */
  protected readonly labels = signal<WhiteboardLabel[]>([]);
  private readonly texts = viewChildren(ViewWhiteboardLabelComponent);
  /**
   * Width and height are spread as the last two arguments of findFreePlace and arrangeTexts, so
   * their order matters.
   */
  private readonly windowSize = signal<[width: number, height: number]>([0, 0]);
  /** The model and its labels, where they stood when somebody last looked for a free place. */
  private readonly modelAreas = signal<TextBox[]>([]);
  /** Where those who use the keyboard write next. */
  protected readonly freePlace = computed(() => {
    // Reading every box in here makes the free place follow each text that is added, removed or
    // moved.
    const taken = this.texts().map(({ box }) => box());
    return findFreePlace(taken, this.modelAreas(), ...this.windowSize());
  });
  /** The text that follows changes of colour and size. */
  private activeLabelId: string | undefined;
  /** When somebody last ended a text. */
  private textEnd = 0;
  /**
   * True while a picture is being made; a second click on download then does nothing.
   */
  protected readonly exporting = signal(false);
  private readonly hasDrawing = this.store.selectSignal(ViewSelectors.hasDrawing);
  protected readonly mode = this.store.selectSignal(ViewSelectors.getWhiteboardAnnotateMode);
  protected readonly cursor = computed(() => CURSORS[this.mode()]);
  /** What can be read on the chapter's ground. */
  protected readonly inkForGround = signal('');
  protected readonly findEdge = findEdge;
  /**
   * Taken while the component is constructed, before ngAfterViewInit hides the header, so that
   * ngOnDestroy can bring back what was there.
   */
  private readonly siteHeader = this.store.selectSnapshot(getSiteHeader);
  /** It stands still under the drawing, and then plays on, unless a page has held it meanwhile. */
  private playedChapterId =
    inject(AnimationService).isPlaying() && this.store.selectSnapshot(getSelectedChapterId);

  ngAfterViewInit(): void {
    // The fields have been set by now, so playedChapterId still tells whether the animation ran
    // before this pause.
    this.store.dispatch([
      new SetHeader(SiteHeaderType.Hide),
      new PlayAnimation(false),
      new MoveCamera(new CameraMotion()),
    ]);
    const { follow, onHandled, select } = this.listener;
    // Either event sets playedChapterId to false. That equals no chapter id, so ngOnDestroy then
    // leaves the animation as it is.
    const held = [EngineEvent.TimelinePaused, EngineEvent.TimelineScrubbed] as const;
    follow(merge(...held.map((event) => this.engineService.getEvent(event))), () => {
      this.playedChapterId = false;
    });
    // The null stands for a first resize. Without it, combineLatest would wait for a real one, and
    // the canvas would not be set up until then.
    const resized = this.engineService.getEvent(EngineEvent.CanvasResized).pipe(startWith(null));
    const hasDrawing = this.store.select(ViewSelectors.hasDrawing);
    follow(combineLatest([hasDrawing, resized]), ([isThere]) => {
      this.windowSize.set([window.innerWidth, window.innerHeight]);
      this.drawing().keepInView(isThere);
      this.drawing().redraw();
      // A phone that is turned back shows more again.
      const hasPaint = this.drawing().hasPaint();
      // Only true is sent from here. When the canvas reports no paint after a resize, the store
      // keeps what it has.
      if (hasPaint) this.store.dispatch(new ViewActions.SetWhiteboardHasPaint(hasPaint));
    });
    // This reads windowSize, which the follower above sets, so it has to stay behind that one.
    follow(resized, () => this.arrangeTexts());
    // The first frame after that takes the model and its labels along.
    const ticks = this.engineService.getEvent(EngineEvent.Tick);
    // Waits for the second tick after a resize: the first is skipped, the next one counts. Another
    // resize in between drops the wait and starts it over, so a row of resizes ends in one
    // measurement.
    follow(resized.pipe(switchMap(() => ticks.pipe(skip(1), take(1)))), () => {
      // Measures again only if areas were found before; until then there is nothing that could be
      // out of date.
      if (this.modelAreas().length) this.findModelAreas();
    });
    // The colour goes to the canvas for new strokes and to the active text, if there is one. The
    // text gets the ground's ink along with it, so the two always belong to the same moment.
    select(ViewSelectors.getWhiteboardBrushColor, (color) => {
      this.drawing().color = color;
      this.changeActiveLabel({ color, inkForGround: this.inkForGround() });
    });
    select(ViewSelectors.getWhiteboardTextSize, (size) => this.changeActiveLabel({ size }));
    // Hangs on the action and not on the value, so that choosing the size that is already set can
    // still reach the active text.
    onHandled(ViewActions.SetWhiteboardTextSize, () =>
      this.texts()
        .find(({ id }) => id() === this.activeLabelId)
        ?.takeSize(),
    );
    select(ViewSelectors.getWhiteboardAnnotateMode, (mode) => this.startMode(mode));
    select(ViewSelectors.getWhiteboardBrushSize, () => this.updateLineWidth());
    select(ViewSelectors.getWhiteboardEraserSize, () => this.updateLineWidth());
    select(getSelectedChapterBackground, (background) => {
      const ink = this.store.selectSnapshot(ViewSelectors.getWhiteboardBrushColor);
      // Has to be worked out before inkForGround changes, because it compares the brush with the
      // ink of the former ground. Going from a light to a dark chapter, a brush of #000000 turns
      // to #ffffff, while one of #ff0000 counts as chosen and stays.
      const isChosen = !!this.inkForGround() && ink !== this.inkForGround();
      const inkForGround = GradientBackground.isLight(background) ? '#000000' : '#ffffff';
      this.inkForGround.set(inkForGround);
      this.drawing().inkForGround = inkForGround;
      this.drawing().redraw();
      // Comes after inkForGround is set, since the follower of the brush colour copies that ink
      // into the active text.
      if (!isChosen) this.store.dispatch(new ViewActions.SetWhiteboardBrushColor(inkForGround));
    });
  }

  ngOnDestroy(): void {
    // Input stops first, so that no stroke can begin on a canvas that is being emptied.
    this.stopGestures();
    this.reset();
    this.store.dispatch([
      new SetHeader(this.siteHeader),
      // Whoever draws next may know nothing of texts.
      new ViewActions.SetWhiteboardAnnotateMode(WhiteboardAnnotateMode.Paint),
    ]);
    // Plays on only if the chapter that was playing at the start is still selected. After a change
    // of chapter the ids differ, and nothing is started.
    const isSameChapter = this.playedChapterId === this.store.selectSnapshot(getSelectedChapterId);
    if (isSameChapter) this.store.dispatch(new PlayAnimation());
  }

  // Texts

  handleLabelActive(id: string | undefined): void {
    this.activeLabelId = undefined; // The tools follow this one, and change none.
    const label = this.labels().find((other) => other.id === id);
    if (label) {
      this.store.dispatch([
        new ViewActions.SetWhiteboardTextSize(label.size),
        new ViewActions.SetWhiteboardBrushColor(label.color),
      ]);
    }
    // Set only after the dispatch. If the text were active earlier, the follower of the brush
    // colour would overwrite its inkForGround with that of the present ground.
    this.activeLabelId = id;
  }
  /**
   * The text goes first, because dispatchHasText counts what is left.
   */
  handleLabelEmpty(id: string): void {
    this.labels.update((labels) => labels.filter((label) => label.id !== id));
    this.dispatchHasText();
    this.tools().keepFocus();
  }

  /** A press beside the text ends it, whatever the mode. */
  protected handlePress({ timeStamp }: PointerEvent): void {
    if (this.tools().isMenuOpen()) this.drawing().closingPress = timeStamp;
    // Looks for the text itself, because the id of one that was removed for being empty can stay
    // behind. Such an id ends no text, so the tap that follows may begin a new one.
    if (this.labels().some(({ id }) => id === this.activeLabelId)) this.textEnd = timeStamp;
    this.activeLabelId = undefined;
  }
  /** The first tap beside a text does no more, nor does a hand that has rested there while somebody began another. */
  private handleTap({ center, pointers: [{ since }] }: Gesture): void {
    // If a press at 1000 ended a text, a tap whose pointer has been down since 1000 or 800 adds
    // nothing. One that is down since 1400 does.
    if (since > this.textEnd && !this.activeLabelId) this.addLabel(center);
  }
  protected findModelAreas(): void {
    const tags = [...document.querySelectorAll('.label__tag')];
    // Without this option, checkVisibility would also let through tags that are hidden by the CSS
    // property visibility.
    const shown = tags.filter((tag) => tag.checkVisibility({ visibilityProperty: true }));
    const labels = shown.map((tag) => tag.getBoundingClientRect());
    // These are measurements of one moment, in window coordinates. They do not move with the
    // model, so they are replaced as a whole each time.
    this.modelAreas.set([...labels, ...findModelRows()]);
  }
  protected addLabel(pos: Point): void {
    const label: WhiteboardLabel = {
      id: makeId('text'),
      pos,
      surroundings: readSurroundings(),
      color: this.store.selectSnapshot(ViewSelectors.getWhiteboardBrushColor),
      inkForGround: this.inkForGround(),
      size: this.store.selectSnapshot(ViewSelectors.getWhiteboardTextSize),
    };
    this.labels.update((labels) => [...labels, label]);
    // Active from the start, so that the next change of colour or size already goes to this text.
    this.activeLabelId = label.id;
    this.dispatchHasText();
  }
  private changeActiveLabel(change: Partial<WhiteboardLabel>): void {
    // Without an active text, or with the id of one that is gone, no label matches and all stay as
    // they are.
    this.labels.update((labels) =>
      labels.map((label) => (label.id === this.activeLabelId ? { ...label, ...change } : label)),
    );
  }
  /** The one that is being written chooses first. */
  private arrangeTexts(): void {
    // Sorts a copy, because sort works in place. If one is active and the other is not, the result
    // is 0 - 1 = -1 and the active one comes first; the rest keep their order.
    const texts = [...this.texts()].sort(
      (one, other) => Number(other.active()) - Number(one.active()),
    );
    const moved = texts.map((text) => text.moveWithModel());
    // This is the imported function, not the method around it. Its boxes are handed back by index,
    // so texts, moved and boxes must all keep the same order.
    const boxes = arrangeTexts(moved, ...this.windowSize());
    texts.forEach(({ box }, index) => box.set(boxes[index]));
  }
  /** Beside a text, the browser would undo what was typed last. */
  protected keepTexts(event: KeyboardEvent): void {
    // Listens on the whole document, so the keys are caught wherever the focus is. Only the
    // browser's own step is prevented; other listeners still get the event.
    if (readStep(event)) event.preventDefault();
  }
  /**
   * Has to be called after every change to the number of labels, as the store does not see the
   * signal.
   */
  private dispatchHasText(): void {
    this.store.dispatch(new ViewActions.SetWhiteboardHasText(this.labels().length > 0));
  }

  // Drawing

  /**
   * After a finger that is lifted in full swing, Chromium goes on scrolling, though nothing here can, and takes the next tap
   * only as the end of that. On an enlarged page, two fingers do move the page.
   */
  protected keepFromFlinging(event: TouchEvent): void {
    // A scale above 1 means that the page is enlarged: at 2, the touch is left to the browser. An
    // event that is not cancelable could not be prevented anyway.
    if (event.cancelable && visualViewport!.scale <= 1) event.preventDefault();
  }
  private startMode(mode: WhiteboardAnnotateMode): void {
    // The former mode has to let go of the canvas first, or both would react to the same pointers.
    this.stopGestures();
    this.drawing().isErasing = mode === WhiteboardAnnotateMode.Erase;
    this.updateLineWidth();
    this.stopGestures =
      mode === WhiteboardAnnotateMode.Text
        ? recognizeGestures(this.canvasElement().nativeElement, {
            singletap: (gesture) => this.handleTap(gesture),
          })
        : this.drawing().followPointers();
  }
  /**
   * The canvas has one width for two tools, so this runs on a change of mode and of either size. A
   * change to the size of the tool not in use just sets the same width again.
   */
  private updateLineWidth(): void {
    const isErasing = this.mode() === WhiteboardAnnotateMode.Erase;
    const getSize = isErasing
      ? ViewSelectors.getWhiteboardEraserSize
      : ViewSelectors.getWhiteboardBrushSize;
    this.drawing().lineWidth = this.store.selectSnapshot(getSize);
  }
  /** The first line counts at once: others may rest on the drawing, or change the tool before it is done. */
  private checkCanvasPaint(isDone: boolean): void {
    // During a stroke, nothing is sent once the store knows of paint. A finished stroke is always
    // checked, since erasing may have taken the last of it.
    if (!isDone && this.store.selectSnapshot(ViewSelectors.getWhiteboardHasPaint)) return;
    this.store.dispatch(new ViewActions.SetWhiteboardHasPaint(this.drawing().hasPaint()));
  }

  reset(): void {
    this.resetCanvas();
    this.labels.set([]);
    this.dispatchHasText();
  }
  private resetCanvas(): void {
    this.drawing().clear();
    this.store.dispatch(new ViewActions.SetWhiteboardHasPaint(false));
  }
  protected handleClearClick(): void {
    this.reset();
    this.tools().keepFocus();
    void this.announcer.announce('Drawing cleared');
  }
  /** Asks first if there is something to lose. */
  handleExitClick(): void {
    if (!this.hasDrawing()) return this.exit();
    // One that is being written would take the focus back.
    this.activeLabelId = undefined;
    for (const text of this.texts()) text.letGo();
    const answer = this.dialog.open(ConfirmDialogComponent, QUESTION).afterClosed();
    // Closing the dialog without an answer gives undefined, which counts as no.
    this.listener.follow(answer, (isSure) => isSure && this.exit());
  }
  private exit(): void {
    // Only the paint goes here; the texts stay until ngOnDestroy calls reset.
    this.resetCanvas();
    this.viewService.toggleWhiteboard(false);
  }

  // The picture

  handleDownloadClick(): void {
    if (this.exporting()) return;
    this.exporting.set(true);
    // Brings the exporting state into the DOM at once, before the root is measured and handed over
    // for the picture. Otherwise that would wait for the next change detection.
    this.changeDetector.detectChanges();
    const { clientWidth: width, clientHeight: height } = this.root().nativeElement;
    // The watermark lies outside this component's own elements, hence the search in the document.
    // It joins the picture only if it exists and is enabled.
    const watermark = document.querySelector<HTMLElement>('.engine__watermark');
    const hasWatermark = watermark && this.store.selectSnapshot(getWatermarkEnabled);
    const request = new TakePicture(
      '', // It is no chapter's own picture.
      this.store.selectSnapshot(getSelectedChapterBackground),
      ImageType.PNG,
      100,
      { width, height },
      'original',
      true,
      true,
      [this.root().nativeElement, ...(hasWatermark ? [watermark] : [])],
    );
    // finalize runs on success, on failure and when the subscription ends early, so downloading
    // does not stay blocked.
    const picture = requestPicture(this.store, this.actions, request).pipe(
      finalize(() => this.exporting.set(false)),
    );
    this.listener.follow(picture, {
      next: (blob) => this.downloadSnapshot(blob),
      error: () => this.snackBar.open('The picture could not be made.'),
    });
  }

  private downloadSnapshot(blob: Blob): void {
    // Without a receiver the picture is saved as a file; with one it is passed on as base64 text.
    if (!this.clipboardService.hasReceiver()) {
      const { displayName = '' } = this.store.selectSnapshot(getStory) ?? {};
      ImageUtils.exportImage(blob, ImageType.PNG, getFileName(displayName)).subscribe();
      return;
    }
    ImageUtils.blobToBase64(blob)
      .pipe(switchMap((address) => this.clipboardService.copyToClipboard(address, 'image')))
      .subscribe();
  }
}

export function getFileName(storyName: string): string {
  // Spaces must become underscores first, because \W would remove them. "My Car #2" turns into
  // "My_Car_#2", then "My_Car_2", and ends as "my_car_2_drawing.png". \W also drops letters beyond
  // plain ASCII, so "Café" gives "caf_drawing.png".
  return `${storyName.replace(/ /g, '_').replace(/\W/g, '').toLowerCase()}_drawing.png`;
}
