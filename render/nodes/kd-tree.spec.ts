/*
 * Checks the trees of kd-tree.ts through their public getters: that leaves cover the triangles
 * without loss or overlap, when a node refuses to divide, which side a triangle on the middle
 * falls to, and how quantized targets are decoded. The meshes are built so that the expected split
 * can be worked out by hand.
 */
import { buildGeometryTree, buildMorphTree, type TriangleKdNode } from './kd-tree';
import { decodeMatrix, triangleRow } from './test-meshes';

const row = (count: number, from: number, to: number) =>
  triangleRow(...Array.from({ length: count }, (): [number, number] => [from, to]));

/**
 * Reading triangles first is what makes a node divide; only then is it known whether it has
 * children.
 */
const getLeaves = (node: TriangleKdNode): TriangleKdNode[] =>
  node.triangles ? [node] : [...getLeaves(node.left!), ...getLeaves(node.right!)];

describe('triangle tree', () => {
  it('holds each triangle once, in a box of its own size', () => {
    // Scattered, so that no axis divides them evenly.
    const positions = Float32Array.from({ length: 9 * 500 }, (_, i) => {
      // The sine depends on triangle and axis only, so the corners of a triangle share it. The
      // cosine moves each corner by at most 1, which keeps triangles small against a spread of
      // about 20.
      return 10 * Math.sin(Math.floor(i / 9) * (1 + (i % 3))) + Math.cos(i);
    });
    const leaves = getLeaves(buildGeometryTree({ positions }, null));
    const listed = leaves.flatMap(({ triangles }) => triangles!);
    expect(leaves.length).toBeGreaterThan(8);
    expect(Math.min(...leaves.map(({ triangles }) => triangles!.length))).toBeGreaterThanOrEqual(
      20,
    );
    expect(listed.sort((a, b) => a - b)).toEqual(Array.from({ length: 500 }, (_, t) => t));
    for (const { bb, triangles } of leaves) {
      const corners = triangles!.flatMap((t) => [...positions.subarray(9 * t, 9 * t + 9)]);
      for (const axis of [0, 1, 2]) {
        const values = corners.filter((_, index) => index % 3 === axis);
        expect([bb.min[axis], bb.max[axis]]).toEqual([Math.min(...values), Math.max(...values)]);
      }
    }
  });

  it('divides only where both sides are worth it', () => {
    const divides = (left: number, right: number) => {
      const positions = [...row(left, -1, -0.5), ...row(right, 0.5, 1)];
      return !buildGeometryTree({ positions }, null).triangles;
    };
    // The first cut is at x = 0, between the two rows. A side of 19 is too small, however large
    // the other one is, and the node stays a leaf.
    expect([divides(20, 20), divides(19, 40), divides(60, 19)]).toEqual([true, false, false]);
    const { bb, triangles } = buildGeometryTree({ positions: [] }, []);
    expect([triangles, [...bb.min], [...bb.max]]).toEqual([
      [],
      [Infinity, Infinity, Infinity],
      [-Infinity, -Infinity, -Infinity],
    ]);
  });

  it('puts what touches the middle left in a mesh, and right in a morph', () => {
    // Triangle 40 is the last one and starts exactly at 0, the middle of a box from -1 to 1.
    const positions = [...row(20, -1, -0.5), ...row(20, 0.5, 1), ...row(1, 0, 0.5)];
    const sides = ({ left, right }: TriangleKdNode) =>
      [left, right].map((side) => side!.triangles!.includes(40));
    expect(sides(buildGeometryTree({ positions }, null))).toEqual([true, false]);
    expect(sides(buildMorphTree([{ positions }, { positions }], null))).toEqual([false, true]);
    // One target reaching down to -0.1 is enough to bring the triangle left.
    const moved = [...positions.slice(0, -9), ...row(1, -0.1, 0.5)];
    expect(sides(buildMorphTree([{ positions }, { positions: moved }], null))).toEqual([
      true,
      false,
    ]);
  });

  it('decodes each target and holds all of them', () => {
    const positions = new Uint16Array([500, 0, 0, 1000, 0, 0, 1000, 500, 250]);
    const near = { positions, positionDecodeMat: decodeMatrix(0.002, -10) };
    const far = { positions, positionDecodeMat: decodeMatrix(0.002, 90, 0, 5) };
    const { bb } = buildMorphTree([near, far], new Uint8Array([2, 1, 0]));
    // For x, 500 * 0.002 - 10 = -9 is the lowest of the near target, and 1000 * 0.002 + 90 = 92
    // the highest of the far one.
    expect([...bb.min].map(Math.fround)).toEqual([-9, 0, 0]);
    expect([...bb.max]).toEqual([92, 1, 5.5]);
  });
});
