/*
 * Writes the GLSL source that colours an object, choosing each piece by the feature set and
 * nothing else, so equal feature sets give equal source. The declarations come first, then a
 * `main` whose pieces hand values on through shared local variables: `clip` leaves `clipFade`,
 * `readSurface` sets up the surface values, and lighting turns these into `fragColor` for the
 * later steps to change. The pieces therefore depend on their order, and a variable renamed in one
 * must be renamed in the others.
 */
import {
  clip,
  declareClipPlanes,
  declareLayer,
  discardOtherLayers,
  fadeAtClipPlanes,
} from './clipping';
import { drawCutFace } from './cut-face';
import type { ProgramFeatureSet } from './feature-set';
import {
  addFog,
  declareOutput,
  discardOutsideRoundPoint,
  output,
  splitByOpacity,
  testHashedAlpha,
} from './finish';
import { applyFresnel, declareFresnels, usesFresnels } from './fresnels';
import { glsl, type Lines } from './glsl';
import { declareCubeMaps, declareLights, lightPhong, lightWithoutNormals } from './lighting';
import { declareModifiers, modifyColor, modifyOpacity } from './modifiers';
import { UNIFORMS as U, VARYINGS as V } from './names';
import { declarePBR, lightMetallic } from './pbr';
import { applyTextureLayers, declareTextureLayers } from './texture-layers';
import { needsWorldNormal, needsWorldVertex } from './vertex';

/**
 * The standard sRGB curve, chosen channel by channel: `mix` takes `dark` where the comparison
 * gives 1. A channel of 0.5 becomes about 0.214 on the power curve, and 0.04 becomes about 0.0031
 * on the straight part. Alpha is passed through.
 */
const SRGB_TO_LINEAR = `
vec4 sRGBToLinear(vec4 v) {
  vec3 dark = v.rgb * 0.0773993808;
  vec3 light = pow(v.rgb * 0.9478672986 + 0.0521327014, vec3(2.4));
  return vec4(mix(light, dark, vec3(lessThanEqual(v.rgb, vec3(0.04045)))), v.a);
}`;

/** Moves the cut up to a pixel deeper into a solid's skin, which would show as dots in the seam between two of them. */
const CUT_SKIN = '  clipDistance += float(gl_FrontFacing) * min(fwidth(clipDistance), 0.02);';

/** How much two colours of a region map may differ and still count as one. */
const REGION_TOLERANCE = '0.01';

/** Shades the fragments of an object. */
export function buildDrawFragmentSource(f: ProgramFeatureSet): string {
  // GLSL wants `#extension` lines before any other code. In `main`, whatever changes alpha for
  // opacity, clipping or regions must precede `splitByOpacity` and `testHashedAlpha`, which
  // discard by it. Gamma is applied before the colour is multiplied by alpha, as the curve must
  // not act on premultiplied values. The hashed test leaves alpha at 1, so there the
  // multiplication is left out.
  return glsl(
    f.derivatives && '#extension GL_OES_standard_derivatives : enable',
    f.textureLOD && '#extension GL_EXT_shader_texture_lod : enable',
    f.fragmentShaderHeader,
    `precision ${f.fragmentPrecision} float;`,
    declareInputs(f),
    declareOutput(f),
    declareClipPlanes(f),
    declareLayer(f),
    (f.metallic || f.gammaInputPhong) && SRGB_TO_LINEAR,
    declareTextureLayers(f),
    declareFresnels(f),
    declareCubeMaps(f),
    declarePBR(f),
    declareLights(f),
    declareModifiers(f),

    'void main(void) {',
    clip(f, f.solid && f.derivatives && CUT_SKIN),
    // The canvas has many samples to a pixel, and those of a slope lie at different depths.
    discardOtherLayers(f, f.derivatives ? 'gl_FragCoord.z - fwidth(gl_FragCoord.z)' : undefined),
    drawCutFace(f),
    discardOutsideRoundPoint(f),
    readSurface(f),
    applyTextureLayers(f),
    light(f),
    modifyOpacity(f),
    fadeAtClipPlanes(f),
    applyRegionMap(f),
    splitByOpacity(f),
    testHashedAlpha(f),
    modifyColor(f),
    addFog(f),
    applyFresnel(f, 'fragment', 'fragColor.rgb', 'rgb'),
    f.metallic && '  fragColor.rgb = pow(max(fragColor.rgb, 0.0), vec3(1.0 / 2.2));',
    !f.stochasticAlpha && '  fragColor.rgb *= fragColor.a;',
    output(f),
    '}',
  );
}

/**
 * The conditions must cover those under which `main` reads each name, or the shader fails to
 * compile. Some readers are in other modules: `drawCutFace` needs `solidColor` and `worldEye`, and
 * `addFog` needs `viewVertex`.
 */
function declareInputs(f: ProgramFeatureSet): Lines {
  return [
    `uniform mat4 ${U.viewMatrix};`,
    `uniform mat4 ${U.modelMatrix};`,
    `varying vec4 ${V.viewVertex};`,
    `varying vec3 ${V.viewEyeVec};`,
    needsWorldVertex(f) && `varying vec4 ${V.worldVertex};`,
    f.normals && [`varying vec3 ${V.viewNormal};`, `uniform vec2 ${U.xrayParams};`],
    f.normals && needsWorldNormal(f) && `varying vec3 ${V.worldNormal};`,
    f.vertexColors && `varying vec4 ${V.color};`,
    `uniform vec4 ${U.materialColor};`,
    `uniform vec4 ${U.materialEmitColor};`,
    f.phong && [
      `uniform vec3 ${U.ambientColor};`,
      `uniform vec4 ${U.materialSpecularColor};`,
      `uniform float ${U.materialShine};`,
    ],
    f.metallic && `uniform vec4 ${U.metalRoughSpecularf0};`,
    f.solid && [`uniform vec3 ${U.solidColor};`, `uniform vec3 ${U.worldEye};`],
    f.regionMapShading && [
      `varying vec2 ${V.regionMapUV};`,
      `uniform sampler2D ${U.regionMapSampler};`,
      `uniform vec3 ${U.regionMapRegionColor};`,
      `uniform vec3 ${U.regionMapHighlightFactor};`,
      `uniform float ${U.regionMapHideAlpha};`,
    ],
  ];
}

function readSurface(f: ProgramFeatureSet): Lines {
  // Vertex colours replace the material's colour, but their alpha multiplies the material's: 0.5
  // and 0.8 give 0.4.
  const color = f.vertexColors ? V.color : U.materialColor;
  // The `glass` step can only make a see-through surface less transparent, and leaves opaque ones
  // alone. With `xrayParams` of (1, 1) and an alpha of 0.2, a normal whose z is 0.5 lowers
  // transparency from 0.8 to 0.5, while one facing the viewer keeps 0.8. It uses the smooth
  // normal, since `viewNormalVec` may still be zero here.
  return [
    `  vec3 color = ${color}.rgb;`,
    `  float alpha = ${U.materialColor}.a${f.vertexColors ? ` * ${V.color}.a` : ''};`,
    `  float emit = ${U.materialEmitColor}.a;`,
    `  vec3 emitColor = ${U.materialEmitColor}.rgb;`,
    '  float occlusion = 1.0;',
    '  float transparency = 1.0 - alpha;',
    f.phong && [
      `  vec3 ambientColor = ${U.ambientColor};`,
      `  float specular = ${U.materialSpecularColor}.a;`,
      `  vec3 specularColor = ${U.materialSpecularColor}.rgb;`,
      `  float shine = ${U.materialShine};`,
    ],
    f.metallic && [
      '  vec3 ambientColor = vec3(0.2);',
      `  float metallic = ${U.metalRoughSpecularf0}.r;`,
      `  float roughness = ${U.metalRoughSpecularf0}.g;`,
      `  float specularF0 = ${U.metalRoughSpecularf0}.b;`,
    ],
    f.normals && [
      `  vec3 smoothNormal = normalize(${V.viewNormal});`,
      // Normal maps build theirs from nothing.
      `  vec3 viewNormalVec = ${f.normalMap ? 'vec3(0.0)' : 'smoothNormal'};`,
      `  vec3 viewEyeVec = normalize(${V.viewEyeVec});`,
      '  if (transparency > 0.0) {',
      `    float glass = ${U.xrayParams}.x * (${U.xrayParams}.y - abs(smoothNormal.z));`,
      '    transparency = 1.0 - max(1.0 - transparency, glass);',
      '  }',
    ],
    // What has no normals counts as seen face-on.
    !f.normals &&
      usesFresnels(f) && [
        '  vec3 viewNormalVec = vec3(0.0, 0.0, 1.0);',
        '  vec3 viewEyeVec = viewNormalVec;',
      ],
  ];
}

function light(f: ProgramFeatureSet): Lines {
  // Comes first because `readSurface` declares no normal for such objects, metallic or not, unless
  // fresnels need one.
  if (!f.normals) return lightWithoutNormals();
  return f.metallic ? lightMetallic(f) : lightPhong(f);
}

function applyRegionMap(f: ProgramFeatureSet): Lines {
  if (!f.regionMapShading) return false;
  const hide = `fragColor.a = ${U.regionMapHideAlpha}`;
  // `difference` is the largest gap in any channel, so in eight-bit colours two steps (0.0078)
  // still match and three (0.0118) do not. Every mode that reaches this point needs an entry;
  // `info` does not, as `regionMapShading` is false for it.
  const effects: Record<string, string> = {
    highlight: `if (difference < ${REGION_TOLERANCE}) fragColor.rgb *= ${U.regionMapHighlightFactor}`,
    hide: `if (difference < ${REGION_TOLERANCE}) ${hide}`,
    isolate: `if (difference > ${REGION_TOLERANCE}) ${hide}`,
  };
  const region = `texture2D(${U.regionMapSampler}, ${V.regionMapUV}).rgb`;
  return [
    `  vec3 differences = abs(${U.regionMapRegionColor} - ${region});`,
    '  float difference = max(differences.r, max(differences.g, differences.b));',
    `  ${effects[f.regionMapMode]};`,
  ];
}
