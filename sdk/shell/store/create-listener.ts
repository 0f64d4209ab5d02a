/*
 * Bundles helpers that subscribe to store values and actions, all of them through one function
 * that ends the subscription with the surrounding DestroyRef. Everything is injected up front, so
 * createListener has to be called in an injection context, while the helpers it returns may be
 * called later, outside of one.
 */
import { DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Actions, ActionType, ofActionDispatched, ofActionSuccessful, Store } from '@ngxs/store';
import { Observable, Observer, Subscription } from 'rxjs';

type ActionClass<T> = ActionType & (new (...args: any[]) => T);
type Selector<T> = Parameters<typeof Store.prototype.select<T>>[0];

/** Listens for as long as the component lives that creates it. */
export function createListener() {
  const actions = inject(Actions);
  const destroyRef = inject(DestroyRef);
  const store = inject(Store);
  const follow = <T>(
    stream: Observable<T>,
    handler: ((value: T) => void) | Partial<Observer<T>>,
  ): Subscription =>
    stream.pipe(takeUntilDestroyed(destroyRef)).subscribe(handler as (value: T) => void);
  return {
    follow,
    /** The present value, and every later one. */
    select: <T>(selector: Selector<T>, handler: (value: T) => void) =>
      follow(store.select(selector), handler),
    onDispatched: <T>(action: ActionClass<T>, handler: (action: T) => void) =>
      follow(actions.pipe(ofActionDispatched(action)), handler),
    // Waits until the action's handlers have completed; an action that failed or was cancelled
    // never gets here.
    onHandled: <T>(action: ActionClass<T>, handler: (action: T) => void) =>
      follow(actions.pipe(ofActionSuccessful(action)), handler),
  };
}
