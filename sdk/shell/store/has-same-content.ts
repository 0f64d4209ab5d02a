/** Compares plain records, lists and texts. */
export function hasSameContent<T>(one: T, other: T): boolean {
  return JSON.stringify(one) === JSON.stringify(other);
}
