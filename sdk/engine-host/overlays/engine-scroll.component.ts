/*
 * Shows a hint over the canvas for three seconds after an action asks for it. The action sets a
 * signal, the signal puts the element on the page, and the end of its CSS animation clears the
 * signal again. No timer is involved, so the length of the animation alone decides how long the
 * hint stays.
 */
import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { createListener } from '../../shell/store/create-listener';

/** Tells how to zoom where the wheel scrolls the page. */
@Component({
  selector: 'app-engine-scroll',
  template: `
    @if (show()) {
      <div class="engine-scroll" (animationend)="onShowDone()">
        <div class="engine-scroll__label">Use control + scroll to zoom</div>
      </div>
    }
  `,
  styles: `
    .engine-scroll {
      position: absolute;
      inset: 0;
      z-index: 10000;
      display: flex;
      align-items: center;
      justify-content: center;
      pointer-events: none;
      opacity: 0;
      animation: engine-scroll 3s ease-in-out;
    }
    .engine-scroll__label {
      padding: 12px 24px;
      border-radius: 32px;
      background: rgb(44 36 34 / 0.8);
      color: var(--on-dark);
      font: var(--type-body);
    }
    /* Half a second to come, and half a second to go. */
    @keyframes engine-scroll {
      16.7%,
      83.3% {
        opacity: 1;
      }
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class EngineScrollComponent {
  protected readonly show = signal(false);

  constructor() {
    // Another action while the hint is up changes nothing: the signal is true already, and the
    // animation runs on.
    createListener().onDispatched(EngineActions.SetScrollAlertShown, () => this.show.set(true));
  }

  /**
   * Taking the element away lets the next action create a new one, whose animation plays from the
   * start.
   */
  protected onShowDone(): void {
    this.show.set(false);
  }
}
