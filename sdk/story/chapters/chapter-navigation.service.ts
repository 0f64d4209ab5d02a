import { inject, Injectable } from '@angular/core';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import * as CameraActions from '../../engine-bridge/camera/engine-camera.actions';
import { getChapterCameraEnabled } from '../../engine-bridge/camera/engine-camera.selectors';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { TransitionService } from '../animation/transition.service';
import * as StoryActions from '../load/story.actions';
import * as QuizActions from '../quiz/quiz.actions';
import { ChapterTransition, StoryChapter } from './story-chapter';
import * as ChapterActions from './story-chapters.actions';
import {
  getChapterCamera,
  getSelectedChapterId,
  getStoryChapters,
} from './story-chapters.selectors';

/** Knows which chapter people want: the one that was asked for last, also while a transition plays. */
@Injectable({ providedIn: 'root' })
export class ChapterNavigation {
  private readonly store = inject(Store);
  private readonly transitionService = inject(TransitionService);
  /** Where the transition that is playing leads. */
  private journey: { target: StoryChapter; transition: ChapterTransition } | null = null;

  constructor() {
    // Others lead elsewhere: the quiz, an embedding page, the next story.
    inject(Actions)
      .pipe(
        ofActionDispatched(
          ChapterActions.SelectChapter,
          ChapterActions.SelectChapterById,
          QuizActions.SetQuizActive,
          StoryActions.LoadCurrentStory,
        ),
      )
      .subscribe(() => this.abandon());
  }

  /** So many chapters after the wanted one, or before it. */
  getNeighbour(step: number): StoryChapter | undefined {
    const chapters = this.store.selectSnapshot(getStoryChapters);
    const id = this.journey?.target.id ?? this.selectedId;
    return chapters[chapters.findIndex((chapter) => chapter.id === id) + step];
  }

  async goTo(target: StoryChapter): Promise<void> {
    const { selectedId } = this;
    const chapters = this.store.selectSnapshot(getStoryChapters);
    const transition = this.transitionService.searchChapterTransitions(
      selectedId,
      target.id,
      chapters,
    );
    if (this.journey) {
      if (transition === this.journey.transition) {
        this.journey.target = target; // It lies on the way.
        return;
      }
      this.abandon();
      if (target.id === selectedId) return;
    }
    if (transition) {
      const journey = (this.journey = { target, transition });
      await this.playTransition(transition);
      if (this.journey !== journey) return;
      this.journey = null;
      target = journey.target;
    }
    this.store.dispatch([
      new StoryActions.ReorderLoadChunks(target.id),
      new ChapterActions.SelectChapter(target),
    ]);
  }

  playTransition({ camera, fadeColor, duration = 0 }: ChapterTransition): Promise<true> {
    if (camera) this.moveCamera(camera, true, duration);
    if (fadeColor) this.store.dispatch(new EngineActions.Fade(fadeColor, duration));
    return new Promise((resolve) => setTimeout(resolve, duration * 1000, true));
  }

  private get selectedId(): string {
    return this.store.selectSnapshot(getSelectedChapterId) ?? '';
  }

  /** The transition has flown away from the chapter, which stays. */
  private abandon(): void {
    if (!this.journey) return;
    const { fadeColor } = this.journey.transition;
    this.journey = null;
    this.moveCamera(this.store.selectSnapshot(getChapterCamera));
    if (fadeColor) this.store.dispatch(new EngineActions.Fade('transparent', 0));
  }

  /** Unless an embedding page has the camera stay where it is. */
  private moveCamera(...where: ConstructorParameters<typeof CameraActions.SetCamera>): void {
    if (!this.store.selectSnapshot(getChapterCameraEnabled)) return;
    this.store.dispatch(new CameraActions.SetCamera(...where));
  }
}
