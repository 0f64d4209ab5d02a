/*
 * Wraps the back end's calls for members, invitations and joining, and turns its field names and
 * gaps into the shapes the app uses. Reads go through normalize, so that every person has a role
 * object. Changes to many people share one path that splits them into batches and answers once at
 * the end.
 */
import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { concat, map, Observable, takeLast } from 'rxjs';
import { buildQueryString, QueryParams } from '../../shell/http/query-string';
import { BotVerification } from '../records/account-requests';
import { normalizeUserRole } from '../records/roles';
import {
  Id,
  Invitation,
  InvitationEntry,
  InvitationOutcome,
  Member,
  MemberDisplayModel,
  RoleChange,
  Transfer,
} from './member-records';

const BATCH_SIZE = 50;

/** Members may come without a role, and lists with gaps. */
const normalize = (member: Member | null | undefined): Member => ({
  ...member!,
  user_role: normalizeUserRole(member?.user_role ?? {}),
});
/**
 * Source 7 with target 9 becomes user_id 7 plus group_bookmarks with transfer_user_id 9. Any
 * target that isn't a number, even '9', leaves just user_id, as spreading false adds nothing.
 */
const toTransferRequest = ({ sourceUserId, targetUserId }: Transfer) => ({
  user_id: sourceUserId,
  ...(typeof targetUserId === 'number' && {
    group_bookmarks: { transfer_ownership: 1, transfer_user_id: targetUserId },
  }),
});

/** Talks with the back end about the people of a team. */
@Injectable({ providedIn: 'root' })
export class UsersService {
  private readonly http = inject(HttpClient);

  /**
   * Gaps are dropped before normalize, which would otherwise turn a null into a member with
   * nothing but a role.
   */
  getOrganizationUsers(query: QueryParams): Observable<Member[]> {
    return this.http
      .get<{ users: Member[] }>(`/ws/organization/users${buildQueryString(query)}`)
      .pipe(map(({ users }) => users.filter(Boolean).map(normalize)));
  }
  /**
   * Empty invitations are dropped, but one that lacks a person is kept: that person becomes an
   * object with only a role.
   */
  getOrganizationInvites(query: QueryParams): Observable<Invitation[]> {
    return this.http
      .get<{ invites: Invitation[] }>(`/ws/organization/invite${buildQueryString(query)}`)
      .pipe(
        map(({ invites }) =>
          invites.filter(Boolean).map((invite) => ({
            ...invite,
            inviter_user: normalize(invite.inviter_user),
            invitee_user: normalize(invite.invitee_user),
          })),
        ),
      );
  }
  /**
   * Yields one message per outcome. A request that succeeds can still contain messages with the
   * status 'error'.
   */
  sendOrganizationInvites(
    groupEid: Id,
    invites: InvitationEntry[],
    verification: BotVerification,
  ): Observable<InvitationOutcome[]> {
    return this.http
      .post<{ results_summary: { messages: InvitationOutcome[] } }>('/ws/organization/invite', {
        version: 2,
        group_eid: groupEid,
        invite_emails: invites,
        site_verify_response: verification,
      })
      .pipe(map(({ results_summary }) => results_summary.messages));
  }

  addUserToOrganization(groupEid: Id | undefined): Observable<unknown> {
    return this.http.post('/ws/organization/user/add', { group_eid: groupEid });
  }
  /**
   * Posts to the same address as addUserToOrganization; the key in the body, group_code or
   * group_eid, tells the two apart.
   */
  addUserWithGroupCode(groupCode: string): Observable<string> {
    return this.http
      .post<{ organization_name: string }>('/ws/organization/user/add', { group_code: groupCode })
      .pipe(map(({ organization_name }) => organization_name));
  }

  // Many at once

  updateUserRoles(groupId: Id, changes: RoleChange[]): Observable<true> {
    const users = changes.map(({ userId, roleId }) => ({ user_id: userId, role_id: roleId }));
    return this.sendInBatches('/ws/organization/users', groupId, 'update_users', users);
  }
  /**
   * Shares its address with updateUserRoles, so the list's name, 'remove_users', is what makes
   * this a removal.
   */
  removeUsers(groupId: Id, users: Transfer[]): Observable<true> {
    const requests = users.map(toTransferRequest);
    return this.sendInBatches('/ws/organization/users', groupId, 'remove_users', requests);
  }
  transferUserContent(groupId: Id, users: Transfer[]): Observable<true> {
    return this.sendInBatches(
      '/ws/organization/bookmark/transfer',
      groupId,
      'transfer_bookmarks',
      users.map(toTransferRequest),
    );
  }

  createUserDisplayModel(member: Member, invitationStatus: unknown): MemberDisplayModel {
    const names = [member.user_first_name, member.user_last_name].filter((name) => !!name);
    // Spreading a name splits it by code points, so a first character outside the basic range
    // isn't cut in half. 'Ann' and 'Lee' give 'AL'; without names both texts are empty.
    return {
      name: names.join(' '),
      initials: names.map((name) => [...name!][0]).join(''),
      email: member.user_email,
      id: member.user_id,
      role: member.user_role,
      selected: false,
      invitationStatus,
    };
  }

  /** One after the other. The first that fails ends it, and without entries there is no answer. */
  private sendInBatches(
    address: string,
    groupId: Id,
    name: string,
    entries: object[],
  ): Observable<true> {
    // For 120 entries the length is 3 and the starts are 0, 50 and 100; the last slice holds the
    // remaining 20.
    const starts = Array.from(
      { length: Math.ceil(entries.length / BATCH_SIZE) },
      (_, index) => index * BATCH_SIZE,
    );
    // HttpClient sends only on subscription, so building the list sends nothing yet. Batches
    // accepted before a failure are not taken back here, so part of the change may stand.
    const requests = starts.map((start) =>
      this.http.post(address, {
        group_id: groupId,
        [name]: entries.slice(start, start + BATCH_SIZE),
      }),
    );
    // takeLast holds back the answers of the single batches, so callers get one true, after the
    // last batch has completed.
    return concat(...requests).pipe(
      takeLast(1),
      map((): true => true),
    );
  }
}
