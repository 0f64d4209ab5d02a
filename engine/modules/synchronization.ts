import type { ChapterRecord } from '../timeline/chapter-record';
import type { ModuleRecord } from './module-record';

type ObjectProperties = Record<string, Record<string, unknown>>;

/** What each list of objects says of those in it. */
const LISTS = [
  { list: 'showObjects', property: 'shown', read: (value: unknown) => value },
  { list: 'selectObjects', property: 'selected', read: (value: unknown) => value },
  { list: 'pickThroughObjects', property: 'pickable', read: (value: unknown) => !value },
  {
    list: 'labelOccludingObjects',
    property: 'markerOcclusion',
    read: (value: unknown) => (value === true ? 'always' : 'never'),
  },
  { list: 'opacityObjects', property: 'opacity', read: (value: unknown) => value },
] as const;

/** How the chapter wants each object. A list is the chapter's, or else the module's: never a mix of both. */
export function synchronize(chapter: ChapterRecord, module: ModuleRecord): ObjectProperties {
  const synchronization: ObjectProperties = Object.assign(
    Object.create(null),
    chapter.synchronization,
  );
  const set = (objectId: string, property: string, value: unknown) => {
    (synchronization[objectId] ??= {})[property] = value;
  };
  for (const { list, property, read } of LISTS) {
    const objects = chapter[list] ?? module[list] ?? {};
    for (const [objectId, value] of Object.entries(objects)) set(objectId, property, read(value));
  }
  for (const [recipe, objects] of Object.entries(chapter.colorRecipeObjects ?? {})) {
    for (const [objectId, value] of Object.entries(objects ?? {})) set(objectId, recipe, value);
  }
  return synchronization;
}
