/*
 * Looks up the node of a label's object in the store and fills the slots of a generic label with
 * its title, actions, Latin name and a button for more. The generic label does the placing,
 * dragging and tapping. Whether a query is running and whether the node has its description yet
 * decide together what is shown, and a count of arrived descriptions makes the node be read again.
 * The button selects the node and opens its info.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, signal } from '@angular/core';
import { Store } from '@ngxs/store';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { getQuerying, getViewGraphNode } from '../../engine-bridge/engine/engine.selectors';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { createListener } from '../../shell/store/create-listener';
import { StoryLabel } from '../../story/labels/story-label';
import { StoryLanguageDirective } from '../../story/load/story-language.directive';
import { NodeActionsComponent } from '../../tools/menu/node-actions.component';
import { ButtonComponent } from '../../ui/kit/button.component';
import { MarkdownPipe } from '../../ui/markdown/markdown.pipe';
import { ViewService } from '../../ui/view-service/view.service';
import { GenericLabelComponent } from './generic-label.component';

/** Names the structure that was just tapped, and leads to what is known of it. */
@Component({
  selector: 'app-context-label',
  imports: [
    ButtonComponent,
    GenericLabelComponent,
    MarkdownPipe,
    NodeActionsComponent,
    StoryLanguageDirective,
  ],
  template: `
    <app-generic-label
      class="context-label"
      [class.context-label--more]="hasMore()"
      [label]="label()"
    >
      <span
        label-header
        appStoryLanguage
        class="context-label__header marked html"
        [innerHTML]="label().title | markdown"
      ></span>
      <ng-container label-actions>
        @if (node(); as node) {
          @if (enableActions()) {
            <app-node-actions [node]="node" theme="light" eventCategory="Context Node" />
          }
        }
      </ng-container>
      <ng-container label-more>
        @if (node()?.info?.latinLabel || isAwaited()) {
          <div class="context-label__latin" lang="la">{{ node()?.info?.latinLabel }}</div>
        }
        @if (hasMore()) {
          <button
            app-button
            class="context-label__more"
            [class.context-label__more--awaited]="isAwaited()"
            buttonType="text"
            buttonTheme="light"
            buttonSize="xsmall"
            [uppercase]="false"
            (click)="handleReadMoreClick()"
          >
            Read More
          </button>
        }
      </ng-container>
    </app-generic-label>
  `,
  styleUrl: './context-label.component.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ContextLabelComponent {
  readonly label = input.required<StoryLabel>();
  /**
   * Only "Read More" depends on this. The row for the Latin name appears without it.
   */
  readonly enableInfo = input(false);
  readonly enableActions = input(false);

  private readonly store = inject(Store);
  private readonly viewService = inject(ViewService);
  private readonly getNode = this.store.selectSignal(getViewGraphNode);
  private readonly isQuerying = this.store.selectSignal(getQuerying);
  /** Descriptions are written into the node itself. */
  private readonly infoCount = signal(0);

  /**
   * Never equal to its last value: a node that has just got its description is still the same
   * object, and what depends on it would not be computed again.
   */
  protected readonly node = computed(
    () => {
      // Read only to depend on it, so that each counted description leads to a new lookup.
      this.infoCount();
      const { objectId } = this.label();
      return objectId ? this.getNode()(objectId) : undefined;
    },
    { equal: () => false },
  );
  /** Room is kept for what is still on its way, or the buttons would move away under the finger. */
  protected readonly isAwaited = computed(
    () => this.isQuerying() && !!this.node() && !this.node()?.info,
  );
  /**
   * While a node without `info` is queried, this is true through `isAwaited`. Once `info` is
   * there, the second part takes over and the button stays. If the query ends with none, both are
   * false and it goes.
   */
  protected readonly hasMore = computed(
    () => this.enableInfo() && (this.isAwaited() || !!this.node()?.info),
  );

  constructor() {
    // Once handled, not when dispatched: by then the description is in the node. One for another
    // node counts too, which costs no more than a lookup.
    createListener().onHandled(EngineActions.SetNodeInfo, ({ info }) => {
      if (info) this.infoCount.update((count) => count + 1);
    });
  }

  protected handleReadMoreClick(): void {
    // May still lack its `info`, since the button can be pressed while that is awaited. An id is
    // all that is needed here.
    const node = this.node();
    if (!node) return;
    this.store.dispatch(new NodeActions.UpdateNodeSelected(node.id));
    this.viewService.toggleNodeInfo(true);
  }
}
