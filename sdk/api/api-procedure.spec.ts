/*
 * Defines a procedure, calls it through the global Orvex and compares the warnings and the
 * parameters that reach the action.
 */
import { defineProcedure } from './api-procedure';
import { taking, toFlag, toFlags } from './params';

it.each([
  { wanted: { enabled: toFlag }, given: { enabled: false }, times: 0 },
  { wanted: toFlags, given: { heart: true }, times: 0 },
  { wanted: { enabled: toFlag }, given: { enable: false }, times: 1 },
])('takes $given also before the story is there, and warns $times times', (call) => {
  const warn = vi.spyOn(Orvex.log, 'warn').mockReturnValue();
  const act = vi.fn();
  defineProcedure({ procName: 'test.early', actionFn: taking(call.wanted as never, act) });
  warn.mockClear(); // It may have been defined before.
  // `connected` must be taken out before the check. Otherwise `toFlags` would accept it as one
  // more flag beside `heart`.
  Orvex.rpc.call(null, 'test.early', { ...call.given, connected: true });
  expect(warn).toHaveBeenCalledTimes(call.times);
  if (!call.times) expect(act.mock.lastCall![0]).toEqual(call.given);
});
