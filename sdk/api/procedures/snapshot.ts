import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import {
  catchError,
  defaultIfEmpty,
  filter,
  first,
  firstValueFrom,
  Observable,
  of,
  race,
  share,
  skip,
  switchMap,
  take,
  takeUntil,
  tap,
  timeout,
  timer,
} from 'rxjs';
import { LONGEST_FLIGHT } from '../../engine-bridge/camera/motion-constants';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import {
  getSelectedChapterBackground,
  getSelectedChapterModelReady,
} from '../../story/chapters/story-chapters.selectors';
import { LoadFail } from '../../story/load/story.actions';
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
/** A chapter may never come, and the page may want another story then. */
const LONGEST_HOLD = 60_000; // ms

/**
 * The whole view as a picture in a data URL, or null where none can be had. What the page does next isn't to be seen in
 * it.
 */
export function takeSnapshot(
  store: Store,
  actions: Actions,
  engineService: EngineService,
  options: SnapshotOptions,
): Observable<string | null> {
  const picture = store.select(getSelectedChapterModelReady).pipe(
    first(Boolean),
    switchMap(() => awaitArrival(engineService)),
    switchMap(() => requestPicture(store, actions, createRequest(store, options))),
    switchMap((blob) => ImageUtils.blobToBase64(blob)),
    tap((url) => options.openInTab && showInTab(url)),
    catchError(() => of(null)),
    takeUntil(actions.pipe(ofActionDispatched(LoadFail))),
    defaultIfEmpty(null),
    share(),
  );
  Orvex.rpc.holdCalls(firstValueFrom(picture.pipe(timeout(LONGEST_HOLD))));
  return picture;
}

/** The labels are drawn before the model: during a flight they would miss it. A page that isn't seen has no frames. */
function awaitArrival(engineService: EngineService): Observable<unknown> {
  const arrival = engineService.getEvent(EngineEvent.Tick).pipe(
    // A flight that was asked for just now begins with the next frame, or once its structure has its place there.
    skip(2),
    filter(() => !Orvex.renderer.camera.lock),
  );
  return race(arrival, timer(LONGEST_FLIGHT)).pipe(take(1));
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
