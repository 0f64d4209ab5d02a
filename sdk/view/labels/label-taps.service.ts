import { computed, effect, inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { take } from 'rxjs';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { PickResult } from '../../engine-bridge/engine-types';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { EngineTool } from '../../engine-bridge/engine/engine.model';
import { getActiveTool, getViewGraph } from '../../engine-bridge/engine/engine.selectors';
import { TreeGraphNode } from '../../engine-bridge/graph/tree-graph';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { getNodes, getSelectedNode } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { findTopmost } from '../../engine-bridge/nodes/find-topmost';
import { listMarkedBy } from '../../engine-bridge/nodes/node-updates';
import { makeId } from '../../shell/ids/make-id';
import { createListener } from '../../shell/store/create-listener';
import * as UndoActions from '../../shell/undo/undo.actions';
import { PatchGroup, StatePatch } from '../../shell/undo/undo.model';
import { getSelectedChapter } from '../../story/chapters/story-chapters.selectors';
import { LabelService } from '../../story/labels/label.service';
import * as LabelActions from '../../story/labels/labels.actions';
import {
  getChapterLabels,
  getContextLabel,
  getLabels,
  getSelectedLabel,
} from '../../story/labels/labels.selectors';
import { ErrandType, LabelTheme, StoryLabel } from '../../story/labels/story-label';
import { ViewService } from '../../ui/view-service/view.service';
import { anchorOnHit } from './label-anchor';
import { CONTEXT_OFFSET } from './label-geometry';

const TAG_OFFSET: [number, number] = [32, 0];
const TAG_OFFSET_WITHOUT_WIRE: [number, number] = [20, 0];

/** What a tap on the model means for labels: a new one with the label tool, and else the name of what was tapped. */
@Injectable()
export class LabelTapsService {
  private readonly cameraService = inject(CameraService);
  private readonly engineService = inject(EngineService);
  private readonly listener = createListener();
  private readonly labelsService = inject(LabelService);
  private readonly store = inject(Store);
  private readonly viewService = inject(ViewService);

  private readonly contextLabel = this.store.selectSignal(getContextLabel);
  /** By the patches that select again what had its name beside it. */
  private readonly namedIds = new WeakMap<StatePatch[], string>();
  /** What people have chosen last comes last. What lies in a group that was chosen later is no longer among them. */
  private chosenIds: string[] = [];
  private readonly nodes = this.store.selectSignal(getNodes);
  /** Whoever fades another structure keeps the name of the one that is still selected. */
  private readonly isNameLoose = computed(() => {
    const objectId = this.contextLabel()?.objectId;
    return !!objectId && !this.nodes()[objectId]?.checked;
  });

  constructor() {
    // The tree and embedding pages let go of structures too. After a tap on another one, its name takes the place.
    effect((onCleanup) => {
      if (!this.isNameLoose()) return;
      const timer = setTimeout(() => this.replaceLooseName());
      onCleanup(() => clearTimeout(timer));
    });
  }

  start(): void {
    this.listener.onDispatched(EngineActions.ClickNode, ({ node, hit }) =>
      this.handleClickNode(node, hit),
    );
    this.listener.onDispatched(EngineActions.FlyToObject, ({ objectId }) => {
      if (objectId) this.nameStructure(objectId);
    });
    this.listener.onDispatched(UndoActions.SavePatches, ({ patches }) => this.noteName(patches));
    this.listener.onHandled(NodeActions.ApplyPatch, ({ patches }) =>
      this.nameAgain(this.namedIds.get(patches) ?? listMarkedBy(patches, 'selected')[0]),
    );
    // The name went with the chapter, but the structure may have stayed selected there. The quiz lets go of it at once.
    this.listener.onHandled(NodeActions.SetActiveChapter, () =>
      queueMicrotask(() => this.nameAgain(this.store.selectSnapshot(getSelectedNode)?.objectId)),
    );
  }

  /** Of several that a step lets go of, the one in focus may be another: people have just taken that out. */
  private noteName(step: PatchGroup): void {
    const id = this.contextLabel()?.objectId;
    const release = step.find(({ inverse }) => listMarkedBy(inverse, 'checked').includes(id ?? ''));
    if (id && release) this.namedIds.set(release.inverse, id);
  }

  private nameAgain(objectId: string | undefined): void {
    if (!objectId) return;
    if (!Orvex.renderer.camera.lock) return this.nameStructure(objectId);
    // It stands beside what one sees once the flight back has ended.
    const hasRested = this.engineService.getEvent(EngineEvent.CameraRested);
    hasRested.pipe(take(1)).subscribe(() => this.nameStructure(objectId));
  }

  private handleClickNode(
    node: TreeGraphNode | null | undefined,
    hit: PickResult | null | undefined,
  ): void {
    if (!node || !hit) {
      this.store.dispatch([new LabelActions.SelectLabel(), new LabelActions.RemoveContextLabel()]);
    } else if (this.store.selectSnapshot(getActiveTool) === EngineTool.Label) {
      this.addLabel(hit, node);
    } else {
      // The same tap has yet to check the structure, or to let go of it. The page draws both at once.
      queueMicrotask(() => this.toggleContextLabel(hit, node));
    }
  }

  private addLabel(hit: PickResult, node: TreeGraphNode): void {
    const defaults = this.getLabelDefaults(hit.objectId!);
    const label: StoryLabel = {
      ...defaults,
      ...anchorOnHit(hit, this.cameraService.getDirection(hit)),
      id: makeId('label'),
      title: node.label ?? '',
      offset: defaults.hideWire ? TAG_OFFSET_WITHOUT_WIRE : TAG_OFFSET,
      chapterId: this.store.selectSnapshot(getSelectedChapter)!.id,
      occludable: true,
      shown: true,
    };
    this.store.dispatch([new LabelActions.AddLabel(label), new LabelActions.SelectLabel(label)]);
  }

  /** A new label looks like the selected one, or like the one placed last. */
  private getLabelDefaults(objectId: string): StoryLabel {
    const model =
      this.store.selectSnapshot(getSelectedLabel) ??
      this.store.selectSnapshot(getChapterLabels).at(-1) ??
      this.store.selectSnapshot(getLabels).at(-1);
    const label = this.labelsService.makeDefaultStudioLabel();
    label.states[0].errands = [{ type: ErrandType.flyToChapter, value: null }];
    const flight = model?.states?.[1]?.errands[0]?.type;
    const flies = flight === ErrandType.flyToObject || flight === ErrandType.flyToCamera;
    if (!model || flies) {
      label.states[1].errands = [{ type: ErrandType.flyToObject, value: objectId }];
    }
    if (!model) return label;
    const { hideWire, pinGlow, pinType, theme, sequentialType } = model;
    return Object.assign(label, { hideWire, pinGlow, pinType, theme, sequentialType });
  }

  private toggleContextLabel(hit: PickResult, node: TreeGraphNode): void {
    const isChecked = this.store.selectSnapshot(getNodes)[node.id]?.checked;
    if (isChecked) {
      this.setContextLabel(node, anchorOnHit(hit, this.cameraService.getDirection(hit)));
    } else {
      this.replaceLooseName();
    }
  }

  /** People may have taken one structure out of several. */
  private replaceLooseName(): void {
    if (!this.isNameLoose()) return;
    this.store.dispatch(new LabelActions.RemoveContextLabel());
    this.nameAgain(this.listChosen().at(-1));
  }
  private listChosen(): string[] {
    return this.chosenIds.filter((id) => this.nodes()[id]?.checked);
  }

  /** People fly to what they have chosen, or undo to see it again: its name says where it is, also under a cover. */
  private nameStructure(objectId: string): void {
    const node = this.store.selectSnapshot(getViewGraph).nodes[objectId];
    const isChecked = this.store.selectSnapshot(getNodes)[objectId]?.checked;
    const isNamed = [getContextLabel, getSelectedLabel].some(
      (getLabel) => this.store.selectSnapshot(getLabel)?.objectId === objectId,
    );
    if (!node || !isChecked || isNamed) return;
    this.setContextLabel(node, { objectId });
    this.store.dispatch(new NodeActions.UpdateNodeSelected(objectId));
    this.viewService.describeNode(node);
  }

  private setContextLabel(node: TreeGraphNode, anchor: Partial<StoryLabel>): void {
    this.chosenIds = findTopmost([...this.listChosen(), node.id]);
    const label: StoryLabel = {
      ...this.labelsService.makeDefaultStudioLabel(),
      ...anchor,
      theme: LabelTheme.Context,
      title: node.label ?? '',
      offset: [...CONTEXT_OFFSET],
      occludable: false,
    };
    this.store.dispatch(new LabelActions.SetContextLabel(label));
  }
}
