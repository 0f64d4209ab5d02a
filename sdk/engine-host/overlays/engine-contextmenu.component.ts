/*
 * Opens the menu of a structure at the point that was hit, as soon as it is rendered, and clears
 * the context menu in the store when that closes. The trigger is an invisible element which only
 * gives the menu its place. How the menu was asked for decides how focus is handled: after the
 * keyboard it is left to the menu, otherwise the first entry gets it without a ring.
 */
import { InputModalityDetector } from '@angular/cdk/a11y';
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  inject,
  input,
  viewChild,
} from '@angular/core';
import { Store } from '@ngxs/store';
import { PickResult } from '../../engine-bridge/engine-types';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { TreeGraphNode } from '../../engine-bridge/graph/tree-graph';
import { NodeActionsComponent } from '../../tools/menu/node-actions.component';

/** TypeScript doesn't know of it yet. */
const UNMARKED = { focusVisible: false } as FocusOptions;

/** What one can do with a structure, where it was clicked. */
@Component({
  selector: 'app-engine-contextmenu',
  imports: [NodeActionsComponent],
  template: `
    <div class="contextmenu">
      <app-node-actions
        eventCategory="Context Node"
        theme="light"
        [node]="node()"
        [style.left.px]="hit()?.canvasPos?.[0] ?? 0"
        [style.top.px]="hit()?.canvasPos?.[1] ?? 0"
        (nodeActionsClosed)="onNodeActionsClosed()"
      />
    </div>
  `,
  styles: `
    .contextmenu {
      position: absolute;
      inset: 0;
      z-index: 2;
      pointer-events: none;
    }
    app-node-actions {
      position: absolute;
      opacity: 0; /* Only its menu is to be seen, also in a window that is resized. */
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class EngineContextmenuComponent {
  readonly node = input.required<TreeGraphNode>();
  /**
   * Without a hit or its `canvasPos`, the menu opens at the top left corner, 0, 0.
   */
  readonly hit = input<PickResult | null>();
  private readonly store = inject(Store);
  private readonly nodeActions = viewChild.required(NodeActionsComponent);

  constructor() {
    // Read while the component is created, so that it tells of the input that opened the menu and
    // not of a later one.
    const isByKeyboard = inject(InputModalityDetector).mostRecentModality === 'keyboard';
    // The view child is there only once the template has been rendered; reading it in the
    // constructor itself would throw.
    afterNextRender(() => {
      const { nodeActionsTrigger, firstEntry } = this.nodeActions();
      const trigger = nodeActionsTrigger();
      // Must come before the focus below, which relies on the first entry being there.
      trigger.openMenu();
      if (isByKeyboard) return;
      // Otherwise it would be shaded and ringed, beside the one under the mouse.
      firstEntry()!.focus('mouse', UNMARKED);
      trigger.restoreFocus = false; // The button goes, and would lead to the keyboard's crosshairs.
    });
  }

  protected onNodeActionsClosed(): void {
    this.store.dispatch(new EngineActions.SetContextmenu(null, null));
  }
}
