/** Without a status there was no answer, or the request doesn't tell. */
type OnFailure = (failure: { status?: number }) => void;

const FIRST_PAUSE = 1000; // ms
const LONGEST_PAUSE = 15_000; // ms
/** A foreign host that never answers may be refusing. */
const LONGEST_BREAK = 120_000; // ms
/** A connection that comes back may soon break again. */
const MOST_RETRIES = 5;

/** Makes a request, and again if it failed while the server was out of reach: as soon as that is back. */
export function retryAfterBreak(
  url: string,
  request: (onFailure: OnFailure) => void,
  onFailure: OnFailure,
): void {
  let retries = 0;
  const onError: OnFailure = async (failure) => {
    const isWorthIt = !failure.status && retries++ < MOST_RETRIES && (await isBack(url));
    if (isWorthIt) request(onError);
    else onFailure(failure);
  };
  request(onError);
}

async function isBack(url: string): Promise<boolean> {
  const { protocol, host } = Object.assign(document.createElement('a'), { href: url });
  // Files and the schemes of native hosts have no connection that could break.
  if (!protocol.startsWith('http')) return false;
  // Counted from here: the request may have broken off because the page slept for hours.
  let since = Date.now();
  let pause = FIRST_PAUSE;
  while (Date.now() - since < LONGEST_BREAK) {
    try {
      const signal = AbortSignal.timeout(LONGEST_PAUSE);
      return (await fetch(url, { method: 'HEAD', signal })).ok;
    } catch {
      if (host === location.host || !navigator.onLine) since = Date.now();
      await new Promise((resolve) => setTimeout(resolve, pause));
      // Offline, nobody hears the question.
      pause = navigator.onLine ? Math.min(2 * pause, LONGEST_PAUSE) : FIRST_PAUSE;
    }
  }
  return false;
}
