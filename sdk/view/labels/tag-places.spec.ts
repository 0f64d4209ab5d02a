import { TagBox, TagPlaces } from './tag-places';

const makeBox = (top: number, left = 0, height = 20): TagBox => {
  return { left, top, width: 100, height, side: 0 };
};

it.each([
  ['where nothing is in its way', makeBox(130), 130],
  ['where others lie beside it', makeBox(100, 100), 100],
  ['just below another', makeBox(112), 124],
  ['just above another', makeBox(88), 76],
  ['beyond several', makeBox(165), 198],
  ['where it was, rather than far away', makeBox(120, 0, 250), 120],
])('puts a tag %s', (_, box, top) => {
  const places = new TagPlaces();
  for (const taken of [makeBox(100), makeBox(150), makeBox(174)]) places.take(taken, 0, 400);
  places.take(box, 0, 400);
  expect(box.top).toBe(top);
});

it('keeps a tag on one side of another that moves to and fro below it', () => {
  const places = new TagPlaces();
  const [heart, tag] = [makeBox(0), makeBox(0)];
  const tops = [101, 99, 101].map((top) => {
    for (const box of [heart, tag]) places.leave(box);
    heart.top = top;
    tag.top = 100;
    for (const box of [heart, tag]) places.take(box, 0, 400);
    return tag.top;
  });
  expect(tops).toEqual([77, 75, 77]);
});
