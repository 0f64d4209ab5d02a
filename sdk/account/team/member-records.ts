import { UserRole } from '../records/account-records';

export type Id = number | string;

export interface Member {
  user_id: Id;
  user_email: string;
  user_first_name?: string;
  user_last_name?: string;
  user_role: UserRole;
  [member: string]: unknown;
}

export interface Invitation {
  inviter_user: Member;
  invitee_user: Member;
  [member: string]: unknown;
}

/** As it is sent. */
export interface InvitationEntry {
  user_email: string;
  role_id: number;
}

export interface InvitationOutcome {
  status: 'success' | 'error';
  reason: string;
  email: string;
}

export interface RoleChange {
  userId: Id;
  roleId: Id;
}

/** Somebody who leaves, or whose content goes to somebody else. */
export interface Transfer {
  sourceUserId: Id;
  /** A number, when there is somebody. */
  targetUserId?: unknown;
}

/** For lists of people. */
export interface MemberDisplayModel {
  name: string;
  initials: string;
  email: string;
  id: Id;
  role: UserRole;
  selected: boolean;
  invitationStatus: unknown;
}
