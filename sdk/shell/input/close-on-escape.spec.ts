/*
 * Plays key presses against two signals that stand for an open drawer and menu, and records what
 * gets closed. Registration happens in an effect, so a change of a signal counts only after a
 * tick.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { closeOnEscape } from './close-on-escape';

describe('the Escape key', () => {
  const names = ['drawer', 'menu'];
  let closed: string[];
  let open: ReturnType<typeof signal<boolean>>[];

  // One long press: keydown, its repetition while the key is held, and the release.
  const press = (target: Element = document.body) => {
    const event = { key: 'Escape', bubbles: true, cancelable: true };
    for (const repeat of [false, true]) {
      target.dispatchEvent(new KeyboardEvent('keydown', { ...event, repeat }));
    }
    target.dispatchEvent(new KeyboardEvent('keyup', event));
  };

  beforeEach(() => {
    closed = [];
    open = names.map(() => signal(false));
    TestBed.runInInjectionContext(() =>
      names.forEach((name, i) => {
        closeOnEscape(open[i], () => {
          closed.push(name);
          open[i].set(false);
          // Runs the effect's cleanup, which takes the entry off the stack. Without it, the next
          // press would close the same thing again.
          TestBed.tick();
        });
      }),
    );
  });
  const show = (i: number) => {
    open[i].set(true);
    TestBed.tick();
  };

  it('closes one thing with each press, however long, that which was opened last first', () => {
    // Against the order of registration, so only the order of opening can explain the result.
    show(1);
    show(0);
    press();
    expect(closed).toEqual(['drawer']);
    press();
    press();
    expect(closed).toEqual(['drawer', 'menu']);
  });

  it('leaves what is open alone when it was used for something else', () => {
    show(0);
    const field = document.body.appendChild(document.createElement('input'));
    press(field);
    field.remove();

    const useKey = (event: Event) => event.preventDefault();
    const released = vi.fn();
    // The body hears the key before the window's bubbling listener, which then finds it used.
    document.body.addEventListener('keydown', useKey);
    document.body.addEventListener('keyup', released);
    press();
    document.body.removeEventListener('keydown', useKey);
    document.body.removeEventListener('keyup', released);
    expect([closed, released.mock.calls]).toEqual([[], []]);
  });
});
