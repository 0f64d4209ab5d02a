import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { userEvent } from 'vitest/browser';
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
    heard.length = 0;
    control.focus();
    await userEvent.keyboard('{Enter}{PageUp}{Escape}');
    return [...heard];
  };
  store.dispatch(new ViewActions.SetInputEnabled(false));
  expect(await pressAll()).toEqual(['keyup PageUp', 'keydown Escape', 'keyup Escape']);
  store.dispatch(new ViewActions.SetInputEnabled(true));
  expect(await pressAll()).toHaveLength(6);
  control.remove();
});
