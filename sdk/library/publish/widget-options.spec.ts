/*
 * Checks how loosely named values are merged into WidgetOptions: the names a field answers to, the
 * values that are refused, and the fact that the same object comes back.
 */
import { extendWidgetOptions, WidgetOptions } from './widget-options';

describe('extendWidgetOptions', () => {
  // A value of another kind is dropped, as 'no' is for a boolean. In the last case the plain
  // "initial" list replaces the group built from "initial.play", and is then refused itself.
  it.each<[Record<string, unknown>, Partial<WidgetOptions>]>([
    [{ 'ui-info': false }, { uiInfo: false }],
    [{ info: false, uiInfo: 'no' }, { uiInfo: false }],
    [{ 'ui-layers': false, 'ui-visibility-layers': null, all: 1 }, {}],
    [{ 'initial.button': true }, { initial: { button: true, handHint: false, play: false } }],
    [{ 'ui-quiz.mode': 'locked', 'uiQuiz.number': 3 }, { uiQuiz: { mode: 'locked' } }],
    [{ 'load-rotate': 4 }, { loadRotate: 4 }],
    [{ 'initial.play': true, initial: [true] }, {}],
  ])('takes from %j', (values, changes) => {
    const options = new WidgetOptions();
    expect(extendWidgetOptions(options, values)).toBe(options);
    expect(options).toEqual({ ...new WidgetOptions(), ...changes });
  });

  it('replaces a list whole', () => {
    const options = extendWidgetOptions(new WidgetOptions(), { 'background.colors': [1, 0, 0, 1] });
    // An object is not a list, so the colors stay.
    extendWidgetOptions(options, { 'background.colors': { 0: 9 } });
    expect(options.background).toEqual({ colors: [1, 0, 0, 1] });
    extendWidgetOptions(options, { 'background.colors': [0, 0, 1] });
    expect(options.background).toEqual({ colors: [0, 0, 1] });
  });
});
