/*
 * Writes the fragment shaders of the passes that store identities, paint or depth instead of lit
 * colour. The pick and depth shaders clip and discard first, so that parts that are cut away leave
 * nothing behind. No lighting is worked out here, and the only modifiers that count are those that
 * fade a surface by place.
 */
import { LEAST_OPACITY } from '../nodes/properties-core';
import { clip, declareClipPlanes, declareLayer, discardOtherLayers } from './clipping';
import { discardHollow } from './cut-face';
import type { ProgramFeatureSet } from './feature-set';
import { glsl } from './glsl';
import { declareModifiers, modifyOpacity } from './modifiers';
import { UNIFORMS as U, VARYINGS as V } from './names';
import { HAS_PAINT } from './texture-layers';
import { getDrawUV } from './vertex';

/** Draws the number of the object, the colour of the region or, for triangles, the number of the triangle. */
export function buildPickFragmentSource(f: ProgramFeatureSet, isTriangle = false): string {
  // Without a region map, a pickMode other than 0.0 yields white.
  const regionColor = f.regionMap
    ? `texture2D(${U.regionMapSampler}, ${V.regionMapUV})`
    : 'vec4(1.0)';
  // Parts can be faded out. What fades with the angle of view would need normals here.
  const hasHoles = f.opacityModRange && !f.opacityModScalarFresnel;
  // The empty colorModifiers keep declareModifiers to the opacity uniforms. fragColor starts
  // opaque and modifyOpacity multiplies its alpha, so parts that have faded out are discarded and
  // what lies behind them can be picked.
  return glsl(
    `precision ${f.fragmentPrecision} float;`,
    `varying vec4 ${V.worldVertex};`,
    declareClipPlanes(f),
    f.solid && `uniform vec3 ${U.worldEye};`,
    hasHoles && declareModifiers({ ...f, colorModifiers: [] }),
    f.regionMap && [`varying vec2 ${V.regionMapUV};`, `uniform sampler2D ${U.regionMapSampler};`],
    isTriangle
      ? `varying vec4 ${V.triColor};`
      : [`uniform float ${U.pickMode};`, `uniform vec4 ${U.pickColor};`],
    'void main(void) {',
    clip(f),
    discardHollow(f),
    hasHoles && [
      '  vec4 fragColor = vec4(1.0);',
      modifyOpacity(f),
      `  if (fragColor.a < ${LEAST_OPACITY}) discard;`,
    ],
    isTriangle
      ? `  gl_FragColor = ${V.triColor};`
      : `  gl_FragColor = ${U.pickMode} == 0.0 ? ${U.pickColor} : ${regionColor};`,
    '}',
  );
}

/** Draws the layer that is painted on. */
export function buildDrawTextureFragmentSource(f: ProgramFeatureSet): string {
  // null means that there are no coordinates to draw by; the shader then writes transparent black.
  const uv = getDrawUV(f);
  const draws = uv !== null && f.drawLayer;
  // Compressed layers are read with v flipped. The last step multiplies rgb by a, so the result is
  // premultiplied.
  return glsl(
    `precision ${f.fragmentPrecision} float;`,
    uv !== null && [`uniform sampler2D ${U.drawSampler};`, `varying vec2 ${V.uvCoord(uv)};`],
    'void main(void) {',
    '  vec4 color = vec4(0.0);',
    draws && [
      `  vec2 uv = ${V.uvCoord(uv)};`,
      f.drawLayer!.compressed && '  uv.y = 1.0 - uv.y;',
      `  if (${HAS_PAINT}) color = texture2D(${U.drawSampler}, uv);`,
    ],
    '  color.rgb *= color.a;',
    '  gl_FragColor = color;',
    '}',
  );
}

/** Draws only the depth. */
export function buildDepthFragmentSource(f: ProgramFeatureSet): string {
  // The window depth goes into red, green and blue alike, and canvasRes is declared just for clip
  // planes that fade.
  return glsl(
    `precision ${f.fragmentPrecision} float;`,
    `varying vec4 ${V.worldVertex};`,
    declareClipPlanes(f),
    f.clips.fades && `uniform vec2 ${U.canvasRes};`,
    f.solid && `uniform vec3 ${U.worldEye};`,
    declareLayer(f),
    'void main(void) {',
    clip(f),
    discardHollow(f),
    discardOtherLayers(f),
    '  gl_FragColor = vec4(vec3(gl_FragCoord.z), 1.0);',
    '}',
  );
}
