/*
 * Styles a native button or link through classes computed from its inputs. The classes sit on an
 * inner span, while the host element carries the expanded class and the disabled attributes.
 * Presses, focus and navigation stay with the native element, and there is no output of its own.
 */
import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  input,
} from '@angular/core';

export enum ButtonSize {
  XSmall = 'xsmall',
  Small = 'small',
  Medium = 'medium',
  Large = 'large',
}

export enum ButtonType {
  Default = 'default',
  Flat = 'flat',
  Primary = 'primary',
  Info = 'info',
  Outline = 'outline',
  Text = 'text',
  White = 'white',
}

export enum ButtonTheme {
  Dark = 'dark',
  Light = 'light',
  Themed = 'themed',
}

/**
 * Default adds no class, unlike the default type: both would otherwise yield app-button--default.
 */
export enum ButtonShape {
  Default = 'default',
  Circle = 'circle',
  Rounded = 'rounded',
  Square = 'square',
}

export enum ButtonAlign {
  Left = 'left',
  Center = 'center',
}

/** A text button on a native button or link. */
@Component({
  selector: 'button[app-button], a[app-button]',
  template: `<span [class]="classes()"><ng-content /></span>`,
  styleUrl: './button.component.css',
  host: {
    '[class.expanded]': 'expanded()',
    '[attr.disabled]': 'disabled() ? "" : null',
    '[attr.aria-disabled]': 'loading() || disabled()',
  },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ButtonComponent {
  /**
   * The template literal type accepts plain strings such as "large" in templates, which the bare
   * enum type would refuse.
   */
  readonly buttonSize = input<`${ButtonSize}`>(ButtonSize.Medium);
  /** Other names than these pass into the class. */
  readonly buttonType = input<`${ButtonType}` | (string & {})>(ButtonType.Default);
  readonly buttonTheme = input<`${ButtonTheme}`>(ButtonTheme.Dark);
  readonly buttonShape = input<`${ButtonShape}`>(ButtonShape.Default);
  readonly buttonAlign = input<`${ButtonAlign}`>(ButtonAlign.Center);
  /**
   * Has no transform, unlike the flags below, so it needs a bound boolean and not a bare
   * attribute.
   */
  readonly uppercase = input(true);
  /**
   * booleanAttribute lets the bare attribute count as true, and the text "false" as false.
   */
  readonly selected = input(false, { transform: booleanAttribute });
  readonly expanded = input(false, { transform: booleanAttribute });
  /** It keeps the focus, which a disabled one loses, so whoever handles its presses ignores them meanwhile. */
  readonly loading = input(false, { transform: booleanAttribute });
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly bordered = input(true);

  protected readonly classes = computed(() => {
    // Each entry is a name or a falsy value, and the falsy ones are filtered out below. A new
    // modifier needs only a line here and its style.
    const modifiers = [
      this.buttonSize(),
      this.buttonType(),
      this.buttonTheme(),
      this.buttonShape() !== ButtonShape.Default && this.buttonShape(),
      this.selected() && 'selected',
      this.uppercase() && 'uppercase',
      this.disabled() && 'disabled',
      !this.bordered() && 'no-border',
      this.expanded() && 'expanded',
      this.buttonAlign() === ButtonAlign.Left && 'left',
      this.loading() && 'loading',
    ];
    // With all inputs at their defaults this gives: app-button app-button--medium
    // app-button--default app-button--dark app-button--uppercase.
    return ['app-button', ...modifiers.filter(Boolean).map((name) => `app-button--${name}`)].join(
      ' ',
    );
  });
}
