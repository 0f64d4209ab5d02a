/*
 * Runs UsersState in an NGXS store against Angular's fake HTTP backend, and checks the requests,
 * the state and the order of the actions. The tests of the state dispatch an action, answer the
 * pending requests by hand, and then read the snapshot or the recorded actions. `seen` holds the
 * dispatched action at index 0, so with a single dispatch its outcome is at index 1. Answers
 * arrive synchronously on `flush`, which is why nothing here waits. The last test calls
 * UsersService directly.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { of, throwError } from 'rxjs';
import { createPendoConfig } from '../../shell/analytics/pendo-config';
import { PENDO_CONFIG } from '../../shell/analytics/pendo.module';
import { recordActions } from '../../shell/testing/record-actions';
import { provideTestStore } from '../../shell/testing/test-store';
import { AuthService } from '../auth/auth.service';
import { Member } from './member-records';
import * as UsersActions from './users.actions';
import { USERS } from './users.model';
import { UsersService } from './users.service';
import { UsersState } from './users.state';

/**
 * Given to `flush` with a null body, it makes the request end in an error instead of an answer.
 */
const REFUSAL = { status: 500, statusText: 'Server Error' };
const INVITE = '/ws/organization/invite';

describe('UsersState', () => {
  let store: Store;
  let http: HttpTestingController;
  let seen: any[];
  // A function and not a list, because `seen` is filled only once a test runs. It reads the static
  // `type` of each action's class.
  const types = () => seen.map((action) => action.constructor.type);
  // User ids 0 to 119. With parts of 50 this gives two full parts and a rest of 20.
  const changes = Array.from({ length: 120 }, (_, userId) => ({ userId, roleId: 2 }));

  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        provideTestStore([UsersState]),
        { provide: PENDO_CONFIG, useValue: createPendoConfig() },
      ],
    });
    store = TestBed.inject(Store);
    http = TestBed.inject(HttpTestingController);
    seen = recordActions();
  });
  // Also proves what wasn't sent: a request that no test has claimed makes it fail, such as a
  // third part after the second was refused.
  afterEach(() => http.verify());

  it('changes many roles in parts, one after the other', () => {
    store.dispatch(new UsersActions.UpdateUserRoles(7, changes));
    const sizes = [1, 2, 3].map(() => {
      // `expectOne` throws unless exactly one such request is open, and it takes that one off the
      // list. So each round passes only if the next part is sent after the previous one was
      // answered, and not together with it.
      const request = http.expectOne('/ws/organization/users');
      request.flush({});
      return request.request.body.update_users.length;
    });
    expect(sizes).toEqual([50, 50, 20]);
    expect(types()).toEqual(['[Users] Update User Roles', '[Users] Update User Roles Success']);
  });

  it('stops at the part that fails', () => {
    store.dispatch(new UsersActions.UpdateUserRoles(7, changes));
    http.expectOne('/ws/organization/users').flush({});
    http.expectOne('/ws/organization/users').flush(null, REFUSAL);
    expect(types().at(-1)).toBe('[Users] Update User Roles Fail');
  });

  it('hands on the content of those who go only to somebody with a number', () => {
    // Only the number 4 yields `group_bookmarks`. The text '4', null and undefined remove the
    // person without handing anything on.
    const users = [4, '4', null, undefined].map((targetUserId) => ({
      sourceUserId: 1,
      targetUserId,
    }));
    store.dispatch(new UsersActions.RemoveOrganizationUser(7, users));
    const { request } = http.expectOne('/ws/organization/users');
    const group_bookmarks = { transfer_ownership: 1, transfer_user_id: 4 };
    expect(request.body.remove_users).toEqual([
      ...[{ user_id: 1, group_bookmarks }, { user_id: 1 }, { user_id: 1 }, { user_id: 1 }],
    ]);
    // Emptied in place, as the recorder goes on writing to this same array. An empty list of
    // people then brings neither a request nor an outcome.
    seen.length = 0;
    store.dispatch(new UsersActions.RemoveOrganizationUser(7, []));
    expect(types()).toEqual(['[Users] Remove Organization User']);
  });

  it.each([
    [
      'passes',
      of({ botCheckPassed: true, verification: { action: 'invites', score: 1 } }),
      'Success',
    ],
    ['is refused', of({ botCheckPassed: false, verification: { action: '', score: 0 } }), null],
    ['breaks', throwError(() => new Error('No answer')), 'Fail'],
  ])('invites when the bot check %s', (_, check, outcome) => {
    // The spy has to be there before the dispatch, since the handler calls the check at once. The
    // state injects the same instance.
    const verifyNotBot = vi.spyOn(TestBed.inject(AuthService), 'verifyNotBot');
    verifyNotBot.mockReturnValue(check);
    const invites = [{ user_email: 'a@b.example', role_id: 2 }];
    store.dispatch(new UsersActions.SendOrganizationInvite('e7', invites));
    expect(verifyNotBot).toHaveBeenCalledWith('invites', true);
    const messages = [{ status: 'success', reason: '', email: 'a@b.example' }];
    // `match` returns an empty list where nothing was sent, so this body runs only in the row that
    // passes. `expectOne` would throw in the other two.
    for (const sent of http.match(INVITE)) {
      expect(sent.request.body).toEqual({
        ...{ version: 2, group_eid: 'e7', invite_emails: invites },
        site_verify_response: { action: 'invites', score: 1 },
      });
      // The request is still open here, so the flag must be set.
      expect(store.selectSnapshot(USERS).inviting).toBe(true);
      sent.flush({ results_summary: { messages } });
    }
    // Holds for all three rows, also for the refusal, whose stream ends without a value.
    expect(store.selectSnapshot(USERS).inviting).toBe(false);
    if (outcome) {
      expect(types()[1]).toBe(`[Users] Send Organization Invite ${outcome}`);
    } else {
      expect(types()[1]).toBe('[Auth] Verify Fail');
      expect(seen[1].error.message).toBe('reCAPTCHA error. Refresh the page and try again.');
    }
    // The invitation and one outcome: a refused check must not report a failed invitation as well.
    expect(seen).toHaveLength(2);
  });

  it('lists the people of the team that was asked for last', () => {
    store.dispatch(new UsersActions.GetOrganizationUsers(7));
    store.dispatch(new UsersActions.GetOrganizationUsers(8));
    // The second dispatch has unsubscribed from the first request. `expectOne` still finds a
    // cancelled request, and claiming it here keeps `verify` content.
    expect(http.expectOne('/ws/organization/users?group_id=7').cancelled).toBe(true);
    const users = [{ user_id: 1, user_role: { role_name: 'viewer' } }];
    http.expectOne('/ws/organization/users?group_id=8').flush({ users });
    const state = store.selectSnapshot(USERS);
    expect(state.loadingUsers).toBe(false);
    // The answer held just the name of the role, so the permissions were added on the way to the
    // state.
    expect(state.users[0].user_role.permissions).toHaveLength(4);
  });

  // Null entries are dropped, while people without a role stay. Anything but an array under
  // `users` counts as a failure, not as an empty team, and the list in the state stays empty.
  it.each([
    [{ users: [null, { user_id: 1 }, { user_id: 2, user_role: null }] }, [1, 2], 'Success'],
    [{ users: null }, [], 'Fail'],
    [{ users: { user_id: 1 } }, [], 'Fail'],
    [null, [], 'Fail'],
  ])('reads of %j the members %j', (body, ids, outcome) => {
    store.dispatch(new UsersActions.GetOrganizationUsers(7));
    http.expectOne('/ws/organization/users?group_id=7').flush(body);
    expect(store.selectSnapshot(USERS).users.map(({ user_id }) => user_id)).toEqual(ids);
    expect(types()[1]).toBe(`[Users] Get Organization Users ${outcome}`);
  });

  // Initials keep the case of the name: 'van Dam' alone gives 'v'. Missing names give empty texts,
  // without a stray space or the word "undefined".
  it.each([
    ['Ann', 'Lee', 'Ann Lee', 'AL'],
    ['', 'van Dam', 'van Dam', 'v'],
    [undefined, undefined, '', ''],
  ])('shows %j %j as %j, %j', (user_first_name, user_last_name, name, initials) => {
    const member = { user_id: 1, user_first_name, user_last_name } as Member;
    const service = TestBed.inject(UsersService);
    expect(service.createUserDisplayModel(member, null)).toMatchObject({ name, initials });
  });
});
