import { StoryChapter } from '../chapters/story-chapter';
import { QuizQuestion } from './quiz-question';

/** The questions of all chapters, in their order. */
export function flattenChapterQuestions(
  chapters: Pick<StoryChapter, 'id' | 'quizQuestions'>[],
): QuizQuestion[] {
  return chapters.flatMap(({ id, quizQuestions }) =>
    (quizQuestions ?? []).map((question) => ({ ...question, chapterId: question.chapterId ?? id })),
  );
}
