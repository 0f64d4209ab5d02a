import { TagBox, TagPlaces } from './tag-places';

const makeBox = (top: number, left = 0, height = 20, lowest = 400): TagBox =>
  Object.assign(new TagBox(), { left, top, width: 100, height, lowest });

it.each([
  ['where nothing is in its way', makeBox(130), 130],
  ['where others lie beside it', makeBox(100, 200), 100],
  ['just below another', makeBox(112), 124],
  ['just above another', makeBox(88), 76],
  ['below another if its pin lies lower', { ...makeBox(88), pinY: 1 }, 124],
  ['above another if its pin lies higher', { ...makeBox(112), pinY: -1 }, 76],
  ['beyond several', makeBox(165), 198],
  ['where it was, rather than far away', makeBox(250, 50), 250],
  ['below a text that makes room for it', makeBox(250, 100), 264],
  ['far away if it has a long text', makeBox(250, 100, 60), 36],
  ['at the edge where a text without any room covers less', makeBox(180, 100, 150), 0],
])('puts a tag %s', (_, box, top) => {
  const places = new TagPlaces();
  const large = makeBox(100, 100, 260);
  for (const taken of [makeBox(100), makeBox(150), makeBox(174), large]) places.take(taken);
  places.take(box);
  expect(box.top).toBe(top);
});

it('keeps a tag where it gave way, until its own place has been free for a while', () => {
  const places = new TagPlaces();
  const [other, tag] = [makeBox(0), makeBox(0)];
  const showFrame = (otherTop: number) => {
    for (const box of [other, tag]) places.leave(box);
    other.top = otherTop;
    tag.top = 100;
    for (const box of [other, tag]) places.take(box);
    return tag.top;
  };
  const passing = [101, 99, 125, 80, 101].map(showFrame);
  expect(passing).toEqual([77, 77, 77, 56, 56]);
  const later = Array.from({ length: 100 }, () => showFrame(200));
  expect([later[0], later[99]]).toEqual([56, 100]);
});

it('moves tags together where the gaps between them are too small for another one, and leaves them there', () => {
  const places = new TagPlaces();
  const tags = [20, 110, 120].map((top) => makeBox(top, 0, 60, 190));
  const showFrame = () => {
    for (const tag of tags) places.leave(tag);
    for (const tag of tags) {
      tag.top -= tag.drop;
      places.take(tag);
    }
    return tags.map(({ top }) => top);
  };
  const frames = Array.from({ length: 100 }, showFrame);
  expect([frames[0], frames[99]]).toEqual([
    [0, 64, 128],
    [0, 64, 128],
  ]);
});

it('moves a text away from another tag that it covers where it gave way', () => {
  const places = new TagPlaces();
  const text = { ...makeBox(163, 0, 152, 348), drop: 13 };
  const name = makeBox(304, 0, 20, 348);
  for (let frame = 0; frame < 100; frame++) {
    places.leave(text);
    places.leave(name);
    text.top = 163;
    name.top = 304;
    places.take(text);
    places.take(name);
  }
  expect([text.top, name.top]).toEqual([148, 304]);
});

it('makes room only where others may go', () => {
  const places = new TagPlaces();
  const above = { ...makeBox(100), highest: 90 };
  const below = makeBox(126, 0, 20, 170);
  const tag = { ...makeBox(112, 0, 20, 140), highest: 80 };
  for (const box of [above, below, tag]) places.take(box);
  expect([above.top, tag.top, below.top]).toEqual([90, 114, 138]);
});

it.each([
  ['out of the way of a wire', { left: 20, top: 100 }, 26],
  ['off a pin', { left: -50, top: 190, pinY: 300 }, 210],
  ['where its own wire runs through no text', { left: 220, top: 60, pinY: 60 }, 16],
  ['on its own pin where it was meant to be', { left: 200, top: 300, pinX: 210, pinY: 310 }, 300],
])('puts a tag %s', (_, place, top) => {
  const places = new TagPlaces();
  const label = { pinRadius: 10, hasWire: true, line: 20 };
  places.take(Object.assign(makeBox(50, 100), label, { pinY: 200 }));
  const box = Object.assign(makeBox(0), label, place);
  places.take(box);
  expect(box.top).toBe(top);
});

it('folds a tag without room until there has been some for a while, or it is selected', () => {
  const places = new TagPlaces();
  const [other, tag] = [0, 10].map((top) =>
    Object.assign(makeBox(top, 0, 20, 30), { canFold: true }),
  );
  const showFrames = (isSelected = false) => {
    Object.assign(tag, { isSelected, canFold: !isSelected });
    for (let frame = 0; frame < 100; frame++) {
      for (const box of [other, tag]) places.leave(box);
      for (const box of [other, tag]) {
        box.top -= box.drop;
        places.take(box);
      }
    }
    return [other.isFolded, tag.isFolded];
  };
  expect(showFrames()).toEqual([false, true]);
  expect(showFrames(true)).toEqual([true, false]);
  expect(showFrames()).toEqual([false, true]);
  other.left = 200;
  expect(showFrames()).toEqual([false, false]);
});
