import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { GradientBackground } from '../shell/colors/gradient-background';
import { createListener } from '../shell/store/create-listener';
import * as ChapterActions from '../story/chapters/story-chapters.actions';
import { getChapter } from '../story/chapters/story-chapters.selectors';
import { QuizQuestion } from '../story/quiz/quiz-question';

/** Gives chapters the backgrounds that questions want, and their own ones back in the end. */
export function createQuestionBackgrounds() {
  const store = inject(Store);
  /** What chapters had before a question changed it. */
  const sceneConfigStash = new Map<string, { background: GradientBackground | null }>();
  // Those of another story have never been changed.
  createListener().onDispatched(ChapterActions.SetChapters, () => sceneConfigStash.clear());

  return {
    setBackground({ chapterId, sceneConfig }: QuizQuestion): void {
      const { background } = sceneConfig ?? {};
      if (!background) return;
      if (!sceneConfigStash.has(chapterId)) {
        const current = store.selectSnapshot(getChapter(chapterId))?.background ?? null;
        sceneConfigStash.set(chapterId, { background: current });
      }
      store.dispatch(
        new ChapterActions.SetChapterBackground(
          chapterId,
          GradientBackground.deserialize(background),
        ),
      );
    },

    restore(): void {
      for (const [chapterId, { background }] of sceneConfigStash) {
        store.dispatch(new ChapterActions.SetChapterBackground(chapterId, background));
      }
    },
  };
}
