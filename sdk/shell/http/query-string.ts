export type QueryParams = Record<string, unknown>;

/** Lists are sent as one value, with commas. Parameters without a value are left out. */
export function buildQueryString(params: QueryParams): string {
  const given = Object.entries(params).filter(([, value]) => value != null);
  return '?' + given.map(([key, value]) => `${key}=${encodeURIComponent(`${value}`)}`).join('&');
}
