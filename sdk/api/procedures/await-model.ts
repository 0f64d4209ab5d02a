import { Store } from '@ngxs/store';
import { filter, Observable, of, switchMap, take } from 'rxjs';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import { getSelectedChapterModelReady } from '../../story/chapters/story-chapters.selectors';

/** Until one sees the whole chapter: whichever is selected by then. */
export function awaitModel(store: Store, engineService: EngineService): Observable<unknown> {
  if (store.selectSnapshot(getSelectedChapterModelReady)) return of(null);
  return store.select(getSelectedChapterModelReady).pipe(
    filter(Boolean),
    take(1),
    // A flight to a structure that was still loading begins with the next frame.
    switchMap(() => engineService.getEvent(EngineEvent.Tick).pipe(take(1))),
  );
}
