import { afterNextRender, Directive, ElementRef, inject } from '@angular/core';
import { scrollIntoSight } from '../../ui/kit/scroll-into-sight';

/**
 * What became of a form. It comes into view, also in a small window. With a `tabindex` it takes the focus: far from the
 * button that was pressed, the view would soon go back to that.
 */
@Directive({ selector: '[appAnswer]', host: { class: 'takes-focus', role: 'alert' } })
export class AnswerDirective {
  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    const show = () => {
      scrollIntoSight(nativeElement);
      nativeElement.focus({ preventScroll: true });
    };
    afterNextRender({ read: show });
  }
}
