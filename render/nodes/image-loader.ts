import { retryAfterBreak } from '../core/retry-after-break';

export type Picture = TexImageSource;

/** Loads a picture. One from elsewhere is asked for without credentials: the GPU takes no other. */
export function loadImage(src: string, onLoad: (image: HTMLImageElement) => void): void {
  const image = new Image();
  image.onload = () => onLoad(image);
  if (!src.startsWith('data')) image.crossOrigin = 'anonymous';
  requestImage(image, src);
}

/** A break of the connection only makes it later. */
export function requestImage(image: HTMLImageElement, src: string, onFailure = () => {}): void {
  const request = (onError: (failure: object) => void) => {
    image.onerror = () => onError({});
    image.src = src;
  };
  retryAfterBreak(src, request, onFailure);
}

/** A picture of one texel. The components go from 0 to 1. */
export function createTexel(...color: [r: number, g: number, b: number, a: number]): ImageData {
  const bytes = color.map((component) => Math.floor(255 * component));
  return new ImageData(new Uint8ClampedArray(bytes), 1, 1);
}

export function getImageSize(image: Picture): { width: number; height: number } {
  if (image instanceof HTMLImageElement) {
    return { width: image.naturalWidth, height: image.naturalHeight };
  }
  if (image instanceof HTMLVideoElement) {
    return { width: image.videoWidth, height: image.videoHeight };
  }
  const { width, height } = image as { width: number; height: number };
  return { width, height };
}
