import { Plexora } from '../../render/plexora';
import type { Node, NodeConfig, NodeOrConfig, Scene } from '../../render/types';
import { namespace } from '../core/namespace';
import { renderer } from './renderer';

/** The order of a chain of nodes, from the top. Other types count 0. */
const RANKS: Record<string, number> = {
  xform: 1,
  properties: 2,
  texture: 3,
  material: 3,
  cubemap: 3,
  fresnel: 3,
  billboard: 3,
  morphGeometry: 4,
  geometry: 5,
};

/** Creates the engine's scene and puts nodes in their places. */
export const graph = {
  /** The first child of the scene. The asset libraries hang beside it: see `renderer.getLibraryRoot`. */
  libraryRootNode: null as Node | null,

  /** Null where the page has no canvas or no WebGL. */
  init(): Scene | null {
    const scene = Plexora.createScene(
      {
        type: 'scene',
        canvasId: namespace.canvasId,
        transparent: true,
        contextAttr: { preserveDrawingBuffer: false, antialias: true },
      },
      { simulateWebGLContextLost: renderer.testContextLoss },
    );
    if (!scene) return null;
    graph.libraryRootNode = scene.addNode({ type: 'library' });
    scene.setCamera({ eye: [0, 0, 55], look: [0, 0, 0], up: [0, 1, 0] });
    scene.setProjection({
      type: 'perspective',
      fov: 60,
      near: 0.01,
      far: 400,
      pan: { x: 0, y: 0, z: 0 },
    });
    return scene;
  },

  createSubtree(config: NodeConfig): Node {
    return renderer.getScene().addNode(config)!;
  },

  /** Inserts into the chain that begins at `start`, above the first node of a higher rank. */
  insertNode(start: Node, item: NodeOrConfig): Node {
    const inserted = toInsertable(item);
    const rank = RANKS[inserted.type!] ?? Infinity;
    let node = start;
    for (;;) {
      if (rank < (RANKS[node.type] ?? 0) && node.parent) {
        const parent = node.parent;
        const index = parent.nodes.indexOf(node);
        node.disconnect();
        const added = parent.insertNode(inserted, index)!;
        added.addNode(node);
        return added;
      }
      if (!node.nodes.length) return node.addNode(inserted)!;
      node = node.nodes[0];
    }
  },

  /** Takes the node out of its chain. Its children take its place. */
  disconnectNode(node: Node): void {
    const { parent } = node;
    const children = node.disconnectNodes();
    node.disconnect();
    for (const child of children) parent?.addNode(child);
  },

  destroySubtree(node: Node): void {
    node.destroy();
  },
};

/** A node of a library moves; with any other, a new one shares the state. */
function toInsertable(item: NodeOrConfig): NodeOrConfig {
  if (item instanceof Plexora.Node) {
    if (item.parent?.type !== 'library') return { type: item.type, coreId: item.getCoreId() };
    item.disconnect();
    return item;
  }
  return item.type === 'reflect' ? { ...item, type: 'cubemap' } : item;
}
