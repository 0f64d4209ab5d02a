/*
 * Replaces cube map nodes of the scene by new ones with the core id of a library entry, then
 * points the meshes to the new nodes. The search is finished before the first replacement, so the
 * tree may change meanwhile. The two exported switches differ in their log tag alone: each of them
 * works on reflections and light maps alike.
 */
import type { Node } from '../../render/types';
import { reflections as library } from '../assets/reflections';
import { log } from '../core/log';
import { scene } from '../scene/scene';
import { renderer } from './renderer';

/** Gives all cube maps of the scene's objects the picture of one. */
function createCubemapSwitch(tag: string) {
  return {
    setEnabled(entryId: string): void {
      const entry = library.reflections[entryId];
      if (!entry) return log.error(tag, `reflection not found: ${entryId}`);
      const graph = renderer.getScene();
      if (!graph) return;
      const others = findCubemaps(graph).filter(
        (node) => node.getCoreId() !== entry.node.getCoreId(),
      );
      tellMeshes(new Map(others.map((node) => [node, replace(node, entry.node)])));
    },

    clearEnabled(): void {},
  };
}

export const reflections = createCubemapSwitch('Orvex.renderer.reflections.setEnabled');
export const lightmaps = createCubemapSwitch('Orvex.renderer.lightmaps.setEnabled');

/** Those of the libraries stay what they are. */
function findCubemaps(node: Node): Node[] {
  if (node.type === 'library') return [];
  const own = node.type === 'cubemap' ? [node] : [];
  // A parent comes before what is nested in it. Once it is replaced, its children hang below the
  // new node, and `getParent` gives them that one when their turn comes.
  return [...own, ...node.nodes.flatMap(findCubemaps)];
}

function replace(node: Node, source: Node): Node {
  const parent = node.getParent()!;
  // Taken off first, so that they outlive the node and can move to the new one.
  const children = node.disconnectNodes();
  node.destroy();
  node.engine._doDestroyNodes();
  const added = parent.addNode({ type: 'cubemap', coreId: source.getCoreId() })!;
  for (const child of children) added.addNode(child);
  return added;
}

/** They take their cube maps away together with the material. */
function tellMeshes(replacements: Map<Node | null, Node>): void {
  const leaves = scene.rootObjects.flatMap((object) => object.getLeafObjects());
  for (const mesh of leaves.flatMap(({ renderables }) => renderables)) {
    // A node that wasn't replaced isn't in the map, so the mesh keeps it.
    mesh.reflectionNode = replacements.get(mesh.reflectionNode) ?? mesh.reflectionNode;
    mesh.lightMapNode = replacements.get(mesh.lightMapNode) ?? mesh.lightMapNode;
  }
}
