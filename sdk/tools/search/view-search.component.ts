import { CdkTrapFocus } from '@angular/cdk/a11y';
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  Injector,
  signal,
  viewChild,
  viewChildren,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';
import { Store } from '@ngxs/store';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { getViewGraph } from '../../engine-bridge/engine/engine.selectors';
import { GraphUtils } from '../../engine-bridge/graph/graph-utils';
import { TreeGraph } from '../../engine-bridge/graph/tree-graph';
import { getCheckedNodeIds } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { doPanelsCoverView } from '../../shell/elements/breakpoint.selectors';
import { CompatibilityService } from '../../shell/environment/compatibility.service';
import { createListener } from '../../shell/store/create-listener';
import * as ViewActions from '../../shell/view/view.actions';
import { SearchDisplayMode } from '../../shell/view/view.model';
import { getSearchDisplayMode } from '../../shell/view/view.selectors';
import { getSelectedChapterId } from '../../story/chapters/story-chapters.selectors';
import { focusInSight } from '../../ui/kit/focus-in-sight';
import { IconComponent } from '../../ui/kit/icon.component';
import { PinButtonComponent } from '../../ui/kit/pin-button.component';
import { SelectOnFocusDirective } from '../../ui/kit/select-on-focus.directive';
import { ViewService } from '../../ui/view-service/view.service';
import { TreeSearchComponent } from './tree-search.component';

const TABS = [
  { mode: SearchDisplayMode.Tree, id: 'treeTab', icon: 'sitemap', label: 'Tree' },
  { mode: SearchDisplayMode.List, id: 'searchTab', icon: 'search', label: 'Search' },
];

/** Finds structures by name, in the tree that they form or in a list. */
@Component({
  selector: 'app-view-search',
  imports: [
    CdkTrapFocus,
    IconComponent,
    MatTooltip,
    PinButtonComponent,
    SelectOnFocusDirective,
    TreeSearchComponent,
  ],
  templateUrl: './view-search.component.html',
  styleUrl: './view-search.component.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewSearchComponent {
  protected readonly tabs = TABS;

  private readonly compatibility = inject(CompatibilityService);
  private readonly engineService = inject(EngineService);
  private readonly injector = inject(Injector);
  private readonly listener = createListener();
  private readonly store = inject(Store);
  private readonly viewService = inject(ViewService);

  /**
   * The field keeps its text by itself: a slower page must not write into what is being typed. It is only the default,
   * to which some browsers reset the field when they bring the page back.
   */
  readonly query = signal('');
  protected readonly coversView = this.store.selectSignal(doPanelsCoverView);
  protected readonly displayMode = this.store.selectSignal(getSearchDisplayMode);
  protected readonly viewGraph = this.store.selectSignal(getViewGraph);
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');
  private readonly tabButtons = viewChildren<ElementRef<HTMLElement>>('tabButton');

  constructor() {
    this.initViewGraphSubscription();
    this.takeFocus();
    this.listener.onHandled(ViewActions.SetSearchDisplayMode, () => this.takeFocus());
  }

  /** The tree begins with all structures of the scene, open where one looks, and does so again with each chapter. */
  private initViewGraphSubscription(): void {
    this.listener.select(getSelectedChapterId, (chapterId) => {
      if (!chapterId) return;
      const graph = this.engineService.createViewGraph({}, false);
      copyDescriptions(this.store.selectSnapshot(getViewGraph), graph);
      const [chosenId] = this.store.selectSnapshot(getCheckedNodeIds);
      const path = graph.nodes[chosenId]
        ? GraphUtils.getAncestors(graph, chosenId)
        : getSeenBranch(graph);
      for (const id of path) graph.nodes[id].boolState['expanded'] = true;
      this.store.dispatch(new EngineActions.SetGraph(graph));
    });
  }
  /** Whoever asks for it, also once more, goes on here: at once, or the first letters that they type are lost. */
  private takeFocus(): void {
    // On touch devices a keyboard would cover the tree.
    const isReading =
      this.displayMode() === SearchDisplayMode.Tree && !this.compatibility.isHoverSupported();
    const read = () => {
      if (isReading) return focusInSight(this.tabButtons()[0].nativeElement);
      const field = this.field().nativeElement;
      focusInSight(field);
      // One that is opened again before it has gone still holds the last word.
      field.select();
    };
    afterNextRender({ read }, { injector: this.injector });
  }

  /** From the last result, Tab leads to the field and on to the first one. Who comes from another window stays. */
  protected beginRound({ relatedTarget }: FocusEvent, results: TreeSearchComponent): void {
    if (relatedTarget) results.showFirstRows();
  }
  /** A phone's keyboard would go on covering them. Some scripts also take Enter to end a word. */
  protected enterResults(event: Event, results: TreeSearchComponent): void {
    if (!(event as KeyboardEvent).isComposing) results.focusFirstRow();
  }
  handleSearchKeyup({ key }: KeyboardEvent, text: string): void {
    if (key === 'Escape') this.field().nativeElement.blur(); // The dialog closes with the same key.
    this.query.set(text);
  }
  handleExitClick(): void {
    this.query.set('');
    this.viewService.toggleSearch(null, false);
  }

  setDisplayMode(mode: SearchDisplayMode): void {
    this.store.dispatch(new ViewActions.SetSearchDisplayMode(mode));
  }
  getActiveTab(): string | null {
    return TABS.find(({ mode }) => mode === this.displayMode())?.id ?? null;
  }
  /** Goes round. The mode stays until the tab is pressed. */
  shiftFocus(event: Event, step: -1 | 1): void {
    event.stopPropagation();
    const buttons = this.tabButtons().map(({ nativeElement }) => nativeElement);
    const position = buttons.indexOf(document.activeElement as HTMLElement);
    buttons[(position + step + 2) % 2].focus();
  }
}

/** Leads from the top to where more than one structure shows. */
function getSeenBranch(graph: TreeGraph): string[] {
  const branch: string[] = [];
  const isShown = (id: string) => graph.nodes[id].boolState['shown'];
  let shown = GraphUtils.getRoots(graph).filter(isShown);
  while (shown.length === 1) {
    branch.push(shown[0]);
    shown = GraphUtils.getSuccessors(graph, shown[0]).filter(isShown);
  }
  return branch;
}

/** The label on the model still offers to read what was fetched for it. */
function copyDescriptions(from: TreeGraph, to: TreeGraph): void {
  for (const { id, description, info } of Object.values(from.nodes)) {
    if (info && to.nodes[id]) Object.assign(to.nodes[id], { description, info });
  }
}
