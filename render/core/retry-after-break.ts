/** Without a status there was no answer, or the request doesn't tell. */
type OnFailure = (failure: { status?: number }) => void;

const PAUSE = 1000; // ms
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
  const { protocol } = Object.assign(document.createElement('a'), { href: url });
  // Files and the schemes of native hosts have no connection that could break.
  if (!protocol.startsWith('http')) return false;
  // Counted from here: the request may have broken off because the page slept for hours.
  let since = Date.now();
  while (Date.now() - since < LONGEST_BREAK) {
    try {
      return (await fetch(url, { method: 'HEAD' })).ok;
    } catch {
      if (!navigator.onLine) since = Date.now();
      await new Promise((resolve) => setTimeout(resolve, PAUSE));
    }
  }
  return false;
}
