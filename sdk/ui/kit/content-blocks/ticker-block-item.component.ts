/*
 * Moves a picture strip to the left under a fixed line in the middle, in step with the chapter's
 * time. The selected chapter supplies the time range, and engine events for playing and scrubbing
 * supply the time. Both meet in moveTo(), which writes the transform straight to the element,
 * without a signal or a template binding. The picture's load event calls it too, so the strip
 * finds its place even while no time event arrives. Copies for looping are positioned absolutely
 * and do not widen the strip, so 100% remains one picture's width.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  input,
  OnInit,
  viewChild,
} from '@angular/core';
import { merge } from 'rxjs';
import { EngineEvent } from '../../../engine-bridge/engine-event';
import { EngineService } from '../../../engine-bridge/engine.service';
import { toContentAddress } from '../../../shell/http/content-address';
import { createListener } from '../../../shell/store/create-listener';
import { AnimationService, ChapterTimeRange } from '../../../story/animation/animation.service';
import { getSelectedChapterId } from '../../../story/chapters/story-chapters.selectors';
import { HtmlComponent } from './html.component';

/** A wide picture that moves under a marker, so that the marker shows the present moment. */
@Component({
  selector: 'app-ticker-block-item',
  imports: [HtmlComponent],
  template: `
    <div class="ticker ink-drawing">
      @if (label()) {
        <app-html class="ticker__label" [markdownText]="label()" />
      }
      <div #strip class="ticker__strip">
        <img [src]="imageUrl()" [alt]="alt()" (load)="moveTo(animationService.getTime())" />
        @if (loopImage()) {
          <img class="ticker__copy ticker__copy--before" [src]="imageUrl()" alt="" />
          <img class="ticker__copy ticker__copy--after" [src]="imageUrl()" alt="" />
        }
      </div>
    </div>
  `,
  styles: `
    .ticker {
      position: relative;
      direction: ltr; /* Time runs to the right, whichever way the page reads. */
      padding-left: 50%;
      overflow: hidden;
      user-select: none; /* A double click would leave it blue. */
    }
    .ticker::after {
      position: absolute;
      inset: 0 auto 0 50%;
      width: 1px;
      background: var(--text);
      content: '';
    }
    .ticker__label {
      display: block;
      position: relative;
      z-index: 1;
      width: fit-content;
      margin: 4px 4px 0 calc(4px - 100%); /* From the middle back to the left edge */
      padding: 0 4px;
      border-radius: 4px;
      background: var(--surface);
      font: var(--type-caption);
    }
    .ticker__strip {
      position: relative;
      width: max-content;
    }
    img {
      display: block;
      max-width: none;
    }
    .ticker__copy {
      position: absolute;
      top: 0;
      left: 0;
    }
    /* One picture's width to either side */
    .ticker__copy--before {
      transform: translateX(-100%);
    }
    .ticker__copy--after {
      transform: translateX(100%);
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TickerBlockItemComponent implements OnInit {
  readonly label = input<string>();
  readonly imageUrl = input.required({ transform: toContentAddress<string> });
  /**
   * The default only serves when nothing is bound. The transform also turns a bound undefined into
   * an empty alt.
   */
  readonly alt = input('', { transform: (text?: string) => text ?? '' });
  readonly loopImage = input(false);

  protected readonly animationService = inject(AnimationService);
  private readonly engineService = inject(EngineService);
  private readonly listener = createListener();
  private readonly strip = viewChild.required<ElementRef<HTMLElement>>('strip');
  /**
   * Null until a chapter has been selected; moveTo() does nothing before that.
   */
  private timeRange: ChapterTimeRange | null = null;

  ngOnInit(): void {
    this.listener.select(getSelectedChapterId, (id) => {
      // When no chapter is selected, the previous range stays in use.
      if (id !== null) this.timeRange = this.animationService.getChapterLocalTimerange(id);
    });
    // Scrubbing moves the time without playing, so both events are needed to keep the strip under
    // the marker.
    const times = merge(
      this.engineService.getEvent(EngineEvent.TimelineScrubbed),
      this.engineService.getEvent(EngineEvent.TimelinePlaying),
    );
    this.listener.follow(times, ({ time }) => this.moveTo(time));
  }

  /** Hot: runs in every frame of the animation. */
  protected moveTo(time: number): void {
    // Leaves the strip where it is without a range, and also for a lastTime of 0, which would be
    // divided by below.
    if (!this.timeRange?.lastTime) return;
    const { firstTime, lastTime } = this.timeRange;
    const localTime = this.animationService.getLocalTime(time);
    // Times outside the chapter are held at its ends. For a range of 0 to 10, a local time of 2.5
    // gives 0.25 and a shift of -25%, while 12 is held at 10 and gives -100%. The divisor is
    // lastTime, not the length of the range, so a range of 2 to 10 begins at 0.2.
    const part = Math.max(firstTime, Math.min(localTime, lastTime)) / lastTime;
    // The strip is as wide as its picture, also before that is shown.
    this.strip().nativeElement.style.transform = `translateX(${-100 * part}%)`;
  }
}
