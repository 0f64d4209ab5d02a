import { LiveAnnouncer } from '@angular/cdk/a11y';
import {
  afterRenderEffect,
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  input,
  viewChild,
} from '@angular/core';
import { debounceTime, fromEvent, startWith, take } from 'rxjs';

/** Who pauses for so long has finished writing, or is stuck. */
const PAUSE = 1000; // ms

/** A control with its name, and below it what is wrong and help. */
@Component({
  selector: 'app-form-field',
  template: `
    <label
      #field
      class="field"
      [class]="['field--' + theme(), 'field--' + display()]"
      [class.field--compact]="isCompact()"
      [class.field--invalid]="error()"
      [attr.aria-label]="label() || null"
    >
      @if (label(); as label) {
        <span class="field__label" [class.field__label--uppercase]="uppercase()">{{ label }}</span>
      }
      <ng-content />
      <span class="field__help">
        @if (error(); as error) {
          <span class="field__error">{{ error }}</span>
        }
        <ng-content select="[form-field-help]" />
      </span>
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
  /** Read out when its writer pauses: at once, it would interrupt every letter. */
  readonly error = input('');

  private readonly announcer = inject(LiveAnnouncer);
  private readonly field = viewChild.required<ElementRef<HTMLElement>>('field');

  constructor() {
    afterRenderEffect((onCleanup) => {
      const error = this.error();
      const field = this.field().nativeElement;
      const control = field.querySelector('input, textarea, select');
      control?.setAttribute('aria-invalid', `${!!error}`);
      control?.setAttribute('aria-description', error);
      if (!error) return;
      // It may stay the same while they write on.
      const pause = fromEvent(field, 'input').pipe(startWith(null), debounceTime(PAUSE), take(1));
      const telling = pause.subscribe(() => void this.announcer.announce(error, 'assertive'));
      onCleanup(() => telling.unsubscribe());
    });
  }

  /** Else a click into a text that is being edited would move the cursor. */
  ngAfterViewInit(): void {
    const { nativeElement } = this.field();
    if (!nativeElement.querySelector('[contenteditable]')) return;
    nativeElement.addEventListener('click', (event) => event.preventDefault());
  }
}
