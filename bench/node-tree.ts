import type { NodeRecord } from '../engine/scene/node-record';

/** How many children each object has, level by level: 3,000 structures in all. */
export const LEVELS = [5, 2, 2, 3, 5, 10];

/** Structures spread evenly over a block, in groups of groups. The leaves wear what is given. */
export function createNodes(
  [count, ...below]: number[],
  parentId: string,
  getAssets: (objectId: string) => Pick<NodeRecord, 'geometryId' | 'materialId'>,
): (NodeRecord & { objectId: string })[] {
  return Array.from({ length: count }, (_, index) => {
    const objectId = `${parentId}${index}`;
    const offset = (index - (count - 1) / 2) * (below.length + 1);
    const axis = 'xyz'[below.length % 3];
    const translate = { x: 0, y: 0, z: 0, [axis]: offset };
    if (!below.length) return { objectId, translate, ...getAssets(objectId) };
    return { objectId, translate, objects: createNodes(below, objectId, getAssets) };
  });
}
