import { NodeState } from '../nodes/node-state';
import { EngineRecipe } from './engine-recipe';
import { ScalarFresnelSetting } from './fresnel-settings';
import { FadeRecipe } from './paint-presets';
import { PaintRecipe } from './paint-recipe';

const MEMBERS = ['tintColor', 'saturation', 'contrast', 'brightness', 'opacity', 'steady'] as const;

/**
 * An object's own paint, whole. What it leaves open is as the start of the chapter has it, so that paint which came
 * between is gone.
 */
export function readWholePaint({ objectId, paint }: NodeState): EngineRecipe {
  const recipe = PaintRecipe.toEngine(paint);
  for (const member of MEMBERS) {
    recipe[member] ??= findStartValue(objectId, member) as (typeof recipe)[typeof member] as any;
  }
  return recipe;
}

/** Leaves an outline, no denser than the object is now and was at the start of the chapter. */
export function fadePaint(node: NodeState): PaintRecipe {
  const start = findStartValue(node.objectId, 'opacity') as EngineRecipe['opacity'];
  const edge = Math.min(readEdge(readWholePaint(node).opacity), readEdge(start));
  if (edge >= 1) return FadeRecipe;
  const opacity = new ScalarFresnelSetting({ ...new ScalarFresnelSetting(), edge });
  return new PaintRecipe({ ...FadeRecipe, opacity });
}

/** Goes by the colours: how dense the outline is differs. */
export function isFaded({ tintColor, saturation }: PaintRecipe): boolean {
  return saturation === FadeRecipe.saturation && `${tintColor}` === `${FadeRecipe.tintColor}`;
}

/** As x-ray mode shows what isn't selected. */
export function readFadedPaint(node: NodeState): EngineRecipe {
  return { ...PaintRecipe.toEngine(fadePaint(node)), steady: !!node.paint.steady };
}

function readEdge(opacity: EngineRecipe['opacity']): number {
  if (typeof opacity === 'number') return opacity;
  return opacity ? opacity[1] : 1;
}

/** False where the chapter says nothing of the object and of all above it. */
function findStartValue(objectId: string, member: string): unknown {
  const entries = Orvex.timeline.activeRoot?._nowBranch?.synchronization;
  let object = Orvex.scene.objects[objectId] as (typeof Orvex.scene.rootObjects)[number] | null;
  while (object) {
    const value = entries?.[object.objectId]?.[member];
    if (value != null) return value;
    object = object.parent;
  }
  return false;
}
