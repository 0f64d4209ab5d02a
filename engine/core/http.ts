/*
 * Fetches text, JSON or bytes and hands the outcome to one of two callbacks. The exported
 * functions choose a response type and share `get`, which judges the status and, for some local
 * textures, the first bytes as well. Failures arrive as an `HttpError`, whether there was an
 * answer or not.
 */
import { namespace } from './namespace';

type OnSuccess<T> = (reply: T) => void;
export type OnFailure = (error: HttpError) => void;

/** Why a request failed. `status` is 0 when there was no answer. */
export class HttpError extends Error {
  constructor(
    reason: string,
    readonly status: number,
    readonly statusText: string,
  ) {
    super(`${reason}: ${status} - ${statusText}`);
  }
}

/**
 * The letters 'PVR' and the byte 3, read as one big-endian number.
 */
const PVR_SIGNATURE = 0x50565203;

export function getText(url: string, onSuccess: OnSuccess<string>, onFailure?: OnFailure): void {
  get(url, 'text', onSuccess, onFailure);
}

/** What is no valid JSON arrives as null. */
export function getJSON(url: string, onSuccess: OnSuccess<any>, onFailure?: OnFailure): void {
  // The browser parses the reply itself and gives null for invalid JSON; the way through
  // `parseJSON` below keeps to the same result.
  if (namespace.XML_HTTP_JSON_SUPPORTED) return get(url, 'json', onSuccess, onFailure);
  getText(url, (text) => onSuccess(parseJSON(text)), onFailure);
}

export function getBinary(
  url: string,
  onSuccess: OnSuccess<ArrayBuffer>,
  onFailure?: OnFailure,
): void {
  get(url, 'arraybuffer', onSuccess, onFailure);
}

function get(
  url: string,
  responseType: XMLHttpRequestResponseType,
  onSuccess: OnSuccess<any>,
  onFailure: OnFailure = () => {},
): void {
  const isLocal = globalThis.localContentOnly;
  const request = new XMLHttpRequest();
  const fail = () => {
    // Read when the failure happens, not when `fail` is made, since the request has no status
    // before that.
    const { status, statusText } = request;
    onFailure(new HttpError(`Failed request (${url})`, status, statusText));
  };
  try {
    request.open('GET', url);
  } catch {
    setTimeout(fail); // No address at all. As always, the answer comes later.
    return;
  }
  request.responseType = responseType;
  request.onload = () => {
    const { status, statusText, response } = request;
    // Files and custom schemes have no status. From a server, only 200 brings the whole content.
    const isSuccess = status === 0 || status === 200 || (isLocal && status < 300);
    if (!isSuccess) {
      onFailure(new HttpError(`Failed network request (${url})`, status, statusText));
    } else if (isLocal && url.endsWith('-etc1.pvr') && !isPVR(response)) {
      // Status 0 says nothing about what a local file holds, so for these textures the content
      // decides.
      onFailure(new HttpError('Failed offline PVR get request', status, statusText));
    } else {
      onSuccess(response);
    }
  };
  request.onerror = fail;
  request.send();
}

function isPVR(bytes: unknown): boolean {
  // `getUint32` needs four bytes and would throw a RangeError on fewer.
  if (!(bytes instanceof ArrayBuffer) || bytes.byteLength < 4) return false;
  return new DataView(bytes).getUint32(0) === PVR_SIGNATURE;
}

function parseJSON(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    // The valid text 'null' gives the same result, so callers can't tell the two apart.
    return null;
  }
}
