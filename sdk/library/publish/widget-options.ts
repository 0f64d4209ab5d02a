/*
 * Holds the display options with their defaults and merges outside values into them.
 * extendWidgetOptions first groups dotted names, then walks the fields the options already have
 * and looks each one up under three spellings. The defaults do double duty, since the kind of the
 * current value decides what a field accepts.
 */
import { DefaultUIConfig, LoaderTemplate } from '../../shell/elements/ui-elements';

export enum QuizUIMode {
  Enabled = 'enabled',
  Disabled = 'disabled',
  Locked = 'locked',
}

/** How published content looks and begins. */
export class WidgetOptions {
  /**
   * While this is null, a value of any kind is taken, so readers have to check what they get.
   */
  background: { colors: number[] | null } = { colors: null };
  uiAnnotations = false;
  uiAudio = false;
  uiInfo = true;
  uiFullscreen = true;
  uiScrubber = false;
  uiHelp = true;
  uiQv = '';
  loadRotate: number | null = null;
  initial = { button: false, handHint: false, play: false };
  disableScroll = { alert: false, overlay: false };
  /**
   * The number is absent by default, and merging visits existing members only, so a given number
   * is ignored unless the object already has one.
   */
  uiQuiz: { mode: `${QuizUIMode}`; number?: number } = { mode: QuizUIMode.Enabled };
  autoLoad = true;
  uiTour = false;
  uiNav = true;
  uiSearch = true;
  uiTools = true;
  uiUndo = true;
  uiLabelList = true;
  uiChapterList = false;
  all = false;
  collapseLabel: number | null = null;
  uiMenu = true;
  uiAnatomyDescriptions = false;
  uiTutorial = false;
  uiLegend = true;
  uiLoader: `${LoaderTemplate}` = DefaultUIConfig.loader.template;
  uiWhiteboard = true;
  uiVisibilityLayers = true;
  uiAnatomyLabels = true;
}

/**
 * One shared instance. extendWidgetOptions writes into the object it is given, so hand it a new
 * WidgetOptions instead of this one.
 */
export const defaultWidgetOptions = new WidgetOptions();

type Values = Record<string, unknown>;

/**
 * To typeof a list is an object as well. Its own kind keeps lists from being merged member by
 * member.
 */
const getKind = (value: unknown) => (Array.isArray(value) ? 'list' : typeof value);
const isRecord = (value: unknown): value is Values => value !== null && getKind(value) === 'object';
const toDashCase = (name: string) => name.replace(/([a-z])([A-Z])/g, '$1-$2').toLowerCase();

/** "uiAnatomyLabels" is "anatomyLabels" in the configuration. */
export function getConfigName(field: string): string {
  // Goes by way of dashes: uiAnatomyLabels, ui-anatomy-labels, anatomy-labels, anatomyLabels. A
  // name without the prefix, such as loadRotate, comes back as it was.
  return toDashCase(field)
    .replace(/^ui-/, '')
    .replace(/-([a-z])/g, (_, letter: string) => letter.toUpperCase());
}

/** Takes the values of the same kind into the options, whichever of its names a field has there. */
export function extendWidgetOptions(options: WidgetOptions, values: Values): WidgetOptions {
  mergeValues(options as unknown as Values, expandDots(values));
  return options;
}

/** "a.b" becomes the member "b" of "a". */
function expandDots(values: Values): Values {
  const expanded = new Map<string, unknown>();
  for (const [key, value] of Object.entries(values)) {
    const [first, ...rest] = key.split('.');
    // A plain name replaces whatever dotted names have gathered under it so far.
    if (!rest.length) {
      expanded.set(key, value);
      continue;
    }
    const group = expanded.get(first);
    // Only the first dot splits, so "a.b.c" becomes the member "b.c" of "a". An earlier value that
    // is no record gives way to the new group.
    expanded.set(first, { ...(isRecord(group) && group), [rest.join('.')]: value });
  }
  return Object.fromEntries(expanded);
}

function mergeValues(target: Values, values: Values): void {
  for (const field of Object.keys(target)) {
    // A later spelling overrides an earlier one: with uiInfo true and info false, the field ends
    // up false.
    for (const key of [field, toDashCase(field), getConfigName(field)]) {
      const value = Object.hasOwn(values, key) ? values[key] : null;
      const current = target[field];
      // Null counts as not given, so it cannot clear a field.
      if (value == null || (current !== null && getKind(value) !== getKind(current))) continue;
      if (isRecord(current) && isRecord(value)) {
        // The nested object is copied before merging, so others who hold the old one see no
        // change.
        const copy = { ...current };
        mergeValues(copy, value);
        target[field] = copy;
      } else {
        target[field] = value;
      }
    }
  }
}
