/*
 * Offers a button over the middle of the view that does what a mouse click there would do. It
 * picks the scene at that point, finds the node for what was hit, and hands both to the store as a
 * `ClickNode` action, which decides what the tool in hand does. The host lets the pointer through,
 * and the button is invisible until the keyboard focuses it. A miss that changes no selection is
 * announced, since it would otherwise pass unnoticed by those who cannot see the view.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { getToolInHand, getViewGraph } from '../../engine-bridge/engine/engine.selectors';
import { getCheckedNodeIds } from '../../engine-bridge/nodes/engine-nodes.selectors';
import { IconComponent } from '../../ui/kit/icon.component';

/** Clicks on the middle of the view, for those who use the keyboard: its keys bring the structure there. */
@Component({
  selector: 'app-aim',
  imports: [IconComponent],
  template: `
    <button
      id="aim"
      [attr.aria-label]="tool() + ' the structure in the middle'"
      (click)="clickMiddle($event)"
    >
      <app-icon icon="crosshairs" />
    </button>
  `,
  styles: `
    :host {
      position: absolute;
      inset: 0;
      display: grid;
      place-items: center;
      container-type: size;
      pointer-events: none;
    }
    button {
      display: grid;
      place-items: center;
      /* A low view has its toolbar right below the middle, and the name of what was chosen right above. */
      width: min(40px, 16cqh);
      aspect-ratio: 1;
      border-radius: 50%;
      color: var(--surface);
      font-size: min(24px, 13cqh);
      text-shadow: 0 0 4px var(--text);
      opacity: 0;
      forced-color-adjust: none; /* Otherwise, a plate behind the crosshairs would hide what one aims at. */
    }
    button:focus-visible {
      opacity: 1;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AimComponent {
  private readonly announcer = inject(LiveAnnouncer);
  private readonly engineService = inject(EngineService);
  private readonly store = inject(Store);
  /**
   * A signal, so the label of the button names the new tool as soon as another is taken in hand.
   */
  protected readonly tool = this.store.selectSignal(getToolInHand);

  protected clickMiddle({ shiftKey }: MouseEvent): void {
    const { clientWidth, clientHeight } = this.engineService.getCanvas();
    // Measured from the corner of the canvas in CSS pixels: a canvas of 800 by 600 is picked at
    // 400, 300.
    const place = { x: clientWidth / 2, y: clientHeight / 2, rayPick: true };
    const hit = this.engineService.pickScene(place);
    const graph = this.store.selectSnapshot(getViewGraph);
    // Stays null if the ray meets nothing or what it meets has no id.
    const node = hit?.objectId ? this.engineService.getNode(graph, hit.objectId) : null;
    // Elsewhere one hears what is let go of. Faded structures may lie there: the click goes through them.
    const letsGo = !shiftKey && this.store.selectSnapshot(getCheckedNodeIds).length > 0;
    // With two structures selected and nothing hit, a plain click is silent here, but with Shift
    // the selection stays and the miss is announced. This has to be settled before the dispatch,
    // which may change the selection.
    if (!node && !letsGo) void this.announcer.announce('No structure in the middle');
    // Sent even without a node, since a click on nothing is what lets go of a selection.
    this.store.dispatch(new EngineActions.ClickNode(node, { srcEvent: { shiftKey } }, hit));
  }
}
