/*
 * Gives components and tests their view of the organizations slice. Each selector builds on
 * getState or on getOrganization, so it is computed again only when its input changes. Two teams
 * have to be kept apart here: getOrganization is the first of the user's teams,
 * getSelectedOrganization the one whose collections are worked on.
 */
import { createSelector } from '@ngxs/store';
import {
  ORGANIZATIONS,
  OrganizationsStateDefaults,
  OrganizationsStateModel,
} from './organizations.model';

/**
 * The default applies where the slice is undefined, so the selectors below can read members
 * without checking the state first.
 */
const getState = createSelector(
  [ORGANIZATIONS],
  (state: OrganizationsStateModel = OrganizationsStateDefaults) => state,
);

export const getOrganizations = createSelector([getState], (state) => state.organizations);
export const getOrganization = createSelector([getState], (state) => state.organization);
/**
 * False for an empty list too, since its first element is undefined.
 */
export const hasOrganization = createSelector([getOrganization], (organization) => !!organization);
export const getOrganizationLogo = createSelector(
  [getOrganization],
  (organization) => organization?.group_logos?.default ?? '',
);
/**
 * Goes by the first team, not by selectedOrganization.
 */
export const getSelectedOrganizationProductAccountId = createSelector(
  [getOrganization],
  (organization) => organization?.product_acctid,
);
export const getExternalAccount = createSelector(
  [getOrganization],
  (organization) => organization?.external_account,
);
/** Records of one member each. */
export const getOrganizationAccountSettings = createSelector([getOrganization], (organization) =>
  (organization?.group_attributes ?? [])
    .filter(({ type }) => type === 'account_settings')
    .map(({ name, value }) => ({ [name]: { value } })),
);
/**
 * Stays undefined until a team or a collection is selected.
 */
export const getSelectedOrganization = createSelector(
  [getState],
  (state) => state.selectedOrganization,
);
export const getOrganizationProfile = createSelector(
  [getState],
  (state) => state.organizationProfile,
);
export const getCreating = createSelector([getState], (state) => state.creating);
/**
 * Also true while a public profile is loading, which uses the same flag.
 */
export const getUpdating = createSelector([getState], (state) => state.updating);

export const getCollections = createSelector([getState], (state) => state.collections);
/**
 * Null once a team has been selected, until a collection is chosen.
 */
export const getSelectedCollection = createSelector(
  [getState],
  (state) => state.selectedCollection,
);
export const getCollectionRenaming = createSelector(
  [getState],
  (state) => state.collectionRenaming,
);
export const getCollectionsLoading = createSelector(
  [getState],
  (state) => state.loadingCollections,
);
export const getAddingCollection = createSelector([getState], (state) => state.addingCollection);
export const getRemovingCollection = createSelector(
  [getState],
  (state) => state.removingCollection,
);
export const getUpdatingCollection = createSelector(
  [getState],
  (state) => state.updatingCollection,
);
export const getReorderingCollections = createSelector(
  [getState],
  (state) => state.reorderingCollections,
);

export const getWidgetURL = createSelector([getState], (state) => state.widgetURL);
export const getWidgetOptions = createSelector([getState], (state) => state.widgetOptions);
/**
 * Merged from the teams set since the last reset, so it can hold features that the current first
 * team doesn't list.
 */
export const getAppFeatures = createSelector([getState], (state) => state.appFeatures);
