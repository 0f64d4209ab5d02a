/*
 * The handler and the held record live in the errors module, so the steps of this one test build
 * on each other: reports before a handler, two handlers in turn, then reports that go straight
 * through.
 */
import { errors, Plexora_error } from './errors';

describe('fatal errors', () => {
  it('wait for a handler, of which every new one gets the latest', () => {
    const [first, second] = [vi.fn(), vi.fn()];
    Plexora_error.fatalError('early');
    Plexora_error.fatalError(errors.ID_CLASH, 'late');
    Plexora_error.setFatalErrorHandler(first);
    // The held record is not dropped on delivery, so the second handler gets the very same one.
    Plexora_error.setFatalErrorHandler(second);
    const [[record]] = first.mock.calls;
    expect(record).toEqual({
      errorName: 'ID_CLASH',
      code: 13,
      messageFromCaller: 'late',
      stackTrace: expect.stringContaining('errors.spec'),
    });
    expect(second.mock.calls).toEqual([[record]]);

    Plexora_error.fatalError('bare');
    Plexora_error.fatalError(99);
    expect(first).toHaveBeenCalledOnce();
    const reports = second.mock.calls.slice(1).map(([{ errorName, code, messageFromCaller }]) => {
      return [errorName, code, messageFromCaller];
    });
    expect(reports).toEqual([
      ['ERROR', 0, 'bare'],
      ['ERROR', 99, undefined],
    ]);
  });
});
