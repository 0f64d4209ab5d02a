import { Injectable } from '@angular/core';
import { AudioPlayer } from './audio-player';

/** Plays what chapters have to say. One player a clip. */
@Injectable({ providedIn: 'root' })
export class MediaService {
  private readonly audioPlayers = new Map<string, AudioPlayer>();

  /** Uploaded clips have an address of their own, others lie beside the stories. */
  getAudioSrc(url: string): string {
    return url.includes('/media/audio') ? url : `/content/states/${url}`;
  }

  getAudioPlayer(url: string): AudioPlayer | undefined {
    return this.audioPlayers.get(url);
  }

  addAudioPlayer(url: string): AudioPlayer {
    this.audioPlayers.get(url)?.unload();
    const player = new AudioPlayer(this.getAudioSrc(url));
    this.audioPlayers.set(url, player);
    return player;
  }

  stopAudio(): void {
    for (const player of this.audioPlayers.values()) player.stop();
  }
}
