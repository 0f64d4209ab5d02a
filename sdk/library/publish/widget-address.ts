/*
 * Turns an item, its display options, the camera, the language and the account into the query
 * string of published content. getWidgetParameters lists name and value pairs in a fixed order,
 * with small helpers settling the options that exclude one another. writeParameters then drops the
 * unset pairs and escapes the rest. The two steps share one convention: null and undefined mean
 * unset, while false is a real value and is written.
 */
import { CameraRecord } from '../../engine-bridge/engine-types';
import { ContentItem } from '../../shell/content-items/content-item';
import { WidgetOptions } from './widget-options';

type Parameter = [name: string, value: unknown];

const toThousandths = (value: number) => Math.round(value * 1000) / 1000;
/**
 * Gives nine numbers: x, y and z of eye, then of look, then of up. Whoever reads them has only the
 * order to go by.
 */
const listCamera = ({ eye, look, up }: CameraRecord) =>
  [eye, look, up].flatMap(({ x, y, z }) => [x, y, z].map(toThousandths));

/** What the address of published content says, in a fixed order. */
export function getWidgetParameters(
  item: ContentItem,
  options: WidgetOptions,
  camera: CameraRecord | null | undefined,
  language: string,
  productAccountId: string | undefined,
): Parameter[] {
  const { background, loadRotate } = options;
  // Stored options may hold anything there.
  const colors = Array.isArray(background.colors) ? background.colors : [];
  // Returns a list to spread, empty when the condition fails. The parameters are evaluated before
  // the condition is tested, which is why the camera entry checks the camera a second time.
  const when = (condition: unknown, ...parameters: Parameter[]) => (condition ? parameters : []);
  // Fewer than three color numbers are left out and those after the fourth are cut: [0.12345, 0,
  // 1, 1, 5] becomes "background.colors=0.123,0,1,1". A rotation of 0 is still written, because
  // the test is for a number and not for truth.
  return [
    item.type === 'bookmark' ? ['id', item.id] : ['m', item.module_name ?? item.id],
    ['ui-info', options.uiInfo],
    ['ui-search', options.uiSearch],
    ['ui-undo', options.uiUndo],
    ['ui-fullscreen', options.uiFullscreen],
    ['ui-nav', options.uiNav],
    ['ui-tools', options.uiTools],
    ['ui-help', options.uiHelp],
    ['ui-chapter-list', options.uiChapterList],
    ['ui-label-list', options.uiLabelList],
    ['ui-anatomy-descriptions', options.uiAnatomyDescriptions],
    ['ui-tutorial', options.uiTutorial],
    ['ui-loader', options.uiLoader],
    ['ui-whiteboard', options.uiWhiteboard],
    ['ui-layers', options.uiVisibilityLayers],
    ['ui-anatomy-labels', options.uiAnatomyLabels],
    ...getQuizParameters(options),
    ...getStartParameters(options),
    getScrollParameter(options),
    ...when(typeof loadRotate === 'number', ['load-rotate', loadRotate]),
    ...when(colors.length >= 3, ['background.colors', colors.slice(0, 4).map(toThousandths)]),
    ...when(camera, ['camera', camera && listCamera(camera)]),
    ...when(language && language !== 'en', ['lang', language]),
    ...when(productAccountId, ['paid', productAccountId]),
  ];
}

/** Commas and slashes stay readable. What would end a parameter is escaped, and what is unset left out. */
export function writeParameters(parameters: Parameter[]): string {
  // A list turns into text with commas, as in "1,0,0", while "a&b" becomes "a%26b".
  const escape = (value: unknown) =>
    encodeURIComponent(`${value}`).replace(/%2C/g, ',').replace(/%2F/g, '/');
  return parameters
    .filter(([, value]) => value != null)
    .map(([name, value]) => `${name}=${escape(value)}`)
    .join('&');
}

/**
 * The enabled mode writes nothing. Locked with number 3 gives ui-quiz-locked=true, ui-quiz-start=3
 * and ui-quiz-end=3, and a number of 0 counts as set.
 */
function getQuizParameters({ uiQuiz: { mode, number } }: WidgetOptions): Parameter[] {
  const parameters: Parameter[] = [];
  if (mode === 'disabled') parameters.push(['ui-quiz', false]);
  if (mode === 'locked') parameters.push(['ui-quiz-locked', true]);
  if (number != null) parameters.push(['ui-quiz-start', number], ['ui-quiz-end', number]);
  return parameters;
}

/**
 * One parameter at most, and the first match wins. Without auto-load the initial flags are not
 * written, and a button comes before the hand, the hand before play.
 */
function getStartParameters({ autoLoad, initial }: WidgetOptions): Parameter[] {
  if (!autoLoad) return [['auto-load', false]];
  if (initial.button) return [['initial.button', true]];
  if (initial.handHint) return [['initial.hand', true]];
  return initial.play ? [['initial.play', true]] : [];
}

/**
 * The alert wins over the overlay. Without it the overlay flag is written even when false.
 */
function getScrollParameter({ disableScroll }: WidgetOptions): Parameter {
  if (disableScroll.alert) return ['disable-scroll.alert', true];
  return ['disable-scroll', disableScroll.overlay];
}
