import { EngineHotspot } from '../labels/engine-hotspot';
import { ChapterRecord } from '../load/module-record';
import { QuizQuestion } from '../quiz/quiz-question';

/** What has got another id or place on the way into the other story. */
export interface Adoption {
  /** How many chapters come before the first that is imported. */
  offset: number;
  recipeIds: ReadonlyMap<string, string>;
  /** Ids of questions that are taken. */
  questionIds: ReadonlySet<string>;
  newId: (prefix: string) => string;
}

/** The chapter as the other story can hold it, under a new id. */
export function adoptChapter(chapter: ChapterRecord, adoption: Adoption): ChapterRecord {
  const { newId, offset, questionIds, recipeIds } = adoption;
  const { colorRecipeObjects = {}, synchronization } = chapter;
  /** Leaves out recipes that the imported story doesn't have: the other one may have another of that name. */
  const renameRecipes = <T>(record: Record<string, T>): Record<string, T> =>
    Object.fromEntries(
      Object.entries(record).flatMap(([name, value]) => {
        const id = recipeIds.get(name) ?? (Object.hasOwn(colorRecipeObjects, name) ? null : name);
        return id ? [[id, value]] : [];
      }),
    );
  const questions = chapter['quizQuestions'] as QuizQuestion[] | undefined;
  const hotspots = chapter.hotspots as EngineHotspot[] | undefined;
  return {
    ...chapter,
    id: newId('chapter'),
    ...(chapter.colorRecipeObjects && { colorRecipeObjects: renameRecipes(colorRecipeObjects) }),
    // Written stories name the recipes with each object again.
    ...(synchronization && {
      synchronization: Object.fromEntries(
        Object.entries(synchronization).map(([id, entry]) => [id, renameRecipes(entry)]),
      ),
    }),
    ...(questions && {
      quizQuestions: questions.map((question) =>
        questionIds.has(question.id) ? { ...question, id: newId('question') } : question,
      ),
    }),
    ...(hotspots && { hotspots: hotspots.map((hotspot) => movePaths(hotspot, offset)) }),
  };
}

/** Paths such as "chapters[2].flyTo" count the chapters of the whole story. */
function movePaths(hotspot: EngineHotspot, offset: number): EngineHotspot {
  const move = (path: string) =>
    path.replace(/\bchapters\[(\d+)\]/g, (_, index) => `chapters[${+index + offset}]`);
  const { actions, actionSrc } = hotspot;
  return {
    ...hotspot,
    ...(actions && { actions: actions.map(move) }),
    ...(actionSrc && { actionSrc: move(actionSrc) }),
  };
}
