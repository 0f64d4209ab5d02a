import { enableProdMode } from '@angular/core';
import { platformBrowser } from '@angular/platform-browser';
import { enableMapSet, enablePatches, setAutoFreeze } from 'immer';
import { environment } from './shell/environment/environment';
import { AppModule } from './shell/root/app.module';

enablePatches();
enableMapSet();
setAutoFreeze(false);

if (environment.production) enableProdMode();

platformBrowser()
  .bootstrapModule(AppModule)
  .catch((error) => console.error(error));
