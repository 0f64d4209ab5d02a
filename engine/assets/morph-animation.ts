/*
 * Keeps a list of morphs, each with a span of time and a callback, and turns the time given to
 * `update` into a factor for each callback. `calculateTimeFrame` has to follow the last
 * `addMorph`, as it works out the common first and last time from the list.
 */
import type { TimelineAnimation } from '../timeline/leaf-timeline';

interface MorphEntry {
  firstTime: number;
  lastTime: number;
  update: (factor: number) => void;
}

/** Where the search for the first and the last time begins. */
const LATEST = 1_000_000;

/** Moves morphs with the time of their model. */
export class MorphAnimation implements TimelineAnimation {
  readonly type = 'morph-animation';
  _loop: boolean;
  _morphList: MorphEntry[] = [];
  timeline?: boolean;
  /** Null until `calculateTimeFrame`. */
  firstTime: number = null!;
  lastTime: number = null!;
  destroyed = false;

  constructor({ loop = true, timeline }: { loop?: boolean; timeline?: boolean } = {}) {
    this._loop = loop !== false;
    this.timeline = timeline;
  }

  addMorph(firstTime: number, lastTime: number, update: (factor: number) => void): void {
    this._morphList.push({ firstTime, lastTime, update });
  }

  calculateTimeFrame(): void {
    // Without morphs the frame is turned inside out, from 1,000,000 to -1,000,000, but stays
    // finite.
    this.firstTime = Math.min(LATEST, ...this._morphList.map(({ firstTime }) => firstTime));
    this.lastTime = Math.max(-LATEST, ...this._morphList.map(({ lastTime }) => lastTime));
  }

  update(_context: unknown, time: number): void {
    for (const { firstTime, lastTime, update } of this._morphList) {
      if (!this._loop) update(Math.min(Math.max(time, firstTime), lastTime));
      else if (time === lastTime) update(time);
      else update(firstTime + (time % (lastTime - firstTime) || 0));
    }
  }

  destroy(): void {
    this.destroyed = true;
  }
}
