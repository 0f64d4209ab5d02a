/*
 * Keeps the store's data about the people of a team, and turns actions into requests to the
 * server. A handler that asks for something gets a stream from UsersService and passes it to
 * `runRequest`, along with the actions for success and failure and, where the state shows
 * progress, the flags for busy and idle. Loaded lists take a second step: the success action
 * carries them, and another handler here writes them to the state. Role changes, removals and
 * transfers only report their outcome and leave both lists as they are.
 */
import { inject, Injectable } from '@angular/core';
import { Action, State, StateContext } from '@ngxs/store';
import { EMPTY, Observable, switchMap } from 'rxjs';
import { PendoService } from '../../shell/analytics/pendo.service';
import { runRequest } from '../../shell/store/run-request';
import * as AuthActions from '../auth/auth.actions';
import { AuthService } from '../auth/auth.service';
import { ProductService } from '../product/product.service';
import { InvitationOutcome } from './member-records';
import * as UsersActions from './users.actions';
import { USERS, UsersStateDefaults, UsersStateModel } from './users.model';
import { UsersService } from './users.service';

type Context = StateContext<UsersStateModel>;

/** The people of a team, and those who may join it. */
@State({ name: USERS, defaults: UsersStateDefaults })
@Injectable()
export class UsersState {
  private readonly authService = inject(AuthService);
  private readonly pendoService = inject(PendoService);
  private readonly productService = inject(ProductService);
  private readonly usersService = inject(UsersService);

  @Action(UsersActions.Reset)
  reset(ctx: Context) {
    // Replaces the whole state, flags included, whereas the handlers for lists patch only their
    // own key.
    ctx.setState(UsersStateDefaults);
  }

  // Joining

  @Action(UsersActions.JoinOrganization)
  join(ctx: Context, { organization }: UsersActions.JoinOrganization) {
    // The server gets only the `eid`, but both outcomes carry the whole organization, so that
    // listeners can tell which one was meant.
    return runRequest(ctx, this.usersService.addUserToOrganization(organization.eid), {
      busy: { joining: true },
      idle: { joining: false },
      success: () => new UsersActions.JoinOrganizationSuccess(organization),
      failure: () => new UsersActions.JoinOrganizationFail(organization),
    });
  }
  @Action(UsersActions.JoinOrganizationWithCode)
  joinWithCode(ctx: Context, { code }: UsersActions.JoinOrganizationWithCode) {
    // Shares the `joining` flag with `join`, so the state doesn't tell the two ways apart. Here
    // the caller doesn't know the organization beforehand: its name comes with the answer.
    return runRequest(ctx, this.usersService.addUserWithGroupCode(code), {
      busy: { joining: true },
      idle: { joining: false },
      success: (name) => new UsersActions.JoinOrganizationWithCodeSuccess(name),
      failure: (error) => new UsersActions.JoinOrganizationWithCodeFail(error),
    });
  }
  /**
   * Hangs on the success action, so a code that is refused isn't counted, and neither is joining
   * through `join`.
   */
  @Action(UsersActions.JoinOrganizationWithCodeSuccess)
  trackJoin() {
    this.pendoService.track('Account Upgrade - Free Individual to Team');
  }
  /**
   * The bot check and the invitations form one stream, so `inviting` covers both. It ends in one
   * of three ways: success, failure, or a refused check, which is reported as an action of the
   * auth state.
   */
  @Action(UsersActions.SendOrganizationInvite)
  sendInvites(ctx: Context, { groupEID, invites }: UsersActions.SendOrganizationInvite) {
    const request = this.authService.verifyNotBot('invites', true).pipe(
      switchMap(({ botCheckPassed, verification }): Observable<InvitationOutcome[]> => {
        if (botCheckPassed) {
          return this.usersService.sendOrganizationInvites(groupEID, invites, verification);
        }
        const message = 'reCAPTCHA error. Refresh the page and try again.';
        // Ends without a value, so `runRequest` reports neither success nor failure but still
        // clears `inviting`. Without the switch to EMPTY, the value that `dispatch` emits would
        // pass for the responses, and a refused check would look like a success.
        return ctx.dispatch(new AuthActions.VerifyFail({ message })).pipe(switchMap(() => EMPTY));
      }),
    );
    return runRequest(ctx, request, {
      busy: { inviting: true },
      idle: { inviting: false },
      success: (responses) => new UsersActions.SendOrganizationInviteSuccess(responses),
      // Errors of the check itself arrive here too, not only those of sending.
      failure: (error) => new UsersActions.SendOrganizationInviteFail(error),
    });
  }

  // Lists

  @Action(UsersActions.GetOrganizationUsers, { cancelUncompleted: true })
  getUsers(ctx: Context, { groupId }: UsersActions.GetOrganizationUsers) {
    // The stream must be returned: NGXS can then unsubscribe from it when the same action comes
    // again, as `cancelUncompleted` asks. If team 8 is asked for while team 7 is loading, the
    // request for 7 is cancelled, and its list can't replace that of 8.
    return runRequest(ctx, this.usersService.getOrganizationUsers({ group_id: groupId }), {
      busy: { loadingUsers: true },
      idle: { loadingUsers: false },
      success: (users) => new UsersActions.GetOrganizationUsersSuccess(users),
      failure: (error) => new UsersActions.GetOrganizationUsersFail(error),
    });
  }
  /**
   * Takes the place of the former list as a whole. Nothing is merged, so people who are missing
   * from the new answer disappear.
   */
  @Action(UsersActions.GetOrganizationUsersSuccess)
  setUsers(ctx: Context, { users }: UsersActions.GetOrganizationUsersSuccess) {
    ctx.patchState({ users });
  }
  /**
   * As with the users, only the latest request counts. It has a flag of its own, so both lists can
   * load at the same time.
   */
  @Action(UsersActions.GetOrganizationInvitedUsers, { cancelUncompleted: true })
  getInvites(ctx: Context, { groupId }: UsersActions.GetOrganizationInvitedUsers) {
    // Read when the action is handled. A later change of product doesn't reach a request that is
    // under way.
    const { productKey, productType } = this.productService;
    const request = this.usersService.getOrganizationInvites({
      group_id: groupId,
      version: 1,
      app_productkey: productKey,
      app_producttype: productType,
    });
    return runRequest(ctx, request, {
      busy: { loadingInvites: true },
      idle: { loadingInvites: false },
      success: (invites) => new UsersActions.GetOrganizationInvitedUsersSuccess(invites),
      failure: (error) => new UsersActions.GetOrganizationInvitedUsersFail(error),
    });
  }
  @Action(UsersActions.GetOrganizationInvitedUsersSuccess)
  setInvites(ctx: Context, { invites }: UsersActions.GetOrganizationInvitedUsersSuccess) {
    ctx.patchState({ invites });
  }

  // Changes

  @Action(UsersActions.UpdateUserRoles)
  updateRoles(ctx: Context, { groupId, users }: UsersActions.UpdateUserRoles) {
    // Without `busy` and `idle`, no flag shows that this is running. The service sends long lists
    // in parts of 50, one after the other: 120 people make 50, 50 and 20. Success comes after the
    // last part, and a failure can follow parts that the server has already accepted.
    return runRequest(ctx, this.usersService.updateUserRoles(groupId, users), {
      success: () => new UsersActions.UpdateUserRolesSuccess(groupId, users),
      failure: () => new UsersActions.UpdateUserRolesFail(),
    });
  }
  /**
   * With an empty list the service's stream ends without a value, so no request is sent and
   * neither outcome is dispatched. Don't wait for one of them in that case.
   */
  @Action(UsersActions.RemoveOrganizationUser)
  removeUsers(ctx: Context, { groupId, users }: UsersActions.RemoveOrganizationUser) {
    return runRequest(ctx, this.usersService.removeUsers(groupId, users), {
      success: () => new UsersActions.RemoveOrganizationUserSuccess(groupId, users),
      failure: () => new UsersActions.RemoveOrganizationUserFail(),
    });
  }
  /**
   * Success repeats the `groupId` and `users` of the request and takes nothing from the server's
   * answer. The failure carries no reason.
   */
  @Action(UsersActions.TransferOrganizationContent)
  transferContent(ctx: Context, { groupId, users }: UsersActions.TransferOrganizationContent) {
    return runRequest(ctx, this.usersService.transferUserContent(groupId, users), {
      success: () => new UsersActions.TransferOrganizationContentSuccess(groupId, users),
      failure: () => new UsersActions.TransferOrganizationContentFail(),
    });
  }
}
