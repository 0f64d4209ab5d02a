/*
 * Wraps a cover face, fades it out on a click or Enter, and then starts the interaction and the
 * chapter. The face is projected, so its events bubble to the wrapper here.
 */
import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { ViewService } from '../../ui/view-service/view.service';

/**
 * Must match the 250ms transition in the styles, or the model starts before or after the fade has
 * ended.
 */
const LEAVING_TIME = 250; // ms

/** Lies over the model until somebody wants to begin. It holds one of the three faces beside it. */
@Component({
  selector: 'app-view-loader',
  template: `
    <div
      class="view-loader"
      role="dialog"
      aria-label="Interact in 3D"
      data-owns-keys
      [class.view-loader--disappear]="isLeaving()"
    >
      <div (click)="handleClick()" (keyup.enter)="handleClick()">
        <ng-content />
      </div>
    </div>
  `,
  styles: `
    .view-loader {
      transition: opacity 250ms ease-in;
    }
    .view-loader--disappear {
      opacity: 0;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewLoaderComponent {
  private readonly viewService = inject(ViewService);
  protected readonly isLeaving = signal(false);

  protected handleClick(): void {
    // Enter on a button gives a click and then a keyup, so one press can arrive twice; only the
    // first may start the timer.
    if (this.isLeaving()) return;
    this.isLeaving.set(true);
    setTimeout(() => {
      this.viewService.toggleInteract(false);
      this.viewService.playChapterFromStart();
    }, LEAVING_TIME);
  }
}
