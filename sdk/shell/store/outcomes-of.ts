import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Actions, ActionType, ofActionDispatched } from '@ngxs/store';
import { switchMap, take } from 'rxjs';

/** What becomes of the requests that start while the component lives. The last answer may come when it is gone. */
export function outcomesOf<Endings extends ActionType[]>(start: ActionType, ...endings: Endings) {
  const actions = inject(Actions);
  return actions.pipe(
    ofActionDispatched(start),
    takeUntilDestroyed(),
    switchMap(() => actions.pipe(ofActionDispatched(...endings), take(1))),
  );
}
