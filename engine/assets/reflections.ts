/*
 * Loads libraries of cube maps and takes them away again. Each entry that passes the check becomes
 * a node that materials can share and, under the same key, a reflection or light map of the scene.
 * The keys of a library are remembered, so that a second load can be turned away and unloading
 * finds both halves of each entry. `init` has to come before the first library.
 */
import type { Node } from '../../render/types';
import { getContentRoot } from '../core/content-root';
import { log } from '../core/log';
import { namespace } from '../core/namespace';
import { renderer } from '../renderer/renderer';
import { isContentPicture } from './content-id';
import { readKnownWord } from './known-word';

interface ReflectionEntry {
  /** Six pictures, by their paths in the library's folder. */
  src?: string[];
  intensity?: number;
  space?: string;
  /** "reflect"; anything else makes a light map. */
  applyTo?: string;
  blendMode?: string;
}

export interface ReflectionRecord {
  /**
   * The word as the file gives it, not brought down to "reflect" or "light"; loading and unloading
   * both compare it with "reflect".
   */
  applyTo: string;
  node: Node;
}

/**
 * Holds only keys of entries that were added; one with a problem is logged and left out.
 */
const keysByLibrary = new Map<string, string[]>();
let libraryNode: Node;

/** Cube maps that surfaces mirror or are lit by. */
export const reflections = {
  /** By library id, "." and name. */
  reflections: Object.create(null) as Record<string, ReflectionRecord>,

  init(): void {
    const config = { type: 'library', data: 'Reflections library' };
    libraryNode = renderer.getLibraryRoot().addNode(config)!;
  },

  parseLibrary(
    libraryId: string,
    entries: Record<string, ReflectionEntry>,
    _config: unknown,
    done: () => void,
  ): void {
    if (keysByLibrary.has(libraryId)) {
      log.warn('Orvex.assets.reflections.parseLibrary', 'library already loaded');
      // The library is there, so whoever waits for it can go on.
      return done();
    }
    const keys: string[] = [];
    keysByLibrary.set(libraryId, keys);
    const [model, name] = libraryId.split('/');
    const folder = `${getContentRoot()}states/${model}/reflections/${name}/`;
    // Entry "sky" of library "m/studio" gets the key "m/studio.sky", and its pictures lie in
    // "states/m/reflections/studio/". One bad entry does not keep the others from loading.
    for (const [entryName, entry] of Object.entries(entries)) {
      const problem = findProblem(entry);
      if (problem) {
        log.error('Orvex.assets.reflections.loader', problem);
        continue;
      }
      const key = `${libraryId}.${entryName}`;
      addReflection(key, folder, entry);
      keys.push(key);
    }
    renderer.compile();
    done();
  },

  unloadLibrary(libraryId: string): void {
    const keys = keysByLibrary.get(libraryId);
    if (!keys) {
      return log.warn('Orvex.assets.reflections.unloadLibrary', 'library not loaded');
    }
    const scene = renderer.getScene();
    for (const key of keys) {
      // Read before the record is deleted: `applyTo` tells in which of the scene's two collections
      // the other half lies.
      const { applyTo, node } = reflections.reflections[key];
      node.destroy();
      if (applyTo === 'reflect') scene.destroyReflection(key);
      else scene.destroyLightmap(key);
      delete reflections.reflections[key];
    }
    keysByLibrary.delete(libraryId);
  },
};

function findProblem(entry: ReflectionEntry | null): string | null {
  // An entry that is null gets the same message as one without pictures, instead of throwing.
  const src = entry?.src;
  if (!src) return 'Reflection property missing: src';
  if (!Array.isArray(src)) return 'Reflection property should be array: src';
  return src.every(isContentPicture) ? null : 'Reflection property leads out of its folder: src';
}

/** It exists twice: for the materials that name it, and for the whole scene. */
function addReflection(key: string, folder: string, entry: ReflectionEntry): void {
  const { applyTo = 'reflect', intensity } = entry;
  const blendMode = readKnownWord(entry.blendMode, ['add', 'multiply'], key);
  const space = readKnownWord(entry.space, ['world', 'view'], key);
  // The version in the query changes the address with each version, so a browser does not show
  // older pictures from its cache.
  const src = entry.src!.map((path) => `${folder}${path}?v=${namespace.VERSION}`);
  const isReflection = applyTo === 'reflect';
  const node = libraryNode.addNode({
    type: 'cubemap',
    applyTo: isReflection ? 'reflect' : 'light',
    ...{ blendMode, space, intensity, src },
  })!;
  reflections.reflections[key] = { applyTo, node };
  const scene = renderer.getScene();
  if (isReflection) scene.createReflection(key, { src, intensity, space });
  else scene.createLightmap(key, { src, intensity, space });
}
