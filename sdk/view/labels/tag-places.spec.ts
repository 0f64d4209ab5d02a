import { TagBox, TagPlaces } from './tag-places';

const makeBox = (top: number, left = 0, height = 20, lowest = 400): TagBox => {
  return {
    left,
    top,
    width: 100,
    height,
    pinX: 0,
    pinY: 0,
    pinRadius: 0,
    highest: 0,
    lowest,
    drop: 0,
    freeFrames: 0,
  };
};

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

it('moves a name off the pin of another label, and leaves it there while that beats', () => {
  const places = new TagPlaces();
  const [tag, other] = [makeBox(100), { ...makeBox(300), pinX: 50, pinRadius: 10 }];
  const showFrame = (pinY: number) => {
    for (const box of [tag, other]) places.leave(box);
    tag.top = 100;
    other.top = 300;
    other.pinY = pinY;
    for (const box of [tag, other]) places.take(box);
    return tag.top;
  };
  const beat = [115, 115, 108, 95, 108, 115].map(showFrame);
  expect(beat).toEqual([100, 81, 74, 74, 74, 74]);
});
