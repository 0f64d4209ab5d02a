import { Injectable } from '@angular/core';
import { ActivatedRouteSnapshot, Resolve } from '@angular/router';
import { parseUrlParams } from './parse-url-params';
import { WidgetUrlConfig } from './widget-url-config';

@Injectable()
export class WidgetUrlConfigResolver implements Resolve<WidgetUrlConfig> {
  /** Of a parameter given several times, the last one counts. */
  resolve({ queryParams }: ActivatedRouteSnapshot): WidgetUrlConfig {
    const query = Object.entries(queryParams).map(([name, value]) => [name, [value].flat().at(-1)]);
    return parseUrlParams(Object.fromEntries(query));
  }
}
