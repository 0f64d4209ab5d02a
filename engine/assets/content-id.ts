/**
 * Whether an id can name content. Ids come from page addresses and embedding pages and become part of a path, which
 * they must not lead out of the content folder.
 */
export function isContentId(id: string): boolean {
  let decoded: string;
  try {
    decoded = decodeURIComponent(id);
  } catch {
    return false;
  }
  return (
    !/[\\?#]/.test(decoded) && !decoded.split('/').some((part) => part === '.' || part === '..')
  );
}
