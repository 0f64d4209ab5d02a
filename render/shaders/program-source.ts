/*
 * Hands out the writers of shader source for an object and shares them between objects with the
 * same hash. A miss in getSource derives the feature set and stores one function per render mode;
 * the text is written when such a function is called. Uses are counted, so each getSource has to
 * be matched by one putSource, and the last of these removes the entry.
 */
import { library } from '../core/library';
import type { Plexora_Display } from '../display/display';
import type { Plexora_Object } from '../display/object';
import type { ShaderSources } from '../gl/program';
import type { RenderMode } from '../types';
import { buildDrawFragmentSource } from './draw-fragment';
import { getFeatureSet, type ProgramFeatureSet } from './feature-set';
import {
  buildDepthFragmentSource,
  buildDrawTextureFragmentSource,
  buildPickFragmentSource,
} from './pick-fragment';
import { buildVertexSource } from './vertex';
import { buildXrayFragmentSource } from './xray-fragment';

/** Write the sources of an object's programs, by render mode. Few modes are ever drawn. */
export type ProgramSources = Record<RenderMode, () => ShaderSources>;

export interface ProgramSourceSet extends ProgramSources {
  hash: string;
  useCount: number;
}

const sets = new Map<string, ProgramSourceSet>();
let wantedPointSize = Infinity;

/** Writes the shaders of all scenes. Objects with one program hash share them. */
export const Plexora_ProgramSourceFactory = {
  getSource(hash: string, display: Plexora_Display, object: Plexora_Object): ProgramSourceSet {
    // On a hit, display and object are not looked at, so the hash has to cover whatever changes
    // the feature set.
    let set = sets.get(hash);
    if (!set) {
      set = { hash, useCount: 0, ...buildSources(getFeatureSet(display, object)) };
      sets.set(hash, set);
    }
    set.useCount++;
    return set;
  },

  putSource(hash: string): void {
    const set = sets.get(hash);
    // An unknown hash is ignored.
    if (set && --set.useCount === 0) sets.delete(hash);
  },

  /** Holds for the sources written from now on. */
  setMaxPointSize(size: number): void {
    wantedPointSize = size;
  },
};

export function buildSources(f: ProgramFeatureSet): ProgramSources {
  const largest = Math.min(wantedPointSize, library.WEBGL_INFO.MAX_POINT_SIZE ?? Infinity);
  // GLSL ES 1.00 doesn't convert int to float by itself, so 64 has to be written as 64.0.
  const maxPointSize = Math.floor(largest).toFixed(1);
  // Builds the text anew on each call; nothing is cached here.
  const write = (mode: RenderMode, buildFragment: (f: ProgramFeatureSet) => string) => () => ({
    vertex: buildVertexSource(f, mode, maxPointSize),
    fragment: buildFragment(f),
  });
  return {
    pick: write('pick', buildPickFragmentSource),
    pickTriangle: write('pickTriangle', (features) => buildPickFragmentSource(features, true)),
    draw: write('draw', buildDrawFragmentSource),
    xray: write('xray', buildXrayFragmentSource),
    depth: write('depth', buildDepthFragmentSource),
    drawTexture: write('drawTexture', buildDrawTextureFragmentSource),
  };
}
