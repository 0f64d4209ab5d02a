/*
 * Hosts the engine next to the router outlet, so that the engine's element survives each change of
 * route. When it is initialized, it starts the analytics and the global actions, and subscribes to
 * two streams: finished navigations are reported as page views, and changes of the input setting
 * are passed on to the view state.
 */
import { ChangeDetectionStrategy, Component, inject, OnInit } from '@angular/core';
import { NavigationEnd, Router, RouterOutlet } from '@angular/router';
import { Store } from '@ngxs/store';
import { filter } from 'rxjs';
import { EngineComponent } from '../../engine-host/engine.component';
import { PendoService } from '../../shell/analytics/pendo.service';
import { WebAnalyticsService } from '../../shell/analytics/web-analytics.service';
import { createListener } from '../../shell/store/create-listener';
import * as ViewActions from '../../shell/view/view.actions';
import * as WidgetSelectors from '../../shell/widget/widget.selectors';
import { GlobalActionsService } from '../../ui/clipboard/global-actions.service';

/** Lives as long as the page, whatever its route. */
@Component({
  selector: 'app-root',
  imports: [EngineComponent, RouterOutlet],
  template: `
    <app-engine [inputEnabled]="inputEnabled()" />
    <router-outlet />
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class RootComponent implements OnInit {
  private readonly globalActionsService = inject(GlobalActionsService);
  /**
   * Created in a field initializer, where inject() is allowed. The methods below use it later,
   * outside of that context.
   */
  private readonly listener = createListener();
  private readonly pendoService = inject(PendoService);
  private readonly router = inject(Router);
  private readonly store = inject(Store);
  private readonly webAnalyticsService = inject(WebAnalyticsService);

  /**
   * The template hands this signal to the engine, while initInputObserver takes the same selector
   * to the view state, so both follow one source.
   */
  protected readonly inputEnabled = this.store.selectSignal(WidgetSelectors.getInputEnabled);

  ngOnInit(): void {
    // The script is appended before the service is told to initialize.
    this.pendoService.appendScript();
    this.pendoService.initialize({ visitor: { id: '' }, account: {} });
    this.initPageAnalytics();
    this.initInputObserver();
    this.globalActionsService.initialize();
  }

  private initPageAnalytics(): void {
    // Navigations that are cancelled or fail end in other events and aren't counted. After a
    // redirect, the address that was really reached is the one reported.
    const pages = this.router.events.pipe(filter((event) => event instanceof NavigationEnd));
    this.listener.follow(pages, ({ urlAfterRedirects }) =>
      this.webAnalyticsService.pageView(urlAfterRedirects),
    );
  }

  private initInputObserver(): void {
    this.listener.select(WidgetSelectors.getInputEnabled, (enabled) =>
      this.store.dispatch(new ViewActions.SetInputEnabled(enabled)),
    );
  }
}
