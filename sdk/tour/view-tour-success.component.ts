/*
 * Draws a round check mark with the word Done after it; inline, the mark shrinks from 48 to 20
 * pixels and the word is hidden from view but stays in the page for screen readers.
 */
import { booleanAttribute, ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IconComponent } from '../ui/kit/icon.component';

/** Done. */
@Component({
  selector: 'app-view-tour-success',
  imports: [IconComponent],
  template: `
    <span class="view-tour-success" [class.view-tour-success--inline]="inline()">
      <app-icon icon="check" />
    </span>
    <span [class.visually-hidden]="inline()">Done</span>
  `,
  styles: `
    .view-tour-success {
      display: inline-grid;
      place-items: center;
      width: 48px;
      height: 48px;
      margin-inline-end: var(--space-m);
      border-radius: 50%;
      background: var(--success);
      color: var(--on-dark);
      font-size: 20px;
    }
    .view-tour-success + span {
      font: var(--type-heading);
    }
    .view-tour-success--inline {
      width: 20px;
      height: 20px;
      margin-inline-end: var(--space-s);
      font-size: 11px;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewTourSuccessComponent {
  /**
   * Thanks to booleanAttribute the bare attribute is enough: its empty value counts as true, while
   * the text "false" counts as false.
   */
  readonly inline = input(false, { transform: booleanAttribute });
}
