/*
 * Finds structures by name while the user types and shows them as a tree with their branches or as
 * a flat virtual list. Query and mode come in as inputs, and computed signals lead from them
 * through a sorted index to the results, then to the tree's graph, the notes and the spoken count.
 * A resize observer feeds the heights of the panel and of a hidden ruler back into signals, from
 * which the list takes its size and that of its rows.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import { CdkVirtualScrollViewport, ScrollingModule } from '@angular/cdk/scrolling';
import {
  afterNextRender,
  afterRenderEffect,
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  Injector,
  input,
  linkedSignal,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { switchMap, takeUntil, timer } from 'rxjs';
import { EngineService } from '../../engine-bridge/engine.service';
import { createTreeGraph, TreeGraph, TreeGraphNode } from '../../engine-bridge/graph/tree-graph';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { createListener } from '../../shell/store/create-listener';
import { SearchDisplayMode } from '../../shell/view/view.model';
import { getSelectedChapter } from '../../story/chapters/story-chapters.selectors';
import { ButtonTheme } from '../../ui/kit/button.component';
import { focusInSight } from '../../ui/kit/focus-in-sight';
import { TextRoom } from '../../ui/layout/text-scale';
import { TreeNestedNodeComponent } from '../tree/tree-nested-node.component';
import { TreeComponent } from '../tree/tree.component';
import { createNodeIndex, createSearchGraph, searchNodes } from './node-search';

/** In ms. */
const PAUSE_BEFORE_COUNT = 600;

/** The structures whose name contains the query, as a tree or as a list. */
@Component({
  selector: 'app-tree-search',
  imports: [ScrollingModule, TreeComponent, TreeNestedNodeComponent],
  template: `
    @if (!searchResults().length) {
      <p class="tree-search__note">No results</p>
      @if (isInTree()) {
        <p class="tree-search__note">
          Only this chapter is searched. The tree holds all structures.
        </p>
      }
    } @else if (query() && mode() === SearchDisplayMode.Tree) {
      <!-- They may lie in folded branches. -->
      <p class="tree-search__note">{{ findings() }} in these branches</p>
    }
    @if (mode() === SearchDisplayMode.Tree) {
      <app-tree [theme]="theme()" [searchGraph]="searchGraph()" />
    } @else {
      <!-- No row is used again for another structure: the focus would get lost with the one that it was on. -->
      <cdk-virtual-scroll-viewport [itemSize]="rowHeight()" [style.height.px]="searchHeight()">
        <app-tree-nested-node
          *cdkVirtualFor="let node of searchResults(); trackBy: trackTreeNode; templateCacheSize: 0"
          [style.height.px]="rowHeight()"
          [graph]="prunedViewGraph()"
          [node]="node"
          [nested]="false"
          [theme]="theme()"
        />
      </cdk-virtual-scroll-viewport>
    }
    <div #ruler class="tree-search__ruler">
      @for (node of measuredNodes(); track node.id) {
        <span>{{ node.label }}</span>
      }
    </div>
  `,
  styles: `
    :host {
      position: relative;
      display: flex;
      flex-direction: column;
      height: 100%;
      overflow-y: auto;
      scroll-padding: var(--space-s); /* for focus rings */
    }
    :host,
    cdk-virtual-scroll-viewport {
      touch-action: pan-y pinch-zoom;
    }
    cdk-virtual-scroll-viewport,
    .tree-search__ruler {
      font-size: min(1rem, 3vw + 12px); /* Two lines hold long names on a phone. */
      line-height: 1.3;
    }
    app-tree-nested-node {
      display: block;
    }
    /* It is as high as a row must be for the longest name: all lie on each other, as wide as beside the buttons. */
    .tree-search__ruler {
      position: absolute;
      inset: auto 0 100%;
      display: grid;
      max-height: calc(var(--name-lines) * 1.3em + 22px);
      padding-block: 11px;
      padding-inline: var(--space-l) calc(76px + 0.25em);
      overflow: hidden scroll;
      overflow-wrap: anywhere;
      visibility: hidden;
    }
    .tree-search__ruler > span {
      grid-area: 1 / 1;
    }
    .tree-search__note {
      margin: 0;
      padding: var(--space-m) var(--space-l);
      color: var(--text-muted);
    }
  `,
  host: { '[style.--name-lines]': 'nameLines()' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TreeSearchComponent {
  /**
   * A template reaches nothing but members of its class, so the enum has to be one.
   */
  protected readonly SearchDisplayMode = SearchDisplayMode;

  /** Null keeps the one before. */
  readonly displayMode = input<SearchDisplayMode | null>();
  readonly theme = input<`${ButtonTheme}`>(ButtonTheme.Dark);
  readonly query = input<string | null>('');
  /**
   * Without a graph both searches run on an empty one and find nothing.
   */
  readonly viewGraph = input<TreeGraph | null>();
  readonly displayModeChange = output<SearchDisplayMode>();

  private readonly announcer = inject(LiveAnnouncer);
  private readonly engineService = inject(EngineService);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly chapter = inject(Store).selectSignal(getSelectedChapter);

  protected readonly mode = linkedSignal<SearchDisplayMode | null | undefined, SearchDisplayMode>({
    source: this.displayMode,
    // With List before and null now, the mode stays List. List is also the start when no mode has
    // been given yet.
    computation: (mode, previous) => mode ?? previous?.value ?? SearchDisplayMode.List,
  });
  /** What the chapter shows. The list searches it in place of the whole scene. */
  protected readonly prunedViewGraph = computed(() => {
    // Read as a signal, it makes this run again with each new graph, though its value serves as a
    // mere yes or no.
    const isReady = this.viewGraph(); // The scene has changed.
    const chapter = this.chapter();
    return isReady && chapter
      ? this.engineService.createViewGraph(chapter.showObjects)
      : createTreeGraph();
  });
  private readonly listIndex = computed(() => createNodeIndex(this.prunedViewGraph()));
  private readonly treeIndex = computed(() =>
    createNodeIndex(this.viewGraph() ?? createTreeGraph()),
  );
  /**
   * Just the index of the current mode is read, so the list's graph and index aren't built while
   * the tree shows.
   */
  protected readonly searchResults = computed(() => {
    const isTree = this.mode() === SearchDisplayMode.Tree;
    return searchNodes(isTree ? this.treeIndex() : this.listIndex(), this.query() ?? '');
  });
  /**
   * The template asks this once there are no results. In tree mode both search the same index, so
   * it is false then, and the hint about the tree appears beside an empty list alone.
   */
  protected readonly isInTree = computed(
    () => searchNodes(this.treeIndex(), this.query() ?? '').length > 0,
  );
  protected readonly findings = computed(() => {
    const { length } = this.searchResults();
    return `${length} ${length === 1 ? 'structure' : 'structures'} found`;
  });
  /**
   * It is built from the results of the current mode, but the template reads it in tree mode only.
   */
  protected readonly searchGraph = computed(() =>
    createSearchGraph(this.viewGraph() ?? createTreeGraph(), this.searchResults()),
  );
  /**
   * Zero until the observer first reports.
   */
  protected readonly searchHeight = signal(0);
  private readonly textRoom = inject(TextRoom);
  /** The most that a name may take: the larger the text, the sooner a line ends. */
  protected readonly nameLines = computed(() => Math.ceil(2 * this.textRoom.scale()));
  /** Usual text has room in every row. */
  protected readonly measuredNodes = computed(() => {
    // A scale of 1 gives 2 lines and nothing is measured. A scale of 1.2 gives 2.4, rounded up to
    // 3, and then the results of the list are laid out in the ruler.
    const isLarge = this.nameLines() > 2 && this.mode() === SearchDisplayMode.List;
    return isLarge ? this.searchResults() : [];
  });
  private readonly rulerHeight = signal(0);
  /**
   * All rows share one height, since the virtual list works out their places from a single item
   * size. So the longest name decides for all of them.
   */
  protected readonly rowHeight = computed(() =>
    Math.max(this.textRoom.rowHeight(), this.rulerHeight()),
  );
  /**
   * Undefined in tree mode, hence the question marks where it is used.
   */
  private readonly list = viewChild(CdkVirtualScrollViewport);
  private readonly ruler = viewChild.required<ElementRef<HTMLElement>>('ruler');

  constructor() {
    effect(() => {
      const mode = this.displayMode();
      // Null and undefined mean no choice, so they aren't passed on as one.
      if (mode != null) this.displayModeChange.emit(mode);
    });
    // What a new word finds is read from its beginning.
    effect(() => {
      // The value isn't needed here. Reading it makes the effect run again with each new word.
      this.query();
      // In the tree the host itself scrolls, while the list has a viewport of its own, which the
      // next call takes back to its start.
      this.host.scrollTop = 0;
      this.showFirstRows();
    });

    // One callback serves both elements and reads both heights, whichever of them has changed.
    const observer = new ResizeObserver(() => {
      this.searchHeight.set(this.host.clientHeight);
      this.rulerHeight.set(this.ruler().nativeElement.clientHeight);
    });
    observer.observe(this.host);
    // The ruler is part of the template, so it can't be asked for before the first rendering: a
    // required query without a result throws.
    afterNextRender(() => observer.observe(this.ruler().nativeElement));
    inject(DestroyRef).onDestroy(() => observer.disconnect());
    // The list draws as many rows as it has room for, and only sees by itself when the window changes.
    afterRenderEffect(() => {
      // Reading the height ties this to each change of it. It runs after rendering, when the
      // viewport already has the new height in the page and can measure it.
      if (this.searchHeight()) this.list()?.checkViewportSize();
    });

    // Whoever has chosen one of them or closed the search meanwhile no longer asks how many there are.
    const choices = inject(Actions).pipe(ofActionDispatched(NodeActions.UpdateNodesChecked));
    // Each new query drops the timer of the one before, so a count is due only after 600 ms
    // without a change. A choice ends just the timer that runs: inside the switchMap it leaves
    // later queries their own.
    const pauses = toObservable(this.query).pipe(
      switchMap(() => timer(PAUSE_BEFORE_COUNT).pipe(takeUntil(choices))),
    );
    createListener().follow(pauses, () => {
      // The attribute may sit on the host or on anything around it. A search that is on its way
      // out stays silent.
      const isLeaving = this.host.closest('[inert]');
      if (!isLeaving) void this.announcer.announce(this.findings());
    });
  }

  /** Those of a list are only there for the keyboard while they are near its place. */
  showFirstRows(): void {
    // In tree mode there is no list, and nothing happens.
    this.list()?.scrollToOffset(0);
    this.list()?.checkViewportSize(); // Slow pages hear of the scrolling only after the next key.
  }

  /**
   * The rows must be drawn before one can take the focus, so this waits for the next rendering. It
   * may be called at any time, outside of an injection context, and so hands over the injector.
   * Without results the focus stays where it is.
   */
  focusFirstRow(): void {
    this.showFirstRows();
    const read = () => {
      const name = this.host.querySelector<HTMLElement>('.tree-node__label');
      if (name) focusInSight(name);
    };
    afterNextRender({ read }, { injector: this.injector });
  }

  /**
   * The id ties a row to its structure, even if a new graph brings another object for it.
   */
  protected trackTreeNode(_index: number, { id }: TreeGraphNode): string {
    return id;
  }
}
