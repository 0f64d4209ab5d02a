/*
 * Swaps the beginnings of ids by a map from old to new. All methods rest on `renamespaceValue` and
 * differ in whether they rename keys, values or lists; the inputs are not changed.
 */
import { ModuleRecord } from '../load/module-record';

/** Old beginnings of ids and the new ones. */
export type PrefixMap = Record<string, string>;

type Libraries = NonNullable<ModuleRecord['assetLibraries']>;

/** Gives ids other beginnings. */
export const Renamespace = {
  /** The longest prefixes come first; shorter ones go on with what these have made of it. */
  renamespaceValue(value: string | null | undefined, prefixes: PrefixMap): string {
    // Each prefix gets one turn, so a swap such as `a-` to `b-` and `b-` to `a-` can undo itself.
    // Prefixes of equal length go in the order of the map.
    const longestFirst = Object.entries(prefixes).sort(([a], [b]) => b.length - a.length);
    return longestFirst.reduce(
      (id, [from, to]) => (id.startsWith(from) ? to + id.slice(from.length) : id),
      value ?? '',
    );
  },

  renamespaceKeys<T>(map: Record<string, T>, prefixes: PrefixMap): Record<string, T> {
    // If two ids become the same, the later entry wins.
    const entries = Object.entries(map);
    return Object.fromEntries(
      entries.map(([id, value]) => [Renamespace.renamespaceValue(id, prefixes), value]),
    );
  },

  renamespaceAssetLibrary(libraries: Libraries, prefixes: PrefixMap, apply: boolean): Libraries {
    // The very same object comes back here, not a copy.
    if (!apply) return libraries;
    const rename = (ids: string[] = []) =>
      ids.map((id) => Renamespace.renamespaceValue(id, prefixes));
    const { tweens, reflections } = libraries;
    return { ...libraries, tweens: rename(tweens), reflections: rename(reflections) };
  },

  renamespaceReflections(
    reflections: Record<string, string>,
    prefixes: PrefixMap,
    apply: boolean,
  ): Record<string, string> {
    if (!apply) return reflections;
    const entries = Object.entries(reflections);
    // The key stays, as it is the name that holds the id.
    return Object.fromEntries(
      entries.map(([key, name]) => [key, Renamespace.renamespaceValue(name, prefixes)]),
    );
  },
};
