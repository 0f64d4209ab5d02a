import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import * as CameraActions from '../../engine-bridge/camera/engine-camera.actions';
import { ENGINE_CAMERA } from '../../engine-bridge/camera/engine-camera.model';
import { CameraRecord } from '../../engine-bridge/engine-types';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { ENGINE_NODES } from '../../engine-bridge/nodes/engine-nodes.model';
import { produceNodesShownUpdate } from '../../engine-bridge/nodes/node-updates';
import { recordChange } from '../../shell/store/record-change';
import { PatchEntry, PatchGroup } from '../../shell/undo/undo.model';

/** The parts of steps that change what shows and then fly there, so that one undo takes both back. */
@Injectable({ providedIn: 'root' })
export class SceneSteps {
  private readonly cameraService = inject(CameraService);
  private readonly store = inject(Store);

  /** Shows and hides exactly the structures that are named. Nothing comes of it without a chapter. */
  show(patch: Record<string, boolean>): PatchGroup {
    const state = this.store.selectSnapshot(ENGINE_NODES);
    const update = produceNodesShownUpdate(state, { show: true, patch });
    if (!update) return [];
    const { patches: forward, inversePatches: inverse } = update;
    this.store.dispatch(new NodeActions.ApplyPatch(forward));
    return [{ forward, inverse, patchAction: NodeActions.ApplyPatch.type }];
  }

  /** Leaves it to others to fly there. Undoing the step flies back to here. */
  recordFlight(camera: CameraRecord): PatchEntry {
    const here = structuredClone(this.cameraService.getCamera());
    this.store.dispatch(new CameraActions.SetCameraFlyTo(here));
    const { forward, inverse } = recordChange(this.store.selectSnapshot(ENGINE_CAMERA), (draft) => {
      draft.cameraFlyTo = camera;
    });
    return { forward, inverse, patchAction: CameraActions.PatchCameraState.type };
  }
}
