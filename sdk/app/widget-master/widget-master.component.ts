/*
 * Lays out the shell around the routed screens and, once on init, turns the route's address
 * settings into viewer state. The settings go from the route's data through a row of set-up
 * functions, which mostly dispatch to the store and call inject themselves, so they need an
 * injection context. Watchers for story errors and first interactions come first, the API handler
 * listens once the settings are applied, and the watchers for the ready story and element settings
 * come last.
 */
import {
  ChangeDetectionStrategy,
  Component,
  inject,
  Injector,
  OnInit,
  runInInjectionContext,
} from '@angular/core';
import { ActivatedRoute, RouterOutlet } from '@angular/router';
import { WidgetAPIHandler } from '../../api/widget-api-handler';
import { Platform } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';
import { ErrorService } from '../../shell/errors/error.service';
import { WidgetUrlConfig } from '../../shell/url/widget-url-config';
import { IeWarningComponent } from '../../ui/warnings/ie-warning.component';
import { ShowIE11Directive } from '../../ui/warnings/show-ie11.directive';
import { watchElementSettings } from './dynamic-layout';
import { createInteractions } from './first-interaction';
import { setUpQuiz } from './quiz-setup';
import { watchStoryErrors, watchStoryReady } from './story-ready';
import { setUpBackground, setUpCamera, setUpRotation } from './widget-scene';
import { setUpLabels, setUpProductAccount, setUpWidget } from './widget-setup';

/** Surrounds every screen, and sees to it that the viewer is what its address asks for. */
@Component({
  selector: 'app-widget-master',
  imports: [IeWarningComponent, RouterOutlet, ShowIE11Directive],
  template: `
    <div class="widget theme-light">
      <router-outlet />
      <div class="widget__messages"><app-ie-warning appShowIE11 /></div>
    </div>
    @if (hasFrame) {
      <div class="widget-shell"></div>
    }
  `,
  styles: `
    .widget__messages {
      position: fixed;
      inset: 0 0 auto;
      z-index: 1;
    }
    .widget-shell {
      position: fixed;
      inset: 0;
      z-index: 2000;
      border: 1px solid var(--line);
      pointer-events: none;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class WidgetMasterComponent implements OnInit {
  /** From here on, fatal errors lead to the error page. */
  protected readonly errorService = inject(ErrorService);
  /**
   * Read once on creation. The shell it switches on lies above everything else, yet lets pointer
   * events through to the viewer.
   */
  protected readonly hasFrame = environment.platform !== Platform.SDK;
  private readonly apiHandler = inject(WidgetAPIHandler);
  private readonly injector = inject(Injector);
  private readonly route = inject(ActivatedRoute);

  ngOnInit(): void {
    // A snapshot, so later changes to the route's data do not reach the set-up. Without data, the
    // empty object makes each setting undefined, which the functions below take as not stated.
    const config: WidgetUrlConfig = this.route.snapshot.data['widgetUrlConfig'] ?? {};
    // Lifecycle hooks run outside an injection context, where inject would throw. The context ends
    // when start returns, so the set-up functions have to inject before anything asynchronous.
    runInInjectionContext(this.injector, () => this.start(config));
  }

  /** Whoever listens must be there before what comes later happens. */
  private start(config: WidgetUrlConfig): void {
    watchStoryErrors();
    const interactions = createInteractions();
    setUpLabels(config);
    setUpWidget(config);
    setUpProductAccount(config['paid']);
    setUpBackground(config);
    setUpCamera(config);
    // A missing setting becomes NaN, which setUpRotation treats like 0: nothing turns.
    setUpRotation(Number(config['load-rotate']), interactions);
    setUpQuiz(config);
    this.apiHandler.listen();
    watchStoryReady();
    watchElementSettings();
  }
}
