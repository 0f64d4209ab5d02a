/*
 * Turns a texture layer's config into the numbers that its core keeps. Both readers report an
 * unsupported value through `reject` and, should that call return, still give a number to go on
 * with.
 */
import { errors, Plexora_error } from '../core/errors';
import { TEXTURE_BLEND_MODES, TEXTURE_FLAGS, TEXTURE_TARGETS } from '../core/flags';
import type { NodeConfig } from '../types';

/** What a texture layer applies to and how, as bits of `TEXTURE_FLAGS`. */
export function readFlags(config: NodeConfig): number {
  // Null falls back to the default just as a missing value does.
  const applyTo = config['applyTo'] || 'baseColor';
  const target = TEXTURE_TARGETS.get(applyTo);
  const blendMode = TEXTURE_BLEND_MODES.get(config['blendMode'] || 'multiply');
  if (target === undefined) reject(`texture applyTo value is unsupported: ${applyTo}`);
  if (blendMode === undefined) {
    reject("texture layer blendMode value is unsupported - should be either 'add' or 'multiply'");
  }
  return (
    (target ?? 0) |
    (blendMode ?? 0) |
    (config['swizzledNormals'] ? TEXTURE_FLAGS.swizzledNormals : 0)
  );
}

/** Which set of texture coordinates "uv", "uv1" and so on stand for. */
export function readUVLayer(applyFrom: string): number {
  if (!applyFrom.startsWith('uv')) {
    reject("texture applyFrom value is unsupported - should be 'uv<index>'");
  }
  if (applyFrom === 'uv') return 0;
  // The two dots skip the prefix, so 'uv12' gives '12' and then 12, while 'uvx' has no digits
  // there and gives no match.
  const index = /^..(\d+)/.exec(applyFrom)?.[1];
  if (!index) reject("texture applyFrom value invalid - should be 'uv<index>'");
  return Number(index ?? 0);
}

function reject(message: string): void {
  Plexora_error.fatalError(errors.NODE_CONFIG_EXPECTED, message);
}
