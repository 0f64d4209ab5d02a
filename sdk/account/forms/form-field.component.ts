import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  input,
  viewChild,
} from '@angular/core';

/** A control with its name, and help below. */
@Component({
  selector: 'app-form-field',
  template: `
    <label
      #field
      class="field"
      [class]="['field--' + theme(), 'field--' + display()]"
      [class.field--compact]="isCompact()"
      [attr.aria-label]="label() || null"
    >
      @if (label(); as label) {
        <span class="field__label" [class.field__label--uppercase]="uppercase()">{{ label }}</span>
      }
      <ng-content />
      <span class="field__help"><ng-content select="[form-field-help]" /></span>
    </label>
  `,
  styles: `
    :host {
      display: block;
    }
    .field--inline {
      display: flex;
      align-items: baseline;
      gap: var(--space-m);
    }
    .field--compact {
      margin-bottom: 0;
    }
    .field--dark {
      color: inherit;
    }
    .field__label--uppercase {
      letter-spacing: 0.08em;
      text-transform: uppercase;
    }
    .field__help:not(:empty) {
      display: block;
      margin-top: var(--space-s);
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class FormFieldComponent implements AfterViewInit {
  readonly label = input('');
  readonly display = input<'block' | 'inline'>('block');
  readonly theme = input<'dark' | 'light'>('dark');
  readonly uppercase = input(true);
  readonly isCompact = input(false);

  private readonly field = viewChild.required<ElementRef<HTMLElement>>('field');

  /** Else a click into a text that is being edited would move the cursor. */
  ngAfterViewInit(): void {
    const { nativeElement } = this.field();
    if (!nativeElement.querySelector('[contenteditable]')) return;
    nativeElement.addEventListener('click', (event) => event.preventDefault());
  }
}
