import { findClearShift } from './clear-place';
import { createLayer, Offset } from './label-geometry';
import { TagBox, TagPlaces } from './tag-places';

it('hides as little as it can of a pin that it has no room beside', () => {
  const places = new TagPlaces();
  places.putPin(Object.assign(new TagBox(), { pinX: 126, calmPinY: 75, pinRadius: 10 }));
  const box = { width: 176, height: 60 };
  const layer = createLayer({ width: 320, height: 176 });
  const structure = { left: 0, top: 0, right: 0, bottom: 0 };
  const measureHidden = (place: Offset) => places.measureHidden(place, box, new TagBox());
  expect(findClearShift([72, 40], box, layer, structure, measureHidden)).toEqual([0, -32]);
});
