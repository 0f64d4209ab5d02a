/*
 * Gives material controls a function that looks up '<model>/<materialId>' at each call and keeps
 * no result, so a material added later is found, and until then the caller gets a falsy value.
 */
import { materials, type MaterialRecord } from '../../assets/materials';
import { log } from '../../core/log';
import { reportOnce } from './control';

export const TAG = 'Orvex.timeline.TweenAnimation';

/** Finds the material that a control animates, which may come later. */
export function findMaterialLater(model: string, materialId: string) {
  const reportMissing = reportOnce(log.error);
  return (): MaterialRecord | null => {
    const material = materials.findMaterial(`${model}/${materialId}`);
    if (!material) reportMissing(TAG, `'material' tween can't find material: ${materialId}`);
    return material;
  };
}
