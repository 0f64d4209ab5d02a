/*
 * Holds what is sent to sign up or sign in, and turns it into the body that the back end expects.
 * Callers fill in a request object under the app's own names. The matching function at the end
 * then copies the listed members in a fixed order and renames those found in WIRE_NAMES. A member
 * missing from its list is not sent.
 */
import { ProductType } from '../product/product.service';
import { SignInPlatform } from './account-records';

/** 1 when it applies. */
type Mode = 0 | 1;

/** The vendor's verdict on who is asking. */
export interface BotVerification {
  action: string;
  score: number;
  [member: string]: unknown;
}

/** What every request to come in tells. */
export class AccountRequestBase {
  version = 4;
  app_producttype?: ProductType;
  app_productkey?: string;
  /**
   * Both modes start at 0, so they are sent even when no invitation or code is involved.
   */
  groupInviteMode: Mode = 0;
  groupInviteKey?: string;
  groupCodeMode: Mode = 0;
  groupCode?: string;
  /**
   * No default here, so it stays undefined unless somebody sets it.
   */
  groupZarnMode?: Mode;
  groupZarnOsptok?: string;
  platform?: SignInPlatform;
  returnTo?: string;
  brandId?: string;
  localeId?: string;
  timestamp?: string;
  site_verify_response?: BotVerification;
}

export class SignUpRequest extends AccountRequestBase {
  email?: string;
  password?: string;
  firstName?: string;
  lastName?: string;
}

export class GoogleSignInRequest extends AccountRequestBase {
  constructor(readonly token: string) {
    // Runs the initializers of the base class, which supply the version and the modes.
    super();
  }
}

export class EmailSignInRequest extends AccountRequestBase {
  constructor(
    readonly email: string,
    readonly password: string,
    readonly rememberMe: boolean,
  ) {
    super();
  }
}

/** Members that the back end calls otherwise. */
const WIRE_NAMES: Record<string, string> = {
  token: 'id_token',
  firstName: 'first_name',
  lastName: 'last_name',
  rememberMe: 'email_remember_me',
  groupInviteMode: 'group_invite_mode',
  groupInviteKey: 'group_invite_key',
  groupCodeMode: 'group_code_mode',
  groupCode: 'group_code',
  groupZarnMode: 'group_zarn_mode',
  groupZarnOsptok: 'group_zarn_osptok',
  returnTo: 'return_to',
  brandId: 'brand_id',
  localeId: 'locale_id',
};

/**
 * These lists use the names of the class members, not those of the wire. They are plain strings,
 * so the compiler won't notice a misspelt one, whose value would just be undefined.
 */
const product = ['version', 'app_producttype', 'app_productkey'];
const group = [
  ...['groupInviteMode', 'groupInviteKey', 'groupCodeMode', 'groupCode'],
  ...['groupZarnMode', 'groupZarnOsptok'],
];
const portal = ['platform', 'returnTo', 'brandId', 'localeId', 'timestamp', 'site_verify_response'];

/** The order of the members is fixed, too. */
const toWire =
  <T extends AccountRequestBase>(members: string[]) =>
  (request: T): Record<string, unknown> =>
    Object.fromEntries(
      members.map((name) => [
        WIRE_NAMES[name] ?? name,
        (request as unknown as Record<string, unknown>)[name],
      ]),
    );

/**
 * For example, firstName goes out as first_name, while email has no entry in WIRE_NAMES and keeps
 * its name.
 */
export const toSignUpBody = toWire<SignUpRequest>([
  ...product,
  ...['email', 'password', 'firstName', 'lastName'],
  ...group,
  ...portal,
]);
/**
 * The token comes first and goes out as id_token.
 */
export const toGoogleSignInBody = toWire<GoogleSignInRequest>([
  'token',
  ...product,
  ...group,
  ...portal,
]);
/**
 * Here the group members come before the credentials, the reverse of signing up.
 */
export const toEmailSignInBody = toWire<EmailSignInRequest>([
  ...product,
  ...group,
  ...['email', 'password', 'rememberMe'],
  ...portal,
]);
