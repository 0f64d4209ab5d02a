/*
 * Assembles the application: store, HTTP client, router, analytics, locales and the replacements
 * for some framework services. Whether the viewer runs offline decides which set of providers is
 * spread into the module. Nothing is listed for bootstrapping, so Angular hands control to
 * ngDoBootstrap, which starts the root component.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import { APP_BASE_HREF } from '@angular/common';
import { HTTP_INTERCEPTORS, provideHttpClient, withInterceptorsFromDi } from '@angular/common/http';
import { ApplicationRef, DoBootstrap, NgModule, Provider } from '@angular/core';
import { BrowserModule } from '@angular/platform-browser';
import { UrlSerializer } from '@angular/router';
import { provideStore } from '@ngxs/store';
import { createPendoConfig } from '../../shell/analytics/pendo-config';
import { PendoModule } from '../../shell/analytics/pendo.module';
import { environment } from '../../shell/environment/environment';
import { LocaleModule } from '../../shell/environment/locales';
import { JsonInterceptor } from '../../shell/http/json.interceptor';
import { ResultsInterceptor } from '../../shell/http/results.interceptor';
import { RootInterceptor } from '../../shell/http/root.interceptor';
import { QueuedAnnouncer } from '../../shell/input/queued-announcer';
import { WidgetUrlSerializer } from '../../shell/url/widget-url-serializer';
import { MATERIAL_DEFAULTS } from '../../ui/shared-material.module';
import { AppRoutingModule } from './app-routing.module';
import { RootComponent } from './root.component';
import { viewerStates } from './viewer-states';

/**
 * Interceptors form a chain in the order in which they are provided: a request passes
 * ResultsInterceptor before JsonInterceptor, and the response comes back the other way round.
 * Changing the order changes what each of them sees.
 */
const providers: Provider[] = [
  { provide: HTTP_INTERCEPTORS, useClass: ResultsInterceptor, multi: true },
  { provide: HTTP_INTERCEPTORS, useClass: JsonInterceptor, multi: true },
  { provide: UrlSerializer, useClass: WidgetUrlSerializer },
];
/**
 * RootInterceptor joins at the end, so it gets requests as the other two leave them and sees
 * responses first.
 */
const onlineProviders: Provider[] = [
  ...providers,
  { provide: HTTP_INTERCEPTORS, useClass: RootInterceptor, multi: true },
];
/** Local files have no server that could answer a route. */
const offlineProviders: Provider[] = [...providers, { provide: APP_BASE_HREF, useValue: './' }];

/**
 * A module's own providers win over those of the modules it imports, so the replacements listed
 * here take effect whatever the imports provide.
 */
@NgModule({
  imports: [
    LocaleModule.forRoot(),
    PendoModule.forRoot(createPendoConfig()),
    BrowserModule,
    AppRoutingModule,
  ],
  providers: [
    MATERIAL_DEFAULTS,
    { provide: LiveAnnouncer, useClass: QueuedAnnouncer },
    // Chapter records are shared with the engine, which changes them in place: nothing may freeze them.
    // Pages that embed the viewer may forbid to evaluate texts.
    provideStore(viewerStates, {
      developmentMode: false,
      compatibility: { strictContentSecurityPolicy: true },
    }),
    provideHttpClient(withInterceptorsFromDi()),
    ...(environment.offline ? offlineProviders : onlineProviders),
  ],
})
export class AppModule implements DoBootstrap {
  /**
   * Fails if the page has no element that matches the root component's selector. TestBed imports
   * the module without calling this.
   */
  ngDoBootstrap(app: ApplicationRef): void {
    app.bootstrap(RootComponent);
  }
}
