/** Without a status there was no answer, or the request doesn't tell. */
type OnFailure = (failure: { status?: number }) => void;

const FIRST_PAUSE = 1000; // ms
const LONGEST_PAUSE = 15_000; // ms
/** A foreign host that never answers may be refusing. */
const LONGEST_BREAK = 120_000; // ms
/** A connection that comes back may soon break again. */
const MOST_BREAKS = 6;
/** A server that says so may have the file in a moment. */
const BUSY = [429, 502, 503, 504];
const LONGEST_BUSY_PAUSE = 30_000; // ms

/**
 * Makes a request again that failed while the server was out of reach, as soon as that is back, or while it was busy,
 * after growing pauses. Whoever holds people up until the answer comes limits how often.
 */
export function retryAfterBreak(
  url: string,
  request: (onFailure: OnFailure) => void,
  onFailure: OnFailure,
  mostWhileBusy = Infinity,
): void {
  let breaks = 0;
  let timesBusy = 0;
  const onError: OnFailure = async (failure) => {
    const status = failure.status || (await askStatus(url));
    const isBusy = BUSY.includes(status) && timesBusy < mostWhileBusy;
    const isBack = !failure.status && status && status < 300 && breaks++ < MOST_BREAKS;
    if (isBusy) await wait(Math.min(FIRST_PAUSE * 2 ** timesBusy++, LONGEST_BUSY_PAUSE));
    if (isBusy || isBack) request(onError);
    else onFailure(failure);
  };
  request(onError);
}

/** What the server says of the file, as soon as it can be reached; 0 if it never can. */
async function askStatus(url: string): Promise<number> {
  const { protocol, host } = Object.assign(document.createElement('a'), { href: url });
  // Files and the schemes of native hosts have no connection that could break.
  if (!protocol.startsWith('http')) return 0;
  // Counted from here: the request may have broken off because the page slept for hours.
  let since = Date.now();
  let pause = FIRST_PAUSE;
  while (Date.now() - since < LONGEST_BREAK) {
    try {
      const signal = AbortSignal.timeout(LONGEST_PAUSE);
      return (await fetch(url, { method: 'HEAD', signal })).status;
    } catch {
      if (host === location.host || !navigator.onLine) since = Date.now();
      await wait(pause);
      // Offline, nobody hears the question.
      pause = navigator.onLine ? Math.min(2 * pause, LONGEST_PAUSE) : FIRST_PAUSE;
    }
  }
  return 0;
}

function wait(duration: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, duration));
}
