import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { SetEnginePosition } from '../../engine-bridge/engine/engine.actions';
import { EngineRect, EngineVisibility } from '../../engine-bridge/engine/engine.model';
import { getEnginePosition } from '../../engine-bridge/engine/engine.selectors';

/** What the page leaves to the model. The canvas fills it a little after panels have come or gone. */
@Injectable({ providedIn: 'root' })
export class ModelRoom {
  private readonly store = inject(Store);
  /** Of the view that shows. */
  box: HTMLElement | null = null;

  fill({ left, top, width, height } = this.box!.getBoundingClientRect()): void {
    const position = new EngineRect(left, top, width, height, EngineVisibility.Shown);
    this.store.dispatch(new SetEnginePosition(position));
  }

  isFilled(): boolean {
    const place = this.box?.getBoundingClientRect();
    const position = this.store.selectSnapshot(getEnginePosition);
    return place?.width === position?.width && place?.height === position?.height;
  }
}
