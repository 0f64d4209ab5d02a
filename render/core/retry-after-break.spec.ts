/*
 * Checks when a failed request is made again and when its failure is passed on. A stubbed fetch
 * answers the HEAD questions, the clock is faked, and each test counts the calls of a mocked
 * request.
 */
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
    // Ten hours pass before the failure is reported. The two minutes of patience start only
    // afterwards, so the server is still asked.
    vi.setSystemTime(Date.now() + 36_000_000);
    fail({});
  });
  retryAfterBreak('/file', request, () => {});
  await vi.waitFor(() => expect(request).toHaveBeenCalledTimes(2));
});

it.each([
  { url: '/file', isOnline: true, requests: 2 },
  { url: 'https://other.example/file', isOnline: false, requests: 2 },
  { url: 'https://other.example/file', isOnline: true, requests: 1 },
])('outlasts a long break, unless it may be a refusal: $url, online: $isOnline', async (row) => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout'] });
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(row.isOnline);
  // A break of ten minutes, five times what a foreign host is granted while the browser is online.
  const end = Date.now() + 600_000;
  const fetch = vi.fn(() =>
    Date.now() < end ? Promise.reject() : Promise.resolve(new Response()),
  );
  vi.stubGlobal('fetch', fetch);
  const request = vi.fn().mockImplementationOnce((fail) => fail({}));
  retryAfterBreak(row.url, request, () => {});
  await vi.advanceTimersByTimeAsync(620_000);
  expect(request).toHaveBeenCalledTimes(row.requests);
  // With pauses of 1, 2, 4, 8 and then 15 seconds, 600 seconds take 44 questions. Offline the
  // pause stays at one second, so the limit doesn't apply there.
  if (row.isOnline) expect(fetch.mock.calls.length).toBeLessThan(50);
});

it.each([
  { status: 503, isTold: true, comesAfter: 60_000, most: 6, answer: 'file' },
  { status: 503, isTold: true, comesAfter: 570_000, answer: 'file' },
  { status: 503, isTold: false, comesAfter: 570_000, answer: 'file' },
  { status: 429, isTold: true, comesAfter: Infinity, most: 6, answer: 'failure' },
  { status: 404, isTold: true, comesAfter: 500, answer: 'failure' },
  { status: 404, isTold: false, comesAfter: 500, answer: 'failure' },
])('outlasts a server that is only busy: $status, told: $isTold', async (row) => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout'] });
  const start = Date.now();
  const isThere = () => Date.now() - start > row.comesAfter;
  const head = () => Promise.resolve(new Response(null, { status: isThere() ? 200 : row.status }));
  vi.stubGlobal('fetch', head);
  const answers: string[] = [];
  const request = vi.fn((fail: (failure: { status?: number }) => void) => {
    if (isThere()) answers.push('file');
    else fail(row.isTold ? { status: row.status } : {});
  });
  retryAfterBreak('/file', request, () => answers.push('failure'), row.most);
  await vi.advanceTimersByTimeAsync(600_000);
  expect(answers).toEqual([row.answer]);
  // With a limit of 6 the pauses are 1, 2, 4, 8, 16 and 30 seconds, 61 in all, so the seventh
  // request comes just after the 60 seconds. Without a limit, 570 seconds take 24 requests.
  expect(request.mock.calls.length).toBeLessThan(row.most ? 8 : 30);
});
