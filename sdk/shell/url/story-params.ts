import { ExportType } from '../environment/enums';

/** The parameters of an address as they are written there. */
export type UrlQuery = Record<string, string>;

const DIGITS = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz';

/** The story that an address names, in any of its four ways. */
export function storyIdFromParams({ id, be, b, m, s }: UrlQuery): string {
  const storyId = id || be || (b ? toBase62(parseInt(b, 10)) : m ? toModuleId(m, s) : '');
  return storyId.replace(/\.json$/, '');
}

export function storyTypeFromParams(query: UrlQuery): ExportType {
  return storyIdFromParams(query).includes('/') ? ExportType.Module : ExportType.Bookmark;
}

function toModuleId(name: string, sex: string): string {
  if (name.includes('/')) return name;
  return `production/${sex === 'female' ? 'female' : 'male'}Adult/${name}`;
}

/** Nothing for what isn't a positive number. */
function toBase62(value: number): string {
  let digits = '';
  for (let rest = value; rest > 0; rest = Math.floor(rest / 62))
    digits = DIGITS[rest % 62] + digits;
  return digits;
}
