/** Runs `done` with the last of that many calls; without any, at once. */
export function countdown(count: number, done: () => void): () => void {
  if (!count) done();
  return () => {
    if (--count === 0) done();
  };
}
