import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { EngineEvent } from '../engine-bridge/engine-event';
import { EngineService } from '../engine-bridge/engine.service';
import * as EngineActions from '../engine-bridge/engine/engine.actions';
import * as EngineSelectors from '../engine-bridge/engine/engine.selectors';
import * as EngineNodesSelectors from '../engine-bridge/nodes/engine-nodes.selectors';
import { isSelected } from '../engine-bridge/nodes/is-selected';
import { mapNodes, NodeState, NodeStates } from '../engine-bridge/nodes/node-state';
import { isFaded, readFadedPaint, readWholePaint } from '../engine-bridge/paint/node-paint';
import { OriginalRecipe } from '../engine-bridge/paint/paint-presets';
import { PaintRecipe } from '../engine-bridge/paint/paint-recipe';
import { PaintService } from '../engine-bridge/paint/paint.service';
import { createListener } from '../shell/store/create-listener';
import { StatePatch } from '../shell/undo/undo.model';

const UNPAINTED = PaintRecipe.toEngine(OriginalRecipe);

type Field = 'shown' | 'checked' | 'paint' | 'pickable' | 'unfaded';

/** Brings what has changed of the chapter's objects into the scene. */
export function initChangeListener(): void {
  const store = inject(Store);
  const engineService = inject(EngineService);
  const paintService = inject(PaintService);
  const isXray = () => store.selectSnapshot(EngineSelectors.getXrayModeEnabled);

  const showAndHide = (nodes: NodeStates) => {
    engineService.setNodesVisible(mapNodes(nodes, ({ shown }) => shown));
    const leaves = mapNodes(nodes, ({ shown }) => ({ shown }));
    store.dispatch(new EngineActions.SynchronizeVisibleNodes(leaves, nodes));
  };
  const check = (checked: Map<string, boolean>) => {
    const selectedObjectsUpdate = Object.fromEntries(checked);
    engineService.fireEvent(EngineEvent.SceneObjectsSelected, { selectedObjectsUpdate });
    // What is checked in a group stays selected without it, and with it, what isn't.
    const nodes = store.selectSnapshot(EngineNodesSelectors.getNodes);
    const leaves = new Set([...checked.keys()].flatMap((id) => engineService.getLeafObjects(id)));
    for (const objectId of leaves) {
      const isOn = isSelected(nodes, objectId);
      if (isXray() && isOn) paintService.paint(objectId, OriginalRecipe);
      else if (isXray()) paintService.fade(objectId);
      // What people have found is highlighted in x-ray mode, too.
      if (!isXray() || !isOn) paintService.highlight(objectId, isOn);
    }
  };
  /**
   * The records count, not the patches: those of a story that was loaded before may be among them. In x-ray mode all
   * stays faded but the selection, until people fade that too. Its end paints all.
   */
  const paint = (objectIds: string[], nodes: NodeStates) => {
    const isKept = ({ objectId, paint }: NodeState) =>
      isSelected(nodes, objectId) && !isFaded(paint);
    const readXray = (node: NodeState) => (isKept(node) ? UNPAINTED : readFadedPaint(node));
    const read = isXray() ? readXray : readWholePaint;
    for (const objectId of objectIds) {
      if (Object.hasOwn(nodes, objectId)) paintService.colorObject(objectId, read(nodes[objectId]));
    }
  };
  const setPickable = (nodes: NodeStates) => {
    engineService.setNodesPickable(mapNodes(nodes, ({ pickable }) => pickable));
    const leaves = mapNodes(nodes, ({ pickable }) => ({ pickable }));
    store.dispatch(new EngineActions.SynchronizePickableNodes(leaves, nodes));
  };

  // Both must stay streams of the store: when the chapter changes, they come after the engine has started the new one.
  const { select } = createListener();
  select(EngineNodesSelectors.getPatches, (patches) => {
    const nodes = store.selectSnapshot(EngineNodesSelectors.getNodes);
    const values = (field: Field) => readValues(patches, field);
    const checked = values('checked');
    if (values('shown').size) showAndHide(nodes);
    if (checked.size) check(checked);
    paint([...values('paint').keys()], nodes);
    for (const [objectId, isOn] of values('unfaded')) paintService.unfade(objectId, isOn);
    if (values('pickable').size) setPickable(nodes);
  });
  // It starts without marks, but something may have stayed selected since the chapter was left.
  select(EngineNodesSelectors.getActiveChapter, () =>
    paintService.highlightAll(store.selectSnapshot(EngineNodesSelectors.getCheckedNodeIds), true),
  );
}

/** By object id. The last patch of an object counts. */
function readValues(patches: StatePatch[], field: Field): Map<string, any> {
  const ofField = patches.filter(({ path }) => path.at(-1) === field);
  return new Map(ofField.map(({ path, value }) => [String(path[2]), value]));
}
