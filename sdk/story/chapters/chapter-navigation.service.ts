import { inject, Injectable } from '@angular/core';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { firstValueFrom, race, Subject } from 'rxjs';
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

/** To another chapter, by way of a transition. */
interface Journey {
  target: StoryChapter;
  transition: ChapterTransition;
}

/** Knows which chapter people want: the one that was asked for last, also while a transition plays. */
@Injectable({ providedIn: 'root' })
export class ChapterNavigation {
  private readonly store = inject(Store);
  private readonly transitionService = inject(TransitionService);
  /** Where the transition that is playing leads. */
  private journey: Journey | null = null;
  private readonly ended = new Subject<void>();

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
    if (!transition) return this.select(target);
    const end = this.travel({ target, transition });
    // What an embedding page asks on the way is about the chapter that comes.
    Orvex.rpc.holdCalls(end);
    await end;
  }

  /** At once. What people choose on the way would stay behind with the chapter that they leave. */
  arrive(): void {
    if (!this.journey) return;
    const { target } = this.journey;
    this.journey = null;
    this.ended.next();
    this.select(target);
  }

  playTransition({ camera, fadeColor, duration = 0 }: ChapterTransition): Promise<true> {
    if (camera) this.moveCamera(camera, true, duration);
    if (fadeColor) this.store.dispatch(new EngineActions.Fade(fadeColor, duration));
    return new Promise((resolve) => setTimeout(resolve, duration * 1000, true));
  }

  private async travel(journey: Journey): Promise<void> {
    this.journey = journey;
    await firstValueFrom(race(this.playTransition(journey.transition), this.ended));
    if (this.journey === journey) this.arrive();
  }

  private select(chapter: StoryChapter): void {
    this.store.dispatch([
      new StoryActions.ReorderLoadChunks(chapter.id),
      new ChapterActions.SelectChapter(chapter),
    ]);
  }

  private get selectedId(): string {
    return this.store.selectSnapshot(getSelectedChapterId) ?? '';
  }

  /** The transition has flown away from the chapter, which stays. */
  private abandon(): void {
    if (!this.journey) return;
    const { fadeColor } = this.journey.transition;
    this.journey = null;
    this.ended.next();
    this.moveCamera(this.store.selectSnapshot(getChapterCamera));
    if (fadeColor) this.store.dispatch(new EngineActions.Fade('transparent', 0));
  }

  /** Unless an embedding page has the camera stay where it is. */
  private moveCamera(...where: ConstructorParameters<typeof CameraActions.SetCamera>): void {
    if (!this.store.selectSnapshot(getChapterCameraEnabled)) return;
    this.store.dispatch(new CameraActions.SetCamera(...where));
  }
}
