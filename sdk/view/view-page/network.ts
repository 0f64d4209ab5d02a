import { inject, Signal } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { Store } from '@ngxs/store';
import {
  auditTime,
  combineLatest,
  delay,
  distinctUntilChanged,
  exhaustMap,
  filter,
  map,
  merge,
  of,
  startWith,
  switchMap,
  take,
  timer,
} from 'rxjs';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import { MediaService } from '../../engine-bridge/media/media.service';
import { isServerReachable } from '../../shell/http/server-reach';
import { createListener } from '../../shell/store/create-listener';
import { getSelectedChapterModelReady } from '../../story/chapters/story-chapters.selectors';
import { getIncomingStoryInfo, getLoadChunksRemaining } from '../../story/load/story.selectors';
import { PartsService } from '../../ui/parts/parts.service';

/** Nothing has come for so long: is it the network? In ms. */
const LONGEST_SILENCE = 2000;
const CHECK_PERIOD = 1000; // ms
/** After so many checks it is, whatever the server answers: the line crawls, or lets the page through but no models. */
const MOST_CHECKS = 6;
/** From the first picture to the scripts of what isn't open yet, in ms. */
const QUIET_TIME = 2000;

/** False while the viewer waits for the network. Fetches what people may want before that breaks, too. */
export function watchNetwork(): Signal<boolean> {
  const store = inject(Store);
  const engineService = inject(EngineService);
  const partsService = inject(PartsService);
  const progress = engineService.getEvent(EngineEvent.AssetsLoadProgress);

  // People and pages also switch on what belongs to no chapter.
  const isModelAwaited = merge(
    engineService.getEvent(EngineEvent.SceneObjectsShown),
    progress,
    engineService.getEvent(EngineEvent.GraphAssetAttachFinish),
    engineService.getEvent(EngineEvent.AssetsTexturesFinish),
  ).pipe(
    auditTime(CHECK_PERIOD),
    map(() => engineService.isAwaitingAssets()),
    startWith(false),
  );
  // Whoever reads one chapter doesn't wait for the next.
  const isWaited = combineLatest([
    store.select(getIncomingStoryInfo),
    store.select(getLoadChunksRemaining),
    store.select(getSelectedChapterModelReady),
    isModelAwaited,
    toObservable(inject(MediaService).isAwaited),
  ]).pipe(
    map(
      ([incoming, chunks, isReady, ...areAwaited]) =>
        !!incoming.id || (chunks.length > 0 && !isReady) || areAwaited.includes(true),
    ),
    distinctUntilChanged(),
  );
  const checks = timer(LONGEST_SILENCE, CHECK_PERIOD).pipe(
    exhaustMap(async (count) => count < MOST_CHECKS && (await isServerReachable())),
  );
  const isReachable = isWaited.pipe(
    switchMap((isOn) =>
      isOn
        ? progress.pipe(
            startWith(null),
            switchMap(() => checks.pipe(startWith(true))),
          )
        : of(true),
    ),
    distinctUntilChanged(),
  );

  const firstPicture = store
    .select(getSelectedChapterModelReady)
    .pipe(filter(Boolean), take(1), delay(QUIET_TIME));
  createListener().follow(firstPicture, () => void partsService.fetchAll());
  return toSignal(isReachable, { initialValue: true });
}
