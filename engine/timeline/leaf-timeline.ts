import { events } from '../core/events';
import { log } from '../core/log';
import { camera } from '../renderer/camera';
import type { CameraRecord } from '../types';
import { timeline } from './timeline';
import { CameraControl } from './tweens/camera-control';
import type { AnimationTween } from './tweens/tween';

export interface AnimationContext {
  /** Whether animations may move the camera. */
  cameraEnabled: boolean;
}

/** Anything that moves with a timeline. Its times are those of the leaf. */
export interface TimelineAnimation {
  firstTime: number;
  lastTime: number;
  update(context: AnimationContext, time: number): void;
  destroy?(): void;
  /** False for an animation that runs on a clock of its own. */
  timeline?: boolean;
  /** What a tween animation is made of. */
  _tweens?: AnimationTween[];
}

type Animations = Record<string, TimelineAnimation>;

const frozenCamera: AnimationContext = { cameraEnabled: false };

/** The animations of one model, on the model's own time axis. */
export class LeafTimeline {
  readonly level = 'leaf';
  animations: Animations = {};
  timelineAnimations: Animations = {};
  freeAnimations: Animations = {};
  /** The first tween that moves the camera. */
  cameraTween: AnimationTween | null = null;
  /** The moment shown last. */
  time: number | null = null;
  animationCtx: AnimationContext = { cameraEnabled: true };

  constructor(readonly id: string) {
    timeline.leafTimelines[id] = this;
  }

  addAnimation(id: string, animation: TimelineAnimation | null | undefined): void {
    if (!animation) {
      return log.error('LeafTimeline.addAnimation', 'null or undefined animation object');
    }
    if (!animation.update) return log.error('LeafTimeline.addAnimation', 'Param expected: update');
    if (this.animations[id]) this.removeAnimation(id);
    this.animations[id] = animation;
    const list = animation.timeline === false ? this.freeAnimations : this.timelineAnimations;
    list[id] = animation;
    if (!this.cameraTween) this.findCameraTween();
    events.fire('Timeline.Loaded');
  }

  /** The one that it has may have gone with its story. */
  findCameraTween(): void {
    const tweens = Object.values(this.animations).flatMap(({ _tweens = [] }) => _tweens);
    this.cameraTween = tweens.find(({ _control }) => _control instanceof CameraControl) ?? null;
  }

  removeAnimation(id: string): void {
    const animation = this.animations[id];
    if (!animation) {
      log.warn('Orvex.timeline.LeafTimeline.removeAnimation', `Animation not found: ${id}`);
      return;
    }
    this.forget(id);
    animation.destroy?.();
  }

  getTimeFrame(): { firstTime?: number; lastTime?: number } {
    const animations = Object.values(this.timelineAnimations);
    if (!animations.length) return {};
    return {
      firstTime: Math.min(...animations.map(({ firstTime }) => firstTime)),
      lastTime: Math.max(...animations.map(({ lastTime }) => lastTime)),
    };
  }

  /** Hot: runs for each mapped leaf in every frame of a play. */
  update(cameraEnabled: boolean, time: number): void {
    this.time = time;
    const context = cameraEnabled ? this.animationCtx : frozenCamera;
    for (const id in this.timelineAnimations) this.timelineAnimations[id].update(context, time);
  }

  destroy(): void {
    for (const [id, animation] of Object.entries(this.animations)) {
      if (timeline.animations[id] === animation) timeline.removeAnimation(id);
    }
    this.animations = {};
    this.timelineAnimations = {};
    this.freeAnimations = {};
    this.cameraTween = null;
    if (timeline.leafTimelines[this.id] === this) delete timeline.leafTimelines[this.id];
  }

  /** Drops the tween animations, or those of the morphs. */
  unload(kind: string): void {
    for (const [id, animation] of Object.entries(this.animations)) {
      const isOfKind = !!animation._tweens === (kind === 'tweens');
      if (!isOfKind) continue;
      this.forget(id);
      timeline.removeAnimation(id);
    }
  }

  /** Where the camera tween has the camera at that time. The camera itself stays, and so does what the tween doesn't name. */
  getCamera(time: number): CameraRecord | null {
    if (!this.cameraTween) return null;
    const animated = this.cameraTween.query(this.animationCtx, time);
    const { eye, look, up } = { ...camera.getLookAt(), ...animated };
    return { eye: { ...eye }, look: { ...look }, up: { ...up } };
  }

  /** Destroys an animation whose asset goes. */
  release(id: string): void {
    if (!this.animations[id]) return;
    this.forget(id);
    timeline.removeAnimation(id);
  }

  /** Whether some chapter plays it. */
  isMapped(): boolean {
    const chapters = Object.values(timeline.branchTimelines);
    return chapters.some((chapter) => chapter.getLeafTimelineMaps(this).length > 0);
  }

  /** For those who destroy it themselves. */
  forget(id: string): void {
    delete this.animations[id];
    delete this.timelineAnimations[id];
    delete this.freeAnimations[id];
  }
}
