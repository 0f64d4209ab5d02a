/*
 * Applies the address's background, camera and rotation to the scene, and keeps the page's own
 * background in step with the selected chapter. Background and camera wait for the first success
 * of a loading action and then dispatch to the store. The rotation bypasses the store and drives
 * the camera service frame by frame, until a control, another interaction or the end of the
 * component stops it.
 */
import { DestroyRef, inject } from '@angular/core';
import { Actions, ofActionSuccessful, Store } from '@ngxs/store';
import { Observable, share, take, takeUntil } from 'rxjs';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import * as CameraActions from '../../engine-bridge/camera/engine-camera.actions';
import { CameraRecord } from '../../engine-bridge/engine-types';
import { GradientBackground } from '../../shell/colors/gradient-background';
import { createListener } from '../../shell/store/create-listener';
import { WidgetUrlConfig } from '../../shell/url/widget-url-config';
import * as ChapterActions from '../../story/chapters/story-chapters.actions';
import { getSelectedChapter } from '../../story/chapters/story-chapters.selectors';
import * as StoryActions from '../../story/load/story.actions';
import { watchControls } from './first-interaction';

const RETURN_TIME = 2; // s

/** The address may name the background of all chapters. The page shines through where it is transparent. */
export function setUpBackground({ background }: WidgetUrlConfig): void {
  const store = inject(Store);
  const listener = createListener();
  if (background) {
    // Done at once, since the chapters that are to carry this background may not be set yet.
    showPageThrough(background);
    const chaptersSet = inject(Actions).pipe(
      ofActionSuccessful(ChapterActions.SetChapters),
      take(1),
    );
    listener.follow(chaptersSet, () =>
      store.dispatch(new ChapterActions.SetAllChaptersBackground(background)),
    );
  }
  listener.select(getSelectedChapter, (chapter) => {
    // With no chapter selected, the body keeps what it has, so the address's background is not
    // undone early.
    if (chapter) showPageThrough(chapter.background);
  });
}

/** The view that the address asks for, once there is something to see. */
export function setUpCamera({ camera }: WidgetUrlConfig): void {
  if (!camera) return;
  const store = inject(Store);
  const loaded = inject(Actions).pipe(
    ofActionSuccessful(StoryActions.LoadStoryChunkSuccess),
    take(1),
  );
  // Only the first chunk places the camera; later ones must not pull it away from where the user
  // has moved it. The false asks for no flight.
  createListener().follow(loaded, () =>
    store.dispatch(new CameraActions.SetCamera(camera as CameraRecord, false)),
  );
}

/** Turns the model, by degrees a second, until somebody touches it or uses a control. */
export function setUpRotation(speed: number, interactions: Observable<unknown>): void {
  // Stops for 0 and for NaN alike, before any frame is requested. A negative speed passes and
  // turns the other way.
  if (!speed) return;
  const store = inject(Store);
  const cameraService = inject(CameraService);
  let last = performance.now();
  let frame = requestAnimationFrame(function turn(now) {
    // Goes by elapsed time, so the pace does not depend on the display: at a speed of 20, a frame
    // of 16 ms turns 20 * 16 * 0.001 = 0.32 degrees, one of 32 ms 0.64.
    cameraService.rotateCameraStatic(0, speed * (now - last) * 0.001);
    last = now;
    // The newest id has to be kept, or stop would cancel a frame that has already run while the
    // loop went on.
    frame = requestAnimationFrame(turn);
  });
  const stop = () => cancelAnimationFrame(frame);
  inject(DestroyRef).onDestroy(stop);
  const { follow } = createListener();
  const controls = watchControls().pipe(take(1), share());
  // What a control does to the camera stays.
  follow(controls, stop);
  // Once a control has been used, a later touch must not fly the camera back, so the wait for
  // interactions ends with it.
  follow(interactions.pipe(take(1), takeUntil(controls)), () => {
    stop();
    // Read only now, so the flight leads to the chapter selected at this moment. Without a stored
    // location, the model stays as it was turned.
    const location = store.selectSnapshot(getSelectedChapter)?.camera?.location;
    if (location) store.dispatch(new CameraActions.SetCamera(location, true, RETURN_TIME));
  });
}

function showPageThrough(background: GradientBackground | null | undefined): void {
  const isTransparent = GradientBackground.isTransparent(background);
  document.body.style.background = isTransparent ? 'none transparent' : '';
}
