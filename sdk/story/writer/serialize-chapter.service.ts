/*
 * Turns a chapter as the app holds it into the record that a story stores. serializeChapter leads
 * the way: it looks up thumbnails, questions and particle systems in the store and has readObjects
 * gather the visibility and paint of the objects. The visibility is cut down to few entries and
 * parted into the chapter's lists. The paint is cut down likewise and laid over what else the
 * chapter says of its objects.
 */
import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { isShownAtStart } from '../../engine-bridge/graph/inherited-values';
import { TreeGraph } from '../../engine-bridge/graph/tree-graph';
import { getAllNodeState } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { NodeState } from '../../engine-bridge/nodes/node-state';
import { PaintRecipe } from '../../engine-bridge/paint/paint-recipe';
import {
  getAssignedParticleSystems,
  getParticleSystems,
} from '../../engine-bridge/particles/engine-particles.selectors';
import { GradientBackground } from '../../shell/colors/gradient-background';
import { ChapterCamera, StoryChapter } from '../chapters/story-chapter';
import { EngineHotspot } from '../labels/engine-hotspot';
import { ErrandData } from '../labels/errand-actions';
import { LabelService } from '../labels/label.service';
import { StoryLabel } from '../labels/story-label';
import { ChapterRecord } from '../load/module-record';
import { getRegisteredThumbnails } from '../pictures/story-thumbnails.selectors';
import { getQuizQuestionsByChapter } from '../quiz/quiz.selectors';
import { calcMinimumGraphSync, GraphSync } from './minimum-graph-sync';
import { calcMinimumPaintState } from './minimum-paint';

type Flags = Record<string, boolean>;
type IdMap = Record<string, string>;

const LABEL_LAYOUT = 'annotations.layout.type';
const OWN_LABEL_LAYOUT = 'draggable';
/** Of these the app has its own states. */
const CHANGEABLE = new Set([
  ...['shown', 'selected', 'pickable'],
  ...['tintColor', 'saturation', 'contrast', 'brightness', 'opacity', 'steady'],
]);

/** Writes chapters as stories store them. */
@Injectable({ providedIn: 'root' })
export class SerializeChapterService {
  private readonly labelService = inject(LabelService);
  private readonly store = inject(Store);

  readonly calcMinimumPaintState = calcMinimumPaintState;

  /** The ids are those of the written story. */
  getMinimumGraphSync(graph: TreeGraph, objectStates: GraphSync, idMap: IdMap): GraphSync {
    const recipes = Orvex.scene.colorRecipes.getRecipes();
    // Ids are switched only after the calculation, since the graph and the states go by the old
    // ones.
    const entries = Object.entries(calcMinimumGraphSync(graph, objectStates, recipes));
    return Object.fromEntries(
      entries.map(([id, entry]) => [this.switchNamespace(id, idMap), entry]),
    );
  }

  /** Parts the entries into the lists that a chapter has for them. */
  convertGraphSync(entries: GraphSync) {
    const showObjects: Flags = {};
    const selectObjects: Flags = {};
    const pickThroughObjects: Flags = {};
    const synchronization: GraphSync = {};
    for (const [id, { shown, selected, pickable, ...others }] of Object.entries(entries)) {
      // Comparing with undefined keeps false values, which can be exceptions to what a group says.
      // pickable is turned round: { shown: false, pickable: true } gives false in showObjects,
      // false in pickThroughObjects and nothing in synchronization.
      if (shown !== undefined) showObjects[id] = !!shown;
      if (selected !== undefined) selectObjects[id] = !!selected;
      if (pickable !== undefined) pickThroughObjects[id] = !pickable;
      if (Object.keys(others).length) synchronization[id] = others;
    }
    return { showObjects, selectObjects, pickThroughObjects, synchronization };
  }

  switchNamespace(id: string, idMap: IdMap): string {
    return Object.hasOwn(idMap, id) ? idMap[id] : id;
  }

  serializeProperties({ properties }: StoryChapter): Record<string, unknown> {
    // The layout comes from the engine's present properties, not from the chapter. The default one
    // is not added.
    const layout = Orvex.properties.properties[LABEL_LAYOUT] ?? OWN_LABEL_LAYOUT;
    return { ...properties, ...(layout !== OWN_LABEL_LAYOUT && { [LABEL_LAYOUT]: layout }) };
  }

  /** Those that are no labels come first. With them comes what the flights of the labels need. */
  serializeHotspots(
    { id, camera, hotspots: others }: StoryChapter,
    labels: readonly StoryLabel[],
  ): { hotspots: EngineHotspot[]; data: ErrandData } {
    // The hotspots of the labels are pushed onto this list, so without a copy the chapter's own
    // would grow with each call.
    const hotspots = structuredClone(others);
    const data: ErrandData = {};
    for (const label of labels.filter(({ chapterId }) => chapterId === id)) {
      // hotspots.length tells a label the position of its first hotspot: after 2 others the first
      // label gets 2, and if that writes 3, the next gets 5.
      const written = this.labelService.serializeLabel(label, hotspots.length, camera.action);
      hotspots.push(...written.hotspots);
      Object.assign(data, written.data);
    }
    return { hotspots, data };
  }

  serializeMedia({ media }: StoryChapter): Record<string, object> | null {
    const clips = Object.entries(media);
    return clips.length
      ? Object.fromEntries(clips.map(([key, { data }]) => [key, structuredClone(data)]))
      : null;
  }

  serializeBackground({ background }: StoryChapter): GradientBackground | object {
    if (!background) return {};
    const { colors, gradientType, colorStops } = background;
    return new GradientBackground([...colors], gradientType, [...colorStops]);
  }

  serializeUI({ ui }: StoryChapter): StoryChapter['ui'] {
    return Object.keys(ui).length ? ui : { play: { count: 1 } };
  }

  /** Keeps what the written scene holds. The chapter is to begin with as many layers peeled off as it has now. */
  serializeVisibilityLayers(
    { visibilityLayers: { src, current } }: StoryChapter,
    graph: TreeGraph,
    { visible, peeled }: ReturnType<SerializeChapterService['readObjects']>,
  ): StoryChapter['visibilityLayers']['src'] {
    if (!src.layers) return { ...src };
    // Layers in which nothing is to be shown drop out first, so the index below doesn't count
    // them.
    const objectsByLayer = (current.layers ?? [])
      .map(({ objectIds }) => objectIds.filter((id) => visible[id]?.shown))
      .filter((objectIds) => objectIds.length);
    // Structures that people have brought back must not bring back all.
    const last = objectsByLayer.findLastIndex((ids) => ids.some((id) => peeled.has(id)));
    const layers = src.layers.map(({ name, objectIds }) => ({
      name,
      objectIds: objectIds.filter((id) => id in graph.nodes),
    }));
    // One peeled object is enough for its layer to count. If the last such layer is at 1,
    // initIndex is 2; if there is none, findLastIndex gives -1 and initIndex is 0.
    return {
      layers: layers.filter(({ objectIds }) => objectIds.length),
      initIndex: last + 1,
    };
  }

  /** The engine gives the ids anew. */
  serializeTimelineMap({ timelineMap }: StoryChapter) {
    return timelineMap.map((entry) => copyWithout(entry, 'id'));
  }

  /** The chapter must have records of its objects in the store. */
  serializeChapter(
    graph: TreeGraph,
    chapter: StoryChapter,
    idMap: IdMap,
    labels: readonly StoryLabel[],
    chapterIdMap: IdMap,
  ): ChapterRecord {
    // Unlike switchNamespace this has no fallback: the map must have an entry for the chapter. The
    // old id is still needed to find its questions, labels and objects.
    const id = chapterIdMap[chapter.id];
    const { hotspots, data } = this.serializeHotspots(chapter, labels);
    const thumbnails = this.store.selectSnapshot(getRegisteredThumbnails);
    const picture = thumbnails.get(id) ?? thumbnails.get(chapter.id);
    const questions = this.store.selectSnapshot(getQuizQuestionsByChapter(chapter.id));
    const objects = this.readObjects(graph, chapter);
    // The record takes its lists of shown, selected and pick-through objects from here. Its
    // synchronization stands after the spread and replaces the one in flags.
    const flags = this.convertGraphSync(this.getMinimumGraphSync(graph, objects.visible, idMap));
    return {
      id,
      displayName: chapter.info.displayName,
      description: chapter.info.description,
      ...writeCamera(chapter.camera),
      background: this.serializeBackground(chapter),
      hotspots,
      clippingPlanes: {
        clips: chapter.clippingPlanes.clips,
        boundary: chapter.clippingPlanes.boundary,
      },
      ui: this.serializeUI(chapter),
      media: this.serializeMedia(chapter) as ChapterRecord['media'],
      graph: chapter.graph,
      timelineMap: this.serializeTimelineMap(chapter),
      customData: {
        ...removeErrands(chapter),
        ...data,
        particleSystems: this.readParticleSystems(chapter),
      },
      viewModes: chapter.viewModes,
      lights: chapter.lights,
      recipes: chapter.recipes ?? {},
      transparencyMode: chapter.transparencyMode ?? '',
      fallbackTransparency: chapter.fallbackTransparency ?? '',
      properties: this.serializeProperties(chapter),
      effects: chapter.effects ?? {},
      options: chapter.options,
      transitions: chapter.transitions,
      environment: chapter.environment,
      legend: chapter.legend,
      visibilityLayers: this.serializeVisibilityLayers(chapter, graph, objects),
      colorRecipeObjects: chapter.colorRecipeObjects,
      contentBlocks: chapter.contentBlocks,
      thumbnails: picture?.urls ?? null,
      quizQuestions: questions.map((question) => copyWithout(question, 'chapterId')),
      ...flags,
      synchronization: mergeEntries(
        readOtherProperties(chapter),
        this.calcMinimumPaintState(graph, objects.paints),
      ),
    } as ChapterRecord;
  }

  /** Of copies of chapters the store doesn't know. They keep their own list. */
  private readParticleSystems({ id, customData }: StoryChapter): string[] {
    // An empty assigned list counts as well: only a missing one gives way to the chapter's own.
    // Ids for which the store has no system are dropped.
    const assigned = this.store.selectSnapshot(getAssignedParticleSystems)[id];
    const systems = this.store.selectSnapshot(getParticleSystems);
    const ids = assigned ?? (customData['particleSystems'] as string[] | undefined) ?? [];
    return ids.filter((systemId) => Object.hasOwn(systems, systemId));
  }

  /** The objects as the chapter is to begin with them. */
  private readObjects(graph: TreeGraph, { id, showObjects }: StoryChapter) {
    // Without records for the chapter there are no states, and flags and paint come out as if
    // nothing were said of its objects.
    const nodes = this.store.selectSnapshot(getAllNodeState)?.[id] ?? {};
    // What the layers slider has put aside would never come back to it if it were hidden.
    const isShown = ({ objectId, shown, shownSetByTween, peeled }: NodeState) =>
      shownSetByTween ? isShownAtStart(graph, objectId, showObjects) : shown || peeled;
    const states = Object.values(nodes).filter(({ objectId }) => objectId in graph.nodes);
    // Where an animation has set the visibility, the present value doesn't count, but what
    // isShownAtStart makes of the chapter's showObjects.
    return {
      visible: Object.fromEntries(
        states.map((node) => [node.objectId, { shown: isShown(node), pickable: node.pickable }]),
      ),
      paints: Object.fromEntries(
        states.map(({ objectId, paint }) => [objectId, PaintRecipe.toEngine(paint)]),
      ),
      peeled: new Set(states.filter((node) => node.peeled).map(({ objectId }) => objectId)),
    };
  }
}

/** The engine looks for pan and centre in the camera itself. */
function writeCamera(camera: ChapterCamera): Partial<ChapterRecord> {
  // The action is also the name of the member that holds the location: a camera without an action
  // writes its location under flyTo.
  const { action = 'flyTo', ignore, location, rotationCenter, screenPan } = camera;
  // The centre goes out in two forms: as [x, y, z] among the details, and as the object itself in
  // cameraRotationCenter. The empty object only keeps the destructuring from failing when there is
  // no centre.
  const { x, y, z } = rotationCenter ?? {};
  const details = {
    ...(screenPan && { screenPan }),
    ...(rotationCenter && { rotationCenter: [x, y, z] as number[] }),
  };
  // The camera member is written only with ignore, and can stand beside the one for the location.
  // With neither ignore nor location the result is empty, even if there is a pan or a centre.
  return {
    ...(ignore && { camera: { action, ignore, ...(location && { location }), ...details } }),
    ...(location && { [action]: { ...location, ...details } }),
    ...(location && rotationCenter && { cameraRotationCenter: rotationCenter }),
  };
}

/** What the chapter says of its objects beside what people can change: back faces, recipes of colour. */
function readOtherProperties({ synchronization }: StoryChapter): GraphSync {
  // Names in CHANGEABLE are dropped here, since visibility, picking and paint are written from the
  // store and the chapter's older values could contradict them.
  const entries = Object.entries(synchronization).map(([id, properties]) => {
    const others = Object.entries(properties).filter(([name]) => !CHANGEABLE.has(name));
    return [id, Object.fromEntries(others)] as const;
  });
  return Object.fromEntries(entries.filter(([, others]) => Object.keys(others).length));
}

function mergeEntries(one: GraphSync, other: GraphSync): GraphSync {
  const merged = { ...one };
  // Where both name a property, other wins. For one id, { backfaces: true } and { opacity: 0.4 }
  // become a single entry with both, and neither argument is changed.
  for (const [id, entry] of Object.entries(other)) merged[id] = { ...one[id], ...entry };
  return merged;
}

/** The labels bring theirs anew. Those of other hotspots stay. */
function removeErrands({ customData, hotspots }: StoryChapter): Record<string, unknown> {
  // A key such as 'errand1' stays if an action of the chapter's own hotspots ends with '.errand1'.
  // The dot keeps longer names that merely end alike from matching.
  const actions = hotspots.flatMap((hotspot) => hotspot.actions ?? []);
  const isKept = (key: string) =>
    !key.startsWith('errand') || actions.some((action) => action.endsWith(`.${key}`));
  return Object.fromEntries(Object.entries(customData).filter(([key]) => isKept(key)));
}

function copyWithout<T extends object, Member extends keyof T>(
  record: T,
  member: Member,
): Omit<T, Member> {
  // Deleting from a deep copy leaves the given record whole. It has to be plain data, as
  // structuredClone throws on functions.
  const copy: Partial<T> = structuredClone(record);
  delete copy[member];
  return copy as Omit<T, Member>;
}
