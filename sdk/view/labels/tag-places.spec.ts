/*
 * Checks the tops that tags end up with, first in still layouts, then over a hundred frames of
 * movement. Both go through arrange, which puts all boxes before it asks for a drop, since each
 * drop depends on the others. The second test keeps one TagPlaces, as a box that is new to it
 * would lose its steadied place.
 */
import { TagBox, TagPlaces } from './tag-places';

const makeBox = (top: number, changes: Partial<TagBox> = {}) => {
  // Without overrides nothing beats: the order comes from the calm places, while the drop counts
  // from top.
  const calm = { calmTop: top, calmPinY: changes.pinY ?? 0 };
  return Object.assign(
    new TagBox(),
    { top, ...calm, width: 100, height: 20, lowest: 400 },
    changes,
  );
};

/** Of a tag far away. */
const makePin = (pinY: number) => makeBox(300, { left: 200, pinX: 50, pinY, pinRadius: 10 });

function arrange(boxes: TagBox[], places = new TagPlaces()): number[] {
  for (const box of boxes) places.put(box);
  return boxes.map((box) => box.top + places.findDrop(box));
}

// In the first case, tags 20 high with a gap of 4 need tops 24 apart. Pushing down gives 100 and
// 124, pushing up 96 and 120; half-way lie 98 and 122.
it.each([
  ['where nothing is in their way', [makeBox(100), makeBox(120)], [98, 122]],
  ['side by side', [makeBox(100), makeBox(100, { left: 108 })], [100, 100]],
  ['in the order of their pins', [makeBox(100, { pinY: 9 }), makeBox(100)], [112, 88]],
  ['below the upper edge', [makeBox(0), makeBox(4)], [0, 24]],
  [
    'around one that is held',
    [makeBox(80), makeBox(90, { highest: 90, lowest: 110 }), makeBox(100)],
    [66, 90, 114],
  ],
  [
    'below one that is held where there is no room above',
    [makeBox(0), makeBox(20, { highest: 20, lowest: 40 })],
    [44, 20],
  ],
  [
    'above one that is held where there is no room below',
    [makeBox(370), makeBox(360, { highest: 360, lowest: 380 })],
    [336, 360],
  ],
  [
    'above an opened text where they cover less of one another there',
    [makeBox(95, { lowest: 142 }), makeBox(10, { height: 240, lowest: 258, isOpened: true })],
    [0, 18],
  ],
  [
    'evenly where there is too little room',
    [0, 10, 20].map((top) => makeBox(top, { lowest: 50 })),
    [0, 15, 30],
  ],
  ['off the pins of others', [makeBox(100), makePin(122)], [88, 300]],
  ['to the free side of two pins', [makeBox(100), makePin(106), makePin(116)], [72, 288, 312]],
  ['off a pin at the end of their room', [makeBox(100, { lowest: 100 }), makePin(75)], [41, 300]],
  [
    'off a pin, and others out of their way',
    [makeBox(100), makeBox(110), makePin(90)],
    [104, 128, 300],
  ],
])('puts tags %s', (_, boxes, tops) => {
  expect(arrange(boxes)).toEqual(tops);
});

it('lets tags glide while their pins beat', () => {
  const places = new TagPlaces();
  const pins = [100, 101, 104, 130, 131, 150, 300];
  const boxes = pins.map((pinY) => makeBox(pinY, { pinY }));
  const frames = Array.from({ length: 100 }, (_, frame) => {
    boxes.forEach((box, index) => {
      // The swing of 6 stays within the slack of 8, and the index shifts the beats against one
      // another.
      const y = pins[index] + 6 * Math.sin(frame / 5 + index);
      Object.assign(box, { top: y, pinY: y, calmTop: y, calmPinY: y });
    });
    return arrange(boxes, places);
  });
  // Their order shows after a beat.
  const later = frames.slice(40);
  // The slice starts one later, so later[frame] is the frame before.
  const steps = later
    .slice(1)
    .flatMap((tops, frame) => tops.map((top, i) => top - later[frame][i]));
  // A pin moves at most 6 / 5 = 1.2 pixels per frame; touching tags that traded places would jump
  // by about 24.
  expect(Math.max(...steps.map(Math.abs))).toBeLessThan(2);
});
