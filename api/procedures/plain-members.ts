/** What can be told of a live object: its own and inherited texts, numbers and switches with public names. */
export function copyPlainMembers(object: object): Record<string, unknown> {
  const members: Record<string, unknown> = {};
  for (const name in object) {
    const value = (object as Record<string, unknown>)[name];
    const isPlain = value === null || ['string', 'number', 'boolean'].includes(typeof value);
    if (isPlain && !name.startsWith('_')) members[name] = value;
  }
  return members;
}
