import { Store } from '@ngxs/store';
import { filter, Observable, skip, take, takeUntil } from 'rxjs';
import { getSelectedChapterId, getSelectedChapterModelReady } from './story-chapters.selectors';

/**
 * Answers once the selected chapter is there, unless another one takes its place. Whoever plays or holds its animation
 * waits for this: as soon as it has loaded, that begins by itself, or stands still.
 */
export function awaitChapter(store: Store): Observable<unknown> {
  const selected = store.select(getSelectedChapterId).pipe(filter(Boolean));
  return store
    .select(getSelectedChapterModelReady)
    .pipe(filter(Boolean), take(1), takeUntil(selected.pipe(skip(1))));
}
