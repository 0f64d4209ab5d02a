/** Compares what JSON would hold of both: the order of members doesn't count, nor do absent ones. */
export function isSameRecord(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true;
  if (typeof one !== 'object' || typeof other !== 'object' || !one || !other) return false;
  if (Array.isArray(one) !== Array.isArray(other)) return false;
  const [a, b] = [one, other] as Record<string, unknown>[];
  const members = new Set([...Object.keys(a), ...Object.keys(b)]);
  return [...members].every((member) => isSameRecord(a[member], b[member]));
}
