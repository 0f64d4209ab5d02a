/*
 * Runs one row of the tree: its label, selection, visibility, opening and the editing of its name
 * and layer. What the row displays is computed from its inputs and the store, while handlers read
 * snapshots, so that they act on the state of that moment. A click selects and opens or closes, a
 * click with Shift only changes the selection. In edit mode the selection goes straight to the
 * store, otherwise mostly through the structure guide. The node object is shared with the graph
 * and changed in place, so some computed values read extra signals to stay fresh.
 */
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
import { getLayerOrderMode, getShowTreeNodeIds } from '../../engine-bridge/edit/edit.selectors';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { getLabelEditNode } from '../../engine-bridge/engine/engine.selectors';
import { GraphService } from '../../engine-bridge/graph/graph.service';
import { TreeGraph, TreeGraphNode } from '../../engine-bridge/graph/tree-graph';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { getNodes } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { isSelected } from '../../engine-bridge/nodes/is-selected';
import { Application } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';
import { StoryLanguageDirective } from '../../story/load/story-language.directive';
import { AutoFocusDirective } from '../../ui/kit/auto-focus.directive';
import { ButtonComponent, ButtonTheme } from '../../ui/kit/button.component';
import { EventFenceDirective } from '../../ui/kit/event-fence.directive';
import { IconComponent } from '../../ui/kit/icon.component';
import { NodeActionsComponent } from '../menu/node-actions.component';
import { StructureGuide } from '../menu/structure-guide.service';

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

  /**
   * Tells screen readers what a click has done, since the change of the row alone may not be
   * spoken.
   */
  private readonly announcer = inject(LiveAnnouncer);
  private readonly graphService = inject(GraphService);
  private readonly guide = inject(StructureGuide);
  private readonly store = inject(Store);
  /**
   * Read once, when the row is made. A row that outlives a change of the address keeps its first
   * answer.
   */
  private readonly isEditMode = inject(Router).url.includes('/edit');

  private readonly nodeStates = this.store.selectSignal(getNodes);
  private readonly labelEditNode = this.store.selectSignal(getLabelEditNode);
  protected readonly showNodeIds = this.store.selectSignal(getShowTreeNodeIds);
  protected readonly layerOrderMode = this.store.selectSignal(getLayerOrderMode);

  /**
   * Compares the objects themselves, not their ids: an equal copy of the node would not count as
   * being edited.
   */
  protected readonly editLabelMode = computed(() => this.labelEditNode() === this.node());
  protected readonly checked = computed(() => isSelected(this.nodeStates(), this.node().id));
  protected readonly sanitizedID = computed(() => this.graphService.sanitizeNodeID(this.node().id));
  /**
   * Takes the second part only if there are exactly two: 'a-b_c' becomes 'b c', 'a_b' becomes 'a
   * b', and 'a-b-c', with three parts, becomes 'a'.
   */
  protected readonly shortId = computed(() => {
    const parts = this.node().id.split('-');
    return (parts.length === 2 ? parts[1] : parts[0]).replaceAll('_', ' ');
  });
  /**
   * In a flat list a structure counts as childless, whatever the graph says, so its row isn't
   * announced as expanded or collapsed either.
   */
  protected readonly hasChildren = computed(
    () => this.nested() && !!this.graph().successors[this.node().id]?.length,
  );
  /** The node is changed in place: a new graph around it, or the end of its editing, tells of that. */
  protected readonly state = computed(() => {
    // These two reads are there for their dependencies alone. Without them the computed value
    // would stay as it was, because the node keeps its identity when its label or flags change.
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
    // Keeps the space bar from scrolling the page.
    if (event.key === ' ') event.preventDefault();
    // A key held down sends keydown again and again. Only the first one counts, or letting go of
    // Shift while the key is still down would overwrite the answer.
    if (!event.repeat) this.isShiftPress = event.shiftKey;
  }

  /** With Shift, adds the structure to the selection or takes it out. */
  handleNodeClick(event: Event, node: TreeGraphNode): void {
    const { type, shiftKey } = event as MouseEvent | KeyboardEvent;
    // Shift and Enter go down, Shift comes up first, then Enter: the keyup has shiftKey false, but
    // the remembered press still makes it a Shift click. For mouse events the remembered value is
    // ignored, as it may be left from an earlier key.
    if (shiftKey || (type === 'keyup' && this.isShiftPress)) {
      // Outside edit mode the guide is used for adding only. Taking a selected structure out goes
      // through the store in both modes.
      if (this.isEditMode || this.isNodeChecked(node.id)) this.checkNode(node);
      else this.guide.add(node.id);
    } else {
      if (this.isEditMode) this.setCheckedNodes(node);
      else this.guide.choose(node.id, this.hasChildren());
      // The node's present state is passed, so an open row closes and a closed one opens.
      this.handleExpandClick(node, !!node.boolState['expanded']);
    }
    // Comes last, because the announcement reads the selection and the open state that the
    // dispatches above have changed.
    this.announceState(node);
  }
  private announceState({ id, label, boolState }: TreeGraphNode): void {
    const states = [this.isNodeChecked(id) ? 'selected' : 'not selected'];
    // A row without children says nothing about being open, so it gives for example 'Heart
    // selected', and one with children 'Heart selected, expanded'.
    if (this.hasChildren()) states.push(boolState['expanded'] ? 'expanded' : 'collapsed');
    void this.announcer.announce(`${label} ${states.join(', ')}`);
  }
  handleExpandClick(node: TreeGraphNode, isExpanded: boolean): void {
    this.store.dispatch(
      isExpanded ? new EngineActions.CollapseNode(node) : new EngineActions.ExpandNode(node),
    );
  }

  /**
   * The default is worked out at each call from the current selection, so leaving the second
   * argument out means toggling.
   */
  checkNode({ id }: TreeGraphNode, checked = !this.isNodeChecked(id)): void {
    this.store.dispatch(new NodeActions.UpdateNodesChecked(checked, [id]));
  }
  /** Leaves no other structure selected. */
  setCheckedNodes({ id }: TreeGraphNode, checked = true): void {
    this.store.dispatch(new NodeActions.UpdateNodesChecked(checked, [id], null, true));
  }
  /**
   * The guide only makes the action here, and this method dispatches it. Without the second
   * argument the structure's visibility is turned around.
   */
  toggleVisible({ id }: TreeGraphNode, show = !this.isNodeShown(id)): void {
    this.store.dispatch(this.guide.toggle(id, show));
  }

  /**
   * Asks the store directly, not the signal above, and works for any id, not just for this row's.
   */
  isNodeChecked(id: string): boolean {
    return isSelected(this.store.selectSnapshot(getNodes), id);
  }
  isNodeShown(id: string): boolean {
    // A structure the store has no record of counts as hidden, so toggling it asks to show it.
    return !!this.store.selectSnapshot(getNodes)[id]?.shown;
  }
  // Editing

  handleLayerOrder(text: string, node: TreeGraphNode): void {
    // Reads the leading whole number in base 10: '07' gives 7 and '3.9' gives 3.
    this.setLayerOrder(node, parseInt(text, 10));
  }
  setLayerOrder(node: TreeGraphNode, layer: number): void {
    this.store.dispatch(new EngineActions.SetLayerOrder([node], layer));
  }

  /** Enter keeps the new name, and so does leaving the field. Escape drops it. */
  handleObjectLabel(event: Event, text: string): void {
    const key = event instanceof KeyboardEvent ? event.key.toLowerCase() : null;
    // Closing the editor removes the field, which may then send a blur of its own. Without this
    // check, that blur would save the text Escape has just dropped, or save Enter's a second time.
    const isOpen = this.store.selectSnapshot(getLabelEditNode) === this.node();
    if (!isOpen) return; // The field goes, and so loses the focus.
    if (event.type === 'blur' || key === 'enter') this.setLabel(text);
    // Follows the saving, because the end of editing makes the displayed state read the label
    // again. The other way round, it could pick up the old name.
    if (event.type === 'blur' || key === 'enter' || key === 'escape') this.setEditLabelMode(false);
  }
  setLabel(text: string): void {
    // Writes to the node the graph holds, so the row has the new name without waiting for a new
    // graph. The action tells the store of it.
    this.node().label = text;
    this.store.dispatch(new EngineActions.SetDisplayName(this.node().id, text));
  }
  setEditLabelMode(isOn: boolean): void {
    // Guards closing as well as opening: in another application, or outside edit mode, nothing is
    // dispatched.
    if (environment.application !== Application.Mezzan || !this.isEditMode) return;
    this.store.dispatch(new EngineActions.SetLabelEditNode(isOn ? this.node() : null));
  }
}
