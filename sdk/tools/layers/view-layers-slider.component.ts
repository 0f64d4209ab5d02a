import {
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { Store } from '@ngxs/store';
import { auditTime, Subject } from 'rxjs';
import { UIElement } from '../../shell/elements/ui-elements';
import { createListener } from '../../shell/store/create-listener';
import * as ChapterSelectors from '../../story/chapters/story-chapters.selectors';
import { VisibilityLayersService } from '../../story/layers/visibility-layers.service';
import { SlideHandleDirective } from '../../ui/kit/slide-handle.directive';
import { takeFocusWhenAsked } from '../take-focus';

const STEP = 20; // ms
/** After so long without a key, the next one begins a new step. Held keys begin to repeat sooner. */
const KEY_PAUSE = 700; // ms
/** The part of a layer's way on which one sees no more of it. The next may begin between pixels. */
const FAINT_REST = 0.03;

/** How far each key moves the handle, as a part of the way. */
const KEY_STEPS = new Map([
  ['Home', -1],
  ['End', 1],
  ['PageDown', -0.1],
  ['PageUp', 0.1],
  ['ArrowLeft', -0.01],
  ['ArrowDown', -0.01],
  ['ArrowRight', 0.01],
  ['ArrowUp', 0.01],
]);

/**
 * Peels the layers of the model off, from left to right. A drag changes only the scene, and so do keys in quick
 * succession; where they end is recorded as one step. All fractions are parts of the whole way.
 */
@Component({
  selector: 'app-view-layers-slider',
  imports: [SlideHandleDirective],
  template: `
    <div class="view-layers-slider">
      <div #track class="view-layers-slider__track" (click)="handleTrackClick($event)">
        <div class="view-layers-slider__bar" [style.width.%]="100 * shownFraction()"></div>
      </div>
      <div
        #handle
        class="view-layers-slider__handle"
        role="slider"
        tabindex="0"
        aria-label="Visibility Layers"
        aria-valuemin="0"
        aria-valuemax="100"
        [attr.aria-valuenow]="currentOffset()"
        [attr.aria-valuetext]="currentLayerName() + ', ' + currentOffset() + ' %'"
        [appSlideHandle]="shownFraction()"
        (slideStarted)="handleDragStarted()"
        (slid)="handleDragMoved($event)"
        (slideEnded)="handleDragEnded()"
        (keydown)="handleKeyDown($event)"
        (blur)="finishKeys()"
      >
        <span class="view-layers-slider__name story-text">{{ currentLayerName() }}</span>
      </div>
    </div>
  `,
  styleUrl: './view-layers-slider.component.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewLayersSliderComponent {
  private readonly layersService = inject(VisibilityLayersService);
  private readonly store = inject(Store);

  private readonly track = viewChild.required<ElementRef<HTMLElement>>('track');
  private readonly handle = viewChild.required<ElementRef<HTMLElement>>('handle');

  private readonly currentLayers = this.store.selectSignal(
    ChapterSelectors.getSelectedChapterCurrentLayers,
  );
  /** Where each layer begins to fade. The last one stays, and marks the end. */
  private readonly starts = computed(() =>
    this.currentLayers().map((_, index) => this.layersService.indexPositionToFraction(index, 0)),
  );
  private readonly fraction = this.layersService.sceneFraction;
  /** Under the pointer. Null while nobody drags, and once the chapter changes: the drag meant the one before. */
  private readonly draggedFraction = signal<number | null>(null);
  protected readonly shownFraction = computed(() => this.draggedFraction() ?? this.fraction());
  private readonly moves = new Subject<void>();
  /** Runs while keys have moved the handle and nothing is recorded yet. */
  private keyPause?: ReturnType<typeof setTimeout>;

  protected readonly currentOffset = computed(() => Math.round(100 * this.fraction()));
  /** The outermost layer that one still sees. At the end, that is the last one. */
  protected readonly currentLayerName = computed(() => {
    const seen = this.shownFraction() + FAINT_REST * this.layersService.getThreshold();
    const index = this.starts().findLastIndex((start) => start <= seen);
    return this.currentLayers()[index]?.name ?? '';
  });

  constructor() {
    const listener = createListener();
    listener.select(ChapterSelectors.getSelectedChapterId, () => this.draggedFraction.set(null));
    listener.follow(this.moves.pipe(auditTime(STEP)), () => this.handleAuditedDrag());
    takeFocusWhenAsked(UIElement.VisibilityLayers, () => this.handle().nativeElement);
    inject(DestroyRef).onDestroy(() => {
      this.finishKeys();
      // Somebody else has closed the slider under the finger.
      if (this.draggedFraction() !== null) this.layersService.returnToRecorded();
    });
  }

  handleDragStarted(): void {
    this.finishKeys();
    this.draggedFraction.set(this.fraction());
  }

  handleDragMoved(fraction: number): void {
    if (this.draggedFraction() === null) return;
    this.draggedFraction.set(this.findStart(fraction));
    this.moves.next();
  }

  handleAuditedDrag(): void {
    const fraction = this.draggedFraction();
    if (fraction !== null) this.showInScene(fraction);
  }

  handleDragEnded(): void {
    if (this.draggedFraction() === null) return;
    const fraction = this.shownFraction();
    this.draggedFraction.set(null);
    this.record(fraction);
  }

  handleTrackClick({ clientX }: MouseEvent): void {
    const { left, width } = this.track().nativeElement.getBoundingClientRect();
    this.record(this.findStart((clientX - left) / width));
    this.handle().nativeElement.focus();
  }

  /** The page has other uses for these keys. Any other may be the shortcut that undoes what they did. */
  handleKeyDown(event: KeyboardEvent): void {
    const step = KEY_STEPS.get(event.key);
    if (!step) return this.finishKeys();
    event.stopPropagation();
    event.preventDefault();
    this.handleIncriment(step);
  }

  handleIncriment(step: number): void {
    this.showInScene(this.fraction() + step);
    clearTimeout(this.keyPause);
    this.keyPause = setTimeout(() => this.finishKeys(), KEY_PAUSE);
  }

  protected finishKeys(): void {
    if (!this.keyPause) return;
    clearTimeout(this.keyPause);
    this.keyPause = undefined;
    this.record(this.fraction());
  }

  /** Who lets go right before the next layer means its start: the labels of what has faded go as well. */
  private findStart(fraction: number): number {
    const end = fraction + FAINT_REST * this.layersService.getThreshold();
    return this.starts().find((start) => start > fraction && start <= end) ?? fraction;
  }

  private locate(fraction: number) {
    const index = this.layersService.fractionToIndex(fraction);
    return { index, position: this.layersService.fractionToPosition(fraction, index) };
  }

  private showInScene(fraction: number): void {
    const { index, position } = this.locate(fraction);
    this.layersService.synchronizeScene(index, position, false);
  }

  private record(fraction: number): void {
    const { index, position } = this.locate(fraction);
    this.layersService.recordLayerIndexPosition(index, position);
  }
}
