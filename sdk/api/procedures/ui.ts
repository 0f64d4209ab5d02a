import { inject } from '@angular/core';
import { Actions, ofActionDispatched, ofActionSuccessful, Store } from '@ngxs/store';
import { take } from 'rxjs';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { ScrollCaptureMode } from '../../engine-bridge/engine/engine.model';
import { QuizService } from '../../quiz/quiz.service';
import { ColorUtils } from '../../shell/colors/color-utils';
import { GradientBackground } from '../../shell/colors/gradient-background';
import { InteractType, ViewWindow } from '../../shell/elements/ui-elements';
import { Platform } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';
import * as ViewActions from '../../shell/view/view.actions';
import { getInitialUI, getUI, shouldWindowOpen } from '../../shell/view/view.selectors';
import * as WidgetActions from '../../shell/widget/widget.actions';
import * as ChapterActions from '../../story/chapters/story-chapters.actions';
import {
  getSelectedChapter,
  getSelectedChapterBackground,
} from '../../story/chapters/story-chapters.selectors';
import { OrvexReadySDK } from '../../story/load/story.actions';
import * as QuizActions from '../../story/quiz/quiz.actions';
import { UIParamConfig } from '../../ui/config/ui-param-config';
import { ViewService } from '../../ui/view-service/view.service';
import {
  acknowledge,
  ApiProcedureDescriptor,
  forNextStory,
  keepingStory,
  toProcedures,
} from '../api-procedure';
import {
  required,
  taking,
  toFlag,
  toGradientType,
  toNumbers,
  toOneOf,
  toRecord,
  wanting,
} from '../params';
import { toPoint } from '../records/points';
import { describeDisplay, readDisplay } from './display';
import { pickAt } from './pick-at';
import { SNAPSHOT, takeSnapshot } from './snapshot';
import { createViewReader } from './view-reader';

const SWITCH = { enabled: toFlag };
const BACKGROUND = {
  colors: wanting('[color, color]', (colors) =>
    ColorUtils.areColors(colors)
      ? ColorUtils.getColors(colors).flatMap((color) => color[255])
      : undefined,
  ),
  gradientType: toGradientType,
  colorStops: wanting('[number, number] from 0 to 100', toNumbers<[number, number]>(2)),
};

const toDisplay = wanting('{ [part]: boolean }', (display) => toRecord(display) as UIParamConfig);

export function createUiProcedures(): ApiProcedureDescriptor[] {
  const store = inject(Store);
  const actions = inject(Actions);
  const engineService = inject(EngineService);
  const quizService = inject(QuizService);
  const viewService = inject(ViewService);
  const readView = createViewReader();

  /** What isn't given stays as it is in the selected chapter. */
  const takingBackground = (act: (background: GradientBackground) => void) =>
    acknowledge(taking(BACKGROUND, (given) => act(complete(given))));
  const complete = (given: Partial<GradientBackground>) => {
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
      /**
       * Tells how the ground of this chapter is coloured. Ask before you colour it, and you can bring it back.
       * @example viewer.send('ui.getBackground', (ground) => (window.ground = ground));
       */
      'ui.getBackground': () => {
        const { colors, gradientType, colorStops } = store.selectSnapshot(
          getSelectedChapterBackground,
        );
        return { colors: [colors.slice(0, 4), colors.slice(4, 8)], gradientType, colorStops };
      },
      /**
       * Colours the ground of this chapter. Colours are written as in CSS. What `ui.getBackground` has told before brings the
       * chapter's own ground back.
       * @example viewer.send('ui.setBackground', { colors: ['white', '#cde'] });
       */
      'ui.setBackground': takingBackground((background) => {
        const hasChapter = !!store.selectSnapshot(getSelectedChapter);
        if (hasChapter) store.dispatch(new ChapterActions.SetSelectedChapterBackground(background));
      }),
      'ui.presetBackground': forNextStory(takingBackground(presetBackground)),
      'ui.getWorldPosition': (pixel) => {
        const hit = pickAt(engineService, pixel);
        return hit?.worldPos ? toPoint(hit.worldPos) : null;
      },
      'ui.setOndemand': acknowledge(
        taking(SWITCH, ({ enabled }) => {
          store.dispatch(new ViewActions.ToggleWindow(ViewWindow.OnDemand, enabled));
          // The story waits for it, as for a press on the cover.
          const isCovered = store.selectSnapshot(shouldWindowOpen(ViewWindow.OnDemand));
          if (!isCovered) store.dispatch(new ViewActions.SetOnDemand(false));
        }),
      ),
      'ui.setLoadingExperience': acknowledge(
        taking(toOneOf(InteractType), (interactType) => {
          if (!interactType) {
            store.dispatch(new ViewActions.CloseWindow(ViewWindow.Interact));
            return;
          }
          store.dispatch(new ViewActions.SetInteractType(interactType));
          store.dispatch(new ViewActions.OpenWindow(ViewWindow.Interact));
        }),
      ),
      /**
       * Whether the wheel zooms the model (`capture`) or scrolls your page, with a hint that Ctrl makes it zoom or without.
       * @example viewer.send('ui.setScrollCaptureMode', 'do_not_capture');
       */
      'ui.setScrollCaptureMode': acknowledge(
        taking(required(toOneOf(ScrollCaptureMode)), (mode) => {
          if (mode) store.dispatch(new EngineActions.SetScrollMode(mode));
        }),
      ),
      /**
       * Opens the tour that shows how to turn, move and zoom, or closes it.
       * @example viewer.send('ui.setTutorial', { enabled: false });
       */
      'ui.setTutorial': acknowledge(
        taking(SWITCH, ({ enabled }) => {
          store.dispatch(new ViewActions.ToggleWindow(ViewWindow.Tutorial, enabled));
          store.dispatch(new ViewActions.StartTutorial(enabled === true));
        }),
      ),
      'ui.getDisplay': () => describeDisplay(store.selectSnapshot(getUI)),
      /**
       * Shows or hides parts of the viewer: `all`, `menu`, `search`, `help`, `fullscreen`, `whiteboard`, `toolbar`,
       * `tools`, `tour` (the chapters), `visibilityLayers`, `info` (the text, and the questions of a quiz),
       * `playPause`, `scrubber`, `nav` (the camera), `undo`, `anatomyLabels` (the name of what one clicks; hide it for
       * a quiz of your own, also with `all`). What a call doesn't name is as it was at the start.
       * @example viewer.send('ui.setDisplay', { all: false, help: true });
       */
      'ui.setDisplay': taking(toDisplay, (display = {}, warn): unknown => {
        store.dispatch(new WidgetActions.SetWidgetApiConfig(readDisplay(display, warn)));
        return display;
      }),
      /**
       * Shows the parts again that were there at the start.
       * @example viewer.send('ui.resetDisplay');
       */
      'ui.resetDisplay': () => {
        store.dispatch(new ViewActions.SetUI(store.selectSnapshot(getInitialUI)));
        // Then the address and the chapter have their say again.
        store.dispatch(new WidgetActions.SetWidgetApiConfig({}));
        // At the start nothing had loaded, and everything was hidden.
        viewService.resetLayout();
      },
      'ui.setQuizLock': forNextStory(
        acknowledge((isLocked) =>
          actions
            .pipe(ofActionDispatched(OrvexReadySDK), take(1))
            .subscribe(() => setQuizLock(isLocked === true)),
        ),
      ),
    }),
    ...toProcedures(
      {
        /**
         * Takes a picture of the model with its labels, for the `src` of an image. Where a narrow frame has only their
         * dots, a large picture has their names. A side that you don't name is as long as that of the view. In a narrow
         * picture all is smaller where that keeps the model and its names from being cut off at the sides. What is too
         * large to draw comes smaller. While a chapter loads, the picture waits for it. There is none while the frame
         * takes no room on your page, as with `display: none`. What you ask after this waits until the picture is taken.
         *
         * Browsers leave out the picture in a label's text unless its server sends `Access-Control-Allow-Origin`.
         * @example viewer.send('ui.snapshot', (picture) => console.log(picture));
         */
        'ui.snapshot': keepingStory(
          taking(SNAPSHOT, (options) => readView(() => takeSnapshot(store, actions, options))),
        ),
      },
      { aliases: ['scene.snapshot'] },
    ),
  ];
}
