/*
 * Describes the publishing part of the NGXS store: its shape, its token and its default values.
 */
import { StateToken } from '@ngxs/store';

export interface Dimensions {
  width: number;
  height: number;
}

/**
 * The literal types that "as const" gives are read-only for the compiler. The defaults below share
 * this very dimensions object.
 */
export const EmbedPreset = {
  Desktop: {
    title: 'Desktop',
    type: 'desktop',
    dimensions: { width: 700, height: 550 },
    orientation: 'vertical',
  },
} as const;

export interface PublishStateModel {
  publishing: boolean;
  /** The path under which content is published. */
  widgetURL: string;
  dimensions: Dimensions;
  minDimensions: Dimensions;
}

/**
 * The name is the key of this part within the store.
 */
export const PUBLISH = new StateToken<PublishStateModel>('publish');

export const PublishStateDefaults: PublishStateModel = {
  publishing: false,
  widgetURL: '/viewer',
  dimensions: EmbedPreset.Desktop.dimensions,
  minDimensions: { width: 300, height: 400 },
};
