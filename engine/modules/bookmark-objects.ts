/*
 * Turns the objects of the scene into bookmark entries, and entries back into properties, shown
 * leaves and transforms. A capture leaves out axes at rest, and a restore fills them in again.
 * Everything is matched against the objects in the scene at that moment, and entries without an
 * object are passed over. `readObjectStates` also alters the entries it is given, which matters to
 * whatever reads the same bookmark afterwards.
 */
import type { Transform } from '../scene/node-record';
import type { SceneItem } from '../scene/placed-object';
import { scene } from '../scene/scene';
import type { ObjectProperties, SceneObject } from '../scene/scene-object';
import type { BookmarkRecord, ObjectEntry } from './bookmark-record';
import { modules } from './modules';

const IDENTITY = { pivot: 0, translate: 0, scale: 1, rotate: 0 } as const;
/** Names a part without a name of its own. */
const ANONYMOUS_END = /_ID\d+$/;

export function captureObjects(): Record<string, ObjectEntry> {
  const entries: Record<string, ObjectEntry> = {};
  for (const [objectId, object] of Object.entries(scene.objects)) {
    // Groups and disabled leaves get no entry here, and having none is what hides them when the
    // bookmark is read.
    if (object.objects.length || !scene.enabledObjects[objectId]) continue;
    const transform = captureTransform(object);
    const { opacity } = object as SceneObject;
    entries[objectId] = { enabled: true, ...(transform && { transform }), opacity };
  }
  for (const object of scene.rootObjects) {
    const { shown, opacity, objectId } = object as SceneObject;
    if (!shown) entries[objectId] = object.isLeaf() ? { enabled: shown, opacity } : {};
  }
  return entries;
}

/** The axes that aren't at rest. */
function captureTransform(object: SceneItem): Transform | null {
  const parts = Object.entries(IDENTITY).flatMap(([name, rest]) => {
    const axes = Object.entries(object[name as keyof typeof IDENTITY]);
    // With only `translate.y` moved to 2, the result is { translate: { y: 2 } }.
    const moved = axes.filter(([, value]) => value !== rest);
    return moved.length ? [[name, Object.fromEntries(moved)]] : [];
  });
  return parts.length ? Object.fromEntries(parts) : null;
}

/** Objects that the bookmark doesn't name end hidden. */
export function readObjectStates(
  entries: Record<string, ObjectEntry>,
): Record<string, ObjectProperties> {
  const states: Record<string, ObjectProperties> = {};
  for (const [objectId, object] of Object.entries(scene.objects)) {
    // Anonymous parts get no state of their own here.
    if (!object.anonymous) states[objectId] = { shown: false };
  }
  for (const [key, entry] of Object.entries(entries)) {
    const isAnonymous = ANONYMOUS_END.test(key);
    // A key such as 'heart_ID12' stands for an unnamed part, and leads to the object 'heart_ID'.
    const objectId = toObjectId(key);
    const object = scene.objects[objectId] as SceneObject | undefined;
    if (!object) continue;
    if ('enabled' in entry) {
      // Renamed in the bookmark itself, not in a copy.
      entry.shown = entry.enabled;
      delete entry.enabled;
    }
    const { pickable, backfaces, opacity, glassFactor, murkiness } = object;
    // A group may have an entry that says nothing, after those of its unnamed parts.
    const said = { ...states[objectId], ...entry };
    // The order decides: the entry overrides the object's present `pickable`, `backfaces` and
    // `opacity`, but not its `glassFactor` and `murkiness`.
    states[objectId] = { pickable, backfaces, opacity, ...said, glassFactor, murkiness };
    if (!isAnonymous) continue;
    object.getLeafObjects((leaf) => {
      // Adds the unnamed leaves to the table being read. The loop doesn't meet them, as
      // `Object.entries` made its list beforehand.
      if (leaf.anonymous) (entries[leaf.objectId] ??= {}).shown = entry.shown;
    });
  }
  return states;
}

function toObjectId(key: string): string {
  return modules.convertBaseAnatomyObjectId(key.replace(ANONYMOUS_END, '_ID'));
}

export function findShownLeaves({ objects }: BookmarkRecord): SceneObject[] {
  // A set, because several keys can lead to the same leaf.
  const leaves = new Set<SceneObject>();
  for (const [key, { shown, enabled }] of Object.entries(objects ?? {})) {
    // Accepts both spellings, so it works before and after `readObjectStates` has renamed them.
    if (shown !== true && enabled !== true) continue;
    // The exact id goes first, since an object's real id may itself end in '_ID' and digits.
    const exactId = modules.convertBaseAnatomyObjectId(key);
    const object = scene.objects[exactId] ?? scene.objects[toObjectId(key)];
    if (object?.isLeaf()) leaves.add(object);
  }
  return [...leaves];
}

/** What a capture leaves out stood at rest, unless its place hadn't come yet. Other bookmarks may not know of places. */
export function restoreTransforms({ objects, engineVersion }: BookmarkRecord): void {
  for (const [objectId, { transform, shown }] of Object.entries(objects ?? {})) {
    const object = scene.objects[objectId];
    // Captured entries say `enabled`, so this holds only once `readObjectStates` has turned that
    // into `shown`.
    const wasAtRest = !!engineVersion && shown === true && object?.isLeaf() && !object.transformId;
    if (object && (transform || wasAtRest)) object.setTransform(completeTransform(transform));
  }
}

function completeTransform(transform: Transform = {}): Transform {
  const parts = Object.entries(IDENTITY).map(([name, rest]) => {
    const given = transform[name as keyof typeof IDENTITY];
    // All three axes are given, so that axes left out go back to rest: a scale of { y: 2 } becomes
    // { x: 1, y: 2, z: 1 }.
    return [name, { x: rest, y: rest, z: rest, ...given }];
  });
  return Object.fromEntries(parts);
}
