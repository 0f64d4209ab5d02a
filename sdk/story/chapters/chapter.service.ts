/*
 * Translates between the engine's chapters and the app's. Reading merges two sources: the chapter
 * as the engine holds it, and the story's record at the same index. Writing serializes a chapter
 * into a new branch of the active root, which is rebuilt at once. The service keeps no chapters
 * itself, so a root must be active before one is added or removed. Parts of a chapter that was
 * read, such as its media, are still the engine's own objects, and changing them changes the
 * engine's.
 */
import { inject, Injectable } from '@angular/core';
import { EngineChapter } from '../../engine-bridge/engine-types';
import { GraphUtils } from '../../engine-bridge/graph/graph-utils';
import { NodeStateDefaults } from '../../engine-bridge/graph/node-state-defaults';
import { GradientBackground } from '../../shell/colors/gradient-background';
import { ExportType } from '../../shell/environment/enums';
import { makeId } from '../../shell/ids/make-id';
import { AnimationService } from '../animation/animation.service';
import { AnnotationRecord, EngineHotspot, HotspotTheme } from '../labels/engine-hotspot';
import { LabelService } from '../labels/label.service';
import { LabelTheme } from '../labels/story-label';
import { ChapterRecord, ModuleRecord } from '../load/module-record';
import { SerializeChapterService } from '../writer/serialize-chapter.service';
import { DefaultClipping, sanitizeClippingPlanes } from './chapter-clipping';
import { makeChapterIdMap } from './chapter-id-map';
import { groupHotspots } from './group-hotspots';
import {
  ChapterCamera,
  ChapterUI,
  ChapterVisibilityLayers,
  StoryChapter,
  TimelineMapEntry,
} from './story-chapter';
import { buildVisibilityLayers } from './visibility-layers';

/** What the app keeps in the record of a chapter. Many records lack most of it. */
type StoredChapter = ChapterRecord &
  Partial<
    Pick<StoryChapter, 'transitions' | 'legend' | 'contentBlocks' | 'quizQuestions' | 'thumbnails'>
  > & {
    /**
     * Either a list of three numbers or a point; `readCamera` makes a point of both.
     */
    cameraRotationCenter?: number[] | ChapterCamera['rotationCenter'];
    /**
     * Only the source is stored. The current layers are worked out anew on reading, from what the
     * chapter shows.
     */
    visibilityLayers?: ChapterVisibilityLayers['src'];
  };
type StoredLocation = { rotationCenter?: unknown };

/** Turns the engine's chapters into the app's, and keeps the engine's list of chapters. */
@Injectable({ providedIn: 'root' })
export class ChapterService {
  private readonly animationService = inject(AnimationService);
  private readonly chapterSerializer = inject(SerializeChapterService);
  private readonly labelService = inject(LabelService);

  /** The first position is 0. */
  addChapterToEngine(chapter: StoryChapter, position: number): EngineChapter {
    const { colorRecipes, rootObjects } = Orvex.scene;
    const nodeState = NodeStateDefaults(colorRecipes.getRecipes());
    // The graph is made afresh from the scene's objects for each call, with node defaults that
    // depend on the colour recipes there are.
    const graph = GraphUtils.createGraphFromSrc(rootObjects, 'objectId', 'objects', nodeState);
    const chapterIds = makeChapterIdMap([chapter], false);
    const record = this.chapterSerializer.serializeChapter(graph, chapter, {}, [], chapterIds);
    // The chapter's own synchronization replaces the one in the serialized record. It is cloned so
    // that the engine and the app don't share it.
    const engineChapter = new Orvex.timeline.BranchTimeline({
      ...record,
      synchronization: structuredClone(chapter.synchronization),
    });
    Orvex.timeline.activeRoot!.addChapter(engineChapter, { rebuild: true, position });
    return engineChapter;
  }

  removeChapterFromEngine({ id }: StoryChapter): void {
    const root = Orvex.timeline.activeRoot!;
    // An id that isn't in the list removes nothing, but the root is rebuilt all the same. The
    // build has to come second, as the queue follows from this list.
    root._chapters = root._chapters.filter((chapter) => chapter.id !== id);
    root.build();
  }

  /** The copy is as ready as the chapter that is there: its assets are the same. */
  copyChapter(chapter: StoryChapter, id: string): StoryChapter {
    // The clone is a plain object, and the constructor makes a StoryChapter of it again. The
    // constructor also resets `readyState`, so that can only be set afterwards.
    const copy = new StoryChapter(structuredClone({ ...chapter }));
    // Labels get new ids, as both chapters may be in one story. Questions keep theirs and only
    // move to the new chapter.
    return Object.assign(copy, {
      id,
      labels: copy.labels.map((label) => ({ ...label, id: makeId('label'), chapterId: id })),
      quizQuestions: copy.quizQuestions.map((question) => ({ ...question, chapterId: id })),
      readyState: { model: true, animation: true },
    });
  }

  /** Null while no story is open. */
  getCurrentChapterId(): string | null {
    // Also null while the root has no current branch.
    return Orvex.timeline.activeRoot?._nowBranch?.id ?? null;
  }

  /** The engine knows what it plays. The rest stands only in the record, at the same index. */
  fromOrvexChapter(
    story: ModuleRecord,
    type: ExportType,
    engineChapter: EngineChapter,
    index: number,
  ): StoryChapter {
    // Without a record at this index, the members that are read from it fall back to the engine,
    // the story or an empty value.
    const record: StoredChapter = story.chapters?.[index] ?? {};
    // An empty id is replaced too. Labels and questions are given this id, so they match the
    // chapter.
    const id = engineChapter.id || makeId('chapter');
    const timelineMap = Object.values(engineChapter.maps).map((map) =>
      this.animationService.fromEngineTimelineMap(map),
    );
    const { background, clippingPlanes, media } = engineChapter;
    const showObjects = readObjectList(record, story, 'showObjects');
    // Written into the engine's own records, which the chapter then shares. Only a missing or null
    // language is filled in.
    for (const { data } of Object.values(media)) data['lang'] ??= 'en';

    // Members that are undefined here keep the defaults of StoryChapter. Those handed over
    // straight from `engineChapter` stay shared with the engine; the lights are cloned.
    return new StoryChapter({
      id,
      info: engineChapter.info,
      ...this.readHotspots(story, type, engineChapter, index, id),
      colorRecipeObjects: record.colorRecipeObjects,
      synchronization: engineChapter.synchronization,
      background: GradientBackground.deserialize(background),
      lights: structuredClone(engineChapter.lights),
      timelineMap,
      camera: readCamera(engineChapter.camera, record.cameraRotationCenter),
      transitions: { ...record.transitions },
      properties: engineChapter.properties,
      customData: engineChapter.customData,
      clippingPlanes: isEmpty(clippingPlanes)
        ? DefaultClipping
        : sanitizeClippingPlanes(clippingPlanes),
      ui: isEmpty(engineChapter.ui) ? this.createUI(engineChapter, timelineMap) : engineChapter.ui,
      graph: engineChapter.graph,
      viewModes: engineChapter.viewModes,
      transparencyMode: record.transparencyMode || engineChapter.transparencyMode,
      effects: engineChapter.effects,
      environment: { ...(record.environment ?? readEnvironment(record)) },
      pickThroughObjects: readObjectList(record, story, 'pickThroughObjects'),
      showObjects,
      options: engineChapter.options,
      media,
      legend: [...(record.legend ?? [])],
      visibilityLayers: buildVisibilityLayers(record.visibilityLayers, showObjects),
      contentBlocks: [...(record.contentBlocks ?? [])],
      quizQuestions: (record.quizQuestions ?? []).map((question) => ({
        ...question,
        chapterId: id,
      })),
      thumbnails: record.thumbnails,
    });
  }

  getChapterTweenStates({ timelineMap }: StoryChapter): string[] {
    // An id that occurs twice is listed once, at its first place: beat, dummy, beat gives just
    // beat.
    const ids = timelineMap.map(({ data }) => data.timeline);
    return [...new Set(ids)].filter((id) => id !== 'dummy');
  }

  getChapterLightLibraries({ lights }: StoryChapter): string[] {
    return (lights?.libraries ?? []).filter((id) => id !== 'default');
  }

  getChapterReflectionLibraries({ environment }: StoryChapter): string[] {
    const files = [...(environment.lightMap ?? []), ...(environment.reflectionMap ?? [])];
    // The id is the name up to its first dot, so `hall.env` and `hall.low.env` both give `hall`,
    // once.
    return [...new Set(files.map((file) => file.split('.')[0]))];
  }

  /** Most hotspots are labels. The others are kept, so that nothing is lost when the story is written. */
  private readHotspots(
    story: ModuleRecord,
    type: ExportType,
    engineChapter: EngineChapter,
    index: number,
    id: string,
  ): Pick<StoryChapter, 'labels' | 'hotspots'> {
    const records = engineChapter.hotspots as EngineHotspot[];
    const others = records.filter(
      (record) => !this.labelService.filterHotspot(story, engineChapter, record),
    );
    // Compares by identity, so a record is either a label or one of the others, and both lists
    // keep the order of the story.
    const labels = records.filter((record) => !others.includes(record));
    for (const record of labels) {
      // Fills in a missing or empty theme on the engine's record itself. This has to happen before
      // the records are turned into labels below.
      record.theme ||=
        type === ExportType.Module ? HotspotTheme.studioNext : HotspotTheme.classicHotspot;
    }
    const annotations = engineChapter.annotations as AnnotationRecord[];
    // Annotations come first. A group holds one or two records, so `second` is undefined for a
    // label with a single state.
    return {
      labels: [
        ...annotations.map((record) =>
          this.labelService.deserializeAnnotation(record, { id }, LabelTheme.Annotation),
        ),
        ...groupHotspots(labels).map(([first, second]) =>
          this.labelService.deserializeHotspots(story, { id }, index, first, second),
        ),
      ],
      hotspots: others,
    };
  }

  private createUI({ animation }: EngineChapter, timelineMap: TimelineMapEntry[]): ChapterUI {
    const isAnimated = this.animationService.isChapterAnimated({ timelineMap });
    // Without animation the count is 0 even if the chapter is set to loop; otherwise it is -1 for
    // a loop and 1 for a single run.
    return { play: { count: !isAnimated ? 0 : animation.loop ? -1 : 1 } };
  }
}

/**
 * Needs an object: null or undefined would throw.
 */
function isEmpty(record: object): boolean {
  return !Object.keys(record).length;
}

/** A story may have one list for all its chapters. */
function readObjectList(
  chapter: ChapterRecord,
  story: ModuleRecord,
  list: 'showObjects' | 'pickThroughObjects',
): Record<string, boolean> {
  // The chapter's list replaces the story's as a whole, even when it is empty; the two are never
  // merged. With neither, the result is an empty object.
  return { ...(chapter[list] ?? story[list]) };
}

/** Older stories name the files in the chapter itself. */
function readEnvironment({ reflectionMap, lightMap }: StoredChapter): StoryChapter['environment'] {
  // Leaves out a member that isn't there instead of setting it to undefined.
  return { ...(reflectionMap && { reflectionMap }), ...(lightMap && { lightMap }) };
}

/** The location never holds the centre itself. */
function readCamera(
  camera: EngineChapter['camera'],
  recordedCenter: StoredChapter['cameraRotationCenter'],
): ChapterCamera {
  // Works on a clone, because the delete below would otherwise change the engine's camera.
  const { rotationCenter, ...copy } = structuredClone(camera);
  // A centre in the chapter's record wins over the one the engine holds.
  const center = recordedCenter ?? rotationCenter;
  if (copy.location) delete (copy.location as StoredLocation).rotationCenter;
  // The list [1, 2, 3] becomes x 1, y 2, z 3. A point is passed on as it is, and without a centre
  // the member is left out.
  const [x, y, z] = Array.isArray(center) ? center : [];
  return {
    ...(copy as ChapterCamera),
    ...(center && { rotationCenter: Array.isArray(center) ? { x, y, z } : center }),
  };
}
