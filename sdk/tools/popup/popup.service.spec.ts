/*
 * Opens popups through the real service and overlay, and checks where they appear, what they show
 * and how they report their end. The helper `open` records what `afterClosed$` emits, with 'end'
 * added on completion, so one comparison shows that there was a single event and nothing after it.
 */
import { Component, inject, TemplateRef, viewChild } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { PopupRef } from './popup-ref';
import { PopupRequest, PopupService } from './popup.service';

@Component({ template: '{{ popupRef.data }}' })
class ContentComponent {
  readonly popupRef = inject(PopupRef);
}

@Component({
  template: `
    <ng-template #content let-close="close">
      <button (click)="close('done')">Done</button>
    </ng-template>
  `,
})
class HostComponent {
  readonly content = viewChild.required<TemplateRef<unknown>>('content');
}

describe('PopupService', () => {
  let origin: HTMLElement;
  // Popups are drawn in the overlay container, outside any fixture, so the whole document is
  // searched. After closing the result is null, despite the type.
  const findPopup = () => document.querySelector<HTMLElement>('app-popup')!;
  const findScrim = () => document.querySelector<HTMLElement>('.popup-scrim');

  function open(request: Omit<PopupRequest, 'origin'>) {
    const popupRef = TestBed.inject(PopupService).open({ origin, ...request });
    // Attaching alone does not finish the drawing; the tick renders the content before a test
    // looks at it.
    TestBed.tick();
    const events: unknown[] = [];
    popupRef.afterClosed$.subscribe({
      next: (event) => events.push(event),
      complete: () => events.push('end'),
    });
    return { popupRef, events };
  }

  beforeEach(() => {
    origin = document.body.appendChild(document.createElement('div'));
    // The origin touches the upper edge of the window, which leaves no room above it.
    Object.assign(origin.style, { position: 'fixed', inset: '0 auto auto 100px', height: '20px' });
  });
  afterEach(() => origin.remove());

  it('shows a text without its scripts, below where there is no room above', () => {
    const { events } = open({ content: '<b>Heart</b><img src="" onerror="alert(1)">', data: 7 });
    expect(findPopup().querySelector('b')!.textContent).toBe('Heart');
    expect(findPopup().innerHTML).not.toContain('alert');
    // The origin ends at 20px and the distance is 12px, so the popup begins at 32px.
    expect(findPopup().getBoundingClientRect().top).toBeCloseTo(32);

    findScrim()!.click();
    // A click beside the popup returns the data it was opened with, whereas `close` returns what
    // it is given.
    expect(events).toEqual([{ type: 'backdropClick', data: 7 }, 'end']);
    expect([findPopup(), findScrim()]).toEqual([null, null]);
  });

  it('shows a component or a template, which can close it', async () => {
    const first = open({ content: ContentComponent, data: 'Aorta', hasBackdrop: false });
    expect([findPopup().textContent, findScrim()]).toEqual(['Aorta', null]);
    const isOver: boolean[] = [];
    first.popupRef.entered$.subscribe((entered) => isOver.push(entered));
    // The pointer is watched on the overlay's own element, which is the parent of `app-popup`.
    const pane = findPopup().parentElement!;
    for (const type of ['mouseenter', 'mouseleave']) pane.dispatchEvent(new MouseEvent(type));
    first.popupRef.close();
    // Comes after the closing and must not be recorded, as `entered$` has completed.
    pane.dispatchEvent(new MouseEvent('mouseenter'));
    expect(isOver).toEqual([true, false]);

    const host = TestBed.createComponent(HostComponent);
    await host.whenStable();
    const { events } = open({ content: host.componentInstance.content() });
    findPopup().querySelector('button')!.click();
    expect(events).toEqual([{ type: 'close', data: 'done' }, 'end']);
  });
});
