export enum ImageType {
  JPEG = 'image/jpeg',
  PNG = 'image/png',
}

export interface PictureSize {
  width: number;
  height: number;
}

export const SnapshotSize = {
  small: { width: 256, height: 256 },
  medium: { width: 512, height: 512 },
  large: { width: 1024, height: 1024 },
} as const satisfies Record<string, PictureSize>;

/** How the scene is cut when the picture is not larger than the canvas. */
export type SnapshotCrop = 'original' | 'square';

export interface SnapshotOptions {
  imageType: ImageType;
  /** A share of 1. For JPEG only. */
  imageQuality: number;
  crop: SnapshotCrop;
  /** Draws the logo. */
  copyrightEnabled: boolean;
  copyrightImagePath: string;
  copyrightPosition: { x: 'left' | 'center' | 'right'; y: 'top' | 'center' | 'bottom' };
  /** From there, in pixels. */
  copyrightOffset: { x: number; y: number };
}

export const DefaultSnapshotOptions: SnapshotOptions = {
  imageType: ImageType.JPEG,
  imageQuality: 1,
  crop: 'original',
  copyrightEnabled: false,
  copyrightImagePath: 'assets/images/powered-by-quorvane-color.svg',
  copyrightPosition: { x: 'left', y: 'bottom' },
  copyrightOffset: { x: 12, y: -12 },
};
