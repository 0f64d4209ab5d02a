/*
 * Prepares the page's settings from the query before a route opens, with those kept from before an
 * error beneath them.
 */
import { inject, Injectable } from '@angular/core';
import { ActivatedRouteSnapshot, Resolve, Router } from '@angular/router';
import { readSettingsBeforeError } from '../errors/settings-before-error';
import { parseUrlParams } from './parse-url-params';
import { readQuery } from './story-params';
import { WidgetUrlConfig } from './widget-url-config';

@Injectable()
export class WidgetUrlConfigResolver implements Resolve<WidgetUrlConfig> {
  private readonly router = inject(Router);

  /** The next story may open where the error page is now. */
  resolve({ queryParams }: ActivatedRouteSnapshot): WidgetUrlConfig {
    const settings = readSettingsBeforeError(this.router, queryParams);
    // The address is spread last, so its own parameters win over kept settings of the same name.
    return parseUrlParams(readQuery({ ...settings, ...queryParams }));
  }
}
