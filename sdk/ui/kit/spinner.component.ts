/*
 * Draws a turning circle with an optional label, steered by CSS classes alone. Size, render mode
 * and direction each add one modifier to the wrapper, and the size sets a custom property that the
 * circle reads for width and height. The host has no box of its own, so the wrapper is laid out as
 * if it stood directly in the parent.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';

/**
 * Medium has no rule of its own: it is what the base class sets, 14px.
 */
export enum SpinnerSize {
  Small = 'small',
  Medium = 'medium',
  Large = 'large',
  Huge = 'huge',
}

/**
 * Horizontal is the plain flex row; only vertical has a rule.
 */
export enum SpinnerDirection {
  Horizontal = 'horizontal',
  Vertical = 'vertical',
}

/**
 * Block is the base look, inline lets it sit in a line of text, and fill takes the full height of
 * the parent.
 */
export enum SpinnerRender {
  Inline = 'inline',
  Block = 'block',
  Fill = 'fill',
}

/** Something is under way. */
@Component({
  selector: 'app-spinner',
  template: `
    <div [class]="'spinner spinner--' + [size(), render(), direction()].join(' spinner--')">
      <span class="spinner__circle"></span>
      @if (label()) {
        <span class="spinner__label">{{ label() }}</span>
      }
    </div>
  `,
  styles: `
    :host {
      display: contents;
    }
    .spinner {
      --size: 14px;
      display: flex;
      align-items: center;
      justify-content: center;
      gap: 8px;
      color: var(--text);
      font-size: 0.625rem;
      text-transform: uppercase;
    }
    .spinner--small {
      --size: 11px;
    }
    .spinner--large {
      --size: 28px;
      font-size: 0.875rem;
    }
    .spinner--huge {
      --size: 44px;
      font-size: 1rem;
    }
    .spinner--inline {
      display: inline-flex;
    }
    .spinner--fill {
      height: 100%;
    }
    .spinner--vertical {
      flex-direction: column;
    }
    :host-context(.theme-dark) .spinner {
      color: var(--on-dark);
    }
    .spinner__circle {
      flex: none;
      width: var(--size);
      height: var(--size);
      border: 2px solid color-mix(in srgb, currentcolor 20%, transparent);
      border-top-color: currentcolor;
      border-radius: 50%;
      animation: turn 0.4s linear infinite;
    }
    @keyframes turn {
      to {
        transform: rotate(1turn);
      }
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class SpinnerComponent {
  readonly size = input<`${SpinnerSize}`>(SpinnerSize.Medium);
  /**
   * An empty label renders no element, so the gap beside the circle goes too.
   */
  readonly label = input('');
  readonly direction = input<`${SpinnerDirection}`>(SpinnerDirection.Horizontal);
  /**
   * With all defaults the class is `spinner spinner--medium spinner--fill spinner--horizontal`.
   */
  readonly render = input<`${SpinnerRender}`>(SpinnerRender.Fill);
}
