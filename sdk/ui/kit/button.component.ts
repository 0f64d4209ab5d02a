import { ChangeDetectionStrategy, Component, input } from '@angular/core';

export enum ButtonSize {
  XSmall = 'xsmall',
  Small = 'small',
  Medium = 'medium',
  Large = 'large',
}

export enum ButtonType {
  Default = 'default',
  Primary = 'primary',
  Outline = 'outline',
}

export enum ButtonTheme {
  Dark = 'dark',
  Light = 'light',
}

/** A text button on a native button or link. */
@Component({
  selector: 'button[app-button], a[app-button]',
  template: `
    <span
      [class]="
        'app-button app-button--' +
        [buttonSize(), buttonType(), buttonTheme()].join(' app-button--')
      "
    >
      <ng-content />
    </span>
  `,
  styleUrl: './button.component.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ButtonComponent {
  readonly buttonSize = input<`${ButtonSize}`>(ButtonSize.Medium);
  readonly buttonType = input<`${ButtonType}`>(ButtonType.Default);
  readonly buttonTheme = input<`${ButtonTheme}`>(ButtonTheme.Dark);
}
