import { Boundary } from './engine-types';

/** The box around what shows of a structure, as far as a cut has left it, or around all of it while nothing does. */
export function findShownBoundary(
  objectId: string,
  shownLeaves = Orvex.scene.getEnabledLeaves(objectId),
): Boundary | undefined {
  const { scene } = Orvex;
  const box = scene.getBoundary({ objectIds: shownLeaves, clipped: true });
  const isThere = box.xmin <= box.xmax && box.ymin <= box.ymax && box.zmin <= box.zmax;
  return isThere ? box : scene.objects[objectId]?.getBoundary();
}
