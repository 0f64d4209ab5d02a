import { Directive } from '@angular/core';

/** What is clicked or confirmed in here concerns nobody outside. */
@Directive({
  selector: '[appEventFence]',
  host: {
    '(click)': '$event.stopImmediatePropagation()',
    '(keyup.enter)': '$event.stopImmediatePropagation()',
  },
})
export class EventFenceDirective {}
