import { enableProdMode } from '@angular/core';
import { platformBrowser } from '@angular/platform-browser';
import { AppModule } from './app/root/app.module';
import { environment } from './shell/environment/environment';
import { setUpImmer } from './shell/store/set-up-immer';

setUpImmer();

if (environment.production) enableProdMode();

platformBrowser()
  .bootstrapModule(AppModule)
  .catch((error) => console.error(error));
