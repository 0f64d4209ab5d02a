import { Store } from '@ngxs/store';
import { filter, Observable, of, switchMap, take } from 'rxjs';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import { StoryChapter } from '../../story/chapters/story-chapter';
import { getSelectedChapter } from '../../story/chapters/story-chapters.selectors';

/** Until one sees the whole chapter: the named one, or whichever is selected by then. */
export function awaitModel(
  store: Store,
  engineService: EngineService,
  chapterId?: string,
): Observable<unknown> {
  const isSeen = (chapter: StoryChapter | null) =>
    !!chapter?.readyState.model && (!chapterId || chapter.id === chapterId);
  if (isSeen(store.selectSnapshot(getSelectedChapter))) return of(null);
  return store.select(getSelectedChapter).pipe(
    filter(isSeen),
    take(1),
    // A flight to a structure that was still loading begins with the next frame.
    switchMap(() => engineService.getEvent(EngineEvent.Tick).pipe(take(1))),
  );
}
