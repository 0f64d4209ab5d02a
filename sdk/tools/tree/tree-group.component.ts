/*
 * Draws one level of the structure tree and nests itself for the levels below. Without a node it
 * lists the graph's roots, with one that node's successors. For an open row that has children it
 * adds a further group, which gets the same graph and theme, so the recursion ends at closed rows
 * and at leaves. Opening and closing go to the store as actions, and the rows follow from the
 * graph.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
  linkedSignal,
} from '@angular/core';
import { Store } from '@ngxs/store';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { GraphUtils } from '../../engine-bridge/graph/graph-utils';
import { createTreeGraph, TreeGraph, TreeGraphNode } from '../../engine-bridge/graph/tree-graph';
import { ButtonTheme } from '../../ui/kit/button.component';
import { TreeNestedNodeComponent } from './tree-nested-node.component';

/** The structures below a node, or the topmost ones, each with its own group as long as it is open. */
@Component({
  selector: 'app-tree-group',
  imports: [TreeNestedNodeComponent],
  template: `
    @for (node of nodes(); track node.id) {
      <div
        class="tree-group"
        role="listitem"
        [class.tree-group--light]="theme() === ButtonTheme.Light"
      >
        <app-tree-nested-node [graph]="currentGraph()" [node]="node" [theme]="theme()" />
        @if (node.boolState['expanded']) {
          <div class="tree-group__children">
            @if (hasChildren(node)) {
              <app-tree-group [graph]="currentGraph()" [node]="node" [theme]="theme()" />
              <!-- Comes last: rows would cover it. -->
              <div
                class="tree-group__collapse"
                [title]="node.label ?? ''"
                (click)="handleExpandClick(node, true)"
              ></div>
            }
          </div>
        }
      </div>
    }
  `,
  styles: `
    .tree-group__children {
      --indent: min(20px, 100vw / 16);
      position: relative;
      padding-inline-start: var(--indent);
    }
    .tree-group__collapse {
      position: absolute;
      inset-block: 0;
      inset-inline-start: calc(24px - var(--indent) / 2);
      width: var(--indent);
      background: linear-gradient(var(--line), var(--line)) center / 1px no-repeat;
      cursor: pointer;
    }
    .tree-group__collapse:hover {
      background-image: linear-gradient(var(--text-muted), var(--text-muted));
    }
  `,
  host: { role: 'list' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TreeGroupComponent {
  protected readonly ButtonTheme = ButtonTheme;

  /** Null keeps the one before. */
  readonly graph = input.required<TreeGraph | null>();
  /**
   * Left out for the topmost group. The nested ones get the row they hang below.
   */
  readonly node = input<TreeGraphNode>();
  readonly theme = input<`${ButtonTheme}`>(ButtonTheme.Dark);

  private readonly store = inject(Store);
  /**
   * The source may turn null for a while, but the template and the graph helpers need a graph, so
   * this signal never holds null.
   */
  protected readonly currentGraph = linkedSignal<TreeGraph | null, TreeGraph>({
    source: this.graph,
    // The inputs G1, null, G2 give G1, G1, G2. If the first one is null, there is no previous
    // value yet, and an empty graph stands in.
    computation: (graph, previous) => graph ?? previous?.value ?? createTreeGraph(),
  });
  protected readonly nodes = computed(() => this.getNodes());

  getNodes(): TreeGraphNode[] {
    // Both signals are read here, so the computed list is made again when either the graph or the
    // node changes.
    const [graph, node] = [this.currentGraph(), this.node()];
    const ids = node ? GraphUtils.getSuccessors(graph, node.id) : GraphUtils.getRoots(graph);
    return GraphUtils.getNodes(graph, ids);
  }
  countChildren({ id }: TreeGraphNode): number {
    // An id without an entry counts as a leaf, not as an error.
    return this.currentGraph().successors[id]?.length ?? 0;
  }
  hasChildren(node: TreeGraphNode): boolean {
    return this.countChildren(node) > 0;
  }
  /**
   * Takes the present state, not the wanted one: true closes the row. The strip beside the
   * children passes true because it exists only while the row is open.
   */
  handleExpandClick(node: TreeGraphNode, isExpanded: boolean): void {
    this.store.dispatch(
      isExpanded ? new EngineActions.CollapseNode(node) : new EngineActions.ExpandNode(node),
    );
  }
}
