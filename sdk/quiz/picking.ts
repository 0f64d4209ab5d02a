/*
 * Turns clicks on the model into checked objects while the quiz tool is active. Each click is
 * judged by the pick mode in the store, which follows the active question: one object replaces the
 * last, several are toggled, or clicks are ignored. It has to be called where inject is allowed.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { distinctUntilChanged } from 'rxjs';
import * as EngineActions from '../engine-bridge/engine/engine.actions';
import { EngineTool } from '../engine-bridge/engine/engine.model';
import { getActiveTool } from '../engine-bridge/engine/engine.selectors';
import * as NodeActions from '../engine-bridge/nodes/engine-nodes.actions';
import { getCheckedNodeIds } from '../engine-bridge/nodes/engine-nodes.selectors';
import { createListener } from '../shell/store/create-listener';
import { getCorrectAnswer } from '../story/quiz/is-answer-correct';
import { QuestionType, QuizQuestion } from '../story/quiz/quiz-question';
import * as QuizActions from '../story/quiz/quiz.actions';
import { QuizPickMode } from '../story/quiz/quiz.model';
import { getActiveQuestion, getPickMode } from '../story/quiz/quiz.selectors';
import { ViewService } from '../ui/view-service/view.service';

/** While the quiz runs, clicks on the model check what the answer names: one object, or several. */
export function watchPicks(): void {
  const store = inject(Store);
  const viewService = inject(ViewService);
  const announcer = inject(LiveAnnouncer);
  const listener = createListener();
  // Whoever turns the device goes on with the tool in hand.
  if (store.selectSnapshot(getActiveTool) === EngineTool.Select) {
    viewService.selectTool(EngineTool.Quiz);
  }
  // A start value for the time until the active question decides below.
  store.dispatch(new QuizActions.SetQuizPickMode('single'));

  listener.onDispatched(EngineActions.ClickNode, ({ node, event, hit }) => {
    const pickMode = store.selectSnapshot(getPickMode);
    const isQuiz = store.selectSnapshot(getActiveTool) === EngineTool.Quiz;
    if (!node || !isQuiz || event.srcEvent.shiftKey || pickMode === 'none') return;
    // The state still holds what is cleared here until everybody has heard of the click.
    if (pickMode === 'single') viewService.clearSelectedNodes();
    // Comes after the clearing, so in single mode a hit without an object id leaves nothing
    // selected.
    if (!hit?.objectId) return;
    // Only multi mode toggles. In single mode the old check may still be in the state, and reading
    // it would make a second click on the same object uncheck it.
    const isChecked =
      pickMode === 'multi' && store.selectSnapshot(getCheckedNodeIds).includes(hit.objectId);
    store.dispatch(new NodeActions.UpdateNodesChecked(!isChecked, [hit.objectId]));
    // Its name would often be the answer.
    void announcer.announce(isChecked ? 'Object not selected' : 'Object selected');
  });

  // Compared by id, a question that is merely replaced by a new copy does not set the mode again,
  // which would lift the 'none' that a shown answer has set.
  const questions = store
    .select(getActiveQuestion)
    .pipe(distinctUntilChanged((one, other) => one?.id === other?.id));
  listener.follow(questions, (question) =>
    store.dispatch(new QuizActions.SetQuizPickMode(getPickModeOf(question))),
  );
}

function getPickModeOf(question: QuizQuestion | undefined): QuizPickMode {
  // Several picks are needed only if the question wants all of its objects. With three correct ids
  // and the type 'any', one pick is enough, so the mode is 'single', as it is without a question.
  const isMulti =
    question?.type === QuestionType.SelectAnatomy &&
    question.data?.selectType !== 'any' &&
    getCorrectAnswer(question).length > 1;
  return isMulti ? 'multi' : 'single';
}
