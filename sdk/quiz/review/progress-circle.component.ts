/*
 * Draws a ring whose coloured arc grows with the percentage, and prints the number in its middle.
 * The size picks stroke and diameter, from which one computed value derives the geometry for both
 * circles. The arc is a single dash as long as the circumference, pushed back by the share that is
 * still missing; the quarter turn in the styles lets it start at the top.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';

/** In pixels. */
const SIZES = {
  small: { stroke: 4, diameter: 60 },
  medium: { stroke: 8, diameter: 120 },
  large: { stroke: 16, diameter: 240 },
};

/** A share of the whole, in percent. */
@Component({
  selector: 'app-progress-circle',
  template: `
    <svg [attr.width]="circle().diameter" [attr.height]="circle().diameter" aria-hidden="true">
      <circle
        [attr.cx]="circle().center"
        [attr.cy]="circle().center"
        [attr.r]="circle().radius"
        [attr.stroke-width]="circle().stroke"
      />
      <circle
        class="progress__arc"
        [attr.cx]="circle().center"
        [attr.cy]="circle().center"
        [attr.r]="circle().radius"
        [attr.stroke-width]="circle().stroke"
        [attr.stroke-dasharray]="circle().length + ' ' + circle().length"
        [attr.stroke-dashoffset]="circle().length * (1 - progress() / 100)"
      />
    </svg>
    <span class="progress__label">{{ progress() }}%</span>
  `,
  styles: `
    :host {
      position: relative;
      display: inline-grid;
      place-items: center;
      font-size: min(1.125rem, 30px); /* fits into the ring */
    }
    :host(.progress--small) {
      font-size: 12px;
    }
    :host(.progress--large) {
      font-size: 24px;
    }
    svg {
      fill: none;
      stroke: var(--slider-track);
      transform: rotate(-90deg);
    }
    .progress__arc {
      stroke: var(--success);
      transition: stroke-dashoffset 0.35s;
    }
    /* There are no shades to tell them apart where people have chosen their own colours. */
    @media (forced-colors: active) {
      circle:not(.progress__arc) {
        stroke-width: 1px;
      }
      .progress__arc {
        stroke: CanvasText;
      }
    }
    .progress__label {
      position: absolute;
      font-weight: 600;
      font-family: var(--font-heading);
    }
  `,
  host: {
    role: 'progressbar',
    'aria-valuemin': '0',
    'aria-valuemax': '100',
    '[attr.aria-valuenow]': 'progress()',
    '[class]': "'progress--' + size()",
  },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ProgressCircleComponent {
  /**
   * Also becomes part of the host's class, so a new size may need a font size in the styles.
   * Medium uses the default one.
   */
  readonly size = input<keyof typeof SIZES>('medium');
  /**
   * Expected from 0 to 100. The label prints it as it comes, so rounding is up to the caller.
   */
  readonly progress = input(0);

  /**
   * A stroke reaches half its width beyond the radius, so taking off two widths leaves a margin of
   * one and a half. Medium: 120 / 2 - 2 * 8 = 44, and the outer edge lies at 48 of 60. The length
   * is then about 276, and at 25 percent the offset is about 207, which leaves 69 visible.
   */
  protected readonly circle = computed(() => {
    const { stroke, diameter } = SIZES[this.size()];
    const radius = diameter / 2 - 2 * stroke;
    return { stroke, diameter, radius, center: diameter / 2, length: 2 * Math.PI * radius };
  });
}
