/*
 * Translates the parameters of the page's address into entries named after the elements. Single
 * parameters are read first, through the two tables and the template helpers; ui-all then fills
 * only what they leave open. With ui-all false and ui-tools true, the tools stay on while the
 * toolbar goes.
 */
import { expandAllUIConfig } from './expand-all-ui-config';
import { mergeUIParamConfigs } from './merge-ui-param-configs';
import { pickTriState } from './pick-tri-state';
import { loaderTemplateOf, mediaTemplateOf } from './templates';
import { UIParamConfig } from './ui-param-config';

/** Elements whose parameter is taken as it stands. */
const PLAIN: Record<string, string> = {
  layout: 'ui-layout',
  nodeInfo: 'ui-anatomy-descriptions',
  tools: 'ui-tools',
  toolbar: 'ui-toolbar',
  audio: 'ui-audio',
  fullscreen: 'ui-fullscreen',
  help: 'ui-help',
  camera: 'ui-nav',
  presenter: 'ui-presenter',
  menu: 'ui-menu',
  pagination: 'ui-tour',
  labels: 'ui-labels',
  labelList: 'ui-label-list',
  internetExplorerWarning: 'ie-warning',
  all: 'ui-all',
  drawerExpandedInitially: 'ui-info-expand',
};
/** Elements that one of several parameters can switch. */
const SWITCHES: Record<string, string[]> = {
  search: ['ui-search', 'ui-object-tree'],
  column: ['ui-info', 'ui-panel'],
  drawer: ['ui-info', 'ui-panel'],
  description: ['ui-info'],
  'title-only': ['ui-info'],
  logo: ['ui-qv', 'ui-logo'],
  logoIsHyperLink: ['ui-qv.link', 'ui-logo.islink'],
  anatomyLabels: ['ui-anatomy-labels'],
  tutorial: ['ui-tutorial'],
  legend: ['ui-legend'],
  undo: ['ui-undo', 'ui-reset'],
  whiteboard: ['ui-whiteboard'],
  visibilityLayers: ['ui-visibility-layers', 'ui-layers'],
  contextActions: ['ui-context-actions'],
};
/**
 * Any of these being true asks for the full controls, even if another is false.
 */
const SCRUBBER = ['ui-scrubber', 'ui-scrubber.chapters', 'ui-scrubber.tour'];

/** Which elements the page's address wants. */
export function parseUrlUIConfig(params: Record<string, any>): UIParamConfig {
  // Takes real booleans only, so ui-info=1 says nothing here, whereas an entry of PLAIN passes a 0
  // on as it is.
  const pick = (names: string[]) => pickTriState(...names.map((name) => params[name]));
  const map = <T, U>(record: Record<string, T>, read: (entry: T) => U) =>
    Object.fromEntries(Object.entries(record).map(([key, entry]) => [key, read(entry)]));
  const explicit: UIParamConfig = {
    ...map(PLAIN, (name) => params[name]),
    ...map(SWITCHES, pick),
    loader: loaderTemplateOf(params['ui-loader']),
    media: mediaTemplateOf(null, pick(SCRUBBER), params['ui-media-controls']),
  };
  const all = params['ui-all'];
  // Only a missing ui-all is skipped; false and 0 are expanded. Merging with {} also turns a null,
  // such as that of an unknown loader, into undefined.
  return mergeUIParamConfigs(explicit, all == null ? {} : expandAllUIConfig(all));
}
