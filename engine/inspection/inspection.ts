import { mat4, vec3 } from 'gl-matrix';
import { math } from '../core/math';
import { renderer } from '../renderer/renderer';
import { scene } from '../scene/scene';
import type { Boundary } from '../types';
import { createAssetReport } from './asset-report';

interface Box {
  min: ArrayLike<number>;
  max: ArrayLike<number>;
}

interface KdNode {
  bb: Box;
  left?: KdNode | null;
  right?: KdNode | null;
  triangles?: unknown[] | null;
  objects?: unknown[] | null;
}

/** The corners of a box by their place in `AxisBox3`, as ends of its edges: near face, depth, far face. */
const BOX_EDGES = [3, 2, 2, 1, 1, 0, 0, 3, 3, 7, 2, 6, 0, 4, 1, 5, 7, 6, 6, 5, 5, 4, 4, 7];

/** Tools for developers, to be called by hand. */
export const inspection = {
  visibleAssetReport: createAssetReport,

  /** The part of the canvas that a box covers, in pixels. */
  boundaryToScreen({ xmin, ymin, zmin, xmax, ymax, zmax }: Boundary) {
    const { width, height } = renderer.getScene().getCanvas();
    const matrix = mat4.multiply(mat4.create(), renderer.getProjMat(), renderer.getViewMat());
    const corners = math.AxisBox3([xmin, ymin, zmin], [xmax, ymax, zmax]).verts;
    const projected = corners.map((corner) => vec3.transformMat4(vec3.create(), corner, matrix));
    const xs = projected.map(([x]) => (0.5 * x + 0.5) * width);
    const ys = projected.map(([, y]) => height - (0.5 * y + 0.5) * height);
    const min = [Math.min(...xs), Math.min(...ys)];
    const max = [Math.max(...xs), Math.max(...ys)];
    return { min, max, pixelCoverage: (max[0] - min[0]) * (max[1] - min[1]) };
  },

  /** Draws the boxes of a tree below a node. */
  drawKdTree(tree: KdNode, parentNode: any): void {
    const { verts } = math.AxisBox3(tree.bb.min, tree.bb.max);
    const positions = BOX_EDGES.flatMap((corner) => [...verts[corner]]);
    parentNode.addNode({ type: 'geometry', primitive: 'lines', positions });
    if (tree.left) inspection.drawKdTree(tree.left, parentNode);
    if (tree.right) inspection.drawKdTree(tree.right, parentNode);
  },

  kdTreeStats(tree: KdNode) {
    const stats = { numNodes: 0, numLeaves: 0, numObjects: 0, depthSum: 0 };
    const visit = (node: KdNode | null | undefined, depth: number) => {
      if (!node) return;
      stats.numNodes++;
      // Inner nodes may keep the list of all that is below them.
      if (node.left) {
        visit(node.left, depth + 1);
        visit(node.right, depth + 1);
      } else {
        stats.numLeaves++;
        stats.numObjects += (node.triangles ?? node.objects ?? []).length;
        stats.depthSum += depth;
      }
    };
    visit(tree, 1);
    return {
      ...stats,
      averageLeafObjects: stats.numObjects / stats.numLeaves,
      averageDepth: stats.depthSum / stats.numLeaves,
    };
  },

  benchmark(fn: () => void, count = 10_000_000): void {
    const start = performance.now();
    for (let i = 0; i < count; i++) fn();
    const time = performance.now() - start;
    console.log(`Total time: ${time.toFixed(3)}ms`);
    console.log(`Time / operation: ${(time / count).toExponential(3)}ms`);
  },

  /** Shows that many leaf objects, drawn by lot, and no others. */
  setRandomVisibleObjects(count: number): void {
    const ids = [...scene.getLeaves()];
    for (let i = 0; i < count; i++) {
      const chosen = i + Math.floor(Math.random() * (ids.length - i));
      [ids[i], ids[chosen]] = [ids[chosen], ids[i]];
    }
    const shown = Object.fromEntries(ids.slice(0, count).map((id) => [id, true]));
    scene.setEnabledObjects({ objects: shown, replace: true });
  },
};
