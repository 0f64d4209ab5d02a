import { defer, MonoTypeOperatorFunction, retry, throwError, timer } from 'rxjs';

/** A server that takes longer is out of reach. */
const LONGEST_ANSWER = 5000; // ms
const FIRST_PAUSE = 1000; // ms
const LONGEST_PAUSE = 15_000; // ms
/** A connection that comes back may soon break again. */
const MOST_RETRIES = 5;
/** A server that says so may have the file in a moment. */
const BUSY = [429, 502, 503, 504];
/** These make seven seconds. */
const MOST_BUSY_RETRIES = 3;

/** Files and native hosts have no connection that could break. */
const isConnected = () => location.protocol.startsWith('http');

/** Whether the page's server answers, whatever it says. */
export async function isServerReachable(): Promise<boolean> {
  if (!isConnected()) return true;
  const signal = AbortSignal.timeout(LONGEST_ANSWER);
  try {
    const answer = await fetch(document.baseURI, { method: 'HEAD', cache: 'no-store', signal });
    await answer.text(); // Unread, it would count as broken off.
    return true;
  } catch {
    return false;
  }
}

/** Whether a request failed before anybody could tell if there is what it asks for. */
export function isOutOfReach({ status }: { status?: number }): boolean {
  return status === 0 ? isConnected() : !!status && status >= 500;
}

const timesAsked = new Map<string, number>();

/** Asks again for a file that broke off, as soon as the server is back. One that never comes isn't asked for forever. */
export async function askAgain(file: string, ask: () => void): Promise<void> {
  const times = timesAsked.get(file) ?? 0;
  if (times === MOST_RETRIES) return;
  timesAsked.set(file, times + 1);
  await waitForServer();
  ask();
}

export async function waitForServer(pause = FIRST_PAUSE): Promise<void> {
  do {
    await new Promise((resolve) => setTimeout(resolve, pause));
    // Offline, nobody hears the question.
    pause = navigator.onLine ? Math.min(2 * pause, LONGEST_PAUSE) : FIRST_PAUSE;
  } while (!(await isServerReachable()));
}

/** Makes a request that got no answer again as soon as the server is back. What that answers is final. */
export function retryAfterBreak<T>(): MonoTypeOperatorFunction<T> {
  return retry({
    count: MOST_RETRIES,
    delay: (error) =>
      error.status === 0 && isConnected() ? defer(waitForServer) : throwError(() => error),
  });
}

/** Makes a request again that the server was too busy for, after growing pauses. */
export function retryWhileBusy<T>(): MonoTypeOperatorFunction<T> {
  return retry({
    count: MOST_BUSY_RETRIES,
    delay: (error, times) =>
      BUSY.includes(error.status) ? timer(FIRST_PAUSE * 2 ** (times - 1)) : throwError(() => error),
  });
}
