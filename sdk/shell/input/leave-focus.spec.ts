/*
 * Tries out the `focus` method that `leaveFocusToPage` puts on all HTML elements while its
 * component lives. A mocked `document.hasFocus` stands for people being in the viewer or in the
 * page around it.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { leaveFocusToPage } from './leave-focus';

@Component({ template: '<button>Menu</button>' })
class ViewerComponent {
  constructor() {
    leaveFocusToPage();
  }
}

it('asks for the focus only once people are in the viewer', () => {
  const fixture = TestBed.createComponent(ViewerComponent);
  const button = fixture.nativeElement.querySelector('button') as HTMLElement;
  const isInViewer = vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  button.focus();
  expect(document.activeElement).toBe(document.body);
  isInViewer.mockReturnValue(true);
  // Until now the call was only remembered. This event carries it out, as nothing but the body has
  // the focus.
  window.dispatchEvent(new Event('focus'));
  expect(document.activeElement).toBe(button);
});

it('marks what it gives the focus to only for those who use the keyboard', () => {
  // The spy has to be there before the component, which keeps the method it finds and calls it
  // later. So the spy sees the options that reach the browser, not those the test passes.
  const focus = vi.spyOn(HTMLElement.prototype, 'focus');
  const fixture = TestBed.createComponent(ViewerComponent);
  const button = fixture.nativeElement.querySelector('button') as HTMLElement;
  vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  const askAfter = (event: Event) => {
    document.body.dispatchEvent(event);
    button.focus();
    return focus.mock.lastCall;
  };
  const press = new MouseEvent('mousedown', { bubbles: true, buttons: 1, detail: 1 });
  expect(askAfter(press)).toEqual([{ focusVisible: false }]);
  // The browser knows best.
  const key = new KeyboardEvent('keydown', { bubbles: true, key: 'n' });
  expect(askAfter(key)).toEqual([undefined]);
});
