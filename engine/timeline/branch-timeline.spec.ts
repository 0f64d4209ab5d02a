/*
 * Checks how a chapter reads its record, runs its set-up steps, moves its leaves and announces its
 * clips. Inside the describe block the seven steps are replaced by spies that note their names, so
 * their order and number can be compared; a case that needs a real step restores it. The two cases
 * after the block run real steps, to see what happens when a chapter is overtaken or left halfway.
 */
import { Plexora } from '../../render/plexora';
import { Orvex } from '../orvex';
import type { ChapterRecord } from './chapter-record';

const { events, renderer, timeline } = Orvex;
const { BranchTimeline } = timeline;

const location = {
  eye: { x: 0, y: 0, z: -9 },
  look: { x: 0, y: 0, z: 0 },
  up: { x: 0, y: 1, z: 0 },
};
const screenPan = { x: 1, y: 2, z: 0 };
const STEPS = [
  'initCamera',
  'initGraph',
  'initProperties',
  'initParticles',
  'initClippingPlanes',
  'initPostprocess',
  'initTransparencyMode',
] as const;

describe('BranchTimeline', () => {
  let steps: string[];

  beforeEach(() => {
    steps = [];
    for (const step of STEPS) {
      vi.spyOn(BranchTimeline.prototype, step).mockImplementation(() => void steps.push(step));
    }
    vi.spyOn(renderer, 'setResolutionScaling').mockReturnValue();
  });
  afterEach(() => vi.restoreAllMocks());

  const create = (record: ChapterRecord = {}) => new BranchTimeline({ id: 'c', ...record });
  // The leaf's own time starts at 0 and lasts as long as the map, so map('late', 5, 9) gives leaf
  // time 1 at chapter time 6.
  const map = (leafId: string, start: number, end: number) => ({
    start,
    end,
    data: { timeline: leafId, start: 0, end: end - start, fit: true },
  });

  // A pan may come from the options, the location or the record itself. A ready camera entry wins
  // over jumpTo.
  it.each<[ChapterRecord, object]>([
    [
      { flyTo: location, options: { screenPan } },
      { action: 'flyTo', location, screenPan },
    ],
    [{ jumpTo: { ...location, screenPan } }, { action: 'jumpTo', screenPan }],
    [{ camera: { ignore: true }, jumpTo: location }, { ignore: true }],
    [{ screenPan }, { screenPan }],
  ])('reads the camera of %j', (record, camera) => {
    expect(create(record).camera).toMatchObject(camera);
  });

  it.each([
    [{}, 'alpha', true],
    [{ customData: null as any }, 'alpha', true],
    [{ transparencyMode: 'alphaToCoverage' }, 'alpha', true],
    [{ transparencyMode: 'weightedOIT' }, 'weightedOIT', true],
    [{ transparencyMode: 'weightedOIT' }, 'alpha', false],
  ])('is transparent for %j as %s', (record, mode, floatTexturesSupported) => {
    const { WEBGL_INFO } = Plexora;
    // This is a plain assignment and not a spy, so restoring the mocks would not undo it: the case
    // puts the old object back itself.
    Plexora.WEBGL_INFO = { ...WEBGL_INFO, floatTexturesSupported };
    expect(create(record).transparencyMode).toBe(mode);
    Plexora.WEBGL_INFO = WEBGL_INFO;
  });

  it('stands in the middle, unless it says where', () => {
    vi.mocked(BranchTimeline.prototype.initCamera).mockRestore();
    const { camera } = renderer;
    const stand = (record: ChapterRecord) => {
      create(record).initCamera(0);
      return camera.getScreenPan();
    };
    // The order of these calls matters, as each starts from the pan the one before has left. An
    // ignored camera keeps it, while a location without a pan, or no location at all, puts it back
    // to 0.
    expect(stand({ jumpTo: location, screenPan })).toEqual(screenPan);
    expect(stand({ camera: { ignore: true } })).toEqual(screenPan);
    expect(stand({ jumpTo: location })).toEqual({ x: 0, y: 0, z: 0 });
    stand({ jumpTo: location, screenPan });
    expect(stand({})).toEqual({ x: 0, y: 0, z: 0 });
  });

  it('is as long as what moves in it', () => {
    const chapter = create();
    // Without maps a chapter lasts 2. After that the latest end counts: 12, then 8, then 5 once
    // the second map is gone.
    expect(chapter.getTimeFrame()).toEqual({ firstTime: 0, lastTime: 2 });
    chapter.createTimelineMap(map('m', 0, 5));
    const id = chapter.createTimelineMap(map('n', 2, 12));
    expect(chapter.timeRange.lastTime).toBe(12);
    chapter.updateTimelineMap(id, { end: 8 });
    expect(chapter.timeRange.lastTime).toBe(8);
    chapter.deleteTimelineMap(id);
    expect(chapter.timeRange.lastTime).toBe(5);
  });

  it('sets the scene up once, whoever begins with it', () => {
    const chapter = create();
    chapter.init(0, { camera: true });
    expect(steps).toEqual(['initCamera']);
    chapter.update(1);
    chapter.update(2);
    expect(steps).toEqual(STEPS);
    chapter.reset();
    // Seven steps ran before the reset and six run after it, as particles are held back: 13 in
    // all.
    chapter.update(1, { particles: false });
    expect(steps).toHaveLength(13);
  });

  it('moves the models whose time has come', () => {
    const chapter = create({ timelineMap: [map('early', 0, 4), map('late', 5, 9)] });
    const times: unknown[] = [];
    for (const id of ['early', 'late']) {
      const update = (_context: unknown, time: number) => times.push([id, time]);
      timeline.leafTimelines[id].addAnimation('a', { firstTime: 0, lastTime: 9, update });
    }
    // 4.5 falls between the maps and moves neither. 99 is clamped to the chapter's end at 9, which
    // is 4 in the second leaf.
    for (const time of [1, 4.5, 6, 99]) chapter.update(time);
    expect(times).toEqual([
      ['early', 1],
      ['late', 1],
      ['late', 4],
    ]);
  });

  it('finds a model of any name', () => {
    // Ordinary objects inherit a constructor, so a careless lookup by this name finds a function
    // where there is no entry.
    const chapter = create({ timelineMap: [map('constructor', 0, 4)] });
    expect(chapter.getChildLeafTimelines(1)).toEqual({ constructor: 1 });
  });

  it('announces a clip once each time the chapter is entered', () => {
    const clip = { streamType: 'audio' as const, clipId: 'voice', time1: 1, time2: 6 };
    // The placeholder's map stretches the chapter to 9. Without it the later times would be
    // clamped to 2.
    const chapter = create({ timelineMap: [map('dummy', 0, 9)], media: { a: clip } });
    const hear = vi.fn();
    events.on('audio.suggestedClips', hear);
    for (const time of [0, 3, 5, 7]) chapter.update(time);
    expect(hear).toHaveBeenCalledExactlyOnceWith(['voice']);
    chapter.reset();
    chapter.update(2);
    expect(hear).toHaveBeenCalledTimes(2);
  });

  it('announces no more clips once someone who hears of one has left the chapter', () => {
    const clip = { streamType: 'audio' as const, time1: 0, time2: 6 };
    const media = { a: { ...clip, clipId: 'a' }, b: { ...clip, clipId: 'b' } };
    const chapter = create({ media });
    const suggest = vi.fn();
    events.on('audio.suggestedClips', suggest);
    // Drops calls made while subscribing, so that the count starts with the update.
    suggest.mockClear();
    // The first clip's info event resets the chapter, which holds back that clip's own suggestion
    // as well as the second clip. The listener is gone by the next update, so both are announced
    // then.
    events.once('audio.suggestedClipInfo', () => chapter.reset());
    chapter.update(1);
    expect(suggest).not.toHaveBeenCalled();
    chapter.update(1);
    expect(suggest.mock.calls).toEqual([[['a']], [['b']]]);
  });

  it('takes its models’ animations with it, but not the placeholder', () => {
    create({ timelineMap: [map('m', 0, 5), map('dummy', 0, 5)] }).destroy();
    expect(timeline.leafTimelines['m']).toBeUndefined();
    expect(timeline.leafTimelines['dummy']).toBeDefined();
    expect(timeline.branchTimelines['c']).toBeUndefined();
  });
});

it('leaves the camera to the chapter that came last', () => {
  [1, 2].forEach((x) => {
    const flyTo = { ...location, rotationCenter: [x, x, x] };
    new BranchTimeline({ id: `${x}`, flyTo }).initCamera(0);
  });
  // Ends the second flight, whose arrival sets the centre. The first chapter's arrival must not
  // leave 1, 1, 1 behind, since its camera is no longer the latest.
  renderer.camera.fly.cancelAnimation();
  expect([...renderer.camera.rotationCenter]).toEqual([2, 2, 2]);
});

it('cuts no further once someone who hears of a plane has left the chapter', () => {
  const clips = { left: { clipId: 'left', enabled: true }, top: { clipId: 'top', enabled: true } };
  const chapter = new BranchTimeline({ id: 'cut', clippingPlanes: { clips } });
  // The reset comes while the first plane is being set, so the second is never set and stays off.
  events.once('clip.updated', () => chapter.reset());
  chapter.initClippingPlanes();
  expect(Object.keys(clips).map(renderer.clip.isEnabled)).toEqual([true, false]);
});
