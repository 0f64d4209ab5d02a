/*
 * Keeps the engine timeline's scale equal to the stored playback speed; call it in an injection
 * context, whose destruction ends it.
 */
import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Store } from '@ngxs/store';
import * as EngineSelectors from '../engine/engine.selectors';

export function initPlaybackSpeedListener(): void {
  inject(Store)
    .select(EngineSelectors.getPlaybackSpeed)
    .pipe(takeUntilDestroyed())
    .subscribe((speed) => (Orvex.timeline.scale = speed));
}
