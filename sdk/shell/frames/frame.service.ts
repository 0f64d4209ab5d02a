import { Injectable } from '@angular/core';

export interface FrameFollower {
  /** Reads sizes and places from the page. */
  measure?(): void;
  /** Changes styles, and reads nothing. */
  write(): void;
}

/**
 * For whatever follows the model. In every frame, as soon as the engine knows where its markers are, everyone measures,
 * and then everyone writes: so the browser lays the page out once, and what is written is drawn with the model.
 */
@Injectable({ providedIn: 'root' })
export class FrameService {
  private followers: FrameFollower[] = [];
  private isPaused = false;

  /** Returns the function that ends it. */
  follow(follower: FrameFollower): () => void {
    if (!this.followers.length) Orvex.events.on('scene.markers.updated', this.onFrame);
    this.followers = [...this.followers, follower];
    return () => {
      this.followers = this.followers.filter((other) => other !== follower);
      if (!this.followers.length) Orvex.events.off('scene.markers.updated', this.onFrame);
    };
  }

  /** Nobody follows what is drawn meanwhile: the page won't show it. */
  pause<T>(draw: () => T): T {
    this.isPaused = true;
    try {
      return draw();
    } finally {
      this.isPaused = false;
    }
  }

  private readonly onFrame = (): void => {
    if (this.isPaused) return;
    const { followers } = this;
    for (const follower of followers) follower.measure?.();
    for (const follower of followers) follower.write();
  };
}
