const TAGS_AND_REFERENCES = /<(?:"[^"]*"|[^">])*>|&[a-z\d#]+;/gi;

/** The page shows any run of them as one. */
const BLANKS = /\s+/g;

/** Between a highlight's id and its text stand the quotation mark and the end of the start tag. */
const BETWEEN_ID_AND_TEXT = 2;

/** Where `search` appears in `text`; appearances never overlap. */
export function getIndicesOf(search: string, text: string): number[] {
  const indices: number[] = [];
  if (!search) return indices;
  for (
    let index = text.indexOf(search);
    index >= 0;
    index = text.indexOf(search, index + search.length)
  ) {
    indices.push(index);
  }
  return indices;
}

/**
 * Which appearance of `text` in the markup is the highlight `hid`. Only what a reader sees counts, so tags are blanked
 * out first. Text that isn't found in one piece gives 0.
 */
export function getOccurrence(html: string, text: string, hid: string): number {
  const markup = html.replace(BLANKS, ' ');
  const visible = markup.replace(TAGS_AND_REFERENCES, (hidden) => '\0'.repeat(hidden.length));
  const isHighlight = (index: number) => {
    const end = index - BETWEEN_ID_AND_TEXT;
    return markup.slice(end - hid.length, end) === hid;
  };
  return Math.max(getIndicesOf(text.replace(BLANKS, ' '), visible).findIndex(isHighlight), 0);
}
