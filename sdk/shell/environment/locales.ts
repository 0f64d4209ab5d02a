import { inject, LOCALE_ID, ModuleWithProviders, NgModule } from '@angular/core';
import { StorageKey } from '../storage/storage-keys';

export interface LocaleEntry {
  /** The language's own name. */
  title: string;
  lang: string;
  country: string;
  id: string;
}

export const supportedLocales: LocaleEntry[] = [
  { title: 'English', lang: 'en', country: 'us', id: 'en-US' },
  { title: 'Español', lang: 'es', country: 'es', id: 'es-ES' },
  { title: '中文(简体)', lang: 'zh', country: 'cn', id: 'zh-CN' },
  { title: 'Français', lang: 'fr', country: 'fr', id: 'fr-FR' },
  { title: 'Deutsch', lang: 'de', country: 'de', id: 'de-DE' },
  { title: 'Italiano', lang: 'it', country: 'it', id: 'it-IT' },
  { title: '日本語', lang: 'ja', country: 'ja', id: 'ja' },
  { title: 'Português', lang: 'pt', country: 'pt', id: 'pt-PT' },
];

export const defaultLocale = supportedLocales[0];

/** The locale that the user has chosen, or English. */
export function storedLocaleId(): string {
  try {
    const stored = window.localStorage.getItem(StorageKey.Locale);
    return supportedLocales.find(({ id }) => id === stored)?.id ?? defaultLocale.id;
  } catch {
    return defaultLocale.id; // the browser forbids the storage
  }
}

/** Formats numbers and dates as the user's locale does. English, which most keep, needs no data for it. */
@NgModule()
export class LocaleModule {
  constructor() {
    if (inject(LOCALE_ID) !== defaultLocale.id) void import('./locale-data');
  }

  static forRoot(): ModuleWithProviders<LocaleModule> {
    return {
      ngModule: LocaleModule,
      providers: [{ provide: LOCALE_ID, useFactory: storedLocaleId }],
    };
  }
}
