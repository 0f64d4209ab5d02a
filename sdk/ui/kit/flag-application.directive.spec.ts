/*
 * Checks in a rendered page when flagged template parts appear and which clicks get past a fence.
 * The first suite sets the shared environment object and a fixed router address, renders a single
 * flagged template and looks for its text. The last test records events in one array, whose order
 * shows what reached the page and when.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { environment } from '../../shell/environment/environment';
import { EventFenceDirective } from './event-fence.directive';
import { FlagApplicationDirective } from './flag-application.directive';
import { PinButtonComponent } from './pin-button.component';

describe('appFlagApplication', () => {
  // A copy of the values, because the tests write into the one environment object that the
  // directive reads. Without putting them back, later tests would inherit them.
  const original = { ...environment };
  afterEach(() => Object.assign(environment, original));

  it.each([
    [{ application: '' }, true],
    [{ application: '', mode: 'exclude' }, false],
    [{}, false],
    [{ application: 'viewer' }, true],
    [{ application: 'studio' }, false],
    [{ application: 'studio', mode: 'exclude' }, true],
    [{ application: ['studio', 'viewer'] }, true],
    [{ application: ['', 'studio'] }, false],
    [{ application: '', page: '/edit' }, true],
    [{ application: '', page: ['/team', '/home'] }, false],
    [{ application: '', platform: 'sdk' }, true],
    [{ application: '', platform: ['web'] }, false],
    [{ application: '', native: 'all' }, true],
    [{ application: '', native: 'all', mode: 'exclude' }, false],
    [{ application: '', native: ['ios', 'android'] }, false],
  ])('%j: %s', async (flag: Record<string, any>, isShown) => {
    // Each row is judged against this one setting: application viewer, platform sdk, native host.
    Object.assign(environment, { application: 'viewer', platform: 'sdk', native: true });
    TestBed.configureTestingModule({
      providers: [{ provide: Router, useValue: { url: '/?back=/edit' } }],
    });
    // Declared inside the test, so that its field can take the flag of the current row.
    @Component({
      imports: [FlagApplicationDirective],
      template: `
        <ng-template
          [appFlagApplication]="flag['application']"
          [appFlagApplicationMode]="flag['mode'] ?? 'include'"
          [appFlagApplicationPage]="flag['page']"
          [appFlagApplicationPlatform]="flag['platform']"
          [appFlagApplicationNative]="flag['native']"
          >shown</ng-template
        >
      `,
    })
    class PageComponent {
      protected readonly flag = flag;
    }
    const fixture = TestBed.createComponent(PageComponent);
    // The directive decides in ngOnInit, so the page has to be rendered before its text is read.
    await fixture.whenStable();
    expect(fixture.nativeElement.textContent.trim()).toBe(isShown ? 'shown' : '');
  });
});

it('keeps what is clicked behind a fence from the page around it, and leaves disabled pins alone', async () => {
  const clicks: unknown[] = [];
  @Component({
    imports: [EventFenceDirective, PinButtonComponent],
    template: `
      <div (click)="clicks.push('page')" (keyup.enter)="clicks.push('enter')">
        <button app-pin-button selectable (selectedChange)="clicks.push($event)"></button>
        <button app-pin-button selectable disabled (selectedChange)="clicks.push($event)"></button>
        <p appEventFence><i>fenced</i></p>
      </div>
    `,
  })
  class PageComponent {
    protected readonly clicks = clicks;
  }
  const fixture = TestBed.createComponent(PageComponent);
  await fixture.whenStable();
  const page: HTMLElement = fixture.nativeElement;
  const [pin, disabledPin] = page.querySelectorAll('button');

  page.querySelector('i')!.click();
  // Sent from a child of the fence. It has to bubble, or it would never come near the page's
  // listener and the test would pass without any fence.
  page
    .querySelector('i')!
    .dispatchEvent(new KeyboardEvent('keyup', { key: 'Enter', bubbles: true }));
  disabledPin.click();
  expect(clicks).toEqual([]);

  pin.click();
  pin.click();
  // A pin reports its new state before the click bubbles on to the page. The 'page' entries also
  // prove that the listener works, so the empty list above means something.
  expect(clicks).toEqual([true, 'page', false, 'page']);
});
