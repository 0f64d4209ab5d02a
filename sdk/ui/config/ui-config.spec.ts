import { DefaultUIConfig, UIConfig } from '../../shell/elements/ui-elements';
import { applyUIConfig } from './apply-ui-config';
import { mergeUIParamConfigs } from './merge-ui-param-configs';
import { parseUrlUIConfig } from './parse-url-ui-config';

/** The elements that the address turns the other way, "!" before those that it switches off. */
function getSwitched(params: Record<string, unknown>): string {
  const ui = applyUIConfig(DefaultUIConfig, parseUrlUIConfig(params));
  return (Object.keys(ui) as (keyof UIConfig)[])
    .filter((name) => !!ui[name].enable !== DefaultUIConfig[name].enable)
    .map((name) => (ui[name].enable ? name : `!${name}`))
    .sort()
    .join(' ');
}

describe('the elements that the address asks for', () => {
  it.each([
    [{}, ''],
    [{ 'ui-info': false }, '!column !description !drawer !titleOnly'],
    [{ 'ui-info': true, 'ui-panel': false }, ''],
    [{ 'ui-panel': false }, '!column !drawer'],
    [{ 'ui-info': 1 }, ''],
    [{ 'ui-anatomy-descriptions': true }, 'nodeInfo'],
    [{ 'ui-tools': false, 'ui-toolbar': false }, '!toolbar !tools'],
    [{ 'ui-audio': false, 'ui-fullscreen': false, 'ui-help': false }, '!audio !fullscreen !help'],
    [{ 'ui-nav': false, 'ui-menu': false, 'ui-presenter': true }, '!camera !menu presenter'],
    [{ 'ui-tour': false, 'ui-label-list': true }, '!pagination labelList'],
    [{ 'ui-object-tree': false }, '!search'],
    [{ 'ui-object-tree': false, 'ui-search': true }, ''],
    [{ 'ui-logo': false, 'ie-warning': false }, '!internetExplorerWarning !logo'],
    [{ 'ui-labels': false, 'ui-anatomy-labels': false }, '!anatomyLabels !labels'],
    [{ 'ui-tutorial': true, 'ui-legend': false }, '!legend tutorial'],
    [{ 'ui-reset': false }, '!undo'],
    [{ 'ui-whiteboard': false, 'ui-layers': false }, '!visibilityLayers !whiteboard'],
    [{ 'ui-context-actions': false }, '!contextActions'],
    [{ 'ui-media-controls': 'none', 'ui-scrubber': true }, '!media'],
    [{ 'ui-loader': 'none' }, '!loader'],
    [{ 'ui-loader': 'round' }, ''],
  ])('are, by %j: %s', (params, switched) => {
    expect(getSwitched(params)).toBe(switched);
  });

  it('can be all, with exceptions', () => {
    const config = parseUrlUIConfig({ 'ui-all': false, 'ui-tools': true });
    expect(config).toMatchObject({ tools: true, column: false, logo: true, loader: 'none' });
    expect(applyUIConfig(DefaultUIConfig, parseUrlUIConfig({ 'ui-all': true })).logo).toMatchObject(
      {
        enable: true,
        isHyperLink: null,
      },
    );
  });

  it.each([
    [{ 'ui-scrubber': true }, 'full'],
    [{ 'ui-scrubber.tour': false }, 'small'],
    [{ 'ui-media-controls': 'full', 'ui-scrubber': false }, 'full'],
    [{}, undefined],
  ])('play animations, by %j, with the controls "%s"', (params, template) => {
    expect(applyUIConfig(DefaultUIConfig, parseUrlUIConfig(params)).media.template).toBe(template);
  });
});

it('lets the first source win that says anything, and whoever may force it', () => {
  const api = { tools: false, menu: null };
  const url = { tools: true, menu: true, labels: true };
  expect(mergeUIParamConfigs(api, url)).toEqual({ tools: false, menu: true, labels: true });
  expect(mergeUIParamConfigs(api, { tools: true, labels: null }, true)).toEqual({
    tools: true,
    menu: undefined,
    labels: null,
  });
  expect(mergeUIParamConfigs(api, null, true)).toBe(api);
});
