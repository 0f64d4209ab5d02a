/*
 * Declares the actions through which components and the store talk about the signed-in user, the
 * ways to sign in and the messages for users. NGXS tells actions apart by their static type
 * string, so each string has to stay unique. A request carries its input in readonly fields; where
 * it has outcome classes, these carry the result or a Failure. Components dispatch the request and
 * listen for the outcome, as the profile form does for its updates.
 */
import { LocaleEntry } from '../../shell/environment/locales';
import { UserMessage } from '../messages/user-message';
import {
  EnvironmentSettings,
  ProfileCheck,
  UserMessageType,
  UserProfile,
} from '../records/account-records';
import {
  EmailSignInRequest,
  GoogleSignInRequest,
  SignUpRequest,
} from '../records/account-requests';
import { Failure } from '../records/failure';
import { GoogleAuthStatus } from './google-auth';

/**
 * Marks login outcomes, so that one success class and one failure class serve both ways of signing
 * in.
 */
export type LoginType = 'quorvane' | 'google';

export class IsLoggedIn {
  static readonly type = '[Auth] Is Logged In';
}

export class IsLoggedInSuccess {
  static readonly type = '[Auth] Is Logged In Success';
}

export class IsLoggedInFailure {
  static readonly type = '[Auth] Is Logged In Failure';
}

/**
 * The sign-in form adds the product, group and platform fields to the request before it dispatches
 * this.
 */
export class LoginWithQuorvane {
  static readonly type = '[Auth] Login With Quorvane';
  constructor(readonly login: EmailSignInRequest) {}
}

export class LoadGoogleAuth {
  static readonly type = '[Auth] Load Google Auth';
}

/**
 * Despite its name, online is a status and not a boolean; the state starts with 'waiting'. Compare
 * it with a status and do not test it for truth, because a non-empty string is truthy.
 */
export class GoogleAuthServiceOnline {
  static readonly type = '[Auth] Google Auth Service Online';
  constructor(readonly online: GoogleAuthStatus) {}
}

export class LoginWithGoogle {
  static readonly type = '[Auth] Login With Google';
  constructor(readonly login: GoogleSignInRequest) {}
}

/**
 * The response is untyped, so the compiler checks nothing that is read from it. This action alone
 * does not prove a session: the sign-in form still looks at loggedIn once it has been handled.
 */
export class LoginSuccess {
  static readonly type = '[Auth] Login Success';
  constructor(
    readonly loginType: LoginType,
    readonly response: any,
  ) {}
}

/**
 * Brings back the request that failed along with the error. loginType tells which of the two
 * request classes login is.
 */
export class LoginFailure {
  static readonly type = '[Auth] Login Failure';
  constructor(
    readonly loginType: LoginType,
    readonly error: Failure,
    readonly login: EmailSignInRequest | GoogleSignInRequest,
  ) {}
}

export class Logout {
  static readonly type = '[Auth] Logout';
}

export class LogoutSuccess {
  static readonly type = '[Auth] Logout Success';
}

export class LogoutFailure {
  static readonly type = '[Auth] Logout Failure';
}

export class GetEnvironmentSettings {
  static readonly type = '[Auth] Get Environment Settings';
}

export class GetEnvironmentSettingsSuccess {
  static readonly type = '[Auth] Get Environment Settings Success';
  constructor(readonly environmentSettings: EnvironmentSettings) {}
}

export class GetEnvironmentSettingsFailure {
  static readonly type = '[Auth] Get Environment Settings Failure';
  constructor(readonly error: Failure) {}
}

/**
 * Takes no input, since it is about whoever is signed in. The profile form dispatches it again
 * after each successful save.
 */
export class GetUserProfile {
  static readonly type = '[Auth] Get User Profile';
}

export class GetUserProfileSuccess {
  static readonly type = '[Auth] Get User Profile Success';
  constructor(readonly userProfile: UserProfile) {}
}

export class GetUserProfileFailure {
  static readonly type = '[Auth] Get User Profile Failure';
  constructor(readonly error: Failure) {}
}

/**
 * Carries a whole profile and not just the changes, so a sender has to start from the current one.
 * The profile form spreads it and puts the two names on top.
 */
export class UpdateUserProfile {
  static readonly type = '[Auth] Update User Profile';
  constructor(readonly userProfile: UserProfile) {}
}

export class UpdateUserProfileSuccess {
  static readonly type = '[Auth] Update User Profile Success';
  constructor(readonly userProfile: UserProfile) {}
}

/**
 * The profile form shows the error's message, and passes the error on to its sign-in link.
 */
export class UpdateUserProfileFailure {
  static readonly type = '[Auth] Update User Profile Failure';
  constructor(readonly error: Failure) {}
}

export class DeleteUserProfile {
  static readonly type = '[Auth] Delete User Profile';
}

/**
 * Carries the address itself, so a listener need not look it up in the profile.
 */
export class DeleteUserProfileSuccess {
  static readonly type = '[Auth] Delete User Profile Success';
  constructor(readonly userEmail: string) {}
}

export class DeleteUserProfileFailure {
  static readonly type = '[Auth] Delete User Profile Failure';
  constructor(readonly error: Failure) {}
}

/**
 * Asks about an address and not about the session, so the email has to be passed in.
 */
export class CheckProfile {
  static readonly type = '[Auth] Check Profile';
  constructor(readonly email: string) {}
}

export class CheckProfileSuccess {
  static readonly type = '[Auth] Check Profile Success';
  constructor(readonly profile: ProfileCheck) {}
}

export class CheckProfileFailure {
  static readonly type = '[Auth] Check Profile Failure';
  constructor(readonly error: Failure) {}
}

/**
 * Has no outcome classes of its own, unlike the profile requests above.
 */
export class GetUserRoles {
  static readonly type = '[Auth] Get User Roles';
}

export class ResetPassword {
  static readonly type = '[Auth] Reset Password';
  constructor(readonly email: string) {}
}

/**
 * Repeats the address, so a listener can name it without having kept the request.
 */
export class ResetPasswordSuccess {
  static readonly type = '[Auth] Reset Password Success';
  constructor(readonly email: string) {}
}

export class ResetPasswordFailure {
  static readonly type = '[Auth] Reset Password Failure';
  constructor(readonly error: Failure) {}
}

export class TransferFacebookAccount {
  static readonly type = '[Auth] Transfer Facebook Account';
  constructor(readonly email: string) {}
}

export class TransferFacebookAccountSuccess {
  static readonly type = '[Auth] Transfer Facebook Account Success';
  constructor(readonly email: string) {}
}

export class TransferFacebookAccountFailure {
  static readonly type = '[Auth] Transfer Facebook Account Failure';
  constructor(readonly error: Failure) {}
}

/**
 * Three strings in a row, so the compiler cannot notice when two are swapped: first the current
 * password, then the new one, then its repetition. Nothing here compares the last two.
 */
export class UpdatePassword {
  static readonly type = '[Auth] Update Password';
  constructor(
    readonly currentPassword: string,
    readonly newPassword: string,
    readonly confirmNewPassword: string,
  ) {}
}

/**
 * Reports the success alone and repeats none of the passwords.
 */
export class UpdatePasswordSuccess {
  static readonly type = '[Auth] Update Password Success';
}

export class UpdatePasswordFailure {
  static readonly type = '[Auth] Update Password Failure';
  constructor(readonly error: Failure) {}
}

export class CheckSession {
  static readonly type = '[Auth] Check Session';
}

export class SignUp {
  static readonly type = '[Auth] Sign Up';
  constructor(readonly value: SignUpRequest) {}
}

/**
 * The response is untyped, as with LoginSuccess, so a reader has to check its shape.
 */
export class SignUpSuccess {
  static readonly type = '[Auth] Sign Up Success';
  constructor(readonly response: any) {}
}

export class SignUpFailure {
  static readonly type = '[Auth] Sign Up Failure';
  constructor(readonly error: Failure) {}
}

/**
 * Takes the whole entry and not just a language code; getUserLanguage later picks lang out of the
 * one in the state.
 */
export class SetUserLocale {
  static readonly type = '[Auth] Set User Locale';
  constructor(readonly locale: LocaleEntry) {}
}

export class SetUserLocaleSuccess {
  static readonly type = '[Auth] Set User Locale Success';
  constructor(readonly locale: LocaleEntry) {}
}

export class CheckLocale {
  static readonly type = '[Auth] Check Locale';
}

/**
 * The type object admits whatever is not a primitive, so a bare string does not compile, but the
 * fields go unchecked.
 */
export class SendUserMessage {
  static readonly type = '[Auth] Send User Message';
  constructor(readonly message: object) {}
}

export class SendUserMessageSuccess {
  static readonly type = '[Auth] Send User Message Success';
  constructor(readonly message: object) {}
}

/**
 * The field is called err here and not error, so a listener that destructures error, as the forms
 * do, does not fit.
 */
export class SendUserMessageFail {
  static readonly type = '[Auth] Send User Message Fail';
  constructor(readonly err: Failure) {}
}

/**
 * Two different things are called type: the static one names the action for the store, and the one
 * on the instance says which kind of message is wanted. The mode may be left out.
 */
export class GetUserMessage {
  static readonly type = '[Auth] Get User Message';
  constructor(
    readonly type: UserMessageType,
    readonly mode?: string,
  ) {}
}

export class GetUserMessageSuccess {
  static readonly type = '[Auth] Get User Message Success';
  constructor(readonly message: UserMessage) {}
}

/**
 * Tells which kind of message failed, but not why.
 */
export class GetUserMessageFail {
  static readonly type = '[Auth] Get User Message Fail';
  constructor(readonly type: UserMessageType) {}
}

/**
 * The id is unknown to the compiler, so a handler has to narrow or cast it before use.
 */
export class SetMessageViewed {
  static readonly type = '[Auth] Set Message Viewed';
  constructor(readonly messageSeenId: unknown) {}
}

export class SetMessageViewedSuccess {
  static readonly type = '[Auth] Set Message Viewed Success';
}

export class SetMessageViewedFail {
  static readonly type = '[Auth] Set Message Viewed Fail';
}

/**
 * The error may be missing, so listeners must cope with undefined. The sign-in form avoids the
 * question with a fixed text.
 */
export class VerifyFail {
  static readonly type = '[Auth] Verify Fail';
  constructor(readonly error?: Failure) {}
}

/**
 * The team actions have a Reset too, which is why importing the actions as a namespace keeps the
 * two apart.
 */
export class Reset {
  static readonly type = '[Auth] Reset';
}

export class RequestVerificationCode {
  static readonly type = '[Auth] Request Verification Code';
  constructor(
    readonly email: string,
    readonly token: string,
  ) {}
}

export class RequestVerificationCodeSuccess {
  static readonly type = '[Auth] Request Verification Code Success';
  constructor(readonly response: any) {}
}

export class RequestVerificationCodeFail {
  static readonly type = '[Auth] Request Verification Code Fail';
  constructor(readonly error: Failure) {}
}

/**
 * Takes email and token in the same order as RequestVerificationCode, followed by the code. All
 * three are strings, so a wrong order compiles.
 */
export class VerifyProfile {
  static readonly type = '[Auth] Verify Profile';
  constructor(
    readonly email: string,
    readonly token: string,
    readonly code: string,
  ) {}
}

export class VerifyProfileSuccess {
  static readonly type = '[Auth] Verify Profile Success';
  constructor(readonly response: any) {}
}

export class VerifyProfileFail {
  static readonly type = '[Auth] Verify Profile Fail';
  constructor(readonly error: Failure) {}
}

/**
 * The flag goes both ways: false takes the state back to its default.
 */
export class SetDeveloperReferral {
  static readonly type = '[Auth] Set Developer Referral';
  constructor(readonly isDeveloperReferral: boolean) {}
}
