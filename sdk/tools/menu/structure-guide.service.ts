import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import { isCovered } from '../../engine-bridge/camera/surface-spot';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { getViewGraph } from '../../engine-bridge/engine/engine.selectors';
import { GraphService } from '../../engine-bridge/graph/graph.service';
import { getInitialNodes, getNodes } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { FadeService } from '../../engine-bridge/paint/fade.service';
import { PaintService } from '../../engine-bridge/paint/paint.service';
import * as UndoActions from '../../shell/undo/undo.actions';
import { PatchGroup } from '../../shell/undo/undo.model';
import { SceneSteps } from '../undo/scene-steps.service';

/** Leads people to the structure that they have chosen by its name: they want to see it, wherever it lies. */
@Injectable({ providedIn: 'root' })
export class StructureGuide {
  private readonly cameraService = inject(CameraService);
  private readonly engineService = inject(EngineService);
  private readonly fadeService = inject(FadeService);
  private readonly graphService = inject(GraphService);
  private readonly paintService = inject(PaintService);
  private readonly sceneSteps = inject(SceneSteps);
  private readonly store = inject(Store);

  /** What has to change for it is one step to undo, with the flight. */
  leadTo(id: string): void {
    const isPlaced = this.engineService.getObjectLoaded(id);
    const step = [...this.bringBack(id), ...this.uncover(id)];
    if (step.length) step.push(this.sceneSteps.recordFlight(this.cameraService.findView(id)));
    this.store.dispatch(new EngineActions.FlyToObject(id));
    this.save(step);
    if (!isPlaced) this.uncoverLater(id);
  }

  /** Only once it has loaded can one say what lies before it. By then, people may have chosen another one. */
  private uncoverLater(id: string): void {
    this.engineService.awaitPlace(id).subscribe(() => {
      if (this.store.selectSnapshot(getNodes)[id]?.checked) this.save(this.uncover(id));
    });
  }
  private save(step: PatchGroup): void {
    if (step.length) this.store.dispatch(new UndoActions.SavePatches(step));
  }

  /**
   * Where most of a group has been hidden, as after isolating a part, or faded away by an animation, all that the chapter
   * shows of it returns. A few such parts stay away: people look at what lies behind them.
   */
  private bringBack(id: string): PatchGroup {
    const viewGraph = this.store.selectSnapshot(getViewGraph);
    const nodes = this.store.selectSnapshot(getNodes);
    const start = this.store.selectSnapshot(getInitialNodes);
    const leaves = this.graphService.getAllLeafDescendants(viewGraph, [id]);
    const ofChapter = leaves.filter((leaf) => start[leaf]?.shown || start[leaf]?.peeled);
    const meant = ofChapter.length ? ofChapter : leaves;
    const hidden = meant.filter((leaf) => nodes[leaf]?.shown === false);
    const faded = meant.filter((leaf) => nodes[leaf] && this.paintService.isFadedAway(leaf));
    if (new Set([...hidden, ...faded]).size <= meant.length / 2) return [];
    const shown = Object.fromEntries(hidden.map((leaf) => [leaf, true]));
    return this.sceneSteps.show(shown, this.fadeService.letGo(), faded);
  }

  /** Where others lie before it, or it has faded for another one, it stands out, and all else fades. */
  private uncover(id: string): PatchGroup {
    const view = this.cameraService.findView(id);
    const isHidden = !!view && isCovered(id, view);
    if (!isHidden && !this.fadeService.isFadedForOthers(id)) return [];
    return this.sceneSteps.show({}, this.fadeService.fadeAround([id]));
  }
}
