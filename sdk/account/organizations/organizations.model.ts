/*
 * Shapes what is remembered about the user's teams, from the teams themselves to the flags of
 * requests under way. The token ties this shape to the name 'organizations', under which the state
 * class registers and the selectors read. The defaults serve twice, as the initial state and as
 * what a reset returns to.
 */
import { StateToken } from '@ngxs/store';
import { WidgetOptions } from '../../library/publish/widget-options';
import { Collection } from '../../shell/content-items/organizations.service';
import { Organization } from '../records/account-records';

/** What somebody says the account is for. */
export enum AccountPurpose {
  PersonalUse = 'Personal Use',
  Education = 'Education',
  Business = 'Business',
}

export interface OrganizationsStateModel {
  /** The first of the user's teams. */
  organization?: Organization;
  organizations?: Organization[];
  /** Whose collections are worked on. */
  selectedOrganization?: Organization;
  collections?: Collection[];
  selectedCollection?: Collection | null;
  /**
   * Null while no collection is being renamed.
   */
  collectionRenaming: Collection | null;
  /** Where the team publishes. */
  widgetURL?: string;
  /**
   * Null when the first team brings no URL parameters, undefined until teams are set.
   */
  widgetOptions?: WidgetOptions | null;
  appFeatures?: Record<string, unknown>;
  organizationProfile?: unknown;
  creating: boolean;
  updating: boolean;
  loadingCollections: boolean;
  addingCollection: boolean;
  removingCollection: boolean;
  updatingCollection: boolean;
  reorderingCollections: boolean;
}

export const ORGANIZATIONS = new StateToken<OrganizationsStateModel>('organizations');

/**
 * Optional members are left out on purpose of a full replacement: setting the state to this object
 * makes them undefined again.
 */
export const OrganizationsStateDefaults: OrganizationsStateModel = {
  collectionRenaming: null,
  creating: false,
  updating: false,
  loadingCollections: false,
  addingCollection: false,
  removingCollection: false,
  updatingCollection: false,
  reorderingCollections: false,
};
