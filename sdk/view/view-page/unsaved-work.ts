import { inject } from '@angular/core';
import { createSelector, Store } from '@ngxs/store';
import { EMPTY, fromEvent, switchMap } from 'rxjs';
import { ErrorService } from '../../shell/errors/error.service';
import { createListener } from '../../shell/store/create-listener';
import { hasDrawing } from '../../shell/view/view.selectors';
import { hasAnswersToLose } from '../../story/quiz/quiz.selectors';

const hasUnsavedWork = createSelector(
  [hasDrawing, hasAnswersToLose],
  (drawing, answers) => drawing || answers,
);

/**
 * The browser asks who goes back or loads the page anew with a drawing or answers to lose. The page around a frame may do
 * so when nobody is there. A viewer that has failed must go.
 */
export function keepUnsavedWork(): void {
  if (window.parent !== window) return;
  const errorService = inject(ErrorService);
  const leaving = inject(Store)
    .select(hasUnsavedWork)
    .pipe(switchMap((hasWork) => (hasWork ? fromEvent(window, 'beforeunload') : EMPTY)));
  createListener().follow(leaving, (event) => {
    if (!errorService.isErrorShown()) event.preventDefault();
  });
}
