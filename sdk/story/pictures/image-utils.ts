import { Observable } from 'rxjs';

export const ImageUtils = {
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
