/*
 * Tests the search for a label's place on scenes made of rectangles filled with points. Each test
 * hands over the box, the layer, the points to be named, those of the model, and two measures that
 * weigh a place: its way and what it hides. The first two scenes have free ground beside the
 * model, the third has none, and the last has no model but a pin in the way.
 */
import { findClearPlace, getDistance } from './clear-place';
import { createLayer, Frame, getOverlap, Offset } from './label-geometry';
import { TagBox, TagPlaces } from './tag-places';

const box = { width: 176, height: 60 };

/** Places all over a rectangle. */
function cover({ left, top, right, bottom }: Frame): Offset[] {
  const places: Offset[] = [];
  // The far edge is met only if the side is a multiple of 8. From 300 to 360 the last column is
  // 356: 8 columns and, from 200 to 400, 26 rows make 208 places.
  for (let y = top; y <= bottom; y += 8) {
    for (let x = left; x <= right; x += 8) places.push([x, y]);
  }
  return places;
}

it.each([
  ['a structure at the left edge', { left: 300, top: 200, right: 360, bottom: 400 }, 'left'],
  ['one at the right edge', { left: 540, top: 200, right: 600, bottom: 400 }, 'right'],
  ['one on top', { left: 420, top: 100, right: 480, bottom: 160 }, 'top'],
  ['one at the foot', { left: 420, top: 440, right: 480, bottom: 500 }, 'bottom'],
] as const)('sets a name on free ground beside %s of the model', (_, structure, edge) => {
  const model = { left: 300, top: 100, right: 600, bottom: 500 };
  const spot: Offset = [
    (structure.left + structure.right) / 2,
    (structure.top + structure.bottom) / 2,
  ];
  // A quarter, the same share that the card gives to nearness.
  const measureWay = (place: Offset) => getDistance(spot, place, box) / 4;
  const layer = createLayer({ width: 900, height: 700 });
  const named = cover(structure);
  const place = findClearPlace(box, layer, named, cover(model), measureWay, () => 0);
  expect(getOverlap(place, box, model)).toBe(0);
  // Being clear of the model isn't enough: some point of the structure has to be less than 32
  // pixels away.
  expect(Math.min(...named.map((spot) => getDistance(spot, place, box)))).toBeLessThan(32);
  const isBeyond = {
    left: place[0] + box.width <= model.left,
    right: place[0] >= model.right,
    top: place[1] + box.height <= model.top,
    bottom: place[1] >= model.bottom,
  };
  expect(isBeyond[edge]).toBe(true);
});

it('names the breastbone at its own height, not beside the head that is nearer', () => {
  const bone = { left: 440, top: 200, right: 460, bottom: 260 };
  const head = cover({ left: 410, top: 60, right: 490, bottom: 180 });
  // It encloses the bone, so its sides are 90 pixels from the spot at 450, 230. The free corner
  // beside the head, at 490, 188, is only about 58 away, so distance from the spot alone would
  // favour the head.
  const trunk = cover({ left: 360, top: 188, right: 540, bottom: 600 });
  const layer = createLayer({ width: 900, height: 700 });
  const measureWay = (place: Offset) => getDistance([450, 230], place, box) / 4;
  const model = [...head, ...trunk];
  const [, top] = findClearPlace(box, layer, cover(bone), model, measureWay, () => 0);
  // Together with the next check: box and bone share some height.
  expect(top + box.height).toBeGreaterThan(bone.top);
  expect(top).toBeLessThan(bone.bottom);
});

it('hides other parts of the model rather than a thin bone between them', () => {
  const bone = { left: 180, top: 120, right: 210, bottom: 560 };
  const layer = createLayer({ width: 390, height: 780 });
  // Fills the canvas, so every place hides something. Beside the bone there are 180 pixels on
  // either hand, just enough for a box of 176.
  const model = cover({ left: 0, top: 0, right: 390, bottom: 780 });
  const measureWay = (place: Offset) => getDistance([195, 340], place, box) / 4;
  const place = findClearPlace(box, layer, cover(bone), model, measureWay, () => 0);
  expect(getOverlap(place, box, bone)).toBe(0);
});

it('hides as little as it can of a pin that it has no room beside', () => {
  const places = new TagPlaces();
  places.putPin(Object.assign(new TagBox(), { pinX: 126, calmPinY: 75, pinRadius: 10 }));
  const layer = createLayer({ width: 320, height: 176 });
  // Asks on behalf of a fresh box, so that the pin counts as another label's.
  const measureHidden = (place: Offset) => places.measureHidden(place, box, new TagBox());
  const [, top] = findClearPlace(box, layer, [[72, 40]], [], () => 0, measureHidden);
  // From 8, the box ends at 68, and the pin, 10 around 75, begins at 65: they share three pixels
  // of height at most.
  expect(top).toBe(8);
});
