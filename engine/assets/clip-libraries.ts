/*
 * Makes two library readers, for audio and for videos, that pass entries and removals to the
 * matching media registry.
 */
import type { ClipEntry } from '../media/clips';
import { media } from '../media/media';

/** Hands the sounds or the videos of content to their registry. */
function createReader(streamType: 'audio' | 'videos') {
  return {
    parseLibrary(
      libraryId: string,
      entries: ClipEntry[],
      _config: unknown,
      done: () => void,
    ): void {
      media[streamType].createLibrary(libraryId, entries);
      // Not reached when `createLibrary` throws, so no use is counted then.
      done();
    },

    unloadLibrary(libraryId: string): void {
      media[streamType].destroyLibrary(libraryId);
    },
  };
}

export const audio = createReader('audio');
export const video = createReader('videos');
