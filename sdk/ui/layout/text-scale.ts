const USUAL_SIZE = 16; // px

/** How many times as large as usual people have their browser write. What is smaller keeps the usual room. */
export function getTextScale(): number {
  const { fontSize } = getComputedStyle(document.documentElement);
  return Math.max(parseFloat(fontSize) / USUAL_SIZE, 1);
}

/** Of a row that holds two lines, in pixels. */
export function getRowHeight(): number {
  return Math.ceil(42 * getTextScale()) + 22;
}
