const BYTES = 12;

/** An id for what the app makes, such as "label-1f0a…". Nothing else has it, here or in a stored story. */
export function makeId(prefix: string): string {
  const bytes = crypto.getRandomValues(new Uint8Array(BYTES));
  return `${prefix}-${Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')}`;
}
