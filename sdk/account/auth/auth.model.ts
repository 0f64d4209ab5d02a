/*
 * Describes what the store keeps about signing in and the user, the token under which it is found,
 * and the values it starts with. Selectors read it through that token.
 */
import { StateToken } from '@ngxs/store';
import { LocaleEntry } from '../../shell/environment/locales';
import {
  EnvironmentSettings,
  ProfileCheck,
  UserProfile,
  UserRole,
} from '../records/account-records';
import { GoogleAuth, GoogleAuthStatus } from './google-auth';

export interface AuthStateModel {
  /** One of the requests runs that people wait for. */
  loading: boolean;
  requestingCode: boolean;
  /**
   * A single field, so verifying, updating and deleting exclude one another.
   */
  profileStatus: 'ready' | 'verifying' | 'updating' | 'deleting';
  auth2: GoogleAuth | null;
  googleAuthStatus: GoogleAuthStatus;
  /** Null until the back end has told. */
  loggedIn: boolean | null;
  userLocale: LocaleEntry | null;
  userRoles: UserRole[];
  developerReferral: boolean;
  /**
   * This and the two fields below are absent from the defaults, so they read as undefined at
   * first.
   */
  userProfile?: UserProfile;
  environmentSettings?: EnvironmentSettings;
  profileCheck?: ProfileCheck;
}

export const AUTH = new StateToken<AuthStateModel>('auth');

export const AuthStateDefaults: AuthStateModel = {
  loading: false,
  requestingCode: false,
  profileStatus: 'ready',
  auth2: null,
  googleAuthStatus: 'waiting',
  loggedIn: null,
  userLocale: null,
  userRoles: [],
  developerReferral: false,
};
