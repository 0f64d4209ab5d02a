/*
 * Turns a user profile into the flat values of the contact form and writes such values as a URL
 * query. Account settings supply the personal answers, the first organization supplies the
 * company's. Settings and attributes that are missing become empty text, which stays in the query,
 * while null or undefined names and email drop out of it.
 */
import { AccountPurpose } from '../../account/organizations/organizations.model';
import { UserProfile } from '../../account/records/account-records';
import { mergeSettingsList } from '../../shell/analytics/merge-settings';

/** What the contact form is filled in with. */
export interface ContactProfileParams {
  first_name?: string | null;
  last_name?: string | null;
  email?: string;
  company: string;
  website: string;
  purpose: string;
  role: string;
  program_type: string;
  program_size: string;
  industry: string;
}

export function getContactProfileParams(profile: UserProfile): ContactProfileParams {
  const { first_name, last_name, email, organizations = [], account_settings } = profile;
  const settings = mergeSettingsList(account_settings, true);
  const readSetting = (name: string) => `${settings[name]?.value ?? ''}`;
  // Only the first organization counts; with an empty list `team` is undefined and its values
  // become ''.
  const [team] = organizations;
  const readAttribute = (name: string) => {
    // Type and name must both match, so an attribute of another type that has the same name is
    // passed over.
    const isWanted = (other: { type: string; name: string }) =>
      other.type === 'account_settings' && other.name === name;
    return `${team?.group_attributes?.find(isWanted)?.value ?? ''}`;
  };
  // The purpose also decides the industry: Education gives "Academia", anything else repeats the
  // account field.
  const purpose = readSetting('account_purpose');
  const field = readSetting('account_field');
  return {
    first_name,
    last_name,
    email,
    company: team?.name ?? '',
    website: readAttribute('account_company_website'),
    purpose,
    role: readSetting('account_role'),
    program_type: field,
    program_size: readAttribute('account_company_size'),
    industry: purpose === AccountPurpose.Education ? 'Academia' : field,
  };
}

/** Without what isn't known. */
export function serializeQueryParams(params: object): string {
  // Keys are written as they are, so they must already be fit for a URL.
  return Object.entries(params)
    .filter(([, value]) => value != null)
    .map(([key, value]) => {
      // Text goes in without quotes, other values as JSON: 7 becomes "7" and true becomes "true".
      const text = typeof value === 'string' ? value : JSON.stringify(value);
      return `${key}=${encodeURIComponent(text)}`;
    })
    .join('&');
}
