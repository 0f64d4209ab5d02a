/*
 * Turns the open story back into a record, starting from a copy of the one it was opened from and
 * replacing what the app has models of. The engine gives the objects, the store gives node states,
 * labels, questions and particles, and the chapters come from the caller. The scene graph is
 * written first, since the chapters are written against it, and the libraries are gathered after
 * both. New ids for the whole record come last, if they are wanted. Nothing is changed in the
 * store or the engine.
 */
import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { GraphUtils } from '../../engine-bridge/graph/graph-utils';
import { NodeStateDefaults } from '../../engine-bridge/graph/node-state-defaults';
import { getAllNodeState } from '../../engine-bridge/nodes/engine-nodes.selectors';
import {
  getParticleSystemsList,
  getTweenParticleLookup,
} from '../../engine-bridge/particles/engine-particles.selectors';
import { TweenParticleLookupUtils } from '../../engine-bridge/particles/tween-particle-lookup-utils';
import { AnimationService } from '../animation/animation.service';
import { ChapterService } from '../chapters/chapter.service';
import { StoryChapter } from '../chapters/story-chapter';
import { getLabels } from '../labels/labels.selectors';
import { ModuleRecord } from '../load/module-record';
import { renamespaceStory } from '../merge/renamespace-records';
import { getQuizSettings, getStoryQuestions } from '../quiz/quiz.selectors';
import { serializeObjects, TrimMap } from './scene-object-serializer';
import { SerializeChapterService } from './serialize-chapter.service';
import { StoryExportOptions } from './story-export-options';
import { keepForgottenMembers, keepUnreadMembers } from './unread-members';

/**
 * From an old id to the one that takes its place.
 */
type IdMap = Record<string, string>;

/** Writes the open story as stories are stored: the least that brings back what there is now. */
@Injectable({ providedIn: 'root' })
export class SerializeModuleService {
  private readonly animationService = inject(AnimationService);
  private readonly chapterSerializer = inject(SerializeChapterService);
  private readonly chapterService = inject(ChapterService);
  private readonly store = inject(Store);

  /** Several chapters are a tour, which has controls of its own. */
  serializeUI({ ui, chapters = [] }: ModuleRecord): object {
    // These win over the same members of the base. With a single chapter, `false` is spread, which
    // adds nothing, and `ui` stays as it was.
    const tour = { scrubber: false, playPause: false, tour: { chapters: true } };
    return { ...ui, ...(chapters.length > 1 && tour) };
  }

  serializeAnimation(chapter: StoryChapter): object {
    if (!this.animationService.isChapterAnimated(chapter)) return {};
    const { loop, timelineMap } = chapter;
    // Starts where the first entry of the timeline map starts, so an animated chapter must have
    // one. A `loop` that was never set counts as true; only an explicit `false` ends it.
    return { startTime: timelineMap[0].start, loop: loop !== false, numChapters: 1 };
  }

  /** What the active planes cut away. */
  getClippedObjects(): TrimMap {
    const { renderer, scene } = Orvex;
    if (!renderer.clip.getActiveClips().length) return {};
    const isClipped = (id: string) => {
      const object = scene.objects[id];
      // Not every object has this flag, hence the test for it before it is read.
      return 'culledByClip' in object && object.culledByClip;
    };
    return mark(scene.getLeaves().filter(isClipped));
  }

  /**
   * An object is trimmed if either rule names it. An option that is off spreads `false` or
   * `undefined`, and so adds nothing.
   */
  generateTrimObjectMap({ graph: { hidden, clipped } }: StoryExportOptions): TrimMap {
    return {
      ...(hidden && this.getHiddenObjects()),
      ...(clipped && this.getClippedObjects()),
    };
  }

  /** There must be at least one chapter. `base` gives whatever the app has no models of. */
  serialize(
    idMap: IdMap,
    options: StoryExportOptions,
    renamespace: boolean,
    base: ModuleRecord,
    chapters: readonly StoryChapter[],
    chapterIdMap: IdMap,
  ): { story: ModuleRecord } {
    const { colorRecipes, rootObjects } = Orvex.scene;
    const select: Store['selectSnapshot'] = (selector) => this.store.selectSnapshot(selector);
    // Members are replaced and deleted below, which must not reach the record of the caller.
    const story = structuredClone(base);
    const sceneGraph = serializeObjects(rootObjects, this.generateTrimObjectMap(options));
    // Needs the old graph to look members up in, so it has to run before the next line replaces
    // it.
    keepForgottenMembers(sceneGraph, story.sceneGraph);
    story.sceneGraph = sceneGraph;

    const defaults = NodeStateDefaults(colorRecipes.getRecipes());
    // Built from the graph as written, not from that of the base, so chapters are measured against
    // the objects that this record will really have.
    const graph = GraphUtils.createGraphFromSrc(sceneGraph, 'objectId', 'objects', defaults);
    const labels = select(getLabels);
    // Has to be taken before `story.chapters` is replaced. The keys are the ids from before any
    // change.
    const storedChapters = new Map(story.chapters?.map((chapter) => [chapter.id, chapter]));
    story.chapters = chapters.map((chapter) => {
      const { chapterSerializer } = this;
      const record = chapterSerializer.serializeChapter(
        graph,
        chapter,
        // Otherwise they would get their new ids twice.
        renamespace ? {} : idMap,
        labels,
        chapterIdMap,
      );
      // The chapter's paint says it. Otherwise the list of the story would count.
      if (story.opacityObjects) record.opacityObjects = {};
      // Looked up by the old id, although the written record may have a new one. A chapter added
      // since the story was opened has no stored record, and so nothing to keep.
      return keepUnreadMembers(record, chapter, storedChapters.get(chapter.id) ?? {});
    });
    // Counts the chapters just written, so it must follow them.
    story.ui = this.serializeUI(story);
    story.animation = this.serializeAnimation(chapters[0]);
    story.customData = { ...story.customData, particleSystems: select(getParticleSystemsList) };
    // The copy may still have settings from the base. Without questions they have to go.
    if (select(getStoryQuestions).length) story['quizSettings'] = select(getQuizSettings);
    else delete story['quizSettings'];
    story.tweenParticleLookup = TweenParticleLookupUtils.updateChapterIds(
      select(getTweenParticleLookup),
      chapterIdMap,
    );
    // Reads the new scene graph and the reflections of the story, so both must be final by now.
    this.updateLibraries(story, chapters);
    return { story: renamespace ? renamespaceStory(story, idMap) : story };
  }

  /** "model.studio.sky" names what belongs to the library "model/studio". */
  getReflectionLibraries(reflections: object = {}): string[] {
    return Object.values(reflections).map((name: string) => name.split('.', 2).join('/'));
  }

  getSceneGraphStateIds(sceneGraph: ModuleRecord['sceneGraph'] = []): string[] {
    return sceneGraph.map(({ objectId = '' }) => objectId.split('-', 1)[0]);
  }

  getStateId(libraryId: string): string {
    return libraryId.split('/', 1)[0];
  }

  /** Groups stay as long as something in them is shown. */
  private getHiddenObjects(): TrimMap {
    // Takes the nodes of all chapters together: one chapter that shows an object is enough to keep
    // it.
    const nodes = Object.values(this.store.selectSnapshot(getAllNodeState) ?? {}).flatMap(
      (states) => Object.values(states),
    );
    const kept = new Set<string>();
    for (const { objectId, shown, shownSetByTween, peeled } of nodes) {
      // What a tween shows or the slider has put aside may appear later without any change to the
      // chapter, so it counts as shown.
      if (!shown && !shownSetByTween && !peeled) continue;
      // Walks from the object up through its groups. With `m-a` shown, `m-root` is kept too, but
      // not its sibling `m-c`.
      Orvex.scene.objects[objectId]?.traverseUp((object) => kept.add(object.objectId));
    }
    return mark(nodes.map(({ objectId }) => objectId).filter((id) => !kept.has(id)));
  }

  private updateLibraries(story: ModuleRecord, chapters: readonly StoryChapter[]): void {
    const { chapterService } = this;
    const collect = (read: (chapter: StoryChapter) => string[]) => chapters.flatMap(read);
    const lights = collect((chapter) => chapterService.getChapterLightLibraries(chapter));
    const reflections = collect((chapter) => chapterService.getChapterReflectionLibraries(chapter));
    // Lights are listed afresh from the chapters, so those no longer used drop out. Reflections
    // only grow, and other lists, such as `tweens`, stay as they are.
    story.assetLibraries = {
      ...story.assetLibraries,
      lights: [...new Set(lights)],
      // Materials may need the others.
      reflections: [
        ...new Set([
          ...this.getReflectionLibraries(story.reflections),
          ...reflections,
          ...(story.assetLibraries?.reflections ?? []),
        ]),
      ],
    };
    const libraries: string[] = Object.values(story.assetLibraries).flat();
    const stateIds = libraries.map((id) => this.getStateId(id));
    // Each model is listed once: `m/studio`, `m/reflections` and `m-root` all lead to `m`. Models
    // named by libraries come before those found only in the scene graph.
    story.stateId = [...new Set([...stateIds, ...this.getSceneGraphStateIds(story.sceneGraph)])];
  }
}

/**
 * An id that occurs several times, as one does for each chapter, ends up as a single key.
 */
function mark(ids: string[]): TrimMap {
  return Object.fromEntries(ids.map((id) => [id, true]));
}
