import type { ReporterEvent } from './event-types';
import { events } from './events';

export interface LogRecord {
  message: unknown;
  level: string;
}

type LogArguments = [message: unknown] | [tag: string, message: unknown];

const LEVEL_NAMES = ['none', 'debug', 'info', 'warn', 'error'] as const;
const TAG_WIDTH = 45;
const LONGEST_BUFFER = 200;
const FLUSH_MESSAGE =
  'Logging buffer exceeded max length of 200 - messages to this point were flushed';

/** The engine's log: to the console, to error reports and to embedding pages. */
export const log = {
  LOG_NONE: 0,
  LOG_DEBUG: 1,
  LOG_INFO: 2,
  LOG_WARN: 3,
  LOG_ERROR: 4,

  threshold: 3,
  maxMessages: 100,
  /** The latest lines that have passed the threshold. */
  messages: [] as string[],
  /** The latest records of any level. */
  messageBuf: [] as LogRecord[],
  /** Types of events that carry every record. */
  reporters: {} as Record<ReporterEvent, unknown>,

  load(): void {
    events.on('error', ({ message }: { message: unknown }) => log.error(message));
  },

  log(message: unknown, level?: number | null): void {
    level ??= log.LOG_INFO;
    const name = LEVEL_NAMES[level];
    // Nothing would be left of an exception on the way to a page.
    const told = message instanceof Error ? `${message}` : message;
    if (name && name !== 'none' && log.threshold <= level) {
      console[name](message);
      if (log.messages.length > log.maxMessages) log.messages.shift();
      log.messages.push(`[${name.toUpperCase()}]\t${message}`);
      events.fire(`_log.${name}`, told);
    }
    const record = { message: told, level: name };
    for (const type of Object.keys(log.reporters)) events.fire(type as ReporterEvent, record);
    if (log.messageBuf.length > LONGEST_BUFFER) {
      log.messageBuf = [{ message: FLUSH_MESSAGE, level: 'warn' }];
    }
    log.messageBuf.push(record);
  },

  /** Each takes a message, or a tag and a message. */
  debug: (...args: LogArguments) => log.log(format(args), log.LOG_DEBUG),
  info: (...args: LogArguments) => log.log(format(args), log.LOG_INFO),
  warn: (...args: LogArguments) => log.log(format(args), log.LOG_WARN),
  error: (...args: LogArguments) => log.log(format(args), log.LOG_ERROR),

  setLevel(level: number): void {
    log.threshold = level;
  },

  getLevel(): number {
    return log.threshold;
  },
};

function format(args: LogArguments): unknown {
  return args.length === 1 ? args[0] : `[${args[0].padEnd(TAG_WIDTH)}] ${args[1]}`;
}
