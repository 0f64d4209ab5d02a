import { StateToken } from '@ngxs/store';
import type { UIParamConfig } from '../../ui/config/ui-param-config';
import { WidgetUrlConfig } from '../url/widget-url-config';

/** The back end owns the shape of these records; named here is what the viewer reads. */
export interface ProductSetting {
  /** Where structure descriptions come from when the content has none. */
  anatomy_description_fallback?: string;
  [name: string]: unknown;
}

/** How this viewer was opened, and what its hosting page has set since. */
export interface WidgetStateModel {
  widgetUrlConfig: WidgetUrlConfig;
  /** The hosting page's own choice of UI elements. */
  widgetApiConfig: UIParamConfig | null;
  /** The address of the hosting page and its host part. */
  parentUrl: { full: string; domain: string };
  /** Whether the page runs inside a frame. */
  embedded: boolean;
  engineVersion: string;
  engineAPIVersion: string;
  inputEnabled: boolean;
  /** Absent until the product account's settings have arrived. */
  widgetSettings?: ProductSetting[];
}

export const WIDGET = new StateToken<WidgetStateModel>('widget');

export const widgetDefaults: WidgetStateModel = {
  widgetUrlConfig: { id: '', type: '' },
  widgetApiConfig: null,
  parentUrl: { full: '', domain: '' },
  embedded: false,
  engineVersion: '',
  engineAPIVersion: '',
  inputEnabled: true,
};
