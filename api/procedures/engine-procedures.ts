import { rpc } from '../../engine/core/rpc';
import { cameraProcedures, publicCameraProcedures } from './camera';
import { contentProcedures } from './content';
import { define } from './define';
import { defineModeEvents, modeProcedures, publicModeProcedures } from './modes';
import { objectProcedures } from './objects';
import { pageProcedures } from './page';
import { propertyProcedures } from './properties';
import { settingProcedures } from './settings';
import { apiEventProcedures, engineEventProcedures, logProcedures } from './subscriptions';
import { timelineProcedures } from './timeline';

/** Who listens wants to hear all that happens from then on. */
const LISTENING = { neverWaits: true };

/** Those that the engine answers without the app. Nearly all can be called, but aren't listed. */
export function defineEngineProcedures(): void {
  rpc.hideDefinitions(() => define(apiEventProcedures, LISTENING));
  define({ ...publicCameraProcedures, ...publicModeProcedures });
  rpc.hideDefinitions(() => {
    define({
      ...cameraProcedures,
      ...modeProcedures,
      ...objectProcedures,
      ...timelineProcedures,
      ...contentProcedures,
      ...propertyProcedures,
      ...settingProcedures,
      ...pageProcedures,
    });
    define({ ...engineEventProcedures, ...logProcedures }, LISTENING);
    /**
     * Something went wrong for good, like a story that can't be loaded. Your page hears of it once the
     * first story is there.
     * @example viewer.on('orvex.error', ({ message }) => console.log(message));
     */
    rpc.defineEvent('orvex.error', { events: ['error'] });
    defineModeEvents();
  });
}
