import { InputModalityDetector } from '@angular/cdk/a11y';
import { DestroyRef, inject } from '@angular/core';
import { TEXT_FIELDS } from './key-owner';

/**
 * Whatever opens or closes in the viewer may ask for the focus, also while somebody writes in the page around it. It gets
 * it once people come back to the viewer.
 */
export function leaveFocusToPage(): void {
  const input = inject(InputModalityDetector);
  const { focus } = HTMLElement.prototype;
  let goOn = () => {};
  const take = (control: HTMLElement, options?: FocusOptions) => {
    // Browsers would mark it also for those who have pressed nothing but the model.
    const isPointing = /mouse|touch/.test(input.mostRecentModality ?? '');
    const unmarked = { ...options, focusVisible: false };
    focus.call(control, isPointing && !control.matches(TEXT_FIELDS) ? unmarked : options);
  };
  HTMLElement.prototype.focus = function (this: HTMLElement, options) {
    if (document.hasFocus()) take(this, options);
    else goOn = () => take(this, options);
  };
  const comeBack = () => {
    if (document.activeElement === document.body) goOn();
    goOn = () => {};
  };
  window.addEventListener('focus', comeBack);
  inject(DestroyRef).onDestroy(() => {
    HTMLElement.prototype.focus = focus;
    window.removeEventListener('focus', comeBack);
  });
}
