/*
 * Asks a GL context for its limits, shader precision and extensions and returns the answers as one
 * plain record. Extension names go into a lookup table first, and the support flags are read from
 * that table. A modern context adds the names in BUILT_IN_EXTENSIONS, so one flag covers both ways
 * of having a feature. Without a context, the two required members alone are filled in.
 */
import { BUILT_IN_EXTENSIONS, isModern } from '../gl/modern-shader';
import type { GL } from '../types';

/** What the current context can do. The order of its members shows in error reports. */
export interface WebGLInfo {
  WEBGL: boolean;
  SOFTWARE_RENDERER: boolean;
  ANTIALIAS?: boolean;
  FS_MAX_FLOAT_PRECISION?: 'highp' | 'mediump' | 'lowp';
  DEPTH_BITS?: number;
  STENCIL_BITS?: number;
  MAX_TEXTURE_SIZE?: number;
  MAX_CUBE_MAP_SIZE?: number;
  MAX_RENDERBUFFER_SIZE?: number;
  /**
   * Vertex and fragment units combined. setCubeSamplerIdle takes the last one: with 16 units that
   * is number 15.
   */
  MAX_TEXTURE_UNITS?: number;
  MAX_VERTEX_ATTRIBS?: number;
  MAX_VERTEX_UNIFORM_VECTORS?: number;
  MAX_FRAGMENT_UNIFORM_VECTORS?: number;
  MAX_VARYING_VECTORS?: number;
  SAMPLE_BUFFERS?: boolean;
  SAMPLES?: number;
  MAX_POINT_SIZE?: number;
  MAX_VIEWPORT_DIMS?: Int32Array;
  SUPPORTED_EXTENSIONS?: Record<string, true>;
  depthTexturesSupported?: boolean;
  floatTexturesSupported?: boolean;
  linearFloatTexturesSupported?: boolean;
  drawBuffersSupported?: boolean;
  standardDerivativesSupported?: boolean;
  textureLODSupported?: boolean;
}

/**
 * A missing context is logged and not thrown, so callers have to look at WEBGL before they use the
 * optional members.
 */
export function getWebGLInfo(gl: GL | null | undefined): WebGLInfo {
  if (!gl) {
    console.error('could not set up webgloptions');
    return { WEBGL: false, SOFTWARE_RENDERER: false };
  }
  const names = [
    ...(gl.getSupportedExtensions() ?? []),
    ...(isModern(gl) ? BUILT_IN_EXTENSIONS : []),
  ];
  // Names that occur in both lists collapse into one key. A name that is absent reads as
  // undefined, which the flags below turn into false.
  const supported: Record<string, true> = Object.fromEntries(names.map((name) => [name, true]));
  return {
    WEBGL: true,
    SOFTWARE_RENDERER: false,
    ANTIALIAS: gl.getContextAttributes()?.antialias,
    FS_MAX_FLOAT_PRECISION: getFragmentPrecision(gl),
    DEPTH_BITS: gl.getParameter(gl.DEPTH_BITS),
    STENCIL_BITS: gl.getParameter(gl.STENCIL_BITS),
    MAX_TEXTURE_SIZE: gl.getParameter(gl.MAX_TEXTURE_SIZE),
    MAX_CUBE_MAP_SIZE: gl.getParameter(gl.MAX_CUBE_MAP_TEXTURE_SIZE),
    MAX_RENDERBUFFER_SIZE: gl.getParameter(gl.MAX_RENDERBUFFER_SIZE),
    MAX_TEXTURE_UNITS: gl.getParameter(gl.MAX_COMBINED_TEXTURE_IMAGE_UNITS),
    MAX_VERTEX_ATTRIBS: gl.getParameter(gl.MAX_VERTEX_ATTRIBS),
    MAX_VERTEX_UNIFORM_VECTORS: gl.getParameter(gl.MAX_VERTEX_UNIFORM_VECTORS),
    MAX_FRAGMENT_UNIFORM_VECTORS: gl.getParameter(gl.MAX_FRAGMENT_UNIFORM_VECTORS),
    MAX_VARYING_VECTORS: gl.getParameter(gl.MAX_VARYING_VECTORS),
    SAMPLE_BUFFERS: !!gl.getParameter(gl.SAMPLE_BUFFERS),
    SAMPLES: gl.getParameter(gl.SAMPLES),
    MAX_POINT_SIZE: gl.getParameter(gl.ALIASED_POINT_SIZE_RANGE)?.[1],
    MAX_VIEWPORT_DIMS: gl.getParameter(gl.MAX_VIEWPORT_DIMS),
    SUPPORTED_EXTENSIONS: supported,
    depthTexturesSupported: !!supported['WEBGL_depth_texture'],
    floatTexturesSupported: !!supported['OES_texture_float'],
    linearFloatTexturesSupported: !!supported['OES_texture_float_linear'],
    drawBuffersSupported: !!supported['WEBGL_draw_buffers'],
    standardDerivativesSupported: !!supported['OES_standard_derivatives'],
    textureLODSupported: !!supported['EXT_shader_texture_lod'],
  };
}

/**
 * Tries the formats from the best down; lowp is the answer left over and is not tested itself.
 */
function getFragmentPrecision(gl: GL): 'highp' | 'mediump' | 'lowp' {
  if (!gl.getShaderPrecisionFormat) return 'mediump';
  // A precision of 0 means that fragment shaders lack the format, and a null answer counts the
  // same. This suits float formats only, since integer formats report 0 even where they are
  // supported.
  const has = (format: number) =>
    (gl.getShaderPrecisionFormat(gl.FRAGMENT_SHADER, format)?.precision ?? 0) > 0;
  if (has(gl.HIGH_FLOAT)) return 'highp';
  return has(gl.MEDIUM_FLOAT) ? 'mediump' : 'lowp';
}
