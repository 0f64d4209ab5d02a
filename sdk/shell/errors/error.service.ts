import { LocationStrategy } from '@angular/common';
import { inject, Injectable } from '@angular/core';
import { Params, Router, UrlTree } from '@angular/router';
import { EMPTY, ignoreElements, Observable, ReplaySubject, Subscription, timeout } from 'rxjs';
import { ErrorLoggingService } from '../../account/product/error-logging.service';
import { Application } from '../environment/enums';
import { environment } from '../environment/environment';
import { encodeErrorBlob } from './error-blob';
import { ErrorType, FatalErrorRecord } from './error.model';
import { readSettingsBeforeError } from './settings-before-error';

const LONGEST_REPORT = 1500; // ms

/** Leads to the error page when the viewer can't go on. */
@Injectable({ providedIn: 'root' })
export class ErrorService {
  private readonly errorLoggingService = inject(ErrorLoggingService);
  private readonly locationStrategy = inject(LocationStrategy);
  private readonly router = inject(Router);

  private isLeaving = false;
  private departure: Subscription | undefined;

  constructor() {
    Plexora_error.setFatalErrorHandler((record) => this.handlePlexoraFatalErrors(record));
    // Going back can show this page again as it was left.
    addEventListener('pageshow', () => (this.isLeaving = false));
  }

  handlePlexoraFatalErrors(record: FatalErrorRecord): void {
    const { errorName, messageFromCaller = '', stackTrace } = record;
    const log = JSON.stringify({
      log: Orvex.log.messages.join('\n'),
      stack: stackTrace,
      webglInfo: Plexora.WEBGL_INFO,
    });
    const report = new ReplaySubject<unknown>();
    this.errorLoggingService
      .logError({ category: errorName, log, message: messageFromCaller }, true)
      .subscribe(report);
    this.redirectToErrorPage(ErrorType.Plexora, undefined, encodeErrorBlob(record), { report });
  }

  /**
   * Loads the page anew, so nothing of the failed viewer survives. The first error counts: others, which may come with
   * every frame until then, would only begin the load again. It waits for the report, which browsers drop when the page
   * goes, but not for long. `errorStory` is the one to try again where the address names another.
   */
  redirectToErrorPage(
    errorType: ErrorType,
    errorCode?: string,
    errorBlob?: string,
    { report = EMPTY, errorStory }: { report?: Observable<unknown>; errorStory?: string } = {},
  ): void {
    if (this.isErrorShown()) return;
    this.isLeaving = true;
    const errorUrl = this.router.url;

    const route = environment.application === Application.Viewer ? '/error' : '/view/error';
    const query = { errorType, errorCode, errorBlob, errorUrl, errorStory };
    const leave = () => this.openRoute(route, query);
    const sent = report.pipe(ignoreElements(), timeout(LONGEST_REPORT));
    this.departure = sent.subscribe({ complete: leave, error: leave });
  }

  /** Or is about to be. */
  isErrorShown(): boolean {
    const [path] = this.router.url.split(/[?#]/);
    return this.isLeaving || path.includes('/error');
  }

  /** Shows a story in place of the error, as the address wanted the one before it. */
  leaveErrorPage(storyId: string): void {
    this.departure?.unsubscribe();
    const { routerState, url } = this.router;
    const error = this.isLeaving ? { errorUrl: url } : routerState.snapshot.root.queryParams;
    const queryParams = { ...readSettingsBeforeError(this.router, error), id: storyId };
    if (this.isLeaving) this.openRoute('/', queryParams);
    else void this.router.navigate(['/'], { queryParams, replaceUrl: true });
  }

  /** Opens what led to the error page once more: servers and networks recover. */
  tryAgain(errorUrl: string): void {
    const { errorStory } = this.router.routerState.snapshot.root.queryParams;
    if (errorStory) this.leaveErrorPage(errorStory);
    else this.openUrl(this.router.parseUrl(errorUrl));
  }

  private openRoute(route: string, queryParams: Params): void {
    this.openUrl(this.router.createUrlTree([route], { queryParams }));
  }

  private openUrl(url: UrlTree): void {
    this.openPage(this.locationStrategy.prepareExternalUrl(this.router.serializeUrl(url)));
  }

  /** In the place of this page: whoever goes back wants the one before it. */
  openPage(address: string): void {
    location.replace(address);
  }
}
