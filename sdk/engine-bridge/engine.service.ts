import { inject, Injectable } from '@angular/core';
import { EMPTY, filter, Observable, of, take } from 'rxjs';
import { EngineEvent, EngineEventName } from './engine-event';
import {
  Boundary,
  CameraRecord,
  EngineChapter,
  EventPayloads,
  PickResult,
  PostProcessingEffect,
  SceneItem,
} from './engine-types';
import { findCanvas } from './find-canvas';
import { GraphUtils } from './graph/graph-utils';
import { GraphService } from './graph/graph.service';
import { TreeGraph, TreeGraphNode } from './graph/tree-graph';
import { ElectionRules, ViewTreeAccessors } from './graph/view-graph';

type Flags = Record<string, boolean>;

/** For the rest of a group, in ms. */
const LONGEST_WAIT = 5000;

/** How a chapter wants its view graph. */
export interface GraphConfig {
  trim: boolean;
  terminal?: string[];
  root?: { children: string[]; replace: boolean };
  connect?: Record<string, unknown>;
  nodes?: unknown[];
}

/** The app's road to the engine. Keeps nothing of its own. */
@Injectable({ providedIn: 'root' })
export class EngineService {
  private readonly graphService = inject(GraphService);
  private readonly streams = new Map(
    Object.values(EngineEvent).map((name) => [name, createStream(name)]),
  );

  getCanvas(): HTMLCanvasElement {
    return findCanvas();
  }

  // Events

  /** Each subscription is a listener of its own. */
  getEvent<T extends EngineEventName>(name: T): Observable<EventPayloads[T]> {
    return this.streams.get(name)! as Observable<EventPayloads[T]>;
  }

  fireEvent<T extends EngineEventName>(name: T, payload?: EventPayloads[T]): void {
    Orvex.events.fire(name, payload);
  }

  /** Whether anybody listens, embedding pages included. */
  isHeard(name: EngineEventName): boolean {
    return Orvex.events.channels.some((handlers) => !!handlers.get(name)?.length);
  }

  // Objects

  getRootObjects(): SceneItem[] {
    return Orvex.scene.rootObjects;
  }
  getAllSceneObjects(): Record<string, SceneItem> {
    return Orvex.scene.objects;
  }
  getObjects(nodeId: string): string[] {
    return Orvex.scene.objects[nodeId] ? [nodeId] : [];
  }
  getLeafObjects(nodeId: string): string[] {
    return (Orvex.scene.objects[nodeId]?.getLeafObjects() ?? []).map(({ objectId }) => objectId);
  }
  /** Without an id, all leaves of the scene. */
  getLeaves(objectId?: string): string[] {
    return Orvex.scene.getLeaves(objectId);
  }
  getVisibleLeaves(): string[] {
    return Orvex.scene.getEnabledLeaves();
  }

  getSceneBoundary(): Boundary {
    return Orvex.scene.getBoundary();
  }
  getObjectBoundary(objectId: string): Boundary | undefined {
    return Orvex.scene.objects[objectId]?.boundary;
  }
  getBoundaryFromObjects(objectIds: string[]): Boundary {
    return Orvex.scene.getBoundary({ objectIds, clipped: true });
  }
  getObjectLoaded(objectId: string): boolean {
    const boundary = this.getObjectBoundary(objectId);
    return !!boundary && Object.values(boundary).every(Number.isFinite);
  }
  /**
   * A structure that shows for the first time is still loading, and nobody knows yet where it lies. Of a group, parts may have
   * come before, and others may never come.
   */
  awaitPlace(objectId: string): Observable<unknown> {
    const object = this.getAllSceneObjects()[objectId];
    const isPlaced = () => this.getObjectLoaded(objectId);
    const isThere = (leaf: SceneItem) =>
      this.getObjectLoaded(leaf.objectId) || this.isMissing(leaf);
    const isWhole = () => object.getLeafObjects().every((leaf) => !leaf.isSeen() || isThere(leaf));
    if (!object || (isPlaced() && isWhole())) return of(true);
    if (!object.isSeen()) return EMPTY;
    const end = performance.now() + LONGEST_WAIT;
    return this.getEvent(EngineEvent.Tick).pipe(
      filter(() => object.isVisible() && isPlaced() && (isWhole() || performance.now() > end)),
      take(1),
    );
  }

  private isMissing(object: SceneItem): boolean {
    const { assets, scene } = Orvex;
    const wanted = scene.graph.gatherAssetIdsFromObject([object]);
    return Object.values(wanted).some((targetsById) =>
      Object.keys(targetsById).some((assetId) => assets.nullAssets[assetId]),
    );
  }

  /** Finds what people mean there: what is solid, also through what has faded before it. */
  pickScene({ x, y, rayPick }: { x: number; y: number; rayPick?: boolean }): PickResult | null {
    return toPagePixels(Orvex.renderer.pick.pick(x, y, { rayPick, throughFaded: true }));
  }

  transformObject(objectId: string, transform: Parameters<SceneItem['setTransform']>[0]): void {
    const object = Orvex.scene.objects[objectId];
    if (object) object.setTransform(transform);
    else console.error(`Scene object not found: '${objectId}'`);
  }

  toggleNodes(nodeIds: string[], on: boolean): void {
    const objectIds = nodeIds.flatMap((id) => this.getObjects(id));
    this.setNodesVisible(Object.fromEntries(objectIds.map((id) => [id, on])));
  }

  /** With `replace`, objects that the map lacks are hidden. */
  setNodesVisible(objects: Flags, replace = false): void {
    Orvex.scene.setEnabledObjects({ objects: { ...objects }, replace, fetchAssets: true });
  }

  setNodesPickable(pickable: Flags): void {
    for (const [id, isPickable] of Object.entries(pickable)) {
      for (const leaf of Orvex.scene.objects[id]?.getLeafObjects() ?? []) {
        leaf.setPickable(isPickable);
      }
    }
  }

  /** Whether clipping planes cut these structures. */
  setNodesClippable(nodeIds: readonly string[], isClippable: boolean): void {
    for (const id of nodeIds) {
      for (const leaf of Orvex.scene.objects[id]?.getLeafObjects() ?? []) {
        leaf.setClippable(isClippable);
      }
    }
  }

  /** As long as they are the latest ones, presses go through these leaves, also where nothing lies behind. */
  setPickedThrough(objectIds: readonly string[]): void {
    const passed = new Set(objectIds);
    for (const object of Object.values(Orvex.scene.objects)) {
      if (!(object instanceof Orvex.scene.Object)) continue;
      object.propertiesNode?.setPicking(object.pickable && !passed.has(object.objectId));
    }
  }

  /** Keeps the objects whose name contains the text, and the groups around them. The engine's stay as they are. */
  filterObjects(objects: readonly SceneItem[], text: string): SceneItem[] {
    return objects.flatMap((object) => {
      if (object instanceof Orvex.scene.Object) {
        return object.displayName?.toLowerCase().includes(text) ? [object] : [];
      }
      const members = this.filterObjects(object.objects, text);
      return members.length ? [{ ...object, objects: members } as SceneItem] : [];
    });
  }

  setGraphState(properties: Parameters<typeof Orvex.scene.setObjectProperties>[0]): void {
    Orvex.scene.setObjectProperties(properties);
  }

  /** The point of a triangle in the world, or the origin where there is no such triangle. */
  barycentricToWorld(
    objectId: string,
    primitiveIndex: number,
    barycentric: ArrayLike<number>,
    renderableIndex = 0,
  ): number[] {
    const object = Orvex.scene.objects[objectId] as ReturnType<SceneItem['getLeafObjects']>[0];
    const point = object.barycentricToWorldSpace(
      renderableIndex,
      primitiveIndex,
      barycentric,
      new Float32Array([NaN, NaN, NaN]) as unknown as Parameters<
        typeof object.barycentricToWorldSpace
      >[3],
    );
    return Array.from(point).every(Number.isFinite) ? Array.from(point) : [0, 0, 0];
  }

  // Layers: what lies deeper is drawn first

  setObjectLayer(objectId: string, layer: number): void {
    const object = Orvex.scene.objects[objectId];
    if (!object) return;
    object.layer = layer;
    if ('renderables' in object) object.renderables.forEach((part) => part.setLayer(layer));
  }

  /** How deep each object lies in the scene's box, by its present layer. */
  getObjectLayerValues(objectIds: string[]): Record<number, { nodeId: string; value: number }[]> {
    const scene = this.getSceneBoundary();
    const values: Record<number, { nodeId: string; value: number }[]> = {};
    for (const nodeId of objectIds) {
      const object = Orvex.scene.objects[nodeId];
      if (!object) continue;
      const { boundary, layer = 0 } = object;
      const value = Math.min(
        boundary.xmin - scene.xmin,
        scene.xmax - boundary.xmax,
        2 * (boundary.ymin - scene.ymin),
        2 * (scene.ymax - boundary.ymax),
        boundary.zmin - scene.zmin,
        scene.zmax - boundary.zmax,
      );
      (values[layer] ??= []).push({ nodeId, value });
    }
    return values;
  }

  // Graphs

  getSceneGraph(objects: readonly { objectId: string; objects?: any[] }[]): TreeGraph {
    const graph = GraphUtils.createGraphFromSrc(objects, 'objectId', 'objects', ViewTreeAccessors);
    this.graphService.settleGroups(graph, ElectionRules);
    return graph;
  }

  /** What the map shows. Without `prune`, everything. Roots named so give way to what is in them. */
  createViewGraph(visibility: Flags, prune = true, keepRoots = false): TreeGraph {
    const roots = this.getRootObjects();
    const objects: { objectId: string; objects?: any[] }[] = prune
      ? GraphUtils.pruneHiddenObjects(roots, visibility)
      : roots;
    const isDissolved = (objectId: string) => !keepRoots && objectId.includes('-root');
    const tops = objects.flatMap((object) =>
      isDissolved(object.objectId) ? (object.objects ?? []) : [object],
    );
    return this.getSceneGraph(tops);
  }

  getNode(graph: TreeGraph, id: string): TreeGraphNode | null {
    return GraphUtils.getNode(graph, id);
  }

  /** Brings the assets of the node's objects. */
  loadGraphObject(nodeId: string): Observable<true> {
    return new Observable((subscriber) => {
      const objects = this.getObjects(nodeId).map((id) => Orvex.scene.objects[id]);
      Orvex.scene.graph.attachAssetSetsToSubtree(objects, null, (_types, _stage, isLast) => {
        if (!isLast) return;
        subscriber.next(true);
        subscriber.complete();
      });
    });
  }

  /** Whether something that is switched on is still on its way. */
  isAwaitingAssets(): boolean {
    const { assets, scene } = Orvex;
    if (assets.textures.late) return true;
    const isLoading = (assetId: string) => assets.loadedAssets[assetId] === 'LOADING';
    // Mostly nothing is. What thousands of objects need takes long to gather.
    if (!Object.keys(assets.loadedAssets).some(isLoading)) return false;
    const wanted = scene.graph.gatherAssetIdsFromObject(Object.values(scene.enabledObjects));
    return Object.values(wanted).some((targetsById) => Object.keys(targetsById).some(isLoading));
  }

  getAssetNamespaces(): string[] {
    return [...new Set(Object.keys(Orvex.assets.loadedAssets).map((id) => id.split('/')[0]))];
  }

  // Chapters

  getChapter(chapterId: string): EngineChapter | null {
    return this.getActiveChapters().find(({ id }) => id === chapterId) ?? null;
  }
  getActiveChapters(): EngineChapter[] {
    return Orvex.timeline.activeRoot?._chapters ?? [];
  }
  getChapterGraphConfig(): GraphConfig {
    return { trim: true, ...(Orvex.timeline.activeRoot?._nowBranch?.graph as object) };
  }

  // Picture

  getCameraLookAt(): CameraRecord {
    return Orvex.renderer.camera.getLookAt();
  }
  setProperties(values: Record<string, unknown>): void {
    Orvex.properties.set(values);
  }
  getDefaultProperties(): Record<string, any> {
    return Orvex.properties.getDefaults();
  }
  setTransparencyMode(mode: string): void {
    Orvex.renderer.setTransparencyMode(mode);
  }
  setPostProcessingEnabled(isOn: boolean): void {
    const { postprocess } = Orvex.renderer;
    if (isOn) postprocess.enable();
    else postprocess.disable();
  }
  setPostProcessingFeatures(effects: PostProcessingEffect[]): void {
    Orvex.renderer.postprocess.show(effects);
  }

  enableAnimation(): void {
    Orvex.timeline.enableAnimation();
  }
  /** Holds what flows on while a chapter rests, until something plays again. */
  pauseFreeAnimations(): void {
    if (!Orvex.timeline.playfree) return;
    Orvex.timeline.pauseFreeAnimations();
    Orvex.events.once('timeline.played', () => Orvex.timeline.playFreeAnimations());
  }
  enableRender(): void {
    Orvex.renderer.enableRender();
  }
  canIRender(): boolean {
    return Orvex.renderer.canIRender();
  }

  // Lights

  /** Lights the scene with this library alone, once it is loaded. */
  enableLightLib(libraryId: string): void {
    const lightIds = Orvex.assets.lights.lightIds[libraryId];
    if (!lightIds) return;
    Orvex.renderer.lights.clearEnabled();
    Orvex.renderer.lights.setEnabled(Object.fromEntries(lightIds.map((id) => [id, true])));
  }

  /** The chapter's own record may be in use elsewhere, in an undo step for one. */
  setBranchLights(chapterId: string, libraryId: string): void {
    const chapter = this.getChapter(chapterId);
    const { libraries = [], lights = [] } = chapter?.lights ?? {};
    if (!chapter || libraries[0] === libraryId) return;
    chapter.lights = { libraries: [libraryId, ...libraries.slice(1)], lights };
    this.enableLightLib(libraryId);
  }

  loadLightLib(libraryId: string): Promise<string> {
    return new Promise((resolve, reject) => {
      Orvex.assets.getAssetLibrary('light', 'lights', libraryId, 'outline', {}, () => {
        if (Array.isArray(Orvex.assets.lights.lightIds[libraryId])) resolve(libraryId);
        else reject(new Error(`Light library not found: ${libraryId}`));
      });
    });
  }
}

function createStream(name: EngineEventName): Observable<unknown> {
  const isPick = name === EngineEvent.PickPicked;
  return new Observable((subscriber) => {
    const listener = (payload: unknown) =>
      subscriber.next(isPick ? toPagePixels(payload as PickResult) : payload);
    Orvex.events.on(name, listener);
    return () => Orvex.events.off(name, listener);
  });
}

/** The engine says which of the points that it draws was hit: screens can show several on each pixel of the page. */
export function toPagePixels<T extends PickResult | null>(hit: T): T {
  if (!hit?.canvasPos) return hit;
  const density = Orvex.renderer.getScene().engine.canvas.resolutionScaling;
  return { ...hit, canvasPos: hit.canvasPos.map((place) => place / density) };
}
