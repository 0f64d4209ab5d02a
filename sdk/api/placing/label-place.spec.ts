/*
 * Checks where texts go beside a model, and whether all of them find room. For the first question,
 * findWay builds a model from a few points, gives findWayBeside a label and the labels that
 * already have their places, and returns the chosen offset from the pin. For the second,
 * canTellAll judges labels on the sides they have, and couldTellAll judges them as if they could
 * still change sides. The cases share one Orvex renderer and scene, so the canvas size that one of
 * them sets has to be reset before the next.
 */
import { EngineService } from '../../engine-bridge/engine.service';
import { StoryLabel } from '../../story/labels/story-label';
import { createLayer } from '../../view/labels/label-geometry';
import { CANVAS, MODEL, showWorldFlat } from './canvas-for-tests';
import { canTellAll, couldTellAll, findWayBeside } from './label-place';
import { findOutline } from './model-outline';

const TEXT = 'It carries blood from the body to the lungs. '.repeat(4);

/** Over the height of the model. */
const DOWN = Array.from({ length: 11 }, (_, index) => 0.5 - 0.1 * index);

// A label at 0.1 then has its pin at (0.1 + 1) / 2 * 1000 = 550 pixels across, and y 0 lies at
// 360.
beforeEach(showWorldFlat);

/** Beside a model that one sees at these places across the canvas, with a hand below that. */
function findWay(
  across: number[],
  label: StoryLabel,
  others: StoryLabel[],
  canvas = CANVAS,
  latest?: [number, number],
) {
  const { renderer, scene } = Orvex;
  // The hand at y -1.5 lies at 900 pixels, below the 720 of the canvas. If it counted as seen, the
  // model would end at 950 instead of 600, and names would be sent there.
  const places = [...across.flatMap((x) => DOWN.map((y) => [x, y, 0])), [0.9, -1.5, 0]];
  const renderables = [{ getRenderObject: () => ({ getIndices: () => places.flat() }) }];
  // The flat list holds three numbers for each place, so corner 6 is the third place.
  const barycentricToWorldSpace = (_: number, corner: number) => places[corner / 3];
  scene.objects['model'] = { boundary: MODEL, renderables, barycentricToWorldSpace } as any;
  scene.objects['hidden'] = { isSeen: () => false } as any;
  vi.spyOn(scene, 'getEnabledLeaves').mockReturnValue(['model']);
  Object.assign(renderer.canvas, canvas);
  const box = { ...MODEL, xmin: -1, xmax: 1, ymin: -2 };
  const leaves = { getVisibleLeaves: () => ['model'], getBoundaryFromObjects: () => box };
  const engine = leaves as unknown as EngineService;
  const layer = createLayer(canvas);
  const { offset } = findWayBeside(label, others, findOutline(engine), layer, latest);
  delete scene.objects['model'];
  delete scene.objects['hidden'];
  return offset;
}

/**
 * A pos among the fields replaces the one made from x, as they are spread last.
 */
const makeLabel = (x: number, fields: Partial<StoryLabel> = {}): StoryLabel =>
  Object.assign(new StoryLabel('Name'), { pos: [x, 0, 0], ...fields });

it('sets texts to the nearer side of the model, until another one has more room for them', () => {
  // Each text joins the list with the offset it got, so the order of the calls decides where later
  // ones go.
  const labels: StoryLabel[] = [];
  const place = (description: string, x: number) => {
    const label = makeLabel(x, { description });
    const offset = findWay([-0.2, 0.2], label, labels);
    labels.push(Object.assign(label, { offset }));
    return offset[0] > 0 ? 'right' : 'left';
  };
  expect(place('', -0.1)).toBe('left');
  const nearRight = [TEXT, TEXT, TEXT, '', TEXT, TEXT, TEXT].map((text) => place(text, 0.1));
  expect(nearRight).toEqual(['right', 'right', 'left', 'right', 'left', 'right', 'left']);
});

// In the second row the pin is at 725 and the model reaches from 450 to 995. The right edge is
// nearer, 270 pixels against 275, but only 5 pixels of canvas are left beyond it.
it.each([
  ['the nearer side where neither has room', 640, 0.1, [-0.45, 0.55], 'right'],
  ['the far side where only that has room', 1000, 0.45, [-0.1, 0.99], 'left'],
])('sets a name to %s', (_, width, x, model, side) => {
  const [way] = findWay(model, makeLabel(x), [], { ...CANVAS, width });
  expect(way > 0 ? 'right' : 'left').toBe(side);
});

// The spot is itself the left end here, so both 24 and -24 are tried. At -0.97 the pin stands at
// 15 pixels, and a name 24 to its left would lie beyond the edge.
it.each([
  ['away from the model', -0.5, -24],
  ['towards it where the canvas ends', -0.97, 24],
])('sets the name of a place in free space %s', (_, x, way) => {
  expect(findWay([-0.2, 0.2], makeLabel(x), [])).toEqual([way, -8]);
});

it('sets a text to the far side where it would lie on its own pin on the near one', () => {
  const canvas = { width: 560, height: 400 };
  const [name, text] = ['', TEXT].map((description) =>
    findWay([-0.2, 0.35], makeLabel(0.3, { description }), [], canvas),
  );
  // A text that lies on its own pin counts as folded and costs a RIVAL more. A bare name doesn't,
  // so it stays on the near side.
  expect([name, text].map(([way]) => Math.sign(way))).toEqual([1, -1]);
});

it('sets a name to the fuller side where only that has a free place', () => {
  // The left side holds 480 characters and the right 360, with the pin halfway between the edges.
  // A free place may use the whole column, any other only the share in FULLEST, so a gap on the
  // fuller side can win.
  const others = [
    [-0.19, -352, 240],
    [-0.19, -130, 240],
    [0.19, -184, 180],
    [0.19, 0, 180],
  ].map(([x, height, length]) =>
    makeLabel(x, { description: 'x'.repeat(length), offset: [Math.sign(x) * 13, height] }),
  );
  expect(findWay([-0.2, 0.2], makeLabel(0), others)[0]).toBeLessThan(0);
});

// The model ends 50 pixels from the pin, and GAP makes that 58. Heights go in tens, less GAP: -38
// is -30 - 8. A pin in the way needs a steeper line the nearer it is: 22 clears one that is 40
// pixels off, 42 one that is 25 off.
it.each([
  ['beside what one sees of the model', [], -8],
  ['off a name that stands there', [makeLabel(0.1, { offset: [58, -8] })], -38],
  ['off the corner of a name', [makeLabel(0.1, { pos: [0.1, -0.1, 0], offset: [78, -36] })], -28],
  ['off a line', [makeLabel(0.1, { pos: [0.1, -0.3, 0], offset: [120, -200] })], -48],
  ['past a line', [makeLabel(0.13, { pos: [0.13, 0.02, 0], offset: [25, 150] })], -38],
  ['where the text of a hidden structure would be', [makeLabel(0.1, { objectId: 'hidden' })], -8],
  ['past a pin', [makeLabel(0.18, { offset: [200, -200] })], 22],
  ['past a pin right beside its own', [makeLabel(0.15, { offset: [200, -200] })], 42],
])('sets a name %s', (_, others, height) => {
  expect(findWay([-0.2, 0.2], makeLabel(0.1), others)).toEqual([58, height]);
});

it('sets a name past a pin that is drawn on the face of a cut', () => {
  // On the plane y = 0 the pin at y 0.5 comes down to the very place of the case "past a pin", so
  // the same 22 is expected.
  const cut = [{ n: [0, 1, 0], d: 0 }] as any;
  vi.spyOn(Orvex.renderer.clip, 'getActiveClips').mockReturnValue(cut);
  const cutAway = makeLabel(0, { pos: [0.18, 0.5, 0], offset: [200, -200] });
  expect(findWay([-0.2, 0.2], makeLabel(0.1), [cutAway])).toEqual([58, 22]);
});

it('sets a name to the far side rather than on to a line', () => {
  const canvas = { width: 900, height: 536 };
  // Takes the pin in canvas pixels and turns them back into world coordinates: 405 of 900 becomes
  // -0.1.
  const make = (x: number, y: number, length: number, offset?: [number, number]) =>
    makeLabel(0, { title: 'x'.repeat(length), pos: [x / 450 - 1, 1 - y / 268, 0], offset });
  const others = [
    make(347, 275, 12, [-164, -56]),
    make(521, 330, 14, [150, -124]),
    make(358, 181, 18, [-58, -8]),
    make(381, 293, 21, [-81, 42]),
  ];
  expect(findWay([-0.3, 0.3], make(405, 248, 21), others, canvas)[0]).toBeGreaterThan(0);
});

const SMALL_CANVAS = { width: 600, height: 386 };
const makeOnSmallCanvas = (x: number, y: number, fields: Partial<StoryLabel>) =>
  makeLabel(0, { title: 'Its own vessel', pos: [x / 300 - 1, 1 - y / 193, 0], ...fields });

// Only the side is compared, not how far the text goes. A height of -158 is the topmost that
// HEIGHTS allows: -150 - 8.
it.each([
  [
    'picture below a line rather than past a pin',
    makeOnSmallCanvas(245, 263, { description: '<img src="">' }),
    [],
    [-1, -8],
  ],
  [
    'text far up rather than push another on to a line',
    makeOnSmallCanvas(232, 286, { description: 'x'.repeat(57) }),
    [makeOnSmallCanvas(245, 263, { description: 'x'.repeat(94), offset: [-55, -8] })],
    [-1, -158],
  ],
  [
    'text to the narrow side rather than beside the pin of another label',
    makeOnSmallCanvas(361, 269, { title: 'x'.repeat(32), description: 'x'.repeat(41) }),
    [makeOnSmallCanvas(242, 280, { title: '', offset: [0, 0] })],
    [1, -8],
  ],
  [
    'text to the far side rather than on to names that have no room to give way',
    makeOnSmallCanvas(330, 160, { description: 'x'.repeat(118) }),
    [makeOnSmallCanvas(381, 270, { description: 'x'.repeat(57), offset: [24, -8] })],
    [-1, -28],
  ],
])('sets a %s', (_, label, more, expected) => {
  const others = [
    makeOnSmallCanvas(226, 198, { title: 'Right atrium', offset: [-165, -60] }),
    makeOnSmallCanvas(351, 238, { offset: [150, -130] }),
    ...more,
  ];
  const [way, height] = findWay([-0.34, 0.32], label, others, SMALL_CANVAS);
  expect([Math.sign(way), height]).toEqual(expected);
});

it('keeps a text, which can be folded, on the side of the body that it tells of', () => {
  const make = (y: number, length: number, offset?: [number, number]) =>
    makeLabel(0.4, { pos: [0.4, y, 0], description: 'x'.repeat(length), offset });
  // Three texts already crowd the near side, whose edge is 32 pixels from the pin. The far edge is
  // 288 away, and FAR makes each pixel of a text's way count one and a half times.
  const others = [0.45, 0.2, -0.05].map((y) => make(y, 25, [60, -8]));
  const [way] = findWay([-0.5, 0.5], make(-0.2, 60), others, { width: 640, height: 600 });
  expect(way).toBeGreaterThan(0);
});

it('leaves texts in the order of their pins where one pushes the other away', () => {
  const canvas = { width: 800, height: 436 };
  const make = (x: number, y: number, title: string, fields: Partial<StoryLabel>) =>
    makeLabel(0, { title, pos: [x / 400 - 1, 1 - y / 218, 0], ...fields });
  const picture = { description: `${'x'.repeat(30)}<img src="">` };
  const others = [
    make(458, 269, 'Left ventricle', { offset: [150, -130] }),
    make(316, 224, 'Right atrium', { offset: [-165, -60] }),
    make(431, 177, 'Pulmonary trunk', { description: 'To the lungs.', offset: [83, -88] }),
    make(389, 200, 'Aortic valve', { ...picture, offset: [-113, -48] }),
  ];
  const [, height] = findWay([-0.29, 0.265], make(390, 98, 'Aorta', picture), others, canvas);
  // Nearer to its pin, it would go below the trunk's text.
  expect(height).toBeLessThan(-8);
});

// The nearest place is at 58, -8. Staying at 90, -28 costs less than MOVE in addition, but 300 is
// 242 pixels further out and costs more. At 20 the text would lie on the model, which ends 50
// pixels from the pin.
it.each<[string, [number, number], boolean, StoryLabel[]]>([
  ['stays in a free place', [90, -28], true, []],
  ['leaves the model', [20, -8], false, []],
  ['leaves a place far away', [300, -8], false, []],
  [
    'leaves a line',
    [90, -28],
    false,
    [makeLabel(0.1, { pos: [0.1, -0.3, 0], offset: [120, -200] })],
  ],
])('sees to it that a text %s', (_, latest, stays, others) => {
  const way = findWay([-0.2, 0.2], makeLabel(0.1), others, CANVAS, latest);
  // Compared by identity: a text that stays gets back the very array that was passed in, while a
  // newly rated place has its own.
  expect(way === latest).toBe(stays);
});

// Each side is measured by itself, so a fourth text on the right fails though the left has only
// two. The single texts pass that measure or not, but must also keep off their own pin.
it.each<[string, number, number, number, boolean, number?]>([
  ['find room on both sides', 3, 3, 1, true],
  ['find none though the other side has some', 2, 4, 1, false],
  ['find none once they are enlarged', 3, 3, 1.5, false],
  ['find none once the frame would push a single one on to its pin', 0, 1, 3, false],
  ['find none in a frame that would push a single one over its pin', 0, 1, 1, false, 300],
])('tells that texts %s', (_, leftCount, rightCount, scale, expected, width = CANVAS.width) => {
  const canvas = Object.assign(Orvex.renderer.canvas, { ...CANVAS, width });
  const makeLabels = (count: number, x: number) =>
    Array.from({ length: count }, () =>
      Object.assign(new StoryLabel('Name'), { description: TEXT, offset: [x, 0], pos: [0, 0, 0] }),
    );
  const labels = [...makeLabels(leftCount, -40), ...makeLabels(rightCount, 40)];
  expect(canTellAll(labels, createLayer(canvas, scale))).toBe(expected);
});

it.each([
  { x: 0.2, expected: false },
  { x: -0.2, expected: true },
])('tells whether a text would lie on the pin of another label at $x', ({ x, expected }) => {
  const label = Object.assign(new StoryLabel('Name'), { description: TEXT, offset: [40, 0] });
  const labels = [0, x].map((place) => ({ ...label, pos: [place, 0, 0] }) as StoryLabel);
  // The copy keeps the offset but becomes a bare name, so what counts is its pin: at 600 it is
  // under the first text, which starts at 540, and at 400 it is beside it.
  labels[1].description = '';
  expect(canTellAll(labels, createLayer(CANVAS))).toBe(expected);
});

/**
 * Long sources and addresses must not count as text: ten links of over 200 characters fit where
 * seven texts of 180 don't. The "<40%" must count, as it opens no tag.
 */
const picture = `<img src="data:image/png;base64,${'A'.repeat(3000)}">`;
const link = `[Read more](https://site.example/${'a'.repeat(200)})`;
it.each([
  ['six texts', 6, TEXT, true],
  ['seven texts', 7, TEXT, false],
  ['seven texts that compare', 7, `If <40%: ${TEXT}`, false],
  ['six pictures', 6, picture, true],
  ['ten pictures', 10, picture, false],
  ['ten links', 10, link, true],
])('tells whether %s could share the sides of the view', (_, count, description, expected) => {
  // All of them are on the right, which doesn't matter here: couldTellAll compares their total
  // height with the room of both columns.
  const texts = Array.from({ length: count }, () =>
    makeLabel(0.1, { description, offset: [40, 0] }),
  );
  expect(couldTellAll(texts, createLayer(CANVAS))).toBe(expected);
});
