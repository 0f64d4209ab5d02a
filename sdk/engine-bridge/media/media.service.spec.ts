/*
 * Checks in one test how the service keeps players by address and how it builds clip records,
 * whose times come from the engine's global timeline.
 */
import { TestBed } from '@angular/core/testing';
import { MediaService } from './media.service';

const UPLOADED = '/media/audio/a/b/voice.mp3';

it('keeps one player for each clip, and makes clips of uploaded sounds', () => {
  const mediaService = TestBed.inject(MediaService);
  const player = mediaService.addAudioPlayer('chapter1/voice.mp3');
  expect(mediaService.getAudioPlayer('chapter1/voice.mp3')).toBe(player);
  const unload = vi.spyOn(player, 'unload');
  mediaService.removeAudioPlayer('chapter1/voice.mp3');
  expect(unload).toHaveBeenCalledOnce();
  expect(mediaService.getAudioPlayer('chapter1/voice.mp3')).toBeUndefined();

  expect(mediaService.getAudioSrc('chapter1/voice.mp3')).toBe('/content/states/chapter1/voice.mp3');
  expect(mediaService.getAudioSrc(UPLOADED)).toBe(UPLOADED);
  // `createAudioClip` looks up the chapter's branch by id, so the branch has to exist first.
  Orvex.timeline.branchTimelines['c1'] = { timeRange: { firstTime: 2, lastTime: 5 } } as never;
  const [clipId, clip] = mediaService.createAudioClip({ id: 'c1' }, UPLOADED, 'de');
  // The clip id is what lies between `/media/audio/` and the last slash, here `a/b`.
  expect(clip.data).toMatchObject({ clipId: 'a/b', fullUrl: UPLOADED, time1: 2, time2: 5 });
  expect(mediaService.getAudioClips({ [clipId]: clip })).toEqual([clip]);
});
