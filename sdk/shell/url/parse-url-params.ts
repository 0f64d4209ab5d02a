/*
 * Turns the text parameters of an address into typed settings. Names that are out of date are
 * reported together and left out; story type, story id and background are worked out from several
 * parameters and join the rest. Each text then goes to the parser registered for its name, or else
 * to the general one for switches, numbers and words.
 */
import { ColorUtils } from '../colors/color-utils';
import { GradientBackground } from '../colors/gradient-background';
import { environment } from '../environment/environment';
import { storyIdFromParams, storyTypeFromParams, UrlQuery } from './story-params';
import { UrlCamera, UrlValue, WidgetUrlConfig } from './widget-url-config';

/**
 * Names are compared exactly, capitals included.
 */
export const deprecatedUrlParams = [
  'ui-qv.class',
  'ui-play-pause',
  'ui-camera-mode',
  'ui-center',
  'ui-cross-section',
  'ui-dissect',
  'ui-fs',
  'ui-tools-display',
  'ui-tree',
  'ui-zoom',
  'ui-zoom-in',
  'ui-zoom-out',
  'ui-pan',
  'ui-share',
  'ui-keys',
  'ui-slider',
  'o',
  'background.color-stops',
  'background.gradient-type',
  'dd',
  'dn',
  'image-display',
  'imageDisplay',
  'imageSrc',
  'pre',
  'referrer',
];

/** Parameters whose text isn't just a switch, a number or a word. */
const PARSERS = new Map<string, (text: string) => UrlValue>([
  ['camera', parseCamera],
  ['background', parseBackground],
]);

/** Never fails: what can't be read becomes null or stays the text it was. */
export function parseUrlParams(query: UrlQuery): WidgetUrlConfig {
  warnOfDeprecated(Object.keys(query).filter(isDeprecated));

  // With || an empty bgstd gives way to background.colors, and two empty ones add no background at
  // all. A background parameter in the query replaces what is found here.
  const background = query['bgstd'] || query['background.colors'];
  const texts: UrlQuery = {
    type: storyTypeFromParams(query),
    id: storyIdFromParams(query),
    ...(background && { background }),
    ...query,
  };
  // The check of load-rotate comes after parsing: true counts as 1 and stays, while a word such as
  // fast is no number and drops the parameter.
  const values = Object.entries(texts)
    .filter(([name]) => !isDeprecated(name))
    .map(([name, text]): [string, UrlValue] => [name, (PARSERS.get(name) ?? parseValue)(text)])
    .filter(([name, value]) => name !== 'load-rotate' || !Number.isNaN(Number(value)));
  return Object.fromEntries(values);
}

function isDeprecated(name: string): boolean {
  return deprecatedUrlParams.includes(name);
}

function warnOfDeprecated(names: string[]): void {
  if (!names.length) return;
  const list = names.map((name) => `"${name}"`).join(', ');
  console.warn(
    `The following URL parameters have been deprecated: ${list}\n` +
      `Please contact ${environment.supportEmail} for more information.`,
  );
}

function parseValue(text: string): UrlValue {
  // Number('') is 0, so an empty text has to leave before the conversion.
  if (!text) return text;
  const word = text.toLowerCase();
  if (word === 'true' || word === 'false') return word === 'true';
  const number = Number(text);
  return Number.isNaN(number) ? text : number;
}

/** Nine numbers: eye, look and up. */
function parseCamera(text: string): UrlCamera | null {
  const numbers = text.split(',').map(parseFloat);
  // An empty text ends here too, as a single NaN.
  if (numbers.length % 3 || numbers.some(Number.isNaN)) return null;
  // With three numbers, the slices from 3 and 6 are empty, so look and up become null.
  const [eye, look, up] = [0, 3, 6].map((start) => {
    const [x, y, z] = numbers.slice(start);
    return z === undefined ? null : { x, y, z };
  });
  return { eye, look, up };
}

function parseBackground(text: string): GradientBackground | null {
  if (!text) return null;
  const colors = ColorUtils.getColors(text).flatMap((color) => color[255]);
  return { colors, gradientType: 'radial', colorStops: [0, 100] };
}
