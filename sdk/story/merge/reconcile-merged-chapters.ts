import { ChapterRecord } from '../load/module-record';

/**
 * Chapters that show a whole group would now also show what the other story has in it. There they hide it, so that
 * they look as before.
 */
export function reconcileMergedChapters(
  chapters: readonly ChapterRecord[],
  graphsMerged: readonly string[],
  onlyInOther: Record<string, string[]>,
): ChapterRecord[] {
  const hidden = graphsMerged.flatMap((rootId) => onlyInOther[rootId]).map((id) => [id, false]);
  return chapters.map((chapter) => ({
    ...chapter,
    showObjects: { ...Object.fromEntries(hidden), ...chapter.showObjects },
  }));
}
