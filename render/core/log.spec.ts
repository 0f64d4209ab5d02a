/*
 * Follows one log through its states, each step relying on the functions and the indent left by
 * the one before.
 */
import { Plexora_events } from './library-events';
import { log } from './log';

describe('library log', () => {
  it('writes to the functions it is given, else to the console', () => {
    log.load();
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const error = vi.fn();
    log.setFuncs({ error });
    // No argument keeps the functions that are set.
    log.setFuncs();
    log.error('one');
    log._setIndent(2);
    log.error(['two', 'three']);
    log.warn('four');
    Plexora_events.fireEvent(Plexora_events.RESET);
    // The reset drops the functions but not the indent.
    log._setIndent(0);
    log.warn('five');
    expect(error.mock.calls).toEqual([['one'], ['--------two'], ['--------three']]);
    expect(warn.mock.calls).toEqual([['--------four'], ['five']]);
    expect(log.getFuncs()).toBeNull();
  });
});
