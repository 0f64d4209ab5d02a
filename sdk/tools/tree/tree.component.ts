import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  input,
} from '@angular/core';
import { Store } from '@ngxs/store';
import { getViewGraph } from '../../engine-bridge/engine/engine.selectors';
import { GraphService } from '../../engine-bridge/graph/graph.service';
import { TreeGraph } from '../../engine-bridge/graph/tree-graph';
import { getCheckedNodes } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { NodeState } from '../../engine-bridge/nodes/node-state';
import { createListener } from '../../shell/store/create-listener';
import { ButtonTheme } from '../../ui/kit/button.component';
import { scrollIntoSight } from '../../ui/kit/scroll-into-sight';
import { TreeGroupComponent } from './tree-group.component';

/** Until all rows on it have come, also on a busy device, in ms. */
const LONGEST_WAY = 10_000;

/** The structures of the scene, from the large ones to what they are made of. */
@Component({
  selector: 'app-tree',
  imports: [TreeGroupComponent],
  template: `<app-tree-group [graph]="graph()" [theme]="theme()" />`,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TreeComponent {
  readonly theme = input<`${ButtonTheme}`>(ButtonTheme.Dark);
  /** Takes the place of the whole scene. */
  readonly searchGraph = input<TreeGraph | null>();

  private readonly graphService = inject(GraphService);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly viewGraph = inject(Store).selectSignal(getViewGraph);
  protected readonly graph = computed(() => this.searchGraph() ?? this.viewGraph());

  /** Leads to the row that was chosen last. */
  private follower?: ResizeObserver;

  constructor() {
    createListener().select(getCheckedNodes, (nodes) => {
      if (nodes.length !== 1) return;
      // The same click may bring the row up.
      afterNextRender(() => this.scrollNodeIntoView(nodes[0]), { injector: this.injector });
    });
  }

  scrollNodeIntoView({ objectId }: NodeState): void {
    this.follower?.disconnect();
    const id = CSS.escape(this.graphService.sanitizeNodeID(objectId));
    const row = document.querySelector(`[data-id="${id}"]`);
    if (!row) return;
    // Rows on the way turn out higher or lower than they were taken for, some only after they have come into sight.
    const follower = new ResizeObserver(() => scrollIntoSight(row, 'smooth'));
    this.follower = follower;
    follower.observe(this.host);
    // Whoever scrolls on meanwhile stays there.
    const way = { capture: true, once: true, signal: AbortSignal.timeout(LONGEST_WAY) };
    const leave = () => follower.disconnect();
    way.signal.addEventListener('abort', leave);
    for (const type of ['wheel', 'pointerdown', 'touchmove', 'keydown']) {
      document.addEventListener(type, leave, way);
    }
  }
}
