import anatomyIds from '../api/anatomy-ids.json';
import { catalog, MODEL } from '../backend/anatomy/catalog';

it('lets pages name every structure of the sample by its number', () => {
  const names: Record<string, string[]> = anatomyIds;
  const missing = catalog
    .map(({ fma, objectId }) => ({ fma, name: objectId.slice(MODEL.length + 1) }))
    .filter(({ fma, name }) => /_\d+_ID$/.test(name) && !names[fma]?.includes(name));
  expect(missing).toEqual([]);
});
