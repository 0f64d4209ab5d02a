/*
 * Shows loading progress as a ring with a count, or as a full, pulsing ring while there is no
 * useful number. All that is shown derives from the truncated percentage.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { RingComponent } from './ring.component';

/** Tells how much of the chapter has arrived. */
@Component({
  selector: 'app-view-progress',
  imports: [RingComponent],
  template: `
    @if (show()) {
      <div
        class="view-progress"
        role="alert"
        aria-busy="true"
        animate.leave="view-progress--leaving"
      >
        <span class="visually-hidden">{{ label() }}</span>
        <div class="view-progress__disc" aria-hidden="true">
          <app-ring [percent]="isCounting() ? whole() : 100" [class.pulsing]="!isCounting()" />
          @if (isCounting()) {
            <span class="view-progress__count">{{ whole() }}%</span>
          }
          <span>{{ label() }}</span>
        </div>
      </div>
    }
  `,
  styleUrl: './view-progress.component.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewProgressComponent {
  readonly show = input(false);
  readonly percent = input(0, { transform: (percent: number | null | undefined) => percent ?? 0 });

  /**
   * Truncated, not rounded: 99.6 stays 99, so "Launching..." can't appear before 100 is reached.
   */
  protected readonly whole = computed(() => Math.trunc(this.percent()));
  /**
   * 0.7 truncates to 0 and still pulses; counting runs from 1 to 99. At 100 the ring pulses again,
   * under the other label.
   */
  protected readonly isCounting = computed(() => this.whole() > 0 && this.whole() < 100);
  protected readonly label = computed(() => (this.whole() === 100 ? 'Launching...' : 'Loading...'));
}
