import { NodeState, NodeStates } from './node-state';
import { listMarkedIds, listNodeIds } from './node-table';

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
  /** What was written, by object, also where a field has got its old value back. */
  readonly changes = new Map<string, Partial<NodeState>>();

  constructor(private readonly nodes: NodeStates) {}

  getIds(): string[] {
    return listNodeIds(this.nodes);
  }

  /** Objects that came after the story was built have no record. */
  get<F extends Field>(objectId: string, field: F): NodeState[F] | undefined {
    return Object.hasOwn(this.nodes, objectId) ? this.read(objectId, field) : undefined;
  }

  set<F extends Field>(objectId: string, field: F, value: NodeState[F]): void {
    if (Object.hasOwn(this.nodes, objectId)) this.write(objectId, field, value);
  }

  /** Hot: of thousands of records, few differ. */
  setAll<F extends Field>(field: F, value: NodeState[F]): void {
    const { nodes, changes } = this;
    const isRelease = !value && (field === 'checked' || field === 'selected');
    const ids = isRelease ? listMarkedIds(nodes) : this.getIds();
    for (const id of ids) if (nodes[id][field] !== value) this.write(id, field, value);
    for (const id of changes.keys()) this.write(id, field, value);
  }

  private read<F extends Field>(objectId: string, field: F): NodeState[F] {
    const changes = this.changes.get(objectId);
    return (changes && field in changes ? changes : this.nodes[objectId])[field]!;
  }

  private write<F extends Field>(objectId: string, field: F, value: NodeState[F]): void {
    if (this.read(objectId, field) === value) return;
    const changes = this.changes.get(objectId) ?? {};
    changes[field] = value;
    this.changes.set(objectId, changes);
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
