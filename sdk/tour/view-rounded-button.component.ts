/*
 * Draws a native button as a pill with an optional icon beside its text. The component sits on the
 * button element itself, so clicks, focus and aria attributes belong to the host, while the inputs
 * merely choose classes and content for the span inside.
 */
import { booleanAttribute, ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IconComponent } from '../ui/kit/icon.component';

/** A pill that says what it does. */
@Component({
  selector: 'button[app-view-rounded-button]',
  imports: [IconComponent],
  template: `
    <span
      class="view-rounded-button"
      [class]="'view-rounded-button--' + buttonType()"
      [class.view-rounded-button--shadow]="shadow()"
      [class.view-rounded-button--compact]="compact()"
      [class.view-rounded-button--reverse]="iconPlacement() === 'right'"
    >
      @if (icon(); as icon) {
        <app-icon [icon]="icon" />
      }
      {{ label() }}
    </span>
  `,
  styles: `
    :host {
      border-radius: var(--corner-round);
      pointer-events: auto;
    }
    .view-rounded-button {
      display: inline-flex;
      align-items: center;
      gap: var(--space-s);
      padding: 9px var(--space-m);
      border: 1px solid var(--text-muted);
      border-radius: var(--corner-round);
      font: var(--type-control);
      font-weight: 600;
      white-space: nowrap;
    }
    app-icon {
      font-size: 12px;
    }
    .view-rounded-button--reverse {
      flex-direction: row-reverse;
    }
    .view-rounded-button--compact {
      padding: 2px 10px;
      white-space: normal;
    }
    .view-rounded-button--solid {
      border-color: var(--text);
      background: var(--text);
      color: var(--on-dark);
    }
    .view-rounded-button--shadow {
      box-shadow: var(--shadow);
    }
    :host(:is(:hover, :focus-visible)) .view-rounded-button {
      opacity: 0.85;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewRoundedButtonComponent {
  /**
   * Left out or empty, no icon element is rendered and the label stands alone.
   */
  readonly icon = input<string>();
  /**
   * 'right' only reverses the flex row: in the DOM the icon still comes before the label.
   */
  readonly iconPlacement = input<'left' | 'right'>('left');
  readonly label = input('');
  /**
   * The transform lets the bare attribute count as true, though it arrives as an empty string.
   */
  readonly compact = input(false, { transform: booleanAttribute });
  /**
   * Becomes the end of a class name. 'outline' keeps the base look, 'solid' fills the pill.
   */
  readonly buttonType = input<'outline' | 'solid'>('outline');
  readonly shadow = input(false, { transform: booleanAttribute });
}
