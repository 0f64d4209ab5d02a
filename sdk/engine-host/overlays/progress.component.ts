/*
 * Draws a value as a share of a total, and fades out once that reaches 100 percent. The inputs
 * feed a local copy of the value, from which the width, the colour and the number for screen
 * readers are derived. The start of a navigation sets that copy to 0 without touching the input.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
  linkedSignal,
} from '@angular/core';
import { NavigationStart, Router } from '@angular/router';
import { filter } from 'rxjs';
import { createListener } from '../../shell/store/create-listener';

/** A thin bar. It goes when it is full, and begins anew with each page. */
@Component({
  selector: 'app-progress',
  template: `
    <div class="progress">
      <div
        class="progress__bar"
        role="progressbar"
        aria-label="Loading"
        aria-valuemin="0"
        aria-valuemax="100"
        [attr.aria-valuenow]="percentWidth()"
        [class.progress__bar--complete]="percentWidth() === 100"
        [style.width.%]="percentWidth()"
      ></div>
    </div>
  `,
  styles: `
    .progress {
      width: 100%;
      height: 4px;
      background: var(--slider-track);
    }
    .progress__bar {
      height: 100%;
      background: var(--alert);
    }
    .progress__bar--complete {
      background: var(--success);
    }
    @media (forced-colors: active) {
      .progress__bar {
        background: CanvasText;
      }
    }
    .progress:has(.progress__bar--complete) {
      opacity: 0;
      visibility: hidden; /* also from screen readers */
      /* No animation: that would play again whenever a page shows the viewer again. */
      transition: 2s linear;
      transition-property: opacity, visibility;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ProgressComponent {
  /**
   * The divisor of the percentage, so it must not be 0. A value of 0.4 with a total of 1 gives 40.
   */
  readonly total = input(100);
  readonly value = input(0);
  /**
   * Can be set here, unlike the input, and takes the input's value again as soon as that changes.
   * After a reset, the bar stays at 0 until a different value comes in.
   */
  private readonly current = linkedSignal(this.value);
  protected readonly percentWidth = computed(() => (this.current() / this.total()) * 100);

  constructor() {
    const router = inject(Router);
    const starts = router.events.pipe(filter((event) => event instanceof NavigationStart));
    createListener().follow(starts, () => {
      // What leaves the address alone brings no other page.
      if (!router.currentNavigation()?.extras.skipLocationChange) this.current.set(0);
    });
  }
}
