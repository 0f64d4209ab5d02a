/*
 * Shows one slide at a time and goes on when a slide reports completion. The parent calls show,
 * which starts over from the first slide, as does a change in the set of slides.
 */
import {
  ChangeDetectionStrategy,
  Component,
  contentChildren,
  effect,
  signal,
  untracked,
} from '@angular/core';
import { ViewTourSlideComponent } from './view-tour-slide.component';

/** One page of the tour. It goes through its slides as people do what they ask for. */
@Component({
  selector: 'app-view-tour-page',
  template: `
    @if (shown()) {
      <ng-content />
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewTourPageComponent {
  protected readonly shown = signal(false);
  private readonly slides = contentChildren(ViewTourSlideComponent);
  private index = 0;

  constructor() {
    effect((onCleanup) => {
      const slides = this.slides();
      const subscriptions = slides.map((slide) =>
        slide.triggerComplete.subscribe(() => this.select(this.index + 1)),
      );
      // Untracked, since select reads shown: otherwise the effect would depend on it and subscribe
      // anew whenever the page is shown or hidden.
      untracked(() => this.select(0));
      onCleanup(() => subscriptions.forEach((subscription) => subscription.unsubscribe()));
    });
  }

  /** Always from its first slide. */
  show(isShown: boolean): void {
    this.shown.set(isShown);
    this.select(0);
  }

  private select(index: number): void {
    const slides = this.slides();
    // Stays on the last slide: of two, index 2 becomes 1.
    this.index = Math.min(index, slides.length - 1);
    slides.forEach((slide, place) => slide.show(this.shown() && place === this.index));
  }
}
