/*
 * Checks the clock and the chapters it plays against one story of three chapters, spanning 0 to
 * 10, 10 to 15 and 15 to 35. beforeEach puts a hand-driven clock in place of performance.now,
 * records the timeline's events and replaces the drawing of chapters with notes such as 2@0. Tests
 * then give an instruction, move on by frame and compare the head, the events and the notes. The
 * timeline is one shared object, so each test starts from a newly built story that is activated on
 * it.
 */
import { Orvex } from '../orvex';
import type { ChapterRecord } from './chapter-record';
import type { BorderCondition } from './root-timeline';
import type { PlayInstruction } from './play-instruction';
import type { ScrubRequest } from './timeline';

const { events, log, properties, timeline } = Orvex;
const { BranchTimeline, RootTimeline } = timeline;

/** What the timeline has said, in the order in which it said it. */
let heard: string[];
/** What has been shown: chapter and chapter time. */
let shown: string[];
let now = 1_000_000;

function createRoot(id: string, lengths: number[]) {
  const root = new RootTimeline(id);
  lengths.forEach((end, index) => {
    const data = { timeline: 'dummy', start: 0, end, fit: true };
    const record: ChapterRecord = { id: `${index + 1}`, timelineMap: [{ start: 0, end, data }] };
    root.addChapter(new BranchTimeline({ ...record, loop: index === 1 }), { rebuild: false });
  });
  root.build();
  return root;
}

function frame(seconds: number): void {
  now += 1000 * seconds;
  timeline.onFrame();
}

function forget(): void {
  heard = [];
  shown = [];
}

/** Three chapters of 10, 5 and 20 seconds, of which the second one loops. */
beforeEach(() => {
  forget();
  // Taken before the spy replaces it, since the listeners behind it, such as the one that advances
  // the queue, must still run.
  const { fire } = events;
  vi.spyOn(events, 'fire').mockImplementation((type: any, ...payload: any[]) => {
    if (type.startsWith('timeline.')) heard.push(type.slice('timeline.'.length));
    fire(type, ...payload);
  });
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  vi.spyOn(log, 'warn').mockReturnValue();
  vi.spyOn(BranchTimeline.prototype, 'init').mockReturnValue();
  vi.spyOn(BranchTimeline.prototype, '_update2').mockImplementation(function (this: any, time) {
    shown.push(`${this.id}@${+(time as number).toFixed(3)}`);
  });
  createRoot('story', [10, 5, 20]).activate(0, {});
  // Being other than 0, this keeps a play from 0 from waiting for enableAnimation.
  timeline._lastWorldTime = now;
});
afterEach(() => vi.restoreAllMocks());

describe('RootTimeline', () => {
  it('announces its chapters, stops what played and shows the first one', () => {
    // The first pair comes from the build, the rest from the activation; stopped is followed by
    // paused because the queue is empty by then.
    expect(heard).toEqual([
      ...['chapters.updated', 'timeFrame.updated'],
      ...['chapters.updated', 'timeFrame.updated', 'stopped', 'paused', 'chapters.activated'],
    ]);
    expect(shown).toEqual(['1@0']);
    expect(timeline.chapters['3']).toMatchObject({ time: 15, duration: 20, index: 2 });
  });

  it.each([
    [12, {}, '2', 2],
    [10, {}, '1', 10],
    [10, { tie: 'later' }, '2', 0],
    [10, { which: 'first', direction: 'backwards' }, '2', 0],
    [0, {}, '3', -15],
    [35, { tie: 'later' }, '1', 0],
    ['end', {}, '3', 20],
    ['start', { tie: 'later' }, '1', 0],
    [99, {}, '3', 20],
  ] as const)('finds %j with %j in chapter %s at %d', (time, tie, id, chapterTime) => {
    // Time 10 is both the end of chapter 1 and the start of chapter 2, and the tie decides. At the
    // outer ends the choice wraps round: 0 without a tie falls to chapter 3, at 0 - 15 = -15, and
    // 35 with the later one to chapter 1. So scrub has to set the tie itself there.
    const position = timeline.activeRoot!.mapGlobalTime(time, tie);
    expect([position.branch.id, position.time]).toEqual([id, chapterTime]);
  });

  it.each<[number, BorderCondition | undefined, string]>([
    [10, undefined, '1@10 2@0'],
    [10, { which: 'first' }, '1@10'],
    [10, { which: 'second' }, '2@0'],
    [10, { direction: 'backwards' }, '2@0 1@10'],
    [10, { which: 'first', direction: 'backwards' }, '2@0'],
    [-3, { which: 'second' }, '1@0'],
    [36, { which: 'first' }, '3@20'],
  ])('shows at %d, under %j, %s', (time, border, expected) => {
    shown = [];
    // Without a condition both sides of a border are shown, in the order of the run. First and
    // second pick from that order, so the first one backwards is chapter 2. Times outside 0 to 35
    // are pulled to the nearest end.
    timeline.activeRoot!.update(time, border);
    expect(shown.join(' ')).toBe(expected);
  });

  it('falls back to its first chapter when the current one has gone', () => {
    const root = timeline.activeRoot!;
    timeline.scrub({ time: 12 });
    root._chapters = root._chapters.filter(({ id }) => id !== '2');
    root.build();
    expect(root._nowBranch!.id).toBe('1');
    expect(root.getTimeFrame()).toEqual({ firstTime: 0, lastTime: 30 });
  });

  it('sets up again what was left on the way to another chapter', () => {
    // This runs inside the scrub to 12, while chapter 2 is being activated, and carries the head
    // on to chapter 3. Chapters 1 and 2 are thus both left, and only 3 has its first update behind
    // it.
    const goOn = () => timeline.scrub({ time: 20 });
    events.on('timeline.chapters.activated', goOn);
    timeline.scrub({ time: 12 });
    events.off('timeline.chapters.activated', goOn);
    const { _chapters: chapters } = timeline.activeRoot!;
    expect(chapters.map(({ firstUpdate }) => firstUpdate)).toEqual([true, true, false]);
  });

  it('sets up again a chapter that comes back', () => {
    const root = timeline.activeRoot!;
    const all = root._chapters;
    timeline.scrub({ time: 12 });
    for (const chapters of [[all[0]], all]) {
      root._chapters = chapters;
      root.build();
      timeline.scrub({ time: 3 });
    }
    expect(all[1].firstUpdate).toBe(true);
  });

  it('is told where a chapter goes', () => {
    const root = timeline.activeRoot!;
    root.addChapter(new BranchTimeline({ id: 'new' }), { position: 0 });
    // A chapter without a map takes 2 seconds here and pushes the others back by as much. Time 2
    // is then the border between new and 1; the later one is 1, and its next neighbour is 2.
    expect(root._times).toEqual([0, 2, 12, 17, 37]);
    expect(root.getNeighborChapter(2, 'next', { tie: 'later' })?.id).toBe('2');
    expect(root.getNeighborChapter(root._chapters[0], 'previous')).toBeNull();
  });
});

describe('the player', () => {
  it.each<[PlayInstruction, string]>([
    [{}, '0 in 0 to 35, forwards'],
    [{ startTime: 25, finishTime: 5 }, '25 in 0 to 35, backwards'],
    [{ startTime: 25, finishTime: 5, align: false }, '25 in 5 to 25, backwards'],
    [{ startTime: 10, finishTime: 15, align: false }, '10 in 10 to 15, forwards'],
    [{ startTime: 12, numChapters: 1 }, '12 in 10 to 15, forwards'],
    [{ startChapterId: '2', numChapters: 1 }, '10 in 10 to 15, forwards, again and again'],
    [{ startChapterId: '2', finishChapterId: '2' }, '10 in 10 to 15, forwards, again and again'],
    [{ startChapterId: '2', numChapters: 1, loop: false }, '10 in 10 to 15, forwards'],
    [{ startChapterId: '2', numChapters: 5 }, '10 in 10 to 35, forwards'],
    [{ numChapters: 2 }, '0 in 0 to 15, forwards'],
    [{ numChapters: -2 }, '0 in 0 to 10, forwards'],
    [{ finishTime: 0 }, '0 in 0 to 10, forwards'],
    [{ nextChapter: false }, '10 in 10 to 15, forwards, again and again'],
  ])('understands %j', (instruction, expected) => {
    // Ranges are widened to whole chapters unless align is false: 25 to 5 becomes 0 to 35. Chapter
    // 2 passes on its loop when it is named, not when startTime merely lies in it, and loop: false
    // overrides that. A count that reaches past the last chapter ends there.
    const { t, t1, t2, direction, loop } = timeline.parsePlayInstruction(instruction)!;
    const text = `${t} in ${t1} to ${t2}, ${direction}${loop ? ', again and again' : ''}`;
    expect(text).toBe(expected);
  });

  it('goes on with what it plays when it is told of a chapter that doesn’t exist', () => {
    timeline.play({ startTime: 20 });
    timeline.play({ startChapterId: 'x' });
    expect(log.warn).toHaveBeenCalledWith('timeline.play', 'Invalid chapter id: x');
    expect([timeline.playing, timeline.time]).toEqual([true, 20]);
  });

  it('shows the very end, then says that it is done', () => {
    timeline.play({ startTime: 34.9, align: false });
    forget();
    // The first frame shows 34.9 and then steps to 35.15; the second pulls that back to 35 and
    // completes; the third finds nothing playing.
    frame(0.25);
    frame(0.1);
    frame(0.1);
    expect(shown).toEqual(['3@19.9', '3@20']);
    expect(heard).toEqual(['chapters.activated', 'playing', 'completed', 'stopped', 'paused']);
  });

  it('takes no great leap after a pause of the page', () => {
    timeline.play({ startTime: 20 });
    // A step is at most 10 frames of 0.033, so 2 seconds become 0.33. The second frame after a
    // play is held to one frame, 0.033, and 0.01 passes unchanged.
    const steps = [2, 2, 2, 0.01].map((seconds) => {
      const { time } = timeline;
      frame(seconds);
      return +(timeline.time - time).toFixed(3);
    });
    expect(steps).toEqual([0.33, 0.033, 0.33, 0.01]);
  });

  it('begins a loop anew from its start, and runs backwards to it', () => {
    timeline.play({ startChapterId: '2', numChapters: 1 });
    // Beyond the end: the head is pulled to 15, counts as arrived and is set to 10 before anything
    // is drawn, so 2@5 doesn't appear.
    timeline.time = 15.2;
    shown = [];
    frame(0.1);
    expect(shown).toEqual(['2@0']);

    timeline.play({ startTime: 20, finishTime: 15, align: false });
    frame(0.1);
    expect(timeline.time).toBeCloseTo(19.9);
  });

  it('waits for the content before it plays for the first time', () => {
    // Zero stands for a clock that hasn't run yet. Together with a range from 0 that is longer
    // than a second it makes the play wait.
    timeline._lastWorldTime = 0;
    timeline.play();
    shown = [];
    frame(1);
    expect(shown).toEqual([]);
    timeline.enableAnimation();
    frame(0.1);
    expect(shown).toEqual(['1@0']);
  });

  it('plays one thing after the other, until it is stopped', () => {
    timeline.play({ startTime: 34, align: false });
    timeline.play({ startChapterId: '2', queue: true });
    timeline.play({ startChapterId: '3', queue: true });
    timeline.time = 35;
    frame(0.1);
    expect([timeline.playing, timeline.time]).toEqual([true, 10]);
    heard = [];
    // The queue is emptied before stopped is fired, so chapter 3 doesn't follow.
    timeline.stop();
    expect(heard).toEqual(['stopped', 'paused']);
    expect(timeline.playing).toBe(false);
  });

  it('passes over what it can’t play', () => {
    timeline.play({ startTime: 34, align: false });
    timeline.play({ startChapterId: 'x', queue: true });
    timeline.play({ startChapterId: '2', queue: true });
    timeline.time = 35;
    // One frame both finishes the play and passes over the unknown chapter, as the queue is tried
    // until something plays.
    frame(0.1);
    expect([timeline.playing, timeline.time]).toEqual([true, 10]);
  });

  it.each<['chapters.activated' | 'playing' | 'completed', () => void, number, boolean]>([
    ['chapters.activated', () => timeline.pause(), 10.1, false],
    ['playing', () => timeline.scrub({ time: 3 }), 3, false],
    ['chapters.activated', () => timeline.play({ startTime: 20 }), 20, true],
    ['completed', () => timeline.play({ startTime: 20 }), 20, true],
  ])('does what it is told by those who hear “%s”', (type, act, time, playing) => {
    timeline.play({ startTime: 9, finishTime: type === 'completed' ? 10.1 : 15, align: false });
    // At 10.1 the frame draws in chapter 2, which fires chapters.activated in the middle of the
    // update. What the listener does must survive: the head ends at exactly 10.1, 3 or 20, with no
    // step added.
    timeline.time = 10.1;
    events.on(`timeline.${type}`, act, { once: true });
    frame(0.1);
    expect([timeline.time, timeline.playing]).toEqual([time, playing]);
  });

  it('goes on where it was paused, to the end of that chapter', () => {
    timeline.play({ startTime: 12, loop: true });
    timeline.pause();
    timeline.unpause();
    // Unpausing asks for one chapter from time 12, hence the window of chapter 2, and hands the
    // loop on.
    expect(timeline).toMatchObject({ time: 12, _time1: 10, _time2: 15, loop: true, playing: true });
  });

  it.each<[ScrubRequest, string]>([
    [{ time: 0 }, '1@0'],
    [{ time: 10 }, '1@10'],
    [{ time: 10, borderCondition: { which: 'second' } }, '2@0'],
    [{ chapterId: '2' }, '2@0'],
    [{ time: 35, borderCondition: { which: 'second' } }, '3@20'],
    [{ time: -1 }, '1@0'],
    [{ time: 36, borderCondition: { which: 'second' } }, '3@20'],
  ])('shows for %j %s, and stops there', (request, expected) => {
    timeline.play({ startTime: 20 });
    forget();
    timeline.scrub(request);
    // One scrub shows one chapter, even on a border; asked for by id, it is the named one. At 35
    // the wish for the second is overruled, as no chapter follows.
    expect(shown).toEqual([expected]);
    expect(heard.at(-1)).toBe('scrubbed');
    expect(heard).not.toContain('stopped');
    expect(timeline.playing).toBe(false);
  });

  it('steps from chapter to chapter, as far as there are any', () => {
    // The steps are called without their object, which works because they refer to timeline by
    // name and not through this.
    const times = [timeline.next, timeline.next, timeline.next, timeline.prev].map((step) => {
      step();
      return timeline.time;
    });
    // Each lands 0.001 beyond a border. The third finds no chapter after the last, warns and
    // leaves the head at 15.001.
    expect(times).toEqual([10.001, 15.001, 15.001, 10.001]);
    expect(log.warn).toHaveBeenCalledExactlyOnceWith(
      'timeline.next',
      "can't proceed beyond last chapter",
    );
  });

  it('can play its way to the next chapter', () => {
    properties.set({ 'timeline.prevNextMode': 'play' });
    timeline.scrub({ time: 12 });
    timeline.next();
    expect(timeline).toMatchObject({ time: 12, _time1: 12, _time2: 15.001, loop: false });
    timeline.scrub({ time: 5 });
    timeline.next();
    expect(timeline).toMatchObject({ time: 10, _time1: 10, _time2: 15, loop: true });
    properties.set({ 'timeline.prevNextMode': 'scrub' });
  });

  it('remembers what it plays, and for which module', () => {
    const root = timeline.activeRoot!;
    timeline.play({ root, startChapterId: '2' });
    expect(timeline.getBookmark()).toEqual({ rootName: 'story', play: { startChapterId: '2' } });
    timeline.scrub({ time: 3 });
    expect(timeline.getBookmark()).toEqual({ rootName: 'story', scrub: { time: 3 } });

    const base = 'production/maleAdult/maleAdult_standard.json';
    createRoot(base, [5]);
    timeline.setBookmark({ rootName: base });
    expect(timeline.activeRoot!.id).toBe(base);
    // Of two active modules the base one is passed over; alone it would be kept.
    timeline.setBookmark({ modules: { activeModules: [base, 'story'] } });
    expect(timeline.activeRoot).toBe(root);
  });

  it('does nothing but warn without chapters', () => {
    createRoot('empty', []).activate(0, {});
    timeline.unpause();
    timeline.scrub({ time: 5 });
    expect(log.warn).toHaveBeenCalledTimes(2);
  });

  it('does nothing but warn without a module', () => {
    timeline.activeRoot!.deactivate();
    for (const operation of ['play', 'next', 'prev'] as const) timeline[operation]();
    timeline.scrub({ time: 1 });
    frame(1);
    // Three come from the loop and one from the scrub; the frame returns without a word.
    expect(log.warn).toHaveBeenCalledTimes(4);
    expect(timeline.query()).toEqual({});
  });
});
