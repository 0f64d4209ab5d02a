/*
 * Lays out one page with a fixed header slot above a body that scrolls by itself. Whoever uses it
 * projects the content and sets the edge, the padding and whether it is covered. A covered page
 * stays drawn but is inert: it takes no clicks or focus and is hidden from screen readers. While
 * the store's scrim is shown, a spinner on an opaque layer hides header and body, which stay in
 * the DOM beneath.
 */
import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  input,
  viewChild,
} from '@angular/core';
import { Store } from '@ngxs/store';
import { getScrim } from '../../shell/view/view.selectors';
import { SpinnerComponent } from '../../ui/kit/spinner.component';

/** A page at one edge of the view. What carries `view-column-header` stays while the rest scrolls. */
@Component({
  selector: 'app-view-column',
  imports: [SpinnerComponent],
  template: `
    <div
      #viewColumn
      class="view-column"
      [class]="'view-column--' + placement()"
      [class.view-column--unpadded]="unpadded()"
      [inert]="covered()"
    >
      <div class="view-column__header"><ng-content select="[view-column-header]" /></div>
      <div class="view-column__body"><ng-content /></div>
      @if (scrim().show) {
        <div class="view-column__scrim">
          <app-spinner size="large" direction="vertical" [label]="scrim().label" />
        </div>
      }
    </div>
  `,
  styles: `
    :host {
      position: absolute;
      top: 0;
      bottom: 0;
      width: var(--column-width);
      max-width: 100%;
      pointer-events: auto;
    }
    :host(.view-column-host--left) {
      inset-inline-start: 0;
    }
    :host(.view-column-host--right) {
      inset-inline-end: 0;
    }
    .view-column {
      position: relative;
      display: flex;
      flex-direction: column;
      height: 100%;
      outline: var(--edge);
      background: var(--surface);
      box-shadow: var(--shadow);
    }
    .view-column__header:empty {
      display: none;
    }
    .view-column__body {
      container: panel / size;
      flex: 1;
      min-height: 0;
      padding: var(--space-xl) var(--space-l) var(--space-l);
      overflow: hidden auto;
      touch-action: pan-y pinch-zoom;
    }
    .view-column--unpadded .view-column__body {
      padding: 0;
    }
    .view-column__scrim {
      position: absolute;
      inset: 0;
      z-index: 1;
      background: var(--surface);
    }
  `,
  host: { '[class]': "'view-column-host--' + placement()" },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewColumnComponent {
  /**
   * The transform lets the bare attribute `unpadded` in a template count as true; left out, the
   * value is false.
   */
  readonly unpadded = input(false, { transform: booleanAttribute });
  /** Something lies over it. */
  readonly covered = input(false);
  /**
   * Ends up in two class names, on the host and on the inner element. The host's styles use
   * logical insets, so 'left' means the start of the line and lies on the right in a right-to-left
   * page.
   */
  readonly placement = input<'left' | 'right'>('left');
  readonly viewColumn = viewChild.required<ElementRef<HTMLElement>>('viewColumn');

  /**
   * One value for the whole store: every column on the page shows the scrim at the same time.
   */
  protected readonly scrim = inject(Store).selectSignal(getScrim);
}
