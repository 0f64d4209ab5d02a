/*
 * Checks which place on a structure gets a label's pin, with a faked engine in which only the
 * position across the canvas decides what is seen there. Each case describes its structure by a
 * boundary and a function from that position to an object's id. One helper puts these into the
 * shared scene, runs the search and returns the x of the spot found, or undefined. The mocks must
 * be in place before the helper runs, as the search picks right away.
 */
import { CameraService } from '../../engine-bridge/camera/camera.service';
import { createLayer } from '../../view/labels/label-geometry';
import { CANVAS, MODEL, showWorldFlat } from './canvas-for-tests';
import { findVisibleSpot } from './label-spot';

beforeEach(showWorldFlat);

/** Looks for a spot on a structure that is seen at some places across the canvas, from -1 to 1. */
function findSpotAcross(
  leaves: { objectId: string }[],
  boundary: object,
  findSeen: (x: number) => string | null,
  isInHollow?: (x: number) => boolean,
  pins: number[][] = [],
) {
  const object = { getLeafObjects: () => leaves, getBoundary: () => boundary };
  const objects = Object.fromEntries(leaves.map((leaf) => [leaf.objectId, leaf]));
  // No leaf has the id "structure", so a hit on a leaf never counts as the structure itself, and
  // the spot comes back with a plain position, which the last line reads.
  Object.assign(Orvex.scene.objects, { ...objects, structure: object });
  vi.spyOn(Orvex.renderer.pick, 'corePick').mockImplementation((x) => {
    // Pixel 500 is place 0, and pixel 570 is 0.14. The height is ignored, so a column is seen
    // either as a whole or not at all.
    const place = x / 500 - 1;
    return { objectId: findSeen(place), worldPos: new Float32Array([place, 0, 0]) };
  });
  const { intersections } = Orvex.math;
  const hit = intersections.createHit();
  // A ray that meets the leaf again means a near wall. Rays start 0.01 off the surface along a
  // tilted way, which shifts x by at most 0.002.
  vi.spyOn(intersections, 'rayObject').mockImplementation((from) =>
    isInHollow?.(from[0]) ? hit : null,
  );
  const camera = { getDirection: () => [0, 0, 1] } as unknown as CameraService;
  const spot = findVisibleSpot('structure', camera, createLayer(CANVAS), pins);
  // The scene outlives a single search, so the objects put into it must go again.
  for (const id of ['structure', ...Object.keys(objects)]) delete Orvex.scene.objects[id];
  return spot?.pos?.[0];
}

it('finds one of the parts of a group that has nothing in its middle', () => {
  const { math, renderer, scene } = Orvex;
  const renderables = [{ getRenderObject: () => ({ getIndices: () => [0, 1, 2] }) }];
  const createHand = (objectId: string, x: number) => ({
    ...{ objectId, shown: true, center: [x, 0, 0], renderables },
    boundary: { ...MODEL, xmin: x - 0.05, xmax: x + 0.05 },
    barycentricToWorldSpace: () => [x, 0, 0],
  });
  // Both hands are equally large, and sorting keeps their order, so the right one stays first and
  // its center is where the search over the surface begins.
  const hands = [createHand('right', -0.6), createHand('left', 0.6)];
  vi.spyOn(scene, 'getEnabledLeaves').mockReturnValue(['left', 'right']);
  vi.spyOn(scene, 'getBoundary').mockReturnValue(MODEL);
  vi.spyOn(renderer.clip, 'findCut').mockReturnValue(0);
  vi.spyOn(math.intersections, 'findObstacle').mockReturnValue(null);
  const findHand = (x: number) =>
    hands.find(({ boundary: { xmin, xmax } }) => x > xmin && x < xmax)?.objectId ?? null;
  // The tried places run from 0.2 to 0.8 of this box, so from -0.39 to 0.39, and all fall between
  // the hands. Only the search over the surface can find one.
  const boundary = { ...MODEL, xmin: -0.65, xmax: 0.65 };
  expect(findSpotAcross(hands, boundary, findHand)).toBeCloseTo(-0.6);
});

it('keeps away from a neighbour that hides most of the structure', () => {
  const atrium = { objectId: 'atrium', shown: true, center: [0, 0, 0], boundary: MODEL };
  // The atrium shows in a strip from pixel 545 to 595, whose middle is 570, or 0.14.
  const findSeen = (x: number) => (x > 0.09 && x < 0.19 ? 'atrium' : 'trunk');
  expect(findSpotAcross([atrium], MODEL, findSeen)).toBeCloseTo(0.14);
});

it.each([
  ['keeps clear of the pin in the middle of a wide structure', 100, 26],
  ['leaves the middle of that free on a narrow one', 35, 18],
  ['leaves part of it free on a tiny one', 5, 2],
])('%s', (_, reach, distance) => {
  const [xmin, xmax] = [-reach / 500, reach / 500];
  // Without height, all places in the box lie level with the pin, so only the distance across
  // counts. With a reach of 35, the outermost place is 0.8 * 70 - 35 = 21 pixels away: too near
  // for 26, but enough for 18.
  const boundary = { ...MODEL, xmin, xmax, ymin: 0, ymax: 0 };
  const vein = { objectId: 'vein', shown: true, center: [0, 0, 0], boundary };
  const findSeen = (x: number) => (x > xmin && x < xmax ? 'vein' : null);
  vi.spyOn(Orvex.scene, 'getEnabledLeaves').mockReturnValue([]);
  const pin = [CANVAS.width / 2, CANVAS.height / 2];
  const x = findSpotAcross([vein], boundary, findSeen, undefined, [pin])!;
  // Either side of the pin will do.
  expect(Math.abs(500 * x)).toBeGreaterThanOrEqual(distance);
});

it.each([
  ['keeps out of the open end of a vein, whose near wall would soon hide it', false, -0.04],
  ['lies in the middle of a vein that is cut open', true, 0],
])('%s', (_, visiblyClipped, expected) => {
  const vein = {
    objectId: 'vein',
    shown: true,
    center: [0, 0, 0],
    boundary: MODEL,
    visiblyClipped,
  };
  // The middle is tried first, then the places above and below it, which share its x and so lie in
  // the hollow too. The next one, to the left, is out of it. For a vein that is cut open, the rays
  // aren't asked at all.
  const isInHollow = (x: number) => Math.abs(x) < 0.03;
  expect(findSpotAcross([vein], MODEL, () => 'vein', isInHollow)).toBeCloseTo(expected);
});

it.each([
  ['keeps clear of the buttons', 0.8, 0.83],
  ['lies under the buttons where the structure does', 0.9, 0.95],
])('%s', (_, xmin, expected) => {
  // The second box runs from 0.9 to 1, and its middle is 0.95. In the first one, the spot moves
  // left of the middle at 0.9, away from the buttons.
  const boundary = { ...MODEL, xmin, xmax: 1, ymin: -0.7, ymax: -0.4 };
  const vein = { objectId: 'vein', shown: true, center: [0, 0, 0], boundary };
  vi.spyOn(Orvex.scene, 'getEnabledLeaves').mockReturnValue([]);
  expect(findSpotAcross([vein], boundary, () => 'vein')).toBeCloseTo(expected);
});

it('lies under the buttons rather than where the structure only peeps out between others', () => {
  const { math, renderer, scene } = Orvex;
  const boundary = { ...MODEL, xmin: 0.46, xmax: 1, ymin: -0.5, ymax: -0.5 };
  // The gap shows many small triangles, but its pin would hide them all.
  const places = [0.725, 0.73, 0.735, 0.9, 0.91, 0.92, 0.93];
  const vein = {
    ...{ objectId: 'vein', shown: true, center: [0, 0, 0], boundary },
    renderables: [
      { getRenderObject: () => ({ getIndices: () => places.flatMap(() => [0, 0, 0]) }) },
    ],
    barycentricToWorldSpace: (_: number, corner: number) => [places[corner / 3], -0.5, 0],
  };
  vi.spyOn(scene, 'getEnabledLeaves').mockReturnValue(['vein']);
  vi.spyOn(scene, 'getBoundary').mockReturnValue(MODEL);
  vi.spyOn(renderer.clip, 'findCut').mockReturnValue(0);
  vi.spyOn(math.intersections, 'findObstacle').mockReturnValue(null);
  const findSeen = (x: number) => (Math.abs(x - 0.73) < 0.01 || x > 0.87 ? 'vein' : 'artery');
  expect(findSpotAcross([vein], boundary, findSeen)).toBeGreaterThan(0.87);
});

it('looks through what is nearly faded away, and leaves to presses what they could meet before', () => {
  const lung = { objectId: 'lung', shown: true, center: [0, 0, 0], boundary: MODEL };
  const isPicked: Record<string, boolean> = { muscle: true, ghost: false };
  const ids = Object.keys(isPicked);
  for (const id of ids) {
    const propertiesNode = {
      getPicking: () => isPicked[id],
      setPicking: (on: boolean) => (isPicked[id] = on),
    };
    const renderables = [{ occludesMarkers: () => false }];
    Orvex.scene.objects[id] = { propertiesNode, renderables } as any;
  }
  vi.spyOn(Orvex.scene, 'getEnabledLeaves').mockReturnValue(ids);
  // The muscle hides the lung for as long as it can be picked.
  const findSeen = () => ids.find((id) => isPicked[id]) ?? 'lung';
  expect(findSpotAcross([lung], MODEL, findSeen)).toBeCloseTo(0);
  // The ghost must stay off: only what was switched off for the search may be switched on again.
  expect(isPicked).toEqual({ muscle: true, ghost: false });
  for (const id of ids) delete Orvex.scene.objects[id];
});
