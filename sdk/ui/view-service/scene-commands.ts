import { LiveAnnouncer } from '@angular/cdk/a11y';
import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { combineLatest, filter, take } from 'rxjs';
import * as CameraActions from '../../engine-bridge/camera/engine-camera.actions';
import { getChapterCameraEnabled } from '../../engine-bridge/camera/engine-camera.selectors';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { EngineTool } from '../../engine-bridge/engine/engine.model';
import {
  getActiveTool,
  getReady,
  getViewGraph,
  getXrayModeEnabled,
} from '../../engine-bridge/engine/engine.selectors';
import { createGraphLater, TreeGraphNode } from '../../engine-bridge/graph/tree-graph';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { getCheckedNodeIds, getNodes } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { isSelected } from '../../engine-bridge/nodes/is-selected';
import { FadeService } from '../../engine-bridge/paint/fade.service';
import * as BookmarkActions from '../../library/bookmarks/bookmarks.actions';
import { AnalyticsEvent } from '../../shell/analytics/analytics-event';
import { PendoService } from '../../shell/analytics/pendo.service';
import { getBreakpointLabel } from '../../shell/elements/breakpoint.selectors';
import { ViewWindow } from '../../shell/elements/ui-elements';
import { ExportType } from '../../shell/environment/enums';
import * as UndoActions from '../../shell/undo/undo.actions';
import { getHistory } from '../../shell/undo/undo.selectors';
import { readQuery, storyIdFromParams, storyTypeFromParams } from '../../shell/url/story-params';
import * as ViewSelectors from '../../shell/view/view.selectors';
import { AnimationService } from '../../story/animation/animation.service';
import { awaitChapter } from '../../story/chapters/await-chapter';
import { ChapterNavigation } from '../../story/chapters/chapter-navigation.service';
import { ChapterTransition, StoryChapter } from '../../story/chapters/story-chapter';
import * as ChapterActions from '../../story/chapters/story-chapters.actions';
import * as ChapterSelectors from '../../story/chapters/story-chapters.selectors';
import * as LabelActions from '../../story/labels/labels.actions';
import { StoryLabel } from '../../story/labels/story-label';
import * as StoryActions from '../../story/load/story.actions';
import { getIncomingStoryInfo } from '../../story/load/story.selectors';
import { getQuizModeActive } from '../../story/quiz/quiz.selectors';

const PREVIEW = 'preview';

/** Where a change of the chapter came from. */
export type ChapterSource = 'Keyboard' | 'Toolbar' | 'API' | 'Chapter List';

/** The half of `ViewService` that acts on story, chapters and structures. */
export abstract class SceneCommands {
  protected readonly store = inject(Store);
  protected readonly engineService = inject(EngineService);
  protected readonly liveAnnouncer = inject(LiveAnnouncer);
  protected readonly pendoService = inject(PendoService);
  protected readonly chapterNavigation = inject(ChapterNavigation);
  private readonly fadeService = inject(FadeService);
  private readonly animationService = inject(AnimationService);

  // Story

  normalizeQueryParams(query: Parameters<typeof readQuery>[0]): {
    id: string;
    type: ExportType;
    lang?: string;
  } {
    const params = readQuery(query);
    const id = storyIdFromParams(params);
    return { id, type: storyTypeFromParams(params), lang: params['lang'] };
  }

  /** The story opens as soon as the engine is ready, in the language of the one before. */
  initStory(
    id: string,
    type: ExportType,
    lang = this.store.selectSnapshot(ViewSelectors.getViewLanguage),
  ): void {
    const isPreview = id === PREVIEW;
    // What the library knows of the last story doesn't hold for this one, even if it can't be asked.
    this.store.dispatch(new BookmarkActions.SelectBookmarkSuccess(null));
    this.store.dispatch(new BookmarkActions.SelectBookmark(id, type, isPreview));
    this.store.dispatch(new StoryActions.SetIncomingStoryId(id, type, true));
    combineLatest([this.store.select(getReady), this.store.select(getIncomingStoryInfo)])
      .pipe(
        filter(([isReady, incoming]) => isReady && !!incoming?.id),
        take(1),
      )
      .subscribe(() => {
        this.store.dispatch(new ChapterActions.SelectChapter());
        this.store.dispatch(new StoryActions.LoadCurrentStory(id, type, lang, isPreview));
      });
  }

  /** Where the address names no story, the page around the viewer may name one, as soon as it hears of this. */
  awaitStory(): void {
    this.store
      .select(getReady)
      .pipe(filter(Boolean), take(1))
      .subscribe(() => this.engineService.fireEvent(EngineEvent.Started));
  }

  // Chapters

  nextChapter(source: ChapterSource): void {
    this.stepChapter(1, source);
  }
  previousChapter(source: ChapterSource): void {
    this.stepChapter(-1, source);
  }

  async selectChapter(chapter: StoryChapter): Promise<void> {
    if (this.store.selectSnapshot(getQuizModeActive)) return;
    this.trackNavigation('Chapter List');
    await this.chapterNavigation.goTo(chapter);
  }

  chapterTransition(transition: ChapterTransition): Promise<true> {
    return this.chapterNavigation.playTransition(transition);
  }

  /** Shows what the chapter shows, from where it wants it seen. Whoever only passes by asks for no structure. */
  initChapter({ camera }: Pick<StoryChapter, 'camera'>): void {
    const graph = createGraphLater(() => this.engineService.createViewGraph({}, false));
    this.store.dispatch(new EngineActions.SetGraph(graph));
    if (!camera?.location || !this.store.selectSnapshot(getChapterCameraEnabled)) return;
    const { location, action, rotationCenter } = camera;
    // Nobody would see the flight: it would show the story from afar first.
    const flies = action === 'flyTo' && this.engineService.canIRender();
    this.store.dispatch(new CameraActions.SetCamera(location, flies, undefined, rotationCenter));
  }

  playChapterFromStart(): void {
    awaitChapter(this.store).subscribe(() =>
      this.store.dispatch(new EngineActions.PlayChapterFromStart()),
    );
  }
  /** Tells whether it plays now. */
  toggleAnimation(): boolean {
    const wasPlaying = this.animationService.isPlaying();
    this.store.dispatch(new EngineActions.PlayAnimation(!wasPlaying));
    const isPlaying = this.animationService.isPlaying();
    // The button tells of it at once.
    this.store.dispatch(new EngineActions.SetAnimationPlaying(isPlaying));
    if (wasPlaying) this.engineService.pauseFreeAnimations();
    return isPlaying;
  }
  resetCamera(): void {
    const location = this.store.selectSnapshot(ChapterSelectors.getChapterCamera);
    if (location) this.store.dispatch(new CameraActions.SetCamera(location));
  }

  /** Undone steps fly to views of their own and select again what was selected: the rest waits for them. */
  resetChapter({ isForGood = true } = {}): void {
    this.store.dispatch(new UndoActions.UndoAll(this.chapterId)).subscribe(() => {
      if (isForGood) {
        void this.liveAnnouncer.announce('reset complete');
        this.leaveSelectedLabel();
      }
      this.resetCamera();
      this.store.dispatch(new NodeActions.UpdateNodesChecked(false));
      this.store.dispatch(new LabelActions.RemoveContextLabel());
    });
  }
  undo(): void {
    this.dispatchAndAnnounce(new UndoActions.Undo(this.chapterId), 'undo complete');
  }
  redo(): void {
    this.dispatchAndAnnounce(new UndoActions.Redo(this.chapterId), 'redo complete');
  }

  // Structures

  selectTool(tool: EngineTool): void {
    // The tour lets people select, also when it interrupts a quiz.
    const isTour = this.store.selectSnapshot(ViewSelectors.getOpenWindow) === ViewWindow.Tutorial;
    const isQuiz = this.store.selectSnapshot(getQuizModeActive) && !isTour;
    const chosen = isQuiz && tool === EngineTool.Select ? EngineTool.Quiz : tool;
    this.store.dispatch(new EngineActions.SetActiveTool(chosen));
  }

  delegateNodeClick(node: TreeGraphNode | null | undefined, tap: EngineActions.TapEvent): void {
    if (node) this.leaveSelectedLabel();
    else this.clearSelectedLabel();
    if (tap.srcEvent.shiftKey) return this.checkNode(node);
    if (!node) return this.letGo();
    if (this.store.selectSnapshot(ViewSelectors.getMultiPickModeEnabled)) {
      return this.checkNode(node);
    }
    const tool = this.store.selectSnapshot(getActiveTool);
    if (tool === EngineTool.Hide) this.hideNode(node);
    else if (tool === EngineTool.Select) this.selectNode(node);
    else if (tool === EngineTool.Isolate) this.isolateNode(node);
    else if (tool === EngineTool.Fade) this.fadeNode(node);
  }

  /** Checks this one alone, or lets go of all if it was checked. */
  selectNode(node: TreeGraphNode): void {
    const wasChecked = this.isChecked(node);
    const name = wasChecked ? this.nameSelection() : node.label;
    const release = new NodeActions.UpdateNodesChecked(false, [node.id], null, true);
    this.store.dispatch(wasChecked ? release : new NodeActions.UpdateNodeSelected(node.id, true));
    this.store.dispatch(new EngineActions.ExpandNode(node));
    this.describeNode(node);
    this.announceChecked(name, !wasChecked);
  }
  /** Its Latin name and its text come later. */
  describeNode(node: TreeGraphNode): void {
    const fallback = this.store.selectSnapshot(ViewSelectors.getNodeInfoFallback);
    const lang = this.store.selectSnapshot(ViewSelectors.getViewLanguage);
    this.store.dispatch(new EngineActions.QueryNodeInfo(node, fallback, lang));
  }

  /** Turns what `checked` says, or else how it is, into the opposite. */
  checkNode(node: TreeGraphNode | null | undefined, checked?: boolean): void {
    if (!node) return;
    const wasChecked = checked ?? isSelected(this.store.selectSnapshot(getNodes), node.id);
    this.store.dispatch(new NodeActions.UpdateNodesChecked(!wasChecked, [node.id]));
    this.store.dispatch(new NodeActions.UpdateNodeSelected(node.id));
    if (!wasChecked) this.describeNode(node);
    this.announceChecked(node.label, !wasChecked);
  }

  /** These, and no others. */
  checkOnly(objectIds: string[]): void {
    const checked = Object.fromEntries(objectIds.map((id) => [id, true]));
    this.store.dispatch(new NodeActions.UpdateNodesChecked(true, null, checked, true));
  }

  /** In x-ray mode, only the selection keeps its colours. */
  checkInXray(objectIds: string[]): void {
    if (this.store.selectSnapshot(getXrayModeEnabled)) this.checkOnly(objectIds);
  }

  dispatchAndAnnounce(action: object, text: string): void {
    this.store.dispatch(action).subscribe(() => void this.liveAnnouncer.announce(text));
  }
  /** Dispatches what makes a step to undo, and tells of it. Where all was so already, there is none. */
  changeScene(action: object, text: string, node?: TreeGraphNode): void {
    const history = this.store.selectSnapshot(getHistory);
    const name = this.getTellableName(node?.label);
    this.store.dispatch(action).subscribe(() => {
      const isChanged = this.store.selectSnapshot(getHistory) !== history;
      const told = isChanged ? text : 'Nothing to change';
      void this.liveAnnouncer.announce(name ? `${told}: ${name}` : told);
    });
  }
  hideNode(node: TreeGraphNode): void {
    // In a quiz, what is checked is the answer: it goes only with what is hidden.
    const isAnswering = this.store.selectSnapshot(getQuizModeActive);
    const record = isAnswering || 'withSelection';
    const hiding = new NodeActions.UpdateNodesShown(false, [node.id], null, record);
    this.changeScene(hiding, 'Object hidden', node);
    this.store.dispatch(new NodeActions.UpdateNodesChecked(false, isAnswering ? [node.id] : null));
  }
  isolateNode(node: TreeGraphNode): void {
    this.store.dispatch(new NodeActions.UpdateNodesShown(false));
    const showing = new NodeActions.UpdateNodesShown(true, [node.id]);
    this.changeScene(showing, 'Isolate complete', node);
  }
  fadeNode(node: TreeGraphNode): void {
    this.changeScene(this.fadeService.fade([node.id]), 'Fade complete', node);
  }
  hideSelectedStructures(): void {
    const checkedIds = this.store.selectSnapshot(getCheckedNodeIds);
    this.changeScene(new NodeActions.UpdateNodesShown(false, checkedIds), 'Object hidden');
  }
  clearSelectedNodes(): void {
    this.store.dispatch(new NodeActions.UpdateNodeSelected());
    this.store.dispatch(new NodeActions.UpdateNodesChecked(false));
  }
  /** Takes back all steps that people have made in the chapter, not only fades. */
  clearFadedNodes(): void {
    this.store.dispatch(new UndoActions.UndoAll(this.chapterId));
    this.clearSelectedNodes(); // also what that has selected again
  }

  // Labels

  selectLabel(label: StoryLabel, fly = false): void {
    this.store.dispatch(new LabelActions.SelectLabel(label));
    if (fly && label.objectId && !label.states?.length) {
      this.store.dispatch(new EngineActions.FlyToObject(label.objectId));
    }
  }
  clearSelectedLabel(): void {
    this.store.dispatch(new LabelActions.SelectLabel());
  }
  /** For a structure: the view stays with it, where it would fly back to the chapter's. */
  leaveSelectedLabel(): void {
    this.store.dispatch(new CameraActions.SetZoomed(false));
    this.clearSelectedLabel();
  }

  private get chapterId(): string {
    return this.store.selectSnapshot(ChapterSelectors.getSelectedChapterId) ?? '';
  }

  private isChecked({ id }: TreeGraphNode): boolean {
    const nodes = this.store.selectSnapshot(getNodes);
    return Object.hasOwn(nodes, id) && nodes[id].checked;
  }

  private stepChapter(step: number, source: ChapterSource): void {
    const chapter = this.chapterNavigation.getNeighbour(step);
    this.trackNavigation(source);
    if (chapter) void this.selectChapter(chapter);
  }

  private trackNavigation(source: ChapterSource): void {
    const breakpoint = this.store.selectSnapshot(getBreakpointLabel);
    this.pendoService.trackOncePerSession(AnalyticsEvent.DiscoveredChapterNav, {
      source,
      breakpoint,
    });
  }

  private letGo(): void {
    const name = this.nameSelection();
    this.clearSelectedNodes();
    if (name) this.announceChecked(name, false);
  }
  /** A group goes by its own name, not by those of its parts. */
  private nameSelection(): string {
    const { nodes, predecessors } = this.store.selectSnapshot(getViewGraph);
    const states = this.store.selectSnapshot(getNodes);
    return this.store
      .selectSnapshot(getCheckedNodeIds)
      .filter((id) => !states[predecessors[id]]?.checked)
      .map((id) => nodes[id]?.label ?? 'Structure')
      .join(', ');
  }
  private announceChecked(label: string | undefined, isChecked: boolean): void {
    const name = this.getTellableName(label) ?? 'Structure';
    void this.liveAnnouncer.announce(`${name} ${isChecked ? 'selected' : 'not selected'}`);
  }
  /** None in a quiz: it may be what that asks for. */
  private getTellableName(label: string | undefined): string | undefined {
    return this.store.selectSnapshot(getQuizModeActive) ? undefined : label;
  }
}
