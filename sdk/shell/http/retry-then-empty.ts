import {
  concat,
  EMPTY,
  MonoTypeOperatorFunction,
  retry,
  timer,
  catchError,
  ignoreElements,
} from 'rxjs';

const RETRIES = 2;
const PAUSE = 1000; // ms

/** Asks three times, a second apart. Then it ends without an answer, which counts as nothing found. */
export function retryThenEmpty<T>(): MonoTypeOperatorFunction<T> {
  return (request) =>
    request.pipe(
      retry({ count: RETRIES, delay: PAUSE }),
      catchError(() => concat(timer(PAUSE).pipe(ignoreElements()), EMPTY)),
    );
}
