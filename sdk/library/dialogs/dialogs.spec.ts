/*
 * Opens real dialogs through the dialog service in a browser page and checks what they show, how
 * they can be answered and what the opener gets back. Each test sets up its own injector with
 * `start`, passing the store slices it needs, then finds the dialog's parts in the document and
 * awaits the result. Dialogs render and close asynchronously, so the tests wait for elements or
 * focus before acting. The `environment` object is shared between tests and is restored after each
 * one.
 */
import { provideHttpClient } from '@angular/common/http';
import { ApplicationRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { MatDialogRef } from '@angular/material/dialog';
import { MatSnackBar } from '@angular/material/snack-bar';
import { Store } from '@ngxs/store';
import { firstValueFrom } from 'rxjs';
import { page } from 'vitest/browser';
import { AUTH } from '../../account/auth/auth.model';
import { ORGANIZATIONS } from '../../account/organizations/organizations.model';
import { UserProfile } from '../../account/records/account-records';
import * as UsersActions from '../../account/team/users.actions';
import { createPendoConfig } from '../../shell/analytics/pendo-config';
import { PENDO_CONFIG } from '../../shell/analytics/pendo.module';
import { PendoService } from '../../shell/analytics/pendo.service';
import { environment } from '../../shell/environment/environment';
import { provideTestStore } from '../../shell/testing/test-store';
import { ClipboardService } from '../../ui/clipboard/clipboard.service';
import { ShareContentType } from '../share/share-link';
import * as ShareActions from '../share/share.actions';
import { DialogService } from './dialog.service';

const SITE = 'https://maker.invalid';
const setting = (name: string, value: string) => ({ type: 'account_settings', name, value });
/**
 * Holds the awkward cases for the query: a null last name, a plus sign in the email, an ampersand
 * in a setting, no website, and a second `account_field` that is empty and must not displace the
 * first.
 */
const userProfile: UserProfile = {
  ...{ first_name: 'Ada', last_name: null, email: 'ada+1@harbour.example' },
  account_settings: [
    { account_purpose: { value: 'Education' } },
    { account_field: { value: 'Nursing & care' } },
    { account_field: { value: '' } },
  ],
  organizations: [{ name: 'Harbour', group_attributes: [setting('account_company_size', '50')] }],
};

describe('DialogService', () => {
  let service: DialogService;
  // Gives null when nothing matches, despite the type; the waits below rely on that.
  const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;
  const getButtons = () => [...document.querySelectorAll<HTMLElement>('.dialog__actions button')];
  // Matches the whole trimmed label and throws if no button has it.
  const press = (name: string) =>
    getButtons()
      .find(({ textContent }) => textContent.trim() === name)!
      .click();
  // Doesn't close anything: it waits for the result. Call it before the dialog is gone, because
  // `afterClosed` completes then and a late subscriber would be rejected for want of a value.
  const close = (dialog: MatDialogRef<unknown>) => firstValueFrom(dialog.afterClosed());

  function start(slices: Record<string, object> = {}): void {
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideTestStore([], slices),
        { provide: PENDO_CONFIG, useValue: createPendoConfig() },
      ],
    });
    service = TestBed.inject(DialogService);
  }
  // A copy taken before any test runs, because the contact tests write to the shared object
  // itself.
  const settings = { ...environment };
  afterEach(() => {
    Object.assign(environment, settings);
    vi.restoreAllMocks();
  });

  // The third button needs an answer distinct from both others, so it closes with undefined.
  it.each([
    ['Do it', true],
    ['Cancel', false],
    ['Later', undefined],
  ])('"%s" answers with %j', async (name, answer) => {
    start();
    const texts = { titleText: 'Sure?', bodyText: 'All goes.' };
    const data = { ...texts, confirmText: 'Do it', miscText: 'Later' };
    const dialog = service.openConfirmDialog({ data });
    // A second request while the first is open must return the same reference, not stack another
    // dialog.
    expect(service.openConfirmDialog({ data })).toBe(dialog);
    // Focus arrives some time after opening, and it must land on the confirming button.
    await vi.waitFor(() => expect(document.activeElement?.textContent.trim()).toBe('Do it'));
    const { ariaLabel, ariaDescribedByElements } = find('[role=alertdialog]');
    expect([ariaLabel, ariaDescribedByElements![0].textContent]).toEqual(['Sure?', 'All goes.']);
    press(name);
    expect(await close(dialog)).toBe(answer);
  });

  it('asks without a choice where there is none', async () => {
    start();
    // Without Cancel a single button remains, and it carries the default label because no text is
    // given.
    const dialog = service.openConfirmDialog({ data: { cancelEnabled: false } });
    await vi.waitFor(() => expect(getButtons()).toHaveLength(1));
    expect(find('.dialog__actions--compact').textContent.trim()).toBe('Confirm');
    // Closing from outside passes no result, so the opener sees undefined rather than false.
    service.closeAllDialogs();
    expect(await close(dialog)).toBeUndefined();
  });

  it('asks the next question while the one before still goes, and only once', async () => {
    start();
    // Nothing is awaited between the two rounds, so the first dialog is still closing and holding
    // its id when the second is asked for. The repeated request inside each round must find the
    // newest dialog. Both results are subscribed to before either dialog is gone.
    const [first, next] = [true, false].map((answer) => {
      const dialog = service.openConfirmDialog();
      expect(service.openConfirmDialog()).toBe(dialog);
      dialog.close(answer);
      return close(dialog);
    });
    expect([await first, await next]).toEqual([true, false]);
  });

  it('shows a text whole and selected, and tells whether it was copied', async () => {
    start();
    const copy = vi.spyOn(TestBed.inject(ClipboardService), 'copyInputFieldValue');
    // Three lines, split by both kinds of line end, with a last one of 271 characters that has to
    // wrap. The tag must appear as plain text.
    const text = `<b>1\r\n2\n3${' and more'.repeat(30)}`;
    const dialog = service.openClipboardDialog(text);
    const field = await vi.waitFor(() => {
      const element = find('textarea') as HTMLTextAreaElement;
      expect(document.activeElement).toBe(element);
      return element;
    });
    // Three lines and one spare row.
    expect(field.rows).toBe(4);
    // Equal heights mean that nothing is hidden behind a scroll bar, even with the wrapped line.
    expect(field.scrollHeight).toBe(field.clientHeight);
    // Compared with the field's own value, because a textarea turns "\r\n" into "\n" and so holds
    // one character less than `text`.
    expect(field.selectionEnd).toBe(field.value.length);
    // A fixed answer keeps the test independent of whether the browser allows copying; the dialog
    // must pass it on.
    copy.mockReturnValue(true);
    press('Copy to Clipboard');
    expect(await close(dialog)).toBe(true);
  });

  const email = { share_type: ShareContentType.Model, share_link_path: '/view', share_emails: [] };
  const link = { type: ShareContentType.Model, relativeUrl: '/view', fullUrl: '/view', social: [] };
  const { SendOrganizationInvite, SendOrganizationInviteSuccess, SendOrganizationInviteFail } =
    UsersActions;
  const { ShareEmailLink, ShareEmailLinkSuccess, ShareEmailLinkFail } = ShareActions;
  // Both dialogs send through the store and learn the outcome from later actions, so one test body
  // serves for both.
  it.each([
    {
      name: 'the invitation',
      open: () => service.openAddUserDialog(),
      send: new SendOrganizationInvite('e7', []),
      success: new SendOrganizationInviteSuccess([]),
      failure: new SendOrganizationInviteFail({}),
    },
    {
      name: 'sharing',
      open: () => service.openShareDialog(link),
      send: new ShareEmailLink(email),
      success: new ShareEmailLinkSuccess(email),
      failure: new ShareEmailLinkFail({}),
    },
  ])(
    '$name takes no earlier answer for its own, and tells a failure also once closed',
    async (now) => {
      // The organization's `eid` matches the one in the invitation that is sent below.
      start({ [ORGANIZATIONS.getName()]: { organization: { eid: 'e7' } } });
      const store = TestBed.inject(Store);
      const tell = vi.spyOn(TestBed.inject(MatSnackBar), 'open');
      now.open();
      await vi.waitFor(() => expect(find('textarea')).not.toBeNull());
      // Nothing has been sent yet, so this success belongs to an earlier request and must leave
      // the dialog open.
      store.dispatch(now.success);
      await TestBed.inject(ApplicationRef).whenStable();
      expect(find('textarea')).not.toBeNull();
      store.dispatch(now.send);
      // Closed after sending but before the outcome, so the failure arrives when the dialog is no
      // longer there to show it.
      service.closeAllDialogs();
      await vi.waitFor(() => expect(find('textarea')).toBeNull());
      store.dispatch(now.failure);
      // The second failure has no request of its own left to answer, so the message must appear
      // exactly once.
      store.dispatch(now.failure);
      expect(tell).toHaveBeenCalledExactlyOnceWith(
        expect.stringContaining('There was an error sending the'),
        'Close',
        { duration: 0 },
      );
    },
  );

  it('stays within the enlarged page of a phone, however many addresses it is given', async () => {
    // Registered before the size changes, so the viewport is restored even if an expectation
    // fails; otherwise later tests would run in the small one.
    onTestFinished(() => page.viewport(414, 896));
    await page.viewport(195, 400);
    start();
    service.openShareDialog(link);
    const field = await vi.waitFor(() => {
      expect(find('textarea')).not.toBeNull();
      return find('textarea') as HTMLTextAreaElement;
    });
    // 180 characters without a space, which would push the dialog wider if the field grew with its
    // content.
    field.value = 'ada@harbour.example,'.repeat(9);
    const surface = find('.mat-mdc-dialog-surface');
    expect(surface.clientWidth).toBeLessThanOrEqual(195);
    // Equal widths show that nothing sticks out sideways.
    expect(surface.scrollWidth).toBe(surface.clientWidth);
    service.closeAllDialogs();
  });

  describe('the contact form', () => {
    const organization = { id: 7 };
    // Follows the order in which the service lists the values. The null last name is absent, while
    // the unknown website and role stay as empty values.
    const query =
      'first_name=Ada&email=ada%2B1%40harbour.example&company=Harbour&website=&purpose=Education&role=&program_type=Nursing%20%26%20care&program_size=50&industry=Academia&organizationId=7&utm_source=orvex-web&utm_campaign=menu';
    const open = () => {
      // The trailing slash is there to be cut: the expected address has a single one before its
      // path.
      Object.assign(environment, { native: false, homeUrl: `${SITE}/` });
      start({ [AUTH.getName()]: { userProfile }, [ORGANIZATIONS.getName()]: { organization } });
      return service.openContactDialog('menu') as MatDialogRef<unknown>;
    };
    // A hand-made event lets the test choose origin and source, which the browser fills in itself
    // for a real `postMessage`. Dispatching is synchronous, so the effects can be checked on the
    // next line.
    const send = (data: unknown, source: unknown, origin = SITE) =>
      window.dispatchEvent(new MessageEvent('message', { data, origin, source: source as Window }));

    it('opens for nobody in particular not at all', () => {
      start();
      expect(service.openContactDialog()).toBeUndefined();
    });

    it('knows who asks, and listens to its own page only', async () => {
      const dialog = open();
      const track = vi.spyOn(TestBed.inject(PendoService), 'track').mockReturnValue();
      const frame = find('app-iframe-dialog iframe') as HTMLIFrameElement;
      await vi.waitFor(() => expect(frame.src).toBe(`${SITE}/headless/contact-us?${query}`));
      // `beforeClosed` reports as soon as closing begins, so a wrongly accepted message shows up
      // without waiting for the dialog to go.
      const closed = vi.fn();
      dialog.beforeClosed().subscribe(closed);
      const { contentWindow } = frame;
      const message = { action: 'close', sent: true };
      // Each of these four fails in one respect: the wrong source, the wrong origin, text instead
      // of an object, and null, on which reading `action` would throw.
      send(message, window);
      send(message, contentWindow, 'https://other.invalid');
      send('close', contentWindow);
      send(null, contentWindow);
      expect(closed).not.toHaveBeenCalled();
      // Passes an event on to analytics with the platform added, and leaves the dialog open.
      send({ action: 'track', label: 'Sent', metadata: { a: 1 } }, contentWindow);
      expect(track).toHaveBeenCalledWith('Sent', { a: 1, platform: 'web' });
      // The same message as in the first two refusals, now with the right source and origin; the
      // whole object becomes the result.
      send(message, contentWindow);
      expect(await close(dialog)).toEqual(message);
    });

    it('is closed without an answer', async () => {
      const dialog = open();
      // A null from `find` would end the wait at once, so it is turned into a rejection, which
      // makes `waitFor` try again.
      (await vi.waitFor(() => find('[aria-label=Close]') ?? Promise.reject())).click();
      expect(await close(dialog)).toBeUndefined();
    });
  });
});
