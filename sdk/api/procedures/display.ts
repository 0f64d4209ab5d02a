import { UIConfig } from '../../shell/elements/ui-elements';
import { expandAllUIConfig } from '../../ui/config/expand-all-ui-config';
import { mergeUIParamConfigs } from '../../ui/config/merge-ui-param-configs';
import { pickTriState } from '../../ui/config/pick-tri-state';
import { loaderTemplateOf, mediaTemplateOf } from '../../ui/config/templates';
import { UIParamConfig } from '../../ui/config/ui-param-config';

/** Where elements sit that have no place of their own. */
const BARS: Record<string, string[]> = {
  fullscreen: ['menu'],
  help: ['menu'],
  search: ['menu'],
  whiteboard: ['menu'],
  visibilityLayers: ['menu', 'toolbar'],
  pagination: ['toolbar'],
  tools: ['toolbar'],
};

/** What pages ask to see. Several of their names mean the same element. */
export function readDisplay(display: UIParamConfig): UIParamConfig {
  const pick = (...names: string[]) => pickTriState(...names.map((name) => display[name]));
  const info = pick('info');
  const config: UIParamConfig = {
    all: pick('all'),
    loader: loaderTemplateOf(display['loader']),
    help: pick('help'),
    tools: pick('tools'),
    layout: display['layout'],
    toolbar: pick('toolbar'),
    fullscreen: pick('fullscreen'),
    search: pick('objectTree', 'search'),
    audio: pick('audio'),
    media: mediaTemplateOf(
      display['playPause'],
      pick('scrubber', 'scrubber.chapters'),
      display['media'],
    ),
    camera: pick('nav', 'cameraMode', 'center', 'zoomIn', 'zoomOut'),
    pagination: pick('tour', 'tour.chapters'),
    column: info,
    drawer: info,
    'title-only': info,
    labelList: pick('labelList'),
    nodeInfo: pick('anatomyDescriptions'),
    legend: pick('legend'),
    menu: pick('menu'),
    logo: pick('logo'),
    anatomyLabels: pick('anatomyLabels'),
    undo: pick('reset', 'undo'),
    whiteboard: pick('whiteboard'),
    visibilityLayers: pick('visibilityLayers'),
    contextActions: pick('contextActions'),
  };
  const whole = bringAlong(config);
  return whole['all'] == null ? whole : mergeUIParamConfigs(whole, expandAllUIConfig(whole['all']));
}

/** What is asked for comes with the bar that it sits in, and a bar that is asked for alone with all that it holds. */
function bringAlong(config: UIParamConfig): UIParamConfig {
  const wanted = Object.keys(BARS).filter((name) => config[name] === true);
  const filled = new Set(wanted.flatMap((name) => BARS[name]));
  const emptyBars = ['menu', 'toolbar'].filter((bar) => config[bar] === true && !filled.has(bar));
  const content = Object.keys(BARS).filter((name) =>
    BARS[name].every((bar) => emptyBars.includes(bar)),
  );
  const along = [...filled, ...content].map((name) => [name, true]);
  return mergeUIParamConfigs(config, Object.fromEntries(along));
}

/** What is to be seen, by the names that pages use. */
export function describeDisplay(ui: UIConfig): Record<string, boolean> {
  const all = (isOn: boolean, ...names: string[]) =>
    Object.fromEntries(names.map((name) => [name, isOn]));
  return {
    ...all(ui.audio.enable, 'audio'),
    ...all(ui.fullscreen.enable, 'fullscreen'),
    ...all(ui.help.enable, 'help'),
    ...all(ui.camera.enable, 'nav', 'cameraMode', 'center', 'zoomIn', 'zoomOut'),
    ...all(ui.column.enable || ui.drawer.enable, 'info'),
    ...all(ui.media.enable, 'playPause', 'scrubber', 'scrubber.chapters'),
    ...all(ui.tools.enable, 'tools', 'tools-display'),
    ...all(ui.pagination.enable, 'tour', 'tour.chapters'),
    ...all(ui.search.enable, 'objectTree'),
    ...all(ui.anatomyLabels.enable, 'anatomyLabels'),
    ...all(false, 'share', 'dissect', 'xray', 'annotations', 'crossSection', 'isolate'),
  };
}
