/*
 * Runs AuthState in a real store against a fake HTTP back end and checks the requests it sends,
 * the actions it dispatches and what the selectors then show. AuthState asks for the session as
 * soon as the store exists, so a test first has to answer that request, mostly through start. The
 * recorded actions are shared through seen, and the last hook fails a test that leaves a request
 * untaken. Replies are delivered by hand, which lets a test hold one back and sign out or in
 * meanwhile.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { createPendoConfig } from '../../shell/analytics/pendo-config';
import { PENDO_CONFIG } from '../../shell/analytics/pendo.module';
import { environment } from '../../shell/environment/environment';
import { recordActions } from '../../shell/testing/record-actions';
import { provideTestStore } from '../../shell/testing/test-store';
import { UserProfile } from '../records/account-records';
import { EmailSignInRequest, GoogleSignInRequest } from '../records/account-requests';
import * as AuthActions from './auth.actions';
import { AUTH, AuthStateDefaults } from './auth.model';
import * as selectors from './auth.selectors';
import { AuthState } from './auth.state';

/**
 * The testing backend compares the whole address with its parameters. There is no app_productkey
 * in it because the test has no product key.
 */
const SESSION = '/ws/user/is/signed-in?version=4&app_producttype=web';
const PROFILE = '/ws/user/profile?version=2';
const ROLES = '/ws/organization/user/roles';
const VERIFY = '/ws/recaptcha/siteverify';
const REFUSAL = { status: 400, statusText: 'Bad Request' };

describe('AuthState', () => {
  let store: Store;
  let http: HttpTestingController;
  let seen: any[];
  const page = window as unknown as Record<string, unknown>;
  // Only the [Auth] prefix is cut off, so actions of other states keep theirs and stand out in the
  // expected lists.
  const types = () => seen.map((action) => action.constructor.type.replace('[Auth] ', ''));
  // Fails unless exactly one open request has this address, and answers it synchronously, so the
  // expectations can follow on the next line.
  const reply = (address: string, body: object, options = {}) =>
    http.expectOne(address).flush(body, options);

  beforeEach(() => {
    environment.recaptchaKey = 'key';
    // Stands in for the reCAPTCHA script. Its token comes from a promise, so the verification
    // request appears only after the current code has finished; tests that go through the check
    // have to wait for it.
    page['grecaptcha'] = {
      ready: (then: () => void) => then(),
      execute: () => Promise.resolve('token'),
    };
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        provideTestStore([AuthState]),
        { provide: PENDO_CONFIG, useValue: createPendoConfig() },
      ],
    });
    seen = recordActions();
    http = TestBed.inject(HttpTestingController);
    store = TestBed.inject(Store);
  });
  afterEach(() => {
    environment.recaptchaKey = '';
    delete page['grecaptcha'];
    // Finds requests that no test line has taken. This is what proves that a failed bot check
    // sends no sign-in.
    http.verify();
  });

  /** As the page finds it when nobody is signed in. */
  function start(): void {
    reply(SESSION, { signed_in: false });
    // Empties the array in place, because the recorder goes on adding to this same one.
    seen.length = 0;
  }

  it('reads the profile and the roles of a session, and forgets all of it after the sign-out', () => {
    // Something has to lie in the session storage, or its being empty at the end would prove
    // nothing.
    sessionStorage.setItem('userMessagesSeen', '[]');
    // Null means that the session hasn't been answered yet, unlike false for a visitor who isn't
    // signed in.
    expect(store.selectSnapshot(selectors.getLoggedIn)).toBeNull();
    reply(SESSION, { signed_in: true });
    const organizations = [{ id: 7, user_role: { role_name: 'admin' } }];
    reply(PROFILE, { first_name: 'Ann', last_name: null, organizations });
    reply(ROLES, { user_roles: [{ role_name: 'viewer' }] });
    expect(store.selectSnapshot(selectors.getUserFullName)).toBe('Ann');
    expect(store.selectSnapshot(selectors.isAdmin)).toBe(true);
    // The reply holds only the name of the role; the four permissions are added when roles are
    // normalized.
    expect(store.selectSnapshot(selectors.getUserRoles)[0].permissions).toHaveLength(4);

    store.dispatch(new AuthActions.GetUserProfile());
    // This second profile request stays open across the sign-out, to show that its answer can no
    // longer bring the profile back.
    const late = http.expectOne(PROFILE);
    seen.length = 0;
    store.dispatch(new AuthActions.Logout());
    reply('/ws/user/sign/out', {});
    expect(late.cancelled).toBe(true);
    // The status differs from the defaults because Reset starts loading the Google library again
    // after the state is wiped.
    expect(store.selectSnapshot(AUTH)).toMatchObject({
      ...AuthStateDefaults,
      googleAuthStatus: 'loading',
    });
    expect(sessionStorage.length).toBe(0);
    // The order matters here: the reset of this state, with its Google loading, is through before
    // the other states are reset.
    expect(types()).toEqual([
      ...['Logout', 'Logout Success', 'Reset', 'Load Google Auth', 'Google Auth Service Online'],
      ...['[Bookmarks] Reset', '[Edit] Reset', '[Engine] Reset Engine Position'],
      ...['[Story Labels] Reset', '[Layout] Reset', '[Organizations] Reset', '[Story] Clear'],
      ...['[Story Chapter] Reset', '[Gallery] Reset'],
    ]);
  });

  it('signs in by e-mail with the verdict of the bot check', async () => {
    start();
    const login = new EmailSignInRequest('a@b.example', 'pass', false);
    store.dispatch(new AuthActions.LoginWithQuorvane(login));
    const verification = { action: 'studio_login', score: 0.9 };
    // Tries again until the request exists, since expectOne throws as long as the token promise is
    // pending.
    (await vi.waitFor(() => http.expectOne(VERIFY))).flush(verification);
    const request = http.expectOne('/ws/user/sign/in');
    expect(request.request.body.site_verify_response).toEqual(verification);
    request.flush({});
    reply(SESSION, { signed_in: true });
    // Only the first three are compared, because the locale check and the session's result add
    // further actions.
    expect(types().slice(0, 3)).toEqual(['Login With Quorvane', 'Login Success', 'Is Logged In']);
    expect(store.selectSnapshot(selectors.getLoggedIn)).toBe(true);
  });

  it('shows nothing of the person before when somebody else signs in', () => {
    reply(SESSION, { signed_in: true });
    reply(PROFILE, { first_name: 'Ann' });
    reply(ROLES, { user_roles: [] });
    // Both requests are left open so that the sign-in that follows has something to cancel.
    store.dispatch([new AuthActions.GetUserProfile(), new AuthActions.IsLoggedIn()]);
    const late = [http.expectOne(PROFILE), http.expectOne(SESSION)];
    store.dispatch(new AuthActions.LoginSuccess('quorvane', {}));
    expect(late.map(({ cancelled }) => cancelled)).toEqual([true, true]);
    expect(store.selectSnapshot(selectors.getUserFullName)).toBeNull();
    reply(SESSION, { signed_in: true });
    // The same action twice in a row: the handler drops the older request, so only the answer to
    // the newer one can reach the state.
    store.dispatch([new AuthActions.GetUserProfile(), new AuthActions.GetUserProfile()]);
    const [older, newer] = http.match(PROFILE);
    expect(older.cancelled).toBe(true);
    newer.flush({ first_name: 'Bo' });
    expect(store.selectSnapshot(selectors.getUserFullName)).toBe('Bo');
  });

  it('sends nothing for a visitor who fails the bot check', async () => {
    start();
    const login = new EmailSignInRequest('a@b.example', 'pass', false);
    store.dispatch(new AuthActions.LoginWithQuorvane(login));
    expect(store.selectSnapshot(selectors.getLoading)).toBe(true);
    const bad = { action: 'studio_login', score: 0.1 };
    (await vi.waitFor(() => http.expectOne(VERIFY))).flush(bad);
    expect(types()).toEqual(['Login With Quorvane', 'Verify Fail']);
    // The failure action carries no error, as a low score isn't a failed request.
    expect(seen[1].error).toBeUndefined();
    expect(store.selectSnapshot(selectors.getLoading)).toBe(false);
  });

  // The second column is the category of the expected error report, or null when none is expected.
  // The e-mail address is in an exempt domain, so its sign-in goes out at once without a
  // verification request. A plain Google sign-in isn't reported, but one with groupCodeMode 1 is.
  it.each([
    ['an e-mail', 'LOGIN_FAILURE', () => new EmailSignInRequest('a@quorvane.test', 'pass', true)],
    ['Google', null, () => new GoogleSignInRequest('token')],
    [
      ...(['Google and a team code', 'GOOGLE_SIGNUP_FAILURE'] as const),
      () => Object.assign(new GoogleSignInRequest('token'), { groupCodeMode: 1 as const }),
    ],
  ])('reports a refused sign-in with %s as %s', (_, category, createLogin) => {
    start();
    const login = createLogin();
    const isGoogle = login instanceof GoogleSignInRequest;
    const action = isGoogle
      ? new AuthActions.LoginWithGoogle(login)
      : new AuthActions.LoginWithQuorvane(login);
    const failed = vi.fn();
    store.dispatch(action).subscribe({ error: failed });
    const address = isGoogle ? '/ws/user/sign/in/google' : '/ws/user/sign/in';
    reply(address, { error: { message: 'Wrong' } }, REFUSAL);
    // Unlike expectOne, match accepts that there is no such request; report is then undefined.
    const [report] = http.match('/ws/orvex-error').map(({ request }) => request.body);
    if (category) expect(report).toMatchObject({ category, log: 'Wrong' });
    else expect(report).toBeUndefined();
    // The sign-in request holds the password, and none of it may end up in the error report.
    expect(JSON.stringify(report ?? '')).not.toContain('pass');
    expect(types().at(-1)).toBe('Login Failure');
    // The refusal is turned into an action, so whoever dispatched the sign-in sees no error.
    expect(failed).not.toHaveBeenCalled();
    expect(store.selectSnapshot(selectors.getLoading)).toBe(false);
  });

  // Both flags have to be true. A finished conversion without the mail counts as a failure
  // although the request itself succeeded.
  it.each([
    [true, false, 'Transfer Facebook Account Failure'],
    [true, true, 'Transfer Facebook Account Success'],
  ])('with conversion %j and mail %j ends in %s', (converted, mailed, outcome) => {
    start();
    store.dispatch(new AuthActions.TransferFacebookAccount('a@quorvane.test'));
    const answer = { conversion_complete: converted, reset_password_email_sent: mailed };
    const request = http.expectOne('/ws/user/sign/in/facebook/deactivate');
    // Compared as text, which fixes the order of the fields as well and shows that the undefined
    // product key isn't sent.
    expect(JSON.stringify(request.request.body)).toBe(
      '{"version":4,"app_producttype":"web","user_email":"a@quorvane.test"}',
    );
    request.flush(answer);
    expect(types().at(-1)).toBe(outcome);
  });

  it('sends a code in capitals, and looks at the session again', () => {
    start();
    store.dispatch(new AuthActions.VerifyProfile('A@b.example', 'jwt', 'ab1c'));
    expect(store.selectSnapshot(selectors.getVerifyingProfile)).toBe(true);
    const request = http.expectOne('/ws/user/verification/confirm');
    // The code ab1c goes out as AB1C, while the address keeps its own capitals.
    expect(request.request.body).toMatchObject({
      ...{ user_email: 'A@b.example', verification_code: 'AB1C', verification_jwt: 'jwt' },
    });
    request.flush({});
    expect(store.selectSnapshot(selectors.getVerifyingProfile)).toBe(false);
    // A confirmed code is followed by a new session check, which has to be answered here or the
    // last hook would fail.
    reply(SESSION, { signed_in: false });
  });

  it('is ready for Google, whose library answers with itself', async () => {
    start();
    // Its then answers with the object itself. A promise resolved with it would call then again
    // and again and never settle, so the code under test mustn't resolve one with it.
    const auth2 = { then: (done: (answer: object) => void) => queueMicrotask(() => done(auth2)) };
    page['gapi'] = {
      load: (_: string, { callback }: { callback: () => void }) => callback(),
      auth2: { init: () => auth2 },
    };
    environment.googleAuthKey = 'key';
    store.dispatch(new AuthActions.LoadGoogleAuth());
    await vi.waitFor(() =>
      expect(store.selectSnapshot(selectors.getGoogleAuthOnline)).toBe('ready'),
    );
    environment.googleAuthKey = '';
    delete page['gapi'];
  });

  // Columns: profile, full name, private user, may invite. No profile gives the name null, one
  // without names gives an empty text. An empty list of organizations makes a private user who may
  // invite; a viewer in an organization is neither.
  it.each<[UserProfile | undefined, string | null, boolean, boolean]>([
    [undefined, null, false, false],
    [{ organizations: [] }, '', true, true],
    [
      { last_name: 'Lee', organizations: [{ user_role: { role_name: 'viewer' } }] },
      'Lee',
      false,
      false,
    ],
  ])('with the profile %j the name is %j', (userProfile, name, isPrivate, canInvite) => {
    start();
    if (userProfile) store.dispatch(new AuthActions.GetUserProfileSuccess(userProfile));
    expect(store.selectSnapshot(selectors.getUserFullName)).toBe(name);
    expect(store.selectSnapshot(selectors.isPrivateUser)).toBe(isPrivate);
    expect(store.selectSnapshot(selectors.canInviteUsers)).toBe(canInvite);
  });
});
