import { enableProdMode } from '@angular/core';
import { platformBrowser } from '@angular/platform-browser';
import { environment } from './shell/environment/environment';
import { AppModule } from './app/root/app.module';
import { setUpImmer } from './shell/store/set-up-immer';

setUpImmer();

if (environment.production) enableProdMode();

platformBrowser()
  .bootstrapModule(AppModule)
  .catch((error) => console.error(error));
