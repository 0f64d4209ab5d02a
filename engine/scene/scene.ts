import { mat4, vec3 } from 'gl-matrix';
import { addBoundary, clearBoundary, createBoundary } from '../core/boundary';
import { events } from '../core/events';
import { log } from '../core/log';
import { math } from '../core/math';
import { selection } from '../core/selection';
import { clip } from '../renderer/clip';
import type { Boundary, Plane } from '../types';
import { cullScene, ObjectTree } from './culling';
import type { sceneGraph } from './graph';
import type { ObjectConfig } from './node-record';
import type { SceneItem } from './placed-object';
import type { SceneGroup } from './scene-group';
import type { ObjectProperties, SceneObject } from './scene-object';
import { isPartLeft } from './visible-part';

type Switches = Record<string, boolean>;
type Table<T> = Record<string, T>;

interface EnableRequest {
  objects?: Switches;
  objectIds?: Switches;
  /** Disables what the map doesn't cover. */
  replace?: boolean;
  /** Asks for the assets of what becomes shown. */
  fetchAssets?: boolean;
}

const createTable = <T>(): Table<T> => Object.create(null);
/** Any text can be the id of an object, "constructor" too. */
const copyTable = <T>(table?: Table<T>): Table<T> => Object.assign(createTable<T>(), table);

/** Kept until an object comes or goes. */
const leavesByObject = new Map<string | undefined, string[]>();
const selectedObjects = new Set<string>();
let tree: ObjectTree | null = null;
let latestLook = 0;
/** What looks have shown and hidden, and nobody has been told yet. */
let untoldSwitches: Switches = {};

/** Every object of the scene, by its id. */
export const scene = {
  objects: createTable<SceneItem>(),
  rootObjects: [] as SceneItem[],
  modelObjects: createTable<Table<SceneItem>>(),
  objectsByFMAID: createTable<SceneItem>(),
  objectsForTags: createTable<Table<SceneItem>>(),
  /** The leaves that are switched on. */
  enabledObjects: createTable<SceneObject>(),
  /** The leaves that are shown, by whatever means. Those that no longer are leave when the next tree is built. */
  shownObjects: [] as SceneObject[],
  /** Higher ones act later. Unnamed ones have 0. */
  colorModPriorities: copyTable({ __HIGHLIGHT: Infinity }),
  boundary: createBoundary(),
  center: vec3.create(),
  /** Some object's matrix or box is out of date. */
  placesDirty: false,
  /** Leaves have been shown, hidden or moved. */
  kdTreeDirty: true,
  /** Whether cuts are filled: unless set, whatever the render library takes. */
  enableSolidObjects: undefined as boolean | undefined,
  showSelectedObjects: undefined as unknown,

  /** Set when the engine is put together. */
  Object: null as unknown as typeof SceneObject,
  Group: null as unknown as typeof SceneGroup,
  graph: null as unknown as typeof sceneGraph,

  createObject(config: ObjectConfig): SceneItem | undefined {
    const refuse = (message: string) => {
      log.error('Scene.createObject', message);
      return undefined;
    };
    const { objectId, parentObjectId, modelId, fmaId, shown } = config;
    if (!objectId) return refuse('Param expected: objectId');
    if (scene.objects[objectId]) return refuse('Param: objectId already in use');

    const parent = (scene.objects[parentObjectId ?? ''] as SceneGroup | undefined) ?? null;
    config.parent = parent;
    config.tags = [...new Set([...(config.tags ?? []), ...(parent?.tags ?? [])])];
    if (parent) {
      config.reflectedX = parent.reflectedX;
      config.reflectedY = parent.reflectedY;
      config.reflectedZ = parent.reflectedZ;
    }
    const object = config.group ? new scene.Group(config) : new scene.Object(config);

    scene.objects[objectId] = object;
    if (fmaId) scene.objectsByFMAID[fmaId] = object;
    (parent?.objects ?? scene.rootObjects).push(object);
    (scene.modelObjects[modelId!] ??= createTable())[objectId] = object;
    for (const tag of object.tags) (scene.objectsForTags[tag] ??= createTable())[objectId] = object;
    events.fire('scene.objectCreated', {
      moduleId: config.moduleId,
      modelId,
      objectId,
      name: config.displayName,
      description: config.description,
      displayName: config.displayName,
      fmaId,
      tags: object.tags,
      parentObjectId: parent?.objectId ?? null,
    });

    if (shown !== undefined && object.isLeaf()) {
      object.show(shown);
      if (shown) scene.enabledObjects[objectId] = object;
    }
    leavesByObject.clear();
    return object;
  },

  /** Whatever is below goes first. */
  destroyObject(objectId: string): void {
    const object = scene.objects[objectId];
    if (!object) return;
    // Someone may be going through these lists: they are replaced, not changed.
    if (!object.parent) scene.rootObjects = scene.rootObjects.filter((root) => root !== object);
    delete scene.objects[objectId];
    if (object.fmaId) delete scene.objectsByFMAID[object.fmaId];
    delete scene.enabledObjects[objectId];
    selectedObjects.delete(objectId);
    object.parent?._removeObject(objectId);

    for (const child of object.objects) scene.destroyObject(child.objectId);
    if (object.isLeaf()) {
      object.destroyNodes();
      object.destroyed = true;
      scene.kdTreeDirty = true;
    }
    // What is left may take less room.
    if (object.parent) object.parent.geoDirty = true;
    else scene.placesDirty = true;
    delete scene.modelObjects[object.modelId!]?.[objectId];
    for (const tag of object.tags) delete scene.objectsForTags[tag]?.[objectId];
    leavesByObject.clear();
    events.fire('scene.objectDestroyed', { objectId });
  },

  // Switching on and off

  /** Objects take the value of the nearest one above that has one. */
  setEnabledObjects(request: EnableRequest): void {
    const values = copyTable(request.objects ?? request.objectIds);
    const fetchList: SceneObject[] | null = request.fetchAssets === true ? [] : null;
    const update: Switches = {};
    if (request.replace === true) {
      scene.setEnabledSubtree(scene.rootObjects, values, false, fetchList, update);
    } else {
      scene.setEnabledSubtree(findTopmost(values), values, undefined, fetchList, update);
    }
    if (fetchList) scene.graph.attachAssetSetsToSubtree(fetchList);
    if (Object.keys(update).length) {
      events.fire('scene.objectsShown', { enabledObjectsUpdate: update });
    }
  },

  setEnabledSubtree(
    objects: SceneItem[],
    values: Switches,
    inherited: boolean | undefined,
    fetchList: SceneObject[] | null,
    update: Switches,
  ): void {
    for (const object of objects) {
      const { objectId } = object;
      const value = values[objectId] ?? inherited;
      if (!object.isLeaf()) {
        scene.setEnabledSubtree(object.objects, values, value, fetchList, update);
      } else if (value === true && !scene.enabledObjects[objectId]) {
        scene.enabledObjects[objectId] = object;
        update[objectId] = true;
        object.show(true);
        if (fetchList && !object.isRenderable()) fetchList.push(object);
      } else if (value === false && scene.enabledObjects[objectId]) {
        delete scene.enabledObjects[objectId];
        update[objectId] = false;
        object.show(false);
      }
    }
  },

  // Looks

  setColorModPriority(name: string, priority: number): void {
    scene.colorModPriorities[name] = priority;
    for (const objectId of scene.getLeaves()) {
      const object = scene.objects[objectId];
      if (object.isLeaf()) object.colorModPrioritiesDirty();
    }
  },

  /**
   * Makes the whole scene look as the map says: objects that it doesn't name take after the ones above them. Whoever
   * hears of an object may want another look for the scene, which then ends this one.
   */
  setObjectProperties(properties: Record<string, ObjectProperties> = {}): void {
    const look = ++latestLook;
    const given = copyTable(properties);
    const apply = (object: SceneItem, inherited: ObjectProperties | null) => {
      if (look !== latestLook) return;
      const { objectId } = object;
      const record = given[objectId] ?? {};
      if (inherited) {
        for (const key in inherited) {
          if (key !== 'transform' && !(key in record)) record[key] = inherited[key];
        }
        const { glassFactor, murkiness } = object as SceneObject;
        if (object.isLeaf()) Object.assign(record, { glassFactor, murkiness });
      }
      if (object.isLeaf()) {
        const shown = record['shown'] as boolean | undefined;
        const isSwitched = shown !== undefined && shown !== object.shown;
        if (isSwitched || Object.hasOwn(untoldSwitches, objectId)) {
          untoldSwitches[objectId] = !!shown;
        }
        if (shown) scene.enabledObjects[objectId] = object;
        else delete scene.enabledObjects[objectId];
        object.setProperties(record);
      }
      for (const child of object.objects) apply(child, record);
    };
    for (const root of scene.rootObjects) apply(root, null);
    if (look !== latestLook) return;
    const { showSelectedObjects } = scene;
    const enabledObjectsUpdate = untoldSwitches;
    untoldSwitches = {};
    events.fire('scene.objectsShown', { enabledObjectsUpdate, showSelectedObjects });
    events.fire('scene.objectPropertiesSet', { instructions: properties });
  },

  setSelectedObjects({ objectIds = {} }: { objectIds?: Switches }): void {
    for (const [objectId, isSelected] of Object.entries(objectIds)) {
      if (isSelected && scene.objects[objectId]) selectedObjects.add(objectId);
      else selectedObjects.delete(objectId);
    }
  },

  anySelected(): boolean {
    return selectedObjects.size > 0;
  },

  // Queries

  /** The objects without children, at or below one or anywhere. The list is kept: nobody may change it. */
  getLeaves(objectId?: string): string[] {
    let leaves = leavesByObject.get(objectId);
    if (!leaves) {
      leaves = findLeaves(objectId);
      leavesByObject.set(objectId, leaves);
    }
    return leaves;
  },

  getEnabledLeaves(objectId?: string): string[] {
    if (objectId === undefined) return Object.keys(scene.enabledObjects);
    return scene.getLeaves(objectId).filter((id) => scene.enabledObjects[id]);
  },

  access(objectId: string): string[] {
    return scene.getLeaves(objectId);
  },

  /** The leaves that a query such as "(heart<OR>lungs)<NOT>valve" means. */
  select(query: string): string[] {
    return new selection.GraphMatcher().match(scene, query) ?? [];
  },

  /** The box of the scene or of some leaves. Without options it is always the same record. */
  getBoundary(
    options?: { objectIds?: string[]; objects?: Switches; clipped?: boolean } | null,
  ): Boundary {
    if (!options) return scene.boundary;
    const { objects, clipped } = options;
    const ids = options.objectIds ?? (objects && Object.keys(objects).filter((id) => objects[id]));
    let box = scene.boundary;
    if (ids) {
      box = createBoundary();
      for (const id of ids) {
        const object = scene.objects[id];
        if (object && !object.objects.length) addBoundary(box, object.boundary);
      }
    }
    if (!clipped) return box;
    const left = clip.getBoundary();
    return {
      xmin: Math.max(box.xmin, left.xmin),
      ymin: Math.max(box.ymin, left.ymin),
      zmin: Math.max(box.zmin, left.zmin),
      xmax: Math.min(box.xmax, left.xmax),
      ymax: Math.min(box.ymax, left.ymax),
      zmax: Math.min(box.zmax, left.zmax),
    };
  },

  /** The shown leaves by where they are. */
  getKdTree(): ObjectTree {
    if (scene.kdTreeDirty || !tree) {
      scene.shownObjects = scene.shownObjects.filter(isStillShown);
      tree = new ObjectTree([...scene.shownObjects]);
      scene.kdTreeDirty = false;
    }
    return tree;
  },

  // Frames

  /** Brings matrices and boxes up to date. Hot: branches in which nothing has changed only cost a look. */
  onFrame(): void {
    if (!scene.placesDirty) return;
    scene.placesDirty = false;
    for (const root of scene.rootObjects) update(root, false);
    fitAround(scene.boundary, scene.center, scene.rootObjects);
  },

  cull(): void {
    cullScene(scene.getKdTree());
  },

  /** Whether the planes leave anything of what one sees, be it the smallest part. */
  isShownWithin(planes: Plane[]): boolean {
    return isPartLeft(scene.getKdTree(), planes, (object) => !object.isFadedAway());
  },

  /** Whether clipping planes leave nothing of what is shown of an object. A soft cut ends where half is left. */
  isCutAway(objectId: string): boolean {
    const leaves = scene.getEnabledLeaves(objectId).map((id) => scene.enabledObjects[id]);
    // Of what is still loading, nobody knows.
    if (!leaves.length || !leaves.every((leaf) => leaf.hasRenderObjects())) return false;
    clip.onFrame();
    const planes = clip.getActiveClips().map(({ n, d, fade, fadeDistance }) => {
      return { n, d: fade ? d - fadeDistance / 2 : d };
    });
    return !isPartLeft(new ObjectTree(leaves), planes);
  },
};

/** The named objects, but for those below another one. */
function findTopmost(named: Switches): SceneItem[] {
  return Object.keys(named)
    .map((objectId) => scene.objects[objectId])
    .filter((object) => {
      let above = object?.parent;
      while (above && !(above.objectId in named)) above = above.parent;
      return object && !above;
    });
}

function isStillShown(object: SceneObject): boolean {
  object.isListed = object.shown && !object.destroyed;
  return object.isListed;
}

function findLeaves(objectId: string | undefined): string[] {
  const start = objectId === undefined ? scene.rootObjects : [scene.objects[objectId]];
  const leaves: string[] = [];
  for (const object of start) {
    object?.traverseDown((below) => {
      if (!below.objects.length) leaves.push(below.objectId);
    });
  }
  return leaves;
}

/** Returns whether the object's box may have changed. */
function update(object: SceneItem, isParentMoved: boolean): boolean {
  const isMoved = object.matrixDirty || isParentMoved;
  if (object.matrixDirty) object.buildMatrix();
  if (isMoved) {
    if (object.parent) {
      mat4.multiply(object.worldMatrix, object.parent.worldMatrix, object.localMatrix);
    } else {
      mat4.copy(object.worldMatrix, object.localMatrix);
    }
  }
  let hasChanged = isMoved || object.geoDirty;
  if (object.isLeaf()) {
    if (isMoved) object.compileXform();
    else if (object.geoDirty) object.compileBoundary();
  } else {
    for (const child of object.objects) hasChanged = update(child, isMoved) || hasChanged;
    if (hasChanged) fitAround(object.boundary, object.center, object.objects);
  }
  object.geoDirty = false;
  return hasChanged;
}

function fitAround(box: Boundary, center: vec3, objects: SceneItem[]): void {
  clearBoundary(box);
  for (const object of objects) addBoundary(box, object.boundary);
  math.getBoundaryCenter(box, center);
}
