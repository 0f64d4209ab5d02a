/*
 * Moves, turns and scales one object by handing attr to its setTransform. The constructor prepares
 * a neutral value for the axes that the first target names, and update keeps the object's earlier
 * transform in restTransform.
 */
import { log } from '../../core/log';
import type { Transform } from '../../scene/node-record';
import { scene } from '../../scene/scene';
import type { Point } from '../../types';
import { completeObjectId, reportOnce, type TweenControl } from './control';
import type { TweenTarget } from './tween';

const PARTS = ['translate', 'rotate', 'scale', 'pivot'] as const;

/** Where an object is. It moves what the first target names. */
export class ObjectTransformControl implements TweenControl {
  attr: Transform = {};
  private readonly objectId: string;
  private readonly reportMissing = reportOnce(log.warn);

  constructor(model: string, objectId: string, firstTarget: TweenTarget) {
    this.objectId = completeObjectId(model, objectId);
    const named = ((firstTarget as any).attr ?? firstTarget) as Transform;
    for (const part of PARTS) {
      if (!named[part]) continue;
      const axes = Object.keys(named[part]) as (keyof Point)[];
      // A first target of { translate: { x: 5 }, scale: { y: 2 } } gives { translate: { x: 0 },
      // scale: { y: 1 } }, since 1 is the neutral scale.
      this.attr[part] = Object.fromEntries(axes.map((axis) => [axis, part === 'scale' ? 1 : 0]));
    }
  }

  update(): void {
    const object = scene.objects[this.objectId];
    if (object) {
      // Must be read before setTransform, or the copy would hold the tweened values. Once
      // restTransform exists, later updates keep it.
      const rest = object.restTransform ?? copyTransform(object);
      object.setTransform(this.attr);
      object.restTransform = rest;
    } else {
      const message = `Can't find object: ${this.objectId}`;
      this.reportMissing('Orvex.timeline.ObjectTransformControl', message);
    }
  }
}

function copyTransform(object: Transform): Transform {
  // Copies the fields of each part, so that later changes to the object's own parts don't reach
  // the copy. A part that is undefined becomes {}.
  return Object.fromEntries(PARTS.map((part) => [part, { ...object[part] }]));
}
