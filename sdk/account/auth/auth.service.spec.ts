/*
 * Checks the requests that AuthService sends, what it makes of the answers, and how it decides
 * about bots. The HTTP client is replaced by Angular's testing backend, so a test looks at each
 * request and answers it by hand. The bot check also needs a grecaptcha object on the window and a
 * key in the environment, which its own block sets before each test and removes afterwards.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { ActivatedRouteSnapshot, convertToParamMap } from '@angular/router';
import { Observable } from 'rxjs';
import { environment } from '../../shell/environment/environment';
import {
  EmailSignInRequest,
  GoogleSignInRequest,
  SignUpRequest,
} from '../records/account-requests';
import { AuthService } from './auth.service';

/**
 * Pieces of JSON that recur in the expected bodies. Bodies are compared as text, so the order of
 * the keys counts.
 */
const PRODUCT = '"version":4,"app_producttype":"web"';
const NO_GROUP = '"group_invite_mode":0,"group_code_mode":0';

describe('AuthService', () => {
  let service: AuthService;
  let http: HttpTestingController;

  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [provideHttpClient(), provideHttpClientTesting()],
    });
    service = TestBed.inject(AuthService);
    http = TestBed.inject(HttpTestingController);
  });
  // Fails a test that leaves a request unanswered.
  afterEach(() => http.verify());

  /** Sends it, and answers. */
  function send<T>(request: Observable<T>, reply: object = {}) {
    // Filled step by step; result stays undefined if the request emits nothing.
    const seen: { address?: string; body?: string; result?: T } = {};
    request.subscribe((result) => (seen.result = result));
    // Accepts whatever address comes, but fails unless there is exactly one request. The address
    // is checked by the caller.
    const sent = http.expectOne(() => true);
    seen.address = `${sent.request.method} ${sent.request.urlWithParams}`;
    seen.body = JSON.stringify(sent.request.body);
    // The testing backend answers synchronously, so the result is in place before the function
    // returns.
    sent.flush(reply);
    return seen;
  }

  // Each row holds the method with the address, the body as JSON text, and the call that should
  // produce them. A GET has no body, which appears as 'null'. The sign-up row sets its fields in a
  // different order from the one expected, so it also pins the order in which they are sent. The
  // last row passes version 1 and expects 4, so the service's own version has to win.
  it.each<[string, string, (auth: AuthService) => Observable<unknown>]>([
    [
      'POST /ws/user/sign/in',
      `{"version":4,${NO_GROUP},"email":"a@b.example","password":"pass","email_remember_me":true}`,
      (auth) => auth.loginWithQuorvane(new EmailSignInRequest('a@b.example', 'pass', true)),
    ],
    [
      'POST /ws/user/sign/in/google',
      `{"id_token":"token","version":4,${NO_GROUP}}`,
      (auth) => auth.loginWithGoogle(new GoogleSignInRequest('token')),
    ],
    [
      'POST /ws/user/sign/up',
      `{"version":4,"email":"a@b.example","password":"pass","first_name":"A","last_name":"B",${NO_GROUP},"return_to":"/x"}`,
      (auth) =>
        auth.signUp(
          Object.assign(new SignUpRequest(), {
            ...{ returnTo: '/x', lastName: 'B', firstName: 'A' },
            ...{ password: 'pass', email: 'a@b.example' },
          }),
        ),
    ],
    [
      'GET /ws/user/is/signed-in?version=4&app_producttype=web',
      'null',
      (auth) => auth.isLoggedIn(),
    ],
    [
      'POST /ws/user/password/change',
      '{"current_password":"old","new_password":"new","confirm_new_password":"neu"}',
      (auth) => auth.updatePassword('old', 'new', 'neu'),
    ],
    [
      'POST /ws/recaptcha/siteverify',
      '{"recaptcha_reponse_token":"token","recaptcha_version":"v3"}',
      (auth) => auth.verifyToken('token'),
    ],
    [
      'POST /ws/user/verification/request',
      `{"user_email":"a@b.example","verification_jwt":"jwt",${PRODUCT}}`,
      (auth) =>
        auth.requestVerificationCode({
          ...{ user_email: 'a@b.example', verification_jwt: 'jwt' },
          ...{ version: 1 },
        }),
    ],
  ])('sends %s with %s', (address, body, call) => {
    // Compares just the address and the body; the result of the call is left aside.
    expect(send(call(service))).toMatchObject({ address, body });
  });

  it('fills in what a profile leaves out of its roles', () => {
    // Three degrees of incompleteness: a role with just a name, no role at all, and an empty role.
    // The named viewer gets 4 permissions, the other two get 11 each. The descriptions tell the
    // last two apart: a missing role ends with an empty one, while an empty role is given the text
    // about editing.
    const organizations = [{ user_role: { role_name: 'viewer' } }, {}, { user_role: {} }];
    const { result } = send(service.getUserProfile(), { id: 1, organizations });
    const roles = result!.organizations!.map(({ user_role }) => user_role!);
    expect(roles.map(({ permissions }) => permissions!.length)).toEqual([4, 11, 11]);
    expect(roles.map(({ role_description }) => role_description)).toEqual([
      'Can view team content and edit personal content',
      '',
      'Can edit and view team content',
    ]);
  });

  it.each([
    ['', false],
    ['google', true],
    [undefined, true],
  ])('with the provider %j, takes a third party for %j', (provider, isThirdParty) => {
    // The flag in the reply says the opposite of what is expected, so the test passes only if the
    // provider decides. An empty provider means no third party, while a missing one counts as a
    // third party.
    const reply = { user_is_third_party: !isThirdParty, user_third_party_provider: provider };
    expect(send(service.checkProfile('a@b.example'), reply).result).toMatchObject({ isThirdParty });
  });

  it('lets only its own people pass without a bot check', () => {
    // The capitals in the first address must not matter. The other two contain the right domain
    // but do not have it as the whole part after the @: one has letters before it, the other goes
    // on after it.
    const addresses = ['a@QUORVANE.example', 'a@otherquorvane.example', 'a@quorvane.example.org'];
    expect(addresses.map((email) => service.isReCaptchaWhiteListed(email))).toEqual([
      ...[true, false, false],
    ]);
  });

  // Each row gives a query, the group settings and the platform settings it should lead to. A code
  // switches groupCodeMode to 1, and the value 'true' for zendesk_signin yields no platform
  // settings, whereas '1' does. The empty object in the last row matches whatever group settings
  // come back.
  it.each([
    [{ code: 'c' }, { groupCodeMode: 1, groupCode: 'c', groupInviteMode: 0, group: '' }, undefined],
    [{ group_invite: 'i', osptok: 'o' }, { groupInviteKey: 'i', groupZarnMode: 1 }, undefined],
    [{ zendesk_signin: 'true' }, { groupCodeMode: 0 }, undefined],
    [{ zendesk_signin: '1', return_to: '/x' }, {}, { platform: 'zendesk', returnTo: '/x' }],
  ])('reads %j from the address of a sign-in page', (query, group, portal) => {
    // The cast is enough because these calls need just the query parameters of the route.
    const route = { queryParamMap: convertToParamMap(query) } as ActivatedRouteSnapshot;
    expect(service.getGroupConfigFromRoute(route)).toMatchObject(group);
    const found = service.getPlatformConfigFromRoute(route);
    // toMatchObject cannot take undefined as its expectation, so the absent case has its own
    // check.
    if (portal) expect(found).toMatchObject(portal);
    else expect(found).toBeUndefined();
  });

  describe('the bot check', () => {
    // Records the calls to grecaptcha in order. It is emptied in place before each test, as the
    // constant cannot be given a new array.
    const calls: unknown[] = [];
    const page = window as unknown as { grecaptcha?: object };

    beforeEach(() => {
      calls.length = 0;
      environment.recaptchaKey = 'key';
      // Answers at once and always with the same token, so what passes depends on the server's
      // reply alone.
      page.grecaptcha = {
        ready: (then: () => void) => then(),
        reset: (key: string) => calls.push(['reset', key]),
        execute: (key: string, options: object) => {
          calls.push(['execute', key, options]);
          return Promise.resolve('token');
        },
      };
    });
    afterEach(() => {
      environment.recaptchaKey = '';
      // Deleting it matters because the window outlives the test, and a leftover would be found by
      // the next one.
      delete page.grecaptcha;
    });

    // The limit lies above 0.2: a score of 0.21 passes and 0.2 itself does not. The action has to
    // match too, so 'studio_login' fails for 'invites' even with 0.9.
    it.each([
      ['invites', 0.21, true],
      ['invites', 0.2, false],
      ['studio_login', 0.9, false],
    ])('for "invites", a visitor with "%s" and %d passes: %j', async (action, score, passes) => {
      let botCheckPassed: boolean | undefined;
      // The parentheses make the braces a destructuring assignment to the outer variable and not a
      // function body.
      service.verifyNotBot('invites', true).subscribe((check) => ({ botCheckPassed } = check));
      // The token comes from a promise, so the request is not there yet right after subscribing
      // and has to be waited for.
      const sent = await vi.waitFor(() => http.expectOne('/ws/recaptcha/siteverify'));
      sent.flush({ action, score });
      expect(botCheckPassed).toBe(passes);
      // With true as the second argument, the widget is reset before it is executed, and both
      // calls use the key from the environment.
      expect(calls).toEqual([
        ['reset', 'key'],
        ['execute', 'key', { action: 'invites' }],
      ]);
    });

    it('fails when it never answers', () => {
      vi.useFakeTimers();
      // This ready never runs its callback, like a script that hangs.
      page.grecaptcha = { ready: () => {} };
      const onError = vi.fn();
      service.verifyNotBot('invites').subscribe({ error: onError });
      // Fires the pending timers at once, so the test need not know how long the service waits
      // before it gives up.
      vi.runAllTimers();
      expect(onError).toHaveBeenCalledOnce();
    });

    it('fails without a key, and loads no script', async () => {
      // Both the key and the object are taken away, since an existing grecaptcha would leave no
      // reason to load a script.
      environment.recaptchaKey = '';
      delete page.grecaptcha;
      // Resolves with the error, so that it can be inspected. If none came, the promise would stay
      // open and the test would time out.
      const error = await new Promise((resolve) =>
        service.verifyNotBot('invites').subscribe({ error: resolve }),
      );
      expect(error).toBeInstanceOf(Error);
      // Without a key the service must fail before it adds a script tag to the page.
      expect(document.querySelector('script[src*=recaptcha]')).toBeNull();
    });
  });
});
