import { afterNextRender, Directive, ElementRef, inject } from '@angular/core';
import { TEXT_FIELDS } from '../../shell/input/key-owner';
import { scrollIntoSight } from '../../ui/kit/scroll-into-sight';

/**
 * What became of a form. It comes into view, also in a small window. With a `tabindex` it takes the focus: far from the
 * button that was pressed, the view would soon go back to that. Whoever writes on meanwhile keeps it.
 */
@Directive({ selector: '[appAnswer]', host: { class: 'takes-focus', role: 'alert' } })
export class AnswerDirective {
  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    const show = () => {
      scrollIntoSight(nativeElement);
      if (document.activeElement?.matches(TEXT_FIELDS)) return;
      nativeElement.focus({ preventScroll: true });
    };
    afterNextRender({ read: show });
    // Whoever goes on has heard it. After a dialog that hides it, screen readers would read it again.
    const settle = () => nativeElement.removeAttribute('role');
    document.addEventListener('click', settle, { capture: true, once: true });
  }
}
