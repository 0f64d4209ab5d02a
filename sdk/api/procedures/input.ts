import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import * as WidgetActions from '../../shell/widget/widget.actions';
import { acknowledge, ApiProcedureDescriptor, toProcedures } from '../api-procedure';

export function createInputProcedures(): ApiProcedureDescriptor[] {
  const store = inject(Store);
  const setInput = (isEnabled: boolean) =>
    store.dispatch(new WidgetActions.SetInputEnabled(isEnabled));
  return toProcedures({
    'input.enable': acknowledge(() => setInput(true)),
    'input.disable': acknowledge(() => setInput(false)),
  });
}
