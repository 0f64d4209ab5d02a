import type { GL } from '../types';

/** What a newer context can do without being asked. */
export const BUILT_IN_EXTENSIONS = [
  'WEBGL_depth_texture',
  'OES_texture_float',
  'OES_element_index_uint',
  'OES_standard_derivatives',
  'EXT_shader_texture_lod',
  'WEBGL_draw_buffers',
];

const EXTENSION_LINE = /^\s*#extension .*$/gm;
const SAMPLING = /\btexture(2D|Cube)(Proj)?(Lod)?(EXT)?\b/g;

export function isModern(gl: GL): boolean {
  return globalThis.WebGL2RenderingContext !== undefined && gl instanceof WebGL2RenderingContext;
}

/** Shaders in the older language can't use what a newer context has built in: the same in the newer one. */
export function modernizeShader(source: string, isVertex: boolean): string {
  const modern = source
    .replace(EXTENSION_LINE, '')
    .replace(SAMPLING, (_, _kind, proj = '', lod = '') => `texture${proj}${lod}`)
    .replace(/\battribute\b/g, 'in')
    .replace(/\bvarying\b/g, isVertex ? 'out' : 'in')
    .replace(/\bgl_FragColor\b/g, 'fragmentColor');
  return `#version 300 es\n${isVertex ? '' : 'out highp vec4 fragmentColor;\n'}${modern}`;
}
