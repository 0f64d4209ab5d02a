/*
 * Turns a press in a structure's menu into changes of the scene, the selection, the camera or the
 * editing tools. Its methods take a graph node, read what they need from store snapshots, and then
 * dispatch an action or hand one to ViewService together with the text to announce. Flying, and
 * showing or hiding by name, go through StructureGuide, which remembers what was found and what
 * showed before. Methods that would change the selection as a side effect ask isAnswering first.
 * While the menu is open, closeInTime listens for whatever should close it.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
  output,
  viewChild,
} from '@angular/core';
import { MatDivider } from '@angular/material/divider';
import { MatMenu, MatMenuContent, MatMenuItem, MatMenuTrigger } from '@angular/material/menu';
import { MatSnackBar } from '@angular/material/snack-bar';
import { Store } from '@ngxs/store';
import { filter, fromEvent, merge, skip, Subject, takeUntil, tap } from 'rxjs';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import * as CameraActions from '../../engine-bridge/camera/engine-camera.actions';
import * as PaintActions from '../../engine-bridge/edit/edit-paint.actions';
import * as EditActions from '../../engine-bridge/edit/edit.actions';
import { EditView } from '../../engine-bridge/edit/edit.model';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { EngineTool } from '../../engine-bridge/engine/engine.model';
import { getViewGraph } from '../../engine-bridge/engine/engine.selectors';
import { GraphService } from '../../engine-bridge/graph/graph.service';
import { TreeGraphNode } from '../../engine-bridge/graph/tree-graph';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { ENGINE_NODES } from '../../engine-bridge/nodes/engine-nodes.model';
import {
  getActiveChapter,
  getNodePaint,
  getNodes,
} from '../../engine-bridge/nodes/engine-nodes.selectors';
import { recordRelease } from '../../engine-bridge/nodes/node-updates';
import { EngineRecipe } from '../../engine-bridge/paint/engine-recipe';
import { FadeService } from '../../engine-bridge/paint/fade.service';
import { PaintRecipe } from '../../engine-bridge/paint/paint-recipe';
import { findShownBoundary } from '../../engine-bridge/shown-boundary';
import { Application } from '../../shell/environment/enums';
import { createListener } from '../../shell/store/create-listener';
import * as UndoActions from '../../shell/undo/undo.actions';
import { getQuizModeActive } from '../../story/quiz/quiz.selectors';
import { ClipboardService } from '../../ui/clipboard/clipboard.service';
import { ButtonComponent, ButtonTheme } from '../../ui/kit/button.component';
import { FlagApplicationDirective } from '../../ui/kit/flag-application.directive';
import { IconComponent } from '../../ui/kit/icon.component';
import { ViewService } from '../../ui/view-service/view.service';
import { SceneSteps } from '../undo/scene-steps.service';
import { StructureGuide } from './structure-guide.service';

/**
 * One for the whole module and not one per component: that is how a menu that opens reaches one
 * that is open in another instance.
 */
const openings = new Subject<void>();

/** What one can do with a structure. */
@Component({
  selector: 'app-node-actions',
  imports: [
    ButtonComponent,
    FlagApplicationDirective,
    IconComponent,
    MatDivider,
    MatMenu,
    MatMenuContent,
    MatMenuItem,
    MatMenuTrigger,
  ],
  templateUrl: './node-actions.component.html',
  styles: `
    app-icon {
      font-size: 14px;
    }
    :host > button {
      position: relative;
    }
    /* Where fingers may miss the button, if whoever places it has room. */
    :host > button::before {
      position: absolute;
      inset-block: var(--reach-block, 0);
      inset-inline: var(--reach-inline, 0);
      content: '';
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class NodeActionsComponent {
  /**
   * Templates reach only members of the class, so the enum is passed on here.
   */
  protected readonly Application = Application;
  /** Part of the address of every editing page. */
  protected readonly EDITING = '/edit';

  /**
   * Within this class only shortId reads it; the actions work on the node that they are given.
   */
  readonly node = input.required<TreeGraphNode>();
  readonly theme = input<`${ButtonTheme}`>(ButtonTheme.Dark);
  readonly eventCategory = input('');
  readonly nodeActionsClosed = output();
  /**
   * Reading it before the template has rendered throws.
   */
  readonly nodeActionsTrigger = viewChild.required(MatMenuTrigger);
  /** While the menu is open. */
  readonly firstEntry = viewChild(MatMenuItem);

  private readonly announcer = inject(LiveAnnouncer);
  private readonly cameraService = inject(CameraService);
  private readonly clipboardService = inject(ClipboardService);
  private readonly engineService = inject(EngineService);
  private readonly fadeService = inject(FadeService);
  private readonly graphService = inject(GraphService);
  private readonly guide = inject(StructureGuide);
  private readonly listener = createListener();
  private readonly sceneSteps = inject(SceneSteps);
  private readonly snackBar = inject(MatSnackBar);
  private readonly store = inject(Store);
  private readonly viewService = inject(ViewService);

  /** In a quiz, what is checked is the answer. */
  protected readonly isAnswering = this.store.selectSignal(getQuizModeActive);

  /**
   * Gives 'heart' for 'a-heart' and 'lung' for 'lung'. With more than one hyphen the first part is
   * taken: 'a-b-c' gives 'a'.
   */
  protected readonly shortId = computed(() => {
    const parts = this.node().id.split('-');
    return parts.length === 2 ? parts[1] : parts[0];
  });

  protected closeInTime(): void {
    // Has to come before the merge below is followed. Afterwards, this menu would hear its own
    // opening and close at once.
    openings.next();
    const trigger = this.nodeActionsTrigger();
    // The width at opening, which later resize events are compared with.
    const { innerWidth } = window;
    const reasons = merge(
      // Two hands can press the buttons of two structures at once.
      openings,
      // The menu covers the page: the browser would show its own over it.
      fromEvent(document, 'contextmenu').pipe(tap((event) => event.preventDefault())),
      // The label with the menu's button goes elsewhere then. A keyboard that leaves the screen changes only the height.
      fromEvent(window, 'resize').pipe(filter(() => window.innerWidth !== innerWidth)),
      // Embedding pages change the chapter at any time, and the next one may not show the structure.
      this.store.select(getActiveChapter).pipe(skip(1)),
    );
    // However the menu closes, menuClosed ends all four listeners, so the browser's own menu works
    // again on the page.
    this.listener.follow(reasons.pipe(takeUntil(trigger.menuClosed)), () => trigger.closeMenu());
  }

  protected onMenuClosed(): void {
    this.nodeActionsClosed.emit();
  }

  // Selection

  checkNode({ id }: TreeGraphNode, checked?: boolean): void {
    // An id without a node state counts as unchecked.
    const isChecked = this.store.selectSnapshot(getNodes)[id]?.checked;
    // An explicit false has to uncheck: with || in place of ??, it would fall through to the
    // toggle and check a node that is unchecked.
    this.store.dispatch(new NodeActions.UpdateNodesChecked(checked ?? !isChecked, [id]));
  }
  /**
   * Checks everything and then takes the node out. The other way round, the node would end up
   * checked as well.
   */
  checkInverse({ id }: TreeGraphNode): void {
    this.store.dispatch(new NodeActions.UpdateNodesChecked(true));
    this.store.dispatch(new NodeActions.UpdateNodesChecked(false, [id]));
  }
  togglePickable({ id }: TreeGraphNode, pickable: boolean): void {
    this.store.dispatch(new NodeActions.UpdateNodesPickable(pickable, [id]));
  }
  /**
   * The order matters here too: switching all off last would leave nothing to pick, not even the
   * node.
   */
  makeEverythingElseUnpickale({ id }: TreeGraphNode): void {
    this.store.dispatch(new NodeActions.UpdateNodesPickable(false));
    this.store.dispatch(new NodeActions.UpdateNodesPickable(true, [id]));
  }

  // What shows

  toggleVisible({ id }: TreeGraphNode, show: boolean): void {
    const text = `Object ${show ? 'shown' : 'hidden'}`;
    // The guide only builds the action, and the caller has to dispatch it. For hiding, it first
    // notes which leaves show, so that showing can bring back the same ones.
    this.viewService.changeScene(this.guide.toggle(id, show), text);
  }

  /** Shows the node alone and flies to it, as one step to undo. */
  hideInverse({ id }: TreeGraphNode): void {
    const viewGraph = this.store.selectSnapshot(getViewGraph);
    const kept = this.graphService.getAllLeafDescendants(viewGraph, [id]);
    const others = this.graphService.getInverseSelection(viewGraph, [id]);
    // Names leaves, not groups. With a group of atrium and valve beside a lung, isolating the
    // group gives atrium: true, valve: true, lung: false.
    const patch = Object.fromEntries([
      ...kept.map((leaf) => [leaf, true]),
      ...others.map((leaf) => [leaf, false]),
    ]);
    const step = this.sceneSteps.show(patch, this.fadeService.standOut([id]));
    // Has to stand before the flight is added, as that would turn an empty step into one that can
    // be undone.
    if (!step.length) return;

    // Nobody knows yet where a structure lies that has never been loaded.
    const boundary = this.engineService.getObjectLoaded(id)
      ? findShownBoundary(id, kept)
      : undefined;
    // Records the flight for the history without starting it. Its forward patches are used again
    // below, so that the flight now and a redo lead to the same pose.
    const flight = this.sceneSteps.recordFlight(
      boundary && this.cameraService.cameraAfterFlyTo(boundary),
    );
    step.push(flight);
    // Reads what is checked now, so it has to run before the selection is cleared at the end;
    // later there would be nothing left to record.
    if (!this.isAnswering()) step.push(...recordRelease(this.store.selectSnapshot(ENGINE_NODES)));
    const flyThere = boundary
      ? new CameraActions.PatchCameraState(flight.forward)
      : new EngineActions.FlyToObject(id);
    this.store.dispatch(flyThere);
    this.viewService.changeScene(new UndoActions.SavePatches(step), 'Isolate complete');

    // The step above holds the release already, so one undo also checks again what this lets go
    // of.
    if (!this.isAnswering()) this.viewService.clearSelectedNodes();
  }

  fadeNode({ id }: TreeGraphNode): void {
    this.viewService.changeScene(this.fadeService.fade([id]), 'Fade complete');
  }
  fadeInverseNodes({ id }: TreeGraphNode): void {
    // Where they are faded already, for what is selected, one sees only that go back to its own colours.
    const letsGo = this.guide.foundId && !this.isAnswering();
    // letsGo is worked out beforehand because clearing the selection makes the guide forget what
    // it had found.
    const fading = this.fadeService.fadeOthers([id], letsGo ? 'withSelection' : true);
    this.viewService.changeScene(fading, 'Fade complete');
    // Three cases: with a found structure the selection goes; without one the node may be checked,
    // so that it stands out in x-ray mode; in a quiz neither happens.
    if (letsGo) this.viewService.clearSelectedNodes();
    else if (!this.isAnswering()) this.viewService.checkInXray([id]);
  }
  flyToNode({ id }: TreeGraphNode): void {
    // Both lead to the structure, but choose also selects it alone, which would replace the
    // answer.
    if (this.isAnswering()) this.guide.leadTo(id);
    else this.guide.choose(id);
    void this.announcer.announce('Fly to complete');
  }

  // Editing

  editNodeLabel(node: TreeGraphNode): void {
    this.store.dispatch(new EngineActions.SetLabelEditNode(node));
  }
  copy(text: string): void {
    this.clipboardService.copyToClipboard(text, 'text').subscribe((isCopied) => {
      // A copy that didn't work shows no message.
      if (isCopied) this.snackBar.open(`Copied ${text} to clipboard.`);
    });
  }
  samplePaint({ id }: TreeGraphNode): void {
    const paint = this.store.selectSnapshot(getNodePaint)(id);
    // Paint may be missing or hold no real recipe; both count as unpainted.
    const isPainted = paint && EngineRecipe.isRealRecipe(PaintRecipe.toEngine(paint));
    // Sampling an unpainted structure clears the current recipe, so the one from an earlier sample
    // doesn't stay in the tool.
    this.store.dispatch(
      isPainted ? new PaintActions.SetColorRecipe(paint) : new PaintActions.ClearCurrentRecipe(),
    );
    this.store.dispatch(new EngineActions.SetActiveTool(EngineTool.Paint));
    this.store.dispatch(new EditActions.SetView(EditView.Paint));
  }
}
