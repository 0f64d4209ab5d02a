import { OrganizationPermission, OrganizationRole } from './roles';

/** What the back end knows of the people who use the viewer. The members named are those that the app reads. */
export interface UserProfile {
  id?: number | string;
  email?: string;
  first_name?: string | null;
  last_name?: string | null;
  registration_date?: string;
  user_is_developer?: boolean;
  developer_account?: boolean;
  is_third_party?: boolean;
  /** Records of one member each. */
  account_settings?: Record<string, { value?: string | null }>[] | null;
  /** The first one is the current team. */
  organizations?: Organization[];
}

export interface Organization {
  id?: number | string;
  /** For those who join. */
  eid?: number | string;
  name?: string;
  users_count?: number;
  group_attributes?: OrganizationAttribute[];
  group_logos?: { default?: string };
  product_acctid?: string;
  external_account?: { is_external_account?: boolean };
  user_role?: UserRole;
}

export interface OrganizationAttribute {
  type: string;
  name: string;
  value: unknown;
}

/** What somebody may do in a team. */
export interface UserRole {
  role_id?: number | string;
  role_name?: `${OrganizationRole}`;
  role_display_name?: string;
  role_description?: string;
  permissions?: `${OrganizationPermission}`[] | null;
}

/** Whether an account exists for an address, and of what kind. */
export class ProfileCheck {
  readonly email: string;
  readonly credentials: unknown;
  readonly isUser: boolean;
  isThirdParty: boolean;
  readonly thirdPartyProvider: string;
  readonly isDeveloper: boolean;
  readonly isDeveloperActive: boolean;
  readonly isDeveloperVerified: boolean;
  readonly firstName: string;
  readonly lastName: string;
  readonly name: string;

  constructor(reply: Record<string, any>) {
    this.email = reply['user_email'];
    this.credentials = reply['credentials'];
    this.isUser = reply['is_user'];
    this.isThirdParty = reply['user_is_third_party'];
    this.thirdPartyProvider = reply['user_third_party_provider'];
    this.isDeveloper = reply['user_is_developer'];
    this.isDeveloperActive = reply['user_is_developer_active'];
    this.isDeveloperVerified = reply['user_is_developer_verified'];
    this.firstName = reply['user_first_name'];
    this.lastName = reply['user_last_name'];
    this.name = [this.firstName, this.lastName].join(' ');
  }
}

/** What the back end hands out for other services. */
export interface EnvironmentSettings {
  google: string;
}

export enum SignInPlatform {
  Zendesk = 'zendesk',
}

export enum UserMessageType {
  DomainAlert = 'join_group_through_domain_alert',
  WelcomeTour = 'welcome_tour_alert',
  CompleteProfileAlert = 'complete_profile_alert',
}
