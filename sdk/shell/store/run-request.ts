import { StateContext } from '@ngxs/store';
import { catchError, Observable, of, switchMap, tap } from 'rxjs';

interface Outcome<State, T> {
  /** Holds while the request runs, and `idle` afterwards. */
  busy?: Partial<State>;
  idle?: Partial<State>;
  success?: (result: T) => object | object[] | void;
  failure?: (error: any) => object | object[] | void;
}

/** Runs a request of a state, and tells in actions what has become of it. The state's own action never fails. */
export function runRequest<State, T>(
  ctx: StateContext<State>,
  request: Observable<T>,
  { busy, idle, success, failure }: Outcome<State, T>,
): Observable<unknown> {
  if (busy) ctx.patchState(busy as State);
  const finish = () => idle && ctx.patchState(idle as State);
  return request.pipe(
    tap({ next: finish, error: finish, complete: finish }),
    switchMap((result) => of(success?.(result))),
    catchError((error) => of(failure?.(error))),
    switchMap((actions) => ctx.dispatch([actions ?? []].flat())),
  );
}
