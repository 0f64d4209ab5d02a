import { Application, Deploy, ExportType, Platform } from './enums';

/** What the build is given from outside: addresses, and keys of services that stay off without one. */
interface BuildSettings {
  assetDomain?: string;
  supportEmail?: string;
  supportUrl?: string;
  supportDeskUrl?: string;
  homeUrl?: string;
  testHomeUrl?: string;
  googleAuthKey?: string;
  googleAnalyticsId?: string;
  linkedinId?: string;
  pendoId?: string;
  rollbarToken?: string;
  recaptchaKey?: string;
  productKey?: string;
}

declare const VIEWER_SETTINGS: BuildSettings;

/** How this build of the app behaves. Nothing changes it while the app runs. */
export const environment = {
  production: true,
  assetDomain: VIEWER_SETTINGS.assetDomain ?? location.host,
  supportEmail: VIEWER_SETTINGS.supportEmail ?? '',
  supportUrl: VIEWER_SETTINGS.supportUrl ?? '',
  /** The host of the help desk's account. */
  supportDeskUrl: VIEWER_SETTINGS.supportDeskUrl ?? '',
  /** The maker's own site. */
  homeUrl: VIEWER_SETTINGS.homeUrl ?? '/',
  /** What stands in for it while a deployment is tried out. */
  testHomeUrl: VIEWER_SETTINGS.testHomeUrl ?? '/',
  googleAuthKey: VIEWER_SETTINGS.googleAuthKey ?? '',
  googleAnalyticsId: VIEWER_SETTINGS.googleAnalyticsId ?? '',
  linkedinId: VIEWER_SETTINGS.linkedinId ?? '',
  pendoId: VIEWER_SETTINGS.pendoId ?? '',
  rollbarToken: VIEWER_SETTINGS.rollbarToken ?? '',
  recaptchaKey: VIEWER_SETTINGS.recaptchaKey ?? '',
  productKey: VIEWER_SETTINGS.productKey,
  application: Application.Viewer as Application,
  deploy: Deploy.Production as Deploy,
  platform: Platform.SDK as Platform,
  exportType: ExportType.Bookmark as ExportType,
  /** The app and its content are local files. */
  offline: false as boolean,
  /** The app runs inside the mobile host. */
  native: true as boolean,
  minPasswordLength: 8,
};
