import { enableProdMode } from '@angular/core';
import { platformBrowser } from '@angular/platform-browser';
import { AppModule } from './app/root/app.module';
import { environment } from './shell/environment/environment';
import { renewLostFiles } from './shell/http/lost-files';
import { renewTranslations } from './shell/renew-translations';
import { setUpImmer } from './shell/store/set-up-immer';

setUpImmer();
renewLostFiles();
renewTranslations();

if (environment.production) enableProdMode();

// Another address is another page, but browsers load nothing when only what is behind the hash differs.
if (environment.offline) addEventListener('hashchange', () => location.reload());

awaitStyles()
  .then(() => platformBrowser().bootstrapModule(AppModule))
  .catch((error) => console.error(error));

/** Without them, hidden texts lie on the model. Those still on their way are there for print alone. */
async function awaitStyles(): Promise<void> {
  while (document.querySelector('link[media=print]')) {
    await new Promise((resolve) => {
      const afterItsOwn = () => setTimeout(resolve);
      document.addEventListener('load', afterItsOwn, { capture: true, once: true });
    });
  }
}
