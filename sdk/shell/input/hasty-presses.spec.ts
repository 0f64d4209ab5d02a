/*
 * Presses points on a small page where a press may remove, redraw or cover what was pressed, and
 * compares which handlers answered. Each handler adds its name to one list, so a press that was
 * held back shows as a missing name. Between presses the page has to render and look for changes,
 * since the next press is judged by what lies there then.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { mouse, touch } from '../testing/real-input';
import { ignoreHastyPresses } from './hasty-presses';

type Point = [x: number, y: number];

/** A button over the model that goes with a press, a bar, and a menu that opens over its button. */
@Component({
  template: `
    <div id="model" (pointerdown)="tell('down')" (click)="tell('model')"></div>
    @if (isOpen()) {
      <button style="left: 0" (click)="isOpen.set(false); tell('draw')">Draw</button>
    }
    @for (step of [steps()]; track step) {
      <button style="left: 100px" (click)="steps.set(step + 1); tell('next')">Next</button>
    }
    <button style="left: 140px" (click)="tell('undo')">Undo</button>
    <button style="left: 200px" (click)="hasMenu.set(true); tell('menu')">Menu</button>
    @if (hasMenu()) {
      <div role="menu"><button class="entry" (click)="tell('hide')">Hide</button></div>
    }
  `,
  styles: `
    #model,
    button {
      position: fixed;
      top: 0;
      width: 40px;
      height: 40px;
    }
    #model {
      left: 0;
      height: 80px;
    }
    .entry {
      left: 200px;
      width: 100px;
    }
  `,
})
class PageComponent {
  readonly heard: string[] = [];
  readonly isOpen = signal(true);
  readonly hasMenu = signal(false);
  readonly steps = signal(0);

  constructor() {
    ignoreHastyPresses();
  }

  tell(name: string): void {
    this.heard.push(name);
  }
}

/** The mouse goes on from there. */
const click = async ([x, y]: Point) => {
  await mouse('mousePressed', [x, y]);
  await mouse('mouseReleased', [x, y]);
  await mouse('mouseMoved', [x, y + 100], 'none');
};
const tap = async (point: Point) => {
  await touch('touchStart', point);
  await touch('touchEnd');
};
const swipe = async ([x, y]: Point) => {
  await touch('touchStart', [x, y]);
  await touch('touchMove', [x, y + 100]);
  await touch('touchEnd');
};
const pinch = async ([x, y]: Point) => {
  await touch('touchStart', [x, y]);
  // The second finger isn't primary, so `judge` releases the first one's press. From DRAW it lands
  // at y 120, below the 80 px of the model, and adds no 'down' of its own.
  await touch('touchStart', [x, y], [x, y + 100]);
  await touch('touchEnd');
};
const DRAW: Point = [20, 20];
/**
 * 35 px below DRAW, on the model: beyond the 20 px of a mouse, within the 50 px of a finger.
 */
const BESIDE_DRAW: Point = [20, 55];
const NEXT: Point = [135, 20];
/**
 * Only 10 px from NEXT. It counts because a button of the same name still lies where the first
 * press was.
 */
const UNDO: Point = [145, 20];
const MENU: Point = [220, 20];
/**
 * About 32 px from MENU. A finger's 50 px would reach it, but on a menu only 20 px apply.
 */
const HIDE: Point = [250, 30];
const MODEL = ['down', 'model'];

it.each([
  ['a drag', swipe],
  ['a pinch', pinch],
])('lets %s begin where something has just gone', async (_, move) => {
  const fixture = TestBed.createComponent(PageComponent);
  await fixture.whenStable();
  await tap(DRAW);
  await fixture.whenStable();
  await move(DRAW);
  expect(fixture.componentInstance.heard).toEqual(['draw', 'down']);
});

/** However slow the machine is. */
const [JUST_NOW, LONG_AGO] = [Infinity, 0];

it.each<[string, typeof click, Point[], number, string[]]>([
  ['no click on what lies behind', click, [DRAW, DRAW], JUST_NOW, ['draw']],
  ['no tap on what lies behind', tap, [DRAW, DRAW], JUST_NOW, ['draw']],
  ['no tap that a finger set down beside it', tap, [DRAW, BESIDE_DRAW], JUST_NOW, ['draw']],
  ['a click beside it', click, [DRAW, BESIDE_DRAW], JUST_NOW, ['draw', ...MODEL]],
  ['what can have been seen', click, [DRAW, DRAW], LONG_AGO, ['draw', ...MODEL]],
  ['what has been drawn anew', click, [NEXT, NEXT, NEXT], JUST_NOW, ['next', 'next', 'next']],
  ['what lies beside it', click, [NEXT, UNDO], JUST_NOW, ['next', 'undo']],
  ['no tap on the menu that it has opened there', tap, [MENU, MENU], JUST_NOW, ['menu']],
  ['a tap on the words beside it', tap, [MENU, HIDE], JUST_NOW, ['menu', 'hide']],
])('after a press counts %s', async (_, press, points, changed, heard) => {
  const fixture = TestBed.createComponent(PageComponent);
  await fixture.whenStable();
  // The look stores this time in `changed`, while events keep their real time stamps. With
  // Infinity the difference is -Infinity, below 500 ms; with 0 it is the whole age of the page.
  const now = vi.spyOn(performance, 'now').mockReturnValue(changed);
  onTestFinished(() => now.mockRestore());
  for (const point of points) {
    await press(point);
    await fixture.whenStable();
    // Longer than the 50 ms between looks. Before the first look `changed` is still Infinity, and
    // even LONG_AGO would count as recent.
    await new Promise((resolve) => setTimeout(resolve, 60)); // The page looks what has changed.
  }
  expect(fixture.componentInstance.heard).toEqual(heard);
});

it('takes a double click for one where the second would take back the first', async () => {
  const fixture = TestBed.createComponent(PageComponent);
  await fixture.whenStable();
  const next = (fixture.nativeElement as HTMLElement).querySelector('button:nth-of-type(2)')!;
  // Makes the button one of the TOGGLES. No pointerdown comes before, so only `detail` 2 after a
  // click already heard stops the second.
  next.ariaPressed = 'false';
  for (const detail of [1, 2])
    next.dispatchEvent(new MouseEvent('click', { detail, bubbles: true }));
  expect(fixture.componentInstance.heard).toEqual(['next']);
});
