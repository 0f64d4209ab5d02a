import { createSelector } from '@ngxs/store';
import { AUTH, AuthStateDefaults, AuthStateModel } from './auth.model';

// In the viewer nobody signs in, and nobody keeps this state.
const getState = createSelector([AUTH], (state: AuthStateModel = AuthStateDefaults) => state);

export const getUserProfile = createSelector([getState], ({ userProfile }) => userProfile);
export const getUserFullName = createSelector([getUserProfile], (profile) =>
  profile ? `${profile.first_name ?? ''} ${profile.last_name ?? ''}`.trim() : null,
);
export const getUserEmail = createSelector([getUserProfile], (profile) =>
  profile ? profile.email : null,
);
