import { WritableSignal } from '@angular/core';
import { askAgain } from '../../shell/http/server-reach';

/** Plays one address, from its beginning. */
export class AudioPlayer {
  private readonly audio = new Audio();

  constructor(
    src: string,
    private readonly isAwaited: WritableSignal<boolean>,
  ) {
    this.audio.preload = 'none';
    this.audio.src = src;
    const playAgain = () => {
      if (!this.audio.paused) this.play();
    };
    this.audio.onerror = async () => {
      isAwaited.set(!this.audio.paused);
      await askAgain(src, playAgain);
      isAwaited.set(false);
    };
  }

  play(): void {
    if (this.audio.error) this.audio.load();
    // Browsers refuse sound until the user has touched the page. Then there is silence.
    this.audio.play().catch(() => {});
  }

  stop(): void {
    this.isAwaited.set(false);
    this.audio.pause();
    this.audio.currentTime = 0;
  }

  unload(): void {
    this.audio.pause();
    this.audio.removeAttribute('src');
    this.audio.load();
  }
}
