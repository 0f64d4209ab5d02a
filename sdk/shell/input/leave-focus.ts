import { DestroyRef, inject } from '@angular/core';

/**
 * Whatever opens or closes in the viewer may ask for the focus, also while somebody writes in the page around it. It gets
 * it once people come back to the viewer.
 */
export function leaveFocusToPage(): void {
  const { focus } = HTMLElement.prototype;
  let goOn = () => {};
  HTMLElement.prototype.focus = function (this: HTMLElement, options) {
    if (document.hasFocus()) focus.call(this, options);
    else goOn = () => focus.call(this, options);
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
