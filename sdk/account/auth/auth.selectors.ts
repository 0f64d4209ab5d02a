/*
 * Derives from the auth state what components want to know: the session, the progress of requests,
 * the user's name and the rights in the team. The selectors build on one another, starting from
 * one that supplies defaults when there is no state. Until the profile has been read, those about
 * the user answer with a fallback.
 */
import { createSelector } from '@ngxs/store';
import { defaultUserRole, hasPermission, OrganizationRole } from '../records/roles';
import { AUTH, AuthStateDefaults, AuthStateModel } from './auth.model';

/**
 * One shared array, so that a profile without settings gives the same reference each time and
 * readers see no change.
 */
const NO_SETTINGS: NonNullable<AuthStateModel['userProfile']>['account_settings'] = [];

// In the viewer nobody signs in, and nobody keeps this state.
const getState = createSelector([AUTH], (state: AuthStateModel = AuthStateDefaults) => state);

export const getLoggedIn = createSelector([getState], ({ loggedIn }) => loggedIn);
export const getLoading = createSelector([getState], ({ loading }) => loading);
export const getEnvironmentSettings = createSelector(
  [getState],
  ({ environmentSettings }) => environmentSettings,
);
export const getAuth2 = createSelector([getState], ({ auth2 }) => auth2);
export const getGoogleAuthOnline = createSelector(
  [getState],
  ({ googleAuthStatus }) => googleAuthStatus,
);
export const getProfileCheck = createSelector([getState], ({ profileCheck }) => profileCheck);
export const isDeveloperReferral = createSelector(
  [getState],
  ({ developerReferral }) => developerReferral,
);

const getProfileStatus = createSelector([getState], ({ profileStatus }) => profileStatus);
export const getVerifyingProfile = createSelector(
  [getProfileStatus],
  (status) => status === 'verifying',
);
export const getProfileUpdating = createSelector(
  [getProfileStatus],
  (status) => status === 'updating',
);
export const getProfileDeleting = createSelector(
  [getProfileStatus],
  (status) => status === 'deleting',
);

export const getUserLocale = createSelector([getState], ({ userLocale }) => userLocale);
/**
 * English until a locale is known.
 */
export const getUserLanguage = createSelector([getUserLocale], (locale) => locale?.lang ?? 'en');

// The user

export const getUserProfile = createSelector([getState], ({ userProfile }) => userProfile);
export const getUserAccountSettings = createSelector(
  [getUserProfile],
  (profile) => profile?.account_settings ?? NO_SETTINGS,
);
/**
 * Trimming removes the space that a missing part leaves: first name 'Ann' alone gives 'Ann', not
 * 'Ann '. Without a profile the result is null, with a nameless one an empty string.
 */
export const getUserFullName = createSelector([getUserProfile], (profile) =>
  profile ? `${profile.first_name ?? ''} ${profile.last_name ?? ''}`.trim() : null,
);
export const getUserEmail = createSelector([getUserProfile], (profile) =>
  profile ? profile.email : null,
);
/**
 * An absent and an empty list of organizations both count as private. While no profile is there
 * the answer is false, so false does not prove a team.
 */
export const isPrivateUser = createSelector(
  [getUserProfile],
  (profile) => !!profile && !profile.organizations?.length,
);

// What the user may do in the team

export const getUserRoles = createSelector([getState], ({ userRoles }) => userRoles);
/**
 * The first organization decides. A profile without one, or without a role in it, gets the default
 * role; without a profile the role stays undefined.
 */
export const getUserRole = createSelector([getUserProfile], (profile) =>
  profile ? (profile.organizations?.[0]?.user_role ?? defaultUserRole) : undefined,
);
export const canInviteUsers = createSelector([getUserRole], (role) =>
  hasPermission(role, 'inviteUsers'),
);
export const isAdmin = createSelector(
  [getUserRole],
  (role) => role?.role_name === OrganizationRole.Admin,
);
