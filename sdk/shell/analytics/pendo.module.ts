import { InjectionToken, ModuleWithProviders, NgModule } from '@angular/core';
import { Application, Deploy } from '../environment/enums';

export interface PendoConfig {
  enabled: boolean;
  /** The key that the vendor knows us by. */
  pendoId: string;
  /** The content that is measured, by application. One without a list is measured whole. */
  whitelist: Partial<Record<Application, string[]>>;
  /** Keeps the ids of deployments apart. */
  idPrefixes: Partial<Record<Deploy, string>>;
}

export const PENDO_CONFIG = new InjectionToken<PendoConfig>('pendoConfig');

@NgModule()
export class PendoModule {
  static forRoot(config: PendoConfig): ModuleWithProviders<PendoModule> {
    return { ngModule: PendoModule, providers: [{ provide: PENDO_CONFIG, useValue: config }] };
  }
}
