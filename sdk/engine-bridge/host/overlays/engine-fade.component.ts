/*
 * Plays one animation for each `Fade` action: the cover turns opaque, stays so for a while and
 * clears again, after which `FadeComplete` goes to the store. The cover has to be rendered before
 * the first such action, since reading a required view child earlier throws.
 */
import { ChangeDetectionStrategy, Component, ElementRef, inject, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import * as EngineActions from '../../engine/engine.actions';

/** In ms. */
const COVERED = 500;
const CLEARING = 250;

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
  private readonly store = inject(Store);
  private readonly cover = viewChild.required<ElementRef<HTMLElement>>('cover');
  private running?: Animation;

  constructor() {
    inject(Actions)
      .pipe(ofActionDispatched(EngineActions.Fade), takeUntilDestroyed())
      .subscribe(({ color, duration }: EngineActions.Fade) => this.fadeIn(color, 1000 * duration));
  }

  private fadeIn(backgroundColor: string, coveringTime: number): void {
    // Offsets are shares of the whole time. A covering time of 250 ms makes 1000 ms in all, with
    // the cover opaque from 0.25 to 0.75.
    const duration = coveringTime + COVERED + CLEARING;
    const covered = { opacity: 1, backgroundColor };
    // A cancelled animation never finishes, so a fade that is overtaken by another sends no
    // `FadeComplete`.
    this.running?.cancel();
    this.running = this.cover().nativeElement.animate(
      [
        { opacity: 0, easing: 'ease-out' },
        { ...covered, offset: coveringTime / duration },
        { ...covered, offset: (coveringTime + COVERED) / duration, easing: 'ease-in' },
        { opacity: 0, backgroundColor },
      ],
      duration,
    );
    this.running.onfinish = () => this.store.dispatch(new EngineActions.FadeComplete());
  }
}
