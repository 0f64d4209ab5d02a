import { DestroyRef, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';

import { EngineEvent, EngineEventName } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { getShowLabels } from '../../engine-bridge/engine/engine.selectors';
import * as LabelActions from '../../story/labels/labels.actions';

/** Tells embedding pages what becomes of labels, whoever changes them. */
@Injectable()
export class LabelEventsService {
  private readonly actions = inject(Actions);
  private readonly destroyRef = inject(DestroyRef);
  private readonly engineService = inject(EngineService);
  private readonly store = inject(Store);

  start(): void {
    // By now the labels have been switched.
    this.onDispatch(EngineActions.ToggleLabels, () =>
      this.tellEnabled(this.store.selectSnapshot(getShowLabels)),
    );
    this.onDispatch(LabelActions.SetAllLabelsShown, ({ show }) => this.tellEnabled(show));
    this.onDispatch(LabelActions.SetLabelsShown, ({ labels, shown }) => {
      const event = shown ? EngineEvent.LabelsShown : EngineEvent.LabelsHidden;
      for (const { id } of labels) this.fire(event, { labelId: id });
    });
    this.onDispatch(LabelActions.AddLabel, ({ label }) =>
      this.fire(EngineEvent.LabelsCreated, label),
    );
    this.onDispatch(LabelActions.SetLabel, ({ label }) =>
      this.fire(EngineEvent.LabelsUpdated, label),
    );
    this.onDispatch(LabelActions.RemoveLabel, ({ label }) =>
      this.fire(EngineEvent.LabelsDestroyed, label),
    );
  }

  private tellEnabled(isOn: boolean): void {
    this.fire(isOn ? EngineEvent.LabelsEnabled : EngineEvent.LabelsDisabled, null);
  }

  private fire(event: EngineEventName, payload: unknown): void {
    this.engineService.fireEvent(event, payload);
  }

  private onDispatch<T>(
    type: { type: string; new (...args: any[]): T },
    handler: (action: T) => void,
  ): void {
    this.actions
      .pipe(ofActionDispatched(type), takeUntilDestroyed(this.destroyRef))
      .subscribe(handler);
  }
}
