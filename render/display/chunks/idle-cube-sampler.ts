import { library } from '../../core/library';
import type { Program } from '../../gl/program';

/**
 * Points a cube sampler that has no texture yet at a unit that no other sampler uses: two kinds of samplers on one unit
 * keep the whole object from being drawn.
 */
export function setCubeSamplerIdle(program: Program, name: string): void {
  const location = program.samplers[name];
  if (location) program.gl.uniform1i(location, library.WEBGL_INFO.MAX_TEXTURE_UNITS! - 1);
}
