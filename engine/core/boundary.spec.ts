/*
 * Merging with an empty box must change nothing, whichever of the two is the empty one.
 */
import { addBoundary, addPoint, createBoundary } from './boundary';

it('adds nothing with an empty box', () => {
  const box = createBoundary();
  addPoint(box, 1, 2, 3);
  // A copy, since `addBoundary` changes `box` in place.
  const before = { ...box };
  addBoundary(box, createBoundary());
  expect(box).toEqual(before);

  const empty = createBoundary();
  addBoundary(empty, box);
  expect(empty).toEqual(box);
});
