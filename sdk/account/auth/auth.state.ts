/*
 * Keeps who is signed in, together with the profile, roles, locale and the status of running
 * requests. Most handlers pass an AuthService call to runRequest and name the action that follows
 * success or failure; other handlers then patch the state, track the event or dispatch more. At
 * the start the session is checked, and a signed-in visitor's profile and roles are fetched. A
 * sign-in clears the old profile and looks at the session again, and a sign-out wipes this state
 * and then resets the others in a fixed order. Both also cut off session and profile requests that
 * are still open, so a late answer can't show the wrong person.
 */
import { inject, Injectable } from '@angular/core';
import { Action, Actions, NgxsOnInit, ofActionDispatched, State, StateContext } from '@ngxs/store';
import { EMPTY, Observable, switchMap, takeUntil } from 'rxjs';
import * as EditActions from '../../engine-bridge/edit/edit.actions';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import * as BookmarksActions from '../../library/bookmarks/bookmarks.actions';
import * as GalleryActions from '../../library/gallery/gallery.actions';
import { PendoService } from '../../shell/analytics/pendo.service';
import { Application } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';
import { defaultLocale, storedLocaleId, supportedLocales } from '../../shell/environment/locales';
import { StorageKey } from '../../shell/storage/storage-keys';
import { StorageService } from '../../shell/storage/storage.service';
import { inOrder } from '../../shell/store/in-order';
import { runRequest } from '../../shell/store/run-request';
import * as ChaptersActions from '../../story/chapters/story-chapters.actions';
import * as LabelsActions from '../../story/labels/labels.actions';
import * as StoryActions from '../../story/load/story.actions';
import { ResetLayout } from '../../ui/layout/layout.actions';
import { LinkedinInsightsService } from '../messages/linkedin-insights.service';
import { UserMessageService } from '../messages/user-message.service';
import * as OrganizationsActions from '../organizations/organizations.actions';
import { ErrorLoggingService } from '../product/error-logging.service';
import { ProductService } from '../product/product.service';
import { BotVerification } from '../records/account-requests';
import { Failure, getReason } from '../records/failure';
import * as AuthActions from './auth.actions';
import { AUTH, AuthStateDefaults, AuthStateModel } from './auth.model';
import { AuthService } from './auth.service';
import { loadGoogleAuth } from './google-auth';

type Context = StateContext<AuthStateModel>;

/**
 * What runRequest patches while a request runs and once it has ended. Handlers with a status of
 * their own, such as profileStatus, give their own pair instead.
 */
const LOADING = { busy: { loading: true }, idle: { loading: false } };

/** Who is signed in. */
@State({ name: AUTH, defaults: AuthStateDefaults })
@Injectable()
export class AuthState implements NgxsOnInit {
  private readonly authService = inject(AuthService);
  private readonly errorLoggingService = inject(ErrorLoggingService);
  private readonly linkedinInsights = inject(LinkedinInsightsService);
  private readonly pendoService = inject(PendoService);
  private readonly productService = inject(ProductService);
  private readonly storageService = inject(StorageService);
  private readonly userMessageService = inject(UserMessageService);

  /** What is asked before and answered afterwards is about somebody else. */
  private readonly userChange = inject(Actions).pipe(
    ofActionDispatched(AuthActions.LoginSuccess, AuthActions.LogoutSuccess),
  );
  /** Only that application is measured. */
  private readonly isStudio = environment.application === Application.Studio;

  /**
   * The three start side by side and none waits for another. The session stays null in the state
   * until CheckSession has its answer.
   */
  ngxsOnInit(ctx: Context): void {
    ctx.dispatch([
      new AuthActions.CheckSession(),
      new AuthActions.CheckLocale(),
      new AuthActions.LoadGoogleAuth(),
    ]);
  }

  // The session

  @Action(AuthActions.IsLoggedIn)
  isLoggedIn(ctx: Context) {
    // The request ends without a result when somebody signs in or out meanwhile. The signal comes
    // when the action is dispatched, before its handler runs, so the new check that afterLogin
    // starts isn't cut off by the same sign-in.
    return runRequest(ctx, this.authService.isLoggedIn().pipe(takeUntil(this.userChange)), {
      ...LOADING,
      success: ({ signed_in }) =>
        signed_in ? new AuthActions.IsLoggedInSuccess() : new AuthActions.IsLoggedInFailure(),
    });
  }
  /**
   * Asks the same question as IsLoggedIn, but for a signed-in visitor it fetches the profile and
   * the roles as well. It runs at the start and after a confirmed verification code.
   */
  @Action(AuthActions.CheckSession)
  checkSession(ctx: Context) {
    return runRequest(ctx, this.authService.isLoggedIn().pipe(takeUntil(this.userChange)), {
      ...LOADING,
      success: ({ signed_in }) =>
        signed_in
          ? [
              new AuthActions.IsLoggedInSuccess(),
              new AuthActions.GetUserProfile(),
              new AuthActions.GetUserRoles(),
            ]
          : new AuthActions.IsLoggedInFailure(),
    });
  }
  @Action(AuthActions.IsLoggedInSuccess)
  setLoggedIn(ctx: Context) {
    ctx.patchState({ loggedIn: true });
  }
  @Action(AuthActions.IsLoggedInFailure)
  setLoggedOut(ctx: Context) {
    ctx.patchState({ loggedIn: false });
  }

  // Coming in

  @Action(AuthActions.LoginWithQuorvane)
  loginWithQuorvane(ctx: Context, { login }: AuthActions.LoginWithQuorvane) {
    // The bot check comes first, and its verdict is merged into the request as
    // site_verify_response; an exempt address adds nothing. The spread makes a plain object, so
    // only the own fields of the login reach the service.
    const request = this.guard(ctx, 'studio_login', login.email, (verification) =>
      this.authService.loginWithQuorvane({ ...login, ...verification }),
    );
    return runRequest(ctx, request, {
      ...LOADING,
      success: (reply) => new AuthActions.LoginSuccess('quorvane', reply),
      failure: (error) => {
        // Only the error goes into the report. The login itself, with the password, travels in the
        // LoginFailure action alone.
        this.report('LOGIN_FAILURE', error);
        return new AuthActions.LoginFailure('quorvane', error, login);
      },
    });
  }
  /**
   * Goes out without the bot check of the e-mail sign-in. A refusal is reported to the error log
   * only when the visitor was joining a team by code or invitation, that is when one of the two
   * modes is 1.
   */
  @Action(AuthActions.LoginWithGoogle)
  loginWithGoogle(ctx: Context, { login }: AuthActions.LoginWithGoogle) {
    return runRequest(ctx, this.authService.loginWithGoogle(login), {
      ...LOADING,
      success: (reply) => new AuthActions.LoginSuccess('google', reply),
      failure: (error) => {
        const joinsTeam = login.groupCodeMode === 1 || login.groupInviteMode === 1;
        if (joinsTeam) this.report('GOOGLE_SIGNUP_FAILURE', error);
        return new AuthActions.LoginFailure('google', error, login);
      },
    });
  }
  @Action(AuthActions.LoginSuccess)
  afterLogin(ctx: Context, { loginType, response }: AuthActions.LoginSuccess) {
    // Comes before anything else, so that the name of the person before isn't shown while the new
    // session is being checked.
    ctx.patchState({ userProfile: AuthStateDefaults.userProfile });
    if (this.isStudio) {
      this.linkedinInsights.track('Sign in');
      // A first sign-in with Google creates the account, and only the reply tells so. Sign-ups by
      // e-mail are counted in trackSignUp, so a quorvane login is always a sign-in here.
      const isNew = loginType === 'google' && response?.authentication_type === 'signup';
      if (isNew) this.pendoService.trackSignUp(loginType);
      else this.pendoService.trackSignIn(loginType);
    }
    // IsLoggedIn only sets the flag. The new profile isn't fetched by this step and needs a
    // GetUserProfile of its own.
    return ctx.dispatch([new AuthActions.IsLoggedIn(), new AuthActions.CheckLocale()]);
  }
  /**
   * The reason given in the reply is preferred; the fixed sentence stands in when there is none.
   */
  @Action(AuthActions.LoginFailure)
  trackLoginFailure(_ctx: Context, { loginType, error }: AuthActions.LoginFailure) {
    if (!this.isStudio) return;
    this.pendoService.track('Sign In - Failure', {
      type: loginType,
      error: getReason(error) ?? 'There was an error logging in.',
      statusCode: error.status,
    });
  }

  /**
   * Works like the e-mail sign-in, but under the action studio_signup, which the verdict has to
   * name too. Success doesn't sign anybody in or touch the session here; it only leads to
   * SignUpSuccess.
   */
  @Action(AuthActions.SignUp)
  signUp(ctx: Context, { value }: AuthActions.SignUp) {
    const request = this.guard(ctx, 'studio_signup', value.email ?? '', (verification) =>
      this.authService.signUp({ ...value, ...verification }),
    );
    return runRequest(ctx, request, {
      ...LOADING,
      success: (reply) => new AuthActions.SignUpSuccess(reply),
      failure: (error) => new AuthActions.SignUpFailure(error),
    });
  }
  @Action(AuthActions.SignUpSuccess)
  trackSignUp() {
    if (this.isStudio) this.pendoService.trackSignUp('quorvane');
  }
  @Action(AuthActions.SignUpFailure)
  reportSignUpFailure(_ctx: Context, { error }: AuthActions.SignUpFailure) {
    if (this.isStudio) {
      this.pendoService.track('Sign Up - Failure', {
        error: getReason(error) ?? 'There was an error signing up.',
        statusCode: error.status,
      });
    }
    // Outside the condition on purpose of scope: the error log gets the failure from every
    // application, the tracking only from Studio.
    this.report('QUORVANE_SIGNUP_FAILURE', error);
  }

  @Action(AuthActions.LoadGoogleAuth)
  loadGoogleAuth(ctx: Context) {
    // This calls the imported function, not the method of the same name. The library object
    // arrives through the callback and goes straight into the state, while each status takes the
    // way through an action.
    const statuses = loadGoogleAuth((auth2) => ctx.patchState({ auth2 }));
    // Nobody waits for a library of somebody else.
    statuses.subscribe((status) => ctx.dispatch(new AuthActions.GoogleAuthServiceOnline(status)));
  }
  @Action(AuthActions.GoogleAuthServiceOnline)
  setGoogleAuthStatus(ctx: Context, { online }: AuthActions.GoogleAuthServiceOnline) {
    // Despite its name, online holds a status text such as loading or ready, not a boolean.
    ctx.patchState({ googleAuthStatus: online });
  }

  // Leaving

  @Action(AuthActions.Logout)
  logout(ctx: Context) {
    // The state is wiped only after the back end has confirmed. When the request fails, everything
    // stays as it was and LogoutFailure goes out.
    return runRequest(ctx, this.authService.logout(), {
      ...LOADING,
      success: () => new AuthActions.LogoutSuccess(),
      failure: () => new AuthActions.LogoutFailure(),
    });
  }
  /**
   * Wipes this state at once, then resets the other states one after the other and empties the
   * session storage last. Replacing the whole state also sets loggedIn back to null rather than
   * false. A new state that holds data about the user needs its reset in this list, or the next
   * person would find that data.
   */
  @Action(AuthActions.LogoutSuccess)
  forgetEverything(ctx: Context) {
    ctx.setState(AuthStateDefaults);
    return inOrder(
      ctx,
      new AuthActions.Reset(),
      new BookmarksActions.Reset(),
      new EditActions.Reset(),
      new EngineActions.ResetEnginePosition(),
      new LabelsActions.Reset(),
      new ResetLayout(),
      new OrganizationsActions.Reset(),
      new StoryActions.Clear(),
      new ChaptersActions.Reset(),
      new GalleryActions.Reset(),
      () => this.storageService.clearSessionStorage(),
    );
  }
  /**
   * The wipe also removes auth2 and the Google status, so the library has to be loaded again or
   * signing in with Google would stay unavailable.
   */
  @Action(AuthActions.Reset)
  reset(ctx: Context) {
    ctx.setState(AuthStateDefaults);
    return ctx.dispatch(new AuthActions.LoadGoogleAuth());
  }

  // The profile

  @Action(AuthActions.CheckProfile)
  checkProfile(ctx: Context, { email }: AuthActions.CheckProfile) {
    // Asks about an address, not about the person signed in, so it isn't tied to userChange.
    return runRequest(ctx, this.authService.checkProfile(email), {
      ...LOADING,
      success: (profile) => new AuthActions.CheckProfileSuccess(profile),
      failure: (error) => new AuthActions.CheckProfileFailure(error),
    });
  }
  @Action(AuthActions.CheckProfileSuccess)
  setProfileCheck(ctx: Context, { profile }: AuthActions.CheckProfileSuccess) {
    ctx.patchState({ profileCheck: profile });
  }
  /**
   * A newer GetUserProfile cancels the one still running, so of two answers only the later
   * request's counts. A sign-in or sign-out ends it as well.
   */
  @Action(AuthActions.GetUserProfile, { cancelUncompleted: true })
  getUserProfile(ctx: Context) {
    return runRequest(ctx, this.authService.getUserProfile().pipe(takeUntil(this.userChange)), {
      ...LOADING,
      success: (profile) => new AuthActions.GetUserProfileSuccess(profile),
      failure: (error) => new AuthActions.GetUserProfileFailure(error),
    });
  }
  @Action(AuthActions.GetUserProfileSuccess)
  setUserProfile(ctx: Context, { userProfile }: AuthActions.GetUserProfileSuccess) {
    // The profile is in the state before the organizations are handed on, so whoever reacts to
    // SetOrganizations already finds it.
    ctx.patchState({ userProfile });
    return ctx.dispatch([
      new OrganizationsActions.SetOrganizations(userProfile.organizations),
      new AuthActions.CheckLocale(),
    ]);
  }
  /**
   * Uses profileStatus instead of the loading flag: updating while it runs, ready afterwards, also
   * after a failure. The success action carries the profile that was sent, since the reply isn't
   * read.
   */
  @Action(AuthActions.UpdateUserProfile)
  updateUserProfile(ctx: Context, { userProfile }: AuthActions.UpdateUserProfile) {
    return runRequest(ctx, this.authService.updaterUserProfile(userProfile), {
      busy: { profileStatus: 'updating' },
      idle: { profileStatus: 'ready' },
      success: () => new AuthActions.UpdateUserProfileSuccess(userProfile),
      failure: (error) => new AuthActions.UpdateUserProfileFailure(error),
    });
  }
  @Action(AuthActions.UpdateUserProfileSuccess)
  trackProfile(_ctx: Context, { userProfile }: AuthActions.UpdateUserProfileSuccess) {
    this.pendoService.updateVisitorData(userProfile);
  }
  @Action(AuthActions.DeleteUserProfile)
  deleteUserProfile(ctx: Context) {
    return runRequest(ctx, this.authService.deleteUserProfile(), {
      busy: { profileStatus: 'deleting' },
      idle: { profileStatus: 'ready' },
      // The address comes from the reply, because by then the action itself names no account.
      success: (email) => new AuthActions.DeleteUserProfileSuccess(email),
      failure: (error) => new AuthActions.DeleteUserProfileFailure(error),
    });
  }
  @Action(AuthActions.GetUserRoles)
  getUserRoles(ctx: Context) {
    return runRequest(ctx, this.authService.getUserRoles(), {
      // The roles go straight into the state. With void the callback returns nothing, so there is
      // no follow-up action to dispatch.
      success: (userRoles) => void ctx.patchState({ userRoles }),
    });
  }
  @Action(AuthActions.SetDeveloperReferral)
  setDeveloperReferral(ctx: Context, { isDeveloperReferral }: AuthActions.SetDeveloperReferral) {
    ctx.patchState({ developerReferral: isDeveloperReferral });
  }

  @Action(AuthActions.GetEnvironmentSettings)
  getEnvironmentSettings(ctx: Context) {
    return runRequest(ctx, this.authService.getEnvironmentSettings(), {
      ...LOADING,
      success: (settings) => new AuthActions.GetEnvironmentSettingsSuccess(settings),
      failure: (error) => new AuthActions.GetEnvironmentSettingsFailure(error),
    });
  }
  @Action(AuthActions.GetEnvironmentSettingsSuccess)
  setEnvironmentSettings(ctx: Context, action: AuthActions.GetEnvironmentSettingsSuccess) {
    ctx.patchState({ environmentSettings: action.environmentSettings });
  }

  // Passwords and proofs

  @Action(AuthActions.ResetPassword)
  resetPassword(ctx: Context, { email }: AuthActions.ResetPassword) {
    // The success action repeats the address that was asked for, so a listener can name it without
    // reading the reply.
    return runRequest(ctx, this.authService.resetPassword(email), {
      ...LOADING,
      success: () => new AuthActions.ResetPasswordSuccess(email),
      failure: (error) => new AuthActions.ResetPasswordFailure(error),
    });
  }
  @Action(AuthActions.UpdatePassword)
  updatePassword(ctx: Context, action: AuthActions.UpdatePassword) {
    const { currentPassword, newPassword, confirmNewPassword } = action;
    const request = this.authService.updatePassword(
      currentPassword,
      newPassword,
      confirmNewPassword,
    );
    // Without a busy and idle pair, no status in the state shows that this request is running.
    return runRequest(ctx, request, {
      success: () => new AuthActions.UpdatePasswordSuccess(),
      failure: (error) => new AuthActions.UpdatePasswordFailure(error),
    });
  }
  /**
   * Runs the bot check under the action deactivate_facebook and then asks for the conversion. The
   * address stands after the spread verdict, so nothing in the verdict could replace it.
   */
  @Action(AuthActions.TransferFacebookAccount)
  transferFacebookAccount(ctx: Context, { email }: AuthActions.TransferFacebookAccount) {
    const { productKey, productType } = this.productService;
    const request = this.guard(ctx, 'deactivate_facebook', email, (verification) =>
      this.authService.deactivateFacebook({
        version: 4,
        app_productkey: productKey,
        app_producttype: productType,
        ...verification,
        user_email: email,
      }),
    );
    return runRequest(ctx, request, {
      ...LOADING,
      // A successful request isn't enough: both flags must be exactly true. With
      // conversion_complete true and reset_password_email_sent false, the result is a failure with
      // an error made here, which has a message but no status from a reply.
      success: ({ conversion_complete, reset_password_email_sent }) =>
        conversion_complete === true && reset_password_email_sent === true
          ? new AuthActions.TransferFacebookAccountSuccess(email)
          : new AuthActions.TransferFacebookAccountFailure(
              new Error('Facebook deactivation failed') as Failure,
            ),
      failure: (error) => new AuthActions.TransferFacebookAccountFailure(error),
    });
  }
  /**
   * Has the flag requestingCode to itself, so asking for another code doesn't put the whole page
   * state into loading.
   */
  @Action(AuthActions.RequestVerificationCode)
  requestVerificationCode(ctx: Context, { email, token }: AuthActions.RequestVerificationCode) {
    const request = { user_email: email, verification_jwt: token };
    return runRequest(ctx, this.authService.requestVerificationCode(request), {
      busy: { requestingCode: true },
      idle: { requestingCode: false },
      success: (reply) => new AuthActions.RequestVerificationCodeSuccess(reply),
      failure: (error) => new AuthActions.RequestVerificationCodeFail(error),
    });
  }
  @Action(AuthActions.VerifyProfile)
  verifyProfile(ctx: Context, { email, token, code }: AuthActions.VerifyProfile) {
    // The code is sent in capitals, so ab1c and AB1C are the same to the back end. The address and
    // the token go unchanged.
    const request = {
      user_email: email,
      verification_code: code.toUpperCase(),
      verification_jwt: token,
    };
    return runRequest(ctx, this.authService.verifyProfile(request), {
      busy: { profileStatus: 'verifying' },
      idle: { profileStatus: 'ready' },
      // Confirming the code may change the session, so it is checked again; if the visitor is
      // signed in now, that check brings the profile and the roles too.
      success: (reply) => [
        new AuthActions.VerifyProfileSuccess(reply),
        new AuthActions.CheckSession(),
      ],
      failure: (error) => new AuthActions.VerifyProfileFail(error),
    });
  }
  /**
   * Tracked in every application, unlike sign-in and sign-up, with the product type telling them
   * apart.
   */
  @Action(AuthActions.VerifyProfileSuccess)
  trackVerification() {
    const platform = this.productService.productType;
    this.pendoService.track('Email Verify - Success', { platform });
  }
  @Action(AuthActions.VerifyProfileFail)
  trackVerificationFailure(_ctx: Context, { error }: AuthActions.VerifyProfileFail) {
    this.pendoService.track('Email Verify - Failure', {
      error: getReason(error) ?? 'There was an error with email verification.',
      statusCode: error.status,
    });
  }

  // The locale

  @Action(AuthActions.CheckLocale)
  checkLocale(ctx: Context) {
    const id = storedLocaleId();
    // An id that is missing or no longer supported falls back to the default locale instead of
    // leaving none.
    const locale = supportedLocales.find((other) => other.id === id) ?? defaultLocale;
    return ctx.dispatch(new AuthActions.SetUserLocale(locale));
  }
  /**
   * Stores the id before the state changes and before the success action goes out, so listeners
   * find both up to date. Since checkLocale comes through here too, a fallback to the default is
   * stored as well.
   */
  @Action(AuthActions.SetUserLocale)
  setUserLocale(ctx: Context, { locale }: AuthActions.SetUserLocale) {
    this.storageService.setLocalItem(StorageKey.Locale, locale.id);
    ctx.patchState({ userLocale: locale });
    return ctx.dispatch(new AuthActions.SetUserLocaleSuccess(locale));
  }

  // Messages

  @Action(AuthActions.SendUserMessage)
  sendUserMessage(ctx: Context, { message }: AuthActions.SendUserMessage) {
    return runRequest(ctx, this.userMessageService.sendMessage(message), {
      // Passes on the message that was sent; the reply isn't used.
      success: () => new AuthActions.SendUserMessageSuccess(message),
      failure: (error) => new AuthActions.SendUserMessageFail(error),
    });
  }
  @Action(AuthActions.GetUserMessage)
  getUserMessage(ctx: Context, { type, mode }: AuthActions.GetUserMessage) {
    return runRequest(ctx, this.userMessageService.getUserMessage(type, mode), {
      success: (message) => new AuthActions.GetUserMessageSuccess(message),
      // The failure carries the type instead of the error, so that a listener knows which message
      // is missing.
      failure: () => new AuthActions.GetUserMessageFail(type),
    });
  }
  @Action(AuthActions.SetMessageViewed)
  setMessageViewed(ctx: Context, { messageSeenId }: AuthActions.SetMessageViewed) {
    return runRequest(ctx, this.userMessageService.setUserMessageViewed(messageSeenId), {
      success: () => new AuthActions.SetMessageViewedSuccess(),
      failure: () => new AuthActions.SetMessageViewedFail(),
    });
  }

  /** Sends the request only for people. For others it ends without an answer. */
  private guard(
    ctx: Context,
    action: string,
    email: string,
    send: (verification: { site_verify_response?: BotVerification }) => Observable<any>,
  ): Observable<any> {
    // Addresses in an exempt domain go out at once, with no verdict in the request and no wait for
    // the script.
    if (this.authService.isReCaptchaWhiteListed(email)) return send({});
    // Errors of the check, including its time limit, aren't caught here. They reach the failure
    // callback of the caller like a refused request, and the request itself is never sent. The
    // limit covers the check alone, not the request that follows it.
    return this.authService.verifyNotBot(action).pipe(
      switchMap(({ botCheckPassed, verification }) => {
        if (botCheckPassed) return send({ site_verify_response: verification });
        // The dispatch emits a value of its own, which runRequest would take for a reply and
        // report as a success. Switching to EMPTY swallows it: the stream just completes, neither
        // callback runs, and the busy flag is still taken back.
        return ctx.dispatch(new AuthActions.VerifyFail()).pipe(switchMap(() => EMPTY));
      }),
    );
  }

  /**
   * Sends an entry to the error log without making anybody wait for it. It takes the text of the
   * error and the reason from the reply, so a refusal with the message Wrong gives the log Wrong.
   */
  private report(category: string, error: Failure): void {
    const entry = { category, message: error.message ?? '', log: getReason(error) ?? '' };
    // The empty handler keeps a failing log request from surfacing as an unhandled error of its
    // own.
    this.errorLoggingService.logError(entry).subscribe({ error: () => {} });
  }
}
