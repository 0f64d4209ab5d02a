import { Application, Deploy, ExportType, Platform } from './enums';

/** What the build is given from outside: its kind, addresses, and keys of services that stay off without one. */
interface BuildSettings {
  application?: Application;
  platform?: Platform;
  offline?: boolean;
  root?: string;
  assetDomain?: string;
  supportEmail?: string;
  supportUrl?: string;
  supportDeskUrl?: string;
  partnerSupportUrl?: string;
  homeUrl?: string;
  testHomeUrl?: string;
  googleAuthKey?: string;
  googleAnalyticsId?: string;
  linkedinId?: string;
  linkedinSignInId?: string;
  linkedinSignUpId?: string;
  pendoId?: string;
  rollbarToken?: string;
  recaptchaKey?: string;
  recaptchaExemptDomains?: string[];
  productKey?: string;
}

declare const VIEWER_SETTINGS: BuildSettings;

const { offline = false } = VIEWER_SETTINGS;
const root = offline ? './' : (VIEWER_SETTINGS.root ?? '/');

/** How this build of the app behaves. Nothing changes it while the app runs. */
export const environment = {
  production: true,
  /** The folder, with its last "/", that the viewer and all that it asks for lie below. */
  root,
  /** The host of the asset server, and of nothing else. */
  assetDomain: VIEWER_SETTINGS.assetDomain ?? (offline ? '' : location.host + root.slice(0, -1)),
  supportEmail: VIEWER_SETTINGS.supportEmail ?? '',
  supportUrl: VIEWER_SETTINGS.supportUrl ?? '',
  /** The host of the help desk's account. */
  supportDeskUrl: VIEWER_SETTINGS.supportDeskUrl ?? '',
  /** Where the people of the partner institution find help. */
  partnerSupportUrl:
    VIEWER_SETTINGS.partnerSupportUrl ?? 'https://tools.pelmark.example/support/index_inner.html',
  /** The maker's own site. */
  homeUrl: VIEWER_SETTINGS.homeUrl ?? '/',
  /** What stands in for it while a deployment is tried out. */
  testHomeUrl: VIEWER_SETTINGS.testHomeUrl ?? '/',
  googleAuthKey: VIEWER_SETTINGS.googleAuthKey ?? '',
  googleAnalyticsId: VIEWER_SETTINGS.googleAnalyticsId ?? '',
  linkedinId: VIEWER_SETTINGS.linkedinId ?? '',
  /** The network's numbers for what it counts. */
  linkedinSignInId: VIEWER_SETTINGS.linkedinSignInId ?? '1000001',
  linkedinSignUpId: VIEWER_SETTINGS.linkedinSignUpId ?? '1000002',
  pendoId: VIEWER_SETTINGS.pendoId ?? '',
  rollbarToken: VIEWER_SETTINGS.rollbarToken ?? '',
  recaptchaKey: VIEWER_SETTINGS.recaptchaKey ?? '',
  /** People with addresses there sign in without a bot check. */
  recaptchaExemptDomains: VIEWER_SETTINGS.recaptchaExemptDomains ?? [
    'quorvane.example',
    'quorvane.test',
  ],
  productKey: VIEWER_SETTINGS.productKey,
  application: VIEWER_SETTINGS.application ?? Application.Viewer,
  deploy: Deploy.Production as Deploy,
  platform: VIEWER_SETTINGS.platform ?? Platform.SDK,
  exportType: ExportType.Bookmark as ExportType,
  /** The app and its content are local files. */
  offline,
  /** A mobile host holds the page, which the engine tells. Pages without an engine are never in one. */
  native: typeof Orvex !== 'undefined' && (Orvex.mobile.android || Orvex.mobile.iOS),
  minPasswordLength: 8,
};
