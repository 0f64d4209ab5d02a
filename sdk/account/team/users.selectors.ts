/*
 * Gives components read access to the users slice, one field at a time, through a shared base
 * selector.
 */
import { createSelector } from '@ngxs/store';
import { USERS, UsersStateDefaults, UsersStateModel } from './users.model';

/**
 * An undefined slice falls back to the defaults, so the destructuring below has an object.
 */
const getState = createSelector([USERS], (state: UsersStateModel = UsersStateDefaults) => state);

export const getUsers = createSelector([getState], ({ users }) => users);
export const getInvites = createSelector([getState], ({ invites }) => invites);
export const getUsersLoading = createSelector([getState], ({ loadingUsers }) => loadingUsers);
export const getJoining = createSelector([getState], ({ joining }) => joining);
export const getInviting = createSelector([getState], ({ inviting }) => inviting);
