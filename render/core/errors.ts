/** The codes of fatal reports. */
export const errors = {
  ERROR: 0,
  INVALID_FRAMEBUFFER: 1,
  WEBGL_NOT_SUPPORTED: 2,
  WEBGL_CONTEXT_LOST: 3,
  NODE_CONFIG_EXPECTED: 4,
  ILLEGAL_NODE_CONFIG: 5,
  SHADER_COMPILATION_FAILURE: 6,
  SHADER_LINK_FAILURE: 7,
  CANVAS_NOT_FOUND: 8,
  OUT_OF_VRAM: 9,
  WEBGL_UNSUPPORTED_NODE_CONFIG: 10,
  NODE_NOT_FOUND: 11,
  NODE_ILLEGAL_STATE: 12,
  ID_CLASH: 13,

  _getErrorName(code: number): string | null {
    return Object.entries(errors).find(([, value]) => value === code)?.[0] ?? null;
  },
};

/** Shown on the application's error page: names and order are part of its format. */
export interface FatalErrorRecord {
  errorName: string;
  code: number;
  messageFromCaller?: string;
  stackTrace: string | null;
}

type FatalErrorHandler = (record: FatalErrorRecord) => void;

let handler: FatalErrorHandler | undefined;
let heldRecord: FatalErrorRecord | undefined;

/** Hands errors that the library can't deal with to the application. The one who reports goes on. */
export const Plexora_error = {
  /** The latest record from before there was a handler goes to the new one at once. */
  setFatalErrorHandler(newHandler: FatalErrorHandler): void {
    handler = newHandler;
    if (heldRecord) handler(heldRecord);
  },

  /** Takes a code and a message, or a message alone. */
  fatalError(code: number | string, message?: string): void {
    if (typeof code === 'string') {
      message = code;
      code = errors.ERROR;
    }
    const record: FatalErrorRecord = {
      errorName: errors._getErrorName(code) ?? 'ERROR',
      code,
      messageFromCaller: message,
      stackTrace: new Error().stack ?? null,
    };
    if (handler) handler(record);
    else heldRecord = record;
  },
};
