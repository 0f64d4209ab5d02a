import type { Node } from '../../render/types';
import { reflections as library } from '../assets/reflections';
import { log } from '../core/log';
import { renderer } from './renderer';

/** Gives all cube maps of the scene's objects the picture of one. */
function createCubemapSwitch(tag: string) {
  return {
    setEnabled(entryId: string): void {
      const entry = library.reflections[entryId];
      if (!entry) return log.error(tag, `reflection not found: ${entryId}`);
      const scene = renderer.getScene();
      if (!scene) return;
      for (const node of findCubemaps(scene)) {
        if (node.getCoreId() !== entry.node.getCoreId()) replace(node, entry.node);
      }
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
  return [...own, ...node.nodes.flatMap(findCubemaps)];
}

function replace(node: Node, source: Node): void {
  const parent = node.getParent()!;
  const children = node.disconnectNodes();
  node.destroy();
  node.engine._doDestroyNodes();
  const added = parent.addNode({ type: 'cubemap', coreId: source.getCoreId() })!;
  for (const child of children) added.addNode(child);
}
