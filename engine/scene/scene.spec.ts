/*
 * Checks the scene as a whole: how objects are registered and removed, how switches and looks
 * spread from groups to leaves, how boxes are computed and what is culled. Each test builds a
 * small tree on one shared engine; afterwards the tree, the clipping planes and the spies are
 * cleared. Changes to places, planes or the camera take effect with a frame, so those tests run
 * one before they look. `listen` records the events fired during a call, in the order in which
 * they come.
 */
import type { EventType } from '../core/event-types';
import { Orvex } from '../orvex';
import { startEngine } from '../start-for-tests';
import { createCube } from './cube-for-tests';
import type { ObjectConfig } from './node-record';
import type { SceneObject } from './scene-object';

const { events, log, math, renderer, scene } = Orvex;
const { camera, clip } = renderer;

/**
 * The cast is for reading fields; groups such as `arm` are looked up with it too.
 */
const leaf = (objectId: string) => scene.objects[objectId] as SceneObject;
/**
 * Without a parent the object becomes a root. `config` is spread last and may override the model
 * id.
 */
const create = (objectId: string, parentObjectId?: string, config: Partial<ObjectConfig> = {}) =>
  scene.createObject({ objectId, parentObjectId, modelId: 'm', ...config });
const createGroup = (objectId: string, parentObjectId?: string, config?: Partial<ObjectConfig>) =>
  create(objectId, parentObjectId, { group: true, ...config });

/** Names and payloads of what happens while `run` does. */
function listen(names: readonly EventType[], run: () => void): [name: string, payload: any][] {
  const heard: [string, any][] = [];
  // The handlers are kept in a list because `off` needs the very function that was given to `on`.
  const handlers = names.map((name) => (payload: unknown) => heard.push([name, payload]));
  names.forEach((name, index) => events.on(name, handlers[index]));
  run();
  names.forEach((name, index) => events.off(name, handlers[index]));
  return heard;
}

beforeAll(startEngine);
// `void` matters: a spy is a function, and Vitest would call a function returned from this hook as
// its cleanup.
beforeEach(() => void vi.spyOn(log, 'error').mockReturnValue());
afterEach(() => {
  scene.graph.destroySubtree(scene.rootObjects);
  clip.reset();
  vi.restoreAllMocks();
});

describe('objects', () => {
  it('are found by id, model, tag and anatomy id until they go, children first', () => {
    const created = listen(['scene.objectCreated'], () => {
      createGroup('body', undefined, { tags: ['all'] });
      createGroup('arm', 'body', { tags: ['limb'], reflectedX: true });
      create('hand', 'arm', { tags: ['all', 'grips'], fmaId: 7, displayName: 'Hand' });
      create('lost', 'nowhere', { fmaId: 7 });
    });
    // The third event is the hand's. Its tags are its own followed by `limb` from the arm; `all`,
    // which it also has from above, appears once.
    expect(created[2][1]).toMatchObject({
      ...{ objectId: 'hand', parentObjectId: 'arm', name: 'Hand', fmaId: 7, modelId: 'm' },
      tags: ['all', 'grips', 'limb'],
    });
    // The flag in the record is not taken over.
    expect(leaf('arm').reflectedX).toBe(false);
    // An unknown parent does not stop an object from being made: `lost` becomes a root.
    expect(scene.rootObjects.map(({ objectId }) => objectId)).toEqual(['body', 'lost']);
    // Both have the number 7, and the later one holds the entry.
    expect(scene.objectsByFMAID[7]).toBe(leaf('lost'));
    expect(Object.keys(scene.objectsForTags['all'])).toEqual(['body', 'arm', 'hand']);
    expect(scene.getLeaves('body')).toEqual(['hand']);

    const gone = listen(['scene.objectDestroyed'], () => scene.destroyObject('body'));
    expect(gone.map(([, { objectId }]) => objectId)).toEqual(['hand', 'arm', 'body']);
    expect(Object.keys(scene.objects)).toEqual(['lost']);
    expect(Object.keys(scene.modelObjects['m'])).toEqual(['lost']);
    // The tag itself stays, with nothing under it.
    expect(scene.objectsForTags['limb']).toEqual({});
    expect(scene.getLeaves()).toEqual(['lost']);
    // Destroying what has already gone must not throw.
    scene.destroyObject('body');
  });

  it.each([
    { objectId: '', message: 'Param expected: objectId' },
    { objectId: 'there', message: 'Param: objectId already in use' },
  ])('are not made with the id "$objectId"', ({ objectId, message }) => {
    const there = create('there');
    expect(create(objectId)).toBeUndefined();
    expect(log.error).toHaveBeenCalledWith('Scene.createObject', message);
    // A failed creation leaves no trace, and the object that had the id first keeps it.
    expect(scene.objects).toEqual({ there });
  });

  it('can be asked for by a query', () => {
    createGroup('all');
    for (const id of ['a', 'b', 'c']) create(id, 'all');
    // The group stands for its leaves: a, b and c without a and c leaves b.
    expect(scene.select('all<NOT>(a<OR>c)')).toEqual(['b']);
  });
});

describe('switching on and off', () => {
  beforeEach(() => {
    createGroup('body');
    createGroup('arm', 'body');
    for (const id of ['hand', 'elbow']) create(id, 'arm');
    create('head', 'body', { shown: true });
  });

  // The nearest name above a leaf decides, and the update lists only leaves that really change.
  // With `body` on and `elbow` off, `hand` alone is reported: `head` was on already and `elbow`
  // was off. `replace` also switches off what no name covers. Unknown ids are passed over.
  it.each([
    { objects: {}, update: undefined },
    { objects: { head: true, nobody: true }, update: undefined },
    { objects: { body: true, elbow: false }, update: { hand: true } },
    { objects: { arm: true }, update: { hand: true, elbow: true } },
    { objects: { arm: true }, replace: true, update: { hand: true, elbow: true, head: false } },
    { objects: {}, replace: true, update: { head: false } },
  ])('$objects changes $update (replace: $replace)', ({ objects, replace, update }) => {
    const heard = listen(['scene.objectsShown'], () =>
      scene.setEnabledObjects({ objects: objects as Record<string, boolean>, replace }),
    );
    const payload = { enabledObjectsUpdate: update };
    // When nothing changes there is no event at all, not one with an empty update.
    expect(heard).toEqual(update ? [['scene.objectsShown', payload]] : []);
    const enabled = scene.getLeaves().filter((id) => leaf(id).shown);
    // Compared as sets, since the order of the enabled leaves is not part of the rule.
    expect(new Set(scene.getEnabledLeaves())).toEqual(new Set(enabled));
  });

  it('reaches all the others when one goes as soon as it is shown', () => {
    createGroup('cubes');
    // Cubes, because an object without meshes does not fire `scene.objectShown`.
    const cubes = ['a', 'b', 'c'].map((id) =>
      createCube(id, { parentObjectId: 'cubes', shown: false }),
    );
    // Removes a cube while the scene is still going through the list; b and c must not be skipped
    // for it.
    events.once('scene.objectShown', () => scene.destroyObject('a'));
    scene.setEnabledObjects({ objects: { cubes: true } });
    expect(cubes.slice(1).map(({ shown }) => shown)).toEqual([true, true]);
  });

  it('reaches what lies below a group of any name', () => {
    // Plain objects inherit a property of this name, so a careless lookup in the given record
    // would find a function and take it for a setting.
    createGroup('constructor', 'body');
    create('tail', 'constructor');
    scene.setEnabledObjects({ objects: { body: true } });
    expect(leaf('tail').shown).toBe(true);
    scene.setEnabledObjects({ objects: { tail: false } });
    expect(leaf('tail').shown).toBe(false);
    scene.setObjectProperties({ body: { shown: true } });
    expect(leaf('tail').shown).toBe(true);
  });

  it('a whole look comes down from above, but for what belongs to each object', () => {
    // Differs from the 0.9 given for `body` below, to show that the glass factor is not handed
    // down.
    leaf('hand').setGlassFactor(0.3);
    const look = {
      body: { shown: true, opacity: 0.5, transform: 'none', glassFactor: 0.9 },
      elbow: { shown: false },
      head: { opacity: 1 } as Record<string, unknown>,
    };
    const names = ['scene.objectsShown', 'scene.objectPropertiesSet'] as const;
    const heard = listen(names, () => scene.setObjectProperties(look));
    expect(leaf('hand')).toMatchObject({ shown: true, opacity: 0.5, glassFactor: 0.3 });
    expect(leaf('elbow')).toMatchObject({ shown: false, opacity: 0.5 });
    expect(leaf('head')).toMatchObject({ shown: true, opacity: 1 });
    // The given record is itself filled in: `shown` comes from `body`, opacity 1 is its own and
    // beats 0.5, and glass factor and murkiness are those the head has. `transform` is not handed
    // down.
    expect(look.head).toEqual({ shown: true, opacity: 1, glassFactor: 1, murkiness: 1 });
    // `head` was on and `elbow` off before, so the hand is the only change. The event about
    // switching precedes the one about looks.
    expect(heard).toEqual([
      [names[0], { enabledObjectsUpdate: { hand: true }, showSelectedObjects: undefined }],
      [names[1], { instructions: look }],
    ]);
    expect(scene.getEnabledLeaves('body')).toEqual(['hand', 'head']);
  });

  it.each([
    ['wants too', { a: { shown: true }, c: { shown: true } }, { a: true, c: true }],
    ['leaves out', { c: { shown: true } }, { a: false, c: true }],
  ])(
    'a look ends when whoever hears of it wants another one, which %s what was shown',
    (_, second, update) => {
      for (const id of ['a', 'b', 'c']) createCube(id, { parentObjectId: 'body', shown: false });
      const first = { a: { shown: true, opacity: 0.5 }, b: { shown: true } };
      // Runs in the middle of the first look, as soon as one cube is shown. The first look must
      // then stop, or it would go on to show b.
      events.once('scene.objectShown', () => scene.setObjectProperties(second));
      const heard = listen(['scene.objectsShown'], () => scene.setObjectProperties(first));
      expect(scene.getEnabledLeaves('body')).toEqual(Object.keys(second));
      // The second look names no opacity, so the 0.5 of the first one is undone.
      expect(leaf('a').opacity).toBe(1);
      const [[, { enabledObjectsUpdate }], ...others] = heard;
      // Both looks together give one event. Where the second leaves out a, the update says false
      // for it, since the first had already shown it.
      expect([enabledObjectsUpdate, others]).toEqual([update, []]);
    },
  );
});

describe('boxes', () => {
  beforeEach(() => {
    // The turn carries `near` from x 5 to y 5 and `far` from x 50 to y 50, and the outer group
    // adds 10 to x. Each cube reaches 1 to every side, which gives x 9 to 11 and y -1 to 51.
    createGroup('all', undefined, { translate: { x: 10 } });
    createGroup('pair', 'all', { rotate: { z: 90 } });
    createCube('near', { parentObjectId: 'pair', translate: { x: 5 } });
    createCube('far', { parentObjectId: 'pair', translate: { x: 50 } });
    createCube('alone', { parentObjectId: 'all' });
    scene.onFrame();
  });
  const getBox = (options?: Parameters<typeof scene.getBoundary>[0]) => {
    const { xmin, ymin, zmin, xmax, ymax, zmax } = scene.getBoundary(options);
    // Turning by 90 degrees leaves tiny errors, which rounding to thousandths removes.
    return [xmin, ymin, zmin, xmax, ymax, zmax].map((value) => Math.round(1000 * value) / 1000);
  };

  it('follow their objects, also when some go', () => {
    expect(getBox()).toEqual([9, -1, -1, 11, 51, 1]);
    expect([...scene.center]).toEqual([10, 25, 0]);
    // The translation is left out here and stays: x still runs from 9 to 11, while y is doubled to
    // -2 and 102.
    (scene.objects['all'] as SceneObject).setTransform({ scale: { y: 2 } });
    scene.onFrame();
    expect(getBox()).toEqual([9, -2, -1, 11, 102, 1]);
    scene.destroyObject('pair');
    scene.onFrame();
    expect(getBox()).toEqual([9, -2, -1, 11, 2, 1]);
    scene.destroyObject('all');
    scene.onFrame();
    // An empty box is inside out, so that the first point added to it sets its bounds.
    expect(scene.boundary.xmin).toBe(Infinity);
  });

  it('of what is asked for', () => {
    // Neither the group's id nor the unknown one adds anything. `near` reaches from y 4 to 6 and
    // `alone` from -1 to 1.
    expect(getBox({ objectIds: ['near', 'alone', 'pair', 'nobody'] })).toEqual([
      9, -1, -1, 11, 6, 1,
    ]);
    expect(getBox({ objects: { near: true, far: false } })).toEqual([9, 4, -1, 11, 6, 1]);
    // A group's id is not resolved to its leaves here, so the box stays empty.
    expect(scene.getBoundary({ objectIds: ['pair'] }).xmin).toBe(Infinity);
    // The clipped box must be an object of its own, even with no plane set; sharing one would let
    // clipping spoil the full box.
    expect(scene.getBoundary({ clipped: true })).not.toBe(scene.getBoundary());
    clip.setClip({ clipId: clip.TOP, enabled: true, progress: 0.5 });
    // Halfway between -1 and 51 is 25, the new top.
    expect(getBox({ clipped: true })).toEqual([9, -1, -1, 11, 25, 1]);
  });
});

describe('culling', () => {
  const state = (objectId: string) => {
    const { culledByFrustum, culledByClip, fadeByClip, visiblyClipped } = leaf(objectId);
    return { culledByFrustum, culledByClip, fadeByClip, visiblyClipped };
  };
  const CLEAR = {
    culledByFrustum: false,
    culledByClip: false,
    fadeByClip: false,
    visiblyClipped: false,
  };

  /** From the front: x runs to the left. */
  function look(x: number): void {
    camera.setLookAt({ eye: { x, y: 0, z: -20 }, look: { x, y: 0, z: 0 } });
    drawFrame();
  }
  function drawFrame(): void {
    renderer.prepareFrame();
    renderer.forceRenderFrame();
    renderer.prepareFrame();
  }

  beforeEach(() => {
    // Makes 41 cubes in a row, 3 apart and 2 wide, so there is a gap between neighbours.
    for (let x = -60; x <= 60; x += 3) createCube(`at${x}`, { translate: { x } });
  });

  it('draws only what the camera sees, wherever it goes', () => {
    for (const x of [0, 60, -30]) {
      look(x);
      const drawn = scene.getLeaves().filter((id) => leaf(id).propertiesNode!.getEnabled());
      // The view is 23 wide where the cubes are nearest.
      const places = drawn.map((id) => Number(id.slice(2)));
      expect(places.every((place) => Math.abs(place - x) <= 14)).toBe(true);
      // Within 10 of the middle stand 7 cubes, from -9 to 9. At x 60 the row ends, which leaves
      // 51, 54, 57 and 60.
      expect(places.filter((place) => Math.abs(place - x) <= 10).length).toBe(x === 60 ? 4 : 7);
    }
  });

  it('follows clipping planes, and forgets them', () => {
    look(0);
    const boundary = { xmin: -6, ymin: -1, zmin: -1, xmax: 6, ymax: 1, zmax: 1 };
    // Halfway from -6 to 6 the plane stands at x 0 and removes what lies beyond: `at6` goes
    // entirely, `at0` is cut through and `at-6` is untouched.
    clip.setClip({ clipId: clip.RIGHT, enabled: true, progress: 0.5, fade: true, boundary });
    drawFrame();
    expect(state('at-6')).toEqual(CLEAR);
    expect(state('at0')).toEqual({ ...CLEAR, fadeByClip: true, visiblyClipped: true });
    expect(state('at6')).toEqual({ ...CLEAR, culledByClip: true });
    // Only `fade` changes; what is left out keeps the plane enabled and in its place.
    clip.setClip({ clipId: clip.RIGHT, fade: false });
    drawFrame();
    expect(state('at0')).toEqual({ ...CLEAR, visiblyClipped: true });
    clip.reset();
    drawFrame();
    for (const id of ['at-6', 'at0', 'at6']) expect(state(id)).toEqual(CLEAR);
  });

  it('knows what planes remove also where the camera does not look', () => {
    look(-60);
    const boundary = { xmin: -6, ymin: -1, zmin: -1, xmax: 6, ymax: 1, zmax: 1 };
    clip.setClip({ clipId: clip.RIGHT, enabled: true, progress: 0.5, boundary });
    drawFrame();
    // All three are out of view here, so just the flag for clipping is compared.
    const isCut = () => ['at-6', 'at0', 'at6'].map((id) => state(id).culledByClip);
    expect(isCut()).toEqual([false, false, true]);
    clip.reset();
    drawFrame();
    expect(isCut()).toEqual([false, false, false]);
  });

  it('leaves alone what planes may not cut', () => {
    look(0);
    const boundary = { xmin: -6, ymin: -1, zmin: -1, xmax: 6, ymax: 1, zmax: 1 };
    clip.setClip({ clipId: clip.RIGHT, enabled: true, progress: 0.5, boundary });
    for (const id of ['at0', 'at6', 'at60']) leaf(id).setClippable(false);
    drawFrame();
    for (const id of ['at0', 'at6']) expect(state(id)).toEqual(CLEAR);
    // Being exempt from planes does not exempt an object from the camera's view.
    expect(state('at60')).toEqual({ ...CLEAR, culledByFrustum: true });
    leaf('at6').setClippable(true);
    drawFrame();
    expect(state('at6')).toEqual({ ...CLEAR, culledByClip: true });
  });

  it('finds what has just come cut open at once', () => {
    look(0);
    clip.setClip({ clipId: clip.RIGHT, enabled: true, progress: 0.5 });
    createCube('new', { translate: { y: 1 } });
    renderer.enableRender();
    // A single frame has to be enough for a cube that was made after the plane was set.
    renderer.prepareFrame();
    expect(state('new')).toEqual({ ...CLEAR, visiblyClipped: true });
    renderer.disableRender();
  });

  it('takes in what is shown, moves or goes while the camera rests', () => {
    look(0);
    // The two change places: one leaves the view and the other enters it, with the camera unmoved.
    leaf('at0').setTransform({ translate: { x: 100 } });
    leaf('at60').setTransform({ translate: { x: 0 } });
    drawFrame();
    expect([state('at0').culledByFrustum, state('at60').culledByFrustum]).toEqual([true, false]);
    const gone = leaf('at60');
    scene.destroyObject('at60');
    // Showing an object that is already destroyed must not bring it back into the tree.
    gone.show(false);
    gone.show(true);
    leaf('at3').show(false);
    leaf('at-3').show(false);
    leaf('at-3').show(true);
    createCube('late', { translate: { x: 200 } });
    drawFrame();
    expect(state('late').culledByFrustum).toBe(true);
    const { stats } = countTree();
    // One destroyed and one added leave 41 leaves. The tree holds 40, because `at3` is hidden;
    // `at-3` was hidden and shown again and counts once.
    expect(stats.numObjects).toBe(scene.getLeaves().length - 1);
  });

  it('tests nothing while nothing changes', () => {
    look(0);
    // Set up after `look` has drawn, so the tests made for that frame are not counted.
    const test = vi.spyOn(math.intersections, 'planesAabb');
    renderer.prepareFrame();
    expect(test).not.toHaveBeenCalled();
  });

  function countTree() {
    return { stats: Orvex.utils.kdTreeStats(scene.getKdTree()) };
  }
});
