import { StateToken } from '@ngxs/store';
import { StatePatch } from '../../shell/undo/undo.model';
import { NodeStates } from './node-state';

/** The objects of the scene, as each chapter shows them. */
export interface EngineNodesStateModel {
  activeChapterId?: string;
  /** By chapter id. */
  nodeState?: Record<string, NodeStates>;
  /** The same as the story began. */
  initialNodeState?: Record<string, NodeStates>;
  /** The latest change. */
  patches: StatePatch[];
  /** What has been done to each chapter since it was first active, and comes back with it. */
  patchesForChapter: Record<string, StatePatch[]>;
}

export const ENGINE_NODES = new StateToken<EngineNodesStateModel>('engineNodes');

export const EngineNodesDefaults: EngineNodesStateModel = { patches: [], patchesForChapter: {} };
