import { Injectable, signal } from '@angular/core';
import { toContentAddress } from '../../shell/http/content-address';
import type { ChapterMediaEntry, StoryChapter } from '../../story/chapters/story-chapter';
import { AudioPlayer } from './audio-player';

/** Where uploaded clips lie, by their ids. */
const audioClipUrlPattern = /^\/media\/audio\/(.*)\/.*$/;

/** Plays what chapters have to say. One player a clip. */
@Injectable({ providedIn: 'root' })
export class MediaService {
  private readonly audioPlayers = new Map<string, AudioPlayer>();
  /** Whether people listen for a clip that hasn't come. */
  readonly isAwaited = signal(false);

  createAudioUploadEvent(file: File) {
    return { type: 'uploadFile', url: '/ws/media/audio/upload', method: 'POST', file };
  }

  getAudioClips(media: Record<string, ChapterMediaEntry>): ChapterMediaEntry[] {
    return Object.values(media).filter(({ data }) => data.streamType === 'audio');
  }
  /** Lasts as long as the chapter. */
  createAudioClip(
    { id }: Pick<StoryChapter, 'id'>,
    fullUrl: string,
    lang: string,
  ): [clipId: string, clip: ChapterMediaEntry] {
    const clipId = this.getAudioUUID(fullUrl);
    const { firstTime: time1, lastTime: time2 } = Orvex.timeline.branchTimelines[id].timeRange;
    return [clipId, { data: { clipId, streamType: 'audio', fullUrl, time1, time2, lang } }];
  }

  /** Uploaded clips have an address of their own, others lie beside the stories. */
  getAudioSrc(url: string): string {
    return toContentAddress(url.includes('/media/audio') ? url : `/content/states/${url}`);
  }

  getAudioPlayer(url: string): AudioPlayer | undefined {
    return this.audioPlayers.get(url);
  }

  addAudioPlayer(url: string): AudioPlayer {
    this.audioPlayers.get(url)?.unload();
    const player = new AudioPlayer(this.getAudioSrc(url), this.isAwaited);
    this.audioPlayers.set(url, player);
    return player;
  }

  removeAudioPlayer(url: string): void {
    this.audioPlayers.get(url)?.unload();
    this.audioPlayers.delete(url);
  }

  stopAudio(): void {
    for (const player of this.audioPlayers.values()) player.stop();
  }

  /** Clips that weren't uploaded are known by their addresses. */
  getAudioUUID(url: string): string {
    return url.match(audioClipUrlPattern)?.[1] ?? url;
  }
}
