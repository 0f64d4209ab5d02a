/*
 * Turns a dispatched picture request into an observable that gives one blob or fails, by picking
 * the matching answer from the stream of actions.
 */
import { Actions, ofActionSuccessful, Store } from '@ngxs/store';
import { filter, Observable, take } from 'rxjs';
import { TakePicture, TakePictureFailure, TakePictureSuccess } from './story-thumbnails.actions';

/** Takes a picture, and answers with that one, whoever else takes some. Its `dimensions` tell them apart. */
export function requestPicture(
  store: Store,
  actions: Actions,
  request: TakePicture,
): Observable<Blob> {
  return new Observable((subscriber) => {
    // Compared by identity: requests under way together need size objects of their own, even for
    // equal numbers.
    const answers = actions.pipe(
      ofActionSuccessful(TakePictureSuccess, TakePictureFailure),
      filter(({ dimensions }) => dimensions === request.dimensions),
      take(1),
    );
    // Listens before the dispatch, as an answer given during it would otherwise be missed.
    const subscription = answers.subscribe((answer) => {
      if (answer instanceof TakePictureFailure) return subscriber.error(answer.error);
      subscriber.next(answer.blob);
      subscriber.complete();
    });
    store.dispatch(request);
    return subscription;
  });
}
