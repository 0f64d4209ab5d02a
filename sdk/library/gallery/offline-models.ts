import { OrvexWindowAPI } from '../../api/orvex-window-api';
import { environment } from '../../shell/environment/environment';

/** The ids of what the mobile host has downloaded. */
export function getOfflineModels(): string[] {
  return environment.native ? OrvexWindowAPI.getOfflineModelIDList() : [];
}
