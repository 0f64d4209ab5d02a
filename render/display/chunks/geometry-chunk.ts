/*
 * Connects vertex buffers to the attributes of an object's program and sends the uniforms that
 * decode and morph them. Uniforms go out first, because they belong to the program; the bindings
 * are then taken from a vertex array object if it is still current, or made anew. Objects with the
 * same plain geometry and program share one such record, while morphs and region maps need their
 * own. The frame context remembers what is bound, so that repeats can be skipped, and the material
 * chunk must have run before, since it sets hasNormalMap there.
 */
import { mat4 } from 'gl-matrix';
import type { ArrayBuffer } from '../../gl/array-buffer';
import type { Attribute } from '../../gl/attribute';
import type { Program } from '../../gl/program';
import type { Uniform } from '../../gl/uniform';
import type { Plexora_GeometryCore } from '../../nodes/geometry-core';
import type { MorphGeometryCore } from '../../nodes/morph-geometry';
import { ATTRIBUTES, UNIFORMS } from '../../shaders/names';
import type { RenderMode } from '../../types';
import type { FrameContext } from '../frame-context';
import { Chunk, RENDER_MODES } from './chunk';

/**
 * An attribute or uniform that the program doesn't use is undefined, and the code below passes
 * over it.
 */
interface GeometryHandles {
  vertex?: Attribute;
  morphVertex?: Attribute;
  normal?: Attribute;
  morphNormal?: Attribute;
  tangent?: Attribute;
  morphTangent?: Attribute;
  uvCoords: (Attribute | undefined)[];
  vertexColor?: Attribute;
  pointScaleRotation?: Attribute;
  pointUVTranslate?: Attribute;
  regionMapUV?: Attribute;
  triColor?: Attribute;
  decodePosition?: Uniform;
  decodeMorphPos?: Uniform;
  decodeUVs: (Uniform | undefined)[];
  decodeRegionMapUV?: Uniform;
  morphFactor?: Uniform;
  pointSize?: Uniform;
  pointUVScale?: Uniform;
  /** By geometry: objects that draw the same one with the same program share its bindings. */
  records: Map<Plexora_GeometryCore, VertexArrayRecord>;
}

/** All bindings of a render mode in one GL object, with what may change under it. */
interface VertexArrayRecord {
  /**
   * Null until the first draw, and for good where the context lacks the extension.
   */
  vao: WebGLVertexArrayObjectOES | null;
  /**
   * Both keys stay -1 until morphDraw has bound a pair of targets.
   */
  morphKey1: number;
  morphKey2: number;
  /** Made from the geometry, and gone when that changes. */
  tangents: ArrayBuffer | null;
  /** -1 until the region map has its picture. */
  regionMapUVLayerIdx: number;
  /**
   * Counts each chunk once for each mode it has drawn in. The vertex array is deleted when the
   * count reaches 0.
   */
  useCount: number;
  isShared: boolean;
}

/** Decodes what is stored as it is. */
const IDENTITY = mat4.create();

/** Gives an object's program the vertices, and morphs them. */
export class GeometryChunk extends Chunk<
  GeometryHandles,
  [MorphGeometryCore, Plexora_GeometryCore]
> {
  private geometry!: Plexora_GeometryCore;
  private morph!: MorphGeometryCore | null;
  /**
   * Filled on the first draw in a mode. It spares the lookup by geometry afterwards, and tells
   * recycle what to give back.
   */
  private records!: Partial<Record<RenderMode, VertexArrayRecord>>;

  override build(): void {
    super.build();
    this.geometry = this.cores[1]!;
    // A morph without targets is treated as none, so the code below may rely on targets wherever
    // morph is set.
    this.morph = this.cores[0]?.targets ? this.cores[0] : null;
    // On a restored context the old records are dropped and not deleted, as their vertex arrays
    // were lost with the old context.
    this.records = {};
  }

  protected override findHandles(program: Program): GeometryHandles {
    const numUVs = this.cores[1]!.uvBufs?.length ?? 0;
    const sets = Array.from({ length: numUVs }, (_, n) => n);
    return {
      vertex: program.getAttribute(ATTRIBUTES.vertex),
      morphVertex: program.getAttribute(ATTRIBUTES.morphVertex),
      normal: program.getAttribute(ATTRIBUTES.normal),
      morphNormal: program.getAttribute(ATTRIBUTES.morphNormal),
      tangent: program.getAttribute(ATTRIBUTES.tangent),
      morphTangent: program.getAttribute(ATTRIBUTES.morphTangent),
      uvCoords: sets.map((n) => program.getAttribute(ATTRIBUTES.uvCoord(n))),
      vertexColor: program.getAttribute(ATTRIBUTES.vertexColor),
      pointScaleRotation: program.getAttribute(ATTRIBUTES.pointScaleRotation),
      pointUVTranslate: program.getAttribute(ATTRIBUTES.pointUVTranslate),
      regionMapUV: program.getAttribute(ATTRIBUTES.regionMapUV),
      triColor: program.getAttribute(ATTRIBUTES.triColor),
      decodePosition: program.getUniform(UNIFORMS.decodePositionMatrix),
      decodeMorphPos: program.getUniform(UNIFORMS.decodeMorphPosMatrix),
      decodeUVs: sets.map((n) => program.getUniform(UNIFORMS.decodeUVMatrix(n))),
      decodeRegionMapUV: program.getUniform(UNIFORMS.decodeRegionMapUVMatrix),
      morphFactor: program.getUniform(UNIFORMS.morphFactor),
      pointSize: program.getUniform(UNIFORMS.pointSize),
      pointUVScale: program.getUniform(UNIFORMS.pointUVScale),
      records: new Map(),
    };
  }

  override draw(mode: RenderMode, frameCtx: FrameContext): void {
    const handles = this.getHandles(mode)!;
    const { geometry } = this;
    // Handles differ by program and mode, so equal handles and equal geometry mean that the last
    // draw left everything in place.
    const isInUse = frameCtx.geometry === geometry && frameCtx.geometryHandles === handles;
    // A morph goes on regardless, because its factor may change while its buffers stay the same.
    if (isInUse && !this.morph) return;
    handles.pointSize?.setValue(geometry.pointSize);
    handles.pointUVScale?.setValue(geometry.pointUVScale);
    for (let n = 0; n < handles.decodeUVs.length; n++) {
      // Buffers are counted by place, matrices by the original set. If uvSets is [1], the buffer
      // in place 0 is decoded by matrix 1.
      const matrix = geometry.uvDecodeMats?.[geometry.uvSets[n]];
      if (matrix) handles.decodeUVs[n]?.setValue(matrix);
    }
    const regionMatrix = handles.decodeRegionMapUV
      ? geometry.uvDecodeMats?.[geometry.uvSets[geometry.getUVPlace(frameCtx.regionMapUVLayerIdx)]]
      : undefined;
    if (regionMatrix) handles.decodeRegionMapUV!.setValue(regionMatrix);
    if (this.morph) this.updateMorphUniforms(handles);
    else this.updateGeoUniforms(handles);
    // Triangle picking has buffers of its own and must not write them into a record meant for
    // normal drawing.
    if (frameCtx.pickTriangle) return this.bindTriangles(handles);

    const { records } = this;
    const record =
      (mode === 'draw' ? records.draw : records[mode]) ?? this.takeRecord(mode, handles);
    const { VAO } = frameCtx;
    if (VAO) {
      // Has to be read before the next line creates the array. Otherwise a new, still empty array
      // would pass for a filled one and nothing would be bound.
      const isNew = !record.vao;
      record.vao ??= VAO.createVertexArrayOES();
      if (frameCtx.vertexArray !== record.vao) {
        frameCtx.vertexArray = record.vao;
        VAO.bindVertexArrayOES(record.vao);
      }
      // Null for an object's own bindings, so that the next object doesn't take them for those of
      // the plain geometry.
      frameCtx.geometry = record.isShared ? geometry : null;
      frameCtx.geometryHandles = handles;
      // Matters only if the program reads region coordinates. A record filled at -1 is bound again
      // once the layer index becomes 0.
      const hasRegionMapUV =
        !handles.regionMapUV || record.regionMapUVLayerIdx === frameCtx.regionMapUVLayerIdx;
      if (!isNew && hasRegionMapUV && this.isCurrent(record)) return;
    }
    // Without vertex arrays nothing is kept, so this is reached for each draw that isn't a repeat.
    this.bindAttributes(handles, record, frameCtx);
  }

  /** Bindings that depend on more than the geometry are the object's own. */
  private takeRecord(mode: RenderMode, handles: GeometryHandles): VertexArrayRecord {
    // Morph keys and the region layer differ between objects that have the same geometry, so such
    // bindings can't be looked up by geometry.
    const isShared = !this.morph && !handles.regionMapUV;
    const shared = isShared ? handles.records.get(this.geometry) : undefined;
    const record = shared ?? createRecord(isShared);
    if (isShared) handles.records.set(this.geometry, record);
    record.useCount++;
    this.records[mode] = record;
    return record;
  }

  private updateGeoUniforms(handles: GeometryHandles): void {
    const { positionDecodeMat } = this.geometry;
    if (positionDecodeMat) handles.decodePosition?.setValue(positionDecodeMat);
  }

  private updateMorphUniforms(handles: GeometryHandles): void {
    const { key1, key2, factor, targets } = this.morph!;
    // Has to make the same choice as morphDraw, or the matrix would belong to another buffer than
    // the one bound.
    const start = handles.morphVertex ? targets![key1] : this.geometry;
    // The identity must be sent too: a uniform keeps its value, and a plain mesh would be decoded
    // with the matrix of the object before it.
    handles.decodePosition?.setValue(start.positionDecodeMat ?? IDENTITY);
    handles.decodeMorphPos?.setValue(targets![key2].positionDecodeMat ?? IDENTITY);
    handles.morphFactor?.setValue(factor);
  }

  /** Triangles are drawn one by one, without shared vertices. */
  private bindTriangles(handles: GeometryHandles): void {
    const { geometry, morph } = this;
    if (morph && handles.morphVertex) {
      const mesh = geometry.getMorphed(morph);
      handles.vertex?.bindArrayBuffer(mesh.getPickPositions(morph.key1));
      handles.morphVertex.bindArrayBuffer(mesh.getPickPositions(morph.key2));
    } else {
      handles.vertex?.bindArrayBuffer(geometry.getPickPositions());
    }
    // DrawChunk takes its vertex count from these same colours, so positions and colours must list
    // the triangles alike.
    handles.triColor?.bindArrayBuffer(geometry.getPickColors());
  }

  /**
   * False means that the buffers have to be bound again, into the same vertex array.
   */
  private isCurrent({ morphKey1, morphKey2, tangents }: VertexArrayRecord): boolean {
    const { morph } = this;
    // The tangents were freed since they were bound, so the array still points to a buffer that is
    // gone.
    if (tangents && !tangents.allocated) return false;
    return !morph || (morphKey1 === morph.key1 && morphKey2 === morph.key2);
  }

  private bindAttributes(
    handles: GeometryHandles,
    record: VertexArrayRecord,
    frameCtx: FrameContext,
  ): void {
    const { geometry } = this;
    if (this.morph) {
      this.morphDraw(handles, record, frameCtx);
    } else {
      bind(frameCtx, handles.vertex, geometry.vertexBuf);
      bind(frameCtx, handles.normal, geometry.normalBuf);
      if (frameCtx.hasNormalMap && handles.tangent) {
        // Kept in the record so that isCurrent can notice when the buffer is freed.
        record.tangents = geometry.getTangents(geometry.uvSets[0]);
        bind(frameCtx, handles.tangent, record.tangents);
      }
    }
    for (let n = 0; n < handles.uvCoords.length; n++) {
      bind(frameCtx, handles.uvCoords[n], geometry.uvBufs?.[n]);
    }
    bind(frameCtx, handles.vertexColor, geometry.colorBuf);
    bind(frameCtx, handles.pointScaleRotation, geometry.pointScaleRotationBuf);
    bind(frameCtx, handles.pointUVTranslate, geometry.pointUVTranslateBuf);
    record.regionMapUVLayerIdx = frameCtx.regionMapUVLayerIdx;
    const regionPlace = geometry.getUVPlace(record.regionMapUVLayerIdx);
    bind(frameCtx, handles.regionMapUV, geometry.uvBufs?.[regionPlace]);
    // The index buffer is part of the vertex array's state, so it must be bound while that array
    // is.
    geometry.indexBuf?.bind();
  }

  /** What the targets don't have stays the geometry's. */
  private morphDraw(
    handles: GeometryHandles,
    record: VertexArrayRecord,
    frameCtx: FrameContext,
  ): void {
    const { geometry } = this;
    const morph = this.morph!;
    const { key1, key2 } = morph;
    const start = morph.targets![key1];
    const end = morph.targets![key2];
    record.morphKey1 = key1;
    record.morphKey2 = key2;
    // Without a morphVertex attribute the targets' positions aren't used, and the mesh keeps its
    // own. Normals follow the same rule below.
    bind(frameCtx, handles.vertex, handles.morphVertex ? start.vertexBuf : geometry.vertexBuf);
    bind(frameCtx, handles.morphVertex, end.vertexBuf);
    bind(frameCtx, handles.normal, handles.morphNormal ? start.normalBuf : geometry.normalBuf);
    bind(frameCtx, handles.morphNormal, end.normalBuf);
    if (frameCtx.hasNormalMap && handles.morphTangent) {
      const mesh = geometry.getMorphed(morph);
      record.tangents = mesh.getTangents(key1) ?? null;
      bind(frameCtx, handles.tangent, record.tangents);
      bind(frameCtx, handles.morphTangent, mesh.getTangents(key2));
    }
  }

  /**
   * Gives back the records of all modes this chunk has drawn in. With two chunks on one record the
   * count goes from 2 to 1 and the array stays; the second chunk deletes it.
   */
  override recycle(): void {
    const VAO = this.program.gl.getExtension('OES_vertex_array_object');
    for (const mode of RENDER_MODES) {
      const record = this.records[mode];
      if (!record || --record.useCount > 0) continue;
      // May be null if no vertex array was made, which GL ignores.
      VAO?.deleteVertexArrayOES(record.vao);
      // Otherwise a later object with this geometry would find the record and bind a deleted
      // array.
      if (record.isShared) this.handles[mode]!.records.delete(this.geometry);
    }
    this.records = {};
  }
}

function createRecord(isShared: boolean): VertexArrayRecord {
  return {
    vao: null,
    morphKey1: -1,
    morphKey2: -1,
    tangents: null,
    regionMapUVLayerIdx: -1,
    useCount: 0,
    isShared,
  };
}

function bind(
  frameCtx: FrameContext,
  attribute: Attribute | undefined,
  buffer: ArrayBuffer | null | undefined,
): void {
  // Either may be absent: a program needn't read all that a mesh has, and a mesh needn't have all
  // that a program reads. Only real bindings are counted.
  if (!attribute || !buffer) return;
  attribute.bindArrayBuffer(buffer);
  frameCtx.bindArray++;
}
