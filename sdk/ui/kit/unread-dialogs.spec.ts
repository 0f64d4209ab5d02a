/*
 * Checks in a browser that a press repeated while a confirm dialog comes or goes isn't taken for
 * an answer to it. A small page opens the dialog from a focused button and records what it closes
 * with. The tests press at set intervals, then look at how many dialogs are open, what was
 * recorded and whether an event got through.
 */
import { Component, inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { MatDialog } from '@angular/material/dialog';
import { userEvent } from 'vitest/browser';
import { pressOnce } from '../../shell/input/press-once';
import { mouse } from '../../shell/testing/real-input';
import { MATERIAL_DEFAULTS } from '../shared-material.module';
import { ConfirmDialogComponent } from './confirm-dialog.component';

@Component({ template: `<button (click)="ask()">Delete</button>` })
class PageComponent {
  private readonly dialog = inject(MatDialog);
  readonly answer = vi.fn();

  constructor() {
    pressOnce();
  }

  ask(): void {
    this.dialog.open(ConfirmDialogComponent).afterClosed().subscribe(this.answer);
  }
}

/**
 * The point lies 5px inside the button's corner, whatever covers it by then, so a second click
 * lands on what the dialog has laid over the button.
 */
const click = async (element: Element) => {
  const { x, y } = element.getBoundingClientRect();
  await mouse('mousePressed', [x + 5, y + 5]);
  await mouse('mouseReleased', [x + 5, y + 5]);
};
const start = () => {
  TestBed.configureTestingModule({ providers: [MATERIAL_DEFAULTS] });
  const { componentInstance, nativeElement } = TestBed.createComponent(PageComponent);
  const button: HTMLElement = nativeElement.querySelector('button');
  button.focus();
  return { button, answer: componentInstance.answer };
};

// With Enter, presses fall at about 0, 0, 300 and 600 ms. The one at 600 is more than 500 ms after
// the opening, yet is held back because the one at 300 began the wait anew. After the last pause
// of 600 ms a press counts.
it.each([
  ['second click answers', click, [0, 600], undefined],
  ['key pressed on and on answers', () => userEvent.keyboard('{Enter}'), [0, 300, 300, 600], true],
])('a %s only a question that can have been read', async (_, press, pauses, reply) => {
  const { button, answer } = start();
  for (const pause of pauses) {
    await press(button);
    await new Promise((resolve) => setTimeout(resolve, pause));
  }
  expect(TestBed.inject(MatDialog).openDialogs).toHaveLength(1);
  expect(answer).not.toHaveBeenCalled();
  await press(button);
  await expect.poll(() => answer.mock.calls).toEqual([[reply]]);
});

it.each([
  ['takes Enter pressed again for one meant for the dialog', 'Enter', false],
  ['lets Escape go on with what lies behind', 'Escape', true],
])('%s as that closes', async (_, key, isLetThrough) => {
  const { button, answer } = start();
  const init = { key, bubbles: true, cancelable: true };
  // Looks up the focus at each press, since it moves as the dialog comes and goes. The result is
  // false if a listener prevented the event.
  const press = () => document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', init));
  button.click();
  press();
  // The closing is then noted as `Infinity`, so any later press counts as too early. Escape must
  // get through all the same, as its closing isn't noted.
  const now = vi.spyOn(performance, 'now').mockReturnValue(Infinity); // however slow the machine is
  onTestFinished(() => now.mockRestore());
  TestBed.inject(MatDialog).closeAll();
  await expect.poll(() => answer.mock.calls).toHaveLength(1);
  expect(press()).toBe(isLetThrough);
});

it('leaves other keys alone, which may move the model while a dialog comes', async () => {
  const { button } = start();
  const onKey = vi.fn();
  window.addEventListener('keyup', onKey);
  onTestFinished(() => window.removeEventListener('keyup', onKey));
  // Holds the key down across the opening, so only its release meets the dialog.
  await userEvent.keyboard('{w>}');
  button.click();
  await userEvent.keyboard('{/w}');
  expect(onKey).toHaveBeenCalledOnce();
});
