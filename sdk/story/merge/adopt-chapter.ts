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
  const recipes = Object.entries(chapter.colorRecipeObjects ?? {});
  const questions = chapter['quizQuestions'] as QuizQuestion[] | undefined;
  const hotspots = chapter.hotspots as EngineHotspot[] | undefined;
  return {
    ...chapter,
    id: newId('chapter'),
    ...(recipes.length && {
      colorRecipeObjects: Object.fromEntries(
        recipes.flatMap(([name, objects]) => {
          const id = recipeIds.get(name);
          return id ? [[id, objects]] : [];
        }),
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
