import { enableMapSet, enablePatches, setAutoFreeze } from 'immer';

/** Called once, before anything changes state. What the store holds is shared with the engine, so it stays unfrozen. */
export function setUpImmer(): void {
  enablePatches();
  enableMapSet();
  setAutoFreeze(false);
}
