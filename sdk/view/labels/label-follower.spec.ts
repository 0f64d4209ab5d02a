/*
 * Checks where LabelFollower puts a label's tag and pin, and when it hides them, without a real
 * layout. A test builds its case with follow, changes the marker, the layer or the size of an
 * element by hand, and calls readPlace, which stands for one frame: measure, then write. Followers
 * that should make room for one another share one TagPlaces. The camera, the markers and the scene
 * belong to the global Orvex and outlast a test, so what is changed there carries over unless it
 * is put back.
 */
import type { SceneLeaf } from '../../engine-bridge/engine-types';
import { LabelTheme, StoryLabel } from '../../story/labels/story-label';
import { LabelElements, LabelFollower } from './label-follower';
import { createLayer } from './label-geometry';
import { TagPlaces } from './tag-places';

/**
 * The style is a plain object, so a transform reads back exactly as written, and the sizes are
 * plain properties, which on a real element are read-only. The classList is a real one, as tests
 * ask it what is shown.
 */
const makeElement = (size = {}) => {
  const { classList } = document.createElement('div');
  const style = {} as CSSStyleDeclaration;
  const methods = { querySelector: () => null, animate: vi.fn() };
  return { style, classList, ...methods, ...size } as unknown as HTMLElement;
};

/** Follows a spot with a tag of 100 px, which `readPlace` finds, seen from that spot. */
function follow(
  offset: [number, number],
  spot: [number, number],
  width: number,
  fixedScale = 1,
  tagPlaces = new TagPlaces(),
) {
  const elements: LabelElements = {
    ...{ container: makeElement(), label: makeElement(), wire: makeElement() },
    tag: makeElement({ offsetWidth: 100, offsetHeight: 40 }),
    title: makeElement({ offsetHeight: 22 }),
  };
  const layer = createLayer({ width, height: 800 }, fixedScale);
  // The follower gets this through a function and sees the same object each time, so a test can
  // swap the layer or the selection between two frames.
  const situation = { layer, isSelected: false };
  const listener = {
    canGlide: () => true,
    isPositionWanted: () => true,
    onMoved: vi.fn(),
    onDisplayChanged: vi.fn(),
  };
  const follower = new LabelFollower(tagPlaces, () => situation, listener);
  follower.attach(elements);
  follower.label = { id: 'l1', offset, theme: LabelTheme.Annotation } as StoryLabel;
  follower.marker = {
    canvasPos: spot,
    viewPos: [0, 0, -5],
  } as unknown as typeof follower.marker;
  const readPlace = () => {
    follower.measure();
    follower.write();
    // The numbers in the transform are multiplied by the scale, so that places compare in canvas
    // pixels whatever the size of the label.
    return elements.tag.style.transform.match(/-?[\d.]+/g)!.map((n) => Number(n) * fixedScale);
  };
  return { follower, readPlace, elements, situation };
}

/** The canvas shows the world's x and y. */
function lookAlongZ(): void {
  vi.spyOn(Orvex.renderer, 'worldPositionToCanvas').mockImplementation(([x, y], out) => {
    out[0] = x;
    out[1] = y;
    return out;
  });
}

it.each([
  ['on a wide page', 1200, 1, [-30, 40]],
  ['where it was drawn nearer to its spot', 700, 1, [-30, 40]],
  ['out of a narrow page', 700, 1, [200, 0]],
  ['of a large label', 1200, 2, [-30, 40]],
  ['to the other side of its spot', 1200, 1, [-260, 10]],
  ['over its spot', 1200, 1, [-200, 0]],
] as const)('keeps a tag under the pointer %s', (_, width, fixedScale, [x, y]) => {
  const { follower, readPlace } = follow([150, -130], [500, 400], width, fixedScale);
  const [left, top] = readPlace();
  // Each call takes the whole way since the drag began, not a step: -15, 20 and then -30, 40 moves
  // the tag by -30, 40 in all. The last argument says whether the drag ends.
  follower.dragTag(x / 2, y / 2, false);
  follower.dragTag(x, y, false);
  expect(readPlace()).toEqual([left + x, top + y]);
  follower.dragTag(x, y, true);
  expect(follower.label!.offset).not.toEqual([150, -130]);
});

it('leads a tag from its old place to a new one, once, also when its pin has another spot', () => {
  const { follower, readPlace, elements } = follow([150, -130], [500, 400], 1200);
  const [left, top] = readPlace();
  const animate = vi.fn();
  Object.assign(elements.tag, { animate });
  Object.assign(elements.wire, { animate: vi.fn() });
  follower.prepareGlide();
  follower.label!.offset = [-50, 20];
  Object.assign(follower.marker!, { canvasPos: [470, 410] });
  const [newLeft, newTop] = readPlace();
  follower.label!.offset = [-60, 20];
  readPlace();
  // The transform of a tag counts from its pin, which moves from 500, 400 to 470, 410. On the
  // canvas the tag must start at its old place, so the pin's 30 px to the left are added and its
  // 10 px down taken off. The offset changed afterwards must not start a second glide.
  const translate = [`${left - newLeft + 30}px ${top - newTop - 10}px`, '0 0'];
  expect(animate.mock.calls).toEqual([[{ translate }, expect.anything()]]);
});

it('holds the name of a structure still while that beats, until the camera moves', () => {
  const { renderer } = Orvex;
  lookAlongZ();
  const { follower, readPlace, elements } = follow([32, 0], [0, 0], 1200);
  const marker = { built: true, pos: [500, 400], viewPos: [0, 0, -5] };
  follower.label!.theme = LabelTheme.Context;
  follower.marker = marker as unknown as typeof follower.marker;
  // The spot goes 500, 510, 520, 530. At rest the name stays at 500; the third frame, with the
  // camera moving, takes over 520, and the last one, at rest again, keeps it though the spot is at
  // 530.
  const places = [true, true, false, true].map((isRested, beat) => {
    renderer.camera.rested = isRested;
    marker.pos = [500 + 10 * beat, 400];
    readPlace();
    return elements.container.style.transform;
  });
  const [first, turned] = ['translate(500px, 400px)', 'translate(520px, 400px)'];
  expect(places).toEqual([first, first, turned, turned]);
  vi.restoreAllMocks();
});

it('finds the place of a name anew once its structure is drawn, also while the camera rests', () => {
  lookAlongZ();
  const { renderer, scene } = Orvex;
  renderer.camera.rested = true;
  const object = scene.createObject({ objectId: 'muscle', shown: true }) as SceneLeaf;
  const pos: [number, number, number] = [500, 400, 0];
  // A copy is handed out, while the marker holds pos itself; changing pos in place below therefore
  // moves both.
  vi.spyOn(object, 'barycentricToWorldSpace').mockImplementation(() => [...pos]);
  const followMuscle = () => {
    const { follower, readPlace, elements } = follow([32, 0], [0, 0], 1200);
    follower.label!.theme = LabelTheme.Context;
    follower.marker = { built: true, object, pos, viewPos: [0, 0, -5] } as never;
    return () => [...readPlace(), elements.container.style.transform];
  };
  const readPlace = followMuscle();
  const before = readPlace();
  const mesh = { getIndices: () => [0, 1, 2] };
  object.renderables = [{ getRenderObject: () => mesh, occludesMarkers: () => true }] as never;
  pos.splice(0, 2, 1100, 30);
  // A second follower that meets the drawn structure afresh gives the place to compare with, so no
  // pixel is fixed here.
  const [place, expected] = [readPlace(), followMuscle()()];
  scene.destroyObject('muscle');
  vi.restoreAllMocks();
  expect(place).toEqual(expected);
  expect(place).not.toEqual(before);
});

it.each([
  ['more comes into the box', 400, 62],
  ['less does, right above the buttons', 790, 30],
])('keeps the upper edge of a name above its structure when %s', (_, y, offsetHeight) => {
  lookAlongZ();
  const { follower, readPlace, elements } = follow([32, 0], [0, 0], 390);
  follower.label!.theme = LabelTheme.Context;
  follower.marker = { built: true, pos: [200, y], viewPos: [0, 0, -5] } as never;
  const place = readPlace();
  // A box grown from 40 to 62 px, or shrunk to 30, may change only at its lower edge, so the
  // transform has to stay the same.
  Object.assign(elements.tag, { offsetHeight });
  follower.resize();
  expect(readPlace()).toEqual(place);
  vi.restoreAllMocks();
});

it.each([
  ['line of a label', 100, [430, 400]],
  ['pin of a folded one', 0, [430, 350]],
])('keeps the name of a structure off the %s whenever the camera rests', (_, offsetWidth, spot) => {
  lookAlongZ();
  const { camera } = Orvex.renderer;
  const tagPlaces = new TagPlaces();
  const other = follow([150, -130], spot as [number, number], 1200, 1, tagPlaces);
  Object.assign(other.elements.tag, { offsetWidth });
  other.readPlace();
  const { follower, readPlace } = follow([32, 0], [0, 0], 1200, 1, tagPlaces);
  follower.label!.theme = LabelTheme.Context;
  const pos = [500, 350];
  follower.marker = { built: true, pos, viewPos: [0, 0, -5] } as never;
  /** Half-way along the line, or on the pin. */
  const [dx, dy] = offsetWidth ? [75, -63] : [0, 0];
  const isHidden = () => {
    const [left, top] = readPlace().map((place, axis) => pos[axis] + place - 16);
    const [x, y] = other.follower.marker!.canvasPos;
    const [right, below] = [x + dx - left, y + dy - top];
    return right > 0 && right < 100 && below > 0 && below < 40;
  };
  const found = [isHidden()];
  const [left, top] = readPlace().map((place, axis) => pos[axis] + place - 16);
  // Puts the point to keep free right in the middle of the name, 50 px across and 20 px down. The
  // name stays there while the camera moves and gives way on the frame at rest.
  Object.assign(other.follower.marker!, { canvasPos: [left + 50 - dx, top + 20 - dy] });
  other.readPlace();
  for (const isRested of [false, true]) {
    camera.rested = isRested;
    found.push(isHidden());
  }
  expect(found).toEqual([false, true, false]);
  vi.restoreAllMocks();
});

it('takes the name of a structure off a label once the undo bar leaves room for that', () => {
  lookAlongZ();
  Orvex.renderer.camera.rested = true;
  const tagPlaces = new TagPlaces();
  const other = follow([150, 0], [150, 96], 320, 1, tagPlaces);
  Object.assign(other.elements.tag, { offsetWidth: 0 });
  other.readPlace();
  const { follower, readPlace, elements, situation } = follow([32, 0], [0, 0], 320, 1, tagPlaces);
  Object.assign(elements.tag, { offsetWidth: 180 });
  follower.label!.theme = LabelTheme.Context;
  follower.marker = { built: true, pos: [150, 96], viewPos: [0, 0, -5] } as never;
  const canvas = { width: 320, height: 192 };
  // The other pin has the same spot, so the name is on it when its 40 px reach from above that
  // height to below it. The camera rests all the time; only the layer without the bar brings the
  // change, and the second frame of each kind shows that the answer lasts.
  const isOnPin = [true, true, false, false].map((hasUndoBar) => {
    situation.layer = createLayer(canvas, 1, { hasUndoBar });
    const top = readPlace()[1] - 16;
    return top < 0 && top + 40 > 0;
  });
  expect(isOnPin).toEqual([true, true, false, false]);
  vi.restoreAllMocks();
});

it('keeps a name where it gave way to a label while the model turns, also after a picture', () => {
  lookAlongZ();
  const { camera } = Orvex.renderer;
  const tagPlaces = new TagPlaces();
  const other = follow([150, -130], [430, 350], 1200, 1, tagPlaces);
  other.readPlace();
  const { follower, readPlace, situation } = follow([32, 0], [0, 0], 1200, 1, tagPlaces);
  follower.label!.theme = LabelTheme.Context;
  follower.marker = { built: true, pos: [500, 350], viewPos: [0, 0, -5] } as never;
  const first = readPlace();
  // With the label gone nothing pushes the name aside any more, yet it has to stay, or it would
  // jump while the model is turned.
  other.follower.removeMarker();
  for (const isRested of [false, true]) {
    camera.rested = isRested;
    expect(readPlace()).toEqual(first);
  }
  const { layer } = situation;
  // A layer with a paperScale, as for a picture, gives another place for the time being. Going
  // back to the very same layer must bring the old one back, so the picture may not overwrite it.
  situation.layer = createLayer(layer.canvas, 0, { paperScale: 2 });
  expect(readPlace()).not.toEqual(first);
  situation.layer = layer;
  expect(readPlace()).toEqual(first);
  vi.restoreAllMocks();
});

it('shows the name of what the camera flies to once that is there, and leaves it beside an open menu', () => {
  lookAlongZ();
  const { camera } = Orvex.renderer;
  vi.spyOn(camera, 'getFrustum').mockReturnValue([]);
  const create = vi.spyOn(Orvex.scene.markers, 'create');
  const { follower, readPlace, elements } = follow([32, 0], [0, 0], 1200);
  const marker = { built: true, objectCentered: true, pos: [500, 350], viewPos: [0, 0, -9] };
  create.mockReturnValue(marker as never);
  follower.label!.theme = LabelTheme.Context;
  follower.placeMarker(follower.label!);
  // One frame with the camera in flight (lock) or arrived, and the name's spot at the given depth.
  // The place counts only when the tag is seen, otherwise it is false.
  const look = (lock: boolean, depth: number) => {
    Object.assign(camera, { lock, changed: false, rested: !lock });
    marker.viewPos[2] = -depth;
    const place = readPlace();
    const isSeen = !elements.tag.classList.contains('label__tag--awaited');
    return { isSeen, place: isSeen && [...place, elements.container.style.transform] };
  };
  const flight = [look(true, 9), look(true, 6)];
  const found = look(false, 3);
  // What querySelector finds in the tag stands for an open menu. While it finds something, neither
  // the new spot at 700 nor another flight may move or hide the name; once it finds nothing, the
  // place changes.
  Object.assign(elements.tag, { querySelector: () => elements.tag });
  marker.pos = [700, 350];
  const besideMenu = [look(true, 9), look(false, 9)];
  Object.assign(elements.tag, { querySelector: () => null });
  const afterwards = look(false, 9);
  camera.lock = false;
  vi.restoreAllMocks();
  expect(flight.map(({ isSeen }) => isSeen)).toEqual([false, false]);
  expect(found.isSeen).toBe(true);
  expect(besideMenu).toEqual([found, found]);
  expect(afterwards.place).not.toEqual(found.place);
});

it('lets the name of a structure be dragged from where it stands, but not out of sight', () => {
  lookAlongZ();
  const { follower, readPlace, situation } = follow([32, 0], [0, 0], 1200);
  follower.label!.theme = LabelTheme.Context;
  follower.marker = { built: true, pos: [500, 350], viewPos: [0, 0, -5] } as never;
  const [left, top] = readPlace();
  follower.dragTag(-20, 30, true);
  expect(readPlace()).toEqual([left - 20, top + 30]);
  // The drag is stopped at the lowest place allowed, and the excess is forgotten: if all 5000 px
  // were kept, the next 30 px up would not show.
  follower.dragTag(0, 5000, true);
  const [, lowest] = readPlace();
  expect(lowest).toBeLessThan(situation.layer!.lowest);
  follower.dragTag(0, -30, true);
  expect(readPlace()).toEqual([left - 20, lowest - 30]);
  vi.restoreAllMocks();
});

it('sets the name of a structure beside the middle of a low view, where the keyboard aims', () => {
  lookAlongZ();
  const { follower, readPlace, situation } = follow([32, 0], [0, 0], 400);
  situation.layer = createLayer({ width: 400, height: 200 }, 1, { hasUndoBar: true });
  follower.label!.theme = LabelTheme.Context;
  follower.marker = { built: true, pos: [200, 180], viewPos: [0, 0, -5] } as never;
  // This is how far the middle of the name, 100 px wide, lies beside its spot. Below 50 the spot
  // is within the name's width; 76 or more leaves at least 26 px between the spot and the nearer
  // edge.
  const measureWay = () => Math.abs(readPlace()[0] - 16 + 50);
  expect(measureWay()).toBeLessThan(50); // by mouse
  // An element must be in the document to take the focus. The layer that follows has the same
  // measures as the one before, so the focus is what differs.
  const control = document.body.appendChild(document.createElement('input'));
  control.focus();
  situation.layer = createLayer({ width: 400, height: 200 }, 1, { hasUndoBar: true });
  expect(measureWay()).toBeGreaterThanOrEqual(50 + 26);
  control.remove();
  vi.restoreAllMocks();
});

it('makes a card short in a small view, and whole again in a larger one', () => {
  const { follower, elements, situation } = follow([0, 0], [160, 90], 1200);
  const { tag } = elements;
  const isShort = () => tag.classList.contains('label__tag--short');
  // The height follows the class, as it would in a browser: 102 px whole and 58 px short. With a
  // fixed height the follower would not see what shortening the card gains.
  Object.defineProperties(tag, {
    offsetWidth: { value: 240 },
    offsetHeight: { get: () => (isShort() ? 58 : 102) },
  });
  const isShortOn = (width: number, height: number) => {
    situation.layer = createLayer({ width, height }, 1);
    follower.measure();
    return isShort();
  };
  expect([isShortOn(320, 192), isShortOn(360, 576), isShortOn(480, 206)]).toEqual([
    true,
    false,
    true,
  ]);
});

it('measures a name again that was in a hidden frame', () => {
  const { follower, readPlace, elements, situation } = follow([-150, -130], [500, 400], 1200);
  const place = readPlace();
  // An element in a hidden frame has no width. That 0 must not be kept once a new layer comes,
  // even one of the same size as before.
  Object.assign(elements.tag, { offsetWidth: 0 });
  follower.resize();
  Object.assign(elements.tag, { offsetWidth: 100 });
  situation.layer = createLayer({ width: 1200, height: 800 }, 1);
  expect(readPlace()).toEqual(place);
});

it('moves on to the face of a cut that takes its spot away, but for what stands there whole', () => {
  lookAlongZ();
  // A plane takes away the side where n times the place, plus d, is above 0. For the first that is
  // x - 300, so a spot at x = 500 moves to the cut at 300 and one at 250 stays. The second fades
  // over 40 px: at y = 90 the value is 10 and the spot stays; at y = 40 it is 60 and the spot
  // moves to y = 80, where it is 20, half of the fade.
  const planes = [
    { n: [1, 0, 0], d: -300 },
    { n: [0, -1, 0], d: 100, fade: true, fadeDistance: 40 },
  ] as unknown as ReturnType<typeof Orvex.renderer.clip.getActiveClips>;
  vi.spyOn(Orvex.renderer.clip, 'getActiveClips').mockReturnValue(planes);
  const whole = { isClippable: () => false, isSeen: () => true };
  const places = [
    { x: 250, y: 400 },
    { x: 500, y: 400 },
    { x: 500, y: 90 },
    { x: 500, y: 40 },
    { x: 500, y: 40, object: whole },
  ].map(({ x, y, object }) => {
    const { follower, readPlace, elements } = follow([32, 0], [x, y], 1200);
    Object.assign(follower.marker!, { pos: [x, y, 0], object });
    readPlace();
    return elements.container.style.transform;
  });
  expect(places).toEqual([
    'translate(250px, 400px)',
    'translate(300px, 400px)',
    'translate(300px, 90px)',
    'translate(300px, 80px)',
    'translate(500px, 40px)',
  ]);
  vi.restoreAllMocks();
});

it('hides where a cut leaves nothing to see of its structure behind its spot, until that closes', () => {
  lookAlongZ();
  const planes = [{ n: [1, 0, 0], d: -300 }] as unknown as ReturnType<
    typeof Orvex.renderer.clip.getActiveClips
  >;
  const clips = vi.spyOn(Orvex.renderer.clip, 'getActiveClips').mockReturnValue(planes);
  // Each part has its far wall at x = 200, and ends at another y.
  const ends: Record<string, number> = { part: 300, hidden: 900 };
  const { intersections } = Orvex.math;
  // Stands for a ray against the far wall at x = 200: it hits when it heads towards that wall and
  // starts at a y less than the end of the part.
  vi.spyOn(intersections, 'rayObject').mockImplementation((from, way, id) => {
    const isLeft = (from[0] - 200) * way[0] < 0 && from[1] < ends[id];
    return isLeft ? intersections.createHit() : null;
  });
  // At y = 400 only the part named hidden could still be hit, as 400 is less than 900 but not less
  // than 300. It is not shown, so it must not count, and the label goes.
  const parts = Object.keys(ends).map((objectId) => ({ objectId, shown: objectId === 'part' }));
  const object = { isClippable: () => true, isSeen: () => true, getLeafObjects: () => parts };
  const { follower, readPlace, elements, situation } = follow([32, 0], [500, 400], 1200);
  follower.label!.occludable = true;
  const isShownAt = (y: number, x = 500) => {
    Object.assign(follower.marker!, { pos: [x, y, 0], object });
    readPlace();
    return elements.label.classList.contains('label--shown');
  };
  Orvex.renderer.camera.rested = false;
  // At the edge of the cut, its pin still touches it.
  expect([isShownAt(250), isShownAt(400), isShownAt(400, 300.2)]).toEqual([true, false, true]);
  // Whoever reads it goes on.
  situation.isSelected = true;
  expect(isShownAt(400)).toBe(true);
  situation.isSelected = false;
  clips.mockReturnValue([]);
  expect(isShownAt(400)).toBe(true);
  vi.restoreAllMocks();
});

it('takes the name of a structure away once cuts leave nothing of that, until one opens', () => {
  const { renderer, scene } = Orvex;
  vi.spyOn(renderer.clip, 'getActiveClips').mockReturnValue([{ n: [1, 0, 0], d: 0 }] as never);
  const isCutAway = vi.spyOn(scene, 'isCutAway');
  const { follower, readPlace, elements } = follow([32, 0], [500, 400], 1200);
  follower.label!.theme = LabelTheme.Context;
  let isClippable = true;
  const object = { objectId: 'muscle', isSeen: () => true, isClippable: () => isClippable };
  Object.assign(follower.marker!, { object });
  const isShownWhere = (isGone: boolean) => {
    isCutAway.mockReturnValue(isGone);
    readPlace();
    return elements.label.classList.contains('label--shown');
  };
  expect([false, true, false].map(isShownWhere)).toEqual([true, false, true]);
  isClippable = false; // It stands there whole.
  expect(isShownWhere(true)).toBe(true);
  vi.restoreAllMocks();
});

it('goes with what it marks, whoever takes that away', () => {
  const { follower, readPlace, elements } = follow([32, 0], [500, 400], 1200);
  const isShown = [true, false, true].map((isSeen) => {
    Object.assign(follower.marker!, { object: { isSeen: () => isSeen } });
    readPlace();
    return elements.label.classList.contains('label--shown');
  });
  expect(isShown).toEqual([true, false, true]);
});

it.each([
  ['something beats before it', { occluded: true }],
  ['it beats over the edge', { canvasPos: [500, 803] }],
])('stays while %s, until the camera moves or it is hidden for good', (_, unseen) => {
  const { camera } = Orvex.renderer;
  const now = vi.spyOn(performance, 'now');
  const { follower, readPlace, elements } = follow([32, 0], [500, 797], 1200);
  follower.label!.occludable = true;
  const seen = { occluded: false, canvasPos: [500, 797] };
  // Each row is the time in ms, whether the label is unseen, and whether the camera rests. At 1100
  // it stays, as it was seen at 900, only 200 ms before. At 1900 the camera moves and it goes; at
  // 2000 the camera rests again, but only being seen at 2100 brings it back. At 9000 it has been
  // unseen since 2200, too long for a beat.
  const isShown = [
    [0, false, true],
    [100, true, true],
    [900, false, true],
    [1100, true, true],
    [1900, true, false],
    [2000, true, true],
    [2100, false, true],
    [2200, true, true],
    [9000, true, true],
  ].map(([time, isUnseen, rested]) => {
    now.mockReturnValue(time as number);
    camera.rested = rested as boolean;
    Object.assign(follower.marker!, seen, isUnseen && unseen);
    readPlace();
    return elements.label.classList.contains('label--shown');
  });
  expect(isShown).toEqual([true, true, true, true, false, false, true, true, false]);
  vi.restoreAllMocks();
});

it('goes at once where something has come back before its spot', () => {
  const { camera } = Orvex.renderer;
  const { markers } = Orvex.scene;
  const { extent } = markers;
  const { follower, readPlace, elements } = follow([32, 0], [500, 400], 1200);
  follower.label!.occludable = true;
  camera.rested = true;
  const isShown = [false, true].map((occluded) => {
    Object.assign(follower.marker!, { occluded });
    // The extent grows together with the occlusion, which tells this case from a beat: there the
    // extent is left as it was and the label stays for a while.
    markers.extent = extent + Number(occluded);
    readPlace();
    return elements.label.classList.contains('label--shown');
  });
  expect(isShown).toEqual([true, false]);
  markers.extent = extent;
});

it('keeps all that a tag says above the buttons', () => {
  const { readPlace } = follow([150, 0], [500, 760], 1200);
  expect(readPlace()[1]).toBe(-52);
});

it('gives way to another name, but not on to its own pin', () => {
  const tagPlaces = new TagPlaces();
  const labels = [0, 1].map(() => follow([-165, -45], [60, 400], 360, 1, tagPlaces));
  // This first round enters both labels in the shared TagPlaces, so that each then knows of the
  // other. The 44 px between the results leave a gap of 4 px between tags 40 px high.
  for (const { readPlace } of labels) readPlace();
  expect(labels.map(({ readPlace }) => readPlace()[1])).toEqual([-85, -41]);
});

it('keeps the order of names while the heart beats one past another', () => {
  lookAlongZ();
  const tagPlaces = new TagPlaces();
  const labels = [400, 410].map((y) => {
    const label = follow([100, 0], [500, y], 1200, 1, tagPlaces);
    Object.assign(label.follower.marker!, { built: true, pos: [500, y, 0] });
    return label;
  });
  const [beating, still] = labels;
  const isAbove = Array.from({ length: 40 }, (_, frame) => {
    // The spot swings between 370 and 430 and so passes the other one at 410 time and again. The
    // name that began above has to stay above, else the two would keep changing places.
    const y = 400 + 30 * Math.sin(frame / 4);
    Object.assign(beating.follower.marker!, { canvasPos: [500, y], pos: [500, y, 0] });
    for (const { follower } of labels) follower.measure();
    return y + beating.readPlace()[1] < 410 + still.readPlace()[1];
  });
  expect(isAbove).not.toContain(false);
  vi.restoreAllMocks();
});

it('leaves a name alone past whose end another one beats', () => {
  lookAlongZ();
  const tagPlaces = new TagPlaces();
  const [still, beating] = [
    follow([50, 0], [300, 400], 1200, 1, tagPlaces),
    follow([-50, 0], [606, 400], 1200, 1, tagPlaces),
  ];
  const heights = Array.from({ length: 40 }, (_, frame) => {
    const x = 606 + 6 * Math.sin(frame / 4);
    Object.assign(beating.follower.marker!, { built: true, canvasPos: [x, 400], pos: [x, 400, 0] });
    beating.follower.measure();
    return still.readPlace()[1];
  });
  expect(Math.max(...heights) - Math.min(...heights)).toBeLessThan(3);
  vi.restoreAllMocks();
});

it('keeps a tag at its height while its pin beats towards it at the end of the canvas', () => {
  lookAlongZ();
  const { follower, readPlace } = follow([24, 0], [516, 400], 700);
  const heights = Array.from({ length: 40 }, (_, frame) => {
    const x = 516 + 6 * Math.sin(frame / 4);
    Object.assign(follower.marker!, { built: true, canvasPos: [x, 400], pos: [x, 400, 0] });
    return readPlace()[1];
  });
  expect(Math.max(...heights) - Math.min(...heights)).toBeLessThan(5);
  vi.restoreAllMocks();
});

it('orders names anew on a canvas of another size', () => {
  const tagPlaces = new TagPlaces();
  const [first, second] = [400, 404].map((y) => follow([100, 0], [500, y], 1200, 1, tagPlaces));
  const isFirstAbove = () => {
    for (const { follower } of [first, second]) follower.measure();
    // Places count from each label's own spot, but the two spots are just 4 px apart, far less
    // than the height of a tag, so comparing them still tells the order.
    return first.readPlace()[1] < second.readPlace()[1];
  };
  const before = isFirstAbove();
  // Now its spot is 4 px below the other, 408 against 404. On the same canvas the old order holds;
  // a new width lets it be worked out again from the spots.
  Object.assign(first.follower.marker!, { canvasPos: [500, 408] });
  const moved = isFirstAbove();
  const layer = createLayer({ width: 1100, height: 800 }, 1);
  for (const { situation } of [first, second]) situation.layer = layer;
  expect([before, moved, isFirstAbove()]).toEqual([true, true, false]);
});

/** It reaches from its start 200 px across, and from 300 to 500 px down. */
function showModel(start: number) {
  const { scene } = Orvex;
  // The mocks read this object at each call, so a test can turn or fade the model by setting a
  // field.
  const model = { start, isFaded: false };
  // 768 indices make 256 triangles, which the leaf lays out as a grid of 16 by 16 points, 13 px
  // apart. The last point is 15 * 13 = 195 px from the first, so a model that starts at 500 ends
  // at 695, and its lower end is at 495.
  const mesh = { getIndices: () => ({ length: 768 }), isTranslucent: () => model.isFaded };
  const leaf = {
    boundary: { xmin: 0, ymin: 0, zmin: 0, xmax: 1, ymax: 1, zmax: 1 },
    renderables: [{ getRenderObject: () => mesh, occludesMarkers: () => !model.isFaded }],
    barycentricToWorldSpace: (_: number, corner: number) => {
      const place = corner / 3;
      return [model.start + (place % 16) * 13, 300 + Math.floor(place / 16) * 13, 0];
    },
  };
  vi.spyOn(scene, 'getEnabledLeaves').mockReturnValue(['heart']);
  scene.objects['heart'] = leaf as never;
  return model;
}

it('sets a name that has no room beside a model in line with its spot', () => {
  lookAlongZ();
  showModel(100);
  const { follower, readPlace } = follow([32, 0], [0, 0], 360);
  follower.label!.theme = LabelTheme.Context;
  follower.marker = { built: true, pos: [200, 400], viewPos: [0, 0, -5] } as never;
  // The model covers 100 to 295 of 360 px, which leaves 100 px on the left and 65 on the right for
  // a name 100 px wide. The middle of the name therefore has to come within 8 px of its spot,
  // across the model.
  const [left] = readPlace();
  expect(Math.abs(left - 16 + 50)).toBeLessThan(8);
  // Put in by hand, so restoreAllMocks does not take it out again.
  delete Orvex.scene.objects['heart'];
  vi.restoreAllMocks();
});

it.each([
  ['on the screen', {}],
  ['on paper', { paperScale: 1 }],
])(
  'leaves a model %s free where there is room beside it, and stays there until that is zoomed',
  (_, surroundings) => {
    lookAlongZ();
    const { renderer, scene } = Orvex;
    const model = showModel(500);
    const { follower, readPlace, elements, situation } = follow([32, 0], [0, 0], 1200);
    situation.layer = createLayer({ width: 1200, height: 800 }, 1, surroundings);
    follower.label!.theme = LabelTheme.Context;
    const viewPos = [0, 0, -5];
    follower.marker = { built: true, pos: [610, 400], viewPos } as never;
    const place = readPlace();
    expect(610 + place[0] - 16).toBeGreaterThanOrEqual(695);
    model.start = 600; // Somebody turns it.
    // The model now reaches from 600 to 795 and so lies behind the name, which stays all the same,
    // both while the camera moves and when it rests.
    for (const isRested of [false, true]) {
      renderer.camera.rested = isRested;
      expect(readPlace()).toEqual(place);
    }
    // Brings the spot to another depth, which counts as a zoom, and lets the camera move and then
    // rest. Then it asks whether the name's box of 100 by 40 px is clear of the model on at least
    // one side.
    const isFreeAfterZoom = (depth: number) => {
      viewPos[2] = -depth;
      for (const isRested of [false, true]) {
        renderer.camera.rested = isRested;
        readPlace();
      }
      const [left, top] = readPlace().map((value, axis) => [610, 400][axis] + value - 16);
      const isBeside = left + 100 <= model.start || left >= model.start + 195;
      return isBeside || top + 40 <= 300 || top >= 495;
    };
    expect(isFreeAfterZoom(3)).toBe(true);
    expect(elements.tag.animate).toHaveBeenCalledOnce();
    model.isFaded = true; // One looks at what stands out from it.
    model.start = 500;
    // A faded model does not occlude markers and is no longer kept free, so here the name is
    // expected to lie over it.
    expect(isFreeAfterZoom(5)).toBe(false);
    delete scene.objects['heart'];
    vi.restoreAllMocks();
  },
);
