/*
 * Joins two stories into one record: the current story gives the frame, and the imported chapters
 * follow its own as guests. The scene graphs are merged first, because the chapters of both sides
 * need to know what the other side adds. Then ids that could clash are replaced, and the same
 * replacements go through to whatever refers to them. `newId` is shared by all these steps and has
 * to give a new id at each call.
 */
import { TweenParticleLookupUtils } from '../../engine-bridge/particles/tween-particle-lookup-utils';
import { ExportType } from '../../shell/environment/enums';
import { makeId } from '../../shell/ids/make-id';
import { ModuleRecord } from '../load/module-record';
import { storyTypeOf } from '../load/story-type-of';
import { QuizQuestion } from '../quiz/quiz-question';
import { adoptChapter } from './adopt-chapter';
import { completeChapters } from './complete-chapters';
import { isSameRecord } from './is-same-record';
import { createParticleLookup, readSystems, separateParticles } from './merge-particles';
import { mergeSceneGraphs } from './merge-scene-graphs';
import { reconcileMergedChapters } from './reconcile-merged-chapters';

const LIBRARIES = ['lights', 'tweens', 'reflections'] as const;

/** The current story with the chapters of the imported one behind its own. */
export function mergeStories(
  current: ModuleRecord,
  currentId: string,
  imported: ModuleRecord,
  importedId: string,
  type: ExportType = ExportType.Bookmark,
  newId: (prefix: string) => string = makeId,
): ModuleRecord {
  const graph = mergeSceneGraphs(current.sceneGraph ?? [], imported.sceneGraph ?? []);
  const { graphsMerged, onlyInCurrent, onlyInImported } = graph;
  // Completing comes before reconciling. The other way round, the hidden ids would give each
  // chapter a `showObjects`, and the story's own map would no longer be taken over.
  const chapters = reconcileMergedChapters(completeChapters(current), graphsMerged, onlyInImported);
  const guest = separateParticles(
    current,
    {
      ...imported,
      chapters: reconcileMergedChapters(completeChapters(imported), graphsMerged, onlyInCurrent),
    },
    newId,
  );
  const recipes = Object.entries(imported.colorRecipes ?? {});
  // Each imported recipe gets a new id, even if its name is free in the current story.
  const recipeIds = new Map(recipes.map(([name]) => [name, newId(`color-recipe-${name}`)]));
  const questions = chapters.flatMap(({ quizQuestions = [] }) => quizQuestions as QuizQuestion[]);
  // With one current chapter the offset is 1, so a path to `chapters[0]` in a guest becomes
  // `chapters[1]`.
  const adoption = {
    offset: chapters.length,
    recipeIds,
    questionIds: new Set(questions.map(({ id }) => id)),
    newId,
  };
  const guests = guest.chapters!.map((chapter) => adoptChapter(chapter, adoption));
  // Pairs of old and new id, matched by index. The guest's particle lookup is still keyed by the
  // old ones and is moved over with these.
  const guestIds = guest.chapters!.map(({ id }, index) => [id, guests[index].id]);

  return {
    ...current,
    assetLibraries: Object.fromEntries(
      LIBRARIES.map((library) => {
        const [own, others] = [current, imported].map((story) => story.assetLibraries?.[library]);
        return [library, unite(own, others)];
      }),
    ),
    chapters: [...chapters, ...guests],
    sceneGraph: graph.sceneGraph,
    customData: {
      ...current.customData,
      particleSystems: [...readSystems(current), ...readSystems(guest)],
      ...adoptTweens(current, imported, newId),
    },
    tags: type === ExportType.Module ? current.tags : [],
    reflections: {
      ...nameReflections(current, currentId),
      ...nameReflections(imported, importedId),
    },
    colorRecipes: {
      ...current.colorRecipes,
      ...Object.fromEntries(recipes.map(([name, recipe]) => [recipeIds.get(name), recipe])),
    },
    stateId: unite([current.stateId ?? []].flat(), [imported.stateId ?? []].flat()),
    tweenParticleLookup: {
      ...createParticleLookup({ ...current, chapters }),
      ...TweenParticleLookupUtils.updateChapterIds(
        createParticleLookup(guest),
        Object.fromEntries(guestIds),
      ),
    },
  };
}

/** The animations that stand in the imported record. Those of the current one keep their place. */
function adoptTweens(
  { customData = {} }: ModuleRecord,
  { customData: guest = {} }: ModuleRecord,
  newId: (prefix: string) => string,
): ModuleRecord['customData'] {
  // A copy, so that the additions below don't reach the current record.
  const adopted: Record<string, object> = { ...customData.importedTweens };
  // For comparison only: the current story's own tweens must count as taken, but they don't belong
  // in `importedTweens`.
  const known = { ...adopted, [customData.tweenId ?? '']: customData.tweens };
  const ownTweens = guest.tweenId && guest.tweens && { [guest.tweenId]: guest.tweens };
  for (const [id, tweens] of Object.entries({ ...guest.importedTweens, ...ownTweens })) {
    // A free id is kept. An id in use with equal tweens is skipped, and with other tweens it is
    // replaced by a new one.
    if (!known[id]) adopted[id] = tweens;
    else if (!isSameRecord(known[id], tweens)) adopted[newId(id)] = tweens;
  }
  return Object.keys(adopted).length ? { importedTweens: adopted } : {};
}

/** Keys that don't name a story get the name of their own. */
function nameReflections({ reflections = {} }: ModuleRecord, storyId: string): object {
  // For a module the last part of the id is enough: `x/heart` turns `sky` into `heart/sky`. Other
  // stories use the whole id.
  const prefix = storyTypeOf(storyId) === ExportType.Module ? storyId.split('/').at(-1) : storyId;
  return Object.fromEntries(
    Object.entries(reflections).map(([key, name]) => [
      key.includes('/') ? key : `${prefix}/${key}`,
      name,
    ]),
  );
}

function unite(own: string[] = [], others: string[] = []): string[] {
  // A set keeps the first place of a value, so the own entries lead: `['m']` and `['m']` give
  // `['m']`.
  return [...new Set([...own, ...others])];
}
