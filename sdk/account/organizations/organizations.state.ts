/*
 * Keeps the user's teams and their collections in the store, and sends the requests that change
 * them. A request handler passes runRequest a busy flag and the actions for its outcome; other
 * handlers pick these up to store the reply or to report to Pendo. The first team supplies the
 * widget and app settings, while the selected team decides whose collections are loaded. A reset
 * restores the defaults and ends a collection request that is still open.
 */
import { inject, Injectable } from '@angular/core';
import { Action, Actions, ofActionDispatched, State, StateContext } from '@ngxs/store';
import { takeUntil } from 'rxjs';
import * as PublishActions from '../../library/publish/publish.actions';
import { extendWidgetOptions, WidgetOptions } from '../../library/publish/widget-options';
import { PendoService } from '../../shell/analytics/pendo.service';
import { OrganizationsService } from '../../shell/content-items/organizations.service';
import { runRequest } from '../../shell/store/run-request';
import { ProductService } from '../product/product.service';
import { Failure, getReason } from '../records/failure';
import * as OrganizationsActions from './organizations.actions';
import {
  ORGANIZATIONS,
  OrganizationsStateDefaults,
  OrganizationsStateModel,
} from './organizations.model';

type Context = StateContext<OrganizationsStateModel>;

/** The teams of the user, and their collections. */
@State({ name: ORGANIZATIONS, defaults: OrganizationsStateDefaults })
@Injectable()
export class OrganizationsState {
  private readonly organizationsService = inject(OrganizationsService);
  private readonly pendoService = inject(PendoService);
  private readonly productService = inject(ProductService);

  /** Whose teams these were has left. */
  private readonly resets = inject(Actions).pipe(ofActionDispatched(OrganizationsActions.Reset));

  /**
   * Replaces the teams and derives the publishing settings from the first one. The selected team
   * and its collections stay as they are.
   */
  @Action(OrganizationsActions.SetOrganizations)
  setOrganizations(ctx: Context, action: OrganizationsActions.SetOrganizations) {
    const organizations = action.organizations ?? [];
    // Undefined for an empty list, which is why the reads below fall back on an empty attribute
    // list.
    const [organization] = organizations;
    // Finds one attribute of the first team by type and name. The cast to T isn't checked at run
    // time, so the caller has to know what the attribute holds.
    const read = <T>(type: string, name: string) =>
      this.organizationsService.getOrganizationAttribute(
        organization?.group_attributes ?? [],
        type,
        name,
      )?.value as T | undefined;
    // An empty path counts as none, hence || and not ??.
    const widgetURL = read<string>('widget_settings', 'widget_custom_url_path') || undefined;
    // These carry the names used in URLs: { 'ui-info': false } ends up as uiInfo: false in the
    // options.
    const parameters = read<Record<string, unknown>>('widget_settings', 'widget_url_params');
    const features = read<Record<string, unknown>>('app_settings', 'web_app_features');
    // The address and the options are replaced, so nothing of an earlier team remains in them. The
    // features are merged with the later team winning, and spreading undefined adds nothing when
    // the team has none.
    ctx.patchState({
      organization,
      organizations,
      widgetURL,
      widgetOptions: parameters ? extendWidgetOptions(new WidgetOptions(), parameters) : null,
      appFeatures: { ...ctx.getState().appFeatures, ...features },
    });
    // Sent even when the address is undefined, so that the publishing side drops an earlier one.
    // Returning the dispatch makes SetOrganizations complete only after it.
    return ctx.dispatch(new PublishActions.SetWidgetURL(widgetURL));
  }
  /**
   * Switches the team that is worked on and then loads its collections. Until they arrive, the
   * list in the state is still the previous one.
   */
  @Action(OrganizationsActions.SelectOrganization)
  selectOrganization(ctx: Context, { organization }: OrganizationsActions.SelectOrganization) {
    // The selected collection belonged to the team before, so it is dropped together with it.
    ctx.patchState({ selectedOrganization: organization, selectedCollection: null });
    if (!organization) return undefined;
    // The assertion is for the compiler alone: a team selected here needs an id, which becomes the
    // group_id of the request.
    return ctx.dispatch(new OrganizationsActions.GetCollections(organization.id!));
  }
  /**
   * Selects a collection and makes sure that a team goes with it where one is known.
   */
  @Action(OrganizationsActions.SelectCollection)
  selectCollection(ctx: Context, { collection }: OrganizationsActions.SelectCollection) {
    // When no team has been chosen, the first one takes its place. With neither,
    // selectedOrganization stays undefined.
    const { selectedOrganization, organization } = ctx.getState();
    ctx.patchState({
      selectedOrganization: selectedOrganization ?? organization,
      selectedCollection: collection,
    });
  }
  @Action(OrganizationsActions.Reset)
  reset(ctx: Context) {
    // This has to be setState: patchState would leave the optional members, such as the teams and
    // collections, in place.
    ctx.setState(OrganizationsStateDefaults);
  }

  // Collections

  @Action(OrganizationsActions.GetCollections, { cancelUncompleted: true })
  getCollections(ctx: Context, { organizationId }: OrganizationsActions.GetCollections) {
    // A new GetCollections cancels the one before it. If team 8 is chosen while team 7 is loading,
    // the late reply for 7 can't overwrite the list of 8.
    const request = this.organizationsService.getCollections({ group_id: organizationId });
    // The stream is also cut when Reset is dispatched, so that a reply can't bring collections
    // back after the user has left.
    return runRequest(ctx, request, {
      busy: { loadingCollections: true },
      idle: { loadingCollections: false },
      success: (collections) => new OrganizationsActions.GetCollectionsSuccess(collections),
    }).pipe(takeUntil(this.resets));
  }
  /**
   * Stores a loaded list as a whole, without merging it into the earlier one.
   */
  @Action(OrganizationsActions.GetCollectionsSuccess)
  setCollections(ctx: Context, { collections }: OrganizationsActions.GetCollectionsSuccess) {
    ctx.patchState({ collections });
  }
  /**
   * Asks the back end for a new collection. The list in the state isn't changed by this or by its
   * success action; it takes a new GetCollections to show the addition.
   */
  @Action(OrganizationsActions.AddCollection)
  addCollection(ctx: Context, action: OrganizationsActions.AddCollection) {
    const { organizationId, collectionName } = action;
    const request = this.organizationsService.addCollection(organizationId, collectionName);
    return runRequest(ctx, request, {
      busy: { addingCollection: true },
      idle: { addingCollection: false },
      // Carries what was asked for, not the reply, which isn't used.
      success: () => new OrganizationsActions.AddCollectionSuccess(organizationId, collectionName),
      failure: (error) => new OrganizationsActions.AddCollectionError(error),
    });
  }
  /**
   * As with adding, success is only announced and reported here, and the collection stays in the
   * list until that is loaded again.
   */
  @Action(OrganizationsActions.RemoveCollection)
  removeCollection(ctx: Context, { collection }: OrganizationsActions.RemoveCollection) {
    return runRequest(ctx, this.organizationsService.removeCollection(collection), {
      busy: { removingCollection: true },
      idle: { removingCollection: false },
      success: () => new OrganizationsActions.RemoveCollectionSuccess(collection),
      failure: (error) => new OrganizationsActions.RemoveCollectionError(error),
    });
  }
  /**
   * Marks the collection whose name is being edited, and null ends the editing. RenameCollection
   * doesn't clear the mark, so that needs an action of its own.
   */
  @Action(OrganizationsActions.SetCollectionRenameMode)
  setRenaming(ctx: Context, { collection }: OrganizationsActions.SetCollectionRenameMode) {
    ctx.patchState({ collectionRenaming: collection });
  }
  @Action(OrganizationsActions.RenameCollection)
  renameCollection(ctx: Context, action: OrganizationsActions.RenameCollection) {
    const { collection, collectionName } = action;
    const request = this.organizationsService.renameCollection(collection, collectionName);
    return runRequest(ctx, request, {
      busy: { updatingCollection: true },
      idle: { updatingCollection: false },
      // The collection passed on is the one from before, with the new name beside it.
      success: () => new OrganizationsActions.RenameCollectionSuccess(collection, collectionName),
      failure: (error) => new OrganizationsActions.RenameCollectionError(error),
    });
  }
  /**
   * Saves a new order. The list in the state keeps the old order until the request has succeeded,
   * so a refusal leaves nothing to roll back.
   */
  @Action(OrganizationsActions.ReorderCollections)
  reorderCollections(ctx: Context, action: OrganizationsActions.ReorderCollections) {
    const { organizationId, collections } = action;
    const request = this.organizationsService.reorderCollections(organizationId, collections);
    return runRequest(ctx, request, {
      busy: { reorderingCollections: true },
      idle: { reorderingCollections: false },
      // Hands on the requested order, which setOrder then stores without loading the list again.
      success: () =>
        new OrganizationsActions.ReorderCollectionsSuccess(organizationId, collections),
      failure: (error) => new OrganizationsActions.ReorderCollectionsError(error),
    });
  }
  @Action(OrganizationsActions.ReorderCollectionsSuccess)
  setOrder(ctx: Context, { collections }: OrganizationsActions.ReorderCollectionsSuccess) {
    // The copy keeps the state from sharing its array with the action, whose sender may still hold
    // it.
    ctx.patchState({ collections: [...collections] });
  }

  // Teams

  @Action(OrganizationsActions.CreateOrganization)
  createOrganization(ctx: Context, { organization }: OrganizationsActions.CreateOrganization) {
    return runRequest(ctx, this.organizationsService.createOrganization(organization), {
      busy: { creating: true },
      idle: { creating: false },
      // Without a payload: the new team enters the state only through SetOrganizations.
      success: () => new OrganizationsActions.CreateOrganizationSuccess(),
      failure: (error) => new OrganizationsActions.CreateOrganizationFail(error),
    });
  }
  /**
   * Sends the changes but doesn't apply them to the teams held here.
   */
  @Action(OrganizationsActions.UpdateOrganization)
  updateOrganization(ctx: Context, { organization }: OrganizationsActions.UpdateOrganization) {
    return runRequest(ctx, this.organizationsService.updateOrganization(organization), {
      busy: { updating: true },
      idle: { updating: false },
      success: () => new OrganizationsActions.UpdateOrganizationSuccess(),
      failure: (error) => new OrganizationsActions.UpdateOrganizationFail(error),
    });
  }
  /**
   * Loads the public profile of a team. It sets the same flag as updateOrganization, so updating
   * alone doesn't tell which of the two is running.
   */
  @Action(OrganizationsActions.GetOrganizationProfile)
  getProfile(ctx: Context, { request }: OrganizationsActions.GetOrganizationProfile) {
    return runRequest(ctx, this.organizationsService.getPublicProfile(request), {
      busy: { updating: true },
      idle: { updating: false },
      success: (profile) => new OrganizationsActions.GetOrganizationProfileSuccess(profile),
      failure: (error) => new OrganizationsActions.GetOrganizationProfileFail(error),
    });
  }
  @Action(OrganizationsActions.GetOrganizationProfileSuccess)
  setProfile(ctx: Context, action: OrganizationsActions.GetOrganizationProfileSuccess) {
    ctx.patchState({ organizationProfile: action.organizationProfile });
  }
  /**
   * Returns the profile to undefined, as it was before the first one was loaded.
   */
  @Action(OrganizationsActions.ClearOrganizationProfile)
  clearProfile(ctx: Context) {
    ctx.patchState({ organizationProfile: undefined });
  }

  // Analytics

  @Action(OrganizationsActions.AddCollectionSuccess)
  trackAdded() {
    this.trackSuccess('Add Collection');
  }
  /**
   * The context is unused, but it has to be there because NGXS passes the action as the second
   * argument.
   */
  @Action(OrganizationsActions.AddCollectionError)
  trackNotAdded(_ctx: Context, { error }: OrganizationsActions.AddCollectionError) {
    this.trackFailure('Add Collection', error, 'There was an error with collection creation.');
  }
  @Action(OrganizationsActions.RemoveCollectionSuccess)
  trackRemoved() {
    this.trackSuccess('Remove Collection');
  }
  @Action(OrganizationsActions.RemoveCollectionError)
  trackNotRemoved(_ctx: Context, { error }: OrganizationsActions.RemoveCollectionError) {
    this.trackFailure('Remove Collection', error, 'There was an error with collection removal.');
  }
  @Action(OrganizationsActions.RenameCollectionSuccess)
  trackRenamed() {
    this.trackSuccess('Rename Collection');
  }
  @Action(OrganizationsActions.RenameCollectionError)
  trackNotRenamed(_ctx: Context, { error }: OrganizationsActions.RenameCollectionError) {
    this.trackFailure('Rename Collection', error, 'There was an error with collection renaming.');
  }
  @Action(OrganizationsActions.CreateOrganizationSuccess)
  trackCreated() {
    this.trackSuccess('Team Creation');
  }
  @Action(OrganizationsActions.CreateOrganizationFail)
  trackNotCreated(_ctx: Context, { error }: OrganizationsActions.CreateOrganizationFail) {
    this.trackFailure('Team Creation', error, 'There was an error with team creation.');
  }

  /**
   * Completes the event name, so 'Add Collection' becomes 'Add Collection - Success'. Success and
   * failure have to pass the same text for the two events to match.
   */
  private trackSuccess(what: string): void {
    // Read at each call, giving 'web', 'mobile_android' or 'mobile_ios'.
    const platform = this.productService.productType;
    this.pendoService.track(`${what} - Success`, { platform });
  }
  private trackFailure(what: string, error: Failure, fallback: string): void {
    // A reply of { error: { message: 'No right' } } is reported as 'No right'. When the reply has
    // no message, the fallback is sent instead.
    this.pendoService.track(`${what} - Failure`, { error: getReason(error) ?? fallback });
  }
}
