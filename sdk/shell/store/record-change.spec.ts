/*
 * Applies the recorded patches in both directions and compares the resulting states, so the
 * patches are judged by their effect and not by their form.
 */
import { applyPatches } from 'immer';
import { recordChange } from './record-change';

describe('recordChange', () => {
  const before = { names: ['a', 'b', 'c'], byId: { a: { shown: true } } as Record<string, object> };

  it('tells how to redo and undo a change, and leaves the old state as it was', () => {
    const { state, forward, inverse } = recordChange(before, (draft) => {
      draft.names.splice(0, 2);
      draft.names.push('d');
      // Gives true, and immer throws when a recipe changes its draft and also returns a value. The
      // wrapper in recordChange drops it.
      return delete draft.byId['a'];
    });
    expect(state).toEqual({ names: ['c', 'd'], byId: {} });
    expect(before.names).toHaveLength(3);
    expect(applyPatches(before, forward)).toEqual(state);
    expect(applyPatches(state, inverse)).toEqual(before);
  });

  it('records nothing where nothing changed', () => {
    // Assigning what is already there is no change to immer, so no patch arises.
    const change = recordChange(before, (draft) => (draft.names[0] = 'a'));
    expect(change).toEqual({ state: before, forward: [], inverse: [] });
  });
});
