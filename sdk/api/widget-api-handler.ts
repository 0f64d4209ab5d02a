/*
 * Registers what embedding pages may call and hear: the factories in FAMILIES are run, the
 * procedures they return are defined one by one, and then the API's events are defined. Control
 * enters through listen(), which supplies the injection context for both steps.
 */
import { inject, Injectable, Injector, runInInjectionContext } from '@angular/core';
import { createApiEvents, defineApiEvent } from './api-events';
import { defineProcedure } from './api-procedure';
import { createAnnotationProcedures } from './procedures/annotations';
import { createCameraProcedures } from './procedures/camera';
import { createHotspotProcedures } from './procedures/hotspots';
import { createInputProcedures } from './procedures/input';
import { createLabelProcedures } from './procedures/labels';
import { createOrvexProcedures } from './procedures/orvex';
import { createQuizProcedures } from './procedures/quiz';
import { createSceneProcedures } from './procedures/scene';
import { createTimelineProcedures } from './procedures/timeline';
import { createUiProcedures } from './procedures/ui';

/** In the order in which they are listed. */
const FAMILIES = [
  createOrvexProcedures,
  createSceneProcedures,
  createCameraProcedures,
  createTimelineProcedures,
  createInputProcedures,
  createUiProcedures,
  createAnnotationProcedures,
  createHotspotProcedures,
  createLabelProcedures,
  createQuizProcedures,
];

/** Lets embedding pages call the app, and hear of it. */
@Injectable({ providedIn: 'root' })
export class WidgetAPIHandler {
  private readonly injector = inject(Injector);

  /** Once, when the app starts. */
  listen(): void {
    // listen() may be called where no injection context exists, and inject() would throw there.
    // The stored injector lends one, which lasts until this callback returns, so a factory can
    // inject while it runs but not later.
    runInInjectionContext(this.injector, () => {
      this.initProcedures();
      this.initEvents();
    });
  }

  private initProcedures(): void {
    // flatMap has run each factory, in list order, before the first procedure is defined.
    for (const procedure of FAMILIES.flatMap((create) => create())) defineProcedure(procedure);
  }
  private initEvents(): void {
    for (const event of createApiEvents()) defineApiEvent(event);
  }
}
