import { StateToken } from '@ngxs/store';
import { Dimensions, EmbedPreset } from './publish.service';

export interface PublishStateModel {
  publishing: boolean;
  /** The path under which content is published. */
  widgetURL: string;
  dimensions: Dimensions;
  minDimensions: Dimensions;
}

export const PUBLISH = new StateToken<PublishStateModel>('publish');

export const PublishStateDefaults: PublishStateModel = {
  publishing: false,
  widgetURL: '/viewer',
  dimensions: EmbedPreset.Desktop.dimensions,
  minDimensions: { width: 300, height: 400 },
};
