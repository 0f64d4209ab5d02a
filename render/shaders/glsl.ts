/**
 * Flattens nested lists and joins their strings with newlines; false, null and undefined drop out.
 */
export type Lines = string | false | null | undefined | Lines[];

/** Joins the lines that apply. */
export function glsl(...lines: Lines[]): string {
  const flat = (lines as any[]).flat(Infinity) as (string | false | null | undefined)[];
  return flat.filter((line) => typeof line === 'string').join('\n');
}
