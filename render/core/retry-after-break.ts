/** Without a status there was no answer, or the request doesn't tell. */
type OnFailure = (failure: { status?: number }) => void;

const RETRY_PERIOD = 1000;
const LONGEST_BREAK = 30_000;

/** Makes a request, and once more if it failed while the server was out of reach: as soon as that is back. */
export function retryAfterBreak(
  url: string,
  request: (onFailure: OnFailure) => void,
  onFailure: OnFailure,
): void {
  request(async (failure) => {
    const isWorthIt = !failure.status && (await isBack(url));
    if (isWorthIt) request(onFailure);
    else onFailure(failure);
  });
}

async function isBack(url: string): Promise<boolean> {
  const { protocol } = Object.assign(document.createElement('a'), { href: url });
  // Files and the schemes of native hosts have no connection that could break.
  if (!protocol.startsWith('http')) return false;
  for (let waited = 0; waited < LONGEST_BREAK; waited += RETRY_PERIOD) {
    try {
      return (await fetch(url, { method: 'HEAD' })).ok;
    } catch {
      await new Promise((resolve) => setTimeout(resolve, RETRY_PERIOD));
    }
  }
  return false;
}
