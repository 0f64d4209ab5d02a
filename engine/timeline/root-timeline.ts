/*
 * Puts the chapters of a module one after the other, translates between the module's time and a
 * chapter's own, and shows the chapter that a time falls in. Changes go into `_chapters` and take
 * effect in `build`, which copies them to `_theQueue` and sums their lengths in `_times`; the
 * lookups by time read those two. `update` picks one chapter, or two at a border, and hands them
 * to `show`, which leaves the old chapter and updates the new one. Listeners may jump in the
 * middle of this, so the steps compare `timeline._jumps` or a chapter's `resets` before they go
 * on.
 */
import { events } from '../core/events';
import { log } from '../core/log';
import { utils } from '../core/utils';
import { particles } from '../particles/particles';
import type { BranchTimeline, ChapterInitParams } from './branch-timeline';
import type { AnimationContext, LeafTimeline, TimelineAnimation } from './leaf-timeline';
import { timeline, type TimeFrame } from './timeline';

/** Which chapter shows when the time lies exactly between two: the one met first in that direction, or second. */
export interface BorderCondition {
  which?: string;
  direction?: string;
}

export interface ChapterPosition {
  branch: BranchTimeline;
  /** The chapter's own time. */
  time: number;
  index: number;
}

export interface ChapterSummary {
  chapterId: string;
  /**
   * Where the chapter begins on the module's axis; null while the chapter waits for `build`.
   */
  time: number | null;
  duration: number;
  displayName: string;
  description: string;
  loop: boolean;
  index: number;
}

type GlobalTime = number | 'start' | 'end';
type TieOptions = BorderCondition & { tie?: string };

const freeContext: AnimationContext = { cameraEnabled: false };

// Reused in every frame of a play.
const condition: Required<BorderCondition> = { which: 'both', direction: 'forwards' };
/**
 * Emptied by the next `_getBranchesToUpdate` between borders, so nobody may keep it; at a border
 * the result is a new array.
 */
const positions: ChapterPosition[] = [];

/** The chapters of one module, end to end on one time axis. */
export class RootTimeline {
  readonly level = 'root';
  /** The chapters in order. Whoever changes the list calls `build`. */
  _chapters: BranchTimeline[] = [];
  /** The chapters as they were last built, and where each begins; the last time is the end of all. */
  _theQueue: BranchTimeline[] = [];
  /**
   * One entry more than there are chapters: lengths of 5 and 7 give 0, 5, 12.
   */
  _times: number[] = [0];
  _timeFrame: TimeFrame | null = null;
  freeAnimations: Record<string, TimelineAnimation> = {};
  _nowBranch: BranchTimeline | null = null;
  /**
   * In the chapter's own time, not the module's.
   */
  _nowTime: number | null = null;
  _prevBranch: BranchTimeline | null = null;
  _prevTime: number | null = null;
  /**
   * `build` sets `_nowBranch` before anything is shown, so this tells `show` that there is no
   * chapter to leave yet.
   */
  _firstUpdate = true;
  animationOptions: unknown = {};

  constructor(readonly id: string) {}

  setAnimationOptions({ animation }: { animation?: unknown }): void {
    if (animation) this.animationOptions = animation;
  }

  addChapter(
    chapter: BranchTimeline,
    { rebuild = true, position }: { rebuild?: boolean; position?: number } = {},
  ): void {
    const last = this._chapters.length;
    position ??= last;
    if (position < 0 || position > last) {
      log.warn(`RootTimeline.addChapter(): Invalid index ${position}position`);
    }
    // A position out of range is still used: below 0 goes to the front, and `splice` puts what is
    // past the end last.
    this._chapters.splice(Math.max(position, 0), 0, chapter);
    // With `rebuild` off, the chapter can't be found by time until the caller runs `build`.
    if (rebuild) this.build();
  }

  /** Makes the module's chapters the ones that play, beginning at a time. Whoever hears of it may go elsewhere. */
  activate(time: GlobalTime, params: ChapterInitParams, done?: () => void): void {
    timeline.activeRoot?._nowBranch?.reset();
    this._nowBranch?.reset();
    timeline.activeRoot = this;
    // In an empty module the lookup below finds no chapter, so there is no branch time to map.
    const hasChapters = this._theQueue.length > 0;
    const start = this.mapGlobalTime(time, { tie: 'later' });
    // A listener that activates a module raises the counter again, and then neither `stop` nor
    // `moveTo` may disturb what it started.
    const jump = ++timeline._jumps;
    this.announceChapters();
    if (timeline._jumps === jump) timeline.stop();
    if (timeline._jumps === jump) {
      timeline.moveTo(hasChapters ? this.mapBranchTime(start.branch, start.time)! : 0);
    }
    // `moveTo` may have shown the chapter already, or a listener may have switched to another
    // module. Otherwise the chapter is shown here, at `timeline.time`, as the head may have moved
    // on from `time`.
    const isShown = timeline.activeRoot !== this || !this._nowBranch?.firstUpdate;
    if (!isShown) this.show(this.mapGlobalTime(timeline.time, { tie: 'later' }), undefined, params);
    done?.();
  }

  /** Whoever hears of it may activate another module, which then stays as it is. */
  deactivate(params?: unknown, done?: () => void): void {
    if (timeline.activeRoot !== this) return done?.();
    timeline.activeRoot = null;
    this._nowBranch?.reset();
    events.fire('timeline.chapters.updated', []);
    events.fire('timeline.timeFrame.updated', { firstTime: 0, lastTime: 0 });
    // Asked twice, since another module may become active during the events above or during
    // `stop`; its head must not go back to 0.
    if (!timeline.activeRoot) timeline.stop();
    if (timeline.activeRoot) return done?.();
    timeline.moveTo(0);
    if (this._nowBranch) this._nowBranch.uninit(params, done);
    else done?.();
  }

  getDescendentLeaves(): Record<string, LeafTimeline> {
    const leaves: Record<string, LeafTimeline> = {};
    for (const chapter of this._chapters) {
      for (const id of Object.keys(chapter.getChildLeafTimelines(0))) {
        // A leaf that several chapters play is listed once; an id without a registered leaf gives
        // undefined, which `buildFreeAnimations` allows for.
        leaves[id] ??= timeline.leafTimelines[id];
      }
    }
    return leaves;
  }

  getTimeFrame(): TimeFrame {
    return { firstTime: 0, lastTime: this._chapters.reduce((sum, it) => sum + lengthOf(it), 0) };
  }

  whereIsBranch(branch: BranchTimeline, options: { chapters?: boolean } = {}): number | null {
    const index = indexOf(options.chapters ? this._chapters : this._theQueue, branch);
    return index < 0 ? null : index;
  }

  /** The first chapter with the given member, such as its id. */
  getBranch(query: Partial<BranchTimeline>): BranchTimeline | null {
    const [first, ...others] = Object.entries(query);
    if (others.length) {
      log.warn('timeline.RootTimeline.getBranch', 'too many parameters, using only the first.');
    }
    if (!first) return null;
    const [member, value] = first;
    return this._theQueue.find((chapter: any) => chapter[member] === value) ?? null;
  }

  /** The chapter at a time. Between two chapters the tie "later" gives the second one. */
  mapGlobalTime(time: GlobalTime, options: TieOptions = {}): ChapterPosition {
    const { _times: times, _theQueue: queue } = this;
    const last = times[times.length - 1];
    const at = time === 'end' ? last : time === 'start' ? 0 : Math.min(Math.max(time, 0), last);
    const border = times.indexOf(at);
    let index: number;
    if (border < 0) {
      index = utils.binarySearch(times, at)!.index1!;
    } else {
      // Entry n of `_times` is the end of chapter n - 1 and the start of chapter n. With 0, 5, 12
      // the time 5 gives chapter 1 at 0 for "later", else chapter 0 at 5.
      index = border - (isLater(options) ? 0 : 1);
      // Before the first chapter lies the last one, and the other way round.
      index = (index + queue.length) % queue.length;
      // The very end wraps to the first chapter, where `at - times[index]` would give 12 instead
      // of 0.
      if (border === queue.length && isLater(options)) {
        return { branch: queue[index], time: 0, index };
      }
    }
    return { branch: queue[index], time: at - times[index], index };
  }

  mapBranchTime(branch: BranchTimeline, time: GlobalTime): number | null {
    const index = this.whereIsBranch(branch);
    if (index === null) return null;
    const offset = time === 'end' ? lengthOf(branch) : time === 'start' ? 0 : time;
    return this._times[index] + offset;
  }

  getNeighborChapter(
    now: BranchTimeline | number,
    side: string,
    options: { tie?: string } = {},
  ): BranchTimeline | null {
    const chapter = typeof now === 'number' ? this.mapGlobalTime(now, options).branch : now;
    if (chapter?.level !== 'branch') {
      const text = `invalid 'now' argument :${JSON.stringify(now)}`;
      log.warn('timeline.root.getNeighborChapter', text);
      return null;
    }
    const index = indexOf(this._theQueue, chapter);
    return this._theQueue[index + (side === 'previous' ? -1 : 1)] ?? null;
  }

  isFirst(branch: BranchTimeline): boolean {
    return branch.id === this._theQueue[0]?.id;
  }

  isLast(branch: BranchTimeline): boolean {
    return branch.id === this._theQueue.at(-1)?.id;
  }

  buildFreeAnimations(): void {
    for (const leaf of Object.values(this.getDescendentLeaves())) {
      this.freeAnimations = { ...leaf?.freeAnimations, ...this.freeAnimations };
    }
  }

  buildQueue(): void {
    // A copy, so that changes to `_chapters` leave the queue and its times in step until the next
    // build.
    this._theQueue = [...this._chapters];
    this._times = [0];
    for (const chapter of this._theQueue) this._times.push(this._times.at(-1)! + lengthOf(chapter));
  }

  /** Takes over the list of chapters and their lengths. */
  build(): void {
    this.buildFreeAnimations();
    this.buildQueue();
    timeline.rootTimelines[this.id] = this;
    this._timeFrame = this.getTimeFrame();

    const [first = null] = this._theQueue;
    const isQueued = (branch: BranchTimeline | null) =>
      !!branch && this.whereIsBranch(branch) !== null;
    // When the current chapter has left the list, the module falls back to the start of the first
    // one, or to null when no chapter remains.
    if (!isQueued(this._nowBranch)) {
      // It may come back.
      this._nowBranch?.reset();
      this._nowBranch = first;
      this._nowTime = 0;
      if (!isQueued(this._prevBranch)) {
        this._prevBranch = first;
        this._prevTime = 0;
      }
    }
    this.announceChapters();
  }

  destroy(): void {
    for (const chapter of this._theQueue) {
      if (timeline.branchTimelines[chapter.id]) chapter.destroy();
    }
    // Another root may have taken over the id.
    if (timeline.rootTimelines[this.id] === this) delete timeline.rootTimelines[this.id];
  }

  /** Hot: runs every frame, also while nothing plays. */
  updateFreeAnimations(time: number): void {
    for (const id in this.freeAnimations) this.freeAnimations[id].update(freeContext, time);
    if (!this._nowBranch) return;
    for (const id of this._nowBranch.particleSystems) particles.update(id, time);
  }

  /** Shows the module at a time. Hot: runs in every frame of a play. */
  update(time: number, border?: BorderCondition, done?: () => void): void {
    const last = this._timeFrame?.lastTime ?? 0;
    if (time < 0) {
      time = 0;
      log.warn('Time violates lower bound. Updating to time = 0.0');
    } else if (time > last) {
      time = last;
      log.warn(`Time violates upper bound. Updating to time = ${last}`);
    }
    // At a border, listeners of the first chapter may jump; showing the second one after that
    // would undo their jump.
    const { _jumps } = timeline;
    for (const position of this._getBranchesToUpdate(time, border)) {
      this.show(position, done);
      if (timeline._jumps !== _jumps) return;
    }
  }

  /**
   * The step to another moment, and perhaps to another chapter. Whoever hears of it may take the next step at once, which
   * then ends this one.
   */
  private show(
    { branch, time }: ChapterPosition,
    done?: () => void,
    params?: ChapterInitParams,
  ): void {
    const left = this._firstUpdate ? null : this._nowBranch;
    this._firstUpdate = false;
    this._prevBranch = left ?? branch;
    this._prevTime = left ? this._nowTime : time;
    this._nowBranch = branch;
    this._nowTime = time;
    // Before anyone hears of the change, so that those who turn back find the chapter set up anew.
    if (left && left.id !== branch.id) left.reset();

    // Both are read before `init` and `update`: the first decides whether the chapter is announced
    // as activated, the second tells whether a listener has made the module leave it meanwhile.
    const isNew = branch.firstUpdate;
    const { resets } = branch;
    if (params) branch.init(time, params);
    if (branch.resets !== resets) return;
    // A listener may move within this chapter during `init`, which resets nothing; `_nowTime` then
    // holds the newer moment and `time` the old one.
    branch.update(this._nowTime, undefined, done);
    if (isNew && branch.resets === resets) {
      events.fire('timeline.chapters.activated', this._assembleChaptersActivated());
    }
  }

  /** The chapters that a time shows, in order: two at most. */
  _getBranchesToUpdate(time: number, border?: BorderCondition): ChapterPosition[] {
    if (this._times.includes(time)) return this._getBorderBranches(time, border);
    positions.length = 0;
    if (this._theQueue.length) positions.push(this.mapGlobalTime(time));
    return positions;
  }

  _getBorderBranches(time: number, border: BorderCondition = {}): ChapterPosition[] {
    if (!this._theQueue.length) return [];
    condition.which = border.which ?? 'both';
    condition.direction = border.direction ?? 'forwards';
    // At 5, with chapters from 0 to 5 and 5 to 12, these are the end of one and the start of the
    // next; going backwards, the next is met first.
    const both = [this.mapGlobalTime(time), this.mapGlobalTime(time, { tie: 'later' })];
    if (condition.direction === 'backwards') both.reverse();
    if (condition.which === 'first') return both.slice(0, 1);
    return condition.which === 'second' ? both.slice(1) : both;
  }

  _assembleChaptersUpdated(): ChapterSummary[] {
    return this._chapters.map((chapter, index) => ({
      chapterId: chapter.id,
      time: this.mapBranchTime(chapter, 'start'),
      duration: lengthOf(chapter),
      ...chapter.info,
      loop: chapter.animation.loop,
      index,
    }));
  }

  /**
   * The indexes are those in `_chapters`, where a previous chapter that has been removed gives -1;
   * the time is the module's.
   */
  _assembleChaptersActivated() {
    const now = this._nowBranch!;
    return {
      oldChapterIndex: indexOf(this._chapters, this._prevBranch!),
      newChapterIndex: indexOf(this._chapters, now),
      time: this.mapBranchTime(now, this._nowTime!),
      loop: now.animation.loop,
      branchID: now.id,
    };
  }

  _assembleQueryChapters() {
    return this._chapters.map((chapter) => ({
      chapterId: chapter.id,
      time: this.mapBranchTime(chapter, 'start'),
      ...chapter.info,
      type: 'branch',
      tags: chapter.tags ?? [],
      annotations: chapter.annotations,
      hotspots: null,
      flyTo: chapter.camera.location,
      active: chapter === this._nowBranch,
      sounds: chapter._getAudio(),
      translations: chapter.translations ?? null,
    }));
  }

  /**
   * `_timeFrame` is null before the first `build`, so the module must have been built.
   */
  private announceChapters(): void {
    events.fire('timeline.chapters.updated', this._assembleChaptersUpdated());
    const { firstTime, lastTime } = this._timeFrame!;
    events.fire('timeline.timeFrame.updated', { firstTime, lastTime });
  }
}

function lengthOf(chapter: BranchTimeline): number {
  // Asked anew at each call, while `_times` keeps the lengths of the last build; a chapter whose
  // length changes needs another `build`.
  return chapter.getTimeFrame().lastTime;
}

/**
 * Compares ids, not objects, so another object with the same id counts as the same chapter.
 */
function indexOf(chapters: BranchTimeline[], { id }: BranchTimeline): number {
  return chapters.findIndex((chapter) => chapter.id === id);
}

/**
 * A `tie` outweighs the border condition. Backwards, the chapter met first is the later one.
 */
function isLater({ tie, which, direction }: TieOptions): boolean {
  if (tie) return tie === 'later';
  return direction === 'backwards' ? which === 'first' : which === 'second';
}
