/*
 * Sends the account requests to the back end and reshapes some of the replies before callers see
 * them. The HTTP calls are cold: nothing goes out until somebody subscribes, and a second
 * subscription sends the request again. The bot check chains a token request and its verification
 * under one time limit. Product type and key are read from ProductService at the moment of the
 * call, so this class holds no data of its own. The domain test and the two route readers answer
 * at once, without a request.
 */
import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { ActivatedRouteSnapshot } from '@angular/router';
import { catchError, map, Observable, of, switchMap, timeout } from 'rxjs';
import { environment } from '../../shell/environment/environment';
import { UserMessage } from '../messages/user-message';
import { UserMessageService } from '../messages/user-message.service';
import { ProductService } from '../product/product.service';
import {
  EnvironmentSettings,
  ProfileCheck,
  SignInPlatform,
  UserMessageType,
  UserProfile,
  UserRole,
} from '../records/account-records';
import {
  BotVerification,
  EmailSignInRequest,
  GoogleSignInRequest,
  SignUpRequest,
  toEmailSignInBody,
  toGoogleSignInBody,
  toSignUpBody,
} from '../records/account-requests';
import { defaultUserRole, normalizeUserRole } from '../records/roles';
import { requestBotToken } from './bot-check';

/**
 * These answers have no declared shape, so the compiler checks none of the fields a caller reads
 * from them.
 */
type Reply = Observable<any>;

/** The least score of a visitor who isn't taken for a program. */
const HUMAN_SCORE = 0.2;
/** It may wait for a script that never comes, in ms. */
const LONGEST_BOT_CHECK = 10_000;
/**
 * Sent with the session check and both verification calls. The profile check, the profile itself
 * and the settings carry a 2 written in place.
 */
const VERSION = 4;

/** Talks with the back end about accounts. */
@Injectable({ providedIn: 'root' })
export class AuthService {
  private readonly http = inject(HttpClient);
  private readonly productService = inject(ProductService);
  private readonly userMessageService = inject(UserMessageService);

  loginWithQuorvane(login: EmailSignInRequest): Reply {
    return this.http.post('/ws/user/sign/in', toEmailSignInBody(login));
  }
  loginWithGoogle(login: GoogleSignInRequest): Reply {
    return this.http.post('/ws/user/sign/in/google', toGoogleSignInBody(login));
  }
  logout(): Reply {
    return this.http.get('/ws/user/sign/out');
  }

  checkProfile(email: string): Observable<ProfileCheck> {
    return this.http.post<object>('/ws/user/profile/check', { version: 2, email }).pipe(
      map((reply) => {
        const check = new ProfileCheck(reply);
        check.isThirdParty = check.thirdPartyProvider !== '';
        return check;
      }),
    );
  }
  /**
   * Fills the gaps of the reply so that readers needn't test for them: missing or null
   * organizations become an empty list, and an organization without a role gets the default one.
   * Both kinds of role pass through normalizeUserRole, as the ones from getUserRoles do.
   */
  getUserProfile(): Observable<UserProfile> {
    return this.http.get<UserProfile>('/ws/user/profile?version=2').pipe(
      map((profile) => ({
        ...profile,
        organizations: (profile.organizations ?? []).map((organization) => ({
          ...organization,
          user_role: normalizeUserRole(organization.user_role ?? defaultUserRole),
        })),
      })),
    );
  }
  getUserRoles(): Observable<UserRole[]> {
    return this.http
      .get<{ user_roles: UserRole[] }>('/ws/organization/user/roles')
      .pipe(map(({ user_roles }) => user_roles.map(normalizeUserRole)));
  }
  updaterUserProfile(profile: UserProfile): Reply {
    return this.http.post('/ws/user/profile?version=2', profile);
  }
  /**
   * The body names nobody. The address of the deleted account is known to the caller only from the
   * reply.
   */
  deleteUserProfile(): Observable<string> {
    return this.http
      .post<{ deleted_user_email: string }>('/ws/user/profile/delete', {})
      .pipe(map((reply) => reply.deleted_user_email));
  }
  getEnvironmentSettings(): Observable<EnvironmentSettings> {
    return this.http
      .get<{ google_api_key: string }>('/ws/environment/settings?version=2')
      .pipe(map(({ google_api_key: google }) => ({ google })));
  }
  isLoggedIn(): Observable<{ signed_in: boolean }> {
    const { productType, productKey } = this.productService;
    // The key is left out altogether when there is none, and encoded otherwise, since a character
    // such as & in it would start another parameter.
    const key = productKey ? `&app_productkey=${encodeURIComponent(productKey)}` : '';
    return this.http.get<{ signed_in: boolean }>(
      `/ws/user/is/signed-in?version=${VERSION}&app_producttype=${productType}${key}`,
    );
  }

  resetPassword(email: string): Reply {
    return this.http.post('/ws/user/password/forgot', { email });
  }
  deactivateFacebook(request: object): Reply {
    return this.http.post('/ws/user/sign/in/facebook/deactivate', request);
  }
  updatePassword(current: string, next: string, confirmed: string): Reply {
    return this.http.post('/ws/user/password/change', {
      current_password: current,
      new_password: next,
      confirm_new_password: confirmed,
    });
  }
  signUp(request: SignUpRequest): Reply {
    return this.http.post('/ws/user/sign/up', toSignUpBody(request));
  }
  requestVerificationCode(request: { user_email: string; verification_jwt: string }): Reply {
    return this.http.post('/ws/user/verification/request', { ...request, ...this.product });
  }
  verifyProfile(request: {
    user_email: string;
    verification_code: string;
    verification_jwt: string;
  }): Reply {
    return this.http.post('/ws/user/verification/confirm', { ...request, ...this.product });
  }

  // Is it a person?

  verifyToken(token: string): Observable<BotVerification> {
    const body = { recaptcha_reponse_token: token, recaptcha_version: 'v3' };
    return this.http.post<BotVerification>('/ws/recaptcha/siteverify', body);
  }
  /**
   * Asks for a token, has it verified and judges the verdict. With the action studio_login, a
   * verdict for studio_login with 0.9 passes and one with 0.1 doesn't; exactly 0.2 fails too,
   * because the comparison is strict. A verdict for another action fails whatever its score. A low
   * score is a normal value with botCheckPassed false, while a failed request or more than ten
   * seconds for token and verdict together is an error.
   */
  verifyNotBot(
    action: string,
    reset = false,
  ): Observable<{ botCheckPassed: boolean; verification: BotVerification }> {
    return requestBotToken(action, reset).pipe(
      switchMap((token) => this.verifyToken(token)),
      map((verification) => ({
        botCheckPassed: verification.action === action && verification.score > HUMAN_SCORE,
        verification,
      })),
      timeout(LONGEST_BOT_CHECK),
    );
  }
  isReCaptchaWhiteListed(email: string): boolean {
    const address = email.toLowerCase();
    return environment.recaptchaExemptDomains.some((domain) =>
      address.endsWith(`@${domain.toLowerCase()}`),
    );
  }

  // What the address of a sign-in page tells

  getGroupConfigFromRoute({ queryParamMap }: ActivatedRouteSnapshot) {
    const read = (name: string) => queryParamMap.get(name) ?? '';
    const toMode = (text: string) => (text ? 1 : 0);
    // The order of the names must match the order of the variables on the left.
    const [code, invite, token] = ['code', 'group_invite', 'osptok'].map(read);
    // Each mode is 1 when its parameter has a text and 0 when it is missing or empty. An address
    // with only code=abc gives groupCode abc and groupCodeMode 1, with the other two modes 0.
    return {
      group: read('group'),
      groupCode: code,
      groupCodeMode: toMode(code),
      groupInviteMode: toMode(invite),
      groupInviteKey: invite,
      groupZarnMode: toMode(token),
      groupZarnOsptok: token,
    };
  }
  getPlatformConfigFromRoute({ queryParamMap }: ActivatedRouteSnapshot) {
    // Only the exact text 1 counts, so zendesk_signin=true gives undefined like an address without
    // the parameter.
    if (queryParamMap.get('zendesk_signin') !== '1') return undefined;
    const read = (name: string) => queryParamMap.get(name) ?? undefined;
    return {
      platform: SignInPlatform.Zendesk,
      returnTo: read('return_to'),
      brandId: read('brand_id'),
      localeId: read('locale_id'),
      timestamp: read('timestamp'),
    };
  }

  /** Whoever can't be asked has nothing to complete. */
  checkProfileIncomplete(): Observable<Partial<UserMessage>> {
    const messageType = UserMessageType.CompleteProfileAlert;
    // A failed call becomes one ordinary value with showUserAlert false, so its error doesn't
    // reach the subscriber.
    return this.userMessageService
      .getUserMessage(messageType, 'v2', false)
      .pipe(catchError(() => of({ messageType, messageData: {}, showUserAlert: false })));
  }

  /**
   * A getter, so that each request takes the type and key of that moment. An undefined key
   * disappears when the body is turned into JSON.
   */
  private get product() {
    const { productType, productKey } = this.productService;
    return { version: VERSION, app_producttype: productType, app_productkey: productKey };
  }
}
