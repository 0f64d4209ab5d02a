/*
 * Writes each message with the current indent to the application's function for its level, or to
 * the console where there is none. Functions and indent are module state, and load has to run
 * before a library reset can drop the functions.
 */
import { Plexora_events } from './library-events';

type Level = 'error' | 'warn' | 'info' | 'debug';
type Sinks = Partial<Record<Level, (message: string) => void>>;

let sinks: Sinks | null = null;
let indentation = '';

/** The library's log: to the console, or to the functions that an application sets. */
export const log = {
  load(): void {
    Plexora_events.addListener(Plexora_events.RESET, () => (sinks = null));
  },

  error: (messages: string | string[]) => write('error', messages),
  warn: (messages: string | string[]) => write('warn', messages),
  info: (messages: string | string[]) => write('info', messages),
  debug: (messages: string | string[]) => write('debug', messages),

  setFuncs(newSinks?: Sinks): void {
    sinks = newSinks ?? sinks;
  },

  getFuncs(): Sinks | null {
    return sinks;
  },

  _setIndent(level: number): void {
    indentation = '----'.repeat(level);
  },
};

function write(level: Level, messages: string | string[]): void {
  // Chosen by level: with only error set, warnings still go to the console.
  const output = sinks?.[level] ? (sinks as Required<Sinks>) : console;
  for (const message of [messages].flat()) output[level](indentation + message);
}
