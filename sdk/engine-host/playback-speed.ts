import { createListener } from '../shell/store/create-listener';
import * as EngineSelectors from '../engine-bridge/engine/engine.selectors';

export function initPlaybackSpeedListener(): void {
  createListener().select(
    EngineSelectors.getPlaybackSpeed,
    (speed) => (Orvex.timeline.scale = speed),
  );
}
