import { RecordedChange } from '../../shell/store/record-change';
import { PatchGroup, StatePatch } from '../../shell/undo/undo.model';
import { EngineRecipe } from '../paint/engine-recipe';
import { PaintRecipe } from '../paint/paint-recipe';
import { ApplyPatch } from './engine-nodes.actions';
import { EngineNodesStateModel } from './engine-nodes.model';
import { NodeState } from './node-state';
import { changeNodes, listNodeIds } from './node-table';
import { propagateToDescendants, setFlag, UpdatedNodes, UpdateTargets } from './updated-nodes';

/** When a chapter comes again, its animation begins anew, and its records say what is marked. */
const PASSING = new Set<string | number | undefined>(['checked', 'selected', 'unfaded']);
/** Where a viewer runs for days, hundreds of visitors change the same chapter. */
const MANY_PATCHES = 100_000;

/** What an update comes to. The final state holds the patches, as the latest and among those of the chapter. */
export interface NodesUpdate {
  finalState: EngineNodesStateModel;
  patches: StatePatch[];
  inversePatches: StatePatch[];
}

type PeelUpdate = { peel: boolean; objectIds: string[] };
type ShownUpdate = UpdateTargets<boolean> & { show: boolean; setByTween?: boolean };
type PickableUpdate = UpdateTargets<boolean> & { pickable: boolean };
type PaintUpdate = UpdateTargets<PaintRecipe> & { recipe: PaintRecipe };

export function produceNodesShownUpdate(
  state: EngineNodesStateModel,
  { show, setByTween = false, ...targets }: ShownUpdate,
): NodesUpdate | undefined {
  return produceUpdate(state, (nodes) => {
    setFlag(nodes, 'shown', show, targets);
    setFlag(nodes, 'peeled', false, { ...targets, patch: mapToFalse(targets.patch) });
    if (targets.patch) return;
    if (setByTween) return setFlag(nodes, 'shownSetByTween', true, targets);
    if (!targets.objectIds) return nodes.setAll('shownSetByTween', false);
    for (const id of targets.objectIds) nodes.set(id, 'shownSetByTween', false);
  });
}

/** The layers slider leaves alone what somebody else has hidden, and shows again only what it has hidden itself. */
export function produceNodesPeelUpdate(
  state: EngineNodesStateModel,
  { peel, objectIds }: PeelUpdate,
): NodesUpdate | undefined {
  return produceUpdate(state, (nodes) => {
    for (const id of objectIds) {
      if (!nodes.get(id, peel ? 'shown' : 'peeled')) continue;
      nodes.set(id, 'shown', !peel);
      nodes.set(id, 'peeled', peel);
    }
  });
}

/** As the chapter began, but for what its timeline has shown and hidden. */
export function produceNodesRestoration(state: EngineNodesStateModel): NodesUpdate | undefined {
  const start = state.initialNodeState?.[state.activeChapterId ?? ''] ?? {};
  return produceUpdate(state, (nodes) => {
    for (const id of listNodeIds(start)) {
      const { shown, peeled, pickable, paint } = start[id];
      nodes.set(id, 'pickable', pickable);
      nodes.set(id, 'paint', paint);
      if (nodes.get(id, 'shownSetByTween')) continue;
      nodes.set(id, 'shown', shown);
      nodes.set(id, 'peeled', peeled);
    }
  });
}

export function produceNodesPickableUpdate(
  state: EngineNodesStateModel,
  { pickable, ...targets }: PickableUpdate,
): NodesUpdate | undefined {
  return produceUpdate(state, (nodes) => setFlag(nodes, 'pickable', pickable, targets));
}

/** The recipe goes onto the paint of the targets. What lies below them takes over their paint as it is then. */
export function produceNodesPaintUpdate(
  state: EngineNodesStateModel,
  { recipe, objectIds, patch }: PaintUpdate,
): NodesUpdate | undefined {
  return produceUpdate(state, (nodes) => {
    for (const id of patch ? Object.keys(patch) : (objectIds ?? nodes.getIds())) {
      const paint = PaintRecipe.mergeRecipes(nodes.get(id, 'paint'), patch?.[id] ?? recipe);
      nodes.set(id, 'paint', paint);
      if (objectIds && !patch) propagateToDescendants(id, nodes, 'paint', paint);
    }
  });
}

/** The scene takes the same paint again, as it may have lost it. Nobody would see that undone. */
export function changesPaint({ patches, inversePatches }: NodesUpdate): boolean {
  const read = ({ value }: StatePatch) => PaintRecipe.toEngine(value);
  return patches.some(
    (patch, index) => !EngineRecipe.isEqual(read(patch), read(inversePatches[index])),
  );
}

export function isPassing({ path }: StatePatch): boolean {
  return PASSING.has(path.at(-1));
}

/** An undo may check objects again, and bring one back into focus. */
export function listMarkedBy(
  patches: StatePatch[],
  mark: 'checked' | 'selected' | 'shown',
): string[] {
  return patches
    .filter(({ path, value }) => path.at(-1) === mark && value)
    .map(({ path }) => String(path[2]));
}

/** Undoing the step selects again what is selected now. Whoever takes it lets go of that. */
export function recordRelease(state: EngineNodesStateModel): PatchGroup {
  return recordMarks(state, (nodes) => {
    nodes.setAll('checked', false);
    nodes.setAll('selected', false);
  });
}

/** The same for a step that selects this object, and keeps no more than those that are given with it. */
export function recordChoice(
  state: EngineNodesStateModel,
  objectId: string,
  keptIds: string[],
): PatchGroup {
  return recordMarks(state, (nodes) => {
    checkNodes(nodes, { checked: true, objectIds: [...keptIds, objectId], replace: true });
    nodes.setAll('selected', false);
    nodes.set(objectId, 'selected', true);
  });
}

function recordMarks(
  state: EngineNodesStateModel,
  update: (nodes: UpdatedNodes) => void,
): PatchGroup {
  const change = changeActiveNodes(state, update);
  if (!change?.forward.length) return [];
  const { forward, inverse } = change;
  return [{ forward, inverse, patchAction: ApplyPatch.type }];
}

/** With `replace`, no others stay checked. */
export function checkNodes(
  nodes: UpdatedNodes,
  { checked, replace, ...targets }: UpdateTargets<boolean> & { checked: boolean; replace: boolean },
): void {
  if (replace) nodes.setAll('checked', false);
  if (!checked && !targets.patch) targets.objectIds?.forEach((id) => takeOutOfGroups(id, nodes));
  setFlag(nodes, 'checked', checked, targets);
}

/**
 * A group from which something is taken out is no longer checked as a whole. What else is in it becomes so by itself.
 * Tells whether there was one.
 */
function takeOutOfGroups(objectId: string, nodes: UpdatedNodes): boolean {
  const group = Orvex.scene.objects[objectId]?.parent;
  if (!group) return false;
  const isChecked = takeOutOfGroups(group.objectId, nodes) || nodes.get(group.objectId, 'checked');
  if (!isChecked) return false;
  const others = group.objects.map((part) => part.objectId).filter((id) => id !== objectId);
  nodes.set(group.objectId, 'checked', false);
  setFlag(nodes, 'checked', true, { objectIds: others });
  return true;
}

const mapToFalse = (patch: object | null | undefined) =>
  patch && Object.fromEntries(Object.keys(patch).map((id) => [id, false]));

function produceUpdate(
  state: EngineNodesStateModel,
  update: (nodes: UpdatedNodes) => void,
): NodesUpdate | undefined {
  const change = changeActiveNodes(state, update);
  if (!change) return undefined;
  const { forward: patches, inverse: inversePatches } = change;
  return { finalState: addPatches(change.state, patches), patches, inversePatches };
}

/**
 * Nothing comes of it while no chapter is active. The patches come in the order of the update, groups before what lies
 * below them: in that order the scene can follow.
 */
export function changeActiveNodes(
  state: EngineNodesStateModel,
  update: (nodes: UpdatedNodes) => void,
): RecordedChange<EngineNodesStateModel> | undefined {
  const { activeChapterId, nodeState } = state;
  if (activeChapterId === undefined || !nodeState) return undefined;
  const before = nodeState[activeChapterId] ?? {};
  const nodes = new UpdatedNodes(before);
  update(nodes);
  if (!nodes.changes.size) return { state, forward: [], inverse: [] };

  const forward: StatePatch[] = [];
  const inverse: StatePatch[] = [];
  for (const [id, changes] of nodes.changes) {
    for (const field of Object.keys(changes) as (keyof NodeState)[]) {
      const path = ['nodeState', activeChapterId, id, field];
      forward.push({ op: 'replace', path, value: changes[field] });
      inverse.push({ op: 'replace', path, value: before[id][field] });
    }
  }
  const after = changeNodes(before, nodes.changes);
  const changedState = { ...state, nodeState: { ...nodeState, [activeChapterId]: after } };
  return { state: changedState, forward, inverse };
}

export function addPatches(
  state: EngineNodesStateModel,
  patches: StatePatch[],
): EngineNodesStateModel {
  const { activeChapterId, patchesForChapter } = state;
  if (activeChapterId === undefined) return { ...state, patches };
  const lasting = patches.filter((patch) => !isPassing(patch));
  const all = (patchesForChapter[activeChapterId] ?? []).concat(lasting);
  const kept = all.length > MANY_PATCHES ? keepLatest(all) : all;
  return {
    ...state,
    patches,
    patchesForChapter: { ...patchesForChapter, [activeChapterId]: kept },
  };
}

/** Of each field, in the order in which they were first changed. */
function keepLatest(patches: StatePatch[]): StatePatch[] {
  return [...new Map(patches.map((patch) => [patch.path.join('/'), patch])).values()];
}
