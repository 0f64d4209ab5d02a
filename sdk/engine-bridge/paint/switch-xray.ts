/*
 * Puts the new mode into the store before it fires the matching scene event, so that listeners to
 * the event can already read it there.
 */
import { Store } from '@ngxs/store';
import { EngineEvent } from '../engine-event';
import { EngineService } from '../engine.service';
import * as EngineActions from '../engine/engine.actions';

/** In x-ray mode all is faded but the selection. */
export function switchXray(store: Store, engineService: EngineService, isOn: boolean): true {
  store.dispatch(new EngineActions.SetXrayMode(isOn));
  engineService.fireEvent(isOn ? EngineEvent.SceneXrayEnabled : EngineEvent.SceneXrayDisabled);
  return true;
}
