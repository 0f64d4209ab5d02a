/*
 * Handles the chapter actions: it keeps the list, the selection and the gathered changes of a
 * drag, and tells the engine, the quiz, the labels and the pictures what follows from a change.
 * The ways of stepping through the story end in `selectAt`, which dispatches `SelectChapter`.
 * Edits of single chapters go through `change` or `set`, which replace the edited chapters and
 * leave the other objects as they are. Clipping planes and layer positions go through
 * `changeUndoably`, which also gathers patches; `applyPatch` replays them on undo. Lookups come
 * before calls to the engine, so that a refused action leaves both sides alone.
 */
import { inject, Injectable } from '@angular/core';
import { Action, State, StateContext, Store } from '@ngxs/store';
import { applyPatches, Draft, produce } from 'immer';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import * as EngineNodesActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { particleSystemsForChapter } from '../../engine-bridge/particles/engine-particles.selectors';
import { DefaultBackground } from '../../shell/colors/gradient-background';
import { inOrder } from '../../shell/store/in-order';
import { recordChange, storeUndoStep } from '../../shell/store/record-change';
import { PatchGroup, StatePatch } from '../../shell/undo/undo.model';
import { AnimationService } from '../animation/animation.service';
import * as LabelsActions from '../labels/labels.actions';
import { ImageType, SnapshotSize } from '../pictures/snapshot-options';
import * as ThumbnailsActions from '../pictures/story-thumbnails.actions';
import { getRegisteredThumbnails } from '../pictures/story-thumbnails.selectors';
import * as QuizActions from '../quiz/quiz.actions';
import { getQuizQuestionsByChapter } from '../quiz/quiz.selectors';
import { ChapterService } from './chapter.service';
import { ContentBlock, ContentBlockType } from './content-block';
import { StoryChapter } from './story-chapter';
import * as ChaptersActions from './story-chapters.actions';
import {
  STORY_CHAPTERS,
  StoryChaptersStateDefaults,
  StoryChaptersStateModel,
} from './story-chapters.model';
import { getSelectedChapterBackground } from './story-chapters.selectors';

type Context = StateContext<StoryChaptersStateModel>;

/** The chapters of the open story. An action that names a chapter which isn't there fails and changes nothing. */
@State<StoryChaptersStateModel>({ name: STORY_CHAPTERS, defaults: StoryChaptersStateDefaults })
@Injectable()
export class StoryChaptersState {
  private readonly animationService = inject(AnimationService);
  private readonly chapterService = inject(ChapterService);
  private readonly engineService = inject(EngineService);
  private readonly store = inject(Store);

  // Which chapter shows

  @Action(ChaptersActions.SelectChapter)
  selectChapter(ctx: Context, { chapter }: ChaptersActions.SelectChapter) {
    // `selectAt` passes undefined for an index outside the list, and that ends here without a
    // change.
    if (!chapter) return;
    // The new selection is written in the last step, after the nodes have been unchecked and
    // unselected and the scene made visible.
    return inOrder(
      ctx,
      [
        new EngineNodesActions.UpdateNodesChecked(false),
        new EngineNodesActions.UpdateNodeSelected(),
      ],
      new EngineActions.SetVisible(true),
      () => {
        // Read within the step, so that the latest state counts. A Set keeps the first place of a
        // repeated id: b, a and again b stay b, a.
        const { chaptersViewed } = ctx.getState();
        ctx.patchState({
          chaptersViewed: [...new Set([...chaptersViewed, chapter.id])],
          selectedChapter: chapter.id,
          isChapterAnimated: this.animationService.isChapterAnimated(chapter),
        });
      },
    );
  }
  @Action(ChaptersActions.SelectChapterById)
  selectChapterById(ctx: Context, { chapterId }: ChaptersActions.SelectChapterById) {
    return inOrder(ctx, new EngineActions.SetVisible(true), () => {
      // The id is stored even if no chapter has it; the chapter then counts as not animated, and
      // `getSelectedChapter` gives null.
      const chapter = ctx.getState().chapters.find(({ id }) => id === chapterId);
      ctx.patchState({
        selectedChapter: chapterId,
        isChapterAnimated: !!chapter && this.animationService.isChapterAnimated(chapter),
      });
    });
  }
  @Action(ChaptersActions.FirstChapter)
  selectFirstChapter(ctx: Context) {
    return selectAt(ctx, 0);
  }
  @Action(ChaptersActions.LastChapter)
  selectLastChapter(ctx: Context) {
    return selectAt(ctx, ctx.getState().chapters.length - 1);
  }
  @Action(ChaptersActions.NextChapter)
  selectNextChapter(ctx: Context) {
    // With three chapters, going on from index 2 gives the smaller of 3 and 2, so the last chapter
    // is selected again. If the engine's chapter isn't in the list, -1 + 1 gives the first.
    const last = ctx.getState().chapters.length - 1;
    return selectAt(ctx, Math.min(this.getEngineIndex(ctx) + 1, last));
  }
  @Action(ChaptersActions.PreviousChapter)
  selectPreviousChapter(ctx: Context) {
    const current = this.getEngineIndex(ctx);
    // Index 0 stays 0. An index of -1 stays too, and `selectAt` then selects nothing.
    return selectAt(ctx, current > 0 ? current - 1 : current);
  }

  // The list

  /** A drag that the last story's chapters were in ends with them. */
  @Action(ChaptersActions.SetChapters)
  setChapters(ctx: Context, { chapters }: ChaptersActions.SetChapters) {
    // The gathered patches name chapters of the old list. Left in place, they would join the first
    // undo step of the new story.
    ctx.patchState({ chapters, patches: [], inversePatches: [] });
  }
  /** Whoever follows the selection must notice a new story, also where its chapters have the ids of the old ones. */
  @Action([ChaptersActions.Reset, EngineNodesActions.InitNodeState])
  reset(ctx: Context) {
    // `setState` replaces the whole slice, so the selected id becomes null in between. That makes
    // selecting the same id again a change that can be noticed.
    ctx.setState(StoryChaptersStateDefaults);
  }
  @Action(ChaptersActions.ReorderChapters)
  reorderChapters(ctx: Context, { previousIndex, currentIndex }: ChaptersActions.ReorderChapters) {
    const { chapters } = ctx.getState();
    // Of three chapters, 9 becomes 2 and -1 becomes 0. On an empty list both indexes become -1,
    // are equal, and the method ends below.
    const clamp = (index: number) => Math.min(Math.max(index, 0), chapters.length - 1);
    const [from, to] = [clamp(previousIndex), clamp(currentIndex)];
    if (from === to) return;
    // The stored array must not be changed, so both steps make copies. In 'abc', moving 0 to 2
    // first gives 'bc' and then 'bca'.
    const reordered = chapters.toSpliced(from, 1).toSpliced(to, 0, chapters[from]);
    ctx.patchState({ chapters: reordered });
    return ctx.dispatch(new QuizActions.ReorderQuestions(reordered.map(({ id }) => id)));
  }
  @Action(ChaptersActions.DuplicateChapter)
  duplicateChapter(ctx: Context, { chapter, chapterId }: ChaptersActions.DuplicateChapter) {
    const { chapters } = ctx.getState();
    const copy = this.chapterService.copyChapter(chapter, chapterId);
    const particles = this.store.selectSnapshot(particleSystemsForChapter(chapter.id));
    // Written before the copy is cloned for the engine, so that the stored chapter and the
    // engine's list the same particle systems.
    copy.customData['particleSystems'] = particles.map(({ id }) => id);
    // The engine gets a chapter of its own, so that changes on either side don't reach the other.
    // `structuredClone` doesn't keep the class, hence the new `StoryChapter` around the cloned
    // members. The old length of the list is the copy's index.
    const engineChapter = this.chapterService.addChapterToEngine(
      new StoryChapter(structuredClone({ ...copy })),
      chapters.length,
    );
    // The maps come from what the engine has just made for the copy and not from the source, so
    // this can't move above the call to the engine.
    copy.timelineMap = Object.values(engineChapter.maps).map((map) =>
      this.animationService.fromEngineTimelineMap(map),
    );
    this.copyPicture(ctx, chapter.id, chapterId);
    // The copy is complete by now. From here on it belongs to the store and is changed through
    // `produce`.
    ctx.patchState({ chapters: [...chapters, copy] });
    return inOrder(
      ctx,
      new QuizActions.CopyQuestions(chapter.id, chapterId),
      new LabelsActions.CopyLabels(chapter, copy),
    );
  }
  /** A story keeps at least one chapter. */
  @Action(ChaptersActions.RemoveChapter)
  removeChapter(ctx: Context, { chapter }: ChaptersActions.RemoveChapter) {
    const { chapters, selectedChapter } = ctx.getState();
    if (chapters.length === 1) return;
    // Throws for an unknown chapter, and so has to stand before the call to the engine.
    const index = findChapter(chapters, chapter.id);
    const remaining = chapters.toSpliced(index, 1);
    // The quiz removes questions by id, so the ids are looked up by the chapter first.
    const questions = this.store.selectSnapshot(getQuizQuestionsByChapter(chapter.id));
    this.chapterService.removeChapterFromEngine(chapter);
    ctx.patchState({ chapters: remaining });
    return inOrder(
      ctx,
      () => {
        // `selectedChapter` was read before the removal. If another chapter shows, it keeps its
        // selection, whatever its index is now.
        if (selectedChapter !== chapter.id) return;
        // The following chapter has moved up to the same index and is selected. Behind the last
        // one there is none: removing index 2 of three leaves two, and the smaller of 2 and 1
        // selects the new last chapter.
        return selectAt(ctx, Math.min(index, remaining.length - 1));
      },
      new QuizActions.RemoveQuestions(questions.map(({ id }) => id)),
      new LabelsActions.RemoveAllChapterLabels(chapter),
    );
  }

  // Members of a chapter

  /** The app may tell of a chapter that is gone by now. */
  @Action(ChaptersActions.SetReadyState)
  setReadyState(ctx: Context, { chapterId, readyState }: ChaptersActions.SetReadyState) {
    // Checked here because `change` would throw. An id of null or undefined ends here too, which
    // is why the next line may assert that there is one.
    if (!ctx.getState().chapters.some(({ id }) => id === chapterId)) return;
    change(ctx, chapterId!, (chapter) => Object.assign(chapter.readyState, readyState));
  }
  @Action(ChaptersActions.SetCameraAction)
  setCameraAction(ctx: Context, { chapterId, cameraAction }: ChaptersActions.SetCameraAction) {
    change(ctx, chapterId, ({ camera }) => (camera.action = cameraAction));
  }
  @Action(ChaptersActions.RecordCamera)
  recordCamera(
    ctx: Context,
    { chapterId, camera: location, rotationCenter }: ChaptersActions.RecordCamera,
  ) {
    // The spread adds `rotationCenter` only if one was given. Assigning undefined would wipe out
    // the one that was recorded earlier.
    change(ctx, chapterId, ({ camera }) =>
      Object.assign(camera, { location, ...(rotationCenter && { rotationCenter }) }),
    );
  }
  @Action(ChaptersActions.SetChapterUI)
  setChapterUI(ctx: Context, { chapterId, ui }: ChaptersActions.SetChapterUI) {
    set(ctx, chapterId, { ui });
  }
  @Action(ChaptersActions.SetChapterInfo)
  setChapterInfo(ctx: Context, { chapterId, info }: ChaptersActions.SetChapterInfo) {
    set(ctx, chapterId, { info });
  }
  @Action(ChaptersActions.SetChapterLegend)
  setChapterLegend(ctx: Context, { chapterId, legend }: ChaptersActions.SetChapterLegend) {
    set(ctx, chapterId, { legend });
  }
  @Action(ChaptersActions.AddToChapterLegend)
  addToChapterLegend(ctx: Context, { chapterId, legend }: ChaptersActions.AddToChapterLegend) {
    change(ctx, chapterId, (chapter) => chapter.legend.push(legend));
  }
  @Action(ChaptersActions.SetPostProcessing)
  setPostProcessing(
    ctx: Context,
    { chapterId, effects, properties }: ChaptersActions.SetPostProcessing,
  ) {
    // Both changes are in one recipe, so the store sees them together.
    change(ctx, chapterId, (chapter) => {
      chapter.customData['postprocess'] = effects;
      Object.assign(chapter.properties, properties);
    });
  }
  @Action(ChaptersActions.SetTransition)
  setTransition(ctx: Context, { chapterId, transition, key }: ChaptersActions.SetTransition) {
    change(ctx, chapterId, ({ transitions }) => (transitions[key] = transition));
  }
  @Action(ChaptersActions.SetChapterProperties)
  setProperties(ctx: Context, { chapterIds, properties }: ChaptersActions.SetChapterProperties) {
    change(ctx, chapterIds, (chapter) => Object.assign(chapter.properties, properties));
  }
  @Action(ChaptersActions.RemoveChapterProperties)
  removeProperties(
    ctx: Context,
    { chapterIds, properties }: ChaptersActions.RemoveChapterProperties,
  ) {
    change(ctx, chapterIds, (chapter) => {
      for (const key of properties) delete chapter.properties[key];
    });
  }
  @Action(ChaptersActions.SetTransparencyMode)
  setTransparencyMode(
    ctx: Context,
    { chapterId, transparencyMode }: ChaptersActions.SetTransparencyMode,
  ) {
    set(ctx, chapterId, { transparencyMode });
  }
  @Action(ChaptersActions.SetMedia)
  setMedia(ctx: Context, { chapterId, media }: ChaptersActions.SetMedia) {
    set(ctx, chapterId, { media });
  }
  /** Tickers run along the top. */
  @Action(ChaptersActions.SetContentBlocks)
  setContentBlocks(ctx: Context, { chapterId, contentBlocks }: ChaptersActions.SetContentBlocks) {
    const isTicker = ({ type }: ContentBlock) => type === ContentBlockType.Ticker;
    const others = contentBlocks.filter((block) => !isTicker(block));
    // `filter` keeps the order within both groups: Markdown, Ticker, Images, Ticker becomes
    // Ticker, Ticker, Markdown, Images.
    set(ctx, chapterId, { contentBlocks: [...contentBlocks.filter(isTicker), ...others] });
  }
  @Action(ChaptersActions.SetLights)
  setLights(ctx: Context, { chapterId, lights }: ChaptersActions.SetLights) {
    change(ctx, chapterId, (chapter) => {
      // The order of the spreads matters: the empty list is used only if the chapter has no lights
      // yet, its other members are kept, and `libraries` comes last to replace the old value.
      chapter.lights = { lights: [], ...chapter.lights, libraries: [lights] };
    });
    // Stands after the change, which throws for an unknown chapter before the engine hears of it.
    this.engineService.setBranchLights(chapterId, lights);
  }
  @Action(ChaptersActions.AddTimelineMaps)
  addTimelineMaps(ctx: Context, { chapterId, timelineMaps }: ChaptersActions.AddTimelineMaps) {
    change(ctx, chapterId, ({ timelineMap }) => timelineMap.push(...timelineMaps));
  }
  @Action(ChaptersActions.UpdateTimelineMaps)
  updateTimelineMaps(ctx: Context, { chapterId, updates }: ChaptersActions.UpdateTimelineMaps) {
    change(ctx, chapterId, ({ timelineMap }) => {
      // `data` is taken apart from the other members because `Object.assign` would replace it
      // whole. Merged by hand, an update of { end: 3 } leaves the timeline and the start in place.
      for (const { data, ...members } of updates) {
        const entry = timelineMap.find(({ id }) => id === members.id);
        if (entry) Object.assign(entry, members, { data: { ...entry.data, ...data } });
      }
    });
  }
  @Action(ChaptersActions.RemoveTimelineMaps)
  removeTimelineMaps(
    ctx: Context,
    { chapterId, timelineMapIds }: ChaptersActions.RemoveTimelineMaps,
  ) {
    change(ctx, chapterId, (chapter) => {
      chapter.timelineMap = chapter.timelineMap.filter(({ id }) => !timelineMapIds.includes(id));
    });
  }

  // Backgrounds

  @Action(ChaptersActions.SetChapterBackground)
  setBackground(ctx: Context, { chapterId, background }: ChaptersActions.SetChapterBackground) {
    set(ctx, chapterId, { background });
  }
  @Action(ChaptersActions.SetAllChaptersBackground)
  setAllBackgrounds(ctx: Context, { background }: ChaptersActions.SetAllChaptersBackground) {
    const chapterIds = ctx.getState().chapters.map(({ id }) => id);
    // All chapters are changed in one write, so that no one sees half of them with the new
    // background.
    set(ctx, chapterIds, { background });
  }
  @Action(ChaptersActions.SetSelectedChapterBackground)
  setSelectedBackground(
    ctx: Context,
    { background }: ChaptersActions.SetSelectedChapterBackground,
  ) {
    const { selectedChapter } = ctx.getState();
    // Goes through the action for a single chapter. If nothing is selected the id is null, and the
    // lookup there throws.
    return ctx.dispatch(new ChaptersActions.SetChapterBackground(selectedChapter!, background));
  }
  @Action(ChaptersActions.ResetSelectedChapterBackground)
  resetSelectedBackground(ctx: Context) {
    return ctx.dispatch(new ChaptersActions.SetSelectedChapterBackground(DefaultBackground));
  }

  // What the user can undo

  @Action(ChaptersActions.SetClippingPlanes)
  setClippingPlanes(
    ctx: Context,
    { chapterId, clips, enabled, record }: ChaptersActions.SetClippingPlanes,
  ) {
    return changeUndoably(ctx, chapterId, record, ({ clippingPlanes }) => {
      Object.assign(clippingPlanes, { clips, enabled });
      // Set at the first cut and kept afterwards: if the scene's `xmax` grows from 1 to 2, the
      // stored box still says 1. The clone keeps the engine's own object out of the store.
      clippingPlanes.boundary ??= structuredClone(this.engineService.getSceneBoundary());
    });
  }
  @Action(ChaptersActions.SetVisibilityLayersPosition)
  setVisibilityLayersPosition(
    ctx: Context,
    { chapterId, index, position, record, others }: ChaptersActions.SetVisibilityLayersPosition,
  ) {
    // Changes just these two members; the layers beside them in `current` stay.
    const move = ({ visibilityLayers }: Draft<StoryChapter>) =>
      Object.assign(visibilityLayers.current, { index, position });
    return changeUndoably(ctx, chapterId, record, move, others);
  }
  /** Leaves out what concerns chapters that have gone. */
  @Action(ChaptersActions.ApplyPatch)
  applyPatch(ctx: Context, { patches }: ChaptersActions.ApplyPatch) {
    let { chapters } = ctx.getState();
    // One patch at a time and in the given order, as a later one may build on an earlier one.
    for (const { path, ...patch } of patches) {
      // A path such as 'chapters', 'b', 'visibilityLayers', 'current' names the chapter by id. The
      // rest is relative to that chapter, which is what `applyPatches` gets as its root.
      const [, chapterId, ...rest] = path;
      // If no chapter has the id, the objects stay as they are and the patch has no effect.
      chapters = chapters.map((chapter) =>
        chapter.id === chapterId ? applyPatches(chapter, [{ ...patch, path: rest }]) : chapter,
      );
    }
    // Changes of a drag still under way are dropped. They were recorded against values that the
    // replay may just have replaced.
    ctx.patchState({ chapters, patches: [], inversePatches: [] });
  }

  /** The place of the chapter that the engine shows. */
  private getEngineIndex(ctx: Context): number {
    // The engine is asked, not the selected id in the state, so the two may differ. The result is
    // -1 if the engine's chapter isn't in the list.
    const current = this.chapterService.getCurrentChapterId();
    return ctx.getState().chapters.findIndex(({ id }) => id === current);
  }

  private copyPicture(ctx: Context, sourceId: string, targetId: string): void {
    const thumbnails = this.store.selectSnapshot(getRegisteredThumbnails);
    const picture = thumbnails.get(sourceId);
    if (picture) {
      // Sends the registered pictures together with one more entry, which puts the source's
      // picture under the copy's id.
      ctx.dispatch(new ThumbnailsActions.RegisterThumbnails([...thumbnails, [targetId, picture]]));
      return;
    }
    // The source has no picture to share, so one is ordered under the copy's id.
    const background = this.store.selectSnapshot(getSelectedChapterBackground);
    ctx.dispatch(
      new ThumbnailsActions.TakePicture(
        targetId,
        background,
        ImageType.JPEG,
        0.92,
        SnapshotSize.medium,
        'square',
      ),
    );
  }
}

/**
 * Reads the list at the time of the call, so `removeChapter` must store the shortened list before
 * it selects by index.
 */
function selectAt(ctx: Context, index: number) {
  return ctx.dispatch(new ChaptersActions.SelectChapter(ctx.getState().chapters[index]));
}

/**
 * Throws instead of returning -1, because `with` and `toSpliced` would take -1 to mean the last
 * chapter.
 */
function findChapter(chapters: StoryChapter[], chapterId: string): number {
  const index = chapters.findIndex(({ id }) => id === chapterId);
  if (index < 0) throw new Error(`There is no chapter ${chapterId}`);
  return index;
}

/** Changes copies of the chapters: all of them, or none when one isn't there. */
function change(
  ctx: Context,
  chapterIds: string | string[],
  recipe: (chapter: Draft<StoryChapter>) => unknown,
): void {
  // The work is done on a local array that is stored once, at the end. For ['a', 'x'] the new a
  // exists just in this array when x makes the lookup throw, and the store never gets it.
  const chapters = [...ctx.getState().chapters];
  // `flat` lets one id and a list of ids take the same path. An empty list runs no recipe.
  for (const id of [chapterIds].flat()) {
    const index = findChapter(chapters, id);
    // Many recipes are short arrows that return what they assigned. Immer would take a returned
    // value for the new chapter, so `void` throws it away. Chapters that aren't named keep their
    // identity.
    chapters[index] = produce(chapters[index], (chapter) => void recipe(chapter));
  }
  ctx.patchState({ chapters });
}

/**
 * Replaces the given members whole. For a merge within a member, `change` has to be used.
 */
function set(ctx: Context, chapterIds: string | string[], members: Partial<StoryChapter>): void {
  change(ctx, chapterIds, (chapter) => Object.assign(chapter, members));
}

/** What isn't recorded waits for the next change that is: together they are one step. The patches go by chapter id. */
function changeUndoably(
  ctx: Context,
  chapterId: string,
  record: boolean,
  recipe: (chapter: Draft<StoryChapter>) => unknown,
  others: PatchGroup = [],
) {
  // `state` still holds the patches of earlier changes that weren't recorded, perhaps of another
  // chapter.
  const { chapters, ...state } = ctx.getState();
  const index = findChapter(chapters, chapterId);
  const changed = recordChange(chapters[index], recipe);
  // The recorded paths start at the chapter. The id in front makes them hold after the list has
  // been reordered, and it is the form that `applyPatch` takes apart.
  const locate = (patches: StatePatch[]) =>
    patches.map((patch) => ({ ...patch, path: ['chapters', chapterId, ...patch.path] }));
  const patches = [...state.patches, ...locate(changed.forward)];
  const inversePatches = [...state.inversePatches, ...locate(changed.inverse)];
  // The changed chapter is stored in either case, so a drag is seen at once. Recording empties the
  // gathered patches, since the step takes them over; otherwise the next step would contain them
  // again.
  ctx.patchState({
    chapters: chapters.with(index, changed.state),
    patches: record ? [] : patches,
    inversePatches: record ? [] : inversePatches,
  });
  if (!record) return;
  // Undoing runs from the last change to the first. A drag from 0 over 0.1 to 0.2 gathers "back to
  // 0" and "back to 0.1"; reversed, it ends at 0, but in the gathered order it would end at 0.1.
  const inverse = inversePatches.toReversed();
  const patchAction = ChaptersActions.ApplyPatch.type;
  // The groups of `others` stand before the chapter's own in the same undo step. They are sent
  // only with a recorded change.
  return storeUndoStep(ctx, [...others, { forward: patches, inverse, patchAction }]);
}
