/*
 * Turns store actions on labels into events of the engine, which a page can listen to. Once start
 * has been called, each listener picks an event name and a payload and hands both to fire, the one
 * way out to EngineService. No label state is kept here: it is read from the store or taken from
 * the action itself.
 */
import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';

import { EngineEvent, EngineEventName } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { getShowLabels } from '../../engine-bridge/engine/engine.selectors';
import { createListener } from '../../shell/store/create-listener';
import * as LabelActions from '../../story/labels/labels.actions';

/** Tells embedding pages what becomes of labels, whoever changes them. */
@Injectable()
export class LabelEventsService {
  private readonly engineService = inject(EngineService);
  private readonly listener = createListener();
  private readonly store = inject(Store);

  start(): void {
    // By now the labels have been switched.
    this.listener.onDispatched(EngineActions.ToggleLabels, () =>
      this.tellEnabled(this.store.selectSnapshot(getShowLabels)),
    );
    // Here the action says outright what holds, so the store need not be asked.
    this.listener.onDispatched(LabelActions.SetAllLabelsShown, ({ show }) =>
      this.tellEnabled(show),
    );
    // Each label gets an event of its own with just its id; an empty list fires none.
    this.listener.onDispatched(LabelActions.SetLabelsShown, ({ labels, shown }) => {
      const event = shown ? EngineEvent.LabelsShown : EngineEvent.LabelsHidden;
      for (const { id } of labels) this.fire(event, { labelId: id });
    });
    this.listener.onDispatched(LabelActions.AddLabel, ({ label }) =>
      this.fire(EngineEvent.LabelsCreated, label),
    );
    this.listener.onDispatched(LabelActions.SetLabel, ({ label }) =>
      this.fire(EngineEvent.LabelsUpdated, label),
    );
    this.listener.onDispatched(LabelActions.RemoveLabel, ({ label }) =>
      this.fire(EngineEvent.LabelsDestroyed, label),
    );
  }

  private tellEnabled(isOn: boolean): void {
    // The event name alone carries the answer, so the payload is null.
    this.fire(isOn ? EngineEvent.LabelsEnabled : EngineEvent.LabelsDisabled, null);
  }

  private fire(event: EngineEventName, payload: unknown): void {
    this.engineService.fireEvent(event, payload);
  }
}
