/*
 * Fetches story records, translated if asked, and takes them through the engine: build, load in
 * chunks, remove. The engine reports by callbacks, which `finish` turns into Observables so that
 * `concat` can run the steps strictly one after another. `buildStory` must come before
 * `getStoryChapters`, which reads the engine's chapters and the synchronizations noted during the
 * build. Removals are shared by module id, so several callers can wait for the same one.
 */
import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import {
  AsyncSubject,
  catchError,
  concat,
  defer,
  EMPTY,
  finalize,
  forkJoin,
  map,
  Observable,
  of,
  switchMap,
} from 'rxjs';
import { EngineService } from '../../engine-bridge/engine.service';
import { ExportType } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';
import { encodePath, encodeSegment } from '../../shell/http/encode-path';
import { retryAfterBreak, retryWhileBusy } from '../../shell/http/server-reach';
import { ChapterService } from '../chapters/chapter.service';
import { ContentBlocksService } from '../chapters/content-blocks.service';
import { StoryChapter } from '../chapters/story-chapter';
import { QuizQuestion } from '../quiz/quiz-question';
import * as loadChunks from './load-chunks';
import { ModuleRecord } from './module-record';
import * as storyTranslation from './story-translation';
import { StoryTranslation } from './story-translation';
import { storyTypeOf } from './story-type-of';
import { LoadChunk } from './story.model';
import { exportQuizKey, exportWrittenContent } from './written-content';

/**
 * Loaded with the story itself, for all its root objects, before a chapter is activated.
 */
const LIBRARIES = ['reflections', 'lights'];
/** The engine names what it gives back in the plural. */
const ALL_ASSETS = [
  'geometries',
  'morphs',
  'reflections',
  'tweens',
  'lights',
  'materials',
  'transforms',
];

/** The road between the id of a story and the engine that shows it. */
@Injectable({ providedIn: 'root' })
export class StoryService {
  private readonly http = inject(HttpClient);
  private readonly engineService = inject(EngineService);
  private readonly chapterService = inject(ChapterService);
  private readonly contentBlocksService = inject(ContentBlocksService);

  /** By module id. The engine would never answer a second removal. */
  private readonly removals = new Map<string, Observable<true>>();
  /** What the chapters say of their objects, by chapter id. The engine completes its own lists as chapters start. */
  private synchronizations = new Map<string, StoryChapter['synchronization']>();

  readonly getShownObjectsFromChapter = loadChunks.getShownObjectsFromChapter;
  readonly getChapterLoadChunks = loadChunks.getChapterLoadChunks;
  readonly getOnDemandLoadChunks = loadChunks.getOnDemandLoadChunks;
  readonly getChapterIndex = loadChunks.getChapterIndex;
  readonly getLoadConfig = loadChunks.getLoadConfig;
  readonly getStoryLoadChunks = loadChunks.getStoryLoadChunks;
  readonly createLoadObjectChunk = loadChunks.createLoadObjectChunk;

  readonly translateStory = storyTranslation.translateStory;
  readonly translateQuizQuestion = storyTranslation.translateQuizQuestion;
  readonly translateMetaInfo = storyTranslation.translateMetaInfo;
  readonly translateObject = storyTranslation.translateObject;

  readonly exportWrittenContent = exportWrittenContent;
  exportQuizKey(questions: QuizQuestion[]): string {
    return exportQuizKey(questions, (blocks) => this.contentBlocksService.getOnlyText(blocks));
  }

  // Fetching

  getStoryType(id: string): ExportType {
    return storyTypeOf(id);
  }

  /** A story that can't be translated comes as it is. */
  getStory(id: string, type: ExportType, lang = 'en'): Observable<ModuleRecord> {
    // Cold: nothing is sent before someone subscribes, and each subscription sends its own
    // request. The fallback below relies on this to get an untouched record.
    const story = type === ExportType.Bookmark ? this.getBookmark(id) : this.getContent(id);
    if (lang === 'en') return story;
    const translated = story.pipe(
      switchMap((record) =>
        this.getStoryTranslation(id, type, lang).pipe(
          map((translation) => ({ ...this.translateStory(record, translation), lang })),
        ),
      ),
    );
    // The translation may have come half way: the record is fetched anew.
    return translated.pipe(catchError(() => story));
  }

  /**
   * `encodePath` throws for some ids, such as 'x//y'. Inside `defer` this reaches the subscriber
   * as an error instead of breaking out of the call.
   */
  getContent(id: string): Observable<ModuleRecord> {
    return defer(() =>
      this.http.get<ModuleRecord>(`${this.getContentRoot()}content/modules/${encodePath(id)}.json`),
    ).pipe(retryAfterBreak());
  }

  getBookmark(id: string): Observable<ModuleRecord> {
    const reply = this.http.get<{ bookmark?: ModuleRecord }>('/search/bookmarks/data', {
      params: { be: id },
    });
    return reply.pipe(
      retryAfterBreak(),
      map(({ bookmark }) => {
        // Thrown after the retry operator, so a reply that came but holds no bookmark isn't
        // fetched again.
        if (!bookmark) throw new Error(`There is no bookmark ${id}`);
        return bookmark;
      }),
    );
  }

  /** Waits for a busy server: without it, the whole story shows in English, and nothing offers to try again. */
  getStoryTranslation(id: string, type: ExportType, lang: string): Observable<StoryTranslation> {
    return defer(() => {
      const path = `${encodeSegment(lang)}/${encodePath(id)}`;
      const isBookmark = type === ExportType.Bookmark;
      return this.http.get<StoryTranslation>(
        isBookmark ? `/search/bookmarks/tr/${path}` : `${this.getContentRoot()}tr/${path}.json`,
      );
    }).pipe(retryAfterBreak(), retryWhileBusy());
  }

  getContentRoot(): string {
    // Offline without a base directory, the root is empty and the paths become relative to the
    // page.
    return environment.offline ? (globalThis.localBaseDirectory ?? '') : '/';
  }

  // In the engine

  /** Without its meshes: these come with the load chunks. */
  buildStory(id: string, story: ModuleRecord): Observable<true> {
    const { modules, scene } = Orvex;
    // Each step starts when the one before has completed, and an error skips the rest. None of the
    // steps emits a value, so subscribers get a single `true` at the end.
    return concat(
      this.create(id, story),
      finish((done, fail) => modules.load(id, scene.rootObjects, LIBRARIES, done, fail)),
      defer(() => {
        // This has to stand between creating and activating: earlier there are no chapters, and
        // later the first one has already been completed by the engine. The deep copy keeps the
        // notes apart from the objects that the engine goes on changing. The new map drops the
        // notes of the story built before.
        const chapters = loadChunks.getEngineChapters(id);
        this.synchronizations = new Map(
          chapters.map((chapter) => [chapter.id, structuredClone(chapter.synchronization ?? {})]),
        );
        return EMPTY;
      }),
      finish((done, fail) => modules.activate(id, 0, {}, done, fail)),
      of(true as const),
    );
  }

  getStoryChapters(id: string, type: ExportType): StoryChapter[] {
    const story = Orvex.modules.moduleData[id];
    return loadChunks.getEngineChapters(id).map((engineChapter, index) => {
      const chapter = this.chapterService.fromOrvexChapter(story, type, engineChapter, index);
      // The noted state wins over what the engine holds now. Chapters that no build has noted keep
      // what `fromOrvexChapter` gave them.
      chapter.synchronization = this.synchronizations.get(chapter.id) ?? chapter.synchronization;
      return chapter;
    });
  }

  /** Fails when nothing of the story can be had. */
  loadStoryChunk({ storyId, objects, assetTypes }: LoadChunk): Observable<unknown> {
    const { modules, scene } = Orvex;
    // Without a story id the chunk stands for a single object, so only the first entry counts.
    if (!storyId) return this.engineService.loadGraphObject(objects[0]);
    const items = objects.map((id) => scene.objects[id]);
    // Completes without emitting, so callers have to wait for completion and not for a value.
    return finish((done, fail) => modules.load(storyId, items, assetTypes, done, fail));
  }

  /** Without an id, all that the engine holds. */
  unloadStory(id: string | null, withAssets = true): Observable<true> {
    // Deferred, so the modules are listed when someone subscribes, not when the method is called.
    return defer(() => {
      const { creations, modules } = Orvex.modules;
      // Modules still being created are included, or they would appear after everything was meant
      // to be gone. Merging the keys lists an id once even if it is in both.
      const ids = id ? [id] : Object.keys({ ...modules, ...creations });
      const removals = ids.map((moduleId) => this.hardDeleteStory(moduleId, withAssets));
      // `forkJoin` of an empty list completes without a value, and the caller would never get its
      // `true`.
      return removals.length ? forkJoin(removals) : of([]);
    }).pipe(map(() => true as const));
  }

  /**
   * Starts at once, whether or not anyone subscribes to the result. A call that meets a running
   * removal joins it, and its own `withAssets` is then ignored.
   */
  hardDeleteStory(id: string, withAssets = true): Observable<true> {
    const running = this.removals.get(id);
    if (running) return running;
    // Hands the final value also to those who subscribe after the removal has ended.
    const removal = new AsyncSubject<true>();
    // Must be set before the removal starts. A module that isn't there is done within the same
    // call, so a later `set` would come after the `finalize` and leave an entry that nothing
    // deletes.
    this.removals.set(id, removal);
    removeModule(id, withAssets)
      .pipe(finalize(() => this.removals.delete(id)))
      .subscribe(removal);
    return removal;
  }

  private create(id: string, story: ModuleRecord): Observable<never> {
    const { events, modules } = Orvex;
    return finish((done, fail) => {
      events.fire('modules.fetch.start', id);
      // The engine's store keeps the very record, while `create` gets a shallow copy with the
      // module id. Chapters and other nested parts are shared by both.
      modules.moduleData[id] = story;
      modules.create(id, { ...story, moduleId: id }, done, fail);
    });
  }
}

function removeModule(id: string, withAssets: boolean): Observable<true> {
  const { modules, scene, timeline } = Orvex;
  const module = modules.modules[id];
  const isBegun = id in modules.creations;
  // A module that is neither there nor begun counts as removed. One that is only begun has nothing
  // to deactivate or unload, and goes straight to `destroy`.
  if (!module && !isBegun) return of(true);
  if (!module)
    return concat(
      finish((done) => modules.destroy(id, done)),
      of(true as const),
    );
  // Resolved before any step runs, while the roots are still in the scene. Roots that the scene
  // doesn't hold drop out through the empty list.
  const roots = module.sceneGraph.flatMap(({ objectId }) => scene.objects[objectId!] ?? []);
  const leaves = roots.flatMap((root) => root.getLeafObjects());
  // Only the module on the timeline is deactivated; for another, that step is left out.
  const isActive = timeline.activeRoot?.id === id;
  return concat(
    isActive ? finish((done) => modules.deactivate(id, {}, done)) : EMPTY,
    withAssets ? finish((done) => modules.unload(id, leaves, ALL_ASSETS, done)) : EMPTY,
    finish((done) => modules.destroy(id, done)),
    of(true as const),
  );
}

/** Ends when the engine calls back. */
function finish(
  step: (done: () => void, fail: (error: unknown) => void) => void,
): Observable<never> {
  // Unsubscribing doesn't stop the engine, it only makes a late callback go unheard. If the engine
  // never calls back, this never ends.
  return new Observable((subscriber) =>
    step(
      () => subscriber.complete(),
      (error) => subscriber.error(error),
    ),
  );
}
