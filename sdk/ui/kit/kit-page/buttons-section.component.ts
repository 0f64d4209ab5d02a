/*
 * Supplies the template with the variants of buttons and pin buttons to lay out, plus a selected
 * state to try.
 */
import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';
import { ButtonComponent, ButtonShape, ButtonSize, ButtonType } from '../button.component';
import { IconComponent } from '../icon.component';
import { PinButtonComponent } from '../pin-button.component';

/**
 * Written out by hand, so a new pin type has to be added here before the page can show it.
 */
const PIN_TYPES = ['default', 'ghost', 'primary', 'secondary', 'outline', 'floating', 'dark'];

@Component({
  selector: 'app-buttons-section',
  imports: [ButtonComponent, IconComponent, MatTooltip, PinButtonComponent],
  templateUrl: './buttons-section.component.html',
  styleUrl: './section.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ButtonsSectionComponent {
  /**
   * Types, sizes and shapes are read from the enums, so a new member turns up here without further
   * changes.
   */
  protected readonly types = Object.values(ButtonType);
  protected readonly sizes = Object.values(ButtonSize);
  protected readonly shapes = Object.values(ButtonShape);
  protected readonly pinTypes = PIN_TYPES;
  protected readonly scenes = ['light', 'dark'];
  protected readonly isSelected = signal(true);
}
