/** True if any value is, else false if any is. Only real booleans count. */
export function pickTriState(...values: unknown[]): boolean | undefined {
  if (values.includes(true)) return true;
  return values.includes(false) ? false : undefined;
}
