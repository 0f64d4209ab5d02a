/*
 * Presses a real Enter on a button whose click moves the focus to a row, and checks that the row
 * doesn't take the key's release for a press of its own.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { userEvent } from 'vitest/browser';
import { ignoreStrayReleases } from './stray-releases';

@Component({
  template: `
    <button (click)="row.focus()">Close</button>
    <div #row tabindex="0" (keyup.enter)="onPress()"></div>
  `,
})
class PageComponent {
  readonly onPress = vi.fn();

  constructor() {
    ignoreStrayReleases();
  }
}

it('presses nothing where the focus has gone on while the key was held', async () => {
  const { nativeElement, componentInstance } = TestBed.createComponent(PageComponent);
  nativeElement.querySelector('button').focus();
  await userEvent.keyboard('{Enter}');
  expect(document.activeElement).toBe(nativeElement.querySelector('div'));
  expect(componentInstance.onPress).not.toHaveBeenCalled();
  // Now the key goes down and comes up on the row itself, so both targets agree and the release
  // gets through.
  await userEvent.keyboard('{Enter}');
  expect(componentInstance.onPress).toHaveBeenCalledOnce();
});
