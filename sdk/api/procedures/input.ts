import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import * as WidgetActions from '../../shell/widget/widget.actions';
import { acknowledge, ApiProcedureDescriptor, toProcedures } from '../api-procedure';

export function createInputProcedures(): ApiProcedureDescriptor[] {
  const store = inject(Store);
  const setInput = (isEnabled: boolean) =>
    store.dispatch(new WidgetActions.SetInputEnabled(isEnabled));
  return toProcedures({
    /**
     * Lets people use the viewer again.
     * @example viewer.send('input.enable');
     */
    'input.enable': acknowledge(() => setInput(true)),
    /**
     * Keeps people from turning the model and from clicking anything in the viewer. Your page still drives it.
     * @example viewer.send('input.disable');
     */
    'input.disable': acknowledge(() => setInput(false)),
  });
}
