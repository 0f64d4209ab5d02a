/*
 * Captures and restores scenes on a started engine, with the server's module definitions replaced
 * by the records below. A typical test opens a story, captures it, sends the bookmark through
 * JSON, closes the story and restores it. The definitions are mostly answered at once, so a
 * restore normally ends before its call returns and can be checked on the next line. The tests
 * share the engine's objects, so open modules, clipping planes and the last scrub have to be
 * cleared after each one.
 */
import { Orvex } from '../orvex';
import { startEngine } from '../start-for-tests';
import type { ChapterRecord } from '../timeline/chapter-record';
import type { BookmarkRecord } from './bookmark-record';
import type { ModuleRecord } from './module-record';

const { bookmarks, events, log, modules, plugins, renderer, rpc, scene, timeline } = Orvex;
const { server } = Orvex.assets;
const { camera, clip } = renderer;

const STORY = 'tests/story';
const BASE = 'production/maleAdult/maleAdult_standard.json';

/** What the server has. */
const records: Record<string, ModuleRecord> = {
  [STORY]: createRecord('m'),
  [BASE]: createRecord('maleAdult_standard'),
  'tests/empty': { sceneGraph: [{ objectId: 'e-part_ID' }] },
  'tests/unnamed': {
    sceneGraph: [{ objectId: 'u-spine_ID', objects: [0, 1].map((y) => ({ translate: { y } })) }],
  },
};

/** Three chapters of 10, 5 and 20 seconds, of which the second one loops. */
function createRecord(model: string): ModuleRecord {
  const map = (end: number) => ({
    start: 0,
    end,
    data: { timeline: model, start: 0, end, fit: true },
  });
  // In the time of the whole module the chapters begin at 0, 10 and 15, and the last one ends at
  // 35. So time 12 is second 2 of chapter 2, and time 17 is second 2 of chapter 3.
  const chapters: ChapterRecord[] = [10, 5, 20].map((end, index) => ({
    id: `${model}${index + 1}`,
    displayName: `Chapter ${index + 1}`,
    loop: index === 1,
    timelineMap: [map(end)],
    showObjects: { [`${model}-body_ID`]: true },
  }));
  const parts = ['heart', 'lung'].map((name) => ({ objectId: `${model}-${name}_ID` }));
  // The chapters name only the body, so the heart and the lung below it start out shown, and the
  // skin beside it hidden.
  const body = { objectId: `${model}-body_ID`, objects: parts };
  const sceneGraph = [body, { objectId: `${model}-skin_ID` }];
  return { displayName: 'A story', sceneGraph, chapters };
}

const find = (objectId: string) => scene.objects[objectId] as any;
const getShown = () => Object.keys(scene.enabledObjects).sort();
/**
 * Gives a bookmark as it would be after storage: without undefined values, and sharing no object
 * with the engine.
 */
const copy = <T>(record: T): T => JSON.parse(JSON.stringify(record));

/** Opens a story as the app does. */
function open(moduleId: string): void {
  // No callbacks are passed, so this counts on the server answering before fetch returns: the next
  // line already reads moduleData.
  modules.fetch(moduleId);
  modules.create(moduleId, modules.moduleData[moduleId]);
  modules.activate(moduleId, 0, {});
}

function close(): void {
  // Deactivating comes first, because a module that is destroyed while active stays listed in
  // activeModules.
  for (const id of Object.keys(modules.activeModules)) modules.deactivate(id);
  for (const id of Object.keys(modules.modules)) modules.destroy(id);
}

/** How a restore ends: with its error, or without one. */
function restore(bookmark: BookmarkRecord): unknown {
  // Remains when neither callback has run by the time restore returns, so comparing with 'done'
  // also checks that the end came synchronously.
  let end: unknown = 'never ended';
  bookmarks.restore(
    bookmark,
    () => (end = 'done'),
    (error) => (end = error),
  );
  // Whether it succeeded or failed, a restore must have taken back the pause that it pushed.
  expect(renderer._pauses).toBe(0);
  return end;
}

describe('bookmarks', () => {
  let heard: string[];

  beforeAll(startEngine);
  beforeEach(() => {
    heard = [];
    vi.spyOn(log, 'warn').mockReturnValue();
    // Answers at once and with a copy, so that nothing written into a definition reaches the next
    // test. Ids without a record fail, as a missing module would.
    vi.spyOn(server, 'getModuleDefinition').mockImplementation((id, done, fail) => {
      if (records[id]) done!(copy(records[id]));
      else fail!(new Error(`no ${id}`));
    });
    // Taken before the spy is set, so that the mock can pass events on to the real function
    // without calling itself.
    const { fire } = events;
    vi.spyOn(events, 'fire').mockImplementation((type: any, ...payload: any[]) => {
      if (/^(bookmarks|modules)\./.test(type)) heard.push(type);
      fire(type, ...payload);
    });
  });
  afterEach(() => {
    close();
    clip.reset();
    // The last scrub request outlives the module that it was made for, and would turn up in the
    // next test's bookmark.
    timeline._scrubParams = null;
    vi.restoreAllMocks();
  });

  describe('capture', () => {
    it('remembers what shows, and how it was moved', () => {
      open(STORY);
      find('m-heart_ID').setTransform({ translate: { y: 3 }, scale: { x: 2 } });
      // Only the heart was moved, so only its entry has a transform, and that holds just the axes
      // that were set. The body is a group and gets an empty entry.
      expect(bookmarks.capture().objects).toEqual({
        'm-heart_ID': {
          enabled: true,
          opacity: 1,
          transform: { translate: { y: 3 }, scale: { x: 2 } },
        },
        'm-lung_ID': { enabled: true, opacity: 1 },
        'm-body_ID': {},
        'm-skin_ID': { enabled: false, opacity: 1 },
      });
    });

    it('remembers the parts that it is asked for, and what plugins add', () => {
      const plugin = { writeBookmark: (record: BookmarkRecord) => (record.plugins!['a'] = 1) };
      plugins['test'] = plugin as any;
      // Only a value of exactly true asks for a part, so the 1 leaves the clips out. The version
      // and the plugins' data are written whatever the options say.
      const record = bookmarks.capture({ camera: true, clips: 1 as any, objects: false });
      delete plugins['test'];
      expect(record).toEqual({
        engineVersion: Orvex.VERSION,
        camera: camera.getLookAt(),
        plugins: { a: 1 },
      });
      // With objects left out, bookmarks.captureObjectStates isn't fired either.
      expect(heard).toEqual(['bookmarks.capture']);
    });

    it('stays as it is when the scene goes on', () => {
      open(STORY);
      clip.setClip({ clipId: 2, enabled: true, progress: 0.5 });
      const record = bookmarks.capture();
      const before = copy(record);
      // Both values are changed in place, which would show in the record if it held the engine's
      // own objects instead of clones.
      scene.getBoundary().xmax += 5;
      camera.eye.x += 5;
      expect(copy(record)).toEqual(before);
    });
  });

  // Each row gives an action, then the chapter that a restore must leave in the module, the time
  // within that chapter, and whether it plays. Time 10 is both the end of m1 and the start of m2:
  // a plain scrub lands on the end of m1, one with the border 'both' on the start of m2.
  it.each<[string, () => void, chapterId: string, time: number, playing: boolean]>([
    ['opened', () => {}, 'm1', 0, false],
    ['scrubbed', () => timeline.scrub({ time: 12 }), 'm2', 2, false],
    ['scrubbed to the end of a chapter', () => timeline.scrub({ time: 10 }), 'm1', 10, false],
    ['scrubbed to a chapter', () => timeline.scrub({ chapterId: 'm2' }), 'm2', 0, false],
    [
      'scrubbed to a chapter, and then to one that is not there',
      () => {
        timeline.scrub({ chapterId: 'm2' });
        // The story has no m9, so m2 keeps showing. The capture must go by the chapter that shows:
        // a stored request that leads elsewhere is replaced by the current time.
        timeline.scrub({ chapterId: 'm9' });
      },
      'm2',
      0,
      false,
    ],
    [
      'scrubbed across a border',
      () => timeline.scrub({ time: 10, borderCondition: { which: 'both' } }),
      'm2',
      0,
      false,
    ],
    [
      'paused after a scrub',
      () => {
        // The last scrub says 3, but the story now stands at 17, which is 17 - 15 = 2 in m3.
        // Restoring the scrub request as it is would bring back m1.
        timeline.scrub({ time: 3 });
        timeline.play({ startTime: 17 });
        timeline.pause();
      },
      'm3',
      2,
      false,
    ],
    ['playing', () => timeline.play({ startTime: 12 }), 'm2', 2, true],
    [
      'playing a chapter',
      () => timeline.play({ startChapterId: 'm2', finishChapterId: 'm3' }),
      'm2',
      0,
      true,
    ],
    [
      'playing for a while',
      () => {
        timeline.play();
        // Set by hand in place of waiting. Time 15 ends m2 and begins m3, and playing forwards
        // takes the later one, hence m3 at 0.
        timeline.time = 15;
      },
      'm3',
      0,
      true,
    ],
    [
      'playing the next chapter',
      () => {
        timeline.scrub({ time: 12 });
        // A relative instruction would lead somewhere else once only one chapter is left, so
        // capturePlay turns it into a start time: 15 in the module, 0 in m3.
        timeline.play({ nextChapter: true });
      },
      'm3',
      0,
      true,
    ],
  ])(
    'brings back a story that was %s, and was brought back before',
    (_how, act, chapterId, time, playing) => {
      open(STORY);
      act();
      // The second round captures a module that has already been narrowed to one chapter starting
      // at 0. Its offset must be added again: second 2 of m2 is stored as 10 + 2 = 12, which leads
      // back to m2 when the whole story is fetched anew.
      for (let restores = 0; restores < 2; restores++) {
        const bookmark = copy(bookmarks.capture());
        close();
        expect(restore(bookmark)).toBe('done');
        const { activeRoot } = timeline;
        expect(activeRoot!._chapters.map(({ id }) => id)).toEqual([chapterId]);
        expect([timeline.time, timeline.playing]).toEqual([time, playing]);
        expect(activeRoot!._chapters[0].info.displayName).toBe(`Chapter ${chapterId.slice(1)}`);
      }
      close();
      // Narrowing takes the other chapters out of the root timeline; destroying the module must
      // still remove theirs.
      expect(timeline.branchTimelines).toEqual({});
    },
  );

  it('brings back the objects, the planes and the camera of a story that has gone', () => {
    open(STORY);
    // The opposite of what the chapter shows by itself, so the restored state can't come from the
    // chapter alone.
    scene.setEnabledObjects({ objects: { 'm-lung_ID': false, 'm-skin_ID': true } });
    find('m-heart_ID').setTransform({ rotate: { z: 90 } });
    find('m-skin_ID').setOpacity(0.25);
    clip.setClip({ clipId: 'top', enabled: true, progress: 0.5 });
    const bookmark = copy(bookmarks.capture());
    close();
    clip.reset();
    // Keeps the camera where it is and records where it was sent.
    const flyTo = vi.spyOn(camera.fly, 'flyTo').mockReturnValue();
    heard = [];

    const names = { title: 'Mine', description: 'My own', annotations: [{ title: 'here' }] };
    expect(restore({ ...bookmark, ...names })).toBe('done');
    expect(getShown()).toEqual(['m-heart_ID', 'm-skin_ID']);
    expect(find('m-heart_ID').rotate).toEqual({ x: 0, y: 0, z: 90 });
    expect(find('m-skin_ID').opacity).toBe(0.25);
    expect([clip.isEnabled('top'), clip.getProgress('top')]).toEqual([true, 0.5]);
    expect(flyTo).toHaveBeenLastCalledWith(bookmark.camera);
    expect(modules.modules[STORY]).toMatchObject({ displayName: 'Mine', description: 'My own' });
    expect(timeline.activeRoot!._chapters[0]).toMatchObject({
      info: { displayName: 'Mine', description: 'My own' },
      annotations: names.annotations,
    });
    // The moment is shown only after the assets are loaded, so bookmarks.restored comes last.
    expect(heard).toEqual([
      'bookmarks.restoring',
      ...['fetch.start', 'fetch.finish', 'create.start', 'created', 'create.finish'].map(
        (type) => `modules.${type}`,
      ),
      ...['activate.start', 'activating', 'activated', 'activate.finish'].map(
        (type) => `modules.${type}`,
      ),
      ...['modules.load.start', 'modules.load.finish', 'bookmarks.restored'],
    ]);
  });

  // When the module is there, restore only calls showState and ends. Time and planes are set by
  // showMoment, which follows a load, so the scrub to 7 and the plane switched on after the
  // capture both stay.
  it('leaves the time and the planes of a story that is still there, and what its animations do', () => {
    open(STORY);
    timeline.scrub({ time: 4 });
    const bookmark = bookmarks.capture();
    const fade = vi.fn(() => find('m-heart_ID').setOpacityModifier('fade', { value: 0.5 }));
    timeline.leafTimelines['m'].addAnimation('a', { firstTime: 0, lastTime: 9, update: fade });
    scene.setEnabledObjects({ objects: { 'm-body_ID': false } });
    clip.setClip({ clipId: 0, enabled: true });
    timeline.scrub({ time: 7 });
    // From here on only the restore can call the animation. It must do so once, after the object
    // states are set, because those could undo what the animation says of the heart.
    fade.mockClear();
    heard = [];

    expect(restore(bookmark)).toBe('done');
    expect(getShown()).toEqual(['m-heart_ID', 'm-lung_ID']);
    expect(fade).toHaveBeenCalledOnce();
    expect([timeline.time, clip.isEnabled(0)]).toEqual([7, true]);
    // Nothing was fetched, created or loaded, and bookmarks.restored belongs to showMoment.
    expect(heard).toEqual(['bookmarks.restoring']);
  });

  it('brings back the story that was shown beside another one', () => {
    open(BASE);
    open('tests/empty');
    expect(restore({ modules: { moduleLibs: [], activeModules: [STORY] } })).toBe('done');
    // This bookmark carries the name of the root timeline, which findMissingModule prefers to the
    // order of the listed modules.
    const bookmark = copy(bookmarks.capture());
    open('tests/empty');
    // First the story may still exist below the other one, where it doesn't count as there because
    // it isn't the one that shows; then everything is closed.
    for (const isOpen of [true, false]) {
      if (!isOpen) close();
      expect(restore(bookmark)).toBe('done');
      expect(timeline.activeRoot!.id).toBe(STORY);
    }
  });

  it('puts back what stood at rest, on every axis', () => {
    open(STORY);
    find('m-heart_ID').setTransform({ translate: { y: 3 } });
    const bookmark = copy(bookmarks.capture());
    close();
    const [body] = records[STORY].sceneGraph!;
    // The definition has changed since the capture: its parts now stand at 5 on two axes. An axis
    // or a transform that the bookmark lacks therefore means rest, not "leave as it is".
    const placed = body.objects!.map((part) => ({ ...part, translate: { x: 5, y: 5 } }));
    vi.mocked(server.getModuleDefinition).mockImplementation((_id, done) =>
      done!(copy({ ...records[STORY], sceneGraph: [{ ...body, objects: placed }] })),
    );
    expect(restore(bookmark)).toBe('done');
    expect(find('m-heart_ID').translate).toEqual({ x: 0, y: 3, z: 0 });
    expect(find('m-lung_ID').translate).toEqual({ x: 0, y: 0, z: 0 });
  });

  it('builds a story anew that is there but not active', () => {
    open(STORY);
    const bookmark = bookmarks.capture();
    modules.deactivate(STORY);
    expect(restore(bookmark)).toBe('done');
    // The one call comes from open. Module and data are still there, so the restore goes straight
    // to creating.
    expect(server.getModuleDefinition).toHaveBeenCalledOnce();
    expect(Object.keys(modules.activeModules)).toEqual([STORY]);
  });

  it('knows that a story has gone which was destroyed while active', () => {
    open(STORY);
    const bookmark = bookmarks.capture();
    // The id stays in activeModules without an active state, which is why capture and restore look
    // at that state and not at the key.
    modules.destroy(STORY);
    expect(bookmarks.capture().modules!.activeModules).toEqual([]);
    expect(restore(bookmark)).toBe('done');
    expect(Object.keys(modules.modules)).toEqual([STORY]);
  });

  it('understands old bookmarks', () => {
    const bookmark = {
      objects: { 'maleAdult-heart': { enabled: true }, 'maleAdult-skin_ID7': { enabled: true } },
      clips: { 1: { clipId: 1, state: 'clipping' }, 2: { clipId: 2, state: 'off', enabled: true } },
    };
    // Restores the same object twice. The first round adds modules to it, but must not touch its
    // clip ids: counted down again, they would be -1 and 0.
    for (let time = 0; time < 2; time++) {
      expect(restore(bookmark)).toBe('done');
      expect(Object.keys(modules.activeModules)).toEqual([BASE]);
      expect(getShown()).toEqual(['maleAdult_standard-heart_ID', 'maleAdult_standard-skin_ID']);
      expect([0, 1].map(clip.isEnabled)).toEqual([true, false]);
      expect(timeline.time).toBe(0);
      close();
    }
  });

  it('brings back parts without a name under the name of what they belong to', () => {
    const load = vi.spyOn(modules, 'load');
    open('tests/unnamed');
    scene.setEnabledObjects({ objects: { 'u-spine_ID': true } });
    const bookmark = copy(bookmarks.capture());
    close();
    expect(Object.keys(bookmark.objects!)).toEqual(['u-spine_ID0', 'u-spine_ID1', 'u-spine_ID']);
    // The second part must come back all the same, though only the first part and the group are
    // still named.
    delete bookmark.objects!['u-spine_ID1'];
    expect(restore(bookmark)).toBe('done');
    expect(getShown()).toEqual(['u-spine_ID0', 'u-spine_ID1']);
    // What gets loaded is the two parts, not the group above them.
    expect(load.mock.lastCall![1]).toEqual([find('u-spine_ID0'), find('u-spine_ID1')]);
  });

  it('brings in the story, not the body that it stands on', () => {
    const loaded = { moduleLibs: [], activeModules: [BASE, STORY] };
    expect(restore({ modules: loaded })).toBe('done');
    // With several modules listed and no root name, base modules are passed over, so only the
    // story is created.
    expect(Object.keys(modules.modules)).toEqual([STORY]);
  });

  it.each([
    [false, false],
    [true, true],
  ])('isolates only while something is selected: %s', (isSelected, enable) => {
    open(STORY);
    scene.setSelectedObjects({ objectIds: { 'm-heart_ID': isSelected } });
    const call = vi.spyOn(rpc, 'call').mockReturnValue();
    restore({ ...bookmarks.capture(), modes: { xray: false, isolate: true, highlight: true } });
    // The calls follow the order of MODES, not that of the bookmark. A mode set to false is
    // switched off, while modes that the bookmark doesn't mention get no call.
    expect(call.mock.calls).toEqual([
      [null, 'highlight.setEnabled', { enable: true }],
      [null, 'isolate.setEnabled', { enable }],
      [null, 'xray.setEnabled', { enable: false }],
    ]);
  });

  it('leaves alone a story that was opened while the bookmark was loading', async () => {
    const { unpackAssets } = Orvex;
    const done = vi.fn();
    const bookmark = {
      modules: { moduleLibs: [], activeModules: [STORY] },
      timeline: { scrub: { time: 3 } },
      clips: { 0: { clipId: 0, enabled: true } },
    };
    // Holds the restore back, so that the other module can be opened before it ends.
    unpackAssets.blocksWaiting = 1;
    bookmarks.restore(bookmark, done);
    open(BASE);
    unpackAssets.blocksWaiting = 0;
    await vi.waitFor(() => expect(done).toHaveBeenCalledOnce());
    // Scrubbing to 3 and switching on plane 0 would have hit the module that was opened meanwhile.
    // Both are skipped, yet done is called.
    expect([timeline.time, clip.isEnabled(0)]).toEqual([0, false]);

    // Makes the next restore ask the server again, whose answer this test now holds back. The mock
    // serves one call, so opening the base module gets the usual answer.
    modules.destroy(STORY);
    let answer = () => {};
    vi.mocked(server.getModuleDefinition).mockImplementationOnce((_id, onRecord) => {
      answer = () => onRecord!(copy(records[STORY]));
    });
    close();
    bookmarks.restore(bookmark, done);
    open(BASE);
    answer();
    expect([timeline.activeRoot!.id, renderer._pauses]).toEqual([BASE, 0]);
    // The mock also counts the first restore, so this is one call for each.
    expect(done).toHaveBeenCalledTimes(2);
  });

  it('says what went wrong, and lets the picture move again', () => {
    const resume = vi.spyOn(renderer, 'resumeCompilation');
    const naming = (id: string) => ({ modules: { moduleLibs: [], activeModules: [id] } });
    // They fail at different steps: the server refuses the first, null and {} break while old
    // bookmarks are completed, and 7 has no map. The null plane throws only in showMoment, after
    // the picture was released.
    const damaged: unknown[] = [
      naming('tests/missing'),
      null,
      {},
      { modules: { activeModules: 7 } },
      { ...naming(BASE), objects: { 'maleAdult_standard-heart_ID': null } },
      { ...naming(BASE), clips: { 0: null } },
    ];
    for (const bookmark of damaged) {
      expect(restore(bookmark as any)).toBeInstanceOf(Error);
      close();
    }
    // Once for each bookmark, even where the error comes after the release: isReleased keeps it
    // from running twice.
    expect(resume).toHaveBeenCalledTimes(damaged.length);
  });

  it('restores a module without chapters', () => {
    const bookmark = {
      modules: { moduleLibs: [], activeModules: ['tests/empty'] },
      objects: { 'e-part_ID': { enabled: true } },
    };
    // Without chapters narrowTimeline returns no moment, so nothing is scrubbed or played.
    expect(restore(bookmark)).toBe('done');
    expect(getShown()).toEqual(['e-part_ID']);
  });
});
