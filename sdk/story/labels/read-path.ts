/** What stands at a path such as "chapters[2].customData.camera". Only the record's own members count. */
export function readPath(record: unknown, path: string): unknown {
  const keys = path.split(/[.[\]]+/).filter(Boolean);
  return keys.reduce<unknown>((value, key) => {
    const isMember = typeof value === 'object' && value !== null && Object.hasOwn(value, key);
    return isMember ? (value as Record<string, unknown>)[key] : undefined;
  }, record);
}
