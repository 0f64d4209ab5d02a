import { inject } from '@angular/core';
import { Actions, ofActionDispatched, ofActionSuccessful, Store } from '@ngxs/store';
import { take } from 'rxjs';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { ScrollCaptureMode } from '../../engine-bridge/engine/engine.model';
import { EngineService } from '../../engine-bridge/engine.service';
import { QuizService } from '../../quiz/quiz.service';
import { InteractType, ViewWindow } from '../../shell/elements/ui-elements';
import { Platform } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';
import * as ViewActions from '../../shell/view/view.actions';
import { getInitialUI, getUI } from '../../shell/view/view.selectors';
import * as WidgetActions from '../../shell/widget/widget.actions';
import { ColorUtils } from '../../story/chapters/color-utils';
import { GradientBackground } from '../../story/chapters/gradient-background';
import * as ChapterActions from '../../story/chapters/story-chapters.actions';
import {
  getSelectedChapter,
  getSelectedChapterBackground,
} from '../../story/chapters/story-chapters.selectors';
import { OrvexReadySDK } from '../../story/load/story.actions';
import * as QuizActions from '../../story/quiz/quiz.actions';
import { ViewService } from '../../ui/view-service/view.service';
import { acknowledge, ApiProcedureDescriptor, toProcedures } from '../api-procedure';
import { readMembers, taking, toFlag, toGradientType, toNumbers, toOneOf } from '../params';
import { toPoint } from '../records/points';
import { describeDisplay, readDisplay } from './display';
import { pickAt } from './pick-at';
import { takeSnapshot } from './snapshot';

const SWITCH = { enabled: toFlag };
const BACKGROUND = {
  colors: (colors: unknown) =>
    ColorUtils.areColors(colors)
      ? ColorUtils.getColors(colors).flatMap((color) => color[255])
      : undefined,
  gradientType: toGradientType,
  colorStops: toNumbers(2),
};

export function createUiProcedures(): ApiProcedureDescriptor[] {
  const store = inject(Store);
  const actions = inject(Actions);
  const engineService = inject(EngineService);
  const quizService = inject(QuizService);
  const viewService = inject(ViewService);

  /** What isn't given stays as it is in the selected chapter. */
  const readBackground = (params: unknown) => {
    const given = readMembers(params, BACKGROUND);
    const current = store.selectSnapshot(getSelectedChapterBackground);
    const { colors, gradientType, colorStops } = { ...current, ...given };
    return new GradientBackground(colors, gradientType, colorStops);
  };

  let hasChapters = false;
  actions
    .pipe(ofActionSuccessful(ChapterActions.SetChapters))
    .subscribe(() => (hasChapters = true));
  /** In this build a background is meant for the story that comes next. */
  const presetBackground = (background: GradientBackground) => {
    const apply = () => {
      store.dispatch(new ChapterActions.SetAllChaptersBackground(background));
    };
    if (environment.platform === Platform.SDK) hasChapters = false;
    if (hasChapters) apply();
    else actions.pipe(ofActionSuccessful(ChapterActions.SetChapters), take(1)).subscribe(apply);
  };

  const setQuizLock = (isLocked: boolean) => {
    store.dispatch(new QuizActions.SetQuizLocked(isLocked));
    store.dispatch(new QuizActions.SetEnableQuizRetake(isLocked));
    if (isLocked) quizService.startQuiz();
  };

  return [
    ...toProcedures({
      'ui.getBackground': () => {
        const { colors, gradientType, colorStops } = store.selectSnapshot(
          getSelectedChapterBackground,
        );
        return { colors: [colors.slice(0, 4), colors.slice(4, 8)], gradientType, colorStops };
      },
      'ui.setBackground': acknowledge((params) => {
        const background = readBackground(params);
        const hasChapter = !!store.selectSnapshot(getSelectedChapter);
        if (hasChapter) store.dispatch(new ChapterActions.SetSelectedChapterBackground(background));
      }),
      'ui.presetBackground': acknowledge((background) =>
        presetBackground(readBackground(background)),
      ),
      'ui.getWorldPosition': (pixel) => {
        const hit = pickAt(engineService, pixel);
        return hit?.worldPos ? toPoint(hit.worldPos) : null;
      },
      'ui.setOndemand': acknowledge(
        taking(SWITCH, ({ enabled }) =>
          store.dispatch(new ViewActions.ToggleWindow(ViewWindow.OnDemand, enabled)),
        ),
      ),
      'ui.setLoadingExperience': acknowledge((params) => {
        const interactType = toOneOf(InteractType)(params);
        if (!interactType) {
          store.dispatch(new ViewActions.CloseWindow(ViewWindow.Interact));
          return;
        }
        store.dispatch(new ViewActions.SetInteractType(interactType));
        store.dispatch(new ViewActions.OpenWindow(ViewWindow.Interact));
      }),
      'ui.setScrollCaptureMode': acknowledge((params) => {
        const mode = toOneOf(ScrollCaptureMode)(params);
        if (mode) store.dispatch(new EngineActions.SetScrollMode(mode));
      }),
      'ui.setTutorial': acknowledge(
        taking(SWITCH, ({ enabled }) => {
          store.dispatch(new ViewActions.ToggleWindow(ViewWindow.Tutorial, enabled));
          store.dispatch(new ViewActions.StartTutorial(enabled === true));
        }),
      ),
      'ui.getDisplay': () => describeDisplay(store.selectSnapshot(getUI)),
      'ui.setDisplay': (display) => {
        store.dispatch(new WidgetActions.SetWidgetApiConfig(readDisplay(display)));
        return display;
      },
      'ui.resetDisplay': () => {
        store.dispatch(new WidgetActions.SetWidgetApiConfig({}));
        store.dispatch(new ViewActions.SetUI(store.selectSnapshot(getInitialUI)));
        // At the start nothing had loaded, and everything was hidden.
        viewService.resetLayout();
      },
      'ui.setQuizLock': acknowledge((isLocked) =>
        actions
          .pipe(ofActionDispatched(OrvexReadySDK), take(1))
          .subscribe(() => setQuizLock(isLocked === true)),
      ),
    }),
    {
      procName: 'ui.snapshot',
      aliases: ['scene.snapshot'],
      actionFn: (options) => takeSnapshot(store, actions, options),
    },
  ];
}
