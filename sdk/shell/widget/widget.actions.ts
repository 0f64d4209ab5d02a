import type { UIParamConfig } from '../../ui/config/ui-param-config';
import { WidgetUrlConfig } from '../url/widget-url-config';
import { ProductSetting } from './widget.model';

export class SetupWidget {
  static readonly type = '[Widget] Setup Widget';
  constructor(
    readonly hostingURL: string,
    readonly embedded: boolean,
    readonly widgetConfig: WidgetUrlConfig,
  ) {}
}

export class ResetWidget {
  static readonly type = '[Widget] Reset';
}

export class SetInputEnabled {
  static readonly type = '[Widget] Set Input Enabled';
  constructor(readonly enabled: boolean) {}
}

export class SetWidgetApiConfig {
  static readonly type = '[Widget] Set API Config';
  constructor(readonly config: UIParamConfig) {}
}

export class GetWidgetProductSettings {
  static readonly type = '[Widget] Get Widget Product Settings';
  constructor(readonly productAccountId: string) {}
}

export class SetWidgetProductSettings {
  static readonly type = '[Widget] Set Widget Product Settings';
  constructor(readonly widgetSettings: ProductSetting[]) {}
}
