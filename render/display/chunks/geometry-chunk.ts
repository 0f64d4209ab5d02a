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
  morphFactor?: Uniform;
  pointSize?: Uniform;
  pointUVScale?: Uniform;
}

/** All bindings of a render mode in one GL object, with the morph targets that they are of. */
interface VertexArrayRecord {
  vao: WebGLVertexArrayObjectOES | null;
  morphKey1: number;
  morphKey2: number;
}

/** Gives an object's program the vertices, and morphs them. */
export class GeometryChunk extends Chunk<
  GeometryHandles,
  [MorphGeometryCore, Plexora_GeometryCore]
> {
  private records!: Record<RenderMode, VertexArrayRecord>;

  override build(): void {
    super.build();
    this.records = {} as Record<RenderMode, VertexArrayRecord>;
    for (const mode of RENDER_MODES) {
      this.records[mode] = { vao: null, morphKey1: -1, morphKey2: -1 };
    }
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
      morphFactor: program.getUniform(UNIFORMS.morphFactor),
      pointSize: program.getUniform(UNIFORMS.pointSize),
      pointUVScale: program.getUniform(UNIFORMS.pointUVScale),
    };
  }

  override draw(mode: RenderMode, frameCtx: FrameContext): void {
    const handles = this.handles[mode]!;
    const geometry = this.cores[1]!;
    const morph = this.cores[0]?.targets ? this.cores[0] : null;
    this.setUniforms(handles, geometry, morph);
    if (frameCtx.pickTriangle) return this.bindTriangles(handles, geometry, morph);

    const { VAO } = frameCtx;
    if (VAO) {
      const record = this.records[mode];
      if (record.vao) {
        VAO.bindVertexArrayOES(record.vao);
        const isCurrent =
          !morph || (record.morphKey1 === morph.key1 && record.morphKey2 === morph.key2);
        if (isCurrent) return;
      } else {
        VAO.bindVertexArrayOES(null);
        record.vao = VAO.createVertexArrayOES();
        VAO.bindVertexArrayOES(record.vao);
      }
      record.morphKey1 = morph ? morph.key1 : -1;
      record.morphKey2 = morph ? morph.key2 : -1;
    }
    this.bindAttributes(handles, geometry, morph, frameCtx);
  }

  private setUniforms(
    handles: GeometryHandles,
    geometry: Plexora_GeometryCore,
    morph: MorphGeometryCore | null,
  ): void {
    handles.pointSize?.setValue(geometry.pointSize);
    handles.pointUVScale?.setValue(geometry.pointUVScale);
    for (let n = 0; n < handles.decodeUVs.length; n++) {
      const matrix = geometry.uvDecodeMats?.[n];
      if (matrix) handles.decodeUVs[n]?.setValue(matrix);
    }
    if (!morph) {
      if (geometry.positionDecodeMat) handles.decodePosition?.setValue(geometry.positionDecodeMat);
      return;
    }
    const start = morph.targets![morph.key1].positionDecodeMat ?? geometry.positionDecodeMat;
    const end = morph.targets![morph.key2].positionDecodeMat;
    if (start) handles.decodePosition?.setValue(start);
    if (end) handles.decodeMorphPos?.setValue(end);
    handles.morphFactor?.setValue(morph.factor);
  }

  /** Triangles are drawn one by one, without shared vertices. */
  private bindTriangles(
    handles: GeometryHandles,
    geometry: Plexora_GeometryCore,
    morph: MorphGeometryCore | null,
  ): void {
    const indices = geometry.arrays?.indices;
    if (morph && handles.morphVertex && indices) {
      handles.vertex?.bindArrayBuffer(morph.getPickPositions(morph.key1, indices));
      handles.morphVertex.bindArrayBuffer(morph.getPickPositions(morph.key2, indices));
    } else {
      handles.vertex?.bindArrayBuffer(geometry.getPickPositions());
    }
    handles.triColor?.bindArrayBuffer(geometry.getPickColors());
  }

  private bindAttributes(
    handles: GeometryHandles,
    geometry: Plexora_GeometryCore,
    morph: MorphGeometryCore | null,
    frameCtx: FrameContext,
  ): void {
    const start = morph?.targets![morph.key1];
    const end = morph?.targets![morph.key2];
    const bind = (attribute: Attribute | undefined, buffer: ArrayBuffer | null | undefined) => {
      if (!attribute || !buffer) return;
      attribute.bindArrayBuffer(buffer);
      frameCtx.bindArray++;
    };

    if (handles.morphVertex) {
      bind(handles.vertex, start?.vertexBuf);
      bind(handles.morphVertex, end?.vertexBuf);
    } else {
      bind(handles.vertex, geometry.vertexBuf);
    }
    if (handles.morphNormal) {
      bind(handles.normal, start?.normalBuf);
      bind(handles.morphNormal, end?.normalBuf);
    } else {
      bind(handles.normal, geometry.normalBuf);
    }
    if (frameCtx.hasNormalMap && handles.tangent) {
      if (morph && handles.morphTangent) {
        bind(handles.tangent, getMorphTangents(geometry, morph, morph.key1));
        bind(handles.morphTangent, getMorphTangents(geometry, morph, morph.key2));
      } else {
        bind(handles.tangent, geometry.getTangents(0));
      }
    }
    for (let n = 0; n < handles.uvCoords.length; n++) {
      bind(handles.uvCoords[n], geometry.uvBufs?.[n]);
    }
    bind(handles.vertexColor, geometry.colorBuf);
    bind(handles.pointScaleRotation, geometry.pointScaleRotationBuf);
    bind(handles.pointUVTranslate, geometry.pointUVTranslateBuf);
    bind(handles.regionMapUV, geometry.uvBufs?.[frameCtx.regionMapUVLayerIdx]);
    geometry.indexBuf?.bind();
  }

  override recycle(): void {
    const VAO = this.program.gl.getExtension('OES_vertex_array_object');
    if (!VAO) return;
    for (const mode of RENDER_MODES) VAO.deleteVertexArrayOES(this.records[mode].vao);
  }
}

function getMorphTangents(geometry: Plexora_GeometryCore, morph: MorphGeometryCore, key: number) {
  const { arrays, positionDecodeMat, uvDecodeMats } = geometry;
  return morph.getTangents(
    key,
    arrays?.indices,
    arrays?.uvs?.[0],
    positionDecodeMat,
    uvDecodeMats?.[0],
  );
}
