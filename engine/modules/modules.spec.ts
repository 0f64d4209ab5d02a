/*
 * Runs modules through the real engine, from fetching a record to destroying what came of it, and
 * looks at the registries of scene, timeline, lights, particles and assets afterwards. Only the
 * edges are replaced by spies: the server, and in places the assets, textures or particles. One
 * engine serves the whole run, so the hooks around each test record the events and take every
 * module down again. The first tests look at single modules and the order of events, the later
 * ones at modules that share objects and libraries, and the last at what repeated loading leaves
 * behind.
 */
import { TEXTURE_FORMATS } from '../assets/texture-formats';
import { files } from '../assets/test-files';
import { Orvex } from '../orvex';
import { startEngine } from '../start-for-tests';
import type { ChapterRecord } from '../timeline/chapter-record';
import type { ModuleRecord } from './module-record';

const { assets, events, log, modules, particles, renderer, scene, timeline, unpackAssets } = Orvex;
const { server } = assets;

/**
 * The kinds as `load` is asked for them. `unload` takes the list below, where the assets stand in
 * the plural; only the three kinds of libraries are spelled alike in both.
 */
const ASSETS = ['tweens', 'reflections', 'lights', 'geometry', 'material', 'transform', 'morph'];
const LOADED = [
  'tweens',
  'reflections',
  'lights',
  'geometries',
  'materials',
  'transforms',
  'morphs',
];

/** What the module calls do, in the order in which they say it. */
let heard: string[];

// Starting once means that registries outlive a test: what one leaves behind, the next one finds.
beforeAll(startEngine);
beforeEach(() => {
  heard = [];
  for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(log, level).mockReturnValue();
  // Taken before the spy replaces it. Calling `events.fire` from within the spy would call the spy
  // again, without end.
  const { fire } = events;
  vi.spyOn(events, 'fire').mockImplementation((type: any, ...payload: any[]) => {
    // 'modules.create.start' is noted as 'create.start'. Events of other parts are passed on but
    // not noted.
    if (type.startsWith('modules.')) heard.push(type.slice('modules.'.length));
    fire(type, ...payload);
  });
});
// Active modules are deactivated before anything is destroyed. The spies go last, so that this
// clearing up still meets the same replaced server and assets as the test did.
afterEach(() => {
  for (const id of Object.keys(modules.activeModules)) modules.deactivate(id);
  for (const id of Object.keys(modules.modules)) modules.destroy(id);
  vi.restoreAllMocks();
});

/**
 * Most tests keep the id 'story', which shows in chapters without an id of their own: the second
 * one becomes 'story_1'.
 */
function create(record: ModuleRecord, id = 'story') {
  modules.create(id, record);
  return modules.modules[id];
}

describe('a module', () => {
  // A single `stateId` becomes a list of one, and it counts only where `modelIds` is missing: the
  // last row has both, and 'a' is ignored.
  it.each([
    [{}, []],
    [{ stateId: 'maleAdult_standard' }, ['maleAdult_standard']],
    [{ stateId: 'a', modelIds: ['b', 'c'] }, ['b', 'c']],
  ])('reads its models from %j', (record, modelIds) => {
    expect(create(record).modelIds).toEqual(modelIds);
  });

  // The first chapter has no lists and takes over the module's. A list of the second chapter
  // replaces the module's whole list, even when it is empty: `selectObjects: {}` selects nothing,
  // and 'a' isn't selected there. Only `opacityObjects` is missing from it, so 'a' still gets 0.5.
  it('says for each chapter how it wants the objects', () => {
    const { chapters } = create({
      showObjects: { a: true },
      selectObjects: { a: true },
      opacityObjects: { a: 0.5 },
      pickThroughObjects: { a: true, b: false },
      chapters: [
        {},
        {
          synchronization: { c: { opacity: 1, shown: true, contrast: 2 } },
          showObjects: { c: false },
          selectObjects: {},
          pickThroughObjects: {},
          labelOccludingObjects: { c: true, d: false },
          colorRecipeObjects: { warm: { d: true } },
        },
      ],
    });
    // Lists win over the stored synchronization: 'c' was stored as shown, and `showObjects` turns
    // that to false, while its contrast stays. `pickable` is the reverse of picking through, and a
    // recipe stands under its own name.
    expect(chapters.map(({ synchronization }) => synchronization)).toEqual([
      { a: { shown: true, selected: true, pickable: false, opacity: 0.5 }, b: { pickable: true } },
      {
        a: { opacity: 0.5 },
        c: { opacity: 1, shown: false, contrast: 2, markerOcclusion: 'always' },
        d: { markerOcclusion: 'never', warm: true },
      },
    ]);
  });

  // Libraries that the module doesn't have are struck out, and when none remains, the default
  // takes over. A chapter without `lights` gets all that the module has, as with 'X'; an empty
  // object names none and gets the default although 'B' is there. A module with an empty list
  // counts as having no light libraries.
  it.each<[string[] | undefined, Partial<ChapterRecord['lights']>, string[]]>([
    [['B'], { libraries: ['A', 'B'] }, ['B']],
    [['B'], { libraries: ['A'] }, ['default']],
    [['B'], {}, ['default']],
    [['X'], undefined, ['X']],
    [[], { libraries: ['A'] }, ['default']],
    [undefined, undefined, ['default']],
  ])('with the lights %j lights a chapter of %j by %j', (own, lights, libraries) => {
    const [chapter] = create({
      assetLibraries: { lights: own },
      chapters: [{ lights } as ChapterRecord],
    }).chapters;
    expect(chapter.lights).toMatchObject({ libraries });
  });

  // Building writes ids, lights and synchronization into the chapters that the module holds, so
  // this passes only while the module works on chapters other than the caller's. The index counts
  // every chapter, hence 'story_1' for the first one without an id. Nested nodes such as 'm-b'
  // aren't root objects.
  it('leaves its record as it was', () => {
    const chapters = [{ id: 'own' }, { showObjects: { a: true } }];
    const record = { chapters, sceneGraph: [{ objectId: 'm-a', objects: [{ objectId: 'm-b' }] }] };
    const before = structuredClone(record);
    const module = create(record);
    expect(module.chapters.map(({ id }) => id)).toEqual(['own', 'story_1']);
    expect(module.rootObjects).toEqual([scene.objects['m-a']]);
    expect(record).toEqual(before);
  });
});

describe('the modules', () => {
  const chapters = [{}, {}];

  it('say what they do', () => {
    // Answers at once, so the whole life of the module can run without waiting.
    vi.spyOn(server, 'getModuleDefinition').mockImplementation((_id, done) => done!({ chapters }));
    // The dash marks the place of the callback among the events.
    const done = vi.fn(() => heard.push('-'));
    modules.fetch('story', done);
    modules.create('story', modules.moduleData['story'], done);
    modules.activate('story', 0, {}, done);
    expect([modules.numActiveModules, modules.modules['story'].active]).toEqual([1, true]);
    const module = modules.modules['story'];
    const says = expect(events.fire);
    says.toHaveBeenCalledWith('modules.created', expect.objectContaining({ moduleId: 'story' }));
    says.toHaveBeenCalledWith('modules.create.finish', { moduleId: 'story', module });
    says.toHaveBeenCalledWith('modules.activate.start', { moduleId: 'story', config: {} });
    // The module's timeline is in place, but nothing has been loaded, and rendering is still held
    // back.
    expect([timeline.activeRoot!.id, renderer.canIRender()]).toEqual(['story', false]);
    modules.load('story', [], [], done);
    modules.unload('story', [], [], done);
    modules.deactivate('story', {}, done);
    expect([modules.numActiveModules, modules.modules['story'].timeActivated]).toEqual([0, -1]);
    modules.destroy('story', done);
    // Each dash follows the finish of its step: whoever waits for a callback can rely on the
    // listeners having heard the event before. The strings are compared as they are sent, so a
    // change of spelling here changes what listeners must ask for.
    expect(heard.join(' ')).toBe(
      'fetch.start fetch.finish - create.start created create.finish - ' +
        'activate.start activating activated activate.finish - load.start load.finish - ' +
        'unload.start unload.finish - deactivate.start deactivated deactivate.finish - ' +
        'destory.start destroy.finish -',
    );
    // Destroying forgets the fetched record too; opening the story again takes another fetch.
    expect(modules.moduleData).toEqual({});
  });

  // The newest stands first. With six modules the oldest, 'a', falls out.
  it('are remembered, the last five of them', () => {
    for (const id of 'abcdef') create({}, id);
    expect(modules.history).toEqual(['f', 'e', 'd', 'c', 'b']);
  });

  it('that can’t be fetched leave nothing but a line in the log', () => {
    const error = new Error('gone');
    vi.spyOn(server, 'getModuleDefinition').mockImplementation((_id, _done, fail) => fail!(error));
    const [done, fail] = [vi.fn(), vi.fn()];
    modules.fetch('story', done, fail);
    expect(fail).toHaveBeenCalledExactlyOnceWith(error);
    expect(done).not.toHaveBeenCalled();
    expect(log.info).toHaveBeenCalledWith(
      'Orvex.modules.activateModules',
      "Failed to activate module: 'story' - Error: gone",
    );
    // There is a start without a finish, and no record is kept, so a later attempt begins from
    // nothing.
    expect([heard, modules.moduleData]).toEqual([['fetch.start'], {}]);
  });

  // Every plain object inherits a member called 'constructor'. A lookup that doesn't ask for own
  // members would take it for a module.
  it('that don’t exist can’t be destroyed', () => {
    const done = vi.fn();
    modules.destroy('constructor', done);
    expect(done).not.toHaveBeenCalled();
    expect(log.warn).toHaveBeenCalledWith(
      'Orvex.modules.destroyModule',
      'Module does not exist, cannot be destoryed: + constructor',
    );
    expect(heard).toEqual(['destory.start']);
  });

  it('bring their settings and recipes, and may leave the time alone', () => {
    const set = vi.spyOn(Orvex.properties, 'set');
    create({ chapters }, 'first');
    create({ chapters, properties: { p: 1 }, colorRecipes: { warm: {} as any } }, 'second');
    modules.activate('first', 0);
    // Registered after the first activation, so that it has to disappear with the second: a module
    // clears all recipes before it brings its own.
    Orvex.scene.colorRecipes.registerRecipe('cold', {} as any);
    // False instead of a time activates the module without touching its chapters: its settings and
    // recipes come in, but the root timeline is still that of 'first'.
    modules.activate('second', false);
    expect(set).toHaveBeenLastCalledWith({ p: 1 });
    expect(Orvex.scene.colorRecipes.getRecipes()).toEqual(['warm']);
    expect(Object.keys(modules.activeModules)).toEqual(['first', 'second']);
    expect(timeline.activeRoot!.id).toBe('first');
  });

  it('show their chapter each time they are activated', () => {
    for (const id of ['a', 'b']) {
      create({ sceneGraph: [{ objectId: id }], chapters: [{ showObjects: { [id]: true } }] }, id);
    }
    // Going back to 'a' must show it again although it was never deactivated. It isn't counted
    // twice: three activations leave two active modules.
    const shown = ['a', 'b', 'a'].map((id) => {
      modules.activate(id, 0);
      return Object.keys(scene.enabledObjects);
    });
    expect(shown).toEqual([['a'], ['b'], ['a']]);
    expect(modules.numActiveModules).toBe(2);
  });

  it('go on when one that was opened beside them closes, with all that is theirs', () => {
    // Two such records clash on purpose. Both have a light 'lamp' and a system 'dust', besides one
    // of each under their own name. `red` tells whose is in use: it is the lamp's colour and the
    // number of particles at once. Chapter 0 wants 'dust', chapter 1 the module's own system.
    const recordOf = (own: string, red: number) => ({
      lights: ['lamp', own].map((lightId) => ({
        lightId,
        params: { color: { r: red, g: 0, b: 0 } },
      })),
      customData: { particleSystems: ['dust', own].map((id) => ({ id, numParticles: red })) },
      colorRecipes: { [own]: {} as any },
      chapters: ['dust', own].map((id, index) => ({
        id: `${own}${index}`,
        lights: { libraries: [], lights: ['lamp'] },
        customData: { particleSystems: [id] },
      })),
    });
    const look = () => ({
      chapter: timeline.activeRoot?._nowBranch?.id,
      chapters: Object.keys(timeline.chapters),
      lights: Object.fromEntries(
        Object.values(renderer.lights.lights).map(({ lightId, enabled, params }) => [
          lightId,
          { enabled, color: params.color },
        ]),
      ),
      recipes: Orvex.scene.colorRecipes.getRecipes(),
      particles: Object.fromEntries(
        Object.entries(particles.systems).map(([id, it]) => [id, [it.enabled, it.maxNumParticles]]),
      ),
    });
    create(recordOf('a', 1), 'first');
    // This time falls into the second chapter, so that resuming can be told from starting over at
    // 'a0'.
    modules.activate('first', 3);
    const before = look();
    expect(before).toMatchObject({ chapter: 'a1', chapters: ['a0', 'a1'], recipes: ['a'] });

    // The lamp of this module isn't added, since one of that name is there already. Only the light
    // 'b' becomes its own.
    create(recordOf('b', 2), 'second');
    modules.activate('second', 0);
    expect(look()).toMatchObject({ chapter: 'b0', recipes: ['b'] });
    modules.deactivate('second');
    // The first module comes back at the start of the chapter it was in, with its own recipes in
    // place of the other's.
    expect(look()).toMatchObject({ chapter: 'a1', chapters: ['a0', 'a1'], recipes: ['a'] });
    modules.destroy('second');
    // Destroying removes every system that the second module names, 'dust' included, and then
    // parses the first module's 'dust' anew. Its number of particles must be 1 again.
    expect(look()).toEqual(before);

    // Now the module that came first goes, and with it the lamp that it had brought. The one that
    // stays must bring its own lamp instead, which is why red is 2 at the end, and light its
    // chapter with it.
    create(recordOf('b', 2), 'second');
    modules.activate('second', 0);
    modules.deactivate('first');
    modules.destroy('first');
    expect(look()).toMatchObject({ chapter: 'b0', recipes: ['b'] });
    expect(Object.keys(particles.systems).sort()).toEqual(['b', 'dust']);
    expect(renderer.lights.lights['lamp']).toMatchObject({
      enabled: true,
      params: { color: { r: 2 } },
    });
  });

  // Stored content may hold null where a list or a map is expected, and a default in a
  // destructuring pattern doesn't catch null as it does undefined.
  it('open although content leaves members empty', () => {
    const lights = { libraries: null, lights: null };
    const empty = { lights, clippingPlanes: { clips: null }, colorRecipeObjects: { warm: null } };
    create({ chapters: [empty as any] });
    modules.activate('story', 0);
    expect(timeline.activeRoot!._nowBranch!.initializedTransparencyMode).toBe(true);
  });

  // Both libraries hold a light of the same name, kept apart by the library's id in front. The
  // chapter names only 'm/a', so the lamp of 'm/b' has to be off although it arrived as well.
  it('light their chapter when its lights come after it', () => {
    const lights = [{ lightId: 'lamp', params: { mode: 'ambient' } }];
    vi.spyOn(server, 'getAssetLibrary').mockImplementation((_folder, _id, _file, answer) =>
      answer({ lights }),
    );
    create({
      assetLibraries: { lights: ['m/a', 'm/b'] },
      chapters: [{ lights: { libraries: ['m/a'], lights: [] } }],
    });
    const getLit = () => {
      const lit = Object.values(renderer.lights.lights).filter(({ enabled }) => enabled);
      return lit.map(({ lightId }) => lightId);
    };
    modules.activate('story', 0);
    // Until the library is there, the chapter makes do with the default lights. Once the last
    // library has come, `load` sets up the surroundings of the current chapter again.
    expect(getLit()).toEqual(renderer.lights.defaultLightIds);
    modules.load('story', [], ['lights']);
    expect(getLit()).toEqual(['m/a.lamp']);
  });

  // Both loads begin while a block is still waiting. Just one finish is heard at first, that of
  // the material; the one with geometry follows some time after the count is back at zero, so the
  // test has to poll for it.
  it('wait for local content only when they need geometry', async () => {
    create({ chapters });
    unpackAssets.blocksWaiting = 1;
    modules.load('story', [], ['material']);
    modules.load('story', [], ['geometry']);
    expect(heard.filter((type) => type === 'load.finish')).toHaveLength(1);
    unpackAssets.blocksWaiting = 0;
    await vi.waitFor(() => expect(heard.at(-1)).toBe('load.finish'));
  });

  it('take back what they began when they can’t be opened, and say so', () => {
    // Earlier tests may have left rendering off. Switched on here, it must be on again after the
    // failure.
    renderer.enableRender();
    const [done, fail] = [vi.fn(), vi.fn()];
    // Particles are the last step of building, so the objects, lights and timelines exist by the
    // time this throws, and all of them have to be taken back.
    vi.spyOn(particles, 'parse').mockImplementation(() => {
      throw new Error('No memory');
    });
    const lamp = { lightId: 'lamp', params: {} };
    const record = { sceneGraph: [{ objectId: 'm-a' }], lights: [lamp], chapters: [{}] };
    modules.create('story', record, done, fail);
    expect(fail).toHaveBeenCalledExactlyOnceWith(expect.any(Error));
    expect([done.mock.calls, renderer.canIRender()]).toEqual([[], true]);
    const left = [scene.objects, modules.modules, timeline.branchTimelines, particles.systems];
    expect(left).toEqual([{}, {}, {}, {}]);
    expect(Object.keys(renderer.lights.lights)).toEqual(renderer.lights.defaultLightIds);
  });

  it('can be removed while the pictures of their particles are on their way', () => {
    renderer.enableRender();
    let arrive = () => {};
    // Keeps the callback instead of calling it, so the test decides when the pictures arrive.
    vi.spyOn(assets.textures, 'load').mockImplementation((_layers, then) => (arrive = then));
    const [done, fail, destroyed] = [vi.fn(), vi.fn(), vi.fn()];
    const particleSystems = [{ id: 'dust', numParticles: 1 }];
    const record = { sceneGraph: [{ objectId: 'm-a' }], customData: { particleSystems } };
    modules.create('story', record, done, fail);
    expect(fail).not.toHaveBeenCalled();
    modules.destroy('story', destroyed);
    arrive();
    // Removal ends the unfinished creation as a failure, and the late pictures must neither report
    // success nor fail it a second time.
    expect([done, fail, destroyed].map(({ mock }) => mock.calls.length)).toEqual([0, 1, 1]);
    expect([scene.objects, modules.modules, particles.systems]).toEqual([{}, {}, {}]);
    expect(renderer.canIRender()).toBe(true);
  });

  // One callback answers for both modules, after the last. Deactivating 'b' leaves it in the list,
  // merely no longer active.
  it('are activated for embedding pages, one after the other', () => {
    vi.spyOn(server, 'getModuleDefinition').mockImplementation((id, done) =>
      done!({ displayName: id, chapters }),
    );
    const done = vi.fn();
    modules.activateModules({ moduleIds: ['a', 'b'] }, done);
    expect(done).toHaveBeenCalledOnce();
    modules.deactivateModules({ moduleId: 'b' });
    expect(modules.query()).toEqual([
      { moduleId: 'a', displayName: 'a', description: '', active: true },
      { moduleId: 'b', displayName: 'b', description: '', active: false },
    ]);
  });
});

describe('the libraries of a module', () => {
  // The repeated 'm/a' must lead to one request only, since each request has to be given back.
  const record = { chapters: [{}], assetLibraries: { lights: ['m/a', 'm/a'], tweens: ['m/b'] } };
  let requests: string[];
  let answers: (() => void)[];

  beforeEach(() => {
    requests = [];
    answers = [];
    // Notes the kind, folder, id and file name of a request and holds on to its callback, the
    // sixth argument. A library arrives only when a test calls the answer.
    vi.spyOn(assets, 'getAssetLibrary').mockImplementation((...request) => {
      requests.push(request.slice(0, 4).join(' '));
      answers.push(request[5]);
    });
    // Nothing was really taken from the assets, so nothing may really be given back, not even
    // while clearing up.
    vi.spyOn(assets, 'putAssetLibrary').mockReturnValue();
  });

  it('are requested once, and anew after they were given back', () => {
    create(record);
    const [first, second, third] = [vi.fn(), vi.fn(), vi.fn()];
    modules.load('story', [], ['lights', 'tweens'], first);
    // The order is that of the module's own table of kinds, not that of the types asked for.
    expect(requests).toEqual(['animation animations m/b manifest', 'light lights m/a outline']);
    answers[0]();
    // One of two libraries isn't enough; the load ends with the last one.
    expect(first).not.toHaveBeenCalled();
    answers[1]();
    expect(first).toHaveBeenCalledOnce();
    // The library is already held, so nothing is requested and the load ends without any further
    // answer.
    modules.load('story', [], ['lights'], second);
    expect(second).toHaveBeenCalledOnce();
    modules.unload('story', [], ['lights']);
    expect(assets.putAssetLibrary).toHaveBeenCalledExactlyOnceWith('m/a');
    modules.load('story', [], ['lights', 'tweens'], third);
    // Only the lights were given back. The tweens are still held and don't appear again.
    expect(requests.slice(2)).toEqual(['light lights m/a outline']);
  });

  // One id serves two kinds here, so a holding is told by id and kind together. The second load
  // asks only for the reflections, and each of the two requests is given back, both times as
  // 'default'.
  it('are given back as often as they were requested, as whatever kinds', () => {
    create({ chapters: [{}], assetLibraries: { lights: ['default'], reflections: ['default'] } });
    modules.load('story', [], ['lights']);
    modules.load('story', [], ['lights', 'reflections']);
    expect(requests).toHaveLength(2);
    for (const answer of answers) answer();
    modules.destroy('story');
    expect(assets.putAssetLibrary).toHaveBeenCalledTimes(2);
  });

  // The second `create` replaces the module of the same id. What the first one held must carry
  // over: otherwise the library would be requested twice, or never given back.
  it('pass to the module that takes its place', () => {
    create(record);
    modules.load('story', [], ['tweens']);
    answers[0]();
    create(record);
    modules.load('story', [], ['tweens']);
    expect(requests).toHaveLength(1);
    modules.destroy('story');
    expect(assets.putAssetLibrary).toHaveBeenCalledExactlyOnceWith('m/b');
  });

  // The unload comes before the first answer, when there is nothing to give back yet. Of the two
  // answers, the first belongs to a request that was dropped and is given back on arrival; the
  // second is kept until the module is destroyed, which makes two in all.
  it('are given back when they come too late, and only then', () => {
    create(record);
    modules.load('story', [], ['tweens']);
    modules.unload('story', [], ['tweens']);
    modules.load('story', [], ['tweens']);
    expect(assets.putAssetLibrary).not.toHaveBeenCalled();
    for (const answer of answers) answer();
    expect(assets.putAssetLibrary).toHaveBeenCalledExactlyOnceWith('m/b');
    modules.destroy('story');
    expect(assets.putAssetLibrary).toHaveBeenCalledTimes(2);
  });
});

describe('two stories of one body', () => {
  const fade = {
    type: 'lerp:objectAttr',
    objectId: 'heart_ID',
    keys: [0, 2],
    targets: [{ o: { val: 1 } }, { o: { val: 0 } }],
  };
  const data = { timeline: 'm', start: 0, end: 2, fit: true };
  // Both objects use the material 'm/flesh', so taking one of them away must not take the material
  // from the other.
  const heart = { objectId: 'm-heart_ID', geometryId: 'm/heart', materialId: 'm/flesh' };
  const bone = { objectId: 'm-bone_ID', geometryId: 'm/bone', materialId: 'm/flesh' };
  const body = { objectId: 'm-body_ID', objects: [heart, bone] };
  const story = (...sceneGraph: object[]): ModuleRecord => ({
    sceneGraph: sceneGraph as ModuleRecord['sceneGraph'],
    chapters: [{ timelineMap: [{ start: 0, end: 2, data }], showObjects: { 'm-heart_ID': true } }],
    assetLibraries: { tweens: ['m/film'], lights: ['m/studio'] },
  });
  const answers: Record<string, () => unknown> = {
    geometry: files.plainGeometry,
    morph: files.plainMorph,
    material: () => ({ type: 'material' }),
  };
  const libraries: Record<string, unknown> = {
    'm/film': { tweens: { fade } },
    'm/studio': { lights: [{ lightId: 'lamp', params: { mode: 'ambient' } }] },
  };
  // Activates before loading, so the chapter is already shown when its assets and lights come in.
  const open = (id: string, record: ModuleRecord) => {
    const { rootObjects } = create(record, id);
    modules.activate(id, 0);
    modules.load(id, rootObjects, ASSETS);
  };
  const getLit = () =>
    Object.values(renderer.lights.lights)
      .filter(({ enabled }) => enabled)
      .map(({ lightId }) => lightId);
  // While null, the server answers at once. As a list, it collects the answers for a test to hand
  // out one by one.
  let late: (() => void)[] | null;

  beforeEach(() => {
    late = null;
    const tell = (answer: () => void) => (late ? late.push(answer) : answer());
    vi.spyOn(server, 'getAsset').mockImplementation((type, _id, answer) =>
      tell(() => answer(answers[type]())),
    );
    // Each answer is a copy, so that whatever the engine does to one library can't show up in the
    // next. An unknown id is answered with null.
    vi.spyOn(server, 'getAssetLibrary').mockImplementation((_folder, id, _file, answer) =>
      tell(() => answer(structuredClone(libraries[id]) ?? null)),
    );
  });

  // The rows let the scene graphs match, or one contain the other, with the heart in both. It must
  // survive whichever module brought more.
  it.each([
    ['the whole body', body, body],
    ['a part of what the other shows', heart, body],
    ['more than the other', body, heart],
  ])('don’t take anything from each other, when the one that goes shows %s', (_what, one, two) => {
    open('one', story(one));
    open('two', story(two));
    const shown = scene.objects['m-heart_ID'];
    // The module is first unloaded and then destroyed, with the same checks after each, since both
    // have to spare what the other one uses.
    for (const isUnloaded of [true, false]) {
      if (isUnloaded) modules.unload('one', modules.modules['one'].rootObjects, LOADED);
      else modules.destroy('one');
      // It must be the same object, not an equal one built anew, as others may hold on to it.
      expect(scene.objects['m-heart_ID']).toBe(shown);
      expect(shown.isRenderable()).toBe(true);
      expect(getLit()).toEqual(['m/studio.lamp']);
      timeline.scrub({ time: 1 });
      // The fade runs from 1 at time 0 to 0 at time 2, so halfway it is 0.5. That holds only while
      // the tween is still tied to the heart.
      expect((shown as any).opacityModifiers.get('__OPACITY_TWEEN_fade').value).toBe(0.5);
    }
    modules.deactivate('two');
    modules.destroy('two');
    // Sparing shared things must not turn into keeping them: when the last user goes, the counts
    // have to come down to nothing.
    expect([scene.objects, assets.assetUseCounts, timeline.animations]).toEqual([{}, {}, {}]);
  });

  it('leave nothing behind when they go while they are loading', () => {
    open('one', story(heart));
    const count = () => [
      ...[scene.objects, timeline.animations, timeline.leafTimelines].map((it) => Object.keys(it)),
      ...[assets.loadedAssets, assets.libUseCounts, renderer.lights.lights].map(Object.keys),
      getLit(),
    ];
    const before = count();
    // The record names two libraries and three assets. Stopping after none to five answers lets
    // the module go at different points of its loading.
    for (let answered = 0; answered < 6; answered++) {
      late = [];
      const objects = [{ objectId: 'n-a', geometryId: 'n/a', materialId: 'n/b', morphId: 'n/c' }];
      const assetLibraries = { lights: ['n/studio'], tweens: ['n/film'] };
      // The same content under new ids. Had the story used those of the first one, leftovers would
      // hide among what is still in use.
      libraries['n/studio'] = libraries['m/studio'];
      libraries['n/film'] = libraries['m/film'];
      const { rootObjects } = create({ sceneGraph: objects, assetLibraries }, 'two');
      const done = vi.fn();
      modules.load('two', rootObjects, ASSETS, done);
      // An answer can set off further requests, which join the same list: the assets are asked for
      // only after the libraries have come.
      for (let i = 0; i < answered; i++) late.shift()?.();
      modules.destroy('two');
      // These answers reach a module that is gone already. What they bring must be given back at
      // once, and the load must still report its end, exactly once.
      while (late.length) late.shift()!();
      expect(done).toHaveBeenCalledOnce();
      expect(count(), `after ${answered} answers`).toEqual(before);
    }
  });

  it('can’t be loaded when no socket brings anything of them', () => {
    const [done, fail] = [vi.fn(), vi.fn()];
    const silence = () =>
      vi
        .spyOn(server, 'getAsset')
        .mockImplementation((_type, _id, answer) => answer(server.TIMEOUT));
    silence();
    // Nothing came and the stage is empty, which counts as a broken connection rather than as
    // content without assets.
    modules.load('one', create(story(body), 'one').rootObjects, ASSETS, done, fail);
    expect([done.mock.calls.length, fail.mock.calls.length]).toEqual([0, 1]);
    modules.activateModules({ moduleId: 'one' }, done, fail);
    expect([done.mock.calls.length, fail.mock.calls.length]).toEqual([0, 2]);

    vi.mocked(server.getAsset).mockImplementation((type, _id, answer) => answer(answers[type]()));
    modules.load('one', [scene.objects['m-heart_ID']], ASSETS, done, fail);
    silence();
    // The bone gets no answer either, but the heart already stands on the stage. A module that
    // shows something isn't failed for a missing part.
    modules.load('one', [scene.objects['m-bone_ID']], ASSETS, done, fail);
    expect([done.mock.calls.length, fail.mock.calls.length]).toEqual([2, 2]);

    vi.mocked(server.getAsset).mockImplementation((type, _id, answer) => answer(answers[type]()));
    // A timeout must not be remembered as an answer. Otherwise the bone would never be asked for
    // again and would stay invisible.
    modules.load('one', [scene.objects['m-bone_ID']], ASSETS);
    expect(scene.objects['m-bone_ID'].isRenderable()).toBe(true);
  });
});

describe('base anatomy', () => {
  // Short names of the body are completed to the standard model with the ending '_ID', and a third
  // part such as 'left' is dropped. Ids of other models stay untouched.
  it.each([
    ['maleAdult-Skin', 'maleAdult_standard-Skin_ID'],
    ['femaleAdult_standard-Heart_ID', 'femaleAdult_standard-Heart_ID'],
    ['maleAdult-Skin-left', 'maleAdult_standard-Skin_ID'],
    ['maleAdult', 'maleAdult_standard_ID'],
    ['eye-Lens', 'eye-Lens'],
  ])('knows the object %s as %s', (id, expected) => {
    expect(modules.convertBaseAnatomyObjectId(id)).toBe(expected);
  });

  it.each([
    ['production/maleAdult/maleAdult_standard.json', true],
    ['x/female_complete_anatomy_12.json', true],
    ['x/female_complete_anatomy_.json', false],
    ['production/maleAdult/eyeAnatomyTour', false],
  ])('is told from a story: %s', (id, isBase) => {
    // The answer is the id itself or false, not true: callers can go on with it directly.
    expect(modules.isBaseModule(id)).toBe(isBase && id);
  });

  it('is found among the models that content needs', () => {
    // The first body in the list decides, and its name comes back without '_standard'; the
    // 'maleAdult' after it makes no difference.
    expect(modules.requiresBase(['eye', 'femaleAdult_standard', 'maleAdult'])).toBe('femaleAdult');
    expect(modules.requiresBase(['eye'])).toBe(false);
    expect(modules.convertBaseAnatomyModuleId('production/femaleAdult/femaleAdult.json')).toBe(
      'production/femaleAdult/femaleAdult_standard.json',
    );
  });
});

describe('twenty loads', () => {
  const fade = {
    type: 'lerp:objectAttr',
    objectId: 'heart_ID',
    keys: [0, 2],
    targets: [{ o: { val: 1 } }, { o: { val: 0 } }],
  };
  const data = { timeline: 'm', start: 0, end: 5, fit: true };
  // Touches as many registries as it can: nested objects with a tag and an FMA id, a geometry used
  // twice, a morph, a transform, particles, and the same tween from a library, from the module
  // itself and from an import.
  const story: ModuleRecord = {
    chapters: [1, 2].map((end) => ({
      timelineMap: [{ start: 0, end, data }],
      showObjects: { 'm-body_ID': true },
      customData: { particleSystems: ['dust'] },
    })),
    sceneGraph: [
      {
        objectId: 'm-body_ID',
        tags: ['all'],
        objects: [
          {
            objectId: 'm-heart_ID',
            fmaId: 7,
            geometryId: 'm/heart',
            materialId: 'm/flesh',
            transformId: 'm/place',
          },
          {
            objectId: 'm-valve_ID',
            geometryId: 'm/heart',
            morphId: 'm/beat',
            materialId: 'm/flesh',
          },
        ],
      },
    ] as ModuleRecord['sceneGraph'],
    assetLibraries: { tweens: ['m/film'], lights: ['m/studio'], reflections: ['m/none'] },
    customData: {
      tweenId: 'm/own',
      tweens: { tweens: { fade } },
      importedTweens: { 'm/imported': { tweens: { fade } } },
      particleSystems: [
        { id: 'dust', numParticles: 9, creators: [{ type: 'PointPosition', position: [0, 0, 0] }] },
      ],
    },
  };
  // 'm/none', which the story also names, is absent here and is answered with null. A library
  // without content has to be given back as well.
  const libraries: Record<string, unknown> = {
    'm/film': { tweens: { fade } },
    'm/studio': { lights: [{ lightId: 'lamp', params: { mode: 'ambient' } }] },
  };
  const answers: Record<string, () => unknown> = {
    geometry: files.plainGeometry,
    morph: files.plainMorph,
    transform: () => ({ translate: { x: 1 } }),
    // The texture layer makes the material load a picture, so that textures are counted too.
    material: () => ({
      type: 'material',
      baseFresnel: { edge: 1 },
      nodes: [{ type: 'texture', layers: [{ uri: 'flesh.png' }] }],
    }),
  };

  /** Objects of the GPU that were created and not deleted. */
  const gpu = { Buffer: 0, Texture: 0, Framebuffer: 0, Program: 0, Shader: 0 };

  // Keeps a balance for each kind of GPU object: creating adds one, deleting takes one away. What
  // existed before isn't counted, so it has to run before the first story is played.
  function watchGpu(): void {
    const { gl } = renderer.getScene().engine.canvas as any;
    for (const kind of Object.keys(gpu) as (keyof typeof gpu)[]) {
      for (const [verb, change] of [['create', 1] as const, ['delete', -1] as const]) {
        const original = gl[`${verb}${kind}`];
        vi.spyOn(gl, `${verb}${kind}`).mockImplementation((...args) => {
          gpu[kind] += change;
          // The methods of a WebGL context fail when they are called without it, so it is handed
          // over as `this`.
          return original.apply(gl, args);
        });
      }
    }
  }

  function count() {
    // A frame is drawn first, so that work put off until the next frame doesn't blur the count.
    renderer.forceRenderFrame();
    const { _coreFactory, _nodeFactory } = renderer.getScene().engine as any;
    const { objects, enabledObjects, rootObjects, objectsByFMAID, objectsForTags } = scene;
    const { animations, leafTimelines, branchTimelines, rootTimelines } = timeline;
    const { loadedAssets, assetUseCounts, libUseCounts } = assets;
    const registries = {
      ...{ objects, enabledObjects, rootObjects, objectsByFMAID, tagged: objectsForTags['all'] },
      ...{ animations, leafTimelines, branchTimelines, rootTimelines },
      ...{ loadedAssets, assetUseCounts, libUseCounts, systems: particles.systems },
      ...{ lights: renderer.lights.lights, records: modules.moduleData },
      ...{ cores: _coreFactory._stateMap.items, nodes: _nodeFactory.nodes.items },
    };
    const sizes = Object.entries(registries).map(([name, it]) => [
      name,
      Object.keys(it ?? {}).length,
    ]);
    // Listeners are counted as well: one that stays subscribed would keep a destroyed story in
    // memory without showing up in any registry above.
    const handlers = [...events.channels[0].values()].flat().length;
    return { ...Object.fromEntries(sizes), handlers, ...gpu };
  }

  // Leads one story through its whole life. A step that never calls back lets the test run into
  // its time limit instead of passing unnoticed.
  async function play(isUnloaded: boolean): Promise<void> {
    await new Promise<void>((resolve) => modules.fetch('story', resolve));
    await new Promise<void>((resolve) =>
      modules.create('story', modules.moduleData['story'], resolve),
    );
    const { rootObjects } = modules.modules['story'];
    modules.activate('story', 0, {});
    await new Promise<void>((resolve) => modules.load('story', rootObjects, ASSETS, resolve));
    // Past the end of the first chapter's timeline, which runs from 0 to 1.
    timeline.scrub({ time: 1.5 });
    renderer.prepareFrame();
    renderer.forceRenderFrame();
    // Without these checks, a story that never loaded anything would pass as one that leaves
    // nothing behind.
    expect(scene.objects['m-heart_ID'].isRenderable()).toBe(true);
    expect(scene.objects['m-valve_ID'].isRenderable()).toBe(true);
    modules.deactivate('story');
    if (isUnloaded) modules.unload('story', rootObjects, LOADED);
    modules.destroy('story');
    // Gives the renderer another turn after the objects have gone, before anything is counted.
    renderer.prepareFrame();
  }

  it('leave nothing behind, whether the story is unloaded first or simply destroyed', async () => {
    vi.spyOn(server, 'getModuleDefinition').mockImplementation((_id, done) =>
      done!(structuredClone(story)),
    );
    vi.spyOn(server, 'getAsset').mockImplementation((type, _id, answer) => answer(answers[type]()));
    vi.spyOn(server, 'getAssetLibrary').mockImplementation((_folder, id, _file, answer) =>
      answer(structuredClone(libraries[id]) ?? null),
    );
    // Takes the first of the formats, so that the choice doesn't depend on what the test's context
    // supports.
    [assets.textures.format] = TEXTURE_FORMATS;
    vi.spyOn(Orvex.utils, 'getBinary').mockImplementation((_url, done) => done(files.dds()));
    watchGpu();
    // What all stories share stays: programs, default pictures.
    await play(true);
    // Measured after one complete load, not before it, as the first load also creates what is then
    // kept for good.
    const before = count();
    // Nineteen more loads make twenty. Even ones unload first, odd ones are destroyed as they are,
    // so each way is repeated often enough for a small leak to add up.
    for (let load = 1; load < 20; load++) await play(load % 2 === 0);
    expect(count()).toEqual(before);
    // Equality alone would accept something that the first load left behind and later ones merely
    // reuse, so these registries must be truly empty.
    expect(before).toMatchObject({ objects: 0, animations: 0, loadedAssets: 0, systems: 0 });
  });
});
