/*
 * Reads the engine's live scene tree, either to describe objects as plain records or to work out a
 * patch of values for whole groups. Both paths look a given id up in the same way, so an id that
 * the scene lacks throws before any result comes back.
 */
import { SceneItem } from '../../engine-bridge/engine-types';
import { isSelected } from '../../engine-bridge/nodes/is-selected';
import { NodeStates } from '../../engine-bridge/nodes/node-state';
import { describeUnknown } from '../unknown-ids';

function getObject(objectId: string): SceneItem {
  const object = Orvex.scene.objects[objectId];
  if (!object) throw new Error(describeUnknown('structure', objectId));
  return object;
}

/** One object, or all of the scene, by their ids. */
export function describeObjects(nodes: NodeStates, objectId?: string) {
  const describe = (object: SceneItem) => ({
    objectId: object.objectId,
    name: object.displayName,
    description: object.description ?? '',
    shown: (object as { shown?: boolean }).shown,
    selected: object.objects.length ? undefined : isSelected(nodes, object.objectId),
    children: object.objects.map((child) => child.objectId),
    parent: object.parent?.objectId ?? null,
  });
  // An empty id counts as none and gives the whole scene.
  const described = objectId ? [getObject(objectId)] : Object.values(Orvex.scene.objects);
  return Object.fromEntries(described.map((object) => [object.objectId, describe(object)]));
}

/** Gives each value to everything below its object, but for what has a value of its own. */
export function spreadToParts(values: Record<string, boolean>): Record<string, boolean> {
  const spread: Record<string, boolean> = {};
  // Stops at a child with a value of its own, since the loop below starts from that child itself.
  // With { chest: false, heart: true }, chest and its other part lung get false and heart gets
  // true, in whichever order the two are given.
  const give = (object: SceneItem, value: boolean) => {
    spread[object.objectId] = value;
    for (const child of object.objects) {
      if (!Object.hasOwn(values, child.objectId)) give(child, value);
    }
  };
  for (const [id, value] of Object.entries(values)) give(getObject(id), value);
  return spread;
}
