/*
 * Holds sample data for a template: icon names, spinner sizes, message kinds and the number of a
 * selected row. Nothing is loaded or passed in. The lists are built with each instance, and the
 * row is a signal, so that a change to it redraws the section.
 */
import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { IconComponent } from '../icon.component';
import { MessageToggleComponent } from '../message-toggle.component';
import { SpinnerComponent, SpinnerSize } from '../spinner.component';
import { TabComponent } from '../tab.component';
import { TabsComponent } from '../tabs.component';
import { ViewListItemComponent } from '../view-list-item.component';

/** All that the viewer's screens ask for. */
const ICONS = `
  adjust angle-left angle-right arrow-left arrows arrows-alt bars caret-down caret-left caret-right caret-up check
  check-circle chevron-down chevron-left chevron-right circle crosshairs download ellipsis-v eraser exclamation-circle
  expand expand-alt eye eye-slash info-circle layer-group location minus mouse-pointer paint-brush pause pen play plus
  redo search signature sitemap step-backward tag text-size times times-circle tint undo volume-slash volume-up`;

@Component({
  selector: 'app-lists-section',
  imports: [
    IconComponent,
    MessageToggleComponent,
    SpinnerComponent,
    TabComponent,
    TabsComponent,
    ViewListItemComponent,
  ],
  templateUrl: './lists-section.component.html',
  styleUrl: './section.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ListsSectionComponent {
  /**
   * Without the trim, the line break that opens the text would yield an empty first name.
   */
  protected readonly icons = ICONS.trim().split(/\s+/);
  /**
   * A string enum has no reverse entries, so this gives just the values, from 'small' to 'huge',
   * and a new size joins by itself.
   */
  protected readonly spinnerSizes = Object.values(SpinnerSize);
  /**
   * The const assertion keeps each `type` a literal instead of a plain string, as the `type` input
   * of `MessageToggleComponent` demands.
   */
  protected readonly messages = [
    { type: 'message', icon: 'check-circle' },
    { type: 'notification', icon: 'info-circle' },
    { type: 'warning', icon: 'info-circle' },
    { type: 'error', icon: 'exclamation-circle' },
  ] as const;
  protected readonly selectedRow = signal(1);
}
