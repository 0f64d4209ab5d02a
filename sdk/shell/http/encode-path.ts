const LEADS_ASIDE = /^\.{0,2}$|\\/;

/** Writes an id such as "a/b" into the path of a request. What would lead out of its place throws. */
export function encodePath(id: string): string {
  return id.split('/').map(encodeSegment).join('/');
}

/** Writes a text as one step of a path. */
export function encodeSegment(text: string): string {
  if (LEADS_ASIDE.test(text)) throw new Error(`Not a step of a path: "${text}"`);
  return encodeURIComponent(text);
}
