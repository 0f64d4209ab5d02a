import { TestBed } from '@angular/core/testing';
import { Actions, ActionStatus } from '@ngxs/store';

/** A list that grows with every action that is dispatched from now on. */
export function recordActions(): any[] {
  const seen: any[] = [];
  TestBed.inject(Actions).subscribe(({ action, status }) => {
    if (status === ActionStatus.Dispatched) seen.push(action);
  });
  return seen;
}
