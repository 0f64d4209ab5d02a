/*
 * Lets pages switch, move, describe and pick the objects of the scene. Requests may name objects
 * in several forms, which `readObjects` turns into one record for the scene. Objects go out as
 * copies of their plain members. The plain pick uses the engine's own function, and the other
 * picks need functions that a page has added.
 */
import { vec2, vec3 } from 'gl-matrix';
import { pick } from '../../engine/renderer/pick';
import { renderer } from '../../engine/renderer/renderer';
import type { SceneItem } from '../../engine/scene/placed-object';
import { scene } from '../../engine/scene/scene';
import { resolveAnatomyIds } from '../anatomy-ids';
import { getAddition } from './additions';
import type { Procedures } from './define';
import { copyPlainMembers } from './plain-members';

type Switches = Record<string, boolean>;

export const objectProcedures: Procedures = {
  'scene.setEnabledObjects'(params) {
    scene.setEnabledObjects({ objects: readObjects(params), replace: params.replace });
  },
  'scene.setSelectedObjects'(params) {
    // Stands after the spread so that the record read here replaces the ids in whatever form they
    // came.
    scene.setSelectedObjects({ ...params, objectIds: readObjects(params) });
  },
  'scene.getObjects'({ objectId }) {
    // An unknown id gives an empty list, not an error. Without an id, all root objects are listed
    // with their parts.
    const objects = objectId
      ? [scene.objects[objectId]].filter(Boolean)
      : scene.rootObjects.flatMap(listWithParts);
    this.setResult(objects.map(describe));
  },
  'scene.setObjectTransform'({ objectId, fmaId, ...transform }) {
    if (!objectId && !fmaId) throw new Error('param expected: objectId or fmaId');
    // If both are given, `objectId` decides and the number is ignored.
    const object = objectId ? scene.objects[objectId] : scene.objectsByFMAID[fmaId];
    if (object) return object.setTransform(transform);
    this.error(
      objectId
        ? `Scene object not found: '${objectId}'`
        : `scene object not found for the given FMA ID: '${fmaId}'`,
    );
  },
  'scene.queryBoundary'({ objectIds }) {
    // One id and a list are both accepted: 'a' and ['a'] each become ['a']. Without ids, the
    // boundary is asked for with no restriction.
    this.setResult(scene.getBoundary(objectIds && { objectIds: [objectIds].flat() }));
  },
  'scene.getObjectCanvasPos'({ objectId }) {
    const center = scene.objects[objectId]?.center;
    if (!center) return this.error(`Scene object not found: '${objectId}'`);
    // The centre is cloned, so the object's own vector can't be changed by the conversion.
    const [x, y] = renderer.worldPositionToCanvas(vec3.clone(center), vec2.create()) as vec2;
    this.setResult({ x, y });
  },
  'pick.pick': ({ canvasX, canvasY }) => void pick.pick(canvasX, canvasY),
  'pick.doublePick': ({ canvasX, canvasY }) => pickOtherwise('doublePick', { canvasX, canvasY }),
  'pick.hoverPick': ({ canvasX, canvasY }) => pickOtherwise('hoverPick', { canvasX, canvasY }),
  'pick.queryPick'({ canvasX, canvasY, rayPick }) {
    // A pick without a result is answered with an empty record.
    this.setResult(pickOtherwise('queryPick', { canvasX, canvasY, rayPick }) ?? {});
  },
};

/**
 * The function is taken off its object, so it needs `pick` handed back as its `this`.
 */
const pickOtherwise = (name: string, place: object) =>
  getAddition(`renderer.pick.${name}`).call(pick, place);

/** Which objects to switch on and off: by their numbers in anatomy, by a list or by a record of ids. */
function readObjects({ fmaIds, objectIds }: Record<string, any>): Switches {
  // Numbers go before ids if a request has both.
  if (fmaIds) return resolveAnatomyIds(fmaIds);
  // A record passes unchanged, including its false values; so does a missing one.
  if (!Array.isArray(objectIds)) return objectIds;
  // ['a', 'b'] becomes { a: true, b: true }, so a list can only switch on.
  return Object.fromEntries(objectIds.map((objectId) => [objectId, true]));
}

function listWithParts(object: SceneItem): SceneItem[] {
  // Depth first, with each object ahead of its own parts.
  return [object, ...object.objects.flatMap(listWithParts)];
}

function describe(object: SceneItem) {
  // The parent is given by its id, or null for a root object.
  return { ...copyPlainMembers(object), parentObjectId: object.parent?.objectId ?? null };
}
