import { log } from './log';

/** Calls everyone who waits. One that throws doesn't cost the others their answer. */
export function answerAll<T>(callbacks: ((answer: T) => void)[], answer: T): void {
  for (const callback of callbacks) {
    try {
      callback(answer);
    } catch (error) {
      log.error(`A callback failed: ${(error as Error).message}`);
    }
  }
}

/**
 * Runs `work`, which reports its result now or later, and hands the first result to `finish`. An exception counts as
 * the result that `onError` makes of it; one thrown by `finish` is the caller's.
 */
export function finishOnce<T>(
  work: (done: (result: T) => void) => void,
  onError: (error: Error) => T,
  finish: (result: T) => void,
): void {
  let results: [T] | undefined;
  let isWorking = true;
  const done = (result: T) => {
    if (results) return;
    results = [result];
    if (!isWorking) finish(result);
  };
  try {
    work(done);
  } catch (error) {
    results = [onError(error as Error)];
  }
  isWorking = false;
  if (results) finish(results[0]);
}
