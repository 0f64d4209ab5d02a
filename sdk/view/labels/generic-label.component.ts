import { Directionality } from '@angular/cdk/bidi';
import {
  afterNextRender,
  afterRenderEffect,
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  OnDestroy,
  OnInit,
  output,
  OutputEmitterRef,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { Store } from '@ngxs/store';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineSelectors from '../../engine-bridge/engine/engine.selectors';
import { ColorUtils } from '../../shell/colors/color-utils';
import { GradientBackground } from '../../shell/colors/gradient-background';
import { UIElement } from '../../shell/elements/ui-elements';
import { FrameService } from '../../shell/frames/frame.service';
import { Gesture, recognizeGestures } from '../../shell/input/gestures';
import { createListener } from '../../shell/store/create-listener';
import * as ChapterSelectors from '../../story/chapters/story-chapters.selectors';
import { LabelService } from '../../story/labels/label.service';
import { LabelTheme, StoryLabel } from '../../story/labels/story-label';
import {
  TakePicture,
  TakePictureFailure,
  TakePictureSuccess,
} from '../../story/pictures/story-thumbnails.actions';
import { EventFenceDirective } from '../../ui/kit/event-fence.directive';
import { IconComponent } from '../../ui/kit/icon.component';
import { LayoutService } from '../../ui/layout/layout.service';
import { TextRoom } from '../../ui/layout/text-scale';
import { anchorOnHit, pointLabelAt } from './label-anchor';
import { LabelFollower } from './label-follower';
import { createLayer, MARGIN } from './label-geometry';
import { LabelPinComponent } from './label-pin.component';
import { LabelDisplayUpdate, LabelPositionUpdate } from './label-updates';
import { TagPlaces } from './tag-places';

const TAG_PAN_THRESHOLD = 3; // px
const PIN_PAN_THRESHOLD = 4; // px

const THEME_CLASSES: Partial<Record<LabelTheme, string>> = {
  [LabelTheme.Annotation]: 'label--annotation',
  [LabelTheme.Classic]: 'label--annotation',
  [LabelTheme.StudioNext]: 'label--studio',
  [LabelTheme.Context]: 'label--context',
};

/** A label that stays on its spot of the model: a pin, a wire and a tag, each of which can be dragged. */
@Component({
  selector: 'app-generic-label',
  imports: [EventFenceDirective, IconComponent, LabelPinComponent],
  templateUrl: './generic-label.component.html',
  styleUrl: './generic-label.component.css',
  host: { class: 'label-container', '[class.selected]': 'selected()' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class GenericLabelComponent implements OnInit, OnDestroy {
  readonly label = input<StoryLabel | null>(null);
  readonly selected = input(false);
  /** What it names is chosen elsewhere. */
  readonly marked = input(false);
  /** 0 lets the label grow with the canvas. */
  readonly fixedScale = input(0, { transform: (scale: number | null | undefined) => scale ?? 0 });
  /** With "auto" the tag is as wide as what it holds. */
  readonly fit = input<'fixed' | 'auto'>('fixed');
  readonly opaque = input(false);
  readonly sequence = input<string | number | null>(null);
  readonly hasContent = input(false);
  readonly isCollapsed = input(false);
  readonly tagCollapsed = input(false);
  readonly descriptionCollapsed = input(false);
  readonly pinDraggable = input(true);
  readonly tagDraggable = input(true);
  /**
   * Given where a press on the tag does something: "button", or "group" if it holds controls of its own. Keys reach the
   * pin instead where the tag is folded away.
   */
  readonly tagRole = input<'button' | 'group'>();
  readonly isPositionWanted = input<() => boolean>(() => true);

  /** `shouldPreserve` tells whether a dragged pin landed on the model. It is left out where nobody dragged. */
  readonly labelUpdated = output<{ label: StoryLabel; shouldPreserve?: boolean }>();
  readonly offsetUpdated = output<{ labelId: string; offset: [number, number] }>();
  readonly pinClicked = output<Gesture>();
  readonly tagClicked = output<Gesture>();
  readonly displayUpdated = output<LabelDisplayUpdate>();
  readonly positionUpdated = output<{ positionUpdate: LabelPositionUpdate; onCanvas: boolean }>();
  readonly hoverStart = output<{ labelId: string }>();
  readonly hoverEnd = output<{ labelId: string }>();

  private readonly cameraService = inject(CameraService);
  private readonly changeDetector = inject(ChangeDetectorRef);
  private readonly destroyRef = inject(DestroyRef);
  private readonly direction = inject(Directionality).valueSignal;
  private readonly engineService = inject(EngineService);
  private readonly frameService = inject(FrameService);
  private readonly listener = createListener();
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly labelsService = inject(LabelService);
  private readonly layoutService = inject(LayoutService);
  private readonly store = inject(Store);
  private readonly tagPlaces = inject(TagPlaces);
  private readonly textScale = inject(TextRoom).scale;

  private readonly element = viewChild.required<ElementRef<HTMLElement>>('element');
  private readonly pin = viewChild.required<ElementRef<HTMLElement>>('pin');
  private readonly wire = viewChild.required<ElementRef<HTMLElement>>('wire');
  private readonly tag = viewChild.required<ElementRef<HTMLElement>>('tag');
  private readonly title = viewChild.required<ElementRef<HTMLElement>>('title');

  private readonly body = viewChild<ElementRef<HTMLElement>>('body');

  private readonly background = this.store.selectSignal(
    ChapterSelectors.getSelectedChapterBackground,
  );
  private readonly enginePosition = this.store.selectSignal(EngineSelectors.getEnginePosition);

  private readonly runningPictures = signal(0);
  protected readonly screenshotMode = computed(() => this.runningPictures() > 0);
  protected readonly theme = computed(() => this.label()?.theme);
  protected readonly themeClass = computed(() => THEME_CLASSES[this.theme() as LabelTheme] ?? '');
  /** It comes for a structure, and goes with that. */
  protected readonly isContext = computed(() => this.theme() === LabelTheme.Context);
  protected readonly isTagHidden = computed(() => this.isCollapsed() || this.tagCollapsed());
  protected readonly isPinButton = computed(
    () => this.tagRole() === 'button' && this.isTagHidden(),
  );
  /** Pages choose ids of their own. With spaces, they would point to several elements. */
  private readonly elementId = computed(() => `${this.label()?.id}`.replace(/\s/g, '_'));
  protected readonly pinId = computed(() => `label-pin-${this.elementId()}`);
  protected readonly titleId = computed(() => `label-title-${this.elementId()}`);
  protected readonly bodyId = computed(() => `label-body-${this.elementId()}`);
  /** What a selected label says stands elsewhere then, far from the pin. */
  protected readonly pinNames = computed(() => {
    const ids = [this.pinId(), this.titleId()];
    return (this.selected() ? [...ids, this.bodyId()] : ids).join(' ');
  });
  protected readonly isWireHidden = computed(() => this.isTagHidden() || !!this.label()?.hideWire);
  protected readonly isBodyHidden = computed(
    () => this.isCollapsed() || this.descriptionCollapsed(),
  );
  protected readonly isCollapsible = computed(
    () => this.label()?.collapseDescription || this.descriptionCollapsed(),
  );
  protected readonly isBackgroundDark = computed(() => {
    const background = this.background();
    if (!background || GradientBackground.isTransparent(background)) return false;
    const { colors } = background;
    return !ColorUtils.isLight(colors.slice(0, 3), colors.slice(4, 7));
  });

  private readonly layer = computed(() => {
    this.textScale(); // Labels grow with it.
    const canvas = this.enginePosition();
    const paperScale = this.tagPlaces.paperScale();
    const isCrowded = this.tagPlaces.paperPlaces()?.isCrowded;
    const buttons = {
      isReversed: this.direction() === 'rtl',
      hasColumnToggle: this.layoutService.isVisible(UIElement.ColumnToggle),
      hasAudioButton: this.layoutService.isVisible(UIElement.Audio),
      hasUndoBar: this.tagPlaces.hasUndoBar(),
      hasLayerName: this.layoutService.isUIVisible(UIElement.VisibilityLayers),
      titleCard: this.tagPlaces.titleCard(),
    };
    const surroundings = {
      ...(paperScale ? { paperScale, isCrowded } : buttons),
      ...this.tagPlaces.pictureRoom(),
    };
    return canvas ? createLayer(canvas, this.fixedScale(), surroundings) : null;
  });
  private readonly situation = computed(() => ({
    layer: this.layer(),
    isSelected: this.selected(),
    offset: this.tagPlaces.paperPlaces()?.labels.get(this.label()?.id ?? '')?.offset,
  }));
  /** What stands above the tag ends there. */
  private readonly highest = signal(MARGIN);
  /** How high a tag may get, between that and the buttons. The box of a context label can't scroll. */
  protected readonly tagRoom = computed(() => {
    const layer = this.layer();
    if (this.theme() === LabelTheme.Context) return null;
    const highest = layer?.paperScale ? MARGIN : this.highest();
    return layer && layer.height - layer.bars - highest;
  });
  /** The text has more lines than there is room for. */
  protected readonly isLong = signal(false);
  private isHovered = false;
  private readonly follower = new LabelFollower(this.tagPlaces, this.situation, {
    canGlide: () => this.cameraService.canFly(),
    isPositionWanted: () => this.isPositionWanted()(),
    onMoved: (positionUpdate, onCanvas) => this.positionUpdated.emit({ positionUpdate, onCanvas }),
    onDisplayChanged: (update) => {
      // Browsers don't tell that the pointer has left what is gone.
      if (!update.shown) this.setHovered(false);
      this.displayUpdated.emit(update);
    },
  });

  constructor() {
    effect(() => {
      const label = this.label();
      untracked(() => this.setLabel(label));
    });
    // One that is still selected when labels are shown again leaves the focus where people are.
    let isNew = true;
    afterRenderEffect(() => {
      if (this.selected() && !isNew) untracked(() => this.takeFocus());
      isNew = false;
    });
    afterNextRender({ earlyRead: () => this.bindElements() });
    // Otherwise a new text, or one that unfolds, would stand at the old place for a frame, or on paper.
    afterRenderEffect({
      earlyRead: () => {
        const text = [this.label(), this.isTagHidden(), this.isBodyHidden()];
        untracked(() => this.follower.measureAnew());
        return text;
      },
      write: (text) => {
        text();
        untracked(() => this.follower.write());
      },
    });
  }

  ngOnInit(): void {
    this.destroyRef.onDestroy(this.frameService.follow(this.follower));
    this.watchPictures();
  }

  ngOnDestroy(): void {
    this.follower.removeMarker();
    this.follower.tellGone();
  }

  /** Neither the model nor the tag moves with a text that is longer than its room. */
  protected keepForScrolling(event: PointerEvent | WheelEvent): void {
    const isMouse = 'pointerType' in event && event.pointerType === 'mouse';
    if (this.isLong() && !isMouse && !event.ctrlKey) event.stopPropagation();
  }

  /** Also when the pin is pressed: browsers frame what gets the focus from nowhere, as if by keyboard. */
  protected takeFocus(): void {
    // The model no longer hides it, and what is hidden can't have the focus.
    this.follower.resize();
    const control = this.isTagHidden() ? this.pin() : this.tag();
    control.nativeElement.focus({ preventScroll: true });
  }

  private setLabel(label: StoryLabel | null): void {
    const { follower } = this;
    const isMoved = `${follower.label?.offset ?? label?.offset}` !== `${label?.offset}`;
    if (isMoved) follower.prepareGlide();
    follower.label = label && { ...label };
    if (!follower.label) return follower.removeMarker();
    follower.placeMarker(follower.label);
    if (!follower.label.objectId) this.findObject(follower.label);
  }

  /** A label that only knows its place rides from now on on what lies there. */
  private findObject(label: StoryLabel): void {
    const [x, y] = this.follower.marker!.canvasPos;
    const hit = Orvex.renderer.pick.corePick(x, y, { rayPick: true, throughFaded: true });
    if (!hit?.objectId) return;
    Object.assign(label, pointLabelAt(label, hit.objectId));
    this.labelUpdated.emit({ label });
  }

  private bindElements(): void {
    const [label, pin, tag] = [this.element(), this.pin(), this.tag()].map(
      ({ nativeElement }) => nativeElement,
    );
    const [wire, title] = [this.wire().nativeElement, this.title().nativeElement];
    this.follower.attach({ container: this.host, label, wire, tag, title });
    const observer = new ResizeObserver(() => {
      this.follower.resize();
      this.highest.set(this.follower.highest);
      const body = this.body()?.nativeElement;
      this.isLong.set(!!body && body.scrollHeight > body.clientHeight);
    });
    observer.observe(tag);

    const stops = [
      recognizeGestures(
        tag,
        {
          pan: (gesture) => this.dragTag(gesture),
          singletap: (gesture) => this.tap(gesture, this.tagClicked),
          doubletap: (gesture) => this.tap(gesture),
        },
        { panThreshold: TAG_PAN_THRESHOLD },
      ),
      recognizeGestures(
        pin,
        {
          pan: (gesture) => this.dragPin(gesture),
          singletap: (gesture) => this.tap(gesture, this.pinClicked),
          doubletap: (gesture) => this.tap(gesture),
        },
        { panThreshold: PIN_PAN_THRESHOLD },
      ),
      // No tap any more
      recognizeGestures(tag, {
        panstart: (gesture) => this.tagDraggable() || this.turnModel(gesture),
      }),
      recognizeGestures(pin, {
        panstart: (gesture) => this.pinDraggable() || this.turnModel(gesture),
      }),
    ];
    label.addEventListener('pointerenter', () => this.setHovered(true));
    label.addEventListener('pointerleave', () => this.setHovered(false));
    this.destroyRef.onDestroy(() => {
      observer.disconnect();
      stops.forEach((stop) => stop());
    });
  }

  private setHovered(isHovered: boolean): void {
    const { label } = this.follower;
    if (isHovered === this.isHovered || !label) return;
    this.isHovered = isHovered;
    (isHovered ? this.hoverStart : this.hoverEnd).emit({ labelId: label.id });
  }

  /** Without a target, it is the second tap of a double one, which would take back what the first has done. */
  private tap(gesture: Gesture, target?: OutputEmitterRef<Gesture>): void {
    // Links lead elsewhere, and what is fenced off is for itself.
    if ((gesture.srcEvent.target as Element).closest('a, [appEventFence]')) return;
    gesture.srcEvent.preventDefault();
    gesture.srcEvent.stopImmediatePropagation();
    target?.emit(gesture);
  }

  private dragTag({ deltaX, deltaY, isFinal, srcEvent }: Gesture): void {
    const { label } = this.follower;
    if (!this.tagDraggable() || !label) return;
    srcEvent.stopPropagation();
    const offset = this.follower.dragTag(deltaX, deltaY, isFinal);
    if (isFinal) this.offsetUpdated.emit({ labelId: label.id, offset });
  }

  private dragPin({ center, isFinal, srcEvent }: Gesture): void {
    const { follower } = this;
    const layer = this.labelsService.getLabelContainer();
    if (!this.pinDraggable() || !follower.label || !layer) return;
    srcEvent.stopPropagation();
    follower.isPaused = true;
    follower.removeMarker();
    const box = layer.getBoundingClientRect();
    const [x, y] = [center.x - box.left, center.y - box.top];
    follower.moveTo(x, y);
    if (!isFinal) return;
    follower.isPaused = false;
    const hit = Orvex.renderer.pick.corePick(x, y, { rayPick: true, throughFaded: true });
    const isOnModel = typeof hit?.objectId === 'string';
    const label = {
      ...follower.label,
      ...(isOnModel && anchorOnHit(hit, this.cameraService.getDirection(hit))),
    };
    this.labelUpdated.emit({ label, shouldPreserve: isOnModel });
  }

  /** Whoever pulls at what can't be dragged means the model behind it. */
  private turnModel({ center, deltaX, deltaY, srcEvent }: Gesture): void {
    const { pointerId, pointerType, isPrimary } = srcEvent;
    const [clientX, clientY] = [center.x - deltaX, center.y - deltaY];
    const press = { pointerId, pointerType, isPrimary, clientX, clientY };
    this.engineService.getCanvas().dispatchEvent(new PointerEvent('pointerdown', press));
  }

  /** Pictures of the chapter show the label at rest. */
  private watchPictures(): void {
    this.listener.onDispatched(TakePicture, () => {
      this.runningPictures.update((count) => count + 1);
      this.changeDetector.detectChanges();
      this.follower.resize(); // The picture may be taken before the browser tells that it has become narrower.
    });
    const end = () => this.runningPictures.update((count) => Math.max(count - 1, 0));
    this.listener.onDispatched(TakePictureSuccess, end);
    this.listener.onDispatched(TakePictureFailure, end);
  }
}
