/*
 * Sets the scale of the engine's timeline to the playback speed in the store.
 */
import * as EngineSelectors from '../engine-bridge/engine/engine.selectors';
import { createListener } from '../shell/store/create-listener';

export function initPlaybackSpeedListener(): void {
  createListener().select(
    EngineSelectors.getPlaybackSpeed,
    (speed) => (Orvex.timeline.scale = speed),
  );
}
