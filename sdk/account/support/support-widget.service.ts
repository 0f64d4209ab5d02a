/*
 * Places the help desk widget on the page when the service is created, then hands it each later
 * request as a callback. Until the vendor's script has loaded, those callbacks gather in the
 * loader's queue in the order they were made, so callers need no ready check. The larger methods
 * are built from the small ones and so keep to the same queue. The module at the end lets an app
 * supply its own config class.
 */
import { inject, Injectable, ModuleWithProviders, NgModule, Type } from '@angular/core';
import { UserProfile } from '../records/account-records';
import { getSupportWidget, loadSupportWidget } from './load-support-widget';
import { SupportWidgetConfig } from './support-widget-config';

/** The help desk of the maker, in a corner of the page. Commands wait until it is there. */
@Injectable({ providedIn: 'root' })
export class SupportWidgetService {
  /**
   * The default needs an injection context. Passing a config avoids that, as the factory below and
   * the tests do.
   */
  constructor(config: SupportWidgetConfig = inject(SupportWidgetConfig)) {
    if (!config.accountUrl) {
      throw new Error('Missing accountUrl. Please set in app config via ZendeskWidgetProvider');
    }
    loadSupportWidget(config.accountUrl);
    // A second instance finds the loader already there but still runs this line, so locale and
    // hiding are set again.
    this.run(() => config.beforePageLoad(getSupportWidget()));
  }

  setLocale(locale: string): void {
    this.run((widget) => widget['setLocale'](locale));
  }
  identify(profile?: UserProfile | null): void {
    this.run((widget) => {
      if (!profile) return widget('webWidget', 'clear');
      widget['identify']({ name: this.getUserFullName(profile), email: profile.email });
    });
  }
  hide(): void {
    this.run((widget) => widget['hide']());
  }
  show(): void {
    this.run((widget) => widget['show']());
  }
  activate(options: object): void {
    this.run((widget) => widget['activate'](options));
  }
  showWidget(mode: 'help' | 'contact' = 'help'): void {
    this.hide();
    // Set before activate, so the widget opens with the right content. 'help' sends suppress:
    // false, which undoes an earlier 'contact'.
    this.setSettings({ webWidget: { helpCenter: { suppress: mode === 'contact' } } });
    this.activate({ hideOnClose: true });
  }
  setHelpCenterSuggestions(options: object): void {
    this.run((widget) => widget['setHelpCenterSuggestions'](options));
  }
  setSettings(settings: object): void {
    this.run((widget) => widget('webWidget', 'updateSettings', settings));
  }

  updateFromProfile(profile?: UserProfile | null): void {
    // Only the first organization counts. A gap anywhere in the chain gives undefined, which the
    // strict comparison below turns into suppress: false.
    const account = profile?.organizations?.[0]?.external_account;
    this.setSettings({
      webWidget: {
        position: { horizontal: 'right', vertical: 'bottom' },
        offset: { horizontal: '0px', vertical: '0px' },
        contactForm: {
          suppress: account?.is_external_account === true,
          tags: profile?.developer_account === true ? ['developer_account'] : [],
          fields: [{ id: 'name', prefill: { '*': this.getUserFullName(profile) } }],
        },
      },
    });
  }
  getUserFullName(profile?: UserProfile | null): string {
    return [profile?.first_name, profile?.last_name].filter(Boolean).join(' ');
  }

  private run(command: (widget: ReturnType<typeof getSupportWidget>) => void): void {
    // The widget is looked up again when the callback runs. The placeholder that takes the outer
    // call has no setLocale or hide; the vendor's function, which has replaced it by then, does.
    getSupportWidget()(() => command(getSupportWidget()));
  }
}

@NgModule()
export class SupportWidgetModule {
  static forRoot(config: Type<SupportWidgetConfig>): ModuleWithProviders<SupportWidgetModule> {
    return {
      ngModule: SupportWidgetModule,
      providers: [
        { provide: SupportWidgetConfig, useClass: config },
        {
          provide: SupportWidgetService,
          useFactory: (given: SupportWidgetConfig) => new SupportWidgetService(given),
          deps: [SupportWidgetConfig],
        },
      ],
    };
  }
}
