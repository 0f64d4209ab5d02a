import { vec3 } from 'gl-matrix';
import {
  Plexora_math_barycentricToCartesian,
  Plexora_math_cartesianToBarycentric,
  Plexora_math_decompressPosition,
  Plexora_math_decompressUV,
  Plexora_math_octDecodeVec2,
} from '../core/math';
import type { CubemapState } from '../nodes/cubemap';
import type { FresnelState } from '../nodes/fresnel';
import type { Plexora_GeometryCore } from '../nodes/geometry-core';
import type { TriangleKdNode } from '../nodes/kd-tree';
import type { MaterialCore } from '../nodes/material';
import type { MorphGeometryCore, MorphTarget } from '../nodes/morph-geometry';
import type { Plexora_PropertiesCore } from '../nodes/properties-core';
import type { RegionMapCore } from '../nodes/region-map';
import type { TextureState } from '../nodes/texture';
import type { XFormCore } from '../nodes/xform';
import type { Id, RenderMode } from '../types';
import type { Chunk, ProgramRecord } from './chunks/chunk';

type Numbers = ArrayLike<number>;
type Out = Float32Array;

const THIRDS = [1 / 3, 1 / 3, 1 / 3];

// Scratch
const vertices = new Uint32Array(3);
const corners = [new Float32Array(3), new Float32Array(3), new Float32Array(3)] as const;
const normals = [new Float32Array(3), new Float32Array(3), new Float32Array(3)] as const;
const endPoint = new Float32Array(3);
const center = new Float32Array(3);
const uv = new Float32Array(2);

/**
 * What is drawn for one geometry node, with the states that held when it was compiled. It also knows its surface as it
 * is drawn: morphed, and decoded where it is quantized. A triangle is named by the place of its first corner in the
 * list of indices, three times its number.
 */
export class Plexora_Object {
  // What every frame reads stands first, and so side by side in memory.
  properties!: Plexora_PropertiesCore;
  chunkSets: Partial<Record<RenderMode, (Chunk | null)[]>> = {};
  backfaces = true;
  addBlend = false;
  hash: string | null = null;
  sortKey = 0;
  sortTieBreaker = 0;
  program: ProgramRecord | null = null;
  /** Its programs leave the opaque fragments to one pass and the others to the next. */
  isSplit = false;
  layer = 0;
  modelTransform!: XFormCore;
  texture!: TextureState;
  cubemap!: CubemapState;
  geometry!: Plexora_GeometryCore;
  morphGeometry!: MorphGeometryCore;
  material!: MaterialCore;
  fresnel!: FresnelState;
  regionMap!: RegionMapCore;
  /** The display's own. */
  viewMatrix!: Float32Array;
  projectionMatrix!: Float32Array;
  /** As of the last frame. */
  wasGlassy = false;
  /** Told before the next frame when it has become glassy, or opaque again. */
  onTransparencyChange: (() => void) | null = null;
  centroid: Float32Array | null = null;

  constructor(readonly id: Id) {}

  /** How far before the eye the object's centre lies. Hot: called twice for each comparison of a depth sort. */
  getDepth(): number {
    this.centroid ??= this.findCentroid();
    vec3.transformMat4(center, this.centroid, this.modelTransform.matrix);
    const v = this.viewMatrix;
    return -(v[2] * center[0] + v[6] * center[1] + v[10] * center[2] + v[14]);
  }

  private findCentroid(): Float32Array {
    if (!this.geometry.arrays?.positions?.length) return new Float32Array(3);
    const { xmin, ymin, zmin, xmax, ymax, zmax } = this.geometry.getBoundary()!;
    return new Float32Array([(xmin + xmax) / 2, (ymin + ymax) / 2, (zmin + zmax) / 2]);
  }

  /** Also what can fade counts as transparent, whatever its opacity is now. */
  isTransparent(): boolean {
    const { stochasticAlpha, opacityModifiers } = this.properties;
    return this.isTranslucent() || (!stochasticAlpha && opacityModifiers.length > 0);
  }

  /** Whether anything shows through it now. */
  isTranslucent(): boolean {
    const { transparent, stochasticAlpha } = this.properties;
    return this.isGlassy() || (!stochasticAlpha && transparent);
  }

  /** Whether it is translucent itself, and not only where a cut fades. */
  isGlassy(): boolean {
    return this.properties.glassy || this.isOfGlass();
  }

  /** Whether one looks through it also where it hasn't been faded. */
  isOfGlass(): boolean {
    const { properties, texture, geometry, fresnel, material, regionMap } = this;
    if (this.addBlend) return true;
    if (properties.stochasticAlpha) return false;
    return (
      texture.transparent ||
      geometry.transparent ||
      fresnel.transparent ||
      material.transparent ||
      regionMap.transparent
    );
  }

  isPartiallyOpaque(): boolean {
    const { properties, texture, fresnel } = this;
    if (this.addBlend) return false;
    if (properties.partiallyOpaque) return true;
    return !properties.transparent && (fresnel.partiallyOpaque || texture.transparent);
  }

  getKdTree(): TriangleKdNode | null {
    // Targets may change the normals alone.
    if (!this.target1?.positions) return this.geometry.getKdTree();
    return this.geometry.getMorphed(this.morphGeometry).getKdTree();
  }

  /** The targets between which the object morphs. */
  private get target1(): MorphTarget | undefined {
    return this.morphGeometry.targets?.[this.morphGeometry.key1];
  }
  private get target2(): MorphTarget | undefined {
    return this.morphGeometry.targets?.[this.morphGeometry.key2];
  }

  getPositions() {
    return (this.target1 ?? this.geometry.arrays)?.positions ?? null;
  }
  getPositionDecodeMat(): Numbers | null {
    return (this.target1 ?? this.geometry).positionDecodeMat ?? null;
  }
  getFrameEndPositions() {
    return this.target2?.positions ?? null;
  }
  getFrameEndPositionDecodeMat(): Numbers | null {
    return this.target2?.positionDecodeMat ?? null;
  }
  getNormals() {
    return (this.target1 ?? this.geometry.arrays)?.normals ?? null;
  }
  getFrameEndNormals() {
    return this.target2?.normals ?? null;
  }
  getMorphFactor(): number | null {
    return this.morphGeometry.targets ? this.morphGeometry.factor : null;
  }
  getIndices() {
    return this.geometry.arrays?.indices ?? null;
  }

  getTriangleIndices(triangle: number, out: Uint32Array | number[]): void {
    const indices = this.geometry.arrays?.indices;
    for (let i = 0; i < 3; i++) out[i] = indices ? indices[triangle + i] : triangle + i;
  }

  /** Hot: called for every triangle that a ray may hit. */
  getTrianglePositionOnSurface(triangle: number, out0: Out, out1: Out, out2: Out): void {
    this.getTriangleIndices(triangle, vertices);
    const { target1, target2 } = this;
    this.readPosition(target1, target2, vertices[0], out0);
    this.readPosition(target1, target2, vertices[1], out1);
    this.readPosition(target1, target2, vertices[2], out2);
  }

  private readPosition(
    target1: MorphTarget | undefined,
    target2: MorphTarget | undefined,
    vertex: number,
    out: Out,
  ): void {
    if (!target1?.positions || !target2?.positions) {
      const { arrays, positionDecodeMat } = this.geometry;
      return readPoint(arrays!.positions!, positionDecodeMat, vertex, out);
    }
    readPoint(target1.positions, target1.positionDecodeMat, vertex, out);
    readPoint(target2.positions, target2.positionDecodeMat, vertex, endPoint);
    vec3.lerp(out as vec3, out as vec3, endPoint as vec3, this.morphGeometry.factor);
  }

  /** A triangle without area leaves `out` as it was. */
  cartesianToBarycentric(triangle: number, point: Numbers, out: Out): void {
    const [a, b, c] = corners;
    this.getTrianglePositionOnSurface(triangle, a, b, c);
    Plexora_math_cartesianToBarycentric(point, a, b, c, out);
  }

  barycentricToCartesian(triangle: number, weights: Numbers | null | undefined, out: Out): void {
    const [a, b, c] = corners;
    this.getTrianglePositionOnSurface(triangle, a, b, c);
    Plexora_math_barycentricToCartesian(weights ?? THIRDS, a, b, c, out);
  }

  /** The normals of the corners; false when there are none. */
  normalFromCartesian(triangle: number, out0: Out, out1: Out, out2: Out): boolean {
    this.getTriangleIndices(triangle, vertices);
    const { target1, target2 } = this;
    this.readNormal(target1, target2, vertices[0], out0);
    this.readNormal(target1, target2, vertices[1], out1);
    this.readNormal(target1, target2, vertices[2], out2);
    return !!(target1?.normals ?? this.geometry.arrays?.normals);
  }

  private readNormal(
    target1: MorphTarget | undefined,
    target2: MorphTarget | undefined,
    vertex: number,
    out: Out,
  ): void {
    if (!target1?.normals || !target2?.normals) {
      return readNormal(this.geometry.arrays?.normals, vertex, out);
    }
    readNormal(target1.normals, vertex, out);
    readNormal(target2.normals, vertex, endPoint);
    vec3.lerp(out as vec3, out as vec3, endPoint as vec3, this.morphGeometry.factor);
  }

  /** Not of unit length. */
  normalFromBarycentric(triangle: number, weights: Numbers | null | undefined, out: Out): boolean {
    const [a, b, c] = normals;
    if (!this.normalFromCartesian(triangle, a, b, c)) return false;
    Plexora_math_barycentricToCartesian(weights ?? THIRDS, a, b, c, out);
    return true;
  }

  /** Adds one pair to the list for each set of texture coordinates. */
  uvFromBarycentric(triangle: number, weights: Numbers, list: Float32Array[]): void {
    const { arrays, uvDecodeMats } = this.geometry;
    const numSets = arrays?.uvs?.length ?? 0;
    this.getTriangleIndices(triangle, vertices);
    for (let index = 0; index < numSets; index++) {
      const set = arrays!.uvs![index];
      if (!set.length) continue;
      const point = new Float32Array(2);
      for (let i = 0; i < 3; i++) {
        uv[0] = set[2 * vertices[i]];
        uv[1] = set[2 * vertices[i] + 1];
        if (uvDecodeMats) Plexora_math_decompressUV(uv, uv, uvDecodeMats[index]);
        point[0] += weights[i] * uv[0];
        point[1] += weights[i] * uv[1];
      }
      list.push(point);
    }
  }

  getPointInWorldSpace(point: Numbers, out: Out): void {
    const m = this.modelTransform.matrix;
    const x = point[0];
    const y = point[1];
    const z = point[2];
    out[0] = m[0] * x + m[4] * y + m[8] * z + m[12];
    out[1] = m[1] * x + m[5] * y + m[9] * z + m[13];
    out[2] = m[2] * x + m[6] * y + m[10] * z + m[14];
  }
}

function readPoint(
  positions: Numbers,
  decode: Numbers | null | undefined,
  vertex: number,
  out: Out,
) {
  out[0] = positions[3 * vertex];
  out[1] = positions[3 * vertex + 1];
  out[2] = positions[3 * vertex + 2];
  if (decode) Plexora_math_decompressPosition(out, out, decode);
}

function readNormal(from: Float32Array | Int8Array | undefined, vertex: number, out: Out): void {
  if (!from) {
    out.fill(0);
    return;
  }
  if (from instanceof Int8Array) {
    Plexora_math_octDecodeVec2(from[2 * vertex], from[2 * vertex + 1], out);
    return;
  }
  out[0] = from[3 * vertex];
  out[1] = from[3 * vertex + 1];
  out[2] = from[3 * vertex + 2];
}
