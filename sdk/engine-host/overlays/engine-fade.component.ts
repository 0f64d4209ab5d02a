import { ChangeDetectionStrategy, Component, ElementRef, inject, viewChild } from '@angular/core';
import { Store } from '@ngxs/store';
import { filter, firstValueFrom } from 'rxjs';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { createListener } from '../../shell/store/create-listener';

/** In ms. */
const COVERED = 500;
const CLEARING = 250;
/** The frame that is under way when the scene is covered may still show the old chapter. */
const FRAMES_TO_PICTURE = 2;

/** Covers the scene with a colour while the chapter behind it changes. */
@Component({
  selector: 'app-engine-fade',
  template: `<div #cover class="engine-fade"></div>`,
  styles: `
    .engine-fade {
      position: absolute;
      inset: 0;
      z-index: 10000;
      pointer-events: none;
      opacity: 0;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class EngineFadeComponent {
  private readonly engineService = inject(EngineService);
  private readonly store = inject(Store);
  private readonly cover = viewChild.required<ElementRef<HTMLElement>>('cover');
  private running?: Animation;

  constructor() {
    createListener().onDispatched(
      EngineActions.Fade,
      ({ color, duration }) => void this.fade(color, 1000 * duration),
    );
  }

  private async fade(backgroundColor: string, duration: number): Promise<void> {
    const covered = { opacity: 1, backgroundColor };
    const covering = this.animate([{ opacity: 0, backgroundColor }, covered], duration, 'ease-out');
    // The chapter changes by the clock, and a slow device may draw the first frame late.
    await new Promise((resolve) => setTimeout(resolve, duration));
    if (this.running !== covering) return;
    covering.finish();
    if (!(await this.waitForPicture())) return;
    const clearing = this.animate([covered, { opacity: 0, backgroundColor }], CLEARING, 'ease-in');
    clearing.onfinish = () => {
      clearing.cancel();
      this.store.dispatch(new EngineActions.FadeComplete());
    };
  }

  /** Until the model comes, the ground alone is one. Answers whether the cover is still this one. */
  private async waitForPicture(): Promise<boolean> {
    const { running } = this;
    const least = performance.now() + COVERED;
    let frames = 0;
    const isDrawn = () => ++frames >= FRAMES_TO_PICTURE && performance.now() > least;
    // Not those of the page: the engine may draw in every second one only.
    await firstValueFrom(this.engineService.getEvent(EngineEvent.Tick).pipe(filter(isDrawn)));
    return this.running === running;
  }

  private animate(keyframes: Keyframe[], duration: number, easing: string): Animation {
    const options: KeyframeAnimationOptions = { duration, easing, fill: 'forwards' };
    const next = this.cover().nativeElement.animate(keyframes, options);
    this.running?.cancel();
    return (this.running = next);
  }
}
