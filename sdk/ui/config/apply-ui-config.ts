import {
  DefaultUIConfig,
  LoaderTemplate,
  MediaTemplate,
  UIConfig,
} from '../../shell/elements/ui-elements';
import { UIParamConfig } from './ui-param-config';

/** Elements that are switched by the entry of their own name. */
const SWITCHED = [
  'nodeInfo',
  'pagination',
  'tools',
  'toolbar',
  'fullscreen',
  'help',
  'description',
  'camera',
  'search',
  'presenter',
  'menu',
  'logo',
  'internetExplorerWarning',
  'undo',
  'labels',
  'labelList',
  'audio',
  'reset',
  'column',
  'drawer',
  'anatomyLabels',
  'tutorial',
  'whiteboard',
  'visibilityLayers',
  'contextActions',
  'toggleLabels',
  'legend',
] as const;

/** Switches elements on and off. Whether one that is on also shows stays as it is. */
export function applyUIConfig(ui: UIConfig, config: UIParamConfig): UIConfig {
  const applied: UIConfig = structuredClone(ui);
  /** Null is an answer, though not yes. */
  const read = (key: string, byDefault: boolean) =>
    (config[key] === undefined ? byDefault : config[key]) as boolean;
  for (const name of SWITCHED) applied[name].enable = read(name, DefaultUIConfig[name].enable);
  applied.titleOnly.enable = read('title-only', DefaultUIConfig.titleOnly.enable);
  applied.drawer.isExpandedInitially = read(
    'drawerExpandedInitially',
    DefaultUIConfig.drawer.isExpandedInitially,
  );
  applied.logo.isHyperLink = read('logoIsHyperLink', DefaultUIConfig.logo.isHyperLink);

  const { loader, media } = config;
  applied.loader.enable = loader !== LoaderTemplate.None;
  applied.loader.template = (loader as LoaderTemplate) ?? applied.loader.template;
  applied.media.enable = media !== MediaTemplate.None;
  applied.media.template = media as MediaTemplate;
  return applied;
}
