import { createSelector, Store, TypedSelector } from '@ngxs/store';
import { Observable } from 'rxjs';

/** The values of several selectors, once for each change of the store that changes any of them. */
export function selectTogether<T extends unknown[]>(
  store: Store,
  ...selectors: { [K in keyof T]: TypedSelector<T[K]> }
): Observable<T> {
  return store.select(createSelector(selectors, (...values) => values as T));
}
