import { Boundary } from './engine-types';

/** The box around what shows of a structure, or around all of it while nothing does. */
export function findShownBoundary(objectId: string): Boundary | undefined {
  const { scene } = Orvex;
  const box = scene.getBoundary({ objectIds: scene.getEnabledLeaves(objectId) });
  return Number.isFinite(box.xmin) ? box : scene.objects[objectId]?.getBoundary();
}
