/*
 * Takes controls away from a small bar, disables or covers them, and checks which element has the
 * focus afterwards. The bar is drawn from a single stage, and a test steps through stages after it
 * has set the focus. Timers are faked and run by hand, whereas frames are real, because some
 * changes of focus come only with drawing. What is expected rests on the nesting of the template:
 * the search for an heir goes outwards from box to box.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { userEvent } from 'vitest/browser';
import { keepFocus } from './keep-focus';

/** What the bar shows: a control goes, can't be pressed any more, or goes with its whole group, for a dialog or not. */
type Stage = 'all' | 'gone' | 'disabled' | 'alone' | 'moved' | 'dialog' | 'cover';

@Component({
  template: `
    <button id="far">Far</button>
    @if (stage() === 'dialog') {
      <div role="dialog"><button id="inside">Inside</button></div>
    }
    @if (stage() === 'cover') {
      <button id="inside" style="position: fixed; inset: 0">Cover</button>
    }
    <div>
      @if (!['alone', 'moved', 'dialog'].includes(stage())) {
        <p>
          <button id="first">First</button>
          @if (stage() !== 'gone') {
            <button id="pressed" [disabled]="stage() === 'disabled'">Pressed</button>
          }
          <button id="next" hidden>Next</button>
        </p>
      }
      <button id="outside">Outside</button>
    </div>
    @if (stage() === 'moved') {
      <button id="pressed">Pressed</button>
    }
  `,
})
class BarComponent {
  readonly stage = signal<Stage>('all');

  constructor() {
    // Has to run in the constructor: it injects its services and registers a render hook, which
    // need an injection context.
    keepFocus();
  }
}

describe('the focus', () => {
  const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));
  const focusPressed = () => document.getElementById('pressed')!.focus();
  const create = () => {
    const fixture = TestBed.createComponent(BarComponent);
    return (stage: Stage) => {
      fixture.componentInstance.stage.set(stage);
      fixture.detectChanges();
    };
  };
  // Leaves the timers waiting between the stages, so a control can come back before the focus is
  // handed on.
  const change = async (stages: Stage[], begin = focusPressed) => {
    const show = create();
    show('all');
    begin();
    for (const stage of stages) {
      show(stage);
      document.getElementById('inside')?.focus();
      // The browser takes the focus from a disabled control when it draws.
      await nextFrame();
      // Callbacks run before their frame is drawn, so only the second one shows that a drawing
      // lies behind.
      await nextFrame();
    }
    // Runs the waiting `handOn` without its 400 ms, but no timers that are set meanwhile.
    vi.runOnlyPendingTimers();
    return document.activeElement?.id;
  };

  // Only these two are faked. With `requestAnimationFrame` among them, `nextFrame` would never
  // resolve by itself.
  beforeEach(() => vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));

  it.each<[Stage, string]>([
    ['gone', 'first'],
    ['disabled', 'first'],
    ['alone', 'outside'],
  ])('goes to the nearest control of the group (%s)', async (stage, heir) => {
    expect(await change([stage])).toBe(heir);
  });

  it('goes on from the control that has it and is pressed once more', async () => {
    const pressAgain = () => {
      focusPressed();
      // The press lies inside the remembered control, so `forget` keeps the place. No focusin
      // would bring it back, as the control has the focus already.
      document.activeElement!.dispatchEvent(new Event('pointerdown', { bubbles: true }));
    };
    expect(await change(['gone'], pressAgain)).toBe('first');
  });

  it.each([
    ['leaves who has clicked and then uses keys for the model', '{PageDown}', ''],
    ['goes on with who presses the clicked control by keyboard', '{Enter}', 'first'],
  ])('%s', async (_, key, heir) => {
    const show = create();
    show('all');
    await userEvent.click(document.getElementById('pressed')!);
    // After a click `pointedAt` is this control. PageDown then clears the place, while Enter
    // counts as use and remembers it again.
    await userEvent.keyboard(key);
    show('gone');
    vi.runOnlyPendingTimers();
    expect(document.activeElement?.id).toBe(heir);
  });

  it.each<[string, Stage[]]>([
    ['that was disabled for a moment', ['disabled', 'all']],
    ['that opened a dialog, though it is a new one', ['dialog', 'all']],
    ['that opened a dialog, though it is a new one in another group', ['dialog', 'moved']],
  ])('goes back to the control %s', async (_, stages) => {
    // The new control is found by its name: 'all' has it in the div around the old group, 'moved'
    // only one box further out.
    expect(await change(stages)).toBe('pressed');
  });

  it('goes back to where a dialog was opened, also after a way out of it and in again', async () => {
    const show = create();
    show('all');
    focusPressed();
    show('dialog');
    // The opener is stored at the first entry only, so the way over Far doesn't replace it.
    for (const id of ['inside', 'far', 'inside']) document.getElementById(id)!.focus();
    show('all');
    vi.runOnlyPendingTimers();
    expect(document.activeElement?.id).toBe('pressed');
  });

  it.each([
    ['a control', 0],
    ['what only leads on', -1],
  ])('goes back at once to %s where a dialog was opened', (_, tabIndex) => {
    const show = create();
    show('all');
    const far = document.getElementById('far')!;
    // With -1 it can't be reached by Tab, yet it still gets the focus: a usable opener is returned
    // before `isTabbable` is asked.
    far.tabIndex = tabIndex;
    far.focus();
    show('dialog');
    document.getElementById('inside')!.focus();
    // No timer is run after this, so the render hook itself has to lead back.
    show('all');
    expect(document.activeElement?.id).toBe('far');
  });

  it('goes to the control that what has gone belonged to, also if one came from another', () => {
    const show = create();
    show('all');
    focusPressed();
    show('dialog');
    // Must be set before the focus enters, since the opener is chosen at that moment. It then wins
    // over Pressed, which had the focus last.
    document.querySelector<HTMLElement>('[role=dialog]')!.dataset['leadsBack'] = 'far';
    document.getElementById('inside')!.focus();
    show('all');
    expect(document.activeElement?.id).toBe('far');
  });

  it.each([
    ['takes the view along', window, true],
    ['leaves the page around a frame alone', null, false],
  ])('%s', async (_, parent, isInSight) => {
    scrollTo(0, 0);
    // In a page without a frame around it `parent` is the window itself.
    vi.stubGlobal('parent', parent);
    create()('all');
    const outside = document.getElementById('outside')!;
    const readSight = () => {
      vi.runOnlyPendingTimers();
      return outside.getBoundingClientRect().top < innerHeight;
    };
    outside.style.marginTop = '9999px';
    // Keeps the browser from scrolling by itself, which would hide whether the view was made to
    // follow.
    outside.focus({ preventScroll: true });
    expect(readSight()).toBe(isInSight);

    // It moves as it grows.
    outside.style.cssText = 'margin-top: 19999px; padding: 9px';
    await nextFrame();
    await nextFrame();
    expect(readSight()).toBe(isInSight);
  });

  it('shows where it is in a panel that has been scrolled', () => {
    vi.stubGlobal('parent', window);
    create()('all');
    const outside = document.getElementById('outside')!;
    const panel = outside.parentElement!;
    panel.style.cssText = 'height: 60px; overflow: auto';
    outside.style.marginBottom = '999px';
    // The margin gives the panel enough to scroll, and this moves the button out above its upper
    // edge.
    panel.scrollTop = 500;
    outside.focus({ preventScroll: true });
    vi.runOnlyPendingTimers();
    expect(outside.getBoundingClientRect().bottom).toBeGreaterThan(
      panel.getBoundingClientRect().top,
    );
  });

  it('finds what still moves in at its place', () => {
    create()('all');
    const outside = document.getElementById('outside')!;
    const readTop = () => outside.getBoundingClientRect().top;
    const top = readTop();
    outside.style.translate = '0 900px';
    // Reading the place also makes the browser take in the 900 px. Without that the next style
    // would have nothing to start its transition from.
    expect(readTop()).toBe(top + 900);
    outside.style.cssText = 'transition: translate 9s';
    expect(readTop()).toBeGreaterThan(top);
    // A dispatched Tab moves no focus, so only listeners can end the transition before its 9
    // seconds.
    document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab' }));
    expect(readTop()).toBe(top);
  });

  it('goes to the beginning of what a cover lay on', async () => {
    // Nothing had the focus before the cover. Its corner is 0, 0 and no control shares its name,
    // so the one nearest to that corner gets the focus.
    expect(await change(['cover', 'all'], () => {})).toBe('far');
  });

  // Doesn't bubble, but `forget` listens on the document in the capture phase and hears it all the
  // same.
  const pressBeside = () => document.body.dispatchEvent(new Event('pointerdown'));
  // The first press clears the place. In the second case the dialog's opener is therefore null,
  // and `beginAtTop` focuses the body. In the third, `blur` on a usable control sets `isLeft`, so
  // `handOn` doesn't give the focus back.
  it.each<[string, Stage[], () => void]>([
    ['a press beside it', ['gone'], pressBeside],
    ['a press beside it, before a dialog came and went', ['dialog', 'all'], pressBeside],
    ['the end of the page', ['all'], () => (document.activeElement as HTMLElement).blur()],
  ])('stays away when the user has let go of it (%s)', async (_, stages, letGo) => {
    const begin = () => {
      focusPressed();
      letGo();
    };
    expect(await change(stages, begin)).toBe('');
  });
});
