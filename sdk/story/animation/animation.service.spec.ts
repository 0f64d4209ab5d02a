import { AnimationService } from './animation.service';

const { timeline } = Orvex;

describe('AnimationService', () => {
  const service = new AnimationService();

  /** Two chapters of 10 seconds. */
  beforeEach(() => {
    const root = new timeline.RootTimeline('story');
    for (const id of ['c1', 'c2']) {
      const timelineMap = [createMap(10)];
      root.addChapter(new timeline.BranchTimeline({ id, timelineMap }), { rebuild: false });
    }
    root.build();
    timeline.activeRoot = root;
    vi.spyOn(timeline.BranchTimeline.prototype, 'init').mockReturnValue();
  });
  afterEach(() => {
    timeline.activeRoot = null;
    vi.restoreAllMocks();
  });

  const now = () => [timeline.activeRoot!._nowBranch!.id, timeline.time];

  it.each([
    [0, '00:00:00'],
    [75.5, '01:15:15'],
    [-1.5, '-00:01:15'],
    [3600, '60:00:00'],
  ])('writes %f seconds as %s, and reads them', (seconds, text) => {
    expect(service.formatTime(seconds)).toBe(text);
    expect(service.parseFormattedTime(text)).toBe(seconds);
  });

  it('reads what is there of a time', () => {
    expect(service.parseFormattedTime('12')).toBe(0.4);
    expect(service.parseFormattedTime('1:x')).toBe(1);
    expect(service.parseFormattedTime('soon')).toBe(0);
    expect(service.toNearestFrame(0.51)).toBe(0.5);
  });

  it('gives the time between two chapters to the one that shows', () => {
    service.scrub({ time: 10 });
    expect([now(), service.getLocalTime(10)]).toEqual([['c1', 10], 10]);
    service.rewind('c2');
    expect([now(), service.getLocalTime(10)]).toEqual([['c2', 10], 0]);
    expect(service.mapLocalTimeToGlobal('c2', 3)).toBe(13);
    expect(service.getLocalTime(0)).toBe(0);
  });

  it('knows no times between two stories', () => {
    timeline.activeRoot = null;
    expect(service.getChapterLocalTimerange('c1')).toEqual({ firstTime: 0, lastTime: 1 });
    expect([service.getLocalTime(5), service.mapLocalTimeToGlobal('c1', 3)]).toEqual([0, 3]);
  });

  it('steps by frames within the chapter', () => {
    service.rewind('c2');
    service.scrubFrame('previous');
    expect(now()).toEqual(['c2', 10]);
    service.scrubFrame('next');
    expect(now()).toEqual(['c2', 301 / 30]);
    service.scrub({ time: 9.99 });
    service.scrubFrame('next');
    service.scrubFrame('next');
    expect(now()).toEqual(['c1', 10]);
  });

  it('starts a chapter again that has played to its end', () => {
    const unpause = vi.spyOn(timeline, 'unpause').mockReturnValue();
    service.scrub({ time: 20 });
    service.unpause('c2');
    expect(now()).toEqual(['c2', 10]);
    service.scrub({ time: 15 });
    service.unpause('c2');
    expect(now()).toEqual(['c2', 15]);
    timeline.activeRoot = null; // another story is on its way
    service.unpause('c2');
    expect(unpause).toHaveBeenCalledTimes(3);
  });

  it('leaves out of an instruction what it does not say', () => {
    const play = vi.spyOn(timeline, 'play').mockReturnValue();
    service.play({ startChapterId: 'c1', startTime: undefined, loop: false });
    expect(play).toHaveBeenCalledWith({ startChapterId: 'c1', loop: false });
    expect(service.playParams).toEqual({ startChapterId: 'c1', loop: false });
  });

  it('moves the later chapters when one gets longer or shorter', () => {
    const [first] = timeline.activeRoot!._chapters;
    const build = vi.spyOn(timeline.activeRoot!, 'build');
    const { id } = service.addTimelineMap(first, { name: 'Beat', ...createMap(4) });
    expect(build).not.toHaveBeenCalled();
    service.updateTimelineMaps(first, [{ id, end: 12 }]);
    expect(service.mapLocalTimeToGlobal('c2', 0)).toBe(12);
    service.deleteTimelineMaps(first, [id]);
    expect(service.mapLocalTimeToGlobal('c2', 0)).toBe(10);
  });

  it.each([
    [[], false],
    [['dummy', { id: 'dummy' }, { id: { id: 'dummy' } }], false],
    [['dummy', 'beat'], true],
  ])('knows whether %j moves anything', (leaves: unknown[], isAnimated) => {
    const timelineMap = leaves.map((leaf) => ({ data: { timeline: leaf } })) as any[];
    expect(service.isChapterAnimated({ timelineMap })).toBe(isAnimated);
  });
});

function createMap(end: number) {
  return { start: 0, end, data: { timeline: 'dummy', start: 0, end, fit: true } };
}
