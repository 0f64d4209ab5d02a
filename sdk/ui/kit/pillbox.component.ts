import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';
import { PillboxDividerComponent } from './pillbox-divider.component';
import { PinButtonComponent } from './pin-button.component';

/** The rounded container of everything that floats as a bar. It doesn't close itself: whoever placed it does. */
@Component({
  selector: 'app-pillbox',
  imports: [MatTooltip, PillboxDividerComponent, PinButtonComponent],
  template: `
    <div
      class="pillbox"
      [class.pillbox--padding-dense]="padding() === 'dense'"
      [class.pillbox--padding-none]="padding() === 'none'"
      [class.pillbox--vertical]="orientation() === 'vertical'"
    >
      <ng-content />
      @if (canExit()) {
        <app-pillbox-divider />
        <button
          app-pin-button
          buttonType="ghost"
          icon="times"
          data-test="closePillboxButton"
          matTooltipPosition="above"
          matTooltipClass="bar-tip"
          [matTooltip]="'Close ' + name()"
          [attr.aria-label]="'Close ' + name()"
          (click)="handleExitClick()"
        ></button>
      }
    </div>
  `,
  styles: `
    .pillbox {
      display: flex;
      align-items: center;
      justify-content: center;
      padding: 6px;
      border-radius: var(--corner-round);
      outline: var(--edge);
      background: var(--surface);
      box-shadow: var(--shadow);
      transition: padding var(--quick);
    }
    .pillbox--padding-dense {
      gap: var(--space-xs);
      padding: 4px;
    }
    .pillbox--padding-none {
      padding: 0;
    }
    .pillbox--vertical {
      flex-direction: column;
      gap: 6px;
    }
  `,
  host: {
    // Whoever misses the handle of a slider would mark the chapter's text.
    '(selectstart)': '$event.preventDefault()',
  },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PillboxComponent {
  readonly canExit = input(false);
  readonly padding = input<'normal' | 'dense' | 'none'>('normal');
  readonly orientation = input<'horizontal' | 'vertical'>('horizontal');
  /** Of the bar, for the close button. */
  readonly name = input('');
  /** For analytics. The pillbox shows nothing of it. */
  readonly eventCategory = input('');

  readonly exit = output();

  handleExitClick(): void {
    this.exit.emit();
  }
}
