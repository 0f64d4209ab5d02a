/*
 * Starts the library page as an application of its own, with the viewer's story states and those
 * of the library in one store. The globals and the platform are set first, because the states and
 * services may read them as soon as they are created.
 */
import { HTTP_INTERCEPTORS, provideHttpClient, withInterceptorsFromDi } from '@angular/common/http';
import { importProvidersFrom } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { provideRouter } from '@angular/router';
import { provideStore } from '@ngxs/store';
import { storyStates } from '../../app/root/viewer-states';
import { createPendoConfig } from '../../shell/analytics/pendo-config';
import { PendoModule } from '../../shell/analytics/pendo.module';
import { Platform } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';
import { JsonInterceptor } from '../../shell/http/json.interceptor';
import { ResultsInterceptor } from '../../shell/http/results.interceptor';
import { setUpImmer } from '../../shell/store/set-up-immer';
import { SharedMaterialModule } from '../../ui/shared-material.module';
import { LibraryBookmarksState } from '../bookmarks/library-bookmarks.state';
import { GalleryState } from '../gallery/gallery.state';
import { PublishState } from '../publish/publish.state';
import { ShareState } from '../share/share.state';
import { LibraryPageComponent } from './library-page.component';

/** Says of everybody that it is a person, to the stand-in back end. */
const botCheck = {
  // Calls back at once, as there is no script to wait for. `execute` ignores the key and gives the
  // action's name as the token.
  ready: (callback: () => void) => callback(),
  execute: (_siteKey: string, { action }: { action: string }) => Promise.resolve(action),
};

setUpImmer();
Object.assign(globalThis, { grecaptcha: botCheck });
environment.platform = Platform.Web;

/**
 * An action is handled only if its state is listed here, so a new one that the page relies on has
 * to be added.
 */
const states = [...storyStates, LibraryBookmarksState, GalleryState, PublishState, ShareState];

// The page navigates to addresses under '/results', which would fail without a matching route; the
// wildcard takes them all and shows nothing. Interceptors run in the listed order for requests and
// in reverse for answers.
bootstrapApplication(LibraryPageComponent, {
  providers: [
    importProvidersFrom(PendoModule.forRoot(createPendoConfig()), SharedMaterialModule),
    provideRouter([{ path: '**', children: [] }]),
    provideStore(states, { developmentMode: false }),
    provideHttpClient(withInterceptorsFromDi()),
    { provide: HTTP_INTERCEPTORS, useClass: ResultsInterceptor, multi: true },
    { provide: HTTP_INTERCEPTORS, useClass: JsonInterceptor, multi: true },
  ],
}).catch((error) => console.error(error));
