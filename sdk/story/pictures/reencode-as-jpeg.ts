import { catchError, map, Observable, of, switchMap } from 'rxjs';
import { createCanvas, ImageUtils, loadImage } from './image-utils';
import { ImageType } from './snapshot-options';

/** The picture at the address, or a blank one where there is none. */
export function reencodeAsJpeg(address: string): Observable<Blob> {
  return loadImage(address).pipe(
    map((image) => {
      const canvas = createCanvas(image.naturalWidth, image.naturalHeight);
      canvas.getContext('2d')!.drawImage(image, 0, 0);
      return canvas;
    }),
    catchError(() => of(document.createElement('canvas'))),
    switchMap((canvas) => ImageUtils.canvasToBlob(canvas, ImageType.JPEG, 1)),
  );
}
