import { log } from '../core/log';

/**
 * The word if it is one of those known, else the first of them. To the render library, any other is a fatal error,
 * which one wrong word must not cause.
 */
export function readKnownWord(word: unknown, known: readonly string[], source: string): string {
  if (word && !known.includes(word as string)) {
    log.error(source, `'${known.join("' or '")}' expected in place of '${word}'`);
  }
  return known.find((one) => one === word) ?? known[0];
}
