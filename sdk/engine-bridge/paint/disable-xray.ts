/*
 * Switches x-ray mode off through the store first, then fires the matching event; the result is
 * true every time.
 */
import { Store } from '@ngxs/store';
import { EngineEvent } from '../engine-event';
import { EngineService } from '../engine.service';
import * as EngineActions from '../engine/engine.actions';

export function disableXray(store: Store, engineService: EngineService): true {
  store.dispatch(new EngineActions.SetXrayMode(false));
  engineService.fireEvent(EngineEvent.SceneXrayDisabled);
  return true;
}
