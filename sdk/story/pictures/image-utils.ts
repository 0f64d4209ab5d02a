import { defer, Observable, of, tap } from 'rxjs';
import { saveFile } from '../../shell/save-file';
import { elementToCanvas } from './element-to-canvas';
import { setResolution } from './set-resolution';
import { ImageType, PictureSize } from './snapshot-options';

/** What can be done with canvases and finished pictures. */
export const ImageUtils = {
  /** Hands the picture to the user as a file. `dpi` is how many of its pixels make an inch. */
  exportImage(
    source: Blob | string,
    type: string,
    fileName: string,
    dpi?: number,
  ): Observable<true> {
    const blob = typeof source === 'string' ? ImageUtils.base64ToBlob(source, type) : source;
    return of<true>(true).pipe(
      tap(() => {
        if (dpi) void setResolution(blob, dpi).then((picture) => saveFile(picture, fileName));
        else saveFile(blob, fileName);
      }),
    );
  },

  /** `quality` is a share of 1, and counts for JPEG only. */
  canvasToBlob(
    canvas: HTMLCanvasElement,
    type: string = ImageType.JPEG,
    quality = 1,
  ): Observable<Blob> {
    return new Observable((subscriber) => {
      const answer = (blob: Blob | null) => {
        if (!blob) return subscriber.error(new Error('The browser cannot encode the picture'));
        subscriber.next(blob);
        subscriber.complete();
      };
      canvas.toBlob(answer, type, quality);
    });
  },

  /**
   * The middle of the source, whose full height takes up this share of the new one. What is too small for the shape keeps
   * its place in the middle.
   */
  fitCanvas(
    source: HTMLCanvasElement,
    { width, height }: PictureSize,
    share = 1,
  ): Observable<HTMLCanvasElement> {
    return defer(() => {
      const canvas = createCanvas(width, height);
      if (source.width && source.height) {
        const cutHeight = source.height / share;
        const cutWidth = (width / height) * cutHeight;
        const [left, top] = [(source.width - cutWidth) / 2, (source.height - cutHeight) / 2];
        const context = canvas.getContext('2d')!;
        context.imageSmoothingQuality = 'high'; // small names stay readable
        context.drawImage(source, left, top, cutWidth, cutHeight, 0, 0, width, height);
      }
      return of(canvas);
    });
  },

  elementToCanvas,

  /** One upon the other. */
  combineCanvasElements(canvases: HTMLCanvasElement[]): HTMLCanvasElement {
    const sizeOf = (side: 'width' | 'height') =>
      Math.max(0, ...canvases.map((canvas) => canvas[side]));
    const combined = createCanvas(sizeOf('width'), sizeOf('height'));
    const context = combined.getContext('2d')!;
    for (const canvas of canvases) {
      if (canvas.width && canvas.height) context.drawImage(canvas, 0, 0);
    }
    return combined;
  },

  /** From a data URL. */
  base64ToBlob(dataUrl: string, type: string): Blob {
    const text = atob(dataUrl.slice(dataUrl.indexOf(',') + 1));
    return new Blob([Uint8Array.from(text, (letter) => letter.charCodeAt(0))], { type });
  },

  /** As a data URL. */
  blobToBase64(blob: Blob): Observable<string> {
    return new Observable((subscriber) => {
      const reader = new FileReader();
      reader.onload = () => {
        subscriber.next(reader.result as string);
        subscriber.complete();
      };
      reader.onerror = () => subscriber.error(reader.error);
      reader.readAsDataURL(blob);
    });
  },
};

export function createCanvas(width: number, height: number): HTMLCanvasElement {
  return Object.assign(document.createElement('canvas'), { width, height });
}

/** Fails when there is no picture at the address. */
export function loadImage(address: string): Observable<HTMLImageElement> {
  return defer(async () => {
    const image = new Image();
    image.crossOrigin = 'anonymous';
    image.src = address;
    await image.decode();
    return image;
  });
}
