const ESCAPING = /^\.{0,2}$|\\/;

/** Writes an id such as "a/b" into the path of a request. Ids that would lead out of their place throw. */
export function encodePath(id: string): string {
  const segments = id.split('/');
  if (segments.some((segment) => ESCAPING.test(segment))) throw new Error(`Not a path: ${id}`);
  return segments.map(encodeURIComponent).join('/');
}
