import { lights as lightLibraries } from '../assets/lights';
import { DEFAULT_LIGHTS } from '../renderer/lights';
import type { ChapterLights } from './chapter-record';

/** The light ids that a chapter switches on. The library "default" stands for the lights that the engine starts with. */
export function unpackChapterLights(lights: ChapterLights | undefined): Record<string, true> {
  const libraries = lights?.libraries ?? ['default'];
  const own = lights?.lights ?? [];
  const defaultIds = Object.keys(DEFAULT_LIGHTS);
  const ids = libraries.flatMap((library) =>
    library === 'default' ? defaultIds : (lightLibraries.lightIds[library] ?? []),
  );
  const ownIds = own.map((light) => (typeof light === 'string' ? light : (light as any)?.lightId));
  const all = [...ids, ...ownIds.filter(Boolean)];
  // Without its libraries, the scene would be black.
  const isDark = libraries.length > 0 && !all.length;
  return Object.fromEntries((isDark ? defaultIds : all).map((id) => [id, true]));
}
