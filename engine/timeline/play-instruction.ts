/*
 * Turns a request to play something into a window on the module's time axis, with a head, a
 * direction and a loop flag. The start is found first, then the finish, which may depend on the
 * start. Both are a chapter with a time of its own, which the root timeline turns into global
 * times. Nothing is played or moved here; the caller gets the range, and the log gets a warning
 * when a chapter can't be found.
 */
import { log } from '../core/log';
import type { BranchTimeline } from './branch-timeline';
import type { ChapterPosition, RootTimeline } from './root-timeline';

/** What to play. Members that are there decide, whatever their value; nothing plays the whole module. */
export interface PlayInstruction {
  root?: RootTimeline;
  nextChapter?: unknown;
  prevChapter?: unknown;
  startChapterId?: string;
  startTime?: number;
  finishChapterId?: string;
  finishTime?: number;
  /**
   * Counted from the start chapter, which is the first of them; less than 1 counts as 1.
   */
  numChapters?: number;
  /** Unless false, the play covers whole chapters. */
  align?: boolean;
  loop?: boolean;
  /** Waits until the running play has ended. */
  queue?: boolean;
}

export interface PlayRange {
  /** The head and its window. */
  t: number;
  /**
   * The window runs from the earlier to the later moment, also for a play backwards.
   */
  t1: number;
  t2: number;
  loop: boolean;
  direction: string;
}

type PlayEnd = Pick<ChapterPosition, 'branch' | 'time'>;

/** Nothing when the instruction names a chapter that doesn't exist. */
export function findPlayRange(
  root: RootTimeline,
  instruction: PlayInstruction,
): PlayRange | undefined {
  const start = findStart(root, instruction);
  const finish = start && findFinish(root, instruction, start);
  if (!start || !finish) return undefined;

  const startTime = root.mapBranchTime(start.branch, start.time)!;
  const finishTime = root.mapBranchTime(finish.branch, finish.time)!;
  // With chapters from 0 to 5 and 5 to 12, a start at 8 and a finish at 3 play backwards: `t` is 8
  // and the aligned window 0 to 12, or 3 to 8 with `align` false. Equal times count as forwards.
  const isForwards = startTime <= finishTime;
  const [first, last] = isForwards ? [start, finish] : [finish, start];
  const isAligned = instruction.align ?? true;
  return {
    t: startTime,
    t1: root.mapBranchTime(first.branch, isAligned ? 'start' : first.time)!,
    t2: root.mapBranchTime(last.branch, isAligned ? 'end' : last.time)!,
    loop: 'loop' in instruction ? !!instruction.loop : loopsAlone(instruction, start, finish),
    direction: isForwards ? 'forwards' : 'backwards',
  };
}

function findStart(root: RootTimeline, instruction: PlayInstruction): PlayEnd | undefined {
  if ('nextChapter' in instruction || 'prevChapter' in instruction) {
    const branch = findNeighbour(root, instruction);
    return branch ? { branch, time: 0 } : undefined;
  }
  if ('startChapterId' in instruction)
    return findChapter(root, instruction.startChapterId!, 'start');
  if ('startTime' in instruction) {
    // At a border a start belongs to the chapter that begins there and a finish to the one that
    // ends there, so an aligned play from 5 to 12 doesn't take in the chapter before 5.
    return root.mapGlobalTime(instruction.startTime!, { tie: 'later' });
  }
  return { branch: root._theQueue[0], time: 0 };
}

function findFinish(
  root: RootTimeline,
  instruction: PlayInstruction,
  start: PlayEnd,
): PlayEnd | undefined {
  if ('nextChapter' in instruction || 'prevChapter' in instruction) return endOf(start.branch);
  if ('finishChapterId' in instruction)
    return findChapter(root, instruction.finishChapterId!, 'end');
  if ('finishTime' in instruction) {
    // The tie "earlier" would wrap round from 0 to the last chapter.
    if (instruction.finishTime === 0) return { branch: root._theQueue[0], time: 0 };
    return root.mapGlobalTime(instruction.finishTime!, { tie: 'earlier' });
  }
  const last = root._theQueue.length - 1;
  if (!('numChapters' in instruction)) return endOf(root._theQueue[last]);
  // From index 1, two chapters end at 1 + 2 - 1 = 2; a count past the end stops at the last
  // chapter.
  const index = root.whereIsBranch(start.branch)! + Math.max(instruction.numChapters || 1, 1) - 1;
  return endOf(root._theQueue[Math.min(index, last)]);
}

function findNeighbour(root: RootTimeline, instruction: PlayInstruction): BranchTimeline | null {
  const side = 'nextChapter' in instruction ? 'next' : 'previous';
  const branch = root._nowBranch && root.getNeighborChapter(root._nowBranch, side);
  if (!branch) log.warn('timeline.play', `no ${side} chapter`);
  return branch;
}

function findChapter(root: RootTimeline, id: string, at: 'start' | 'end'): PlayEnd | undefined {
  const branch = root.getBranch({ id });
  if (branch) return at === 'start' ? { branch, time: 0 } : endOf(branch);
  log.warn('timeline.play', `Invalid chapter id: ${id}`);
  return undefined;
}

function endOf(branch: BranchTimeline): PlayEnd {
  return { branch, time: branch.getTimeFrame().lastTime };
}

/** A play of one chapter that was asked for as a chapter follows the chapter's own wish. */
function loopsAlone(instruction: PlayInstruction, start: PlayEnd, finish: PlayEnd): boolean {
  const startsByChapter = ['nextChapter', 'prevChapter', 'startChapterId'].some(
    (rule) => rule in instruction,
  );
  // `finishTime` goes before `numChapters`, as in `findFinish`. A start chapter alone plays on to
  // the module's end, so its own wish doesn't count, even when it is the last chapter.
  const finishesByChapter =
    'nextChapter' in instruction ||
    'finishChapterId' in instruction ||
    (!('prevChapter' in instruction) &&
      !('finishTime' in instruction) &&
      'numChapters' in instruction);
  const isOneChapter = start.branch === finish.branch;
  return startsByChapter && finishesByChapter && isOneChapter && start.branch.animation.loop;
}
