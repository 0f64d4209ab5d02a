/*
 * Keeps the path, the size and the publishing flag that people choose, and turns a content item
 * into a link, an iframe or a linked picture. A request handler reads the current settings, has
 * PublishService build the request, and passes it to runRequest with the actions for success and
 * failure. The result travels in the success action and is not written to the state by the
 * handlers here. Further handlers react to those outcomes, with analytics or a message. Settings
 * therefore have to be dispatched before the request that should use them.
 */
import { inject, Injectable } from '@angular/core';
import { MatSnackBar } from '@angular/material/snack-bar';
import { Action, State, StateContext, Store } from '@ngxs/store';
import { forkJoin } from 'rxjs';
import { getUserLanguage } from '../../account/auth/auth.selectors';
import { getSelectedOrganizationProductAccountId } from '../../account/organizations/organizations.selectors';
import { PendoService } from '../../shell/analytics/pendo.service';
import { runRequest } from '../../shell/store/run-request';
import * as PublishActions from './publish.actions';
import { PUBLISH, PublishStateDefaults, PublishStateModel } from './publish.model';
import { PublishService } from './publish.service';

type Context = StateContext<PublishStateModel>;

/** What people publish content with. */
@State({ name: PUBLISH, defaults: PublishStateDefaults })
@Injectable()
export class PublishState {
  private readonly pendoService = inject(PendoService);
  private readonly publishService = inject(PublishService);
  private readonly snackBar = inject(MatSnackBar);
  private readonly store = inject(Store);

  @Action(PublishActions.SetWidgetURL)
  setWidgetURL(ctx: Context, { widgetURL }: PublishActions.SetWidgetURL) {
    // An empty path falls back to the default one, so the request handlers do not meet an empty
    // string set from here.
    ctx.patchState({ widgetURL: widgetURL || PublishStateDefaults.widgetURL });
  }
  @Action(PublishActions.SetDimensions)
  setDimensions(ctx: Context, { dimensions }: PublishActions.SetDimensions) {
    ctx.patchState({ dimensions });
  }
  @Action(PublishActions.SetPublishing)
  setPublishing(ctx: Context, { publishing }: PublishActions.SetPublishing) {
    ctx.patchState({ publishing });
  }
  @Action(PublishActions.ResetPublishing)
  reset(ctx: Context) {
    // Replaces the whole state, so the path, the size and the publishing flag go back together.
    ctx.setState(PublishStateDefaults);
  }

  @Action(PublishActions.GetURL)
  getURL(ctx: Context, { model, widgetOptions, camera }: PublishActions.GetURL) {
    // Read once per request. A path that is set while the request runs counts from the next one
    // on.
    const { widgetURL } = ctx.getState();
    const request = this.publishService.generateWidgetURL(
      model,
      widgetURL,
      widgetOptions,
      camera,
      this.language,
      this.productAccountId,
    );
    // Returned so that NGXS can wait for it: when a handler returns an observable, the dispatch
    // completes after that observable does.
    return runRequest(ctx, request, {
      // Both outcomes carry the item, so a listener can tell which content the link or the failure
      // belongs to.
      success: (url) => new PublishActions.GetURLSuccess(model, url),
      failure: () => new PublishActions.GetURLFail(model),
    });
  }
  @Action(PublishActions.GetURLFail)
  tellFailure() {
    this.snackBar.open('Unable to generate URL.');
  }
  @Action(PublishActions.GetIFrame)
  getIFrame(ctx: Context, { model, widgetOptions, camera }: PublishActions.GetIFrame) {
    // Works like getURL, with the chosen size added. After SetDimensions with 800 and 600 the
    // embed code says width="800" height="600".
    const { widgetURL, dimensions } = ctx.getState();
    const request = this.publishService.generateWidgetEmbed(
      model,
      widgetURL,
      widgetOptions,
      dimensions,
      camera,
      this.language,
      this.productAccountId,
    );
    return runRequest(ctx, request, {
      success: (embed) => new PublishActions.GetIFrameSuccess(embed),
      failure: () => new PublishActions.GetIFrameFail(),
    });
  }
  /**
   * Uploads the picture alone and needs none of the settings in the state.
   */
  @Action(PublishActions.SavePublishImage)
  saveImage(ctx: Context, { imageData, imageType }: PublishActions.SavePublishImage) {
    return runRequest(ctx, this.publishService.saveUserImage(imageData, imageType), {
      success: (url) => new PublishActions.SavePublishImageSuccess(url),
      failure: () => new PublishActions.SavePublishImageFail(),
    });
  }
  @Action(PublishActions.GetPublishImageCode)
  getImageCode(ctx: Context, action: PublishActions.GetPublishImageCode) {
    const { model, imageData, fileType, widgetOptions, camera } = action;
    const { widgetURL } = ctx.getState();
    // Both requests start together, and forkJoin emits once, when both have completed. If either
    // fails the pair fails, even when the other has already succeeded. The account id is not
    // passed here, so the link in the picture carries no "paid" parameter.
    const request = forkJoin([
      this.publishService.generateWidgetURL(model, widgetURL, widgetOptions, camera, this.language),
      this.publishService.saveUserImage(imageData, fileType),
    ]);
    return runRequest(ctx, request, {
      success: ([url, imageUrl]) =>
        new PublishActions.GetPublishImageCodeSuccess(
          this.publishService.getImageEmbed(model.title ?? '', url, imageUrl),
        ),
      failure: () => new PublishActions.GetPublishImageCodeFail(),
    });
  }

  /**
   * Tracking hangs on the success action, so a refused request is not counted.
   */
  @Action(PublishActions.GetURLSuccess)
  trackURL() {
    this.track('url');
  }
  @Action(PublishActions.GetIFrameSuccess)
  trackIFrame() {
    this.track('iframe');
  }
  @Action(PublishActions.SavePublishImageSuccess)
  trackImage() {
    this.track('image');
  }

  private track(type: string): void {
    this.pendoService.track('Publish - Success', { type, source: 'publish' });
  }
  /**
   * Looked up anew for each request, so a change of language applies without creating the state
   * again.
   */
  private get language(): string {
    return this.store.selectSnapshot(getUserLanguage);
  }
  /**
   * Undefined when there is no account id to name, and the address then goes without it.
   */
  private get productAccountId(): string | undefined {
    return this.store.selectSnapshot(getSelectedOrganizationProductAccountId);
  }
}
