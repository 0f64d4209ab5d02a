/** Without a status there was no answer, or the request doesn't tell. */
type OnFailure = (failure: { status?: number }) => void;

const FIRST_PAUSE = 1000; // ms
const LONGEST_PAUSE = 15_000; // ms
/** A foreign host that never answers may be refusing. */
const LONGEST_BREAK = 120_000; // ms
/** A connection that comes back may soon break again. For a busy server, these make a minute. */
const MOST_RETRIES = 6;
/** A server that says so may have the file in a moment. */
const BUSY = [429, 502, 503, 504];

/** Makes a request again that failed while the server was out of reach, as soon as that is back, or while it was busy. */
export function retryAfterBreak(
  url: string,
  request: (onFailure: OnFailure) => void,
  onFailure: OnFailure,
): void {
  let retries = 0;
  const onError: OnFailure = async (failure) => {
    const { status } = failure;
    const isFinal = status && !BUSY.includes(status);
    if (isFinal || retries === MOST_RETRIES) return onFailure(failure);
    const pause = FIRST_PAUSE * 2 ** retries++;
    if (await (status ? wait(pause) : isBack(url, pause))) request(onError);
    else onFailure(failure);
  };
  request(onError);
}

async function isBack(url: string, busyPause: number): Promise<boolean> {
  const { protocol, host } = Object.assign(document.createElement('a'), { href: url });
  // Files and the schemes of native hosts have no connection that could break.
  if (!protocol.startsWith('http')) return false;
  // Counted from here: the request may have broken off because the page slept for hours.
  let since = Date.now();
  let pause = FIRST_PAUSE;
  while (Date.now() - since < LONGEST_BREAK) {
    try {
      const signal = AbortSignal.timeout(LONGEST_PAUSE);
      const { ok, status } = await fetch(url, { method: 'HEAD', signal });
      return ok || (BUSY.includes(status) && (await wait(busyPause)));
    } catch {
      if (host === location.host || !navigator.onLine) since = Date.now();
      await wait(pause);
      // Offline, nobody hears the question.
      pause = navigator.onLine ? Math.min(2 * pause, LONGEST_PAUSE) : FIRST_PAUSE;
    }
  }
  return false;
}

function wait(duration: number): Promise<true> {
  return new Promise((resolve) => setTimeout(resolve, duration, true));
}
