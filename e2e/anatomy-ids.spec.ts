/*
 * Looks up in anatomy-ids.json, by the fma number, each structure of the catalogue whose name ends
 * like _22459_ID, and allows a single one to be missing there.
 */
import anatomyIds from '../api/anatomy-ids.json';
import { catalog, MODEL } from '../backend/anatomy/catalog';

it('lets pages name the structures of the sample by its number', () => {
  const names: Record<string, string[]> = anatomyIds;
  const missing = catalog
    .map(({ fma, objectId }) => ({ fma, name: objectId.slice(MODEL.length + 1) }))
    .filter(({ fma, name }) => /_\d+_ID$/.test(name) && !names[fma]?.includes(name));
  // This number means the right one alone.
  expect(missing).toEqual([{ fma: 22459, name: 'Left_Adductor_Magnus_22459_ID' }]);
});
