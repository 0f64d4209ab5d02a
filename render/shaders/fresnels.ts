/*
 * Builds the GLSL that varies a value with the angle of view. `declareFresnels` supplies the
 * function and the uniforms of each slot in use; the other builders write statements that call it,
 * and these expect `viewEyeVec` and `viewNormalVec` to be set beforehand.
 */
import { TEXTURE_FLAGS } from '../core/flags';
import type { ProgramFeatureSet } from './feature-set';
import type { Lines } from './glsl';
import { FRESNEL_KINDS, UNIFORMS as U, type FresnelSlot } from './names';

/** From 0 where the surface is seen edge-on to 1 where it faces the viewer. */
const FRESNEL = `
float fresnel(vec3 eye, vec3 normal, float edgeBias, float centerBias, float power) {
  float facing = (abs(dot(eye, normal)) - edgeBias) / (centerBias - edgeBias);
  return pow(clamp(facing, 0.0, 1.0), power);
}`;

export function declareFresnels(f: ProgramFeatureSet): Lines {
  const slots = (Object.keys(FRESNEL_KINDS) as FresnelSlot[]).filter(
    (slot) => f.fresnels[slot] !== undefined,
  );
  return [
    usesFresnels(f) && FRESNEL,
    slots.map((slot) => [
      `uniform vec4 ${U.fresnelCenterColor(slot)};`,
      `uniform vec4 ${U.fresnelEdgeColor(slot)};`,
      `uniform float ${U.fresnelPower(slot)};`,
    ]),
  ];
}

/**
 * Modifiers can need the function even when no slot is filled.
 */
export function usesFresnels(f: ProgramFeatureSet): boolean {
  return (
    Object.keys(f.fresnels).length > 0 ||
    f.colorModScalarFresnel ||
    f.colorModColorFresnel ||
    f.opacityModScalarFresnel
  );
}

/** Multiplies the variable by the fresnel, or adds it. */
export function applyFresnel(
  f: ProgramFeatureSet,
  slot: FresnelSlot,
  variable: string,
  channels: 'rgb' | 'r' | 'b',
): Lines {
  const blendMode = f.fresnels[slot];
  if (!blendMode) return false;
  const [edge, center] = [U.fresnelEdgeColor(slot), U.fresnelCenterColor(slot)];
  // The alphas of the two colours hold the biases. With 0.2 at the edge, 1.0 at the centre and a
  // power of 2, a dot product of 0.6 gives 0.5 squared, or 0.25.
  const amount = `fresnel(viewEyeVec, viewNormalVec, ${edge}.a, ${center}.a, ${U.fresnelPower(slot)})`;
  const operator = blendMode === TEXTURE_FLAGS.add ? '+' : '*';
  return `  ${variable} ${operator}= mix(${edge}.${channels}, ${center}.${channels}, ${amount});`;
}

/** Alpha and transparency are two sides of one value, which is kept as transparency. */
export function applyTransparencyFresnels(f: ProgramFeatureSet): Lines {
  // Each fresnel works on what the one before left: transparency 0.4 is alpha 0.6, halved to 0.3;
  // transparency 0.7 is then halved to 0.35, and alpha ends at 0.65.
  return [
    '  alpha = 1.0 - transparency;',
    applyFresnel(f, 'alpha', 'alpha', 'r'),
    '  transparency = 1.0 - alpha;',
    applyFresnel(f, 'transparency', 'transparency', 'r'),
    '  alpha = 1.0 - transparency;',
  ];
}
