/*
 * Checks with real keyboard and mouse input what controls still hear while input is switched off
 * through the store, and that they work once it is on again. The second test adds the guard
 * against hasty presses, to see that the two work together.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { userEvent } from 'vitest/browser';
import { ignoreHastyPresses } from '../../shell/input/hasty-presses';
import { mouse } from '../../shell/testing/real-input';
import { provideTestStore } from '../../shell/testing/test-store';
import * as ViewActions from '../../shell/view/view.actions';
import { ViewState } from '../../shell/view/view.state';
import { refusePresses } from './refuse-presses';

it('lets a control hear no key but those that lead on, while a page has switched off input', async () => {
  TestBed.configureTestingModule({ providers: [provideTestStore([ViewState])] });
  TestBed.runInInjectionContext(refusePresses);
  const store = TestBed.inject(Store);
  const control = document.body.appendChild(document.createElement('div'));
  control.tabIndex = 0;
  const heard: string[] = [];
  for (const type of ['keydown', 'keyup'] as const)
    control.addEventListener(type, ({ key }) => heard.push(`${type} ${key}`));
  const pressAll = async () => {
    // The list is shared by both rounds, so it is emptied first and handed out as a copy.
    heard.length = 0;
    control.focus();
    await userEvent.keyboard('{Enter}{PageUp}{Escape}');
    return [...heard];
  };
  store.dispatch(new ViewActions.SetInputEnabled(false));
  // Enter is kept back entirely, PageUp loses only its keydown, and Escape passes with both
  // events.
  expect(await pressAll()).toEqual(['keyup PageUp', 'keydown Escape', 'keyup Escape']);
  store.dispatch(new ViewActions.SetInputEnabled(true));
  // Three keys with two events each make six.
  expect(await pressAll()).toHaveLength(6);
  control.remove();
});

it('takes the first click that can be heard, also right after one in vain', async () => {
  TestBed.configureTestingModule({ providers: [provideTestStore([ViewState])] });
  TestBed.runInInjectionContext(() => {
    refusePresses();
    ignoreHastyPresses();
  });
  const store = TestBed.inject(Store);
  const place = 'position: fixed; inset: 0 auto auto 0; width: 40px; height: 40px';
  // Both elements take the same place, and the later one, the cover, lies on top and catches the
  // first click.
  const [toggle, cover] = ['button', 'div'].map((name) => {
    const element = document.body.appendChild(document.createElement(name));
    element.style.cssText = place;
    // Removes the elements even if an expectation fails. For the cover, a second removal does
    // nothing.
    onTestFinished(() => element.remove());
    return element;
  });
  toggle.ariaPressed = 'false';
  const heard = vi.fn();
  toggle.addEventListener('click', heard);
  const click = async (count: number) => {
    await mouse('mousePressed', [20, 20], 'left', count);
    await mouse('mouseReleased', [20, 20], 'left', count);
  };

  store.dispatch(new ViewActions.SetInputEnabled(false));
  await click(1);
  store.dispatch(new ViewActions.SetInputEnabled(true));
  cover.remove();
  // This is second in the quick series but the first that the button can hear, so it must count.
  // The third follows a click that was heard and adds nothing.
  await click(2);
  await vi.waitFor(() => expect(heard).toHaveBeenCalledOnce());
  await click(3);
  expect(heard).toHaveBeenCalledOnce();
});
