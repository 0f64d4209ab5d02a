/**
 * Whether an id can name content. Ids come from page addresses and embedding pages and become part of a path, which
 * they must not lead out of the content folder.
 */
export function isContentId(id: string): boolean {
  const decoded = id.replace(/%([\da-f]{2})/gi, (_, code) =>
    String.fromCharCode(parseInt(code, 16)),
  );
  // Browsers drop control characters and outer blanks from addresses.
  const hasForbidden = /[\\?#]|[^ -\uffff]/.test(decoded);
  // In local folders "|" becomes "/".
  return !hasForbidden && !decoded.split(/[/|]/).some((part) => /^ *\.\.? *$/.test(part));
}

/** The same for a picture's address within a folder of content, which may end in a version ("wall.png?v=3"). */
export function isContentPicture(address: string): boolean {
  return isContentId(address.replace(/[?#].*/s, ''));
}
