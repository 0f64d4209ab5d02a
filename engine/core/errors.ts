/*
 * Turns a reported error into a record and fires it as the event "error". Both public functions go
 * through `report`, which settles the name, to `_error`, which adds the log, the stack and the
 * WebGL details. The message is handed back to the caller unchanged.
 */
import { Plexora } from '../../render/plexora';
import { events } from './events';
import { log } from './log';
import { utils } from './utils';

/** The payload of the event "error". */
export interface EngineErrorRecord {
  type: string;
  name: string;
  message: unknown;
  fatal: boolean;
  /** The latest lines of the log. */
  log: string;
  stack: string | null;
  webglInfo: object;
}

type ErrorArguments = [message: unknown] | [name: string, message: unknown];

/** Reports errors to whoever listens. The engine goes on. */
export const errors = {
  error: (...args: ErrorArguments) => report(args, false),
  fatalError: (...args: ErrorArguments) => report(args, true),

  _error(type: string, name: string, message: unknown, fatal: boolean): unknown {
    const record: EngineErrorRecord = {
      type,
      name,
      message,
      fatal,
      log: log.messages.join('\n'),
      stack: utils.getStackTrace(),
      webglInfo: Plexora.WEBGL_INFO,
    };
    events.fire('error', record);
    return message;
  },
};

function report(args: ErrorArguments, fatal: boolean): unknown {
  // A single argument is the message, under the name 'ERROR'. The same holds if the second is
  // undefined, so `error('x', undefined)` reports 'x' as the message.
  const [name, message] = args.length > 1 && args[1] !== undefined ? args : ['ERROR', args[0]];
  return errors._error('ORVEX', name as string, message, fatal);
}
