import { Injectable } from '@angular/core';
import { ActivatedRouteSnapshot, Resolve } from '@angular/router';
import { parseUrlParams } from './parse-url-params';
import { readQuery } from './story-params';
import { WidgetUrlConfig } from './widget-url-config';

@Injectable()
export class WidgetUrlConfigResolver implements Resolve<WidgetUrlConfig> {
  resolve({ queryParams }: ActivatedRouteSnapshot): WidgetUrlConfig {
    return parseUrlParams(readQuery(queryParams));
  }
}
