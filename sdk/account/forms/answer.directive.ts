import { afterNextRender, Directive, ElementRef, inject } from '@angular/core';
import { scrollIntoSight } from '../../ui/kit/scroll-into-sight';

/** What became of a form. It comes into view, also in a small window. */
@Directive({ selector: '[appAnswer]', host: { role: 'alert' } })
export class AnswerDirective {
  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    afterNextRender({ read: () => scrollIntoSight(nativeElement) });
  }
}
