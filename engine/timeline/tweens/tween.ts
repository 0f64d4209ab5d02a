/*
 * Plays timed targets onto the attributes of a control. The constructor splits the targets by
 * group and gives each group that the control has a TweenAttr, which writes straight into the
 * control's own attribute object. An update writes the numbers for a time and then tells the
 * control, if there were any; a query writes the same numbers but leaves the control untold.
 */
import { utils } from '../../core/utils';
import type { AnimationContext } from '../leaf-timeline';
import type { TweenControl } from './control';
import { TweenAttr, type TweenValue } from './tween-attr';

type Groups = Record<string, Record<string, TweenValue>>;
export type TweenTarget = Groups | { attr: Groups | Record<string, unknown> };

/** One animated thing of a tween animation. */
export interface AnimationTween {
  _control: TweenControl;
  firstTime: number;
  lastTime: number;
  update(context: AnimationContext, time: number): void;
  /** What the target would be at that time. The target stays as it is. */
  query(context: AnimationContext, time: number): any;
  destroy?(): void;
}

export interface TweenConfig<Target = TweenTarget> {
  keys: number[];
  targets: Target[];
  control: TweenControl;
  options?: { loop?: boolean; timeOffset?: number };
}

/** Moves smoothly from target to target. */
export class Tween implements AnimationTween {
  readonly _control: TweenControl;
  readonly _tweenList: TweenAttr[];
  readonly firstTime: number;
  readonly lastTime: number;

  constructor({ keys, targets, control, options }: TweenConfig) {
    this._control = control;
    this.firstTime = keys[0];
    this.lastTime = keys[keys.length - 1];
    const attrs = new Map<string, TweenAttr>();
    keys.forEach((key, index) => {
      for (const [group, values] of Object.entries(unwrap(targets[index]))) {
        // A group that first turns up at a later key gets its TweenAttr there, so its keys start
        // at that time.
        if (!Object.hasOwn(control.attr, group)) continue;
        const attr = attrs.get(group) ?? new TweenAttr(control.attr[group], options);
        attrs.set(group, attr);
        attr.addTarget(key, values);
      }
    });
    this._tweenList = [...attrs.values()];
  }

  update(context: AnimationContext, time: number): void {
    let hasValues = false;
    // The call stands before the ||: the other way round, groups after the first with values would
    // not be written.
    for (const attr of this._tweenList) hasValues = attr.update(context, time) || hasValues;
    if (hasValues) this._control.update(context);
  }

  query(context: AnimationContext, time: number): TweenControl['attr'] {
    for (const attr of this._tweenList) attr.update(context, time);
    return this._control.attr;
  }
}

/** Groups may be wrapped in a member that also is the name of a group. */
function unwrap(target: TweenTarget): Groups {
  // In attr: { x: 1 } the member is itself a group; in attr: { position: { x: 1 } } it is the
  // wrapper. An eased value is an object too, and its controlPoints tell it from a group.
  const { attr } = target as { attr?: Groups };
  const isGroup = (value: unknown) => utils.isObject(value) && !('controlPoints' in value);
  return attr && Object.values(attr).every(isGroup) ? attr : (target as Groups);
}
