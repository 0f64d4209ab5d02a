import { retryAfterBreak } from './retry-after-break';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

it('makes a request again that broke off because the page slept for hours', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  vi.stubGlobal('fetch', () => Promise.resolve(new Response()));
  const request = vi.fn().mockImplementationOnce((fail) => {
    vi.setSystemTime(Date.now() + 36_000_000);
    fail({});
  });
  retryAfterBreak('/file', request, () => {});
  await vi.waitFor(() => expect(request).toHaveBeenCalledTimes(2));
});

it.each([
  { isOnline: false, requests: 2 },
  { isOnline: true, requests: 1 },
])('outlasts a long break only if the device knows of it (online: $isOnline)', async (row) => {
  vi.useFakeTimers();
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(row.isOnline);
  const end = Date.now() + 180_000;
  vi.stubGlobal('fetch', () =>
    Date.now() < end ? Promise.reject() : Promise.resolve(new Response()),
  );
  const request = vi.fn().mockImplementationOnce((fail) => fail({}));
  retryAfterBreak('/file', request, () => {});
  await vi.advanceTimersByTimeAsync(181_000);
  expect(request).toHaveBeenCalledTimes(row.requests);
});
