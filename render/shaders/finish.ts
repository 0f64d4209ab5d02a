import { DISPLAY_FLAGS, TEXTURE_FLAGS } from '../core/flags';
import { LEAST_OPACITY } from '../nodes/properties-core';
import type { ProgramFeatureSet } from './feature-set';
import type { Lines } from './glsl';
import { UNIFORMS as U, VARYINGS as V } from './names';

/** Luminance and two differences of colour, column by column. */
const RGB_YCOCG = '#define RGB_YCOCG mat3(0.25, 0.5, -0.25, 0.5, 0.0, 0.5, 0.25, -0.5, -0.25)';

const HASH_FUNCTIONS = `
float hash(vec2 v) {
  return fract(10000.0 * sin(17.0 * v.x + 0.1 * v.y) * (0.1 + abs(sin(13.0 * v.y + v.x))));
}
float hash3(vec3 v) {
  return hash(vec2(hash(v.xy), v.z));
}`;

/** Discards as many fragments as the surface is transparent, always the same ones of the surface. */
const HASHED_ALPHA_TEST = `
  vec3 seed = ${V.modelVertex}.xyz;
  float pixelScale = log2(1.0 / max(length(dFdx(seed.xy)), length(dFdy(seed.xy))));
  float lambda = fract(pixelScale);
  float noise = mix(
    hash3(floor(exp2(floor(pixelScale)) * seed)),
    hash3(floor(exp2(ceil(pixelScale)) * seed)),
    lambda
  );
  float edge = min(lambda, 1.0 - lambda);
  float slope = 2.0 * edge * (1.0 - edge);
  float threshold = noise < 1.0 - edge
    ? (noise < edge ? noise * noise / slope : (noise - 0.5 * edge) / (1.0 - edge))
    : 1.0 - (1.0 - noise) * (1.0 - noise) / slope;
  if (fragColor.a < clamp(threshold, 0.000001, 1.0)) discard;
  fragColor.a = 1.0;`;

/** A colour whose weight falls with its distance behind the nearest transparent surface. */
const ACCUMULATE = `
    float behind = gl_FragCoord.z - texture2D(${U.depthBuffer}, gl_FragCoord.xy / ${U.canvasRes}).r;
    float nearness = 1.0 - 0.99 * behind;
    float a = fragColor.a;
    float weight = clamp(
      256.0 * pow(nearness, 4.0) * a * a + 4096.0 * pow(nearness, 32.0) * a * a * a * a,
      0.0001,
      10000.0
    );
    vec3 ycocg = RGB_YCOCG * fragColor.rgb;
    vec2 parity = mod(floor(gl_FragCoord.xy), 2.0);
    float chroma = parity.x == parity.y ? ycocg.y : ycocg.z;
    gl_FragColor = vec4(ycocg.x * weight, chroma * weight, a * weight, a);`;

export function declareOutput(f: ProgramFeatureSet): Lines {
  return [
    `uniform sampler2D ${U.depthBuffer};`,
    `uniform vec2 ${U.canvasRes};`,
    `uniform float ${U.outputFormat};`,
    RGB_YCOCG,
    f.partiallyOpaqueSplit && `uniform bool ${U.discardOpaque};`,
    f.stochasticAlpha && [HASH_FUNCTIONS, `varying vec4 ${V.modelVertex};`],
    f.fogEnabled && [`uniform vec4 ${U.fogParams};`, `uniform vec4 ${U.fogColor};`],
  ];
}

export function discardOutsideRoundPoint(f: ProgramFeatureSet): Lines {
  return (
    f.points &&
    f.roundPoints && [
      '  vec2 fromCenter = 2.0 * gl_PointCoord - 1.0;',
      '  if (dot(fromCenter, fromCenter) > 1.0) discard;',
    ]
  );
}

/** Partly opaque objects are drawn twice: their opaque fragments first, the others later. */
export function splitByOpacity(f: ProgramFeatureSet): Lines {
  return (
    f.partiallyOpaqueSplit &&
    `  if (${U.discardOpaque} ? fragColor.a >= 1.0 : fragColor.a < 1.0) discard;`
  );
}

export function testHashedAlpha(f: ProgramFeatureSet): Lines {
  return f.stochasticAlpha && HASHED_ALPHA_TEST;
}

export function addFog(f: ProgramFeatureSet): Lines {
  if (!f.fogEnabled) return false;
  const [start, end] = [`${U.fogParams}.x`, `${U.fogParams}.y`];
  const isLinear = f.fogMode === DISPLAY_FLAGS.FOG_LINEAR;
  const isSquared = f.fogMode === DISPLAY_FLAGS.FOG_EXP2;
  return [
    `  float eyeDistance = length(${V.viewVertex}.xyz);`,
    isLinear
      ? `  float fog = (eyeDistance - ${start}) / (${end} - ${start});`
      : [
          `  float fogDepth = ${U.fogColor}.a * max(eyeDistance - ${start}, 0.0);`,
          `  float fog = 1.0 - exp(-fogDepth${isSquared ? ' * fogDepth' : ''});`,
        ],
    `  fog = clamp(fog, ${U.fogParams}.z, ${U.fogParams}.w);`,
    // What only adds its light gets dimmer.
    `  vec3 haze = ${U.outputFormat} == 2.0 ? vec3(0.0) : ${U.fogColor}.rgb;`,
    '  fragColor.rgb = mix(fragColor.rgb, haze, fog);',
  ];
}

/**
 * What a pass has its objects write: the premultiplied colour, its share of the transparency that is accumulated, light
 * that covers nothing, or the full colour for as many samples as alpha says.
 */
export const OUTPUT_FORMATS = { COLOR: 0, WEIGHTED: 1, LIGHT: 2, COVERAGE: 3 };

export const WRITE_COLOR = `
  if (${U.outputFormat} == 0.0) {
    gl_FragColor = fragColor;
  } else if (${U.outputFormat} == 1.0) {${ACCUMULATE}
  } else if (${U.outputFormat} == 2.0) {
    gl_FragColor = vec4(fragColor.rgb, max(fragColor.r, max(fragColor.g, fragColor.b)));
  } else {
    gl_FragColor = vec4(fragColor.rgb / max(fragColor.a, 0.001), fragColor.a);
  }`;

export function output(f: ProgramFeatureSet): Lines {
  return [
    '  fragColor = clamp(fragColor, 0.0, 1.0);',
    '  fragColor.a = max(max(fragColor.r, fragColor.g), max(fragColor.b, fragColor.a));',
    // What shows nothing must not hide what lies behind.
    canHaveHoles(f) && `  if (fragColor.a < ${LEAST_OPACITY}) discard;`,
    f.fragmentShaderFooter ?? WRITE_COLOR,
  ];
}

/**
 * Some GPUs draw shaders that discard much slower: opaque surfaces do without. What has faded to its outline has no hole
 * where it faces the viewer, for around that it hides what lies behind.
 */
function canHaveHoles(f: ProgramFeatureSet): boolean {
  const { clipping, clips, fresnels, layers, opacityModifiers, regionMapShading, vertexColors } = f;
  return (
    opacityModifiers.some(({ valueKind }) => valueKind === 'plain') ||
    vertexColors ||
    regionMapShading ||
    (clipping && clips.fades) ||
    !!(fresnels.alpha ?? fresnels.transparency) ||
    layers.some(({ flags }) => flags & (TEXTURE_FLAGS.alpha | TEXTURE_FLAGS.transparency))
  );
}
