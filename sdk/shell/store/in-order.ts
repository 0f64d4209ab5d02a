import { StateContext } from '@ngxs/store';
import { concat, defer, EMPTY, isObservable, Observable } from 'rxjs';

/** An action, or something to do. What a function returns as a stream or promise is waited for. */
export type Step = object | (() => unknown);

/**
 * Takes each step once the one before has been handled, and must be returned by the handler that calls it:
 * `return inOrder(ctx, new A(), () => ctx.patchState(…), new B())`.
 * Without it, the store leaves whatever a handler dispatches until that handler has returned.
 */
export function inOrder(
  ctx: Pick<StateContext<unknown>, 'dispatch'>,
  ...steps: Step[]
): Observable<unknown> {
  const take = (step: Step) => {
    const result = typeof step === 'function' ? step() : ctx.dispatch(step);
    return isObservable(result) || result instanceof Promise ? result : EMPTY;
  };
  return concat(...steps.map((step) => defer(() => take(step))));
}
