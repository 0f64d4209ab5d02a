import type { NodeRecord } from '../scene/node-record';
import type { SceneItem } from '../scene/placed-object';
import { scene } from '../scene/scene';

/** Stories of the same body share its objects. */
export function listObjectIds(nodes: NodeRecord[]): string[] {
  if (!Array.isArray(nodes)) return [];
  return nodes.flatMap((node) => [
    ...(node?.objectId ? [node.objectId] : []),
    ...listObjectIds(node?.objects ?? []),
  ]);
}

/** Whether one of the ids means the object. Parts without a name go with what they belong to. */
export function isNamed({ objectId, anonymous, parent }: SceneItem, ids: Set<string>): boolean {
  return ids.has(objectId) || (!!anonymous && !!parent && ids.has(parent.objectId));
}

/** Destroys what is at and below an object, but for what is in use, and then what stands empty above it. */
export function destroyUnused(object: SceneItem, usedIds: Set<string>): void {
  const { parent } = object;
  destroyBelow(object, usedIds);
  if (parent && !parent.objects.length && !isNamed(parent, usedIds)) destroyUnused(parent, usedIds);
}

function destroyBelow(object: SceneItem, usedIds: Set<string>): void {
  for (const child of [...object.objects]) destroyBelow(child, usedIds);
  if (!object.objects.length && !isNamed(object, usedIds)) scene.destroyObject(object.objectId);
}
