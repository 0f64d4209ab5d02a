/*
 * Lets fetch fail for ten minutes of faked time and then answer, to bound both the delay and the
 * number of questions.
 */
import { waitForServer } from './server-reach';

it('waits for a server through a long break without pestering it', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout'] }); // Frames that other specs have left going would come, too.
  const end = Date.now() + 600_000;
  const ask = vi.fn(async () => (Date.now() < end ? Promise.reject() : new Response()));
  vi.stubGlobal('fetch', ask);
  const onReached = vi.fn();
  void waitForServer().then(onReached);
  await vi.advanceTimersByTimeAsync(599_000);
  expect(onReached).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(20_000);
  expect(onReached).toHaveBeenCalled();
  // Pauses of 1, 2, 4, 8 and then 15 seconds make 4 + 39 = 43 questions up to the answer.
  expect(ask.mock.calls.length).toBeLessThan(50);
});
