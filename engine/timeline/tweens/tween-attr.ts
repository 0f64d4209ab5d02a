import { Bezier, type CurvePoint } from '../../core/bezier';

/** A value that is reached along a curve, given by its two inner points in (time, value). */
export interface EasingTarget {
  value: number;
  controlPoints: { x: [number, number]; y: [number, number] };
}

export type TweenValue = number | EasingTarget;

interface EasedTarget extends EasingTarget {
  table?: CurvePoint[];
}

type Target = number | EasedTarget;

const STEPS_PER_SECOND = 50;

/** Moves a group of numbers from key to key. */
export class TweenAttr {
  /** In seconds of the model's time, ascending. */
  keys: number[] = [];
  /** For each number, a target at each key. */
  attrTargetLists: Record<string, Target[]> = Object.create(null);
  attrNames: string[] | undefined;
  /** The neighbouring keys between which the time lay last. */
  _key1 = 0;
  _key2 = 1;
  _firstKey = 0;
  _lastKey = 0;
  _keyDiff = 0;
  _loop: boolean;
  _timeOffset: number;
  _paddingDirty = true;

  constructor(
    readonly attr: Record<string, number>,
    { loop, timeOffset }: { loop?: boolean; timeOffset?: number } = {},
  ) {
    this._loop = !!loop;
    this._timeOffset = timeOffset ?? 0;
  }

  addTarget(time: number, targets: Record<string, TweenValue>): void {
    const index = this.keys.push(time + this._timeOffset) - 1;
    for (const [name, target] of Object.entries(targets)) {
      const list = this.attrTargetLists[name] ?? [];
      if (!this.attrTargetLists[name] && index > 0) {
        throw new Error(
          'First target in tween must contain a value for each animated attribute on target',
        );
      }
      this.attrTargetLists[name] = list;
      const previous = list.length - 1;
      const prepared = this.prepare(target, previous, index, list);
      // Keys that say nothing of this number lie on the way to the next one that does.
      for (let gap = previous + 1; gap <= index; gap++) list[gap] = prepared;
    }
    this._firstKey = Math.min(...this.keys);
    this._lastKey = Math.max(...this.keys);
    this._keyDiff = this._lastKey - this._firstKey;
    this._paddingDirty = true;
  }

  /** Samples the curve that leads from the previous target to this one. */
  private prepare(target: TweenValue, previous: number, index: number, list: Target[]): Target {
    if (typeof target === 'number') return target;
    // A target that isn't there fails here, once, and not in every frame.
    const { value, controlPoints } = target;
    if (previous < 0) return target;
    const [x1, x2] = controlPoints.x;
    const [y1, y2] = controlPoints.y;
    const from = this.keys[previous];
    const to = this.keys[index];
    const curve = new Bezier(from, valueOf(list[previous]), x1, y1, x2, y2, to, value);
    return { ...target, table: curve.getLUT(Math.floor(STEPS_PER_SECOND * (to - from))) };
  }

  /** Lists that end early keep their last target. */
  _padTargets(): void {
    for (const list of Object.values(this.attrTargetLists)) {
      while (list.length < this.keys.length) list.push(list.at(-1)!);
    }
    this._paddingDirty = false;
  }

  /** Hot: runs in every frame of a play. Returns whether there was anything to write. */
  update(_context: unknown, time: number): boolean {
    if (this._paddingDirty) this._padTargets();
    const names = (this.attrNames ??= Object.keys(this.attrTargetLists));
    const { keys } = this;
    const last = keys.length - 1;
    if (this._loop) {
      time = this._firstKey + (time % this._keyDiff || 0);
    } else if (time <= this._firstKey) {
      this._key1 = 0;
      this._key2 = 1;
      return this._clampToTarget(names, 0);
    } else if (time > this._lastKey) {
      this._key1 = last - 1;
      this._key2 = last;
      return this._clampToTarget(names, last);
    }
    while (this._key1 > 0 && keys[this._key1] > time) this._key1--;
    while (this._key1 < last - 1 && keys[this._key1 + 1] < time) this._key1++;
    this._key2 = this._key1 + 1;

    for (let i = 0; i < names.length; i++) {
      const list = this.attrTargetLists[names[i]];
      const target = list[this._key2];
      if (typeof target !== 'number' && target.table) {
        this.attr[names[i]] = readTable(target.table, time);
      } else {
        const from = valueOf(list[this._key1]);
        const progress = (time - keys[this._key1]) / (keys[this._key2] - keys[this._key1]) || 0;
        this.attr[names[i]] = from + progress * (valueOf(target) - from);
      }
    }
    return names.length > 0;
  }

  _clampToTarget(names: string[], index: number): boolean {
    for (const name of names) this.attr[name] = valueOf(this.attrTargetLists[name][index]);
    return names.length > 0;
  }
}

function valueOf(target: Target): number {
  return typeof target === 'number' ? target : target.value;
}

function readTable(table: CurvePoint[], time: number): number {
  let low = 0;
  let high = table.length - 1;
  if (time <= table[low].x) return table[low].y;
  if (time >= table[high].x) return table[high].y;
  while (high - low > 1) {
    const middle = (low + high) >> 1;
    if (table[middle].x <= time) low = middle;
    else high = middle;
  }
  const [a, b] = [table[low], table[high]];
  return a.y + ((time - a.x) / (b.x - a.x) || 0) * (b.y - a.y);
}
