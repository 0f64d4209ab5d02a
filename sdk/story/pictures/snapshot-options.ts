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
