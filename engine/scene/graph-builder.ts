import { log } from '../core/log';
import type { NodeRecord, ObjectConfig, RenderableConfig } from './node-record';
import { scene } from './scene';
import type { SceneGroup } from './scene-group';

/** Gives ids to nodes that the content gave none. */
let anonymousCount = 0;
/** Those that the content gives itself. */
let givenIds = new Set<string>();

/** Creates the objects of a scene graph. The records are completed in place. */
export function buildGraph(nodes: NodeRecord[], parent?: SceneGroup): void {
  if (!parent) anonymousCount = 0;
  givenIds = new Set();
  collectIds(nodes);
  buildNodes(nodes, parent ?? null, null);
}

function collectIds(nodes: NodeRecord[]): void {
  for (const { objectId, objects } of nodes) {
    if (objectId) givenIds.add(objectId);
    collectIds(objects ?? []);
  }
}

function buildNodes(
  nodes: NodeRecord[],
  parent: SceneGroup | null,
  parentNode: NodeRecord | null,
): void {
  for (const node of nodes) {
    const layer = node.layer ?? parent?.layer ?? 0;
    if (node.objectId) {
      collapse(node, layer);
    } else if (parent) {
      node.objectId = findFreeId(`${parent.objectId}${anonymousCount++}`);
      (node as ObjectConfig).anonymous = true;
    } else {
      log.error('Orvex.scene.graph.buildGraph', 'Param expected: objectId');
      continue;
    }
    if (scene.objects[node.objectId]) continue;
    const config = complete(node as ObjectConfig, layer, parent, parentNode);
    const object = scene.createObject(config);
    if (object && !object.isLeaf()) buildNodes(node.objects!, object as SceneGroup, node);
  }
}

/** The number after one name can look like the end of another. */
function findFreeId(wanted: string): string {
  let id = wanted;
  while (givenIds.has(id) || scene.objects[id]) id += '_';
  return id;
}

function complete(
  node: ObjectConfig,
  layer: number,
  parent: SceneGroup | null,
  parentNode: NodeRecord | null,
): ObjectConfig {
  return Object.assign(node, {
    group: !!node.objects?.length,
    layer,
    tags: node.tags ?? [],
    capColor: node.capColor ?? parentNode?.capColor,
    parent,
    parentObjectId: parent?.objectId ?? null,
    modelId: node.objectId.split('-')[0],
    geometryId: node.geometryId ?? null,
    materialId: node.materialId ?? null,
    morphId: node.morphId ?? null,
    transformId: node.transformId ?? null,
  });
}

/** A node whose parts are nothing but meshes becomes one object with all of them. */
function collapse(node: NodeRecord, layer: number): void {
  if (!node.objects?.length || !node.objects.every(isMere)) return;
  const renderables: RenderableConfig[] = [];
  const indexById: Record<string, number> = {};
  const collect = (parts: NodeRecord[], inheritedLayer: number) => {
    for (const part of parts) {
      const { geometryId, materialId, morphId, layer: partLayer = inheritedLayer } = part;
      const anonymousId = `${node.objectId}${anonymousCount++}`;
      if (geometryId) {
        indexById[anonymousId] = renderables.length;
        renderables.push({ geometryId, materialId, morphId, layer: partLayer });
      } else {
        collect(part.objects ?? [], partLayer);
      }
    }
  };
  collect(node.objects, layer);
  node.renderables = renderables;
  node.objects = [];
  (node as ObjectConfig).anonymousIdToRenderableIndex = indexById;
}

/** Whether nothing at or below the node has a name or a place of its own. */
function isMere(node: NodeRecord): boolean {
  const { objectId, transformId, pivot, translate, scale, rotate, objects } = node;
  const isSpecial = objectId || transformId || pivot || translate || scale || rotate;
  return !isSpecial && (objects ?? []).every(isMere);
}
