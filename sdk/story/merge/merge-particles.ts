/*
 * Keeps the particle systems of two stories apart, and works out which system a tween's name means
 * in a chapter. `separateParticles` comes first: it changes clashing ids in the imported systems,
 * in the id lists of the chapters and in the stored lookup alike. `createParticleLookup` then
 * reads a story by those ids, so for the imported one it needs the returned record, not the one
 * passed in.
 */
import { ParticleSystemConfig } from '../../engine-bridge/engine-types';
import { TweenParticleLookup } from '../../engine-bridge/particles/engine-particles.model';
import { ParticleIds } from '../../engine-bridge/particles/particle-ids';
import { ChapterRecord, ModuleRecord } from '../load/module-record';

type IdGenerator = (prefix: string) => string;

/**
 * Keeps the systems of both stories apart: an imported one whose id is taken gets another. Returns the imported story
 * with its new ids.
 */
export function separateParticles(
  current: ModuleRecord,
  imported: ModuleRecord,
  newId: IdGenerator,
): ModuleRecord {
  const taken = new Set(readSystems(current).map(({ id }) => id));
  const newIds = new Map<string, string>();
  const particleSystems = readSystems(imported).map((system) => {
    const { id = '' } = system;
    // Built from the root of the old id, because `indexByRoot` files systems by root. `newIds`
    // fills up here, so this has to run before `rename` is used on chapters and lookups.
    if (taken.has(id)) newIds.set(id, newId(ParticleIds.getParticleIdRoot(id)));
    return newIds.has(id) ? { ...system, id: newIds.get(id) } : system;
  });
  const rename = (id: string) => newIds.get(id) ?? id;
  const lookups = Object.entries(imported.tweenParticleLookup ?? {});
  return {
    ...imported,
    customData: { ...imported.customData, particleSystems },
    chapters: imported.chapters!.map((chapter) => ({
      ...chapter,
      customData: {
        ...chapter.customData,
        particleSystems: readIds(chapter).map(rename),
      },
    })),
    tweenParticleLookup: Object.fromEntries(
      lookups.map(([chapterId, table]) => [chapterId, mapValues(table, rename)]),
    ),
  };
}

/** Which system tweens mean in each chapter: its own, or else one of its story. */
export function createParticleLookup(story: ModuleRecord): TweenParticleLookup {
  const ofStory = indexByRoot(readSystems(story).map(({ id = '' }) => id));
  const tables = story.chapters!.map((chapter) => {
    const stored = story.tweenParticleLookup?.[chapter.id!];
    const ids = readIds(chapter);
    // Later spreads win: stored entries over the chapter's ids, these over the story's. If
    // `blood-1` and `blood-2` share the root `blood`, `indexByRoot` keeps `blood-2`, and a stored
    // `{ blood: 'blood-1' }` overrules it. Without ids and a stored table, a chapter gets no table
    // at all.
    const table = ids.length || stored ? { ...ofStory, ...indexByRoot(ids), ...stored } : {};
    return [chapter.id!, table] as const;
  });
  return Object.fromEntries(tables.filter(([, table]) => Object.keys(table).length));
}

export function readSystems({ customData }: ModuleRecord): ParticleSystemConfig[] {
  return customData?.particleSystems ?? [];
}

function readIds({ customData }: ChapterRecord): string[] {
  return customData?.particleSystems ?? [];
}

function indexByRoot(ids: string[]): Record<string, string> {
  return Object.fromEntries(ids.map((id) => [ParticleIds.getParticleIdRoot(id), id]));
}

function mapValues(table: Record<string, string>, change: (value: string) => string) {
  return Object.fromEntries(Object.entries(table).map(([key, value]) => [key, change(value)]));
}
