/*
 * Starts the account page as a standalone Angular application. It first puts its own grecaptcha
 * object on the global scope and sets the platform, and then bootstraps the component with the
 * store, the router and the HTTP client, so both settings stand before the application is created.
 * A failed start ends up in the console.
 */
import { HTTP_INTERCEPTORS, provideHttpClient, withInterceptorsFromDi } from '@angular/common/http';
import { importProvidersFrom } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { provideRouter } from '@angular/router';
import { provideStore } from '@ngxs/store';
import { createPendoConfig } from '../../shell/analytics/pendo-config';
import { PendoModule } from '../../shell/analytics/pendo.module';
import { Platform } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';
import { JsonInterceptor } from '../../shell/http/json.interceptor';
import { ResultsInterceptor } from '../../shell/http/results.interceptor';
import { SharedMaterialModule } from '../../ui/shared-material.module';
import { AuthState } from '../auth/auth.state';
import { OrganizationsState } from '../organizations/organizations.state';
import { UsersState } from '../team/users.state';
import { AccountPageComponent } from './account-page.component';

/** Says of everybody that it is a person, to the stand-in back end. */
const botCheck = {
  ready: (callback: () => void) => callback(),
  // The token is the name of the action itself: execute(key, { action: 'invites' }) resolves to
  // 'invites', whatever the key.
  execute: (_siteKey: string, { action }: { action: string }) => Promise.resolve(action),
};

Object.assign(globalThis, { grecaptcha: botCheck });
environment.platform = Platform.Web;

// The catch-all route shows nothing but accepts whatever address the page has, so its query can be
// read. The interceptor classes take part because of withInterceptorsFromDi; requests pass
// ResultsInterceptor first, and answers reach it last.
bootstrapApplication(AccountPageComponent, {
  providers: [
    importProvidersFrom(PendoModule.forRoot(createPendoConfig()), SharedMaterialModule),
    provideRouter([{ path: '**', children: [] }]),
    provideStore([AuthState, OrganizationsState, UsersState], { developmentMode: false }),
    provideHttpClient(withInterceptorsFromDi()),
    { provide: HTTP_INTERCEPTORS, useClass: ResultsInterceptor, multi: true },
    { provide: HTTP_INTERCEPTORS, useClass: JsonInterceptor, multi: true },
  ],
}).catch((error) => console.error(error));
