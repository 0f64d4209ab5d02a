import { Directive } from '@angular/core';

/** A click on a field selects its text, so that typing replaces it. */
@Directive({ selector: '[appSelectOnFocus]', host: { '(click)': 'selectText($event)' } })
export class SelectOnFocusDirective {
  protected selectText({ target }: Event): void {
    if (target instanceof HTMLInputElement) target.select();
  }
}
