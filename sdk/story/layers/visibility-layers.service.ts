import { inject, Injectable, signal } from '@angular/core';
import { Store } from '@ngxs/store';
import { getXrayModeEnabled } from '../../engine-bridge/engine/engine.selectors';
import * as EngineNodesActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { ENGINE_NODES } from '../../engine-bridge/nodes/engine-nodes.model';
import { getAllNodeState, getPatches } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { NodeStates } from '../../engine-bridge/nodes/node-state';
import { NodesUpdate, produceNodesPeelUpdate } from '../../engine-bridge/nodes/node-updates';
import { FresnelList } from '../../engine-bridge/paint/fresnel-settings';
import { readWholePaint } from '../../engine-bridge/paint/node-paint';
import { PaintService } from '../../engine-bridge/paint/paint.service';
import { selectTogether } from '../../shell/store/select-together';
import { PatchGroup, StatePatch } from '../../shell/undo/undo.model';
import { VisibilityLayer } from '../chapters/story-chapter';
import { ApplyPatch, SetVisibilityLayersPosition } from '../chapters/story-chapters.actions';
import {
  getSelectedChapter,
  getSelectedChapterCurrentLayers,
  getSelectedChapterCurrentLayersIndex,
  getSelectedChapterCurrentLayersPosition,
  getSelectedChapterId,
} from '../chapters/story-chapters.selectors';

type Opacity = number | FresnelList<number>;

/**
 * Peels the layers of the selected chapter off, one after the other. The slider gives a fraction of the way, the chapter
 * keeps the layer and the position within it: 0 shows the layer, 1 has faded it out. The last layer stays, unless it is
 * the only one.
 */
@Injectable({ providedIn: 'root' })
export class VisibilityLayersService {
  private readonly paintService = inject(PaintService);
  private readonly store = inject(Store);

  currentLayers: readonly VisibilityLayer[] = [];
  /** The layer that the scene has come to. It runs ahead while the slider is dragged. */
  objectsLayerIndex = 0;
  selectedChapterId = '';
  /** How far the scene's layer has gone. */
  private layerPosition = 0;
  /** How much of the way has gone in the scene. */
  readonly sceneFraction = signal(0);

  initObservables(): void {
    selectTogether(this.store, getSelectedChapterId, getSelectedChapterCurrentLayers).subscribe(
      ([chapterId, layers]) => {
        if (!chapterId) return;
        this.selectedChapterId = chapterId;
        this.currentLayers = layers;
        this.comeTo(this.getRecorded());
      },
    );

    selectTogether(
      this.store,
      getSelectedChapterId,
      getSelectedChapterCurrentLayersIndex,
      getSelectedChapterCurrentLayersPosition,
    ).subscribe(([, index, position]) => {
      if (index != null && position != null) this.synchronizeScene(index, position, true);
    });

    this.store.select(getPatches).subscribe((patches) => this.followEdits(patches));
    // The end of the x-ray mode gives all objects their own paint back.
    this.store.select(getXrayModeEnabled).subscribe(() => this.fadeHalfGone());
  }

  /** One step to undo, with the objects that it hides or shows. None where only the scene had left its place. */
  recordLayerIndexPosition(index: number, position: number): void {
    if (!this.currentLayers.length) return;
    this.synchronizeScene(index, position, false);
    const step = this.peelTo(passFaded(index, position).index);
    this.store.dispatch(
      new SetVisibilityLayersPosition(this.selectedChapterId, index, position, true, step),
    );
  }

  /** As the chapter began. The scene may have been left running ahead of the records. */
  reset(): void {
    const chapter = this.store.selectSnapshot(getSelectedChapter);
    const start = chapter?.visibilityLayers.src.initIndex ?? 0;
    this.restoreFraction(this.indexPositionToFraction(start, 0));
    this.returnToRecorded();
  }
  returnToRecorded(): void {
    const { index, position } = this.getRecorded();
    this.synchronizeScene(index, position, true);
  }

  /** What one sees, also where the scene runs ahead: how much of the way has gone, and the objects that fit that. */
  capture(): { fraction: number; nodes: NodeStates } {
    return {
      fraction: this.sceneFraction(),
      nodes: this.foresee(this.objectsLayerIndex),
    };
  }

  /** Leaves the objects to whoever brings back the view, and nothing to undo. */
  restoreFraction(fraction: number): void {
    if (!this.currentLayers.length) return;
    const index = this.fractionToIndex(fraction);
    const place = { index, position: this.fractionToPosition(fraction, index) };
    const path = ['chapters', this.selectedChapterId, 'visibilityLayers', 'current'];
    const patches = Object.entries(place).map(([member, value]): StatePatch => ({
      op: 'replace',
      path: [...path, member],
      value,
    }));
    this.store.dispatch(new ApplyPatch(patches));
  }

  private producePeel(index: number): NodesUpdate | undefined {
    const { ids, shown } = this.getPassed(this.getRecorded().index, index);
    const state = this.store.selectSnapshot(ENGINE_NODES);
    return produceNodesPeelUpdate(state, { peel: !shown, objectIds: ids });
  }

  /** The records as they will be when the slider is let go of at this layer. */
  private foresee(index: number): NodeStates {
    return this.producePeel(index)?.finalState.nodeState?.[this.selectedChapterId] ?? {};
  }

  private peelTo(index: number): PatchGroup {
    const update = this.producePeel(index);
    if (!update?.patches.length) return [];
    const { patches: forward, inversePatches: inverse } = update;
    this.store.dispatch(new EngineNodesActions.ApplyPatch(forward));
    return [{ forward, inverse, patchAction: EngineNodesActions.ApplyPatch.type }];
  }

  /** `throughNodes` goes by the chapter's records. Without, the scene runs ahead of them. */
  synchronizeScene(layerIndex: number, layerPosition: number, throughNodes: boolean): void {
    if (!this.currentLayers[layerIndex] || !Number.isFinite(layerPosition)) return;
    const { index, position } = passFaded(layerIndex, layerPosition);
    if (index !== this.objectsLayerIndex) {
      const { ids, shown: isBack } = this.getPassed(this.objectsLayerIndex, index);
      const nodes = throughNodes ? this.getNodes() : this.foresee(index);
      const objects = Object.fromEntries(ids.map((id) => [id, nodes[id]?.shown ?? isBack]));
      const isGone = (id: string) => !isBack && !objects[id];
      this.fade(ids.filter(isGone), 0);
      this.fade(
        ids.filter((id) => !isGone(id)),
        1,
      );
      Orvex.scene.setEnabledObjects({ objects });
    }
    this.comeTo({ index, position });
    this.fadeHalfGone();
  }

  private comeTo({ index, position }: { index: number; position: number }): void {
    this.objectsLayerIndex = index;
    this.layerPosition = position;
    this.sceneFraction.set(this.indexPositionToFraction(index, position));
  }

  /** Where a layer begins, rounding must not give the one before. */
  fractionToIndex(fraction: number): number {
    const index = Math.floor(fraction * (this.currentLayers.length - 1) + 1e-9);
    return Math.max(Math.min(index, this.currentLayers.length - 2), 0);
  }

  fractionToPosition(fraction: number, index: number): number {
    const threshold = this.getThreshold();
    return Math.min(Math.max((fraction - threshold * index) / threshold, 0), 1);
  }

  /** At most 1, also where the last layer has gone. */
  indexPositionToFraction(index: number, position: number): number {
    return Math.min(this.getThreshold() * (index + position), 1);
  }

  /** The part of the way that takes one layer off. */
  getThreshold(): number {
    const { length } = this.currentLayers;
    return length > 1 ? 1 / (length - 1) : 1;
  }

  /**
   * Paint gives objects all of their opacity: those of the layer that is half gone lose their part again. Objects of the
   * layers before have none left, and get it back when the user shows them.
   */
  private followEdits(patches: StatePatch[]): void {
    const nodes = this.getNodes();
    const findEdited = (field: string) =>
      new Set(patches.filter(({ path }) => path.at(-1) === field).map(({ path }) => path[2]));
    const painted = findEdited('paint');
    const switched = findEdited('shown');
    const isBack = (id: string) => nodes[id]?.shown && !nodes[id].shownSetByTween;
    const gone = this.currentLayers.slice(0, this.objectsLayerIndex);
    if (switched.size) this.runAhead(switched);
    const returned = gone.flatMap((layer) => layer.objectIds).filter((id) => switched.has(id));
    this.fade(returned.filter(isBack), 1);
    this.fadeHalfGone((id) => painted.has(id));
  }

  /** The records have just shown and hidden all objects, also of the layers that only the scene has passed. */
  private runAhead(switched: Set<string | number>): void {
    const { ids } = this.getPassed(this.getRecorded().index, this.objectsLayerIndex);
    const nodes = this.foresee(this.objectsLayerIndex);
    const others = ids.filter((id) => !switched.has(id));
    const objects = Object.fromEntries(others.map((id) => [id, nodes[id]?.shown]));
    if (others.length) Orvex.scene.setEnabledObjects({ objects });
  }

  private fadeHalfGone(isMeant: (objectId: string) => boolean = () => true): void {
    const { objectIds = [] } = this.currentLayers[this.objectsLayerIndex] ?? {};
    this.fade(objectIds.filter(isMeant), 1 - this.layerPosition);
  }

  /** Forwards, layers go. On the way back they return, and so does the one where it ends. */
  private getPassed(from: number, to: number): { ids: string[]; shown: boolean } {
    const shown = to < from;
    const layers = shown
      ? this.currentLayers.slice(to, from + 1)
      : this.currentLayers.slice(from, to);
    return { ids: layers.flatMap(({ objectIds }) => objectIds), shown };
  }

  /** Goes by the opacity that the object's paint gives it now. In x-ray mode it wears none. */
  private fade(objectIds: string[], factor: number): void {
    if (this.store.selectSnapshot(getXrayModeEnabled)) return;
    const nodes = this.getNodes();
    for (const id of objectIds) {
      const { opacity = false } = nodes[id] ? readWholePaint(nodes[id]) : {};
      const whole = opacity === false ? 1 : opacity;
      this.paintService.colorObject(id, { opacity: multiply(whole, factor) });
    }
  }

  private getRecorded() {
    const index = this.store.selectSnapshot(getSelectedChapterCurrentLayersIndex) ?? 0;
    const position = this.store.selectSnapshot(getSelectedChapterCurrentLayersPosition) ?? 0;
    return passFaded(index, position);
  }

  private getNodes(): NodeStates {
    return this.store.selectSnapshot(getAllNodeState)?.[this.selectedChapterId] ?? {};
  }
}

/** A layer that has faded out is gone like those before it: the next one is whole. */
function passFaded(index: number, position: number) {
  return position < 1 ? { index, position } : { index: index + 1, position: 0 };
}

function multiply(opacity: Opacity, factor: number): Opacity {
  if (typeof opacity === 'number') return opacity * factor;
  const [center, edge, ...shape] = opacity;
  return [center * factor, edge * factor, ...shape];
}
