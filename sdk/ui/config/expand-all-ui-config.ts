/*
 * Turns the one value for everything into an entry for each element: most take the value itself,
 * some get null, a few stay true, and the loader gets its default template or none.
 */
import { DefaultUIConfig, LoaderTemplate } from '../../shell/elements/ui-elements';
import { UIParamConfig } from './ui-param-config';

const FOLLOWING = [
  'column',
  'drawer',
  'tools',
  'toolbar',
  'fullscreen',
  'help',
  'camera',
  'search',
  'presenter',
  'menu',
  'audio',
  'pagination',
  'nodeInfo',
  'labelList',
  'title-only',
  'undo',
  'whiteboard',
  'visibilityLayers',
  'contextActions',
  'all',
];
/**
 * Null rather than left out: applyUIConfig falls back to the default only for undefined.
 */
const LEFT_OPEN = [
  'labels',
  'media',
  'drawerExpandedInitially',
  'logoIsHyperLink',
  'anatomyLabels',
  'tutorial',
];
/**
 * On even when the value is false.
 */
const ALWAYS_ON = ['logo', 'internetExplorerWarning', 'legend', 'toggleLabels'];

/** Everything at once, on or off. */
export function expandAllUIConfig(value: UIParamConfig[string]): UIParamConfig {
  const give = (keys: string[], entry: UIParamConfig[string]) =>
    Object.fromEntries(keys.map((key) => [key, entry]));
  return {
    loader: value ? DefaultUIConfig.loader.template : LoaderTemplate.None,
    ...give(FOLLOWING, value),
    ...give(LEFT_OPEN, null),
    ...give(ALWAYS_ON, true),
  };
}
