/*
 * Gathers the settings for the viewer's elements from four sources, namely the API, the address,
 * the selected chapter and a running quiz, and hands them to ViewService together. One combined
 * selector watches them all, so a change in any source passes the full set on again. Which source
 * wins is left to ViewService.
 */
import { inject } from '@angular/core';
import { createSelector } from '@ngxs/store';
import { createListener } from '../../shell/store/create-listener';
import { getWidgetApiUIConfig, getWidgetUrlConfig } from '../../shell/widget/widget.selectors';
import { StoryChapter } from '../../story/chapters/story-chapter';
import { getSelectedChapter } from '../../story/chapters/story-chapters.selectors';
import { getActiveQuestion, getQuizModeActive } from '../../story/quiz/quiz.selectors';
import { parseUrlUIConfig } from '../../ui/config/parse-url-ui-config';
import { loaderTemplateOf, mediaTemplateOf } from '../../ui/config/templates';
import { UIParamConfig } from '../../ui/config/ui-param-config';
import { ViewService } from '../../ui/view-service/view.service';

/** A quiz would be spoiled by them. */
const QUIZ_UI_CONFIG: UIParamConfig = {
  search: false,
  pagination: false,
  labelList: false,
  labels: false,
  anatomyLabels: false,
  nodeInfo: false,
  toggleLabels: false,
  legend: false,
};

/**
 * The active question isn't part of the result, but as an input it makes the selector build a new
 * object, so the settings are applied again with each question.
 */
const getSources = createSelector(
  [
    getWidgetApiUIConfig,
    getWidgetUrlConfig,
    getSelectedChapter,
    getQuizModeActive,
    getActiveQuestion,
  ],
  (apiUIConfig, urlConfig, chapter, isQuizActive) => ({
    apiUIConfig,
    urlConfig,
    chapter,
    isQuizActive,
  }),
);

/** Keeps the elements of the viewer in step with everybody who has a say in them. */
export function watchElementSettings(): void {
  // Has to be called in an injection context.
  const viewService = inject(ViewService);
  createListener().select(getSources, ({ apiUIConfig, urlConfig, chapter, isQuizActive }) => {
    // Nothing is applied until there is both a chapter and a configuration from the address.
    if (!chapter || !urlConfig) return;
    viewService.setUI({
      apiUIConfig,
      urlUIConfig: parseUrlUIConfig(urlConfig),
      chapterUIConfig: readChapterUIConfig(chapter),
      quizUIConfig: isQuizActive ? QUIZ_UI_CONFIG : null,
    });
  });
}

/**
 * Translates a chapter's names into those of the viewer. One setting can rule two elements: {
 * info: false, nav: false } gives column, drawer and camera as false, while fullscreen or search
 * stay undefined, which says nothing about them. A chapter without a configuration gives null.
 */
function readChapterUIConfig({ ui }: StoryChapter): UIParamConfig | null {
  const config = ui?.config as UIParamConfig | undefined;
  if (!config) return null;
  const { info, fullscreen, objectTree, nav, whiteboard, visibilityLayers, contextActions } =
    config;
  return {
    column: info,
    drawer: info,
    fullscreen,
    search: objectTree,
    camera: nav,
    whiteboard,
    visibilityLayers,
    contextActions,
    loader: loaderTemplateOf(config['loader']),
    media: mediaTemplateOf(config['playPause'], config['scrubber'], config['mediaControls']),
  };
}
