/*
 * Holds keys on a small page where a click may move the focus on, and checks what the held and
 * released keys still do. One spy takes the name of whatever was pressed.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { userEvent } from 'vitest/browser';
import { pressOnce } from './press-once';

@Component({
  template: `
    <button id="next" (click)="onPress('next')">Next</button>
    <button id="close" (click)="row.focus()">Close</button>
    <div #row id="row" tabindex="0" (keyup.enter)="onPress('row')"></div>
    <button id="write" (click)="field.focus()">Write</button>
    <textarea #field></textarea>
    <div id="text" tabindex="0" style="height: 100px; overflow: auto">
      <div style="height: 300px"></div>
    </div>
  `,
})
class PageComponent {
  readonly onPress = vi.fn();

  constructor() {
    pressOnce();
  }
}

// On "close", the first Enter clicks and moves the focus to the row. The key then comes up on the
// row, where it did not go down, so the row must not hear it.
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

it('leaves the space bar to scroll for as long as it is held', async () => {
  const { nativeElement } = TestBed.createComponent(PageComponent);
  const text = nativeElement.querySelector('#text');
  text.focus();
  await userEvent.keyboard('{ >4/}');
  // Content of 300px in a box of 100px leaves 200px to scroll. Polling allows for scrolling that
  // takes a while.
  await expect.poll(() => text.scrollTop).toBe(200);
});

it('writes only what is pressed in the text', async () => {
  const { nativeElement } = TestBed.createComponent(PageComponent);
  nativeElement.querySelector('#write').focus();
  // The first Enter moves the focus into the text, where its repeats would write line breaks. "a"
  // goes down in the text itself, so all three are written.
  await userEvent.keyboard('{Enter>3/}{a>3/}');
  expect(nativeElement.querySelector('textarea').value).toBe('aaa');
});
