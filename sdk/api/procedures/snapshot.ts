import { Actions, ofActionSuccessful, Store } from '@ngxs/store';
import { catchError, defer, Observable, of, switchMap, take, tap } from 'rxjs';
import {
  getSelectedChapterBackground,
  getSelectedChapterId,
} from '../../story/chapters/story-chapters.selectors';
import { ImageUtils } from '../../story/pictures/image-utils';
import { ImageType } from '../../story/pictures/snapshot-options';
import { TakePicture, TakePictureSuccess } from '../../story/pictures/story-thumbnails.actions';

interface SnapshotOptions {
  width?: number;
  height?: number;
  openInTab?: boolean;
  fileType?: string;
  quality?: number;
}

/** The view as a picture in a data URL, or null where none can be had. */
export function takeSnapshot(
  store: Store,
  actions: Actions,
  options: SnapshotOptions,
): Observable<string | null> {
  const pictures = defer(() => {
    store.dispatch(createRequest(store, options));
    return actions.pipe(ofActionSuccessful(TakePictureSuccess), take(1));
  });
  return pictures.pipe(
    switchMap(({ blob }) => ImageUtils.blobToBase64(blob)),
    tap((url) => options.openInTab && showInTab(url)),
    catchError(() => of(null)),
  );
}

function createRequest(store: Store, options: SnapshotOptions): TakePicture {
  const { canvas } = Orvex.renderer;
  const { width = canvas.width, height = canvas.height } = options;
  const { fileType = 'jpeg', quality = 0.92 } = options;
  return new TakePicture(
    store.selectSnapshot(getSelectedChapterId) ?? '',
    store.selectSnapshot(getSelectedChapterBackground),
    fileType === 'jpeg' ? ImageType.JPEG : ImageType.PNG,
    quality,
    { width, height },
    'original',
    true,
    true,
  );
}

function showInTab(url: string): void {
  const page = window.open()?.document;
  if (!page) return;
  const image = page.createElement('img');
  image.src = url;
  page.body.append(image);
}
