import { ExportType } from '../environment/enums';

/** The parameters of an address as they are written there. */
export type UrlQuery = Record<string, string>;

const DIGITS = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz';

/** Of a parameter given several times, the last one counts. */
export function readQuery(params: Record<string, string | string[]>): UrlQuery {
  const query = Object.entries(params).map(([name, value]) => [name, [value].flat().at(-1)]);
  return Object.fromEntries(query);
}

/** The story that an address names, in any of its four ways. */
export function storyIdFromParams({ id, be, b, m, s }: UrlQuery): string {
  const storyId = id || be || (b ? toBase62(b) : m ? toModuleId(m, s) : '');
  return storyId.replace(/\.json$/, '');
}

export function storyTypeFromParams(query: UrlQuery): ExportType {
  return storyIdFromParams(query).includes('/') ? ExportType.Module : ExportType.Bookmark;
}

function toModuleId(name: string, sex: string): string {
  if (name.includes('/')) return name;
  return `production/${sex === 'female' ? 'female' : 'male'}Adult/${name}`;
}

/** Writes the number that a text begins with. Without a positive one there is nothing to write. */
function toBase62(text: string): string {
  const [, number = '0'] = text.match(/^\s*\+?(\d+)/) ?? [];
  let digits = '';
  for (let rest = BigInt(number); rest > 0n; rest /= 62n) {
    digits = DIGITS[Number(rest % 62n)] + digits;
  }
  return digits;
}
