import { makeId } from '../../shell/ids/make-id';
import { StoryChapter } from './story-chapter';

/** The id under which each chapter is written: its own, or a new one. */
export function makeChapterIdMap(
  chapters: readonly Pick<StoryChapter, 'id'>[],
  regenerate: boolean,
): Record<string, string> {
  return Object.fromEntries(chapters.map(({ id }) => [id, regenerate ? makeId('chapter') : id]));
}
