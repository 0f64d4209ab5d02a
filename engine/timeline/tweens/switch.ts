/*
 * Drives a control in steps, without values in between. Update and query both use _findTarget,
 * which keeps its place in _key, so nearby times need few steps in either direction. The keys must
 * be in ascending order and match the targets by index.
 */
import type { AnimationContext } from '../leaf-timeline';
import type { TweenControl } from './control';
import type { AnimationTween, TweenConfig } from './tween';

/** Steps from target to target, each time just after a key. Before the first one it leaves its target alone. */
export class Switch implements AnimationTween {
  readonly _keys: number[];
  readonly _targets: TweenControl['attr'][];
  readonly _control: TweenControl;
  readonly _options: TweenConfig['options'];
  _key = 0;
  readonly firstTime: number;
  readonly lastTime: number;

  constructor({ keys, targets, control, options }: TweenConfig<any>) {
    this._keys = keys;
    this._targets = targets;
    this._control = control;
    this._options = options;
    this.firstTime = keys[0];
    this.lastTime = keys[keys.length - 1];
  }

  update(context: AnimationContext, time: number): void {
    const target = this._findTarget(time);
    // Before the first key the control isn't called, though query already returns the first target
    // there.
    if (time < this._keys[0] || !target) return;
    // The control gets the target itself and not a copy, so a write into attr would change the
    // target.
    this._control.attr = target;
    this._control.update(context);
  }

  query(_context: AnimationContext, time: number): TweenControl['attr'] {
    return this._findTarget(time);
  }

  _findTarget(time: number): TweenControl['attr'] {
    const { _keys: keys } = this;
    if (time <= keys[0]) {
      this._key = 0;
    } else if (time > keys[keys.length - 1]) {
      this._key = keys.length - 1;
    } else {
      // A time equal to a key still belongs to the target before it. With keys 0, 5 and 9, time 5
      // gives index 0 and 5.1 gives index 1; going back from index 2 to time 2 steps down to 0.
      while (this._key > 0 && keys[this._key] >= time) this._key--;
      while (this._key + 1 < keys.length && keys[this._key + 1] < time) this._key++;
    }
    return this._targets[this._key];
  }
}
