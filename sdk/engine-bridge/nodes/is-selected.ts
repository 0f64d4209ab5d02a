import { NodeStates } from './node-state';

/** Whether the object, or a group around it, is checked. */
export function isSelected(nodes: NodeStates, objectId: string): boolean {
  for (
    let id: string | undefined = objectId;
    id !== undefined;
    id = Orvex.scene.objects[id]?.parent?.objectId
  ) {
    if (Object.hasOwn(nodes, id) && nodes[id].checked) return true;
  }
  return false;
}
