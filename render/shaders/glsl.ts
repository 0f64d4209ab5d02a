export type Lines = string | false | null | undefined | Lines[];

/** Joins the lines that apply. */
export function glsl(...lines: Lines[]): string {
  const flat = (lines as any[]).flat(Infinity) as (string | false | null | undefined)[];
  return flat.filter((line) => typeof line === 'string').join('\n');
}

/** A number as GLSL wants it: with a point. */
export function float(value: number): string {
  return Number.isInteger(value) ? value.toFixed(1) : `${value}`;
}
