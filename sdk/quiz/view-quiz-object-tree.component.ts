/*
 * Turns ids of objects into a list of their labels, looked up in the graph of the store, with each
 * id also set as data-id on its row.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngxs/store';
import { getViewGraph } from '../engine-bridge/engine/engine.selectors';
import { GraphService } from '../engine-bridge/graph/graph.service';
import { ListItemComponent } from '../ui/kit/list-item.component';
import { ListComponent } from '../ui/kit/list.component';

/** Names structures, as they are called when the list is given. */
@Component({
  selector: 'app-view-quiz-object-tree',
  imports: [ListComponent, ListItemComponent],
  template: `
    <app-list>
      @for (node of nodes(); track node.id) {
        <app-list-item [attr.data-id]="node.id">{{ node.label }}</app-list-item>
      }
    </app-list>
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewQuizObjectTreeComponent {
  readonly objectIds = input.required<string[]>();

  private readonly graphService = inject(GraphService);
  private readonly store = inject(Store);
  /**
   * The graph is read as a snapshot, which isn't tracked: new objectIds compute the nodes again, a
   * new graph alone does not.
   */
  protected readonly nodes = computed(() =>
    this.graphService.getNodes(this.store.selectSnapshot(getViewGraph), this.objectIds()),
  );
}
