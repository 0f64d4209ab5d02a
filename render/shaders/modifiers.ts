/*
 * Writes the GLSL that changes fragColor after lighting, one step per modifier in list order.
 * COLOR and OPACITY map the same roles to different uniforms, so both kinds share the helpers. A
 * value is either a plain uniform or a Fresnel blend of an edge and a center value, and a range
 * fades its effect towards neutral with the distance from a point. The index n in the list ties
 * the uniforms of declareModifiers to the code that reads them.
 */
import { COLOR_MOD_FLAGS } from '../core/flags';
import type { ColorModifierFeature, ModifierFeature, ProgramFeatureSet } from './feature-set';
import type { Lines } from './glsl';
import { UNIFORMS as U, VARYINGS as V } from './names';

const { SATURATION, BRIGHTNESS, CONTRAST, TINT } = COLOR_MOD_FLAGS;

/** The uniforms of one kind of modifier. */
interface ModifierNames {
  value: (n: number) => string;
  /**
   * The rgb part is the value at the edge, and a goes to the fresnel function as a parameter.
   */
  edge: (n: number) => string;
  center: (n: number) => string;
  power: (n: number) => string;
  rangeCenter: (n: number) => string;
  /**
   * x is the inner radius, y the width of the fade beyond it rather than the outer radius.
   */
  rangeRadius: (n: number) => string;
}

const COLOR: ModifierNames = {
  value: U.colorModification,
  edge: U.colorModFresnelEdge,
  center: U.colorModFresnelCenter,
  power: U.colorModFresnelPower,
  rangeCenter: U.colorModCenter,
  rangeRadius: U.colorModRadius,
};

const OPACITY: ModifierNames = {
  value: U.opacityModification,
  edge: U.opacityModFresnelEdge,
  center: U.opacityModFresnelCenter,
  power: U.opacityModFresnelPower,
  rangeCenter: U.opacityModCenter,
  rangeRadius: U.opacityModRadius,
};

export function declareModifiers(f: ProgramFeatureSet): Lines {
  return [
    f.colorModifiers.map((modifier, n) =>
      declare(COLOR, modifier, n, modifier.kind === TINT ? 'vec3' : 'float'),
    ),
    f.opacityModifiers.map((modifier, n) => declare(OPACITY, modifier, n, 'float')),
  ];
}

function declare(names: ModifierNames, modifier: ModifierFeature, n: number, type: string): Lines {
  const isFresnel = modifier.valueKind !== 'plain';
  return [
    isFresnel
      ? [
          `uniform vec4 ${names.edge(n)};`,
          `uniform vec4 ${names.center(n)};`,
          `uniform float ${names.power(n)};`,
        ]
      : `uniform ${type} ${names.value(n)};`,
    modifier.hasRange && [
      `uniform vec3 ${names.rangeCenter(n)};`,
      `uniform vec2 ${names.rangeRadius(n)};`,
    ],
  ];
}

export function modifyOpacity(f: ProgramFeatureSet): Lines {
  return f.opacityModifiers.map((modifier, n) => {
    const value = getScalar(OPACITY, modifier, n);
    // 1.0 leaves the opacity alone: a value of 0.2 at half range gives 0.6.
    const ranged = modifier.hasRange ? `mix(1.0, ${value}, ${getRangeFactor(OPACITY, n)})` : value;
    return `  fragColor.a *= ${ranged};`;
  });
}

export function modifyColor(f: ProgramFeatureSet): Lines {
  // Without a saturation this is -1 and luminance is not declared. A second declaration in the
  // same scope would not compile.
  const firstSaturation = f.colorModifiers.findIndex(({ kind }) => kind === SATURATION);
  return f.colorModifiers.map((modifier, n) => [
    // All saturations start from the colour that the first one met.
    n === firstSaturation && '  float luminance = dot(fragColor.rgb, vec3(0.3, 0.59, 0.11));',
    applyColorModifier(modifier, n),
  ]);
}

function applyColorModifier(modifier: ColorModifierFeature, n: number): Lines {
  const { kind, hasRange } = modifier;
  const range = hasRange && getRangeFactor(COLOR, n);
  if (kind === TINT) {
    const tint = getTint(modifier, n);
    return `  fragColor.rgb *= ${range ? `mix(vec3(1.0), ${tint}, ${range})` : tint};`;
  }
  const value = getScalar(COLOR, modifier, n);
  if (kind === CONTRAST) {
    // Contrast scales around 0.5, so 1.0 is neutral: a factor of 0.5 turns 1.0 into 0.75.
    const contrast = range ? `mix(1.0, ${value}, ${range})` : value;
    return `  fragColor.rgb = (fragColor.rgb - 0.5) * ${contrast} + 0.5;`;
  }
  // Here 0.0 is neutral, so the range can simply scale the value. A saturation of -1.0 replaces
  // the colour by its luminance.
  const amount = range ? `${value} * ${range}` : value;
  if (kind === SATURATION) return `  fragColor.rgb -= ${amount} * (luminance - fragColor.rgb);`;
  return kind === BRIGHTNESS && `  fragColor.rgb += ${amount};`;
}

function getTint({ valueKind }: ModifierFeature, n: number): string {
  if (valueKind === 'plain') return COLOR.value(n);
  // A scalar Fresnel repeats red, since the tint has to be a vec3.
  const channels = valueKind === 'colorFresnel' ? 'rgb' : 'rrr';
  return `mix(${COLOR.edge(n)}.${channels}, ${COLOR.center(n)}.${channels}, ${getFresnel(COLOR, n)})`;
}

function getScalar(names: ModifierNames, { valueKind }: ModifierFeature, n: number): string {
  if (valueKind === 'plain') return names.value(n);
  return `mix(${names.edge(n)}.r, ${names.center(n)}.r, ${getFresnel(names, n)})`;
}

function getFresnel(names: ModifierNames, n: number): string {
  const [edge, center] = [names.edge(n), names.center(n)];
  // Reads viewEyeVec and viewNormalVec, so the shader around it has to define both.
  return `fresnel(viewEyeVec, viewNormalVec, ${edge}.a, ${center}.a, ${names.power(n)})`;
}

/** 1 inside the inner radius, 0 beyond the outer one. */
function getRangeFactor(names: ModifierNames, n: number): string {
  const distance = `length(${V.worldVertex}.xyz - ${names.rangeCenter(n)})`;
  const radius = names.rangeRadius(n);
  // With x = 17/64 and y = 32/64, a distance of 33/64 gives 1 - 0.5 = 0.5.
  return `(1.0 - clamp((${distance} - ${radius}.x) / ${radius}.y, 0.0, 1.0))`;
}
