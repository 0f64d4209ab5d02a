import { utils } from '../core/utils';
import type { PlayInstruction } from '../timeline/play-instruction';
import type { BorderCondition, ChapterPosition, RootTimeline } from '../timeline/root-timeline';
import { timeline, type ScrubRequest, type TimelineBookmark } from '../timeline/timeline';
import type { BookmarkRecord } from './bookmark-record';
import { modules } from './modules';

/** Where in its module a timeline begins that was left one chapter. */
const startTimes = new WeakMap<RootTimeline, number>();

/**
 * The time in the whole module. What shows now may have been played, or have come with the module, since the last
 * scrub.
 */
export function captureTime(): TimelineBookmark {
  const bookmark = utils.deepClone(timeline.getBookmark());
  const { activeRoot: root, playing, time } = timeline;
  const chapter = root?._nowBranch;
  if (!root || !chapter) return bookmark;
  const start = startTimes.get(root);
  if (playing) return { ...bookmark, play: capturePlay(bookmark.play!, root, start) };
  const scrubbed = bookmark.scrub ? findScrubbed(root, bookmark.scrub) : findChapter(root, 0);
  const isUpToDate =
    scrubbed.branch === chapter && root.mapBranchTime(chapter, scrubbed.time) === time;
  if (isUpToDate && start === undefined) return bookmark;
  const isAtStart = root.mapBranchTime(chapter, 'start') === time;
  const border = { which: isAtStart ? 'second' : 'first', direction: 'forwards' };
  return { ...bookmark, scrub: { time: time + (start ?? 0), borderCondition: border } };
}

/** The instruction itself leads back to where it began, which may be another chapter by now. */
function capturePlay(play: PlayInstruction, root: RootTimeline, start?: number): PlayInstruction {
  const { time, direction, loop, _time1, _time2 } = timeline;
  const [first, last] = direction === 'forwards' ? [_time1, _time2] : [_time2, _time1];
  const border = { which: 'second', direction };
  const isShown = timeline._frameCount > 0;
  const now = isShown
    ? { branch: root._nowBranch!, time: root._nowTime! }
    : findChapter(root, time, border);
  const hasMovedOn = now.branch !== findChapter(root, first, border).branch;
  const isRelative = 'nextChapter' in play || 'prevChapter' in play;
  if (start === undefined && !hasMovedOn && !isRelative) return play;
  const { align = true } = play;
  const offset = start ?? 0;
  const startTime = offset + root.mapBranchTime(now.branch, now.time)!;
  return { startTime, finishTime: offset + last, align, loop };
}

function findScrubbed(root: RootTimeline, request: ScrubRequest): ChapterPosition {
  const { time, chapterId, borderCondition } = request;
  const branch = time === undefined && chapterId ? root.getBranch({ id: chapterId }) : null;
  if (branch) return { branch, time: 0, index: root.whereIsBranch(branch)! };
  const border = { which: 'first', direction: 'forwards', ...borderCondition };
  // Of both, the second one stays.
  if (border.which === 'both') border.which = 'second';
  return findChapter(root, time, border);
}

/** The module begins with its first chapter and ends with its last one, whatever the border condition. */
function findChapter(
  root: RootTimeline,
  time: number | undefined,
  border?: BorderCondition,
): ChapterPosition {
  const at = Number.isFinite(time) ? time! : 0;
  if (at <= 0) return root.mapGlobalTime(0, { tie: 'later' });
  const isAtEnd = at >= root.getTimeFrame().lastTime;
  return root.mapGlobalTime(at, isAtEnd ? { tie: 'earlier' } : border);
}

/** Leaves the module the bookmarked chapter alone. Returns what to show or to play of it, which now begins at 0. */
export function narrowTimeline(moduleId: string, bookmark: BookmarkRecord): TimelineBookmark {
  const root = modules.modules[moduleId].rootTimeline;
  if (!root._chapters.length) return {};
  const { scrub, play } = bookmark.timeline ?? { scrub: { time: 0 } };
  const range = !scrub && play ? timeline.parsePlayInstruction({ ...play, root }) : undefined;
  const { branch, time, index } = range
    ? findChapter(root, range.t, { which: 'second', direction: range.direction })
    : findScrubbed(root, scrub ?? { time: 0 });
  const offset = root._times[index];
  const { lastTime } = branch.getTimeFrame();
  startTimes.set(root, offset);
  root._chapters = [branch];
  root.build();
  if (scrub) return { scrub: scrub.time === undefined ? scrub : { ...scrub, time } };
  if (!range) return {};
  const finish = (range.direction === 'forwards' ? range.t2 : range.t1) - offset;
  const finishTime = Math.min(Math.max(finish, 0), lastTime);
  return { play: { startTime: time, finishTime, align: play!.align ?? true, loop: range.loop } };
}
