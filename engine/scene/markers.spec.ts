/*
 * Checks, in a running engine, where markers stand, when they are placed and what hides them. The
 * tests share one engine and one scene: events land in `heard`, each test starts with the same
 * camera and an emptied list, and afterwards its markers, objects and clips are removed. A typical
 * test makes cubes, lets frames run, makes a marker, changes something and runs frames again
 * before it reads the marker. Those frames matter, because waiting markers are placed, positions
 * renewed and obstacles looked for as frames pass.
 */
import { Orvex } from '../orvex';
import { startEngine } from '../start-for-tests';
import { createCube } from './cube-for-tests';
import type { MarkerConfig } from './markers';
import type { SceneObject } from './scene-object';

const { events, log, renderer, scene } = Orvex;
const { camera } = renderer;
const { markers } = scene;

const heard: [name: string, payload: any][] = [];
/**
 * Empties the list in place, so that the listeners go on filling the same array and the next call
 * returns just what was heard since.
 */
const take = () => heard.splice(0);

/**
 * Makes plain arrays of typed vectors, so that toEqual can compare them with literals. Adding 0
 * turns -0 into 0, which toEqual tells apart: -0.001 rounds to -0 and comes out as 0.
 */
const round = (numbers: ArrayLike<number>) =>
  Array.from(numbers, (value) => Math.round(100 * value) / 100 + 0);

function drawFrame(): void {
  renderer.prepareFrame();
  renderer.forceRenderFrame();
}

/** Long enough for everything to settle, and for what hides markers to be looked for. */
function settle(): void {
  // Obstacles are looked for in every second frame, so with up to ten markers four frames bring
  // two looks.
  for (let frame = 0; frame < 4; frame++) drawFrame();
}

beforeAll(() => {
  startEngine();
  for (const name of ['added', 'built', 'deleted', 'updated'] as const) {
    events.on(`scene.markers.${name}`, (payload) => heard.push([name, payload]));
  }
});
beforeEach(() => {
  // The eye looks along +z from 20 before the origin: a larger z is farther away.
  camera.setLookAt({ eye: { x: 0, y: 0, z: -20 }, look: { x: 0, y: 0, z: 0 } });
  settle();
  // Removing the last test's markers was heard too, and must not count in the next one.
  heard.length = 0;
});
afterEach(() => {
  // Deleting also takes a marker off the waiting list. Otherwise one that waited for "cube" could
  // be placed on the next test's cube.
  for (const id of Object.keys(markers.markers)) markers.delete(id);
  scene.graph.destroySubtree(scene.rootObjects);
  renderer.clip.reset();
  vi.restoreAllMocks();
});

describe('markers', () => {
  it('get a name and a place at once, and are updated every frame', () => {
    const marker = markers.create({ pos: [1, 2, 3], dir: [0, 0, -2] });
    expect(take()).toEqual([
      ['added', { id: marker.id }],
      ['built', { id: [marker.id] }],
    ]);
    // The counter runs on through all tests, so the number itself depends on what ran before.
    expect(marker.id).toMatch(/^marker_\d+$/);
    // The eye is now 10 before the marker, on the side it faces: `dir` becomes [0, 0, -1], the way
    // to the eye is the same, and the angle is 0. From the far side it is 180.
    camera.setLookAt({ eye: { x: 1, y: 2, z: -7 }, look: { x: 1, y: 2, z: 3 } });
    renderer.prepareFrame();
    expect(take().map(([name]) => name)).toEqual(['updated']);
    expect(round(marker.canvasPos)).toEqual([32, 32]);
    expect(round(marker.viewPos)).toEqual([0, 0, -10]);
    expect(marker.viewAngle).toBeCloseTo(0);
    camera.setLookAt({ eye: { x: 1, y: 2, z: 13 }, look: { x: 1, y: 2, z: 3 } });
    renderer.prepareFrame();
    expect(marker.viewAngle).toBeCloseTo(180);
    markers.delete(marker.id);
    // An id that is gone still fires the event, hence two of them.
    markers.delete(marker.id);
    expect(take().filter(([name]) => name === 'deleted').length).toBe(2);
  });

  it.each<{ config: Partial<MarkerConfig>; pos: number[]; moved: number[] }>([
    { config: {}, pos: [3, 0, 0], moved: [0, 5, 0] },
    { config: { pos: [3, 0, -1] }, pos: [3, 0, -1], moved: [0, 5, -1] },
    { config: { pos: [5, 1, 0], primitiveIndex: null }, pos: [5, 1, 0], moved: [-1, 7, 0] },
    {
      config: { primitiveIndex: 0, barycentric: [1, 0, 0] },
      pos: [2, -1, -1],
      moved: [1, 4, -1],
    },
  ])('with $config ride on their object', ({ config, pos, moved }) => {
    scene.createObject({ objectId: 'group', group: true });
    const cube = createCube('cube', { parentObjectId: 'group', translate: { x: 3 } });
    settle();
    const marker = markers.create({ objectId: 'cube', ...config });
    expect(round(marker.pos)).toEqual(pos);
    // The third case, traced: [5, 1, 0] is [2, 1, 0] from the cube's centre at 3. With the cube at
    // 5 that is [7, 1, 0] in the group, and a quarter turn about z makes it [-1, 7, 0].
    (scene.objects['group'] as SceneObject).setTransform({ rotate: { z: 90 } });
    cube.setTransform({ translate: { x: 5 } });
    // A place is worked out once per frame and then kept, so the read above would be repeated
    // without a new frame.
    renderer.prepareFrame();
    expect(round(marker.pos)).toEqual(moved);
  });

  it('find their place also before the frame that moves their object', () => {
    const cube = createCube('cube', { translate: { x: 3 } });
    settle();
    cube.setTransform({ translate: { x: 0 } });
    // Placing brings the scene up to date first. With the old matrix the spot would be kept as
    // [-3, 0, -1] from the centre, and the marker would jump there in the next frame.
    const marker = markers.create({ objectId: 'cube', pos: [0, 0, -1] });
    settle();
    expect(round(marker.pos)).toEqual([0, 0, -1]);
  });

  it('wait for an object that is made anew', () => {
    scene.createObject({ objectId: 'cube', geometryId: 'a', materialId: 'b' });
    const marker = markers.create({ objectId: 'cube' });
    scene.destroyObject('cube');
    // Waiting markers are kept by object id and look their object up again when placed, so the new
    // cube serves as well.
    createCube('cube', { translate: { x: 3 } });
    settle();
    expect(round(marker.pos)).toEqual([3, 0, 0]);
  });

  it('stay on an object that is made anew', () => {
    createCube('cube', { translate: { x: 3 } });
    settle();
    const marker = markers.create({ objectId: 'cube', pos: [4, 0, 0] });
    scene.destroyObject('cube');
    createCube('cube', { translate: { x: 5 } });
    settle();
    // The spot was kept as 1 from the centre, and 5 + 1 is 6.
    expect(round(marker.pos)).toEqual([6, 0, 0]);
  });

  it('find their place on an object of size 0 as soon as it grows', () => {
    const others = createCube('other', { translate: { x: 9 } });
    const cube = createCube('cube', { translate: { x: 3 }, scale: { x: 0, y: 0, z: 0 } });
    settle();
    markers.create({ objectId: others.objectId });
    // A matrix that scales to 0 has no inverse, so the marker goes on the waiting list with its
    // position as given.
    const marker = markers.create({ objectId: 'cube', pos: [4, 0, 0] });
    settle();
    cube.setTransform({ scale: { x: 1, y: 1, z: 1 } });
    settle();
    expect(round(marker.pos)).toEqual([4, 0, 0]);
    // An unplaced marker would also say [4, 0, 0]. This move shows that it rides on the cube, 1
    // from its centre.
    cube.setTransform({ translate: { x: 0 } });
    settle();
    expect(round(marker.pos)).toEqual([1, 0, 0]);
  });

  it('find the centre of a group once there is something in it', () => {
    scene.createObject({ objectId: 'group', group: true });
    // The centre of an empty box means nothing, so the marker waits, and the centre is read afresh
    // when it is placed.
    const marker = markers.create({ objectId: 'group' });
    settle();
    createCube('cube', { parentObjectId: 'group', translate: { x: 3 } });
    settle();
    expect(round(marker.pos)).toEqual([3, 0, 0]);
  });

  it('wait until their object is there and shown', () => {
    const parts = { objectId: 'late', geometryId: 'a', materialId: 'b' };
    const late = scene.createObject(parts) as SceneObject;
    const marker = markers.create({ objectId: 'late', pos: [1, 0, 0] });
    const forgotten = markers.create({ objectId: 'late' });
    markers.delete(forgotten.id);
    // Being renderable is enough when a marker is made, but one that waits is placed once its
    // object is visible, and this one isn't shown yet.
    vi.spyOn(late, 'isRenderable').mockReturnValue(true);
    renderer.prepareFrame();
    expect(marker.built).toBe(false);
    late.show(true);
    take();
    renderer.prepareFrame();
    // Placing within a frame fires no "built" event. That comes from `create` and
    // `buildByObjectId`, and the latter finds nobody waiting below.
    expect(take().map(([name]) => name)).toEqual(['updated']);
    expect([marker.built, forgotten.built]).toEqual([true, false]);
    markers.buildByObjectId('late');
    expect(take()).toEqual([['built', { id: [] }]]);
  });

  it('find their triangle as soon as its mesh is drawn', () => {
    createCube('cube', { translate: { x: 3 } });
    const marker = markers.create({ objectId: 'cube', primitiveIndex: 0, barycentric: [1, 0, 0] });
    renderer.prepareFrame();
    expect(round(marker.pos)).toEqual([3, 0, 0]);
    // While the mesh is missing the place isn't kept for the frame, so the next read finds the
    // triangle without another prepareFrame.
    renderer.forceRenderFrame();
    expect(round(marker.pos)).toEqual([2, -1, -1]);
  });

  it.each<{ name: string; config: MarkerConfig }>([
    { name: 'neither object nor position', config: { objectId: 'nobody' } },
    { name: 'a triangle of a group', config: { objectId: 'group', primitiveIndex: 0 } },
  ])('with $name are kept, and never placed', ({ config }) => {
    vi.spyOn(log, 'error').mockReturnValue();
    scene.createObject({ objectId: 'group', group: true });
    const marker = markers.create(config);
    settle();
    // Still one error after four frames: such a marker isn't put on the waiting list, so nothing
    // tries it again.
    expect(log.error).toHaveBeenCalledOnce();
    expect(markers.markers[marker.id]).toBe(marker);
    expect(take()).toEqual([['added', { id: marker.id }]]);
  });

  it('outlive their object', () => {
    createCube('cube');
    settle();
    const marker = markers.create({ objectId: 'cube', primitiveIndex: 0 });
    const pos = round(marker.pos);
    scene.destroyObject('cube');
    settle();
    // The id leads nowhere now, so the marker keeps the object it had.
    expect(round(marker.pos)).toEqual(pos);
  });
});

describe('what hides markers', () => {
  // It is 25 from the eye, and surfaces count up to 24.5, as the tolerance is at most 0.5. The
  // cube's front at 19 hides it. At z -0.9 the limit is 18.6, so the same front doesn't count.
  const BEHIND: MarkerConfig = { pos: [0, 0, 5] };

  it.each<{
    name: string;
    config?: MarkerConfig;
    change?: (cube: SceneObject) => void;
    hidden: boolean;
  }>([
    { name: 'an object before it', hidden: true },
    { name: 'nothing: it lies on the surface', config: { pos: [0, 0, -0.9] }, hidden: false },
    { name: 'nothing: it lies beside', config: { pos: [2, 0, 5] }, hidden: false },
    { name: 'the end of the canvas', config: { pos: [40, 0, 0] }, hidden: true },
    { name: 'that its place is none', config: { pos: [NaN, 0, 0] }, hidden: true },
    { name: 'nothing: it is a centre', config: { objectId: 'far' }, hidden: false },
    {
      name: 'nothing that is gone',
      change: ({ objectId }) => scene.destroyObject(objectId),
      hidden: false,
    },
    { name: 'no hidden object', change: (cube) => cube.show(false), hidden: false },
    { name: 'no glass', change: (cube) => cube.setOpacity(0.5), hidden: false },
    {
      name: 'glass that always hides',
      change: (cube) => {
        cube.setOpacity(0.5);
        cube.setMarkerOcclusion('always');
      },
      hidden: true,
    },
    {
      name: 'nothing that never hides',
      change: (cube) => cube.setMarkerOcclusion('never'),
      hidden: false,
    },
    {
      name: 'nothing that is cut away',
      config: { pos: [0, 0, 0.8] },
      change: ({ boundary }) => {
        renderer.clip.setClip({ clipId: 'front', enabled: true, progress: 0.5, boundary });
      },
      hidden: false,
    },
    {
      name: 'what stands whole where all else is cut away',
      change: (cube) => {
        // The box now runs from z -1 to 7, with its middle at 3: behind the cube, before the
        // marker at 5. The cube is found in the stretch before the cut, where objects that can't
        // be clipped still count.
        const boundary = { ...cube.boundary, zmax: 7 };
        renderer.clip.setClip({ clipId: 'front', enabled: true, progress: 0.5, boundary });
        cube.setClippable(false);
      },
      hidden: true,
    },
    { name: 'the wall before a place inside', config: { pos: [0, 0, 0.8] }, hidden: true },
  ])('$name', ({ config = BEHIND, change, hidden }) => {
    const cube = createCube('cube');
    createCube('far', { translate: { z: 9 } });
    settle();
    const marker = markers.create(config);
    change?.(cube);
    // Making the marker already looked for obstacles, so the change must overturn that answer. A
    // new opacity or occlusion mode doesn't trigger a look at once and may have to wait for the
    // second frame.
    settle();
    expect(marker.occluded).toBe(hidden);
  });

  it.each([
    { name: 'a cut closes', change: () => renderer.clip.reset() },
    {
      name: 'an object comes back',
      change: () => {
        (scene.objects['wall'] as SceneObject).show(true);
      },
    },
  ])('is known in the first frame after $name', ({ name, change }) => {
    const { boundary } = createCube('wall');
    createCube('far', { translate: { z: 9 } });
    settle();
    if (name === 'a cut closes') {
      renderer.clip.setClip({ clipId: 'front', enabled: true, progress: 1, boundary });
    } else (scene.objects['wall'] as SceneObject).show(false);
    const crowd = Array.from({ length: 30 }, (_, id) =>
      markers.create({ ...BEHIND, id: `m${id}` }),
    );
    const countHidden = () => crowd.filter(({ occluded }) => occluded).length;
    // Thirty markers take three turns, one in every second frame, so a full round needs six
    // frames.
    for (let frame = 0; frame < 8; frame++) drawFrame();
    const before = countHidden();
    change();
    // One shown object more, or one active clip less, raises `extent` by 1. That makes this frame
    // look for all 30 instead of a third of them.
    renderer.prepareFrame();
    expect([before, countHidden()]).toEqual([0, 30]);
  });

  // One marker is looked at in each even frame: 3 of 6. Sixty take six turns of ten, so the 6 even
  // frames among 12 reach each of them once.
  it.each([
    { count: 1, frames: 6, times: 3 },
    { count: 60, frames: 12, times: 60 },
  ])('is looked for $times times in $frames frames with $count markers', (run) => {
    createCube('cube');
    settle();
    for (let id = 0; id < run.count; id++) markers.create({ ...BEHIND, id: `m${id}` });
    // Turns are reckoned from the number placed in the frame before. Right after the markers are
    // made that is still 0, and a single turn would look at all 60.
    renderer.prepareFrame();
    renderer.prepareFrame();
    // Spied on this late because making a marker looks for its obstacle too.
    const cast = vi.spyOn(Orvex.math.intersections, 'findObstacle');
    for (let frame = 0; frame < run.frames; frame++) renderer.prepareFrame();
    expect(cast).toHaveBeenCalledTimes(run.times);
  });
});
