/** Writes where a frame lies on its sheet. Frames count from the top left; texture coordinates grow upwards. */
export function writeSpriteCell(
  uvTranslates: Float32Array,
  index: number,
  frame: number,
  rows: number,
  cols: number,
): void {
  uvTranslates[2 * index] = (frame % cols) / cols;
  uvTranslates[2 * index + 1] = (rows - 1 - Math.floor(frame / cols)) / rows;
}
