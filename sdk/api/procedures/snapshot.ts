import { Actions, Store } from '@ngxs/store';
import { Observable, switchMap, tap } from 'rxjs';
import { getSelectedChapterBackground } from '../../story/chapters/story-chapters.selectors';
import { ImageUtils } from '../../story/pictures/image-utils';
import { requestPicture } from '../../story/pictures/request-picture';
import { ImageType } from '../../story/pictures/snapshot-options';
import { TakePicture } from '../../story/pictures/story-thumbnails.actions';
import { readMembers, toFlag, toNumber, toText, wanting } from '../params';

export const SNAPSHOT = {
  ...{ width: toNumber, height: toNumber, openInTab: toFlag },
  ...{ fileType: wanting("'jpeg' | 'png'", toText), quality: toNumber },
};
type SnapshotOptions = ReturnType<typeof readMembers<typeof SNAPSHOT>>;

/** Beyond that, few graphics cards draw the whole view, and pages run out of memory. */
const LONGEST_SIDE = 8192; // px
const LARGEST_AREA = LONGEST_SIDE * 4096;

/** The whole view as a picture in a data URL. */
export function takeSnapshot(
  store: Store,
  actions: Actions,
  options: SnapshotOptions,
): Observable<string> {
  return requestPicture(store, actions, createRequest(store, options)).pipe(
    switchMap((picture) => ImageUtils.blobToBase64(picture)),
    tap((url) => options.openInTab && showInTab(url)),
  );
}

function createRequest(store: Store, options: SnapshotOptions): TakePicture {
  const { canvas } = Orvex.renderer;
  const { width = canvas.width, height = canvas.height } = options;
  const { fileType = 'jpeg', quality = 0.92 } = options;
  const area = Math.max(width * height, 1);
  const scale = Math.min(LONGEST_SIDE / Math.max(width, height), Math.sqrt(LARGEST_AREA / area), 1);
  return new TakePicture(
    '', // Pages may show in it what is no chapter's look.
    store.selectSnapshot(getSelectedChapterBackground),
    // Many write it as the browser does: image/jpeg.
    /jpe?g$/i.test(fileType) ? ImageType.JPEG : ImageType.PNG,
    quality,
    { width: Math.ceil(width * scale), height: Math.ceil(height * scale) },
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
