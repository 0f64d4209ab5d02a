import { lights as lightLibraries } from '../assets/lights';
import { DEFAULT_LIGHTS } from '../renderer/lights';
import type { ChapterLights } from './chapter-record';

/** The light ids that a chapter switches on. The library "default" stands for the lights that the engine starts with. */
export function unpackChapterLights(lights: ChapterLights | undefined): Record<string, true> {
  const { libraries = ['default'], lights: own = [] } = lights ?? {};
  const ids = libraries.flatMap((library) =>
    library === 'default' ? Object.keys(DEFAULT_LIGHTS) : (lightLibraries.lightIds[library] ?? []),
  );
  const ownIds = own.map((light) => (typeof light === 'string' ? light : (light as any)?.lightId));
  return Object.fromEntries([...ids, ...ownIds.filter(Boolean)].map((id) => [id, true]));
}
