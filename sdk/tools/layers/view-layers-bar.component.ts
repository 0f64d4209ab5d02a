/*
 * Wraps the layers slider and decides two things about it through CSS classes: its width, from the
 * breakpoint in the store, and whether it can be used, from the engine's loading events. A narrow
 * scene container overrules the breakpoint, so even the large slider can end up 180 px wide.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Store } from '@ngxs/store';
import { map } from 'rxjs';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import { BreakpointSize } from '../../shell/elements/breakpoint.model';
import { getBreakpoint } from '../../shell/elements/breakpoint.selectors';
import { ViewLayersSliderComponent } from './view-layers-slider.component';

/** The slider that peels the model, as wide as the page has room for. It waits while the model is still coming. */
@Component({
  selector: 'app-view-layers-bar',
  imports: [ViewLayersSliderComponent],
  template: `
    <div [class.view-layers-bar__slider--disabled]="assetsLoading()">
      <app-view-layers-slider
        [class]="isLarge() ? 'view-layers-bar__slider--large' : 'view-layers-bar__slider--small'"
      />
    </div>
  `,
  styles: `
    .view-layers-bar__slider--large {
      width: 300px;
    }
    .view-layers-bar__slider--small {
      width: 180px;
    }
    /* Beside an open column, a phone on its side has no room for more. */
    @container scene-base (max-width: 30em) {
      .view-layers-bar__slider--large {
        width: 180px;
      }
    }
    .view-layers-bar__slider--disabled {
      opacity: 0.25;
      pointer-events: none;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewLayersBarComponent {
  private readonly breakpoint = inject(Store).selectSignal(getBreakpoint);
  /**
   * Compares the sizes as numbers, so their order in the enum counts. Before a breakpoint is
   * known, 0 stands in.
   */
  protected readonly isLarge = computed(() => (this.breakpoint() ?? 0) >= BreakpointSize.Medium);

  /**
   * Only the latest event counts: 1 of 2 assets gives true, 2 of 2 false. Until the first event
   * the slider is usable, so a bar that opens after loading does not stay blocked. The
   * subscription ends with the component.
   */
  protected readonly assetsLoading = toSignal(
    inject(EngineService)
      .getEvent(EngineEvent.AssetsLoadProgress)
      .pipe(map(({ requestedAssets, receivedAssets }) => requestedAssets !== receivedAssets)),
    { initialValue: false },
  );
}
