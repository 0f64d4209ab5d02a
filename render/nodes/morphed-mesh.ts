/*
 * Derives a triangle tree, pick positions and tangents for one mesh drawn under a morph, each
 * built when first asked for and kept until dropped. The getters read the morph's targets and the
 * geometry's drawn indices; pick positions and tangents are kept by target index. The constructor
 * registers the object with the morph, and `destroy` undoes that on both sides.
 */
import { Plexora_math_buildTangents, Plexora_math_getPickPositions } from '../core/math';
import type { ArrayBuffer } from '../gl/array-buffer';
import type { Plexora_GeometryCore } from './geometry-core';
import { buildMorphTree, type TriangleKdNode } from './kd-tree';
import type { MorphGeometryCore } from './morph-geometry';

/** What a morph derives from one mesh below it, on demand. It goes with whatever it was made from. */
export class MorphedMesh {
  private kdTree: TriangleKdNode | null = null;
  /** By target. */
  private pickPositions: ArrayBuffer[] = [];
  private tangents: ArrayBuffer[] = [];

  constructor(
    private readonly morph: MorphGeometryCore,
    private readonly geometry: Plexora_GeometryCore,
  ) {
    // The matching delete stands in `destroy`.
    morph.meshes.add(this);
  }

  getKdTree(): TriangleKdNode {
    this.kdTree ??= this.buildKdTree();
    return this.kdTree;
  }

  private buildKdTree(): TriangleKdNode {
    const indices = this.geometry.getDrawnIndices();
    // With indices, these choose the vertices, so each array is kept whole: `subarray` clamps
    // Infinity to its length. Without them the drawn count cuts it: 6 drawn vertices end at 18
    // numbers.
    const end = indices ? Infinity : 3 * this.geometry.drawnVertices;
    const targets = this.morph.targets!.map(({ positions, positionDecodeMat }) => ({
      positions: positions!.subarray(0, end),
      positionDecodeMat,
    }));
    return buildMorphTree(targets, indices);
  }

  /** The corners of all triangles, one after the other. */
  getPickPositions(index: number): ArrayBuffer | undefined {
    const target = this.morph.targets?.[index];
    const indices = this.geometry.getDrawnIndices();
    // Without indices the target's own buffer serves. It isn't stored here, so `destroy` leaves it
    // alone.
    if (!target?.positions || !indices) return target?.vertexBuf;
    this.pickPositions[index] ??= this.geometry.createBuffer!(
      Plexora_math_getPickPositions(target.positions, indices),
      3,
    );
    return this.pickPositions[index];
  }

  getTangents(index: number): ArrayBuffer | undefined {
    const { arrays, positionDecodeMat, uvSets, uvDecodeMats, createBuffer } = this.geometry;
    const target = this.morph.targets?.[index];
    // Targets may change the normals alone.
    const shape = target?.positions ? target : { positions: arrays?.positions, positionDecodeMat };
    const uv = target?.uv ?? arrays?.uvs?.[uvSets[0]];
    // Gives the cached buffer, or undefined when positions or UVs are missing.
    if (this.tangents[index] || !shape.positions || !uv) return this.tangents[index];
    const tangents = Plexora_math_buildTangents(
      shape.positions,
      this.geometry.getDrawnIndices(),
      uv,
      shape.positionDecodeMat,
      uvDecodeMats?.[uvSets[0]],
    );
    this.tangents[index] = createBuffer!(tangents, 3);
    return this.tangents[index];
  }

  dropTangents(): void {
    // Slots are filled by target index, so there may be holes: asking for target 2 first leaves 0
    // and 1 undefined.
    for (const buffer of this.tangents) buffer?.destroy();
    this.tangents = [];
  }

  /** Those of a lost context are gone: the new one knows nothing of them. */
  forgetBuffers(): void {
    // The tree stays, as it is made from arrays rather than buffers.
    this.tangents = [];
    this.pickPositions = [];
  }

  destroy(): void {
    this.dropTangents();
    for (const buffer of this.pickPositions) buffer?.destroy();
    this.forgetBuffers();
    this.geometry.morphed.delete(this.morph);
    this.morph.meshes.delete(this);
  }
}
