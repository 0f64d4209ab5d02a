import type { AnimationContext } from '../leaf-timeline';

/**
 * What a tween animates. The tween writes into the groups of `attr`, and `update` carries them over to the target. A switch
 * replaces `attr`, and its record may lack groups: what they stand for stays as it is.
 */
export interface TweenControl {
  attr: Record<string, any>;
  update(context: AnimationContext): unknown;
}

/** Reports a target that isn't there once, however often it is looked for. */
export function reportOnce(report: (...args: any[]) => void) {
  let isReported = false;
  return (...args: any[]): void => {
    if (!isReported) report(...args);
    isReported = true;
  };
}

/** Content names objects of its own model by the end of their id. */
export function completeObjectId(model: string, id: string): string {
  return /[.-]/.test(id) ? id : `${model}-${id}`;
}
