/*
 * Holds the audio and the video clips, both null until `load` creates them.
 */
import { Clips } from './clips';

/** The clips that content brings. */
export const media = {
  Clips,
  audio: null as unknown as Clips,
  videos: null as unknown as Clips,

  load(): void {
    media.audio = new Clips('audio');
    media.videos = new Clips('videos');
  },
};
