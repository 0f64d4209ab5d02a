/*
 * Sends a share e-mail once the bot check has passed, and keeps a flag while this is under way.
 * The check and the post form one stream, which runRequest follows with the states for busy and
 * idle and the actions for success and failure. A failed check takes a way of its own: it
 * dispatches VerifyFail and ends the stream without a value.
 */
import { inject, Injectable } from '@angular/core';
import { Action, State, StateContext } from '@ngxs/store';
import { EMPTY, switchMap } from 'rxjs';
import { VerifyFail } from '../../account/auth/auth.actions';
import { AuthService } from '../../account/auth/auth.service';
import { ProductService } from '../../account/product/product.service';
import { runRequest } from '../../shell/store/run-request';
import * as ShareActions from './share.actions';
import { SHARE, ShareStateDefaults, ShareStateModel } from './share.model';
import { ShareService } from './share.service';

type Context = StateContext<ShareStateModel>;

/** Sends links by e-mail, for people and not for programs. */
@State({ name: SHARE, defaults: ShareStateDefaults })
@Injectable()
export class ShareState {
  private readonly authService = inject(AuthService);
  private readonly productService = inject(ProductService);
  private readonly shareService = inject(ShareService);

  @Action(ShareActions.Reset)
  reset(ctx: Context) {
    ctx.setState(ShareStateDefaults);
  }

  @Action(ShareActions.ShareEmailLink)
  shareEmailLink(ctx: Context, { shareEmail }: ShareActions.ShareEmailLink) {
    const { productKey, productType } = this.productService;
    const request = this.authService.verifyNotBot('share_email', true).pipe(
      switchMap(({ botCheckPassed, verification }) => {
        // An error thrown by the check itself never gets here; it goes through the stream to the
        // failure action below.
        if (botCheckPassed) {
          // The fields of the e-mail are spread last, so they would win over fields of the same
          // name above them.
          return this.shareService.shareEmailLink({
            version: 4,
            app_productkey: productKey,
            app_producttype: productType,
            site_verify_response: verification,
            ...shareEmail,
          });
        }
        const message = 'reCAPTCHA error. Refresh the page and try again.';
        // EMPTY completes without a value, so neither the success nor the failure action follows,
        // and the flag still returns to false.
        return ctx.dispatch(new VerifyFail({ message })).pipe(switchMap(() => EMPTY));
      }),
    );
    return runRequest(ctx, request, {
      busy: { sharing: true },
      idle: { sharing: false },
      success: () => new ShareActions.ShareEmailLinkSuccess(shareEmail),
      failure: (error) => new ShareActions.ShareEmailLinkFail(error),
    });
  }
}
