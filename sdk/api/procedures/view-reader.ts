import { inject } from '@angular/core';
import { Actions, createSelector, ofActionDispatched, Store } from '@ngxs/store';
import {
  catchError,
  defaultIfEmpty,
  filter,
  firstValueFrom,
  NEVER,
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
import { ErrorService } from '../../shell/errors/error.service';
import { finishMoves } from '../../shell/frames/finish-moves';
import { getSelectedChapterModelReady } from '../../story/chapters/story-chapters.selectors';
import { LoadFail } from '../../story/load/story.actions';
import { getIncomingStoryInfo } from '../../story/load/story.selectors';
import { ModelRoom } from '../../view/view-page/model-room';

/** A chapter may never come, and the page may want another story then. */
const LONGEST_HOLD = 60_000; // ms

/** Until another story is built, the chapters are those of the one before, which the engine may have dropped already. */
const getIsWhole = createSelector(
  [getSelectedChapterModelReady, getIncomingStoryInfo],
  (isReady, incoming) => isReady && !incoming.id,
);

/**
 * Reads something from the view as soon as the story that was asked for is there and the camera has arrived, or answers
 * with null where that can't be. What the page does next isn't to be seen in it.
 */
export function createViewReader() {
  const actions = inject(Actions);
  const engineService = inject(EngineService);
  const errorService = inject(ErrorService);
  const room = inject(ModelRoom);
  const store = inject(Store);

  return <T>(read: () => Observable<T>): Observable<T | null> => {
    if (errorService.isErrorShown()) return of(null);
    const answer = store.select(getIsWhole).pipe(
      switchMap((isWhole) => (isWhole ? awaitArrival(engineService, room) : NEVER)),
      take(1),
      switchMap(read),
      catchError(() => of(null)),
      takeUntil(actions.pipe(ofActionDispatched(LoadFail))),
      defaultIfEmpty(null),
      share(),
    );
    Orvex.rpc.holdCalls(firstValueFrom(answer.pipe(timeout(LONGEST_HOLD))));
    return answer;
  };
}

/** The labels are drawn before the model: during a flight they would miss it. A page that isn't seen has no frames. */
function awaitArrival(engineService: EngineService, room: ModelRoom): Observable<unknown> {
  const arrival = engineService.getEvent(EngineEvent.Tick).pipe(
    // A flight that was asked for just now begins with the next frame, or once its structure has its place there. Panels
    // take a little longer to set off.
    skip(4),
    filter(() => !Orvex.renderer.camera.lock && !arePanelsMoving() && room.isFilled()),
  );
  const lastMoment = timer(LONGEST_FLIGHT).pipe(
    tap(() => {
      finishMoves();
      if (room.box?.clientWidth) room.fill(); // The page may hide the whole viewer.
    }),
  );
  return race(arrival, lastMoment).pipe(take(1));
}

/** Until they rest, the model hasn't the room that it will have. */
function arePanelsMoving(): boolean {
  return document.getAnimations().some((move) => move instanceof CSSTransition);
}
