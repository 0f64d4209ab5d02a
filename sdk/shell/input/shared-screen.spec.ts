/*
 * Touches three buttons in a row, the first of which plays the model, and collects the clicks that
 * arrive at the body. The tests cover taps beside a finger that stays on the model, several taps
 * at once, what a tap does to the focus, and touches that must not click.
 */
import { TestBed } from '@angular/core/testing';
import { touch } from '../testing/real-input';
import { clickForEachFinger } from './shared-screen';

describe('clickForEachFinger', () => {
  let clicks: string[];
  // The middles of the buttons, which are 100px wide and start at 0, 100 and 200px.
  const [onModel, onOne, onOther]: [number, number][] = [
    [50, 50],
    [150, 50],
    [250, 50],
  ];
  const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

  beforeEach(() => {
    document.body.innerHTML = ['model', 'one', 'other']
      .map((name, index) => `<button id="${name}" style="left: ${100 * index}px"></button>`)
      .join('');
    for (const { style } of document.querySelectorAll('button')) {
      // Without `touch-action: none`, the browser could take a moving finger for scrolling and
      // cancel its pointer.
      style.cssText += 'position: fixed; top: 0; width: 100px; height: 100px; touch-action: none';
    }
    clicks = [];
    document.body.onclick = ({ target }) => clicks.push((target as Element).id);
    TestBed.runInInjectionContext(() => clickForEachFinger('#model'));
  });
  afterEach(() => {
    document.body.onclick = null;
    document.body.innerHTML = '';
  });

  it('lets people tap on buttons while others turn the model', async () => {
    await touch('touchStart', onModel);
    await touch('touchMove', [70, 50]);
    for (const button of [onOne, onOther]) {
      // The finger on the model is listed again because it is still down.
      await touch('touchStart', [70, 50], button);
      await touch('touchEnd', [...button, 1]);
    }
    await touch('touchEnd');
    expect(clicks).toEqual(['one', 'other']);
  });

  it('makes one click of each tap, alone or together', async () => {
    await touch('touchStart', onOne);
    await touch('touchEnd');
    await touch('touchStart', onOne, onOther);
    await touch('touchEnd');
    // Leaves time for a second click of the same tap to arrive and be counted.
    await pause(50);
    // Sorted, as it does not matter which of two fingers lifted together clicks first.
    expect(clicks.sort()).toEqual(['one', 'one', 'other']);
  });

  it('counts quick taps, leads into fields, and leaves disabled buttons alone', async () => {
    vi.spyOn(Event.prototype, 'timeStamp', 'get').mockReturnValue(0); // quick, on any machine
    const details: number[] = [];
    document.body.onclick = ({ detail }) => details.push(detail);
    const [field, disabled] = [document.createElement('select'), document.createElement('button')];
    disabled.disabled = true;
    document.getElementById('one')!.replaceWith(field);
    document.body.append(disabled);
    field.style.cssText = 'position: fixed; left: 100px; top: 0; width: 100px; height: 100px';
    disabled.style.cssText = 'position: fixed; left: 300px; top: 0; width: 100px; height: 100px';
    await touch('touchStart', onModel);
    for (const place of [onOther, onOther, onOne, [350, 50] as [number, number]]) {
      await touch('touchStart', onModel, place);
      await touch('touchEnd', [...place, 1]);
    }
    await touch('touchEnd');
    // Two quick taps on the same button count 1 and 2, the field starts again at 1, and the
    // disabled button adds nothing.
    expect(details).toEqual([1, 2, 1]);
    expect(document.activeElement).toBe(field);
    expect(field.matches(':open')).toBe(true);
  });

  it('leaves the focus to a field that another finger has just opened', async () => {
    const field = document.getElementById('other')!.appendChild(document.createElement('input'));
    await touch('touchStart', onModel, onOne);
    // The focus moves while the finger is still down on the other button. Its tap has to click
    // without taking the focus back.
    field.focus();
    await touch('touchEnd');
    expect(clicks).toEqual(['one']);
    expect(document.activeElement).toBe(field);
  });

  it('makes none of two fingers on the model, nor of one that is held or moves', async () => {
    await touch('touchStart', onModel, [60, 50]);
    await touch('touchEnd');
    await touch('touchStart', onModel, onOne, onOther);
    // From 250 to 270px the finger stays on its button, so it is the movement that rules out a
    // click, not leaving the button.
    await touch('touchMove', onModel, onOne, [270, 50]);
    await touch('touchEnd', [270, 50, 2]);
    // The finger on "one" has not moved, so only the time it is held keeps it from clicking.
    await pause(550);
    await touch('touchEnd');
    expect(clicks).toEqual([]);
  });
});
