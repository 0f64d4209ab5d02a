import { LoaderTemplate, MediaTemplate, UIConfig } from '../../shell/elements/ui-elements';
import { expandAllUIConfig } from '../../ui/config/expand-all-ui-config';
import { mergeUIParamConfigs } from '../../ui/config/merge-ui-param-configs';
import { pickTriState } from '../../ui/config/pick-tri-state';
import { loaderTemplateOf, mediaTemplateOf } from '../../ui/config/templates';
import { UIParamConfig } from '../../ui/config/ui-param-config';
import { makesSense, Reader, toFlag, toOneOf, toText, Warn } from '../params';

/** Where elements sit that have no place of their own, and then what else they open in. */
const BARS: Record<string, string[]> = {
  fullscreen: ['menu'],
  help: ['menu'],
  search: ['menu'],
  whiteboard: ['menu'],
  visibilityLayers: ['menu', 'toolbar'],
  pagination: ['toolbar'],
  tools: ['toolbar'],
};

/** By which names pages switch each element. Any that is true wins. */
const SWITCHES: Record<string, string[]> = {
  all: ['all'],
  help: ['help'],
  tools: ['tools'],
  toolbar: ['toolbar'],
  fullscreen: ['fullscreen'],
  search: ['objectTree', 'search'],
  audio: ['audio'],
  camera: ['nav', 'cameraMode', 'center', 'zoomIn', 'zoomOut'],
  pagination: ['tour', 'tour.chapters'],
  column: ['info'],
  drawer: ['info'],
  'title-only': ['info'],
  labelList: ['labelList'],
  nodeInfo: ['anatomyDescriptions'],
  legend: ['legend'],
  menu: ['menu'],
  logo: ['logo'],
  anatomyLabels: ['anatomyLabels'],
  undo: ['reset', 'undo'],
  whiteboard: ['whiteboard'],
  visibilityLayers: ['visibilityLayers'],
  contextActions: ['contextActions'],
};
/** What `ui.getDisplay` tells of, and this viewer never shows. */
const ABSENT = ['share', 'dissect', 'xray', 'annotations', 'crossSection', 'isolate'];

const SCRUBBER = ['scrubber', 'scrubber.chapters'];
const PLAYER = ['playPause', ...SCRUBBER];
const SWITCH_NAMES = [...new Set([...Object.values(SWITCHES).flat(), ...PLAYER])];
const KNOWN: Record<string, Reader<unknown>> = {
  ...Object.fromEntries(
    [...SWITCH_NAMES, 'tools-display', ...ABSENT].map((name) => [name, toFlag]),
  ),
  ...{ loader: toOneOf(LoaderTemplate), media: toOneOf(MediaTemplate), layout: toText },
};

/** What pages ask to see. */
export function readDisplay(display: UIParamConfig, warn: Warn): UIParamConfig {
  if (!makesSense(display, KNOWN)) warn(`Its parts are true or false: ${SWITCH_NAMES.join(', ')}`);
  const pick = (names: string[]) => pickTriState(...names.map((name) => display[name]));
  const config: UIParamConfig = {
    ...Object.fromEntries(Object.entries(SWITCHES).map(([name, names]) => [name, pick(names)])),
    loader: loaderTemplateOf(display['loader']),
    layout: display['layout'],
    media: mediaTemplateOf(display['playPause'], pick(SCRUBBER), display['media']),
  };
  // The animation's controls, too, sit in the toolbar.
  const toolbar = pick(PLAYER) || null;
  const whole = mergeUIParamConfigs(bringAlong(config), { toolbar });
  return whole['all'] == null ? whole : mergeUIParamConfigs(whole, expandAllUIConfig(whole['all']));
}

/** What is asked for comes with the bar that it sits in, and a bar that is asked for alone with all that it holds. */
function bringAlong(config: UIParamConfig): UIParamConfig {
  const wanted = Object.keys(BARS).filter((name) => config[name] === true);
  const needed = wanted.flatMap((name) => BARS[name]);
  const filled = new Set(wanted.map((name) => BARS[name][0]));
  const emptyBars = ['menu', 'toolbar'].filter((bar) => config[bar] === true && !filled.has(bar));
  const content = Object.keys(BARS).filter((name) =>
    BARS[name].every((bar) => emptyBars.includes(bar)),
  );
  const along = [...needed, ...content].map((name) => [name, true]);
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
    ...all(false, ...ABSENT),
  };
}
