import { modules } from '../engine/modules/modules';
import { scene } from '../engine/scene/scene';
import names from './anatomy-ids.json';

/** The objects of the base models by their numbers in the foundational model of anatomy. */
export const anatomyIds: Record<string, string[]> = names;

/** Says of objects what is said of their numbers. The male model's stand before the female one's. */
export function resolveAnatomyIds<T>(valuesById: Record<string, T>): Record<string, T> {
  const values: Record<string, T> = {};
  for (const [id, value] of Object.entries(valuesById)) {
    if (!Object.hasOwn(anatomyIds, id)) throw new Error(`Unknown anatomy id: ${id}`);
    for (const name of anatomyIds[id]) {
      const objectId = [modules.MALE_STATE_ID, modules.FEMALE_STATE_ID]
        .map((model) => `${model}-${name}`)
        .find((candidate) => scene.objects[candidate]);
      if (objectId) values[objectId] = value;
    }
  }
  return values;
}
