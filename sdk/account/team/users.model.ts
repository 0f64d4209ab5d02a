/*
 * Describes the slice of the store that holds a team's members, its invitations and the progress
 * flags, along with its starting values.
 */
import { StateToken } from '@ngxs/store';
import { Invitation, Member } from './member-records';

export interface UsersStateModel {
  joining: boolean;
  inviting: boolean;
  loadingUsers: boolean;
  loadingInvites: boolean;
  /** Of the team that was asked for last. */
  users: Member[];
  invites: Invitation[];
}

/**
 * The name is the key of the slice in the store.
 */
export const USERS = new StateToken<UsersStateModel>('users');

export const UsersStateDefaults: UsersStateModel = {
  joining: false,
  inviting: false,
  loadingUsers: false,
  loadingInvites: false,
  users: [],
  invites: [],
};
