/*
 * Draws a button from its inputs and gives any other host element the behaviour of one. Inputs
 * become a list of class modifiers and a background picture. Clicks and keys meet in one place: on
 * a host that isn't a real button, a key press is turned into a click, and the click handler then
 * toggles the selection where that is allowed.
 */
import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  model,
} from '@angular/core';
import { toCssUrl } from '../text/css-url';
import { IconComponent } from './icon.component';

export enum PinButtonShape {
  Circle = 'circle',
  Rounded = 'rounded',
  Square = 'square',
}

export enum PinButtonAlign {
  Left = 'left',
  Center = 'center',
}

/** A round button with a picture, and its name below or beside it. */
@Component({
  selector: 'app-pin-button, button[app-pin-button]',
  imports: [IconComponent],
  template: `
    <span [class]="classes()">
      <span class="pin-button__pin" [style.background-image]="background()">
        @if (icon(); as icon) {
          <app-icon class="pin-button__icon" [icon]="icon" />
        }
        <ng-content />
      </span>
      @if (label(); as label) {
        <span class="pin-button__label">{{ label }}</span>
      }
    </span>
  `,
  styleUrl: './pin-button.component.css',
  host: {
    '(click)': 'handleClick()',
    '(keydown.enter)': 'pressLikeButton($event)',
    '(keydown.space)': 'pressLikeButton($event)',
  },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PinButtonComponent {
  readonly icon = input<string>();
  readonly src = input<string>();
  readonly label = input<string>();
  /** A click selects it, and the next one lets go. */
  readonly selectable = input(false, { transform: booleanAttribute });
  readonly size = input<'small' | 'medium' | 'large'>('medium');
  readonly buttonType = input<string>('default');
  readonly buttonShape = input<`${PinButtonShape}`>(PinButtonShape.Circle);
  readonly buttonAlign = input<`${PinButtonAlign}`>(PinButtonAlign.Center);
  readonly direction = input<'column' | 'row'>('column');
  readonly fill = input(false, { transform: booleanAttribute });
  /**
   * A model, so that a parent can bind it both ways and hears of each toggle.
   */
  readonly selected = model(false);
  readonly disabled = input(false, { transform: booleanAttribute });

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /**
   * Decides whether the browser already provides role, focus and keys, or this class has to.
   */
  private readonly isButton = this.host instanceof HTMLButtonElement;

  protected readonly background = computed(() => {
    const src = this.src();
    return src ? toCssUrl(src) : null;
  });
  /**
   * The defaults give `pin-button pin-button--medium pin-button--circle`. Modifiers that don't
   * apply are false and get filtered out, and 'default', 'column' and 'center' add no class.
   */
  protected readonly classes = computed(() => {
    const modifiers = [
      this.selected() && 'selected',
      this.disabled() && 'disabled',
      this.size(),
      this.buttonType() !== 'default' && this.buttonType(),
      this.direction() === 'row' && 'row',
      this.buttonShape(),
      this.fill() && 'fill',
      this.buttonAlign() === PinButtonAlign.Left && 'left',
    ];
    return ['pin-button', ...modifiers.filter(Boolean).map((name) => `pin-button--${name}`)].join(
      ' ',
    );
  });

  constructor() {
    if (this.isButton) return;
    // A role or tabindex written on the element in the parent's template wins over these defaults.
    if (!this.host.hasAttribute('role')) this.host.setAttribute('role', 'button');
    if (!this.host.hasAttribute('tabindex')) this.host.tabIndex = 0;
  }

  focus(): void {
    this.host.focus();
  }

  /** Other elements know nothing of keys. */
  protected pressLikeButton(event: Event): void {
    // A real button makes its own click from these keys, and a second one would undo the
    // selection. Keys pressed in projected content belong to that content.
    if (this.isButton || event.target !== this.host) return;
    // Keeps the space bar from scrolling the page.
    event.preventDefault();
    // A real click event reaches `handleClick` and the parent's own listeners alike.
    this.host.click();
  }

  protected handleClick(): void {
    if (this.selectable() && !this.disabled()) this.selected.update((selected) => !selected);
  }
}
