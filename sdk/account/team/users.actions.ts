/*
 * Defines the messages by which the team screens and the store talk about members and invitations.
 * Apart from Reset, they come in threes: a request with its input, a Success with what came of it,
 * and a Fail. NGXS finds handlers by the static type string, so each must stay distinct. Requests
 * about a team carry its id, since several teams may be asked about in turn.
 */
import { Organization } from '../records/account-records';
import { Failure } from '../records/failure';
import {
  Id,
  Invitation,
  InvitationEntry,
  InvitationOutcome,
  Member,
  RoleChange,
  Transfer,
} from './member-records';

export class JoinOrganization {
  static readonly type = '[Users] Join Organization';
  constructor(readonly organization: Organization) {}
}

export class JoinOrganizationSuccess {
  static readonly type = '[Users] Join Organization Success';
  constructor(readonly organization: Organization) {}
}

export class JoinOrganizationFail {
  static readonly type = '[Users] Join Organization Fail';
  constructor(readonly organization: Organization) {}
}

/**
 * Here only a code is known, not the organization, which is why the success below brings a name
 * instead of a record.
 */
export class JoinOrganizationWithCode {
  static readonly type = '[Users] Join Organization With Code';
  constructor(readonly code: string) {}
}

export class JoinOrganizationWithCodeSuccess {
  static readonly type = '[Users] Join Organization With Code Success';
  constructor(readonly organizationName: string) {}
}

export class JoinOrganizationWithCodeFail {
  static readonly type = '[Users] Join Organization With Code Fail';
  constructor(readonly error: Failure) {}
}

/**
 * Besides starting the request, this makes an open invite form drop the results of its previous
 * sending.
 */
export class SendOrganizationInvite {
  static readonly type = '[Users] Send Organization Invite';
  constructor(
    readonly groupEID: Id,
    readonly invites: InvitationEntry[],
  ) {}
}

/**
 * Means that the back end answered, not that every invite went out. Each response has its own
 * status, and readers must look for 'error' among them.
 */
export class SendOrganizationInviteSuccess {
  static readonly type = '[Users] Send Organization Invite Success';
  constructor(readonly responses: InvitationOutcome[]) {}
}

/**
 * The sending failed as a whole, so there are no outcomes per address, just one error for the form
 * to show.
 */
export class SendOrganizationInviteFail {
  static readonly type = '[Users] Send Organization Invite Fail';
  constructor(readonly error: Failure) {}
}

export class GetOrganizationUsers {
  static readonly type = '[Users] Get Organization Users';
  constructor(readonly groupId: Id) {}
}

export class GetOrganizationUsersSuccess {
  static readonly type = '[Users] Get Organization Users Success';
  constructor(readonly users: Member[]) {}
}

export class GetOrganizationUsersFail {
  static readonly type = '[Users] Get Organization Users Fail';
  constructor(readonly error: Failure) {}
}

export class GetOrganizationInvitedUsers {
  static readonly type = '[Users] Get Organization Invited Users';
  constructor(readonly groupId: Id) {}
}

/**
 * Holds invitations rather than members: each pairs the person who invited with the one invited.
 */
export class GetOrganizationInvitedUsersSuccess {
  static readonly type = '[Users] Get Organization Invited Users Success';
  constructor(readonly invites: Invitation[]) {}
}

export class GetOrganizationInvitedUsersFail {
  static readonly type = '[Users] Get Organization Invited Users Fail';
  constructor(readonly error: Failure) {}
}

export class Reset {
  static readonly type = '[Users] Reset';
}

export class UpdateUserRoles {
  static readonly type = '[Users] Update User Roles';
  constructor(
    readonly groupId: Id,
    readonly users: RoleChange[],
  ) {}
}

/**
 * Repeats the request's input, because the service answers a role update with a bare true and the
 * changes can't be read from that.
 */
export class UpdateUserRolesSuccess {
  static readonly type = '[Users] Update User Roles Success';
  constructor(
    readonly groupId: Id,
    readonly users: RoleChange[],
  ) {}
}

export class UpdateUserRolesFail {
  static readonly type = '[Users] Update User Roles Fail';
}

/**
 * A numeric targetUserId in an entry passes that person's content on; without one the request
 * names only who leaves.
 */
export class RemoveOrganizationUser {
  static readonly type = '[Users] Remove Organization User';
  constructor(
    readonly groupId: Id,
    readonly users: Transfer[],
  ) {}
}

export class RemoveOrganizationUserSuccess {
  static readonly type = '[Users] Remove Organization User Success';
  constructor(
    readonly groupId: Id,
    readonly users: Transfer[],
  ) {}
}

export class RemoveOrganizationUserFail {
  static readonly type = '[Users] Remove Organization User Fail';
}

/**
 * Uses the same entries as a removal, but goes to a different address that leaves membership
 * alone.
 */
export class TransferOrganizationContent {
  static readonly type = '[Users] Transfer Organization Content';
  constructor(
    readonly groupId: Id,
    readonly users: Transfer[],
  ) {}
}

export class TransferOrganizationContentSuccess {
  static readonly type = '[Users] Transfer Organization Content Success';
  constructor(
    readonly groupId: Id,
    readonly users: Transfer[],
  ) {}
}

export class TransferOrganizationContentFail {
  static readonly type = '[Users] Transfer Organization Content Fail';
}
