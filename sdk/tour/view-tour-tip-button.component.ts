/*
 * Renders a key as a kbd element with its label as text or, if an icon is given, with the icon and
 * the label visually hidden, so that screen readers still have a name.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IconComponent } from '../ui/kit/icon.component';

/** A key of the keyboard. */
@Component({
  selector: 'app-view-tour-tip-button',
  imports: [IconComponent],
  template: `<kbd>
    @if (icon(); as icon) {
      <app-icon [icon]="icon" /><span class="visually-hidden">{{ label() }}</span>
    } @else {
      {{ label() }}
    }
  </kbd>`,
  styles: `
    kbd {
      margin-inline: 2px;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewTourTipButtonComponent {
  readonly label = input.required<string>();
  readonly icon = input<string>();
}
