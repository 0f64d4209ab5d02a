import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { userEvent } from 'vitest/browser';
import { pressOnce } from './press-once';

@Component({
  template: `
    <button id="next" (click)="onPress('next')">Next</button>
    <button id="close" (click)="row.focus()">Close</button>
    <div #row id="row" tabindex="0" (keyup.enter)="onPress('row')"></div>
  `,
})
class PageComponent {
  readonly onPress = vi.fn();

  constructor() {
    pressOnce();
  }
}

it.each([
  ['once what a key is held on', 'next', 'next', ['next']],
  ['nothing where the focus has gone on meanwhile', 'close', 'row', []],
  ['what the key is pressed and released on', 'row', 'row', ['row']],
])('presses %s', async (_, start, end, pressed) => {
  const { nativeElement, componentInstance } = TestBed.createComponent(PageComponent);
  nativeElement.querySelector(`#${start}`).focus();
  await userEvent.keyboard('{Enter>3/}');
  expect(document.activeElement?.id).toBe(end);
  expect(componentInstance.onPress.mock.calls.flat()).toEqual(pressed);
});
