import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { Store } from '@ngxs/store';
import { auditTime, merge, Subject } from 'rxjs';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { getAnimationPlaying } from '../../engine-bridge/engine/engine.selectors';
import { ViewWindow } from '../../shell/elements/ui-elements';
import { createListener } from '../../shell/store/create-listener';
import { shouldWindowOpen } from '../../shell/view/view.selectors';
import { AnimationService } from '../../story/animation/animation.service';
import { getSelectedChapterId } from '../../story/chapters/story-chapters.selectors';
import { SlideHandleDirective } from '../../ui/kit/slide-handle.directive';

const STEP = 20; // ms
/** How far a key goes, in percent. */
const KEY_STEPS = new Map([
  ['ArrowLeft', -2],
  ['ArrowDown', -2],
  ['ArrowRight', 2],
  ['ArrowUp', 2],
  ['PageDown', -10],
  ['PageUp', 10],
  ['Home', -100],
  ['End', 100],
]);

/** How far the chapter has played. With its handle, one can go to any moment of it. */
@Component({
  selector: 'app-view-scrubber',
  imports: [SlideHandleDirective],
  template: `
    <div class="view-scrubber" [class.view-scrubber--draggable]="showHandle()">
      <div #track class="view-scrubber__track" (click)="handleTrackClick($event)">
        <div class="view-scrubber__bar" [style.width.%]="barPercent()"></div>
      </div>
      <div
        #handle
        class="view-scrubber__handle"
        [class.view-scrubber__handle--hide]="!showHandle()"
        [appSlideHandle]="handlePercent() / 100"
        [attr.role]="showHandle() ? 'slider' : null"
        [attr.tabindex]="showHandle() ? 0 : null"
        [attr.aria-label]="showHandle() ? 'Chapter Time' : null"
        [attr.aria-valuenow]="showHandle() ? Math.round(toldPercent()) : null"
        [attr.aria-valuetext]="showHandle() ? Math.round(toldPercent()) + ' %' : null"
        (keydown)="handleKeyDown($event)"
        (slideStarted)="handleDragStart()"
        (slid)="handleDragMove($event)"
        (slideEnded)="handleDragEnd()"
      ></div>
    </div>
  `,
  styleUrl: './view-scrubber.component.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewScrubberComponent {
  protected readonly Math = Math;

  readonly showHandle = input(true);

  private readonly animationService = inject(AnimationService);
  private readonly engineService = inject(EngineService);
  private readonly listener = createListener();
  private readonly store = inject(Store);

  private readonly track = viewChild.required<ElementRef<HTMLElement>>('track');
  private readonly handle = viewChild.required<ElementRef<HTMLElement>>('handle');

  protected readonly barPercent = signal(0);
  /** Screen readers say each change of what has the focus. So it stands while the chapter plays. */
  protected readonly toldPercent = signal(0);
  /** It stays under the pointer while the model is still on its way there. */
  protected readonly handlePercent = signal(0);
  private readonly moves = new Subject<void>();

  private isDragging = false;
  /** Before the user took over. */
  private playing = true;

  constructor() {
    afterNextRender(() => this.followTimeline());

    this.listener.follow(this.moves.pipe(auditTime(STEP)), () => {
      if (this.isDragging) this.scrubToPercent(this.handlePercent());
    });
    // Somebody else may close the bar under the finger. Who draws wants the model to stand still.
    inject(DestroyRef).onDestroy(() => {
      const isDrawing = this.store.selectSnapshot(shouldWindowOpen(ViewWindow.Whiteboard));
      if (this.isDragging && !isDrawing) this.playOn();
    });
  }

  private followTimeline(): void {
    this.listener.select(getSelectedChapterId, (id) => {
      // A finger that still holds the handle means the chapter before.
      this.isDragging = false;
      if (!id) return;
      this.tick(this.animationService.getTime());
      this.toldPercent.set(this.barPercent());
    });
    this.listener.select(getAnimationPlaying, () => this.tick(this.animationService.getTime()));
    const changes = merge(
      this.engineService.getEvent(EngineEvent.TimelinePlaying),
      this.engineService.getEvent(EngineEvent.TimelineScrubbed),
    );
    // Of several at once, the last one counts.
    this.listener.follow(changes.pipe(auditTime(STEP)), () =>
      this.tick(this.animationService.getTime()),
    );
  }

  tick(time: number): void {
    const percent = this.getPercent(time);
    this.setScrubberBar(percent);
    const isPlaying = this.store.selectSnapshot(getAnimationPlaying);
    if (!isPlaying || !this.handle().nativeElement.matches(':focus')) this.toldPercent.set(percent);
    if (!this.isDragging) this.handlePercent.set(percent);
  }

  /** A chapter without length stays at its start. */
  getPercent(time: number): number {
    const length = this.getChapterLength();
    return length ? (100 * this.animationService.getLocalTime(time)) / length : 0;
  }

  /** Asked anew each time: a chapter can be selected before its story is there. */
  private getChapterLength(): number {
    const chapterId = this.store.selectSnapshot(getSelectedChapterId);
    return chapterId ? this.animationService.getChapterLocalTimerange(chapterId).lastTime : 0;
  }

  setScrubberBar(percent: number): void {
    this.barPercent.set(percent);
  }

  /** The chapter's first moment is also the last of the chapter before it. */
  scrubToPercent(percent: number): void {
    const chapterId = this.store.selectSnapshot(getSelectedChapterId);
    if (!chapterId) return;
    const localTime = (percent / 100) * this.getChapterLength();
    const time = this.animationService.mapLocalTimeToGlobal(chapterId, localTime);
    this.animationService.scrub({ time, which: percent === 0 ? 'second' : 'first' });
  }

  handleDragStart(): void {
    this.isDragging = true;
    this.playing = this.animationService.isPlaying();
    this.store.dispatch(new EngineActions.PlayAnimation(false));
  }

  handleDragMove(place: number): void {
    if (!this.isDragging) return;
    this.handlePercent.set(100 * place);
    this.moves.next();
  }

  handleDragEnd(): void {
    if (!this.isDragging) return;
    this.isDragging = false;
    this.scrubToPercent(this.handlePercent());
    this.playOn();
  }

  handleTrackClick({ clientX }: MouseEvent): void {
    if (!this.showHandle()) return;
    const track = this.track().nativeElement.getBoundingClientRect();
    this.goTo((100 * (clientX - track.left)) / track.width);
  }

  protected handleKeyDown(event: KeyboardEvent): void {
    const step = KEY_STEPS.get(event.key);
    if (!step || !this.showHandle()) return;
    // The same keys turn the model, and the pages of the story.
    event.stopPropagation();
    event.preventDefault();
    this.goTo(this.barPercent() + step);
  }

  /** No further than the chapter. A pointer's place is told in whole pixels, so it may lie beside the track. */
  private goTo(percent: number): void {
    this.playing = this.animationService.isPlaying();
    this.scrubToPercent(Math.min(Math.max(percent, 0), 100));
    this.playOn();
  }

  /** As before the user took over. From its end, a chapter begins again. */
  private playOn(): void {
    this.store.dispatch(new EngineActions.PlayAnimation(this.playing));
    this.tick(this.animationService.getTime());
    this.toldPercent.set(this.barPercent());
  }
}
