/** What the back end knows of the people who use the viewer. The members named are those that the app reads. */
export interface UserProfile {
  id?: number | string;
  email?: string;
  first_name?: string;
  last_name?: string;
  registration_date?: string;
  user_is_developer?: boolean;
  is_third_party?: boolean;
  /** Records of one member each. */
  account_settings?: Record<string, { value?: string | null }>[] | null;
  /** The first one is the current team. */
  organizations?: Organization[];
}

export interface Organization {
  id?: number | string;
  name?: string;
  users_count?: number;
  group_attributes?: OrganizationAttribute[];
  user_role?: { role_display_name?: string };
}

export interface OrganizationAttribute {
  type: string;
  name: string;
  value: unknown;
}
