/*
 * Checks the arithmetic that scales labels and places tags, boxes and wires, with plain numbers
 * and hardly any page. Most tests build a layer from a canvas size and what stands around the
 * labels, pass it to a placement function, and compare corners in the layer's own units. The
 * expected numbers follow from the sizes of bars and margins in the geometry code, so changing one
 * of those shifts many rows here.
 */
import { LabelTheme } from '../../story/labels/story-label';
import {
  createLayer,
  getWireEnd,
  isOnUndoBar,
  keepBoxInSight,
  keepInSight,
} from './label-geometry';

// A fixed scale is capped at three times the label's own: 1000 gives 3 on a canvas 1000 wide. A
// negative one counts as none, or labels would be mirrored.
it.each([
  ['as it is', 1000, null, 1],
  ['larger on a wall', 2880, null, 2],
  ['as a page wants it', 2880, 0.75, 0.75],
  ['no larger than leaves the model in sight', 1000, 1000, 3],
  ['the right way round', 1000, -2, 1],
])('draws a label %s', (_, width, fixedScale, scale) => {
  expect(createLayer({ width, height: 600 }, fixedScale).scale).toBe(scale);
});

// Text of 24px asks for 1.5. A width of 400 allows only 400 / 320 = 1.25, and 600 × 160 is just
// the area that allows 1.
it.each([
  ['as large as the browser’s text', 1000, 600, 1.5],
  ['no larger than a phone has room for', 400, 600, 1.25],
  ['no larger than there is room for above an open text', 600, 160, 1],
])('draws labels %s', (_, width, height, scale) => {
  const { style } = document.documentElement;
  style.fontSize = '24px';
  // The root element outlives a test, so its font size has to be reset, or later scales would grow
  // with it.
  onTestFinished(() => void style.removeProperty('font-size'));
  expect(createLayer({ width, height }).scale).toBe(scale);
});

it('leaves labels as they are where the browser enlarges all text, also theirs', () => {
  const style = document.createElement('style');
  style.textContent = '* { font-size: 24px !important }';
  document.head.append(style);
  onTestFinished(() => style.remove());
  expect(createLayer({ width: 1000, height: 600 }).scale).toBe(1);
});

it.each([
  ['above the buttons along the lower edge', [100, 360], [100, 242]],
  ['below the undo bar', [100, 5], [100, 68]],
  ['within the canvas', [-60, 100], [8, 100]],
] as const)('keeps the name of a structure %s', (_, place, expected) => {
  const layer = createLayer({ width: 360, height: 370 }, 1, { hasUndoBar: true });
  expect(keepBoxInSight(place, { width: 150, height: 60 }, layer)).toEqual(expected);
});

// Bars shrink to 192 / 248 here, so the undo bar ends at about 52.6. The box may start as low as
// 57.4 before it meets the lower buttons: it just fits.
it('leaves the undo bar in sight in a low view, also with a Latin name of two lines', () => {
  const layer = createLayer({ width: 320, height: 192 }, 1, { hasUndoBar: true });
  const box = { width: 176, height: 82 };
  expect(isOnUndoBar(keepBoxInSight([8, 8], box, layer), box, layer)).toBe(false);
});

it.each([
  ['beside the sound’s button', 176, 192, 91],
  ['on it in a low view, rather than on the model, if it is too wide', 240, 192, 8],
])('keeps the name of a structure at the upper edge %s', (_, width, height, left) => {
  const layer = createLayer({ width: 320, height }, 1, { hasAudioButton: true });
  const place = keepBoxInSight([left, 8], { width, height: 58 }, layer);
  expect(place.map(Math.round)).toEqual([left, 8]);
});

// The lower buttons take 68 and the name 34, so 326 leaves 224. At 256 the undo bar pushes the box
// down to 68, and its end at 168 covers the name but not the buttons, which begin at 188.
it.each([
  ['above the name of a layer', 326, 224],
  ['no higher than below the undo bar', 256, 168],
])('keeps the name of a structure %s', (_, height, bottom) => {
  const surroundings = { hasLayerName: true, hasUndoBar: true };
  const layer = createLayer({ width: 844, height }, 1, surroundings);
  const box = { width: 240, height: 100 };
  expect(keepBoxInSight([300, 300], box, layer)[1] + box.height).toBe(bottom);
});

it.each([
  ['below the sound’s button', 20, 48, undefined],
  ['at the upper edge between the buttons', 100, 8, undefined],
  ['below the undo bar', 420, 68, undefined],
  ['below the title', 100, 120, { width: 160, height: 120 }],
  ['below the sound’s button beside the title', 280, 48, { width: 160, height: 120 }],
])('keeps tags %s', (_, left, top, titleCard) => {
  const surroundings = { hasAudioButton: true, hasUndoBar: true, titleCard };
  const layer = createLayer({ width: 1000, height: 600 }, 1, surroundings);
  // The offset puts the tag's left edge 160 before its spot, at `left`, and its top at -6, so what
  // stands along the upper edge decides the height.
  const [, y] = keepInSight([-100, -90], [left + 160, 100], { width: 60, height: 40 }, layer);
  expect(100 + y).toBe(top);
});

// With the spot at 140, the toggle's 32 stops the tag at -108, so it ends only 8 from the pin.
// That is too near, and it moves up by its height and half the pin: -22 - 16 = -38.
it.each([
  ['where the canvas has room for them', 1000, [500, 200], [150, -130], [150, -146]],
  ['nearer where it ends on the right', 420, [200, 400], [150, 0], [52, -16]],
  ['as far out as there are no buttons', 420, [200, 200], [150, -130], [112, -146]],
  ['nearer where it ends on the left', 420, [150, 200], [-165, -60], [-118, -76]],
  ['right above a pin near the edge', 420, [60, 200], [-165, -60], [-28, -76]],
  ['right below a pin near the edge', 420, [60, 200], [-165, 60], [-28, 44]],
  [
    'above the pin where the column’s toggle would push them on to it',
    420,
    [140, 200],
    [-165, 0],
    [-108, -38],
  ],
  ['no nearer than they were meant to be', 420, [250, 200], [10, 0], [10, -16]],
  ['above the pin where it would cut them off beside that', 420, [400, 200], [10, 0], [-88, -38]],
  ['right below a pin near the upper edge', 420, [400, 30], [150, 0], [-88, 16]],
  ['beside a pin where they have no room below it', 1000, [500, 520], [1, 60], [16, -10]],
  ['below its upper edge', 1000, [500, 100], [150, -130], [150, -92]],
  ['above the buttons', 1000, [500, 500], [150, 130], [150, 10]],
] as const)('draws tags %s', (_, width, [x, y], [dx, dy], [left, top]) => {
  const tag = { width: 100, height: 22 };
  const layer = createLayer({ width, height: 600 }, 1, { hasColumnToggle: true });
  expect(keepInSight([dx, dy], [x, y], tag, layer)).toEqual([left, top]);

  // The mirrored page has to give the mirrored place. A corner is a left edge, so the tag's width
  // comes off as well.
  const mirrored = keepInSight([-dx, dy], [width - x, y], tag, { ...layer, isReversed: true });
  expect(mirrored).toEqual([-left - tag.width, top]);
});

it.each([0.5, 1, 3])('keeps tags that are drawn %s times as large beside the buttons', (scale) => {
  const layer = createLayer({ width: 900, height: 600 }, scale);
  const tag = { width: 100, height: 22 };
  // Spots are in the layer's units, while the buttons keep their 68 pixels of canvas at each
  // scale: the tag ends at 900 - 68 and 600 - 68.
  const [x, y] = [450 / scale, 300 / scale];
  const [left, top] = keepInSight([900, 600], [x, y], tag, layer);
  const end = [x + left + tag.width, y + top + tag.height].map((place) => place * scale);
  expect(end).toEqual([expect.closeTo(832), expect.closeTo(532)]);
});

// Underlined names are met 2 above the title's bottom, at -60 + 22 - 2 = -40, a box 16 below its
// top. Less than 3 beside the dot, the wire goes to the tag's nearer edge instead.
it.each([
  ['the line under a name on the right', LabelTheme.Annotation, [40, -60], [40, -40]],
  ['the line under a name on the left', LabelTheme.Annotation, [-140, -60], [-40, -40]],
  ['the lower edge of a tag right above', LabelTheme.Annotation, [-30, -90], [0, -40]],
  ['its corner where it would run along the text', LabelTheme.Annotation, [1, -90], [1, -40]],
  ['the upper edge of a tag right below', LabelTheme.Annotation, [-30, 40], [0, 40]],
  ['the line under a name that begins beside its dot', LabelTheme.Annotation, [5, 24], [5, 44]],
  ['the line under a name that ends beside its dot', LabelTheme.Annotation, [-105, 24], [-5, 44]],
  ['the side of a box', LabelTheme.StudioNext, [40, -60], [40, -44]],
] as const)('runs the wire to %s', (_, theme, corner, [x, y]) => {
  expect(getWireEnd(corner, { width: 100, height: 50 }, theme, 22)).toEqual([x, y]);
});
