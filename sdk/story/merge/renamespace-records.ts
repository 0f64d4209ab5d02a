/*
 * Applies the prefix changes of `Renamespace` to the places in a story that hold object ids: scene
 * nodes, chapter maps, hotspots, labels, layers and textures. Some functions return copies and
 * others write to the records they get, so a caller must know which kind it uses.
 * `renamespaceStory` clones the story first and can then use both kinds on the clone.
 */
import { ParticleSystemConfig } from '../../engine-bridge/engine-types';
import { ChapterVisibilityLayers, TimelineMapEntry } from '../chapters/story-chapter';
import { ErrandType, StoryLabel } from '../labels/story-label';
import { ChapterRecord, ModuleRecord } from '../load/module-record';
import { NodeRecord } from '../writer/scene-object-serializer';
import { PrefixMap, Renamespace } from './renamespace';

type StoredLayers = ChapterVisibilityLayers['src'];
type Stored<T> = T | null | undefined;

// Give the ids that records hold other beginnings.

export function renamespaceChapter(chapter: ChapterRecord, prefixes: PrefixMap) {
  // Returns just these four maps, to be laid over the chapter by the caller. A map that the
  // chapter lacks comes back empty.
  const { showObjects, selectObjects, pickThroughObjects, synchronization } = chapter;
  return {
    showObjects: Renamespace.renamespaceKeys(showObjects ?? {}, prefixes),
    selectObjects: Renamespace.renamespaceKeys(selectObjects ?? {}, prefixes),
    pickThroughObjects: Renamespace.renamespaceKeys(pickThroughObjects ?? {}, prefixes),
    synchronization: Renamespace.renamespaceKeys(synchronization ?? {}, prefixes),
  };
}

export function renamespaceLabels(labels: Stored<StoryLabel[]>, prefixes: PrefixMap): StoryLabel[] {
  // Labels, states and changed errands are copied. The value of an errand is an object id only for
  // `flyToObject`; other errands are passed on as they are, even if their value begins with a
  // prefix.
  return (labels ?? []).map((label) => ({
    ...label,
    ...(label.objectId && { objectId: Renamespace.renamespaceValue(label.objectId, prefixes) }),
    states: label.states.map((state) => ({
      ...state,
      errands: state.errands.map((errand) =>
        errand.type === ErrandType.flyToObject
          ? { ...errand, value: Renamespace.renamespaceValue(errand.value, prefixes) }
          : errand,
      ),
    })),
  }));
}

/** In place. The lookup knows whole ids. */
export function renamespaceTimelineMap(
  entries: Stored<TimelineMapEntry[]>,
  lookup: Record<string, string>,
): TimelineMapEntry[] {
  for (const { data } of entries ?? []) {
    // `hasOwn` keeps a timeline called `constructor`, say, from picking up an inherited member.
    // Ids that the lookup doesn't have stay.
    if (Object.hasOwn(lookup, data.timeline)) data.timeline = lookup[data.timeline];
  }
  return entries ?? [];
}

/** In place. */
export function renamespaceObjectIds<T extends { objectId?: string }>(
  records: Stored<T[]>,
  prefixes: PrefixMap,
): T[] {
  for (const record of records ?? []) {
    if (record.objectId) record.objectId = Renamespace.renamespaceValue(record.objectId, prefixes);
  }
  // The same array that came in, or a new empty one if there was none.
  return records ?? [];
}

export function renamespaceObjectProperties(
  properties: Stored<{ xray?: Record<string, unknown>; highlight?: Record<string, unknown> }>,
  prefixes: PrefixMap,
) {
  // Without properties the result has no members, whereas otherwise both maps are there, if need
  // be empty.
  if (!properties) return {};
  return {
    xray: Renamespace.renamespaceKeys(properties.xray ?? {}, prefixes),
    highlight: Renamespace.renamespaceKeys(properties.highlight ?? {}, prefixes),
  };
}

export function renamespaceVisibilityLayers(
  stored: StoredLayers,
  prefixes: PrefixMap,
): StoredLayers {
  // `stored` itself must exist; `renamespaceStory` checks that before it calls.
  if (!stored.layers) return { ...stored };
  const rename = (id: string) => Renamespace.renamespaceValue(id, prefixes);
  const layers = stored.layers.map((layer) => ({
    ...layer,
    objectIds: layer.objectIds.map(rename),
  }));
  return { ...stored, layers };
}

export function renamespaceParticleTextures(
  customData: ModuleRecord['customData'] | null,
  prefixes: PrefixMap,
): ParticleSystemConfig[] {
  // Gives back the systems alone, not the custom data around them. A system without textures keeps
  // `undefined` there.
  return (customData?.particleSystems ?? []).map((system) => ({
    ...system,
    textures: system.textures?.map((texture) => ({
      ...texture,
      src: Renamespace.renamespaceValue(texture.src, prefixes),
    })),
  }));
}

/** A copy of the story in which the objects have other ids. Those of assets stay. */
export function renamespaceStory(story: ModuleRecord, prefixes: PrefixMap): ModuleRecord {
  // `renamespaceObjectIds` and the loops below write in place, so without the clone they would
  // change the caller's story.
  const renamed = structuredClone(story);
  for (const root of renamed.sceneGraph ?? []) renameNode(root, prefixes);
  for (const chapter of renamed.chapters ?? []) {
    const layers = chapter['visibilityLayers'] as StoredLayers | undefined;
    // This is the clone's own object where there is one, so the assignments below reach the
    // chapter. The recipe names stay, and the object ids under them change.
    const recipes = chapter.colorRecipeObjects ?? {};
    for (const [name, objects] of Object.entries(recipes)) {
      recipes[name] = Renamespace.renamespaceKeys(objects, prefixes);
    }
    Object.assign(chapter, renamespaceChapter(chapter, prefixes), {
      hotspots: renamespaceObjectIds(chapter.hotspots as { objectId?: string }[], prefixes),
      ...(layers && { visibilityLayers: renamespaceVisibilityLayers(layers, prefixes) }),
    });
    // Other members, such as the list in `particleSystems`, are left alone because they are no
    // strings under an errand key.
    for (const [key, value] of Object.entries(chapter.customData ?? {})) {
      // Where a label's flight leads to an object.
      const isObjectId = key.startsWith('errand') && typeof value === 'string';
      if (isObjectId) chapter.customData![key] = Renamespace.renamespaceValue(value, prefixes);
    }
  }
  return renamed;
}

function renameNode(node: NodeRecord, prefixes: PrefixMap): void {
  // Wrapped in a list to reuse the helper, which writes to the node itself, so its result isn't
  // needed.
  renamespaceObjectIds([node], prefixes);
  for (const part of node.objects ?? []) renameNode(part, prefixes);
}
