/*
 * Moves one head, a time in seconds, through the chapters of the active root and tells listeners
 * about it. play turns an instruction into a window, a direction and a loop flag; onFrame then
 * draws the head's moment through the root and steps on, while scrub draws one moment and stays
 * there. Listeners may call play, scrub or pause in the middle of this, so both play and scrub
 * raise _jumps, and work under way gives up once that has changed. The queue advances on the
 * timeline.stopped event, for which load must have run.
 */
import type { TimeEvent } from '../core/event-types';
import { events } from '../core/events';
import { log } from '../core/log';
import { properties } from '../core/properties';
import { modules } from '../modules/modules';
import { fly } from '../renderer/fly';
import { lights } from '../renderer/lights';
import type { BranchTimeline } from './branch-timeline';
import { unpackChapterLights } from './chapter-lights';
import type { ChapterLights } from './chapter-record';
import type { LeafTimeline, TimelineAnimation } from './leaf-timeline';
import { findPlayRange, type PlayInstruction, type PlayRange } from './play-instruction';
import type { BorderCondition, ChapterSummary, RootTimeline } from './root-timeline';

export interface TimeFrame {
  firstTime: number;
  lastTime: number;
}

export interface ScrubRequest {
  /**
   * Wins over chapterId; with neither of them the head's present time is shown again.
   */
  time?: number;
  chapterId?: string;
  borderCondition?: BorderCondition;
}

export interface TimelineBookmark {
  rootName?: string;
  play?: PlayInstruction | null;
  scrub?: ScrubRequest | null;
  modules?: { activeModules?: string[] };
}

/** How far beyond a chapter's border the next one surely begins, in seconds. */
const JUST_INSIDE = 0.001;
/**
 * In seconds. A first play from 0 that lasts longer than this waits for enableAnimation.
 */
const LONGEST_PLAY_WITHOUT_WAIT = 1;

/** The engine's clock: plays, scrubs and steps through the chapters of the active module. Times are in seconds. */
export const timeline = {
  FRAME_LENGTH: 0.033,
  /** Seconds per millisecond. */
  TIME_CONSTANT: 0.001,
  /** The longest step, in frames. */
  MAX_DILATION: 10,

  animations: Object.create(null) as Record<string, TimelineAnimation>,
  leafTimelines: Object.create(null) as Record<string, LeafTimeline>,
  branchTimelines: Object.create(null) as Record<string, BranchTimeline>,
  rootTimelines: Object.create(null) as Record<string, RootTimeline>,
  activeRoot: null as RootTimeline | null,

  time: 0,
  /** The head stays between these two. */
  _time1: 0,
  _time2: 0,
  playing: false,
  loop: false,
  direction: 'forwards',
  /** Speed of the playback; negative while it runs backwards. */
  scale: 1,
  borderConditions: {
    start: { which: 'second', direction: 'forwards' },
    middle: { which: 'both', direction: 'forwards' },
    end: { which: 'first', direction: 'forwards' },
  },
  /** The running instruction and those that follow it. */
  playQueue: [] as PlayInstruction[],
  playfree: true,
  _freeTime: 0,
  _lastWorldTime: 0,
  /** The first play waits until the content is there. */
  _waiting: false,
  _frameCount: 0,
  /** How often someone has put the head elsewhere. Whoever is on the way to a moment ends when that happens. */
  _jumps: 0,
  _playParams: null as PlayInstruction | null,
  _scrubParams: null as ScrubRequest | null,
  chapters: {} as Record<string, ChapterSummary>,
  /** What tweens have shown and hidden in this frame. */
  objectVisibilityUpdates: {} as Record<string, boolean>,

  load(): void {
    events.on('timeline.stopped', playNextInQueue);
    events.on('timeline.chapters.updated', keepChapters);
  },

  /** Hot: runs first in every frame. */
  onFrame(): void {
    const root = timeline.activeRoot;
    if (!root || timeline._waiting) return;

    const now = performance.now();
    // 100 ms are 0.1 / 0.033 = 3.03 frames, and the step is 0.1 s again; a gap of 2 s is cut to 10
    // frames, 0.33 s.
    const elapsedFrames =
      ((now - timeline._lastWorldTime) * timeline.TIME_CONSTANT) / timeline.FRAME_LENGTH;
    // The count is 0 in the first frame after a play, so it is the second one that may take no
    // more than a single frame.
    const longestStep = timeline._frameCount === 1 ? 1 : timeline.MAX_DILATION;
    const step = timeline.scale * Math.min(elapsedFrames, longestStep) * timeline.FRAME_LENGTH;
    timeline._frameCount++;
    timeline._lastWorldTime = now;

    // The last step may have overshot. Pulled back here, the head equals an end of the window
    // exactly, which playFrame tests with ===.
    timeline.time = Math.max(Math.min(timeline.time, timeline._time2), timeline._time1);
    if (timeline.playfree) {
      root.updateFreeAnimations(timeline._freeTime);
      timeline._freeTime += step;
    }
    if (timeline.playing) playFrame(root, step);
    // Flights move after the tweens, since a camera tween may have given the running flight a new
    // goal in this frame.
    fly.onFrame();
    // Runs once if there is any. A list of them would be garbage in every frame.
    for (const _ in timeline.objectVisibilityUpdates) {
      const updates = timeline.objectVisibilityUpdates;
      // A new record is in place before listeners run, so what they show or hide doesn't end up in
      // the one being handed out.
      timeline.objectVisibilityUpdates = {};
      events.fire('TweenVisibilityUpdate', updates);
      break;
    }
  },

  play(instruction: PlayInstruction = {}): void {
    // The first entry of the queue is the running instruction, so this one lines up behind it.
    // Without a play there is nothing to wait for, and it starts at once.
    if (instruction.queue && timeline.playing) {
      timeline.playQueue.push(instruction);
    } else {
      timeline.playQueue = [instruction];
      timeline._play(instruction);
    }
  },

  /** Returns whether there is anything to play. */
  _play(instruction: PlayInstruction): boolean {
    // Nothing is changed before the range is known, so an unknown chapter leaves the head and the
    // running play as they were.
    const range = timeline.parsePlayInstruction(instruction);
    if (!range) return false;
    const { t, t1, t2, loop, direction } = range;
    Object.assign(timeline, { time: t, _time1: t1, _time2: t2, loop, direction });
    timeline.borderConditions = {
      start: { which: 'second', direction },
      middle: { which: 'both', direction },
      end: { which: 'first', direction },
    };
    // The speed is kept; its sign follows the direction.
    timeline.scale = Math.abs(timeline.scale) * (direction === 'forwards' ? 1 : -1);
    timeline._frameCount = 0;
    timeline._jumps++;
    // Holds for a long play from 0 before the clock has run. The last world time then stays 0, by
    // which a further play finds that it has to wait too.
    timeline._waiting =
      t1 === 0 && t2 - t1 > LONGEST_PLAY_WITHOUT_WAIT && timeline._lastWorldTime === 0;
    // Counting from now keeps the time before the play out of its first step.
    timeline._lastWorldTime = timeline._waiting ? 0 : performance.now();
    timeline.playing = true;
    fireTime('timeline.played');
    return true;
  },

  /** What the instruction would play; nothing when it names a chapter that doesn't exist. */
  parsePlayInstruction(instruction: PlayInstruction): PlayRange | undefined {
    const root = instruction.root ?? timeline.activeRoot;
    if (!root?._theQueue.length) {
      log.warn('timeline.play', 'no active timeline');
      return undefined;
    }
    timeline._playParams = instruction;
    return findPlayRange(root, instruction);
  },

  stop(): void {
    timeline.playing = false;
    // Emptied before the event, because timeline.stopped starts whatever is left in the queue.
    timeline.playQueue = [];
    fireTime('timeline.stopped');
  },

  // Fires no timeline.stopped, so the queue doesn't move on.
  pause(): void {
    timeline.playing = false;
    fireTime('timeline.paused');
  },

  unpause(): void {
    // A new play of the chapter around the head: at 12 in a chapter from 10 to 15 the window is 10
    // to 15. It doesn't ask to be queued, so it takes the place of the queue.
    timeline.play({ startTime: timeline.time, numChapters: 1, loop: timeline.loop });
    fireTime('timeline.unpaused');
  },

  /** Shows a moment of the module and stays there. */
  scrub(request: ScrubRequest): void {
    const root = timeline.activeRoot;
    if (!root?._theQueue.length) return log.warn('timeline.scrub', 'no active timeline');
    timeline.playQueue = [];
    timeline._scrubParams = request;
    const chapter = request.chapterId ? root.getBranch({ id: request.chapterId }) : null;
    // A chapter's start is also the end of the one before it. Asked for by id, the second of the
    // two is meant: chapter 2 at 0, not chapter 1 at its end.
    const byChapter = request.time === undefined && !!request.chapterId;
    const target = request.time ?? (chapter ? root.mapBranchTime(chapter, 0)! : timeline.time);
    const border = {
      which: byChapter ? 'second' : 'first',
      direction: 'forwards',
    };
    const { which = '', direction = '' } = request.borderCondition ?? {};
    if (['first', 'both', 'second'].includes(which)) border.which = which;
    if (['forwards', 'backwards'].includes(direction)) border.direction = direction;
    // The ends of the module always show its first and its last chapter.
    if (target <= 0) Object.assign(border, { which: 'second', direction: 'forwards' });
    if (target >= root.getTimeFrame().lastTime) {
      Object.assign(border, { which: 'first', direction: 'forwards' });
    }

    // onFrame pulls the head into the window, so a target outside needs a new one, that of its
    // chapter: 20 turns 10 to 15 into 15 to 35. A target inside leaves the window as it is.
    if (target < timeline._time1 || target > timeline._time2) {
      const { branch } = root.mapGlobalTime(target, border);
      timeline._time1 = root.mapBranchTime(branch, 'start')!;
      timeline._time2 = root.mapBranchTime(branch, 'end')!;
    }
    timeline.playing = false;
    timeline.time = target;
    const jump = ++timeline._jumps;
    root.update(target, border);
    // A listener may have gone elsewhere during the update; this moment is then out of date and
    // isn't announced.
    if (timeline._jumps === jump) fireTime('timeline.scrubbed');
  },

  next(): void {
    const root = timeline.activeRoot;
    const now = root?._nowBranch;
    if (!root || !now) return log.warn('timeline.next', 'no active timeline');
    const next = root.getNeighborChapter(now, 'next');
    if (!next) return log.warn('timeline.next', "can't proceed beyond last chapter");
    const end = root.mapBranchTime(now, 'end')!;
    if (properties.properties['timeline.prevNextMode'] !== 'play') {
      // On the border itself the old chapter would be shown, as scrub takes the first of two: 10
      // shows chapter 1 at its end, 10.001 shows chapter 2.
      timeline.scrub({ time: end + JUST_INSIDE });
    } else if (next.animation.loop) {
      playChapter(root, next);
    } else {
      // At its end a play shows the first of two chapters on a border, so it has to run just past
      // the border to reach the next one.
      const finishTime = end + JUST_INSIDE;
      timeline.play({
        startTime: timeline.time,
        align: false,
        finishTime,
        loop: false,
        queue: false,
      });
    }
  },

  prev(): void {
    const root = timeline.activeRoot;
    const now = root?._nowBranch;
    if (!root || !now) return log.warn('timeline.prev', 'no active timeline');
    const previous = root.getNeighborChapter(now, 'previous');
    if (!previous) return log.warn('timeline.prev', "can't go to chapter before first chapter");
    const start = root.mapBranchTime(previous, 'start')!;
    if (properties.properties['timeline.prevNextMode'] !== 'play') {
      timeline.scrub({ time: start + JUST_INSIDE });
    } else if (previous.animation.loop) {
      playChapter(root, previous);
    } else {
      // Finishing before it starts makes the play run backwards, from the end of the previous
      // chapter to its start.
      const startTime = root.mapBranchTime(previous, 'end')!;
      timeline.play({ startTime, align: false, finishTime: start, loop: false, queue: false });
    }
  },

  getBookmark(): TimelineBookmark {
    const bookmark: TimelineBookmark = {};
    if (timeline.activeRoot) bookmark.rootName = timeline.activeRoot.id;
    if (timeline.playing) {
      delete timeline._playParams!.root;
      bookmark.play = timeline._playParams;
    } else {
      bookmark.scrub = timeline._scrubParams;
    }
    return bookmark;
  },

  /** Chooses the module that plays. The head stays where it is. */
  setBookmark({ rootName, modules: restored }: TimelineBookmark): void {
    if (rootName && timeline.rootTimelines[rootName]) {
      timeline.activeRoot = timeline.rootTimelines[rootName];
    } else if (restored?.activeModules) {
      let ids = restored.activeModules.filter((id) => timeline.rootTimelines[id]);
      // Base modules give way to others, but one that is alone is kept. If nothing is left, the
      // lookup below yields null.
      if (ids.length > 1) ids = ids.filter((id) => !modules.isBaseModule(id));
      timeline.activeRoot = timeline.rootTimelines[ids[0]] ?? null;
    } else {
      log.warn('Orvex.timeline.setBookmark: Unable to set appropriate root timeline');
    }
  },

  /** Lets the first play begin. */
  enableAnimation(): void {
    if (!timeline._waiting) return;
    // The time spent waiting isn't played, and as this is no longer 0, later plays begin at once.
    timeline._lastWorldTime = performance.now();
    timeline._waiting = false;
  },

  playFreeAnimations(): void {
    timeline.playfree = true;
  },

  pauseFreeAnimations(): void {
    timeline.playfree = false;
  },

  getTimeFrame(): TimeFrame | 0 {
    return timeline.activeRoot?.getTimeFrame() ?? 0;
  },

  getCurrentChapterCamera() {
    return timeline.activeRoot?._nowBranch?.getCamera(0) ?? null;
  },

  query() {
    if (!timeline.activeRoot) return {};
    return {
      chapters: timeline.activeRoot._assembleQueryChapters(),
      time: timeline.time,
      timeFrame: timeline.getTimeFrame(),
      playing: timeline.playing,
      paused: !timeline.playing,
    };
  },

  /** Embedding pages say "end" for "finish". */
  _convertPlayParams(params: Record<string, any>): PlayInstruction {
    if ('endTime' in params) params['finishTime'] = params['endTime'];
    if ('endChapterId' in params) params['finishChapterId'] = params['endChapterId'];
    return params;
  },

  addAnimation(id: string, animation: TimelineAnimation): void {
    if (!animation?.update) {
      return log.error('Orvex.timeline.addAnimation', 'Param expected: update');
    }
    // The old animation is destroyed first; if it was the only one, Timeline.Empty is fired before
    // Timeline.Loaded.
    if (timeline.animations[id]) timeline.removeAnimation(id);
    timeline.animations[id] = animation;
    events.fire('Timeline.Loaded');
  },

  removeAnimation(id: string): void {
    const animation = timeline.animations[id];
    if (!animation) {
      return log.warn('Orvex.timeline.removeAnimation', `Animation not found: ${id}`);
    }
    delete timeline.animations[id];
    animation.destroy?.();
    if (!Object.keys(timeline.animations).length) events.fire('Timeline.Empty');
  },

  /** Destroys a module's chapters, or those of all modules when there is none of that id. */
  destroyChapterSet(rootId: string): void {
    if (!rootId) {
      return log.warn('timeline.destoryChapterSet', `Invalid argument: ${rootId}`);
    }
    timeline.stop();
    const root = timeline.rootTimelines[rootId];
    // An unknown id spares the base modules. Object.values makes a list of its own, so roots may
    // vanish from the record while the loop runs.
    const roots = root
      ? [root]
      : Object.values(timeline.rootTimelines).filter(({ id }) => !modules.isBaseModule(id));
    for (const each of roots) each.destroy();
  },

  initTransparencies(): void {
    log.error('timeline.initTransparencies() is deprecated and no longer required for loading');
  },

  /** Switches on the lights that a chapter names, and no others. */
  forceRefreshLightsForChapter(chapterLights: ChapterLights | undefined): void {
    lights.clearEnabled();
    lights.setEnabled(unpackChapterLights(chapterLights));
  },

  /** Puts the head, its window and the free clock on one moment. */
  moveTo(time: number): void {
    // A frame or scrub under way gives up here too. With both ends of the window on the moment,
    // onFrame holds the head there until a play or scrub sets a new window.
    timeline._jumps++;
    timeline.time = time;
    timeline._time1 = time;
    timeline._time2 = time;
    timeline._freeTime = time;
  },
};

/** Hot. The head was kept inside its window, so that a step beyond the end shows exactly the end. */
function playFrame(root: RootTimeline, step: number): void {
  const isForwards = timeline.direction === 'forwards';
  const start = isForwards ? timeline._time1 : timeline._time2;
  const end = isForwards ? timeline._time2 : timeline._time1;
  const isAtEnd = timeline.time === end;
  const finishes = isAtEnd && !timeline.loop;
  // In the middle of a play a border shows both its chapters; at the ends of the window just the
  // one inside it is shown.
  let border = timeline.borderConditions.middle;
  if (finishes) border = timeline.borderConditions.end;
  else if (isAtEnd || timeline.time === start) border = timeline.borderConditions.start;
  // The end moment of a loop isn't drawn: from 15 the head goes to 10 and shows that.
  if (isAtEnd && timeline.loop) timeline.time = start;

  const { _jumps } = timeline;
  root.update(timeline.time, border);
  if (!goesOn(_jumps)) return;
  if (!finishes) {
    fireTime('timeline.playing');
    // Stepping comes after drawing and telling, so a head that a listener has put elsewhere stays
    // exactly there.
    if (goesOn(_jumps)) timeline.time += step;
    return;
  }
  // Fired while playing is still true, so a listener's queued play lines up and starts with the
  // stopped event below. A direct play raises _jumps, and that event is left out, as it would
  // advance the new queue.
  events.fire('timeline.completed');
  if (!goesOn(_jumps)) return;
  timeline.playing = false;
  fireTime('timeline.stopped');
}

/** Whoever hears of a frame may stop the play, or go elsewhere. */
function goesOn(jumps: number): boolean {
  // A pause alters playing alone, while a new play leaves playing true and alters the jumps, so
  // both have to be checked.
  return timeline.playing && timeline._jumps === jumps;
}

function fireTime(type: TimeEvent): void {
  events.fire(type, { time: timeline.time });
}

function playNextInQueue(): void {
  timeline.playQueue = timeline.playQueue.slice(1);
  const [next] = timeline.playQueue;
  // Entries that can't be played are dropped one by one until one starts or the queue is empty.
  if (!next) fireTime('timeline.paused');
  else if (!timeline._play(next)) playNextInQueue();
}

/** The list may be that of another module, which was built meanwhile. */
function keepChapters(summaries: ChapterSummary[]): void {
  timeline.chapters = {};
  const chapters = timeline.activeRoot?._chapters ?? [];
  // Ids and summaries are matched by position; chapters beyond the end of the list are left out.
  chapters.forEach(({ id }, index) => {
    if (summaries[index]) timeline.chapters[id] = summaries[index];
  });
}

function playChapter(root: RootTimeline, chapter: BranchTimeline): void {
  timeline.play({
    startTime: root.mapBranchTime(chapter, 'start')!,
    align: true,
    finishTime: root.mapBranchTime(chapter, 'end')!,
    loop: true,
    queue: false,
  });
}
