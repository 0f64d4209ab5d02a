/*
 * Generates the GLSL that samples texture layers and mixes them into surface values such as
 * occlusion, colour, transparency and the normal in the view. One exported function yields the
 * global declarations and helpers, the other the statements for main, and both go by the same
 * feature set so that their names match. Layers run in order and share the GLSL locals uv and
 * texel. A bit mask, `seen`, carries which targets earlier layers have touched, which decides
 * between replacing and blending. The surrounding shader must supply the surface variables, the
 * view varyings and sRGBToLinear.
 */
import { TEXTURE_FLAGS } from '../core/flags';
import { log } from '../core/log';
import type { LayerFeature, ProgramFeatureSet } from './feature-set';
import type { Lines } from './glsl';
import { UNIFORMS as U, VARYINGS as V } from './names';

/** A value of the surface that layers change. */
interface Target {
  /**
   * The bit that a layer must carry to change this target, and the bit looked up in `seen`.
   */
  flag: number;
  variable: string;
  /** Of the texel. */
  channels: string;
  applies: (f: ProgramFeatureSet) => boolean;
}

const always = () => true;

/**
 * One layer can feed several of these from a single texel. Transparency and normals are not listed
 * because they blend by rules of their own.
 */
const TARGETS: Target[] = [
  { flag: TEXTURE_FLAGS.occlusion, variable: 'occlusion', channels: 'r', applies: always },
  {
    flag: TEXTURE_FLAGS.specular,
    variable: 'specular',
    channels: 'r',
    applies: (f) => f.phong && f.normals,
  },
  { flag: TEXTURE_FLAGS.shine, variable: 'shine', channels: 'r', applies: (f) => f.phong },
  { flag: TEXTURE_FLAGS.metallic, variable: 'metallic', channels: 'r', applies: (f) => f.metallic },
  {
    flag: TEXTURE_FLAGS.roughness,
    variable: 'roughness',
    channels: 'r',
    applies: (f) => f.metallic,
  },
  { flag: TEXTURE_FLAGS.baseColor, variable: 'color', channels: 'rgb', applies: always },
  { flag: TEXTURE_FLAGS.emit, variable: 'emitColor', channels: 'rgb', applies: always },
];

/** Where there is none the first coordinate is -1, or nearly so after the GPU has carried it across the triangle. */
export const HAS_PAINT = 'abs(uv.x + 1.0) > 0.01';

/**
 * Both kinds write the GLSL variable transparency, so they count as one target when the first
 * layer is sought.
 */
const TRANSPARENCY = TEXTURE_FLAGS.alpha | TEXTURE_FLAGS.transparency;
/**
 * The conversion from sRGB works on the whole texel, so it reaches all targets of a layer that has
 * either flag.
 */
const GAMMA_CODED = TEXTURE_FLAGS.baseColor | TEXTURE_FLAGS.emit;

/** The normal of a map that keeps only two of its components. */
const UNPACK_SWIZZLED = `
vec3 unpackSwizzled(vec4 texel) {
  vec2 xy = texel.ag * 2.0 - 1.0;
  return vec3(xy, sqrt(max(1.0 - dot(xy, xy), 0.0)));
}`;

/**
 * The way on the surface, in the view, in which the second coordinate grows while the first stays. Worked out from how
 * they change across the screen: a mirrored half of a body may share its map with the other.
 */
const ALONG_SECOND = `
vec3 alongSecond(vec2 uv) {
  vec2 right = dFdx(uv);
  vec2 up = dFdy(uv);
  vec3 way = dFdy(${V.viewVertex}.xyz) * right.s - dFdx(${V.viewVertex}.xyz) * up.s;
  return right.s * up.t < right.t * up.s ? -way : way;
}`;

/** Turns a map's normal into the view. */
const PERTURB = `
vec3 perturb(vec3 mapNormal, vec2 uv) {
  vec3 s = normalize(alongSecond(uv.ts));
  vec3 t = normalize(alongSecond(uv));
  return normalize(mat3(s, t, normalize(${V.viewNormal})) * mapNormal);
}`;

export function declareTextureLayers(f: ProgramFeatureSet): Lines {
  if (!f.texturing) return false;
  // GLSL wants a function declared before its use, so alongSecond precedes perturb.
  // derivativeTangents therefore needs derivatives set too, and the varyings that these helpers
  // read must be declared earlier in the shader.
  return [
    f.normalMap && f.swizzledNormals && UNPACK_SWIZZLED,
    f.normalMap && f.normals && f.derivatives && ALONG_SECOND,
    f.normalMap && f.normals && (f.derivativeTangents ? PERTURB : `varying vec3 ${V.tangent};`),
    Array.from({ length: f.numUVs }, (_, n) => `varying vec2 ${V.uvCoord(n)};`),
    f.layers.map(({ hasMatrix }, n) => [
      `uniform sampler2D ${U.sampler(n)};`,
      hasMatrix && `uniform mat4 ${U.layerMatrix(n)};`,
      `uniform float ${U.layerBlendFactor(n)};`,
    ]),
    f.points &&
      f.pointUVTranslate && [
        `uniform vec2 ${U.pointUVScale};`,
        `varying vec2 ${V.pointUVTranslate};`,
      ],
    f.points && f.pointScaleRotation && `varying float ${V.pointRotation};`,
  ];
}

export function applyTextureLayers(f: ProgramFeatureSet): Lines {
  if (!f.texturing) return false;
  // The first layer on a target replaces what is there, whatever its blend mode.
  let seen = 0;
  // The index counts skipped layers too, so it still matches the sampler declared for the layer.
  const layers = f.layers.map((layer, n) => {
    const uv = getCoordinates(f, layer);
    // A skipped layer leaves `seen` alone, so the next one on its target still counts as the
    // first.
    if (!uv) return false;
    const lines = applyLayer(f, layer, n, uv, seen);
    // Updated after the layer's own lines are built. An alpha layer marks transparency as well, so
    // a transparency layer after it blends with its result and does not replace it.
    seen |= layer.flags & TRANSPARENCY ? layer.flags | TRANSPARENCY : layer.flags;
    return lines;
  });
  // The layers read pointUV and tangentFrame, so the lines that declare these come before them.
  return [
    f.points && getPointCoordinates(f),
    f.normals && f.normalMap && !f.derivativeTangents && getTangentFrame(f),
    '  vec2 uv;',
    '  vec4 texel;',
    layers,
    // Maps that are faded out entirely leave nothing.
    f.normals &&
      f.normalMap && [
        `  if (viewNormalVec == vec3(0.0)) viewNormalVec = ${V.viewNormal};`,
        '  viewNormalVec = normalize(viewNormalVec);',
      ],
  ];
}

/**
 * With one set of coordinates, a layer that asks for index 1 gets pointUV on points; on other
 * geometry it gets null and a warning.
 */
function getCoordinates(f: ProgramFeatureSet, { uvLayerIdx }: LayerFeature): string | null {
  if (uvLayerIdx < f.numUVs) return V.uvCoord(uvLayerIdx);
  if (f.points) return 'pointUV';
  const problem = `geometry has no UV coordinates for layer ${uvLayerIdx}`;
  log.warn(`Texture layer applyTo='uv' but ${problem}`);
  return null;
}

/**
 * Flips the point's downward y, moves the result into a cell of the sheet, then turns it about the
 * cell's centre. With scale 0.25 and translation (0.5, 0), the middle of the point lands on
 * (0.625, 0.125), which is also pointCenter.
 */
function getPointCoordinates(f: ProgramFeatureSet): Lines {
  return [
    '  vec2 pointUV = vec2(gl_PointCoord.x, 1.0 - gl_PointCoord.y);',
    '  vec2 pointCenter = vec2(0.5);',
    f.pointUVTranslate && [
      `  pointCenter = ${V.pointUVTranslate} + 0.5 * ${U.pointUVScale};`,
      `  pointUV = pointUV * ${U.pointUVScale} + ${V.pointUVTranslate};`,
    ],
    f.pointScaleRotation && [
      `  float cosine = cos(${V.pointRotation});`,
      `  float sine = sin(${V.pointRotation});`,
      '  vec2 turned = mat2(cosine, -sine, sine, cosine) * (pointUV - pointCenter);',
      // In the corners of its square, a turned picture would show those beside it on its sheet.
      `  vec2 halfCell = 0.5 * ${f.pointUVTranslate ? U.pointUVScale : 'vec2(1.0)'};`,
      '  if (any(greaterThan(abs(turned), halfCell))) discard;',
      '  pointUV = turned + pointCenter;',
    ],
  ];
}

/**
 * Without a tangent the first two columns are zero, as normalizing a zero vector is undefined. A
 * map normal of (0.6, 0, 0.8) then gives 0.8 times the surface normal, and the closing normalize
 * restores its length.
 */
function getTangentFrame({ derivatives, numUVs }: ProgramFeatureSet): Lines {
  // The vertex stage passes the tangent on in model space. With w at 0 the matrices turn it
  // without moving it.
  const worldTangent = `(${U.modelMatrix} * vec4(${V.tangent}, 0.0))`;
  return [
    `  vec3 viewTangent = (${U.viewMatrix} * ${worldTangent}).xyz;`,
    // There is none where a triangle lies on a single texel.
    '  bool hasTangent = dot(viewTangent, viewTangent) > 0.0;',
    `  vec3 viewBitangent = cross(${V.viewNormal}, viewTangent);`,
    derivatives &&
      numUVs > 0 &&
      `  if (dot(viewBitangent, alongSecond(${V.uvCoord(0)})) < 0.0) viewBitangent = -viewBitangent;`,
    '  mat3 tangentFrame = mat3(',
    '    hasTangent ? normalize(viewTangent) : vec3(0.0),',
    '    hasTangent ? normalize(viewBitangent) : vec3(0.0),',
    `    normalize(${V.viewNormal})`,
    '  );',
  ];
}

function applyLayer(
  f: ProgramFeatureSet,
  layer: LayerFeature,
  n: number,
  uv: string,
  seen: number,
): Lines {
  const { flags, hasMatrix, compressed } = layer;
  const factor = U.layerBlendFactor(n);
  const isSwizzled = (flags & TEXTURE_FLAGS.swizzledNormals) !== 0;
  const isNormalMap = (flags & TEXTURE_FLAGS.normals) !== 0;
  const isGammaCoded = (flags & GAMMA_CODED) !== 0 && (f.metallic || f.gammaInputPhong);
  // Swizzled maps are stored the other way up.
  const isMirrored = isNormalMap && isSwizzled && !compressed;
  // The flip stays inside the lookup, so uv keeps its value for the derivatives that perturb
  // takes. A compressed swizzled map is turned once, by the uv.y line below.
  const texel = `texture2D(${U.sampler(n)}, ${isMirrored ? 'vec2(uv.x, 1.0 - uv.y)' : 'uv'})`;
  return [
    `  uv = ${uv};`,
    hasMatrix && `  uv = (${U.layerMatrix(n)} * vec4(uv, 1.0, 1.0)).xy;`,
    compressed && '  uv.y = 1.0 - uv.y;',
    `  texel = ${isGammaCoded ? `sRGBToLinear(${texel})` : texel};`,
    applyTransparency(flags, factor, seen),
    TARGETS.filter(({ flag, applies }) => flags & flag && applies(f)).map((target) =>
      applyToTarget(target, flags, factor, seen),
    ),
    isNormalMap && f.normals && applyNormalMap(f, flags, factor, isSwizzled, seen),
  ];
}

function applyToTarget(
  { flag, variable, channels }: Target,
  flags: number,
  factor: string,
  seen: number,
): Lines {
  const isConditional = (flags & TEXTURE_FLAGS.conditionalAlpha) !== 0;
  // Here the texel's own alpha weighs the colour, whatever `seen` and the blend mode say. With
  // alpha 0.5 and factor 1, half of the earlier colour remains.
  if (flag === TEXTURE_FLAGS.baseColor && isConditional) {
    return `  if (${HAS_PAINT}) color = mix(color, texel.rgb, texel.a * ${factor});`;
  }
  return blend(variable, `texel.${channels}`, factor, flags, !(seen & flag));
}

/**
 * Later alpha layers blend as opacity, not as transparency. Multiplying transparency 0.5 by a
 * texel of 0.5 at factor 1 takes alpha from 0.5 to 0.25, so transparency ends at 0.75. The
 * variable alpha must already exist in main. If both flags are set, alpha wins.
 */
function applyTransparency(flags: number, factor: string, seen: number): Lines {
  const isFirst = !(seen & TRANSPARENCY);
  if (flags & TEXTURE_FLAGS.alpha) {
    if (isFirst) return `  transparency = mix(transparency, 1.0 - texel.r, ${factor});`;
    return [
      '  alpha = 1.0 - transparency;',
      blend('alpha', 'texel.r', factor, flags, false),
      '  transparency = 1.0 - alpha;',
    ];
  }
  const isTransparency = (flags & TEXTURE_FLAGS.transparency) !== 0;
  return isTransparency && blend('transparency', 'texel.r', factor, flags, isFirst);
}

/**
 * A factor of 0 leaves the variable unchanged in each mode. A later layer with no blend flag adds
 * no line.
 */
function blend(variable: string, value: string, factor: string, flags: number, isFirst: boolean) {
  if (isFirst || flags & TEXTURE_FLAGS.over) {
    return `  ${variable} = mix(${variable}, ${value}, ${factor});`;
  }
  if (flags & TEXTURE_FLAGS.multiply) {
    // Factor 0.5 and value 0.2 multiply by 1 - 0.5 * 0.8 = 0.6.
    return `  ${variable} *= 1.0 - ${factor} * (1.0 - ${value});`;
  }
  return flags & TEXTURE_FLAGS.add ? `  ${variable} += ${factor} * ${value};` : false;
}

function applyNormalMap(
  f: ProgramFeatureSet,
  flags: number,
  factor: string,
  isSwizzled: boolean,
  seen: number,
): Lines {
  const mapNormal = isSwizzled ? 'unpackSwizzled(texel)' : 'texel.rgb * 2.0 - 1.0';
  const normal = f.derivativeTangents
    ? `perturb(${mapNormal}, uv)`
    : `tangentFrame * normalize(${mapNormal})`;
  // Anything but add is mixed in, multiply included.
  if (!(flags & TEXTURE_FLAGS.add)) {
    return `  viewNormalVec = mix(viewNormalVec, ${normal}, ${factor});`;
  }
  // The first added map assigns, so the starting normal does not count. At factor 0 this leaves a
  // zero vector, which applyTextureLayers replaces with the surface normal.
  const isFirst = !(seen & TEXTURE_FLAGS.normals);
  return `  viewNormalVec ${isFirst ? '=' : '+='} (${normal}) * ${factor};`;
}
