import { Injectable } from '@angular/core';
import { EngineChapter } from '../../engine-bridge/engine-types';
import { StoryChapter, TimelineMapEntry, TimelineMapUpdate } from '../chapters/story-chapter';

type EngineTimelineMap = EngineChapter['maps'][string];
type PlayInstruction = NonNullable<Parameters<typeof Orvex.timeline.play>[0]>;
type RootTimeline = NonNullable<typeof Orvex.timeline.activeRoot>;
type TieOptions = NonNullable<Parameters<RootTimeline['mapGlobalTime']>[1]>;

/** The first and the last moment of a chapter, on its own time axis. */
export interface ChapterTimeRange {
  firstTime: number;
  lastTime: number;
}

/** Places an animation library that moves nothing. */
const PLACEHOLDER = 'dummy';

/**
 * Time in the story, in seconds. The chapters follow one another on the global axis; a chapter's local time begins
 * with the chapter. All of it needs a story that is open.
 */
@Injectable({ providedIn: 'root' })
export class AnimationService {
  readonly fps = 30;
  readonly epsilon = 0.001;
  /** The latest instruction. */
  playParams: PlayInstruction = {};

  getChapterLocalTimerange(chapterId: string): ChapterTimeRange {
    return { firstTime: 0, lastTime: 1, ...getEngineChapter(chapterId)?.timeRange };
  }

  mapGlobalTimeToLocal(time: number, options?: TieOptions) {
    const position = getRoot().mapGlobalTime(time, options);
    return { ...position, time: Math.max(position.time, 0) };
  }

  /** A chapter that isn't there counts as the first. */
  mapLocalTimeToGlobal(chapterId: string, localTime: number): number {
    const chapter = getEngineChapter(chapterId);
    return (chapter && getRoot().mapBranchTime(chapter, localTime)) ?? localTime;
  }

  /** Between two chapters, the time belongs to the one that shows. */
  getLocalTime(time: number): number {
    if (!getRoot()) return 0; // between two stories
    const current = getRoot()._nowBranch;
    const beginsChapter = !!current && time === getRoot().mapBranchTime(current, 'start');
    return this.mapGlobalTimeToLocal(time, { tie: beginsChapter ? 'later' : 'earlier' }).time;
  }

  isChapterAnimated({ timelineMap }: Pick<StoryChapter, 'timelineMap'>): boolean {
    return (timelineMap ?? []).some(({ data }) => !isPlaceholder(data.timeline));
  }

  isChapterLooped({ loop, ui }: Pick<StoryChapter, 'loop' | 'ui'>): boolean {
    return !!loop || ui?.play?.count === -1;
  }

  /** `which` chapter shows where two meet. */
  scrub({ time, which = 'first' }: { time: number; which?: 'first' | 'second' }): void {
    Orvex.timeline.scrub({ time, borderCondition: { which, direction: 'forwards' } });
  }

  /** Stays within the chapter. */
  scrubFrame(direction: 'next' | 'previous'): void {
    const chapter = getCurrentChapter();
    const { firstTime, lastTime } = chapter.timeRange;
    const start = getRoot().mapBranchTime(chapter, firstTime)!;
    const end = getRoot().mapBranchTime(chapter, lastTime)!;
    const frame = this.secondsToFrames(this.getTime()) + (direction === 'next' ? 1 : -1);
    const target = this.framesToSeconds(frame);
    if (target <= start) this.scrub({ time: start, which: 'second' });
    else this.scrub({ time: Math.min(target, end) });
  }

  fromEngineTimelineMap(map: EngineTimelineMap): TimelineMapEntry {
    const { id, name, start, end, leafTimeline, dataStart, dataEnd, fit } = map;
    const onEnd = map.onEnd as TimelineMapEntry['data']['onEnd'];
    const data = { timeline: leafTimeline.id, start: dataStart, end: dataEnd, fit, onEnd };
    return { id, name, start, end, data };
  }

  // Frames and texts

  secondsToFrames(seconds: number): number {
    return Math.round(seconds * this.fps);
  }

  framesToSeconds(frames: number): number {
    return frames / this.fps;
  }

  toNearestFrame(seconds: number): number {
    return this.framesToSeconds(this.secondsToFrames(seconds));
  }

  /** Minutes, seconds and frames, such as "01:15:15". */
  formatTime(seconds: number): string {
    const parts = [
      Math.trunc(seconds / 60),
      Math.trunc(seconds % 60),
      this.secondsToFrames(seconds % 1),
    ];
    const text = parts.map((part) => `${Math.abs(part)}`.padStart(2, '0')).join(':');
    return seconds < 0 ? `-${text}` : text;
  }

  /** Reads from the end: a single number means frames. */
  parseFormattedTime(text: string): number {
    const isNegative = text.startsWith('-');
    const [frames = 0, seconds = 0, minutes = 0] = text
      .slice(isNegative ? 1 : 0)
      .split(':')
      .reverse()
      .map((part) => parseInt(part, 10) || 0);
    const time = minutes * 60 + seconds + this.framesToSeconds(frames);
    return isNegative ? -time : time;
  }

  constrainLocalTime(localTime: number): number {
    const { firstTime, lastTime } = getCurrentChapter().timeRange;
    return Math.min(Math.max(localTime, firstTime), lastTime);
  }

  // The animations of a chapter

  /** Gives the entry its id. */
  addTimelineMap(chapter: EngineChapter, entry: Omit<TimelineMapEntry, 'id'>): TimelineMapEntry {
    const id = changeLength(chapter, () => chapter.createTimelineMap(entry));
    return Object.assign(entry, { id });
  }

  updateTimelineMaps(chapter: EngineChapter, entries: TimelineMapUpdate[]): void {
    changeLength(chapter, () => {
      for (const { id, ...changes } of entries) chapter.updateTimelineMap(id, changes);
    });
  }

  deleteTimelineMaps(chapter: EngineChapter, mapIds: string[]): void {
    changeLength(chapter, () => {
      for (const id of mapIds) chapter.deleteTimelineMap(id);
    });
  }

  // The player

  getLeafTimelines() {
    return Orvex.timeline.leafTimelines;
  }

  getTimeFrame() {
    return Orvex.timeline.getTimeFrame();
  }

  getTime(): number {
    return Orvex.timeline.time;
  }

  isPlaying(): boolean {
    return Orvex.timeline.playing;
  }

  hasChapterFinished(chapterId: string): boolean {
    if (!getRoot()) return false; // between two stories
    const { branch, time } = this.mapGlobalTimeToLocal(this.getTime(), { tie: 'earlier' });
    const { lastTime } = this.getChapterLocalTimerange(chapterId);
    return branch.id === chapterId && Math.abs(lastTime - time) < this.epsilon;
  }

  /** To the engine, a member that is there means something even when it is empty. */
  play(instruction: PlayInstruction): void {
    const given = Object.entries(instruction).filter(([, value]) => value != null);
    this.playParams = Object.fromEntries(given);
    Orvex.timeline.play(this.playParams);
  }

  rewind(chapterId: string): void {
    this.scrub({ time: this.mapLocalTimeToGlobal(chapterId, 0), which: 'second' });
  }

  /** A chapter that has played to its end begins again. */
  unpause(chapterId: string): void {
    if (this.hasChapterFinished(chapterId)) this.rewind(chapterId);
    Orvex.timeline.unpause();
  }

  pause(): void {
    Orvex.timeline.pause();
  }
}

function getRoot(): RootTimeline {
  return Orvex.timeline.activeRoot!;
}

function getCurrentChapter(): EngineChapter {
  return getRoot()._nowBranch!;
}

function getEngineChapter(id: string): EngineChapter | null {
  return getRoot()?.getBranch({ id }) ?? null;
}

/** Older stories hold the library's record, or an entry around it, where its id belongs. */
function isPlaceholder(timeline: unknown): boolean {
  const { id } = (timeline ?? {}) as { id?: unknown };
  const { id: innerId } = (id ?? {}) as { id?: unknown };
  return [timeline, id, innerId].includes(PLACEHOLDER);
}

/** The chapters behind one that gets longer or shorter move along. */
function changeLength<T>(chapter: EngineChapter, change: () => T): T {
  const { lastTime } = chapter.getTimeFrame();
  const result = change();
  if (chapter.getTimeFrame().lastTime !== lastTime) getRoot().build();
  return result;
}
