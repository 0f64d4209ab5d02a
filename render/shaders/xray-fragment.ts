/*
 * Builds the fragment shader of x-ray mode, in which surfaces seen edge-on are nearly opaque and
 * those facing the viewer vanish. Clipping and the point shape come first, then the colour, its
 * fades and tests, and fog. Colour is multiplied by alpha last, after every step that may change
 * either.
 */
import { clip, declareClipPlanes, fadeAtClipPlanes } from './clipping';
import type { ProgramFeatureSet } from './feature-set';
import {
  addFog,
  declareOutput,
  discardOutsideRoundPoint,
  output,
  splitByOpacity,
  testHashedAlpha,
} from './finish';
import { glsl } from './glsl';
import { UNIFORMS as U, VARYINGS as V } from './names';

/** Shows little more than the outline of an object. */
export function buildXrayFragmentSource(f: ProgramFeatureSet): string {
  // A facing of 0.3 is scaled to 0.5 and gives alpha 0.45; from 0.6 upwards alpha is 0. Without
  // normals the colour starts as opaque white.
  return glsl(
    f.stochasticAlpha && '#extension GL_OES_standard_derivatives : enable',
    f.fragmentShaderHeader,
    `precision ${f.fragmentPrecision} float;`,
    '#define EDGE_ALPHA 0.9',
    '#define CENTER_ALPHA 0.0',
    '#define EDGE_BIAS 0.0',
    '#define CENTER_BIAS 0.6',
    `varying vec4 ${V.viewVertex};`,
    f.clipping && `varying vec4 ${V.worldVertex};`,
    f.normals && [`varying vec3 ${V.viewNormal};`, `uniform vec3 ${U.xrayColor};`],
    declareOutput(f),
    declareClipPlanes(f),
    'void main(void) {',
    '  vec4 fragColor = vec4(1.0);',
    clip(f),
    discardOutsideRoundPoint(f),
    f.normals && [
      `  float facing = abs(dot(normalize(-${V.viewVertex}.xyz), normalize(${V.viewNormal})));`,
      '  facing = clamp((facing - EDGE_BIAS) / (CENTER_BIAS - EDGE_BIAS), 0.0, 1.0);',
      `  fragColor = vec4(${U.xrayColor}, mix(EDGE_ALPHA, CENTER_ALPHA, facing));`,
    ],
    fadeAtClipPlanes(f),
    splitByOpacity(f),
    testHashedAlpha(f),
    addFog(f),
    '  fragColor.rgb *= fragColor.a;',
    output(f),
    '}',
  );
}
