import { NodeState, NodeStates } from './node-state';
import { listNodeIds } from './node-table';

type Field = keyof NodeState;

/** Whom an update changes: exactly whom the patch names, or the objects with all that lies below them, or everyone. */
export interface UpdateTargets<T> {
  objectIds?: string[] | null;
  patch?: Record<string, T> | null;
}

/**
 * A chapter's records while they are being updated. A click on one of thousands of structures unchecks all others, so
 * only records that come to differ are copied.
 */
export class UpdatedNodes {
  readonly changed = new Map<string, NodeState>();

  constructor(private readonly nodes: NodeStates) {}

  getIds(): string[] {
    return listNodeIds(this.nodes);
  }

  /** Objects that came after the story was built have no record. */
  get(objectId: string): NodeState | undefined {
    const node = Object.hasOwn(this.nodes, objectId) ? this.nodes[objectId] : undefined;
    return this.changed.get(objectId) ?? node;
  }

  set<F extends Field>(objectId: string, field: F, value: NodeState[F]): void {
    const node = this.get(objectId);
    if (node && node[field] !== value) this.changed.set(objectId, { ...node, [field]: value });
  }

  setAll<F extends Field>(field: F, value: NodeState[F]): void {
    for (const id of this.getIds()) {
      const node = this.changed.get(id) ?? this.nodes[id];
      if (node[field] !== value) this.changed.set(id, { ...node, [field]: value });
    }
  }
}

/** Sets the field of all that lies below the object in the scene. */
export function propagateToDescendants<F extends Field>(
  objectId: string,
  nodes: UpdatedNodes,
  field: F,
  value: NodeState[F],
): void {
  for (const { objectId: childId } of Orvex.scene.objects[objectId]?.objects ?? []) {
    nodes.set(childId, field, value);
    propagateToDescendants(childId, nodes, field, value);
  }
}

export function setFlag(
  nodes: UpdatedNodes,
  field: 'shown' | 'shownSetByTween' | 'peeled' | 'checked' | 'pickable',
  value: boolean,
  { objectIds, patch }: UpdateTargets<boolean>,
): void {
  if (patch) {
    for (const [id, own] of Object.entries(patch)) nodes.set(id, field, own);
    return;
  }
  if (!objectIds) return nodes.setAll(field, value);
  for (const id of objectIds) {
    nodes.set(id, field, value);
    propagateToDescendants(id, nodes, field, value);
  }
}
