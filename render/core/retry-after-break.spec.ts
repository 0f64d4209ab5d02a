import { retryAfterBreak } from './retry-after-break';

it('makes a request again that broke off because the page slept for hours', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  vi.stubGlobal('fetch', () => Promise.resolve(new Response()));
  onTestFinished(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });
  const request = vi.fn().mockImplementationOnce((fail) => {
    vi.setSystemTime(Date.now() + 36_000_000);
    fail({});
  });
  retryAfterBreak('/file', request, () => {});
  await vi.waitFor(() => expect(request).toHaveBeenCalledTimes(2));
});
