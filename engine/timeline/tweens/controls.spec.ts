/*
 * Drives tweens and switches from their records and looks at what they change: objects, the
 * camera, materials and particles. show wraps one record in a library of the model m, which puts
 * an animation under m/film, and updates that at a time; some tests then update it again by hand.
 * The engine starts once and its registries are shared, so groups that need targets build them
 * before each test and take them away afterwards, and leaf timelines are destroyed after each
 * test.
 */
import { mat3, vec3 } from 'gl-matrix';
import type { TweenRecord } from '../../assets/tweens';
import { Orvex } from '../../orvex';
import { startEngine } from '../../start-for-tests';
import { BranchTimeline } from '../branch-timeline';

const { assets, log, modules, particles, renderer, scene, timeline } = Orvex;
const { camera } = renderer;

const TAG = 'Orvex.timeline.TweenAnimation';
const context = { cameraEnabled: true };

/** Moves what the record names, and shows it at a time. */
function show(record: Partial<TweenRecord>, time = 1, on = context): void {
  const { type = '', targets = [] } = record;
  // One tween from key 0 to key 2, unless the record says otherwise, so the default time 1 lies
  // halfway and a tweened value is the mean of its two targets.
  const library = { tweens: { t: { keys: [0, 2], ...record, type, targets } } };
  assets.tweens.parseLibrary('m/film', library);
  timeline.animations['m/film'].update(on, time);
}

beforeAll(startEngine);
beforeEach(() => {
  for (const level of ['warn', 'error'] as const) vi.spyOn(log, level).mockReturnValue();
});
afterEach(() => {
  for (const leaf of Object.values(timeline.leafTimelines)) leaf.destroy();
  vi.restoreAllMocks();
});

describe('objects', () => {
  // Records say heart where the scene says m-heart; the model's name is put in front.
  const find = (name: string) => scene.objects[`m-${name}`] as any;

  beforeEach(() => {
    const parts = [{ objectId: 'm-heart' }, { objectId: 'm-lung' }];
    scene.graph.buildGraph([{ objectId: 'm-body', objects: parts }, { objectId: 'm-skin' }]);
    timeline.objectVisibilityUpdates = {};
  });
  afterEach(() => scene.graph.destroySubtree(scene.rootObjects));

  it('change with all that is below them', () => {
    const range = { x: 1, y: 2, z: 3, rmin: 4, rmax: 5 };
    const setColor = vi.spyOn(find('heart'), 'setColorModifier');
    const setOpacity = vi.spyOn(find('lung'), 'setOpacityModifier');
    const from = {
      attr: { pickable: 0, opacity: 0, shown: 1 },
      ...{ o: { val: 0, ...range }, tnt: { r: 0, g: 0, b: 0 }, cst: { val: 0 } },
      ...{ sat: { val: 0 }, brt: { val: 0 } },
    };
    const to = {
      attr: { opacity: 1 },
      ...{ o: { val: 1 }, tnt: { r: 1, g: 0.5, b: 0 }, cst: { val: 1 } },
      ...{ sat: { val: 2 }, brt: { val: 3 } },
    };
    // Green from 0 to 0.5 gives 0.25, and saturation from 0 to 2 gives 1. pickable stands in the
    // first target alone and stays 0.
    show({ type: 'tween:objectAttr', objectId: 'body', targets: [from, to] });
    expect(find('heart')).toMatchObject({ pickable: false, opacity: 0.5 });
    // The range stands next to the opacity and turns into a sphere with a centre and two radii;
    // the colours have none and pass null.
    expect(setOpacity).toHaveBeenLastCalledWith('__OPACITY_TWEEN_t', {
      value: 0.5,
      range: { center: [1, 2, 3], minRadius: 4, maxRadius: 5 },
    });
    expect(setColor.mock.calls).toEqual([
      ['__TINT_COLOR_TWEEN_t', { applyTo: 'tintColor', value: [0.5, 0.25, 0], range: null }],
      ['_CONTRAST_TWEEN_t', { applyTo: 'contrast', value: 0.5, range: null }],
      ['__SATURATION_TWEEN_t', { applyTo: 'saturation', value: 1, range: null }],
      ['__BRIGHTNESS_TWEEN_t', { applyTo: 'brightness', value: 1.5, range: null }],
    ]);
    // The record names the body, and what lies below it is reported with it; m-skin, its
    // neighbour, is not.
    expect(Object.keys(timeline.objectVisibilityUpdates)).toEqual(['m-body', 'm-heart', 'm-lung']);
  });

  it('stay as they are while the chapter hides them', () => {
    // The chapter hides the heart, so the tween must leave its opacity at 1, while the lung goes
    // to 0.
    const synchronization = { 'm-heart': { shown: false } };
    const chapter = new BranchTimeline({ id: 'c', synchronization });
    timeline.activeRoot = { _nowBranch: chapter } as any;
    const targets = [{ attr: { opacity: 0 } }, { attr: { opacity: 0 } }];
    show({ type: 'tween:objectAttr', objectIds: ['heart', 'm-lung'], targets });
    timeline.activeRoot = null;
    chapter.destroy();
    expect([find('heart').opacity, find('lung').opacity]).toEqual([1, 0]);
  });

  it('appear and vanish just after their time', () => {
    const targets = [{ attr: { shown: true } }, { attr: { shown: false } }];
    // Before the first key nothing is reported. At exactly 5 the value of key 0 still holds, and
    // at 5.1 the second one does.
    const seen = [-1, 0, 5, 5.1].map((time) => {
      timeline.objectVisibilityUpdates = {};
      show({ type: 'switch:objectAttr', targetId: 'heart', keys: [0, 5], targets }, time);
      return timeline.objectVisibilityUpdates['m-heart'];
    });
    expect(seen).toEqual([undefined, true, true, false]);
  });

  it('move along the axes that are named', () => {
    find('heart').setTransform({ translate: { x: 7, y: 7 } });
    const targets = [
      { translate: { x: 0 }, scale: { z: 1 } },
      { translate: { x: 4 }, scale: { z: 3 } },
    ];
    show({ type: 'tween:objectXForm', objectId: 'heart', targets });
    // x is the mean of 0 and 4; y keeps the 7 that was set before, because no target names it. In
    // the same way the scale changes in z alone.
    expect(find('heart').translate).toEqual({ x: 2, y: 7, z: 0 });
    expect(find('heart').scale).toEqual({ x: 1, y: 1, z: 2 });
  });
});

describe('the camera', () => {
  const point = (x: number) => ({ x, y: 0, z: 0 });
  const pose = (x: number) => ({ eye: point(x), look: point(1), up: { x: 0, y: 1, z: 0 } });

  it('flies, unless it is held', () => {
    camera.setLookAt(pose(9));
    // While the camera is held the update leaves it at 9, though the tween stands at -15.
    show({ type: 'tween:camera', targets: [pose(-10), pose(-20)] }, 1, { cameraEnabled: false });
    expect(camera.eye.x).toBe(9);
    timeline.animations['m/film'].update(context, 1);
    // Kept across the next update: were the camera given the tween's own point and not a copy,
    // this eye would turn to -20 as well.
    const { eye } = camera;
    timeline.animations['m/film'].update(context, 2);
    expect([eye.x, camera.eye.x]).toEqual([-15, -20]);
  });

  it.each([
    ['to the chapter’s view goes where it is by then', -5, -15],
    ['back to its beginning as well', -10, -15],
    ['to another place goes on', -30, -30],
  ])('leaves itself to a flight: one %s', (_, goal, end) => {
    const clock = vi.spyOn(performance, 'now').mockReturnValue(0);
    const chapter = { camera: { location: pose(-5) }, getCamera: () => pose(-10) };
    timeline.activeRoot = { _nowBranch: chapter } as any;
    camera.setLookAt(pose(9));
    // A flight locks the camera, so the tween doesn't move it but may redirect the flight. That
    // happens if the goal is one of the chapter's two views, -5 or -10; the flight then ends at
    // the tween's -15. One to -30 keeps its goal.
    camera.fly.flyTo(pose(goal));
    show({ type: 'tween:camera', targets: [pose(-10), pose(-20)] });
    expect(camera.eye.x).toBe(9);
    clock.mockReturnValue(60_000);
    camera.fly.onFrame();
    expect(camera.eye.x).toBe(end);
    timeline.activeRoot = null;
  });

  it('keeps what a step doesn’t name', () => {
    camera.setLookAt(pose(9));
    // Time 1 lies between the keys, so the switch stands at its first target. That has no look or
    // up, and both stay as the earlier pose set them.
    show({ type: 'switch:camera', targets: [{ eye: point(5) }, {}] as any });
    expect(camera.getLookAt()).toEqual(pose(5));
  });
});

describe('materials', () => {
  const setters = (...names: string[]) => Object.fromEntries(names.map((name) => [name, vi.fn()]));
  let surface: ReturnType<typeof setters>;
  let texture: ReturnType<typeof setters>;
  let fresnel: ReturnType<typeof setters>;

  beforeEach(() => {
    surface = setters('setBaseColor', 'setSpecularColor', 'setEmitColor', 'setAlpha');
    texture = setters('setScale', 'setTranslate', 'setRotate', 'setBlendFactor');
    const fresnelSetters = ['EdgeBias', 'CenterBias', 'Power', 'EdgeColor', 'CenterColor'];
    fresnel = setters(...fresnelSetters.map((name) => `set${name}`));
    // The null takes layer 0, so the picture sits in layer 1.
    const record = { material: surface, textures: [null, texture], fresnels: { color: fresnel } };
    assets.materials.materials['m/m-flesh'] = record as any;
  });
  afterEach(() => delete assets.materials.materials['m/m-flesh']);

  it('change the colours that the first target names', () => {
    const targets = [0, 1].map((value) => ({
      baseColor: { r: value },
      alphaColor: { float: value },
      glow: { r: value },
    }));
    show({ type: 'tween:material', materialId: 'flesh', targets });
    // Parts that the targets leave out are filled in: 0 for green and blue, 1 for alpha.
    expect(surface['setBaseColor']).toHaveBeenCalledWith({ r: 0.5, g: 0, b: 0, a: 1 });
    expect(surface['setAlpha']).toHaveBeenCalledWith(0.5);
    expect(surface['setEmitColor']).not.toHaveBeenCalled();
  });

  it('shift their pictures', () => {
    const targets = [{ translate: { x: 0 } }, { translate: { x: 1 } }];
    show({ type: 'tween:texture', targetId: 'flesh', targetLayer: 1, targets });
    // A tween fills in y as 0 and sends a rotation of 0 too. The switch below hands on just what
    // its target names, so setRotate stays at one call.
    expect(texture['setTranslate']).toHaveBeenCalledWith({ x: 0.5, y: 0 });
    expect(texture['setRotate']).toHaveBeenCalledWith(0);
    show({ type: 'switch:texture', targetId: 'flesh', targetLayer: 1, targets });
    expect(texture['setTranslate']).toHaveBeenLastCalledWith({ x: 0 });
    expect(texture['setRotate']).toHaveBeenCalledOnce();
    // There is no layer 2, so no setter is called and the count stays at 2. The record after it
    // has no layer at all, which is an error.
    show({ type: 'tween:texture', targetId: 'flesh', targetLayer: 2, targets });
    expect(texture['setTranslate']).toHaveBeenCalledTimes(2);
    show({ type: 'tween:texture', targetId: 'flesh', targets });
    const message = "'texture' tween attribute expected: 'targetLayer'";
    expect(log.error).toHaveBeenCalledExactlyOnceWith(TAG, message);
  });

  it.each(['baseFresnel', 'colorFresnel', 'color'])('change towards their edge: %s', (type) => {
    const targets = [{ edge: { r: 0 } }, { edge: { r: 1 } }];
    show({ type: 'tween:fresnel', materialId: 'flesh', fresnelType: type, targets });
    // Green and blue of the edge and the centre bias aren't named and come out as 0.7. All three
    // type names lead to the same fresnel.
    expect(fresnel['setEdgeColor']).toHaveBeenCalledWith({ r: 0.5, g: 0.7, b: 0.7 });
    expect(fresnel['setCenterBias']).toHaveBeenCalledWith(0.7);
    show({ type: 'switch:fresnel', materialId: 'flesh', fresnelType: type, targets });
    expect(fresnel['setPower']).toHaveBeenCalledOnce();
  });

  it('may be loaded anew meanwhile', () => {
    const targets = [{ edge: { r: 0 } }, { edge: { r: 1 } }];
    show({ type: 'tween:fresnel', materialId: 'flesh', fresnelType: 'color', targets });
    const anew = Object.fromEntries(Object.keys(fresnel).map((name) => [name, vi.fn()]));
    // The material is replaced between two updates, so the animation must look it up again and not
    // keep the setters it found first.
    assets.materials.materials['m/m-flesh'] = { fresnels: { color: anew } } as any;
    timeline.animations['m/film'].update(context, 2);
    expect(anew['setEdgeColor']).toHaveBeenCalled();
  });
});

describe('particles', () => {
  beforeEach(() => {
    particles.parse([
      {
        id: 'dust',
        numParticles: 1,
        creators: [
          { id: 'place', type: 'SpherePosition', scale: [2, 2, 2] },
          { id: 'push', type: 'DirectionalVelocity', directionAverage: [1, 0, 0], forceAverage: 1 },
        ],
        updaters: [{ id: 'slow', type: 'Friction', friction: 0.5 }],
      },
    ]);
    particles.enable('dust');
  });
  afterEach(() => {
    particles.destroyAll();
    for (const id of Object.keys(modules.moduleData)) delete modules.moduleData[id];
  });

  // With the same target at both ends the value doesn't depend on the time.
  const animate = (componentId: string, target: object) =>
    show({
      type: 'tween:particleComponent',
      ...{ particleSystemId: 'dust', componentId, targets: [target, target] as any },
    });

  it('are emitted faster or slower', () => {
    const targets = [{ attr: { emissionAverage: 0 } }, { attr: { emissionAverage: 8 } }];
    show({ type: 'tween:particleSystem', particleSystemId: 'dust', targets });
    expect(particles.systems['dust']).toMatchObject({ emissionAverage: 4, emissionVariance: 0 });
    // At time 2 the tween stands at 8, but a disabled system is passed over and keeps the 4 from
    // halfway.
    particles.disable('dust');
    show({ type: 'tween:particleSystem', particleSystemId: 'dust', targets }, 2);
    expect(particles.systems['dust'].emissionAverage).toBe(4);
  });

  it('are made and moved in other ways', () => {
    const { place, push, slow } = particles.systems['dust'].components as Record<string, any>;
    animate('slow', { attr: { friction: 0.25 } });
    // The component holds what friction leaves: 1 - 0.25 = 0.75.
    expect(slow.friction).toBe(0.75);
    animate('push', { attr: { forceAverage: 3 }, directionAverage: { x: 0, y: 0, z: 5 } });
    // The direction is brought to length 1, so a z of 5 becomes 1.
    expect([push.forceAverage, [...push.directionAverage]]).toEqual([3, [0, 0, 1]]);

    // The scale of 2 from the parsed system. Radius and translation leave this matrix alone; a
    // named scale then replaces it and isn't multiplied into it, so y becomes 3 and not 6.
    const doubled = mat3.fromValues(2, 0, 0, 0, 2, 0, 0, 0, 2);
    animate('place', { attr: { radius: 1 }, translate: { x: 1, y: 1, z: 1 } });
    expect(mat3.equals(place.xform, doubled)).toBe(true);
    animate('place', { scale: { x: 1, y: 3, z: 1 } });
    expect([...vec3.transformMat3(vec3.create(), [1, 1, 1], place.xform)]).toEqual([1, 3, 1]);
  });

  it('are found under the names that their chapter gives them', () => {
    const find = timeline.tweenParticleLookup;
    const system = particles.systems['dust'];
    timeline.activeRoot = { _nowBranch: { id: 'c' } } as any;
    particles.systems['c/smoke'] = system;
    // steam has an entry in two modules. The old one leads to no system, so the search must go on
    // to the new one, where smoke is found under the chapter's id as c/smoke. dust is found by its
    // own name, and x nowhere.
    modules.moduleData['old'] = { tweenParticleLookup: { c: { steam: 'nothing' } } };
    modules.moduleData['new'] = { tweenParticleLookup: { c: { steam: 'smoke', s: 'dust' } } };
    expect(['steam', 's', 'smoke', 'dust', 'x'].map(find)).toEqual([
      ...[system, system, system, system],
      undefined,
    ]);
    timeline.activeRoot = null;
  });
});

it.each<[Partial<TweenRecord>, 'warn' | 'error', unknown[]]>([
  [
    { type: 'tween:objectAttr', objectId: 'x', targets: [{ o: { val: 1 } }, {}] },
    'warn',
    [TAG, "'lerp:objectAttr' tween can't find object: m-x"],
  ],
  [
    { type: 'tween:objectXForm', objectId: 'x', targets: [{ scale: { x: 1 } }, {}] },
    'warn',
    ['Orvex.timeline.ObjectTransformControl', "Can't find object: m-x"],
  ],
  [
    { type: 'tween:material', materialId: 'x', targets: [{ baseColor: { r: 1 } }, {}] },
    'error',
    [TAG, "'material' tween can't find material: m-x"],
  ],
  [
    { type: 'tween:texture', materialId: 'x', targetLayer: 0, targets: [{ scale: { x: 1 } }, {}] },
    'error',
    [TAG, "'material' tween can't find material: m-x"],
  ],
  [
    { type: 'tween:fresnel', materialId: 'x', targets: [{ edge: { r: 1 } }, {}] },
    'error',
    [TAG, "'material' tween can't find material: m-x"],
  ],
  [
    { type: 'tween:particleSystem', particleSystemId: 'x', targets: [{ attr: { a: 1 } }, {}] },
    'warn',
    ["ParticleSystemControl: can't find system: ", 'x'],
  ],
  [
    { type: 'tween:particleComponent', particleSystemId: 'x', targets: [{ attr: { a: 1 } }, {}] },
    'warn',
    ["ParticleComponentControl: can't find system: ", 'x'],
  ],
])('%j says once that its target is missing', (record, level, message) => {
  show(record);
  // The update at time 1 has reported the gap; this one meets it again and must stay silent.
  timeline.animations['m/film'].update(context, 2);
  expect(log[level]).toHaveBeenCalledExactlyOnceWith(...message);
});
