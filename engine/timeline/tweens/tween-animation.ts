/*
 * Runs a list of tweens as one animation and works out the time span that they cover together.
 * Update and destroy pass through the list in order, so where two tweens write the same value, the
 * later one has the last word.
 */
import type { AnimationContext, TimelineAnimation } from '../leaf-timeline';
import type { AnimationTween } from './tween';

interface TweenAnimationConfig {
  tweens: AnimationTween[];
  options?: object;
  timeline?: boolean;
}

/** Where the search for the first and the last time begins. */
const LATEST = 1_000_000;

/** All tweens of a library. */
export class TweenAnimation implements TimelineAnimation {
  readonly _tweens: AnimationTween[];
  readonly _options: object;
  readonly timeline?: boolean;
  readonly firstTime: number;
  readonly lastTime: number;

  constructor({ tweens, options = {}, timeline }: TweenAnimationConfig) {
    this._tweens = tweens;
    this._options = options;
    this.timeline = timeline;
    // Tweens over 2 to 6 and 4 to 9 give 2 and 9. An empty list gives 1000000 and -1000000, a
    // first time after the last.
    this.firstTime = Math.min(LATEST, ...tweens.map(({ firstTime }) => firstTime));
    this.lastTime = Math.max(-LATEST, ...tweens.map(({ lastTime }) => lastTime));
  }

  update(context: AnimationContext, time: number): void {
    for (const tween of this._tweens) tween.update(context, time);
  }

  destroy(): void {
    for (const tween of this._tweens) tween.destroy?.();
  }
}
