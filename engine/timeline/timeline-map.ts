/*
 * Turns a chapter's time into a time of the leaf timeline it uses. The constructor copies the
 * record and ends in the two setters; both pick the mapping anew, and callers then simply call
 * calcChildTime. A map built with neither fit nor a known ending yields undefined.
 */
import type { TimelineMapRecord } from './chapter-record';
import type { LeafTimeline } from './leaf-timeline';

let lastId = 0;

/** Places a stretch of a leaf timeline on a chapter's time axis. */
export class TimelineMap {
  readonly id = `${++lastId}`;
  name: string;
  start: number;
  end: number;
  dataStart: number;
  dataEnd: number;
  fit?: boolean;
  onEnd?: string;
  /** The leaf's time at a chapter time. */
  calcChildTime: (time: number) => number | undefined = () => undefined;

  constructor(
    { name = '', start, end, data }: TimelineMapRecord,
    public leafTimeline: LeafTimeline,
  ) {
    this.name = name;
    this.start = start;
    this.end = end;
    this.dataStart = data.start;
    this.dataEnd = data.end;
    this.setFit(data.fit);
    this.setOnEnd(data.onEnd);
  }

  setFit(fit: boolean | undefined): void {
    this.fit = fit;
    this.chooseMapping();
  }

  setOnEnd(onEnd: string | undefined): void {
    this.onEnd = onEnd;
    this.chooseMapping();
  }

  private chooseMapping(): void {
    // Fit wins over onEnd: a fitted stretch reaches both its ends exactly, so nothing is left to
    // freeze or repeat.
    if (this.fit) this.calcChildTime = this.stretch;
    else if (this.onEnd === 'freeze') this.calcChildTime = this.freeze;
    else if (this.onEnd === 'loop') this.calcChildTime = this.repeat;
  }

  private stretch = (time: number): number => {
    const length = this.end - this.start;
    if (!length) return this.dataStart;
    // From 10 to 20 on data 0 to 5, time 14 gives 0.5 * 4 + 0 = 2.
    return ((this.dataEnd - this.dataStart) / length) * (time - this.start) + this.dataStart;
  };

  private freeze = (time: number): number =>
    Math.min(time - this.start + this.dataStart, this.dataEnd);

  private repeat = (time: number): number => {
    const length = this.dataEnd - this.dataStart;
    if (!length) return this.dataStart;
    const elapsed = time - this.start;
    // Floor keeps times before the start in range too: with length 4, elapsed -1 gives -1 + 4 = 3,
    // and elapsed 4 gives dataStart again.
    return elapsed - length * Math.floor(elapsed / length) + this.dataStart;
  };
}
