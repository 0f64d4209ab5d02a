import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import * as CameraActions from '../../engine-bridge/camera/engine-camera.actions';
import { CameraRecord } from '../../engine-bridge/engine-types';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { ENGINE_NODES } from '../../engine-bridge/nodes/engine-nodes.model';
import { NodeState } from '../../engine-bridge/nodes/node-state';
import {
  changesPaint,
  produceNodesPaintUpdate,
  produceNodesShownUpdate,
} from '../../engine-bridge/nodes/node-updates';
import { PaintRecipe } from '../../engine-bridge/paint/paint-recipe';
import { PatchEntry, PatchGroup, StatePatch } from '../../shell/undo/undo.model';

/** The parts of steps that change what shows and then fly there, so that one undo takes both back. */
@Injectable({ providedIn: 'root' })
export class SceneSteps {
  private readonly cameraService = inject(CameraService);
  private readonly store = inject(Store);

  /**
   * Shows, hides and paints exactly the structures that are named. Where an animation has faded away what `unfaded` names,
   * that can be seen until the animation goes on. Nothing comes of it without a chapter. Where all was so already, the step
   * is empty, and the history leaves it out with its flight.
   */
  show(
    patch: Record<string, boolean>,
    paints: Record<string, PaintRecipe> = {},
    unfaded: string[] = [],
  ): PatchGroup {
    const state = this.store.selectSnapshot(ENGINE_NODES);
    const shown = produceNodesShownUpdate(state, { show: true, patch });
    const painted =
      shown && produceNodesPaintUpdate(shown.finalState, { recipe: {}, patch: paints });
    if (!painted) return [];
    const chapterId = state.activeChapterId!;
    const mark = (id: string, field: keyof NodeState, value: boolean): StatePatch => {
      return { op: 'replace', path: ['nodeState', chapterId, id, field], value };
    };
    // What people show or hide is no longer the timeline's.
    const nodes = state.nodeState![chapterId];
    const ofTimeline = Object.keys(patch).filter((id) => nodes[id]?.shownSetByTween);
    const markAll = (isDone: boolean) => [
      ...unfaded.map((id) => mark(id, 'unfaded', isDone)),
      ...ofTimeline.map((id) => mark(id, 'shownSetByTween', !isDone)),
    ];
    const forward = [...shown.patches, ...painted.patches, ...markAll(true)];
    const inverse = [...shown.inversePatches, ...painted.inversePatches, ...markAll(false)];
    this.store.dispatch(new NodeActions.ApplyPatch(forward));
    const patchAction = NodeActions.ApplyPatch.type;
    const isSeen = shown.patches.length > 0 || unfaded.length > 0 || changesPaint(painted);
    return [isSeen ? { forward, inverse, patchAction } : { forward: [], inverse: [], patchAction }];
  }

  /**
   * Undoing the step flies back to here. Without a camera, as long as nobody knows where the flight will end, redoing it
   * flies nowhere.
   */
  recordFlight(camera?: CameraRecord | null): PatchEntry {
    const here = structuredClone(this.cameraService.getCamera());
    const flyTo = (value: CameraRecord): StatePatch[] => [
      { op: 'replace', path: ['cameraFlyTo'], value },
    ];
    const patchAction = CameraActions.PatchCameraState.type;
    return { forward: flyTo(camera ?? here), inverse: flyTo(here), patchAction };
  }
}
