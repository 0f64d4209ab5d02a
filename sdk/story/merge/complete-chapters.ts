import { ChapterRecord, ModuleRecord } from '../load/module-record';

/** What counts for chapters that don't have their own. */
const STORY_LISTS = [
  'showObjects',
  'selectObjects',
  'pickThroughObjects',
  'labelOccludingObjects',
  'opacityObjects',
] as const;

/** Gives the chapters what they take from their story, so that they can go into another one. */
export function completeChapters(story: ModuleRecord): ChapterRecord[] {
  return (story.chapters ?? []).map((chapter) => {
    const complete = { ...chapter };
    for (const list of STORY_LISTS) {
      const objects = chapter[list] ?? story[list];
      if (objects) Object.assign(complete, { [list]: { ...objects } });
    }
    if (!Object.keys(chapter.lights ?? {}).length) {
      complete.lights = { libraries: [...(story.assetLibraries?.lights ?? [])], lights: [] };
    }
    return complete;
  });
}
