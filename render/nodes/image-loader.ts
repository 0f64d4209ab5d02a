export type Picture = TexImageSource;

/** Loads a picture. One from elsewhere is asked for without credentials: the GPU takes no other. */
export function loadImage(
  src: string,
  onLoad: (image: HTMLImageElement) => void,
  onError?: () => void,
) {
  const image = new Image();
  image.onload = () => onLoad(image);
  if (onError) image.onerror = onError;
  if (!src.startsWith('data')) image.crossOrigin = 'anonymous';
  image.src = src;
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
