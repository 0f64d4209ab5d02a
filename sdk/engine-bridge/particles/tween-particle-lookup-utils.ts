import { TweenParticleLookup } from './engine-particles.model';

export const TweenParticleLookupUtils = {
  addEntryForChapter(
    chapterId: string,
    entries: Record<string, string>,
    lookup: TweenParticleLookup,
  ): TweenParticleLookup {
    return { ...lookup, [chapterId]: { ...lookup[chapterId], ...entries } };
  },

  /** Chapters that the map does not name keep their ids. */
  updateChapterIds(
    lookup: TweenParticleLookup,
    chapterMap: Record<string, string>,
  ): TweenParticleLookup {
    const entries = Object.entries(lookup);
    return Object.fromEntries(entries.map(([id, table]) => [chapterMap[id] ?? id, table]));
  },

  /** The engine finds the systems of tweens by what stands in the story's record. */
  refreshEngineLookup(storyId: string, lookup: TweenParticleLookup): void {
    const record = Orvex.modules.moduleData[storyId];
    if (record) record.tweenParticleLookup = lookup;
  },
};
