import { PaintRecipe } from '../paint/paint-recipe';

/** What a chapter does with one object of the scene. */
export interface NodeState {
  objectId: string;
  shown: boolean;
  /** The chapter's timeline decided `shown` last, not the user. */
  shownSetByTween: boolean;
  /** The layers slider has hidden it, and will show it again. */
  peeled: boolean;
  /** Somebody has chosen it after an animation had faded it away. */
  unfaded?: boolean;
  /** Part of the selection. */
  checked: boolean;
  /** In focus: one object of a chapter at most. */
  selected: boolean;
  pickable: boolean;
  paint: PaintRecipe;
}

/** By object id. */
export type NodeStates = Record<string, NodeState>;

/** By object id. */
export function mapNodes<T>(nodes: NodeStates, read: (node: NodeState) => T): Record<string, T> {
  return Object.fromEntries(Object.values(nodes).map((node) => [node.objectId, read(node)]));
}
