/*
 * Carries a story through a chain of store actions: a fetched answer becomes LoadSuccess, which
 * empties the engine and dispatches BuildStoryInEngine, and once the engine has built the record,
 * the other slices are told and the assets follow chunk by chunk. Merged and imported stories skip
 * the first actions but join the same chain at buildStoryWorkflow, after clearEngine. Two subjects
 * keep the runs apart: nextFetch, signalled by loadStory, ends whatever still waits for an answer,
 * and nextBuild, signalled by clearEngine, ends the build and the chunk loading of the story
 * before.
 */
import { ErrorHandler, inject, Injectable } from '@angular/core';
import { Action, State, StateContext, Store } from '@ngxs/store';
import {
  animationFrames,
  catchError,
  concat,
  defer,
  forkJoin,
  map,
  NEVER,
  Observable,
  of,
  retry,
  Subject,
  switchMap,
  take,
  takeUntil,
  throwError,
  timer,
} from 'rxjs';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineNodesActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { buildInitialNodeState } from '../../engine-bridge/nodes/initial-node-state';
import * as EngineParticlesActions from '../../engine-bridge/particles/engine-particles.actions';
import { ExportType } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';
import { isOutOfReach } from '../../shell/http/server-reach';
import { DatabaseKey } from '../../shell/storage/storage-keys';
import { StorageService } from '../../shell/storage/storage.service';
import { inOrder } from '../../shell/store/in-order';
import { makeChapterIdMap } from '../chapters/chapter-id-map';
import * as StoryChaptersActions from '../chapters/story-chapters.actions';
import { getSelectedChapterIndex, getStoryChapters } from '../chapters/story-chapters.selectors';
import * as LabelsActions from '../labels/labels.actions';
import * as ThumbnailsActions from '../pictures/story-thumbnails.actions';
import { getRegisteredThumbnails } from '../pictures/story-thumbnails.selectors';
import { ThumbnailUrls } from '../pictures/thumbnail-urls';
import { flattenChapterQuestions } from '../quiz/flatten-chapter-questions';
import * as QuizActions from '../quiz/quiz.actions';
import { SerializeModuleService } from '../writer/serialize-module.service';
import { StoryExportOptions } from '../writer/story-export-options';
import { putChapterFirst } from './load-chunks';
import { ModuleRecord, readModuleRecord } from './module-record';
import * as StoryActions from './story.actions';
import { STORY, storyDefaults, StoryStateModel } from './story.model';
import { StoryService } from './story.service';

type Context = StateContext<StoryStateModel>;
/**
 * Keyed by chapter id, as importStorySuccess relies on when it adds pictures to a copy of the
 * registered ones.
 */
type Thumbnails = ReturnType<typeof ThumbnailUrls.getChapterThumbnails>;

/** In the first one the page makes room for the model, in the second it is drawn. */
const FRAMES_TO_PICTURE = 2;
/**
 * Ends awaitPicture where no frames come, so that loading goes on in a page that isn't drawn.
 */
const LONGEST_WAIT = 1000; // ms

/**
 * Everything that buildStoryWorkflow and announceStory need to know of a story, whichever of the
 * handlers asks for the build.
 */
interface StoryToBuild {
  id: string;
  story: ModuleRecord;
  type: ExportType;
  /** The place of the chapter that shows first. */
  start: number;
  /**
   * Handed in rather than worked out during the build, because an import mixes pictures already
   * registered with freshly taken ones.
   */
  thumbnails: Thumbnails;
}

/**
 * Brings a story from its id to the screen: fetches its record, takes away what the engine holds, builds the record, tells
 * all slices of it, and loads the assets of one chapter after another.
 */
@State<StoryStateModel>({ name: STORY, defaults: storyDefaults })
@Injectable()
export class StoryState {
  private readonly store = inject(Store);
  private readonly errorHandler = inject(ErrorHandler);
  private readonly storyService = inject(StoryService);
  private readonly engineService = inject(EngineService);
  private readonly serializeModuleService = inject(SerializeModuleService);
  private readonly storageService = inject(StorageService);

  /** The mobile host may still be connecting when the first story is fetched. */
  private mayRetry = environment.native;
  /** Another story has been asked for: what is being fetched isn't wanted any more. */
  private readonly nextFetch = new Subject<void>();
  /** Another story takes the place of the one that is built or loading. */
  private readonly nextBuild = new Subject<void>();

  @Action(StoryActions.SetIncomingStoryId)
  setIncomingStory(ctx: Context, { id, type, reset }: StoryActions.SetIncomingStoryId) {
    // Asking again for the story that is open changes nothing unless reset is set. The entry stays
    // until announceStory puts the default back.
    if (reset || id !== ctx.getState().storyId) ctx.patchState({ incoming: { id, type } });
  }

  @Action(StoryActions.LoadCurrentStory)
  loadStory(ctx: Context, { id, type, lang, preview }: StoryActions.LoadCurrentStory) {
    // Has to come before the new fetch listens to the same subject: a Subject doesn't replay, so
    // only earlier fetches and imports are ended.
    this.nextFetch.next();
    // Deferred so that each subscription asks anew; without it a retry would subscribe again to
    // the result of the first call.
    const fetch = defer(() =>
      preview
        ? this.storageService.getDatabaseItem(DatabaseKey.PreviewStory)
        : this.storyService.getStory(id, type, lang),
    );
    // The order of the operators matters. The record is read above retry and catchError, so an
    // answer that can't be read counts as a failed fetch, too. A failure becomes an ordinary
    // LoadFail action, which takes the same way out as a success. As takeUntil stands before
    // switchMap, a newer request drops a pending answer but doesn't cut off a result that is
    // already being dispatched.
    return fetch.pipe(
      map((answer) => new StoryActions.LoadSuccess(readModuleRecord(id, answer), id, type)),
      retry({ delay: (error) => this.takeRetry(error) }),
      catchError((error) => of(new StoryActions.LoadFail(id, type, isOutOfReach(error)))),
      takeUntil(this.nextFetch),
      switchMap((result) => ctx.dispatch(result)),
    );
  }

  @Action(StoryActions.LoadSuccess)
  loadStorySuccess(ctx: Context, { id, story, type }: StoryActions.LoadSuccess) {
    // The build is dispatched from the callback, so it starts only after the engine has been
    // emptied. buildStory itself doesn't clear anything and counts on this.
    return this.clearEngine(() =>
      ctx.dispatch(new StoryActions.BuildStoryInEngine(id, story, type)),
    );
  }

  @Action(StoryActions.BuildStoryInEngine)
  buildStory(
    ctx: Context,
    { id, story, type, chapterIdx: start = 0 }: StoryActions.BuildStoryInEngine,
  ) {
    const thumbnails = ThumbnailUrls.getChapterThumbnails(id, story.chapters ?? []);
    return this.buildStoryWorkflow(ctx, { id, story, type, start, thumbnails });
  }

  @Action(StoryActions.MergeBridgeModuleSuccess)
  mergeBridgeModuleSuccess(ctx: Context, { story }: StoryActions.MergeBridgeModuleSuccess) {
    const id = ctx.getState().storyId!;
    const type = ExportType.Module;
    const { chapters = [] } = story;
    // Checked before clearEngine, so a module without chapters fails while the engine still holds
    // what it held.
    if (!chapters.length) return ctx.dispatch(new StoryActions.LoadFail(id, type));
    const selected = this.store.selectSnapshot(getSelectedChapterIndex);
    // Stays at the selected chapter as far as the merged story has it: with 3 chapters, a selected
    // index of 5 becomes 2 and one of -1 becomes 0.
    const start = Math.min(Math.max(selected, 0), chapters.length - 1);
    const thumbnails = ThumbnailUrls.getChapterThumbnails(id, chapters);
    return this.clearEngine(() =>
      this.buildStoryWorkflow(ctx, { id, story, type, start, thumbnails }),
    );
  }

  /** The open story stays as it is when the other can't be had. */
  @Action(StoryActions.Import)
  importStory(ctx: Context, { id, type, lang }: StoryActions.Import) {
    // Unlike loadStory, this neither signals nextFetch nor turns an error into LoadFail: the error
    // reaches whoever dispatched the action. A later loadStory ends the import while it waits for
    // the answer.
    return this.storyService.getStory(id, type, lang).pipe(
      map((answer) => new StoryActions.ImportSuccess(readModuleRecord(id, answer), id, type)),
      takeUntil(this.nextFetch),
      switchMap((result) => ctx.dispatch(result)),
    );
  }

  /** Shows the last of the chapters that have come. */
  @Action(StoryActions.ImportSuccess)
  importStorySuccess(
    ctx: Context,
    { story: imported, id: importedId }: StoryActions.ImportSuccess,
  ) {
    const { storyId: id, storyType: type } = ctx.getState();
    // Without an open story there is nothing to merge into.
    if (!id || !type) return;
    // The pictures are made anew under the id of the open story, from the large ones of the
    // imported story. One request per chapter, in the order of the chapters, which the pairing by
    // index further down needs.
    const pictures = imported.chapters!.map((chapter) => {
      const { urls } = ThumbnailUrls.getChapterThumbnail(chapter, importedId);
      return ThumbnailUrls.makeFreshThumbnail(id, chapter.id!, urls!.large);
    });
    // Emits once, when all pictures are there. An imported story without chapters gives an empty
    // list, for which forkJoin completes without a value, so nothing is merged and the engine
    // isn't cleared.
    return forkJoin(pictures).pipe(
      // Hardly anybody needs the script.
      switchMap(async (taken) => ({ taken, ...(await import('../merge/merge-stories')) })),
      takeUntil(this.nextFetch),
      switchMap(({ mergeStories, taken }) => {
        // The open story is written only now, after the waiting, so that changes made in the
        // meantime are merged as well.
        const story = mergeStories(
          this.writeStory(ctx),
          id,
          imported,
          importedId,
          environment.exportType,
        );
        const chapters = story.chapters!;
        // A copy, as the map in the store must stay unchanged until RegisterThumbnails announces
        // the new one.
        const thumbnails = new Map(this.store.selectSnapshot(getRegisteredThumbnails));
        // The imported chapters are taken to be the last ones, in their old order: with 2 pictures
        // and 5 chapters, the chapters at 3 and 4 get pictures 0 and 1. The id in the merged story
        // is written after the spread and so replaces the one the picture was made with.
        chapters.slice(-taken.length).forEach(({ id: chapterId = '' }, index) => {
          thumbnails.set(chapterId, { ...taken[index], chapterId });
        });
        const start = chapters.length - 1;
        return this.clearEngine(() =>
          this.buildStoryWorkflow(ctx, { id, story, type, start, thumbnails }),
        );
      }),
    );
  }

  @Action(StoryActions.LoadStoryChunk)
  loadStoryChunk(ctx: Context) {
    // The next chunk is looked up anew on each round, which is how a changed order takes effect.
    // An empty list ends the rounds.
    const [chunk] = ctx.getState().loadChunksRemaining;
    if (!chunk) return;
    ctx.patchState({ loadingChunk: chunk });
    const { storyId, storyType } = ctx.getState();
    // After a failure, NEVER keeps this step from completing, so that the chunk isn't reported as
    // loaded and no further one is asked for. The stream then stays open until nextBuild ends it.
    const load = this.storyService.loadStoryChunk(chunk).pipe(
      // The chunks after it would fare no better.
      catchError(() =>
        concat(ctx.dispatch(new StoryActions.LoadFail(storyId!, storyType!)), NEVER),
      ),
    );
    // One round: load, report, wait for a picture if the engine can't render yet, then dispatch
    // this same action for the next chunk. When another story takes over, takeUntil breaks the
    // round, and with it the chain.
    return inOrder(
      ctx,
      () => load,
      new StoryActions.LoadStoryChunkSuccess(chunk),
      () => this.engineService.canIRender() || this.awaitPicture(),
      new StoryActions.LoadStoryChunk(),
    ).pipe(takeUntil(this.nextBuild));
  }

  @Action(StoryActions.LoadStoryChunkSuccess)
  loadStoryChunkSuccess(ctx: Context, { chunk }: StoryActions.LoadStoryChunkSuccess) {
    // Removed by its id and not by its place, because the list may have been reordered during the
    // load. If A was loading and the list has become C, A, B, then C, B remains and C comes next.
    const { loadChunksRemaining } = ctx.getState();
    ctx.patchState({
      loadChunksRemaining: loadChunksRemaining.filter(({ chunkId }) => chunkId !== chunk.chunkId),
      loadingChunk: null,
    });
    // Dispatched after the patch, so listeners already find the chunk gone from the list.
    return ctx.dispatch(new StoryChaptersActions.SetReadyState(chunk.chapterId!, chunk.readyState));
  }

  /** The quiz and embedding pages turn to chapters by their ids. */
  @Action([StoryActions.ReorderLoadChunks, StoryChaptersActions.SelectChapterById])
  reorderLoadChunks(ctx: Context, { chapterId }: StoryActions.ReorderLoadChunks) {
    const { loadChunksRemaining } = ctx.getState();
    // Doesn't interrupt the chunk that is being loaded; the new order counts from the next round
    // on.
    ctx.patchState({ loadChunksRemaining: putChapterFirst(loadChunksRemaining, chapterId) });
  }

  @Action(StoryActions.Clear)
  resetStory(ctx: Context) {
    ctx.setState(storyDefaults);
  }

  // Changes to the record

  @Action(StoryActions.ReplaceStory)
  replaceStory(ctx: Context, { story }: StoryActions.ReplaceStory) {
    ctx.patchState({ story });
  }

  @Action(StoryActions.SetStoryId)
  setStoryId(ctx: Context, { id }: StoryActions.SetStoryId) {
    ctx.patchState({ storyId: id });
  }

  @Action(StoryActions.SetStoryText)
  setStoryText(ctx: Context, { displayName }: StoryActions.SetStoryText) {
    patchStory(ctx, () => ({ displayName }));
  }

  @Action(StoryActions.SetStoryTags)
  setStoryTags(ctx: Context, { tags }: StoryActions.SetStoryTags) {
    patchStory(ctx, () => ({ tags }));
  }

  @Action(StoryActions.SetStoryLightLibs)
  setStoryLightLibs(ctx: Context, { lightLibs }: StoryActions.SetStoryLightLibs) {
    // The inner spread keeps the other asset libraries, since patchStory replaces assetLibraries
    // as a whole.
    patchStory(ctx, ({ assetLibraries }) => ({
      assetLibraries: { ...assetLibraries, lights: lightLibs },
    }));
  }

  @Action(StoryActions.SynchronizeChapters)
  synchronizeChapters(ctx: Context) {
    // Brings the chapters of the record up to date with the chapters slice. The callback runs only
    // if there is a record, which writeStory takes for granted.
    patchStory(ctx, () => ({ chapters: this.writeStory(ctx).chapters }));
  }

  /** The copy keeps what only the record says of the chapter. */
  @Action(StoryChaptersActions.DuplicateChapter)
  duplicateRecord(ctx: Context, { chapter, chapterId }: StoryChaptersActions.DuplicateChapter) {
    // The copy goes to the end of the list with the new id. A chapter that the record doesn't know
    // yet adds nothing.
    patchStory(ctx, ({ chapters = [] }) => {
      const copies = chapters.filter(({ id }) => id === chapter.id);
      return { chapters: [...chapters, ...copies.map((copy) => ({ ...copy, id: chapterId }))] };
    });
  }

  /** With all that has been done to it. */
  private writeStory(ctx: Context): ModuleRecord {
    // The chapters come from their own slice, where they are edited, while the rest comes from the
    // record in this state.
    const chapters = this.store.selectSnapshot(getStoryChapters);
    const chapterIds = makeChapterIdMap(chapters, false);
    const options = new StoryExportOptions();
    const { story } = ctx.getState();
    return this.serializeModuleService.serialize({}, options, false, story!, chapters, chapterIds)
      .story;
  }

  /** Grants one repetition in the life of the page. */
  private takeRetry(error: unknown): Observable<unknown> {
    // Answers the delay option of retry: an emitted value makes it subscribe again, an error is
    // passed on to catchError.
    if (!this.mayRetry) return throwError(() => error);
    this.mayRetry = false;
    return of(true);
  }

  /** Nothing else is loaded until the first chapter can be seen. Hidden pages draw nothing. */
  private awaitPicture(): Observable<unknown> {
    // At 60 frames a second the two frames take about 33 ms; without frames the timer ends the
    // wait after 1000 ms.
    return animationFrames().pipe(take(FRAMES_TO_PICTURE), takeUntil(timer(LONGEST_WAIT)));
  }

  /** Takes away everything that the engine holds. What follows waits until the engine has dealt with that. */
  private clearEngine(then: () => Observable<unknown>): Observable<unknown> {
    // Stops the older build before its objects are taken away. The new stream listens only
    // afterwards and so isn't ended by its own signal.
    this.nextBuild.next();
    // The callback is deferred, so a story that is replaced during the unloading never begins to
    // build.
    return concat(this.storyService.unloadStory(null), timer(0), defer(then)).pipe(
      takeUntil(this.nextBuild),
    );
  }

  private buildStoryWorkflow(ctx: Context, request: StoryToBuild): Observable<unknown> {
    const { id, story, type, start } = request;
    const fail = () => ctx.dispatch(new StoryActions.LoadFail(id, type));
    // Covers a record without chapters as well as a start beyond the last one.
    if (!story.chapters?.[start]) return fail();
    // The announcement is deferred because it reads the scene graph and the chapters, which have
    // to be built first. An error in either part is reported and becomes LoadFail, whereas a build
    // ended by nextBuild just completes, without a failure.
    return concat(
      this.storyService.buildStory(id, story),
      defer(() => this.announceStory(ctx, request)),
    ).pipe(
      takeUntil(this.nextBuild),
      catchError((error) => {
        this.errorHandler.handleError(error);
        return fail();
      }),
    );
  }

  /** Listeners of each step find what the earlier ones have brought. */
  private announceStory(ctx: Context, request: StoryToBuild): Observable<unknown> {
    const { id, story, type, start, thumbnails } = request;
    const chapters = this.storyService.getStoryChapters(id, type);
    const config = this.storyService.getLoadConfig(id, start);
    const loadChunks = this.storyService.getStoryLoadChunks(id, config);
    const graph = this.engineService.getSceneGraph(Orvex.scene.rootObjects);
    // Chapters without particle systems get an empty list: if a has p1 and b has none, the result
    // is { a: ['p1'], b: [] }.
    const particlesOfChapters = Object.fromEntries(
      chapters.map(({ id, customData }) => [id, (customData['particleSystems'] ?? []) as string[]]),
    );
    const { quizSettings } = story;
    // Written before the first action goes out, so its listeners already see the new id and
    // record. Both chunk lists start out equal; only loadChunksRemaining shrinks.
    ctx.patchState({
      incoming: storyDefaults.incoming,
      storyId: id,
      storyType: type,
      story,
      loadChunks,
      loadChunksRemaining: loadChunks,
    });
    // The last step returns nothing to wait for, so the build counts as done while the chunks are
    // still loading. The quiz is reset before its settings and questions are set, or the reset
    // would come on top of them.
    return inOrder(
      ctx,
      new EngineNodesActions.InitNodeState(buildInitialNodeState(graph, chapters)),
      new EngineNodesActions.SetActiveChapter(chapters[start].id),
      new StoryChaptersActions.SetChapters(chapters),
      new ThumbnailsActions.RegisterThumbnails(thumbnails),
      new LabelsActions.SetLabels(chapters.flatMap(({ labels }) => labels)),
      new StoryChaptersActions.SelectChapter(chapters[start]),
      new EngineParticlesActions.SetParticleState(
        story.customData?.particleSystems ?? [],
        particlesOfChapters,
        story.tweenParticleLookup ?? {},
      ),
      new QuizActions.ResetQuizState(),
      ...(quizSettings ? [new QuizActions.SetQuizSettings(quizSettings)] : []),
      new QuizActions.SetQuestions(flattenChapterQuestions(chapters)),
      new StoryActions.OrvexReadySDK(),
      // Nobody waits for all the assets.
      () => void ctx.dispatch(new StoryActions.LoadStoryChunk()),
    );
  }
}

/** Changes nothing while no story is open. */
function patchStory(ctx: Context, change: (story: ModuleRecord) => Partial<ModuleRecord>): void {
  // Merges one level deep: a key that the change returns replaces the old value whole, the others
  // stay. The record is copied, never altered in place.
  const { story } = ctx.getState();
  if (story) ctx.patchState({ story: { ...story, ...change(story) } });
}
