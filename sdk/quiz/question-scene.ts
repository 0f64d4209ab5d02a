import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import * as CameraActions from '../engine-bridge/camera/engine-camera.actions';
import { GradientBackground } from '../shell/colors/gradient-background';
import { createListener } from '../shell/store/create-listener';
import * as ChapterActions from '../story/chapters/story-chapters.actions';
import { getChapter } from '../story/chapters/story-chapters.selectors';
import { QuizQuestion } from '../story/quiz/quiz-question';

const FLIGHT_TIME = 1; // second

/** Shows the model as a question wants it seen, and gives the chapters their own backgrounds back in the end. */
export function createQuestionScene() {
  const store = inject(Store);
  /** What chapters had before a question changed it. */
  const sceneConfigStash = new Map<string, { background: GradientBackground | null }>();
  // Those of another story have never been changed.
  createListener().onDispatched(ChapterActions.SetChapters, () => sceneConfigStash.clear());

  return {
    setSceneConfig({ chapterId, sceneConfig }: QuizQuestion): void {
      const { camera, background } = sceneConfig ?? {};
      if (camera) {
        setTimeout(() =>
          store.dispatch(new CameraActions.SetCamera(camera.location, true, FLIGHT_TIME)),
        );
      }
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

    restoreBackgrounds(): void {
      for (const [chapterId, { background }] of sceneConfigStash) {
        store.dispatch(new ChapterActions.SetChapterBackground(chapterId, background));
      }
    },
  };
}
