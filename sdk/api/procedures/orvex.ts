/*
 * Answers a page's questions about the viewer itself: version, WebGL record and sorted procedure
 * and event names are read afresh with each call, the canvas position comes from the store, or {}
 * without one.
 */
import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { getEnginePosition } from '../../engine-bridge/engine/engine.selectors';
import { ApiProcedureDescriptor, toProcedures } from '../api-procedure';

export function createOrvexProcedures(): ApiProcedureDescriptor[] {
  const store = inject(Store);
  return toProcedures({
    'orvex.info': () => ({
      version: Orvex.VERSION,
      // The library replaces the record whenever it gets a new context.
      webglInfo: Plexora.WEBGL_INFO,
      apiFunctions: Orvex.rpc.getProcedures().sort(),
      apiEvents: Orvex.rpc.getEvents().sort(),
    }),
    'orvex.canvasInfo': () => store.selectSnapshot(getEnginePosition) ?? {},
  });
}
