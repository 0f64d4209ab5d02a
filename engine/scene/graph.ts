/*
 * Finds out which assets scene objects lack, requests them and puts each answer on the meshes or
 * objects that wait for it. Control runs from `attachAssetSetsToSubtree` through
 * `attachAssetsToObject` and `attachAssets` to `requestAsset`, and completion comes back the same
 * way through countdowns. The requests share one `batch`, which decides when the start and finish
 * events fire. An answer can come long after its request, so `attach` checks the targets again and
 * gives back uses that nobody needs.
 */
import { assets, type AssetType } from '../assets/assets';
import { countdown } from '../core/countdown';
import { events } from '../core/events';
import { buildGraph } from './graph-builder';
import type { SceneItem } from './placed-object';
import type { Renderable } from './renderable';
import { scene } from './scene';
import type { SceneObject } from './scene-object';

type OneOrMore = SceneItem | SceneItem[];
/**
 * Transforms go to scene items, the other types to single meshes. `attach` casts by type and
 * relies on this.
 */
type Target = SceneItem | Renderable;
type TargetsById = Record<string, Target[]>;
/** For each type of asset, what waits for which one. */
type Wanted = Record<string, TargetsById>;
type Done = () => void;
type StageDone = (types: Record<string, true>, index: number, isLast: boolean) => void;

const ALL_TYPES = ['geometry', 'material', 'transform', 'morph'];
/**
 * Used when the caller gives no stages. The morph is requested only after everything in the first
 * stage has been answered.
 */
const DEFAULT_STAGES = [['geometry', 'material', 'transform'], ['morph']];

/** What callers say for the kinds that can be detached. */
const DETACHED_KINDS: Record<string, string> = {
  geometries: 'geometry',
  materials: 'material',
  morphs: 'morph',
  morph: 'morph',
};

/** All requests from the first one to the moment when none is open. */
const batch = { requested: 0, answered: 0, attachedIds: {} as Record<string, string[]> };

/** Builds scene objects from a module's records, and brings them their assets. */
export const sceneGraph = {
  buildGraph,

  /** What the objects themselves still lack. */
  gatherAssetIdsFromObject(
    objects: OneOrMore,
    types: string[] = ALL_TYPES,
    wanted: Wanted = {},
  ): Wanted {
    const want = (type: string, assetId: string, target: Target) => {
      // Without a prototype, so an asset id such as 'constructor' can't be taken for an entry that
      // exists.
      const targetsById = (wanted[type] ??= Object.create(null));
      (targetsById[assetId] ??= []).push(target);
    };
    for (const object of toList(objects)) {
      for (const type of types) {
        // Groups can have a transform as well as leaves, so this comes before the test for a leaf.
        if (type === 'transform') {
          const { transformId, transformAssetAttached } = object;
          if (transformId && !transformAssetAttached) want(type, transformId, object);
        } else if (isMeshAsset(type) && object.isLeaf()) {
          for (const renderable of object.renderables) {
            // The names of the properties are put together from the type: 'morph' reads `morphId`
            // and `morphAttached`. Renaming one of these on the renderable breaks this without a
            // search finding it.
            const assetId = renderable[`${type}Id`];
            if (assetId && !renderable[`${type}Attached`]) want(type, assetId, renderable);
          }
        }
      }
    }
    return wanted;
  },

  attachAssets(wanted: Wanted, done: Done = () => {}): void {
    const requests = Object.entries(wanted).flatMap(([type, targetsById]) =>
      Object.entries(targetsById).map(([assetId, targets]) => ({ type, assetId, targets })),
    );
    // The total has to be known before the first request, as an answer may come at once. A group
    // that lacks nothing gives a count of 0, which must still lead to `done`, or its stage would
    // never end.
    const onAnswer = countdown(requests.length, done);
    for (const { type, assetId, targets } of requests) {
      requestAsset(assetId, type as AssetType, targets, onAnswer);
    }
  },

  attachAssetsToObject(objects: OneOrMore, types?: string[] | Done, done: Done = () => {}): void {
    if (typeof types === 'function')
      return sceneGraph.attachAssetsToObject(objects, undefined, types);
    const list = toList(objects);
    const onObject = countdown(list.length, done);
    for (const object of list) {
      // Gathered for each object by itself. Two meshes of one object that want 'h/red' share a
      // request, while meshes of two objects cause two.
      sceneGraph.attachAssets(sceneGraph.gatherAssetIdsFromObject(object, types), onObject);
    }
  },

  /** Attaches stage by stage to the leaves and to all that is above them. `done` is called after each stage. */
  attachAssetSetsToSubtree(
    objects: OneOrMore,
    stages?: string[][] | StageDone | null,
    done: StageDone = () => {},
  ): void {
    if (typeof stages === 'function') {
      return sceneGraph.attachAssetSetsToSubtree(objects, null, stages);
    }
    const steps = stages ?? DEFAULT_STAGES;
    // A set, because leaves with a common parent would otherwise bring that parent in several
    // times.
    const targets = new Set<SceneItem>();
    for (const leaf of getLeaves(objects)) leaf.traverseUp((object) => targets.add(object));
    const attachStage = (index: number) => {
      const types = steps[index];
      if (!types) return;
      // The next stage starts from the callback of this one, after `done` has heard of it. Past
      // the last stage `types` is undefined and the chain ends; an empty list of stages ends at
      // once, without a call of `done`.
      sceneGraph.attachAssetsToObject([...targets], types, () => {
        const names = Object.fromEntries(types.map((type) => [type, true as const]));
        done(names, index, index === steps.length - 1);
        attachStage(index + 1);
      });
    };
    attachStage(0);
  },

  /** Brings the pictures of a material to those that wear it already. */
  attachTextures(materialId: string): void {
    const meshes = [...getLeaves(scene.rootObjects)].flatMap(({ renderables }) => renderables);
    for (const mesh of meshes) {
      if (mesh.materialId === materialId && mesh.textureNodes) mesh.compileTextures();
    }
  },

  // Open requests are not called off. `attach` deals with their answers when the targets are gone.
  destroySubtree(objects: OneOrMore): void {
    for (const { objectId } of toList(objects)) scene.destroyObject(objectId);
  },

  /** Detaches geometries, materials or morphs. Transforms stay. */
  unloadSubtree(objects: OneOrMore, kinds: string[], done: Done = () => {}): void {
    // The set joins 'morph' and 'morphs', which mean the same. Kinds without an entry, such as
    // 'transforms', are left out.
    const types = new Set(kinds.map((kind) => DETACHED_KINDS[kind]).filter(Boolean));
    for (const leaf of getLeaves(objects)) for (const type of types) leaf.detachAsset(type);
    done();
  },
};

function toList(objects: OneOrMore): SceneItem[] {
  return Array.isArray(objects) ? objects : [objects];
}

/**
 * A leaf is listed once even when both it and its parent are given. Null objects add nothing.
 */
function getLeaves(objects: OneOrMore): Set<SceneObject> {
  return new Set(toList(objects).flatMap((object) => object?.getLeafObjects() ?? []));
}

function isMeshAsset(type: string): type is 'geometry' | 'material' | 'morph' {
  return type === 'geometry' || type === 'material' || type === 'morph';
}

function requestAsset(assetId: string, type: AssetType, targets: Target[], done: Done): void {
  // Equal counters mean that no request is open, so this one begins a new batch. The counter must
  // rise before `getAsset`, which may answer at once.
  if (batch.requested === batch.answered) events.fire('graph.assetAttach.start');
  batch.requested++;
  assets.getAsset(assetId, type, (asset) => {
    // Attached before the events fire, so that listeners find the asset in place.
    if (asset) attach(assetId, type, asset, targets);
    batch.answered++;
    events.fire('graph.assetAttach.progress', {
      assetId,
      targetObjects: targets,
      assetType: type,
      nullAsset: !asset,
    });
    const attachedIds = (batch.attachedIds[type] ??= []);
    if (asset) attachedIds.push(assetId);
    if (batch.answered === batch.requested) {
      // The batch is reset before the event, so a listener that requests more assets begins a new
      // batch and doesn't change this summary.
      const summary = batch.attachedIds;
      Object.assign(batch, { requested: 0, answered: 0, attachedIds: {} });
      events.fire('graph.assetAttach.finish', summary);
    }
    // Last of all, since `done` may request the next stage, which must not be counted into the
    // batch that has just ended.
    done();
  });
}

/** Some targets may have gone meanwhile, or have been served by another request. */
function attach(assetId: string, type: AssetType, asset: any, targets: Target[]): void {
  if (type === 'transform') {
    for (const object of targets as SceneItem[]) {
      // Compared by identity, as a new object may have taken the id in the meantime.
      if (scene.objects[object.objectId] !== object) continue;
      object.setTransform(asset);
      object.transformAssetAttached = true;
    }
    return;
  }
  const open = (targets as Renderable[]).filter(
    (renderable) => renderable.isAttached() && !renderable[`${type}Attached`],
  );
  // Each mesh gives back one use when it detaches the asset; the request has counted one for all.
  if (!open.length) assets.putAsset(assetId);
  // With three open meshes this asks twice more, which makes three uses together with the
  // request's own.
  open.slice(1).forEach(() => assets.getAsset(assetId, type));
  for (const renderable of open) renderable.attachAsset(type, asset);
}
