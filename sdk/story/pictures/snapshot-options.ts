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

/** A logo is at least this share of the picture's width. */
export const LOGO_SHARE = 0.1;
/** Of the logo's file. */
const LOGO_WIDTH = 120; // px
const LOGO_HEIGHT = 32; // px
/** Between the logo and the edges. */
const LOGO_MARGIN = 12; // px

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
  copyrightOffset: { x: LOGO_MARGIN, y: -LOGO_MARGIN },
};

/** How much of the picture's lower edge the logo takes up, with as much room above it as below. */
export function getLogoRoom(pictureWidth: number): number {
  const scale = Math.max(1, (pictureWidth * LOGO_SHARE) / LOGO_WIDTH);
  return LOGO_HEIGHT * scale + 2 * LOGO_MARGIN;
}
