/*
 * Unites two scene graphs and notes which objects came from one side, so that chapters of the
 * other side can hide them. Roots are matched by id; those that differ go through `mergeNodes`,
 * which walks both trees in step and writes to the shared `merged` record. The nodes passed in are
 * not changed.
 */
import { NodeRecord } from '../writer/scene-object-serializer';
import { isSameRecord } from './is-same-record';

/** The scene of both stories, and where their versions of it differ. */
export interface MergedGraph {
  sceneGraph: NodeRecord[];
  /** The ids of the roots that both have, each in another version. */
  graphsMerged: string[];
  /** The ids of what only one of the versions had, by root. */
  onlyInCurrent: Record<string, string[]>;
  onlyInImported: Record<string, string[]>;
}

/** Where both have an object, the current version stays. */
export function mergeSceneGraphs(
  current: readonly NodeRecord[],
  imported: readonly NodeRecord[],
): MergedGraph {
  const merged: MergedGraph = {
    sceneGraph: [],
    graphsMerged: [],
    onlyInCurrent: {},
    onlyInImported: {},
  };
  const roots = new Map<string, NodeRecord>();
  const nameless: NodeRecord[] = [];
  for (const root of current) {
    if (root.objectId) roots.set(root.objectId, root);
    else nameless.push(root);
  }
  for (const root of imported) {
    const { objectId } = root;
    if (!objectId) {
      if (!nameless.some((known) => isSameRecord(known, root))) nameless.push(root);
      continue;
    }
    const known = roots.get(objectId);
    if (known && isSameRecord(known, root)) continue;
    if (known) {
      // Both lists must exist before `mergeNodes` runs, as it pushes to them at each depth. Equal
      // roots don't get here, so nothing is hidden for them.
      merged.graphsMerged.push(objectId);
      merged.onlyInCurrent[objectId] = [];
      merged.onlyInImported[objectId] = [];
    }
    roots.set(objectId, known ? mergeNodes(known, root, objectId, merged) : root);
  }
  merged.sceneGraph = [...nameless, ...roots.values()];
  return merged;
}

function mergeNodes(
  current: NodeRecord,
  imported: NodeRecord,
  rootId: string,
  merged: MergedGraph,
): NodeRecord {
  const parts = current.objects ?? [];
  const importedParts = imported.objects ?? [];
  // A missing part is listed by its own id alone and not by those below it: it comes over as a
  // whole branch.
  const missing = importedParts.filter((part) => !find(parts, part));
  merged.onlyInImported[rootId].push(...readIds(missing));
  // An object without parts gives way to an imported one that has some, with all its other
  // properties too.
  if (!parts.length && importedParts.length) return { ...imported };

  const objects = parts.map((part) => {
    const counterpart = find(importedParts, part);
    if (counterpart) return mergeNodes(part, counterpart, rootId, merged);
    merged.onlyInCurrent[rootId].push(...readIds([part]));
    return part;
  });
  return { ...current, ...(objects.length && { objects: [...objects, ...missing] }) };
}

function find(nodes: readonly NodeRecord[], { objectId }: NodeRecord): NodeRecord | undefined {
  // Nodes without an id match nothing, so nameless imported parts are added, not compared.
  return nodes.find((node) => objectId && node.objectId === objectId);
}

function readIds(nodes: readonly NodeRecord[]): string[] {
  return nodes.flatMap(({ objectId }) => objectId ?? []);
}
