import { LiveAnnouncer } from '@angular/cdk/a11y';
import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
} from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngxs/store';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import { getLayerOrderMode, getShowTreeNodeIds } from '../../engine-bridge/edit/edit.selectors';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { getLabelEditNode, getViewGraph } from '../../engine-bridge/engine/engine.selectors';
import { GraphService } from '../../engine-bridge/graph/graph.service';
import { TreeGraph, TreeGraphNode } from '../../engine-bridge/graph/tree-graph';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { getInitialNodes, getNodes } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { isSelected } from '../../engine-bridge/nodes/is-selected';
import { FadeService } from '../../engine-bridge/paint/fade.service';
import { PaintService } from '../../engine-bridge/paint/paint.service';
import { Application } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';
import * as UndoActions from '../../shell/undo/undo.actions';
import { PatchGroup } from '../../shell/undo/undo.model';
import { StoryLanguageDirective } from '../../story/load/story-language.directive';
import { AutoFocusDirective } from '../../ui/kit/auto-focus.directive';
import { ButtonComponent, ButtonTheme } from '../../ui/kit/button.component';
import { EventFenceDirective } from '../../ui/kit/event-fence.directive';
import { IconComponent } from '../../ui/kit/icon.component';
import { NodeActionsComponent } from '../menu/node-actions.component';
import { SceneSteps } from '../undo/scene-steps.service';

/** Named here, it comes with this script. From a script of its own, the rows would lack it whenever the network does. */
const ROW_MENU = [NodeActionsComponent];

/** One structure by name, with what can be done to it. */
@Component({
  selector: 'app-tree-nested-node',
  imports: [
    AutoFocusDirective,
    ButtonComponent,
    EventFenceDirective,
    IconComponent,
    ROW_MENU,
    StoryLanguageDirective,
  ],
  templateUrl: './tree-nested-node.component.html',
  styleUrl: './tree-nested-node.component.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TreeNestedNodeComponent {
  protected readonly ButtonTheme = ButtonTheme;

  readonly graph = input.required<TreeGraph>();
  readonly node = input.required<TreeGraphNode>();
  /** Lies in a tree, not in a list. */
  readonly nested = input(true, { transform: booleanAttribute });
  readonly theme = input<`${ButtonTheme}`>(ButtonTheme.Dark);

  /** Whether Shift was held as the key went down: many let go of it first. */
  private isShiftPress = false;

  private readonly announcer = inject(LiveAnnouncer);
  private readonly cameraService = inject(CameraService);
  private readonly engineService = inject(EngineService);
  private readonly fadeService = inject(FadeService);
  private readonly graphService = inject(GraphService);
  private readonly paintService = inject(PaintService);
  private readonly sceneSteps = inject(SceneSteps);
  private readonly store = inject(Store);
  private readonly isEditMode = inject(Router).url.includes('/edit');

  private readonly nodeStates = this.store.selectSignal(getNodes);
  private readonly labelEditNode = this.store.selectSignal(getLabelEditNode);
  protected readonly showNodeIds = this.store.selectSignal(getShowTreeNodeIds);
  protected readonly layerOrderMode = this.store.selectSignal(getLayerOrderMode);

  protected readonly editLabelMode = computed(() => this.labelEditNode() === this.node());
  protected readonly checked = computed(() => isSelected(this.nodeStates(), this.node().id));
  protected readonly sanitizedID = computed(() => this.graphService.sanitizeNodeID(this.node().id));
  protected readonly shortId = computed(() => {
    const parts = this.node().id.split('-');
    return (parts.length === 2 ? parts[1] : parts[0]).replaceAll('_', ' ');
  });
  protected readonly hasChildren = computed(
    () => this.nested() && !!this.graph().successors[this.node().id]?.length,
  );
  /** The node is changed in place: a new graph around it, or the end of its editing, tells of that. */
  protected readonly state = computed(() => {
    this.graph();
    this.editLabelMode();
    const { label = '', boolState, numState } = this.node();
    return {
      label,
      expanded: !!boolState['expanded'],
      shown: !!boolState['shown'],
      pickable: !!boolState['pickable'],
      layer: numState['layer'] ?? 0,
    };
  });

  protected beginPress(event: KeyboardEvent): void {
    if (event.key === ' ') event.preventDefault();
    if (!event.repeat) this.isShiftPress = event.shiftKey;
  }

  /** With Shift, adds the structure to the selection or takes it out. */
  handleNodeClick(event: Event, node: TreeGraphNode): void {
    const { type, shiftKey } = event as MouseEvent | KeyboardEvent;
    if (shiftKey || (type === 'keyup' && this.isShiftPress)) this.checkNode(node);
    else {
      const step = this.isEditMode ? [] : this.bringBack(node);
      this.setCheckedNodes(node);
      if (this.isFlyToNodeEnabled(node)) {
        const view = this.cameraService.findView(node.id);
        if (step.length) step.push(this.sceneSteps.recordFlight(view));
        this.store.dispatch(new EngineActions.FlyToObject(node.id));
      }
      if (step.length) this.store.dispatch(new UndoActions.SavePatches(step));
      this.handleExpandClick(node, !!node.boolState['expanded']);
    }
    this.announceState(node);
  }
  private announceState({ id, label, boolState }: TreeGraphNode): void {
    const states = [this.isNodeChecked(id) ? 'selected' : 'not selected'];
    if (this.hasChildren()) states.push(boolState['expanded'] ? 'expanded' : 'collapsed');
    void this.announcer.announce(`${label} ${states.join(', ')}`);
  }
  handleExpandClick(node: TreeGraphNode, isExpanded: boolean): void {
    this.store.dispatch(
      isExpanded ? new EngineActions.CollapseNode(node) : new EngineActions.ExpandNode(node),
    );
  }

  checkNode({ id }: TreeGraphNode, checked = !this.isNodeChecked(id)): void {
    this.store.dispatch(new NodeActions.UpdateNodesChecked(checked, [id]));
  }
  /** Leaves no other structure selected. */
  setCheckedNodes({ id }: TreeGraphNode, checked = true): void {
    this.store.dispatch(new NodeActions.UpdateNodesChecked(checked, [id], null, true));
  }
  toggleVisible({ id }: TreeGraphNode, show = !this.isNodeShown(id)): void {
    this.store.dispatch(new NodeActions.UpdateNodesShown(show, [id]));
  }

  isNodeChecked(id: string): boolean {
    return isSelected(this.store.selectSnapshot(getNodes), id);
  }
  isNodeShown(id: string): boolean {
    return !!this.store.selectSnapshot(getNodes)[id]?.shown;
  }
  /**
   * Whoever chooses a structure wants to see it. Where most of a group has been hidden, as after isolating a part, or
   * faded away by an animation, all that the chapter shows of it returns. A few such parts stay away: people look at what
   * lies behind them.
   */
  private bringBack({ id }: TreeGraphNode): PatchGroup {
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
  /** Nobody knows where a structure lies that has never been loaded. */
  isFlyToNodeEnabled({ id, boolState }: TreeGraphNode): boolean {
    return !this.isEditMode && (boolState['shown'] || this.engineService.getObjectLoaded(id));
  }

  // Editing

  handleLayerOrder(text: string, node: TreeGraphNode): void {
    this.setLayerOrder(node, parseInt(text, 10));
  }
  setLayerOrder(node: TreeGraphNode, layer: number): void {
    this.store.dispatch(new EngineActions.SetLayerOrder([node], layer));
  }

  /** Enter keeps the new name, and so does leaving the field. Escape drops it. */
  handleObjectLabel(event: Event, text: string): void {
    const key = event instanceof KeyboardEvent ? event.key.toLowerCase() : null;
    const isOpen = this.store.selectSnapshot(getLabelEditNode) === this.node();
    if (!isOpen) return; // The field goes, and so loses the focus.
    if (event.type === 'blur' || key === 'enter') this.setLabel(text);
    if (event.type === 'blur' || key === 'enter' || key === 'escape') this.setEditLabelMode(false);
  }
  setLabel(text: string): void {
    this.node().label = text;
    this.store.dispatch(new EngineActions.SetDisplayName(this.node().id, text));
  }
  setEditLabelMode(isOn: boolean): void {
    if (environment.application !== Application.Mezzan || !this.isEditMode) return;
    this.store.dispatch(new EngineActions.SetLabelEditNode(isOn ? this.node() : null));
  }
}
