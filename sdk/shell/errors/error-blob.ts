import { FatalErrorRecord } from './error.model';

/** An error record as it travels in an address: Base64 of its JSON text in UTF-8. */
export function encodeErrorBlob(record: FatalErrorRecord): string {
  const bytes = new TextEncoder().encode(JSON.stringify(record));
  return btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));
}

/** A blob that is missing or damaged holds an empty record. */
export function decodeErrorBlob(blob: string | undefined): Partial<FatalErrorRecord> {
  try {
    const bytes = Uint8Array.from(atob(blob ?? ''), (character) => character.charCodeAt(0));
    return Object(JSON.parse(new TextDecoder().decode(bytes)));
  } catch {
    return {};
  }
}
