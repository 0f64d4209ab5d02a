/*
 * Draws progress as one dash sliding along a circle. Dash and gap are each as long as the
 * circumference, so the offset alone decides how much of the dash is seen.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';

const RADIUS = 74;
/**
 * The circumference, about 465 units of the viewBox.
 */
const LENGTH = 2 * Math.PI * RADIUS;

/** Fills clockwise from the top, from 0 to 100. It is drawn for a disc of 160 px, and grows with it. */
@Component({
  selector: 'app-ring',
  template: `
    <svg viewBox="0 0 160 160" aria-hidden="true">
      <circle
        cx="80"
        cy="80"
        [attr.r]="radius"
        [attr.stroke-dasharray]="length + ' ' + length"
        [attr.stroke-dashoffset]="offset()"
      />
    </svg>
  `,
  styles: `
    :host {
      position: absolute;
      inset: 0;
    }
    svg {
      display: block;
      fill: none;
      stroke: var(--accent);
      stroke-width: 4px;
      stroke-linecap: round;
      transform: rotate(-90deg);
    }
    circle {
      transition: stroke-dashoffset 300ms;
    }
    :host(.pulsing) circle {
      animation: pulse 2s infinite;
    }
    @keyframes pulse {
      50% {
        stroke-width: 1px;
      }
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class RingComponent {
  protected readonly radius = RADIUS;
  protected readonly length = LENGTH;

  readonly percent = input(0);
  /**
   * At 25 percent the offset is 465 * 0.75, about 349, which leaves a quarter visible. Values
   * above 100 are capped, or the offset would turn negative; those below 0 are not.
   */
  protected readonly offset = computed(() => LENGTH * (1 - Math.min(this.percent(), 100) / 100));
}
