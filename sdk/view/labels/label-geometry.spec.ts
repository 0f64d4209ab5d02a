import { CONTEXT_OFFSET, getBoxTransform, needsLeftSide } from './label-geometry';

/** Where the box of a context label lies on the canvas of a phone. */
function place(spot: [number, number], offset = CONTEXT_OFFSET) {
  const box = { width: 150, height: 60 };
  const phone = { width: 360, height: 370 };
  const isOnLeft = needsLeftSide(spot[0], box, phone);
  const transform = getBoxTransform(spot, offset, box, phone, isOnLeft);
  const [x, y] = transform.match(/-?\d+/g)!.map(Number);
  const pinSize = 32;
  return [spot[0] - pinSize / 2 + x, spot[1] - pinSize / 2 + y];
}

it.each([
  ['beside a spot on the left', [60, 100], [92, 84]],
  ['on the other side of a spot near the right edge', [300, 100], [118, 84]],
  ['within the canvas where neither side has room', [170, 100], [8, 84]],
  ['above the buttons along the lower edge', [60, 360], [92, 242]],
  ['below the upper edge', [60, 5], [92, 8]],
] as const)('puts the name of a structure %s', (_, [x, y], expected) => {
  expect(place([x, y])).toEqual(expected);
});

it('lets the name be dragged from where it stands', () => {
  expect(place([300, 100], [CONTEXT_OFFSET[0] - 20, 30])).toEqual([98, 114]);
});
