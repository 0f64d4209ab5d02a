import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import * as CameraActions from '../engine-bridge/camera/engine-camera.actions';
import { getChapterCamera } from '../story/chapters/story-chapters.selectors';
import * as QuizActions from '../story/quiz/quiz.actions';
import { QuizLifecycle } from '../story/quiz/quiz.model';
import { getAllQuestions } from '../story/quiz/quiz.selectors';
import { ViewService } from '../ui/view-service/view.service';

/** Takes people through the questions of the story. */
@Injectable({ providedIn: 'root' })
export class QuizService {
  private readonly store = inject(Store);
  private readonly viewService = inject(ViewService);

  /** A story without questions has no quiz to start. */
  startQuiz(): void {
    const [first] = this.store.selectSnapshot(getAllQuestions);
    if (!first) return;
    this.viewService.toggleColumn(true);
    this.store.dispatch(new QuizActions.SetQuizActive(true));
    this.store.dispatch(new QuizActions.SetActiveQuestion(first.id));
  }

  resetQuiz(): void {
    this.viewService.clearFadedNodes();
    this.viewService.clearSelectedNodes();
    this.store.dispatch(new QuizActions.SetQuizActive(false));
    this.store.dispatch(new QuizActions.SetActiveSubmission());
    this.store.dispatch(new QuizActions.ClearSubmissions());
    this.store.dispatch(new QuizActions.SetQuizLifecycle(QuizLifecycle.Question));
  }

  /** Back to the chapter, seen as it wants to be. */
  exitQuiz(): void {
    this.resetQuiz();
    setTimeout(() => {
      const camera = this.store.selectSnapshot(getChapterCamera);
      this.store.dispatch(new CameraActions.SetCamera(camera, false));
    });
  }
}
