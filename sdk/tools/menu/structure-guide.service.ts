import { inject, Injectable } from '@angular/core';
import { Actions, ofActionDispatched, ofActionSuccessful, Store } from '@ngxs/store';
import {
  asapScheduler,
  delayWhen,
  filter,
  first,
  fromEvent,
  map,
  merge,
  observeOn,
  skip,
  Subscription,
  take,
  takeUntil,
  timer,
} from 'rxjs';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import * as CameraActions from '../../engine-bridge/camera/engine-camera.actions';
import { getPoseAhead } from '../../engine-bridge/camera/pose-ahead';
import { isCovered, isWall } from '../../engine-bridge/camera/surface-spot';
import { CameraRecord } from '../../engine-bridge/engine-types';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { getViewGraph, getXrayModeEnabled } from '../../engine-bridge/engine/engine.selectors';
import { GraphService } from '../../engine-bridge/graph/graph.service';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { ENGINE_NODES } from '../../engine-bridge/nodes/engine-nodes.model';
import {
  getCheckedNodeIds,
  getCheckedNodes,
  getInitialNodes,
  getNodes,
  getSelectedNode,
} from '../../engine-bridge/nodes/engine-nodes.selectors';
import { findTopmost } from '../../engine-bridge/nodes/find-topmost';
import { listMarkedBy, recordChoice } from '../../engine-bridge/nodes/node-updates';
import { FadeService } from '../../engine-bridge/paint/fade.service';
import { OriginalRecipe } from '../../engine-bridge/paint/paint-presets';
import { PaintRecipe } from '../../engine-bridge/paint/paint-recipe';
import { PaintService } from '../../engine-bridge/paint/paint.service';
import { switchXray } from '../../engine-bridge/paint/switch-xray';
import { doPanelsCoverView } from '../../shell/elements/breakpoint.selectors';
import * as UndoActions from '../../shell/undo/undo.actions';
import { PatchGroup, StatePatch } from '../../shell/undo/undo.model';
import { getHistory } from '../../shell/undo/undo.selectors';
import * as ViewActions from '../../shell/view/view.actions';
import { ChapterNavigation } from '../../story/chapters/chapter-navigation.service';
import { getChapterCamera } from '../../story/chapters/story-chapters.selectors';
import { getQuizModeActive } from '../../story/quiz/quiz.selectors';
import { ViewService } from '../../ui/view-service/view.service';
import { SceneSteps } from '../undo/scene-steps.service';
import { OpenedSpace } from './opened-space.service';

/** After the first tap, the second one has come by then, also on a slow device. */
const SECOND_TAP_TIME = 1000; // ms

interface SeenStructure {
  id: string;
  view: CameraRecord;
  /** Where people came from to see it. */
  viewBefore?: CameraRecord | null;
}

/** Leads people to the structure that they have chosen by its name: they want to see it, wherever it lies. */
@Injectable({ providedIn: 'root' })
export class StructureGuide {
  private readonly actions = inject(Actions);
  private readonly cameraService = inject(CameraService);
  private readonly chapterNavigation = inject(ChapterNavigation);
  private readonly engineService = inject(EngineService);
  private readonly fadeService = inject(FadeService);
  private readonly graphService = inject(GraphService);
  private readonly openedSpace = inject(OpenedSpace);
  private readonly paintService = inject(PaintService);
  private readonly sceneSteps = inject(SceneSteps);
  private readonly store = inject(Store);
  private readonly viewService = inject(ViewService);
  /** For it, all else is faded. Whoever lets go of it gets as far away again as before. */
  private found: { id: string; viewBefore?: CameraRecord; undoBefore?: StatePatch[] } | undefined;
  /** What people last flew to. */
  private nearId?: string | null;
  /** For the moment when the list lies over what was chosen from it. */
  private listWait?: Subscription;
  /** By the patches that select something again that people have come to see: what lies before it fades anew. */
  private readonly returningIds = new WeakMap<StatePatch[], string>();
  /** What showed of structures when they were last hidden by their names, by chapter and structure. */
  private readonly lastShown = new Map<string, string[]>();

  constructor() {
    this.actions
      .pipe(ofActionDispatched(UndoActions.SavePatches))
      .subscribe(({ patches }) => this.noteRelease(patches));
    this.actions.pipe(ofActionDispatched(UndoActions.UndoAll)).subscribe(() => {
      this.lastShown.clear();
      this.cover();
    });
    this.actions
      .pipe(
        ofActionDispatched(NodeActions.ApplyPatch),
        filter(({ patches }) => patches === this.found?.undoBefore),
        map(() => ({ ...this.found!, view: getPoseAhead() })),
        observeOn(asapScheduler), // once the step is done
      )
      .subscribe((found) => this.leave(found));
    this.actions
      .pipe(ofActionDispatched(EngineActions.FlyToObject))
      .subscribe(({ objectId }) => (this.nearId = objectId));
    // What a step brings back may hide what is selected, whose name would then lie on that.
    const steps = [UndoActions.Undo, UndoActions.Redo] as const;
    this.actions
      .pipe(
        ofActionDispatched(...steps),
        map(() => this.findSeenSelection()),
        filter((seen) => seen !== undefined),
        delayWhen(() => this.actions.pipe(ofActionSuccessful(...steps))),
        observeOn(asapScheduler), // once what the step selects again shows through the others
        filter(({ id }) => isCovered(id, getPoseAhead())),
      )
      .subscribe((hidden) => this.leave(hidden));
    // What comes back out of sight would seem not to.
    this.actions
      .pipe(
        ofActionSuccessful(UndoActions.Undo),
        map(() => this.store.selectSnapshot(getHistory)?.redoStack.at(-1) ?? []),
        map((step) =>
          step.flatMap(({ inverse }) => [
            ...listMarkedBy(inverse, 'shown'),
            ...listMarkedBy(inverse, 'checked'),
          ]),
        ),
        observeOn(asapScheduler), // once the step has led elsewhere
        filter((ids) => ids.length > 0 && !ids.some((id) => this.cameraService.isInView(id))),
      )
      .subscribe(() => this.stepBack(getPoseAhead()));
    // Undo and redo select it behind the others.
    this.actions
      .pipe(
        ofActionSuccessful(NodeActions.ApplyPatch),
        map(({ patches }) => this.returningIds.get(patches)),
        filter((id) => id !== undefined),
        observeOn(asapScheduler), // once the step is done
      )
      .subscribe((id) => this.uncover(id));
  }

  get foundId(): string | undefined {
    return this.found?.id;
  }

  /** Selects it alone, and leads there. */
  choose(id: string, opensBranch = false): void {
    this.chapterNavigation.arrive();
    this.select(id, [], opensBranch);
  }
  /** Selects it with the others, and leads to where one sees them all. */
  add(id: string): void {
    this.chapterNavigation.arrive();
    this.select(id, this.store.selectSnapshot(getCheckedNodeIds), true);
  }
  private select(id: string, others: string[], goesOn: boolean): void {
    const choice = recordChoice(this.store.selectSnapshot(ENGINE_NODES), id, others);
    this.noteRelease(choice);
    for (const { forward } of choice) this.returningIds.set(forward, id);
    this.store.dispatch(new NodeActions.UpdateNodesChecked(true, [...others, id], null, true));
    this.leadTo(id, goesOn, choice, others);
  }

  /**
   * What had to come back for it is one step to undo, with the choice and the flight. Whoever opens a branch, or chooses
   * several, goes on in the tree.
   */
  leadTo(id: string, goesOn = false, choice: PatchGroup = [], others: string[] = []): void {
    this.viewService.leaveSelectedLabel(); // Its text may lie on the structure.
    this.listWait?.unsubscribe();
    if (!goesOn) this.clearSight();
    const viewBefore = this.found ? this.found.viewBefore : getPoseAhead();
    if (!others.length) this.cover();
    const step = this.bringBack(id);
    this.openedSpace.putBack(id);
    this.uncover(id, viewBefore);
    if (step.length) {
      const flight = this.sceneSteps.recordFlight(this.cameraService.findView(id, others));
      step.push(flight, ...choice); // The name of what is selected again waits until a flight has ended.
    }
    this.store.dispatch(new EngineActions.FlyToObject(id, true, undefined, others));
    if (step.length) this.store.dispatch(new UndoActions.SavePatches(step));
  }

  /** Whoever asks dispatches the answer, which makes it one step to undo. */
  toggle(id: string, show: boolean): UndoActions.SavePatches | NodeActions.UpdateNodesShown {
    if (show) return new UndoActions.SavePatches(this.show(id));
    this.noteShown(id);
    return new NodeActions.UpdateNodesShown(false, [id]);
  }

  /** For whoever selects again what was found. The store may be about to do that, and the model still be loading. */
  uncoverAgain(id: string): void {
    queueMicrotask(() => this.fadeOthers(id));
  }

  /** Closes the list as soon as it covers the model: at once, or when a phone is turned. Who searches on keeps it. */
  private clearSight(): void {
    const searchesOn = merge(
      fromEvent(document, 'input'),
      this.actions.pipe(ofActionDispatched(ViewActions.SetSearchDisplayMode)),
    );
    this.listWait = this.store
      .select(doPanelsCoverView)
      .pipe(first(Boolean), takeUntil(searchesOn))
      .subscribe(() => this.viewService.toggleSearch(null, false));
  }

  private findSeenSelection(): SeenStructure | undefined {
    const view = getPoseAhead();
    const { objectId: id = '', checked, shown } = this.store.selectSnapshot(getSelectedNode) ?? {};
    if (!checked || !shown || isCovered(id, view)) return undefined;
    const viewBefore = id === this.nearId ? this.store.selectSnapshot(getChapterCamera) : null;
    return { id, view, viewBefore };
  }

  /** Whoever undoes what they did before they found it wants to see that: what is faded for it would hide the change. */
  private leave({ id, view, viewBefore }: SeenStructure): void {
    if (!this.isSelected(id)) return; // The step has selected another one again.
    this.cover();
    // In a quiz, what is selected is the answer.
    if (!this.store.selectSnapshot(getQuizModeActive)) this.viewService.clearSelectedNodes();
    if (viewBefore && isCovered(id, view)) this.stepBack(view, viewBefore);
  }

  private isSelected(id: string): boolean {
    return !!this.store.selectSnapshot(getNodes)[id]?.checked;
  }

  private noteRelease(step: PatchGroup): void {
    const id = this.foundId;
    if (!id) return;
    const release = step.find(({ inverse }) => listMarkedBy(inverse, 'checked').includes(id));
    if (release) this.returningIds.set(release.inverse, id);
  }

  private noteShown(id: string): void {
    const nodes = this.store.selectSnapshot(getNodes);
    const shown = this.findLeaves(id).filter((leaf) => nodes[leaf]?.shown);
    if (shown.length) this.lastShown.set(this.getKey(id), shown);
  }
  private getKey(id: string): string {
    return `${this.store.selectSnapshot(ENGINE_NODES).activeChapterId} ${id}`;
  }
  private findLeaves(...ids: string[]): string[] {
    const viewGraph = this.store.selectSnapshot(getViewGraph);
    return this.graphService.getAllLeafDescendants(viewGraph, ids);
  }

  /**
   * Where others lie before it, or it is see-through itself, they fade for as long as it is selected, and it is whole. So they
   * do where it hides what is selected with it. Until it is there, one can't say.
   */
  private uncover(id: string, viewBefore?: CameraRecord): void {
    this.hold(id);
    this.engineService.awaitPlace(id).subscribe(() => {
      const selectedIds = findTopmost(this.store.selectSnapshot(getCheckedNodeIds));
      const view = this.cameraService.findView(id, selectedIds);
      if (!view) return;
      const isAnyCovered = selectedIds.some((selectedId) => isCovered(selectedId, view));
      if (isAnyCovered || this.isSeeThrough(id)) this.fadeOthers(id, viewBefore);
    });
  }
  /** Else an animation could fade it away under its name. */
  private hold(id: string): void {
    this.paintService.hold(id, true);
    this.store
      .select(getCheckedNodes)
      .pipe(
        filter(() => !this.isSelected(id)),
        take(1),
      )
      .subscribe(() => this.paintService.hold(id, false));
  }
  private isSeeThrough(id: string): boolean {
    const nodes = this.store.selectSnapshot(getNodes);
    const shown = this.findLeaves(id).filter((leaf) => nodes[leaf]?.shown);
    const seeThrough = shown.filter((leaf) => this.paintService.isSeeThrough(leaf));
    return seeThrough.length > shown.length / 2;
  }
  private fadeOthers(id: string, viewBefore = this.store.selectSnapshot(getChapterCamera)): void {
    if (!this.isSelected(id) || this.store.selectSnapshot(getXrayModeEnabled)) return;
    switchXray(this.store, this.engineService, true);
    const stepBefore = this.store.selectSnapshot(getHistory)?.undoStack.at(-1);
    const found = { id, viewBefore, undoBefore: stepBefore?.[0].inverse };
    this.found = found;
    let selectedIds = [id];
    const covers = new Set<string>();
    this.store
      .select(getCheckedNodes)
      .pipe(
        map((nodes) => ({ nodes, view: getPoseAhead() })),
        observeOn(asapScheduler), // once the step is saved that lets go of it
        takeUntil(this.actions.pipe(ofActionDispatched(EngineActions.SetXrayMode))),
      )
      .subscribe({
        next: ({ nodes, view }) => {
          // In x-ray mode, what is selected from then on would only keep its colours.
          this.paintService.highlightAll(this.store.selectSnapshot(getCheckedNodeIds), true);
          const idsBefore = [found.id, ...selectedIds];
          selectedIds = nodes.map(({ objectId }) => objectId);
          // Of several, people may let go of one after the other, and of a group's parts as well.
          const isFoundLeft = this.findLeaves(found.id).some((leaf) => selectedIds.includes(leaf));
          const keptId = isFoundLeft
            ? found.id
            : idsBefore.find((before) => selectedIds.includes(before));
          const isHidden = !nodes.some(({ shown }) => shown);
          if (keptId && !isHidden) {
            this.letPressesThroughTo(selectedIds);
            this.fadeCovers([...new Set([keptId, ...selectedIds])], covers);
            // From as near as the one that was found, another can't be recognised, or lies before all.
            if (keptId !== found.id || isWall(view)) this.stepBack(view, viewBefore);
            found.id = keptId;
            return;
          }
          this.cover();
          if (keptId) this.awaitReturn(keptId, view);
          else this.awaitSecondTap(idsBefore, viewBefore);
          if (viewBefore && isWall(view)) this.stepBack(view, viewBefore);
        },
        complete: () => {
          this.found = undefined;
          this.engineService.setPickedThrough([]);
        },
      });
  }
  /**
   * Of several that are selected, what hides another one keeps no more than its yellow. So does the rest of its group, among
   * which one couldn't make out the other.
   */
  private fadeCovers(selectedIds: string[], covers: Set<string>): void {
    const kept = [...covers].filter((id) => this.isSelected(id));
    this.paintService.paintAll(kept, OriginalRecipe);
    covers.clear();
    const view = getPoseAhead();
    const topmost = findTopmost(selectedIds);
    const groups = topmost.map((id) => this.findLeaves(id));
    for (const id of topmost) {
      let count: number;
      do {
        count = covers.size;
        if (!isCovered(id, view, covers)) break;
        const hiding = groups.filter((leaves) => leaves.some((leaf) => covers.has(leaf))).flat();
        for (const leaf of hiding) this.paintService.fade(leaf);
        hiding.forEach((leaf) => covers.add(leaf));
      } while (covers.size > count); // Behind the first ones may lie more.
    }
  }
  /** The first tap of a double one lets go of all, and the second leads to the one that was tapped, or that part of it. */
  private awaitSecondTap(ids: string[], viewBefore: CameraRecord | undefined): void {
    this.actions
      .pipe(
        ofActionDispatched(EngineActions.FlyToObject),
        // The second tap may choose it again. Whoever taps once more, or flies there later, means something else.
        takeUntil(
          merge(
            this.actions.pipe(ofActionDispatched(EngineActions.ClickNode), skip(1)),
            timer(SECOND_TAP_TIME),
          ),
        ),
        take(1),
        map(({ objectId }) => [...ids, ...this.findLeaves(...ids)].find((id) => id === objectId)),
        filter((part) => part !== undefined),
        observeOn(asapScheduler), // once the flight has begun
      )
      .subscribe((part) => {
        this.uncover(part, viewBefore);
        // Without what lay before it, one gets nearer.
        this.store.dispatch(new EngineActions.FlyToObject(part));
      });
  }
  /** From nearby, what lies before it would fill the view. Some let go of it to be led elsewhere. */
  private stepBack(
    view: CameraRecord,
    viewBefore: CameraRecord | undefined = this.store.selectSnapshot(getChapterCamera),
  ): void {
    const target = viewBefore && this.cameraService.findViewFromAsFar(viewBefore);
    if (!target || !this.cameraService.areCamerasEqual(view, getPoseAhead())) return;
    this.store.dispatch(new CameraActions.SetCamera(target));
  }
  /** What is hidden stays selected, and an undo may bring it back behind the others. */
  private awaitReturn(id: string, view: CameraRecord): void {
    this.store
      .select(getCheckedNodes)
      .pipe(
        first((nodes) => !this.isSelected(id) || nodes.some(({ shown }) => shown)),
        observeOn(asapScheduler), // once the step is done
      )
      .subscribe(() => {
        if (!this.isSelected(id)) return;
        this.uncover(id);
        this.store.dispatch(new CameraActions.SetCamera(view));
      });
  }
  private cover(): void {
    if (this.found) switchXray(this.store, this.engineService, false);
  }

  private letPressesThroughTo(ids: string[]): void {
    const viewGraph = this.store.selectSnapshot(getViewGraph);
    this.engineService.setPickedThrough(this.graphService.getInverseSelection(viewGraph, ids));
  }

  /**
   * Where most of a group has been hidden, as after isolating a part, or faded away by an animation, it returns. A few such
   * parts stay away: people look at what lies behind them.
   */
  private bringBack(id: string): PatchGroup {
    const missing = this.findMissing(id);
    const { meant, hidden, fadedAway } = missing;
    const isMostThere = new Set([...hidden, ...fadedAway]).size <= meant.length / 2;
    return isMostThere ? [] : this.show(id, missing, this.fadeService.letGo());
  }
  /** All that is hidden of it returns, in its own colours also where people had faded it. */
  private show(
    id: string,
    { meant, hidden, fadedAway } = this.findMissing(id),
    paints: Record<string, PaintRecipe> = {},
  ): PatchGroup {
    const shown = Object.fromEntries([id, ...hidden].map((shownId) => [shownId, true]));
    const unfaded = fadedAway.length > meant.length / 2 ? fadedAway : [];
    return this.sceneSteps.show(shown, { ...paints, ...this.fadeService.unfade([id]) }, unfaded);
  }
  /** Meant is what people saw of it last, or else all that the chapter shows, or all its parts where that shows none. */
  private findMissing(id: string) {
    const nodes = this.store.selectSnapshot(getNodes);
    const start = this.store.selectSnapshot(getInitialNodes);
    const leaves = this.findLeaves(id);
    const ofChapter = leaves.filter((leaf) => start[leaf]?.shown || start[leaf]?.peeled);
    const meant = this.lastShown.get(this.getKey(id)) ?? (ofChapter.length ? ofChapter : leaves);
    const hidden = meant.filter((leaf) => nodes[leaf]?.shown === false);
    const fadedAway = meant.filter((leaf) => nodes[leaf] && this.paintService.isFadedAway(leaf));
    return { meant, hidden, fadedAway };
  }
}
