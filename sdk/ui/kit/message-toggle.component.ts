/*
 * Shows a bar while a local state says so, and that state follows the `shown` input. When `shown`
 * turns true later on, a timer clears the local state after the delay, though the input still says
 * true. The dismiss button takes another path: it only tells the parent, which has to turn `shown`
 * off itself.
 */
import {
  ChangeDetectionStrategy,
  Component,
  effect,
  input,
  linkedSignal,
  output,
  untracked,
} from '@angular/core';
import { IconComponent } from './icon.component';

/**
 * Used where the parent sets no `hideDelay`.
 */
const HIDE_DELAY = 5000; // ms

/** A bar with something to know, which can be sent away. */
@Component({
  selector: 'app-message-toggle',
  imports: [IconComponent],
  template: `
    @if (isShown()) {
      <div
        class="toggle"
        [class]="['toggle--' + type(), 'toggle--' + theme(), 'toggle--' + toggleAlign()]"
        [class.toggle--rounded]="toggleStyle() === 'rounded'"
        animate.enter="toggle--entering"
        animate.leave="toggle--leaving"
      >
        @if (icon(); as icon) {
          <app-icon class="toggle__icon" [icon]="icon" />
        }
        <div class="toggle__content">
          @if (title()) {
            <h5>{{ title() }}</h5>
          }
          <p><ng-content /></p>
        </div>
        @if (dismiss()) {
          <button
            type="button"
            class="toggle__dismiss"
            aria-label="Dismiss"
            (click)="handleDismissClicked()"
          >
            <app-icon icon="times" />
          </button>
        }
      </div>
    }
  `,
  styleUrl: './message-toggle.component.css',
  host: { '[attr.title]': 'null' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class MessageToggleComponent {
  readonly type = input<'message' | 'error' | 'notification' | 'warning'>('message');
  readonly theme = input<'light' | 'dark'>('light');
  readonly toggleAlign = input<'left' | 'center'>('left');
  readonly icon = input<string>();
  readonly title = input<string>();
  /** In milliseconds. 0 keeps the bar. */
  readonly hideDelay = input(HIDE_DELAY);
  readonly dismiss = input(false);
  readonly toggleStyle = input<'rounded' | 'flat'>('rounded');
  readonly shown = input(true);
  readonly handleDismiss = output();

  /**
   * Can be set here, yet starts over from `shown` whenever that changes. After the timer has
   * hidden the bar, `shown` must go to false and back to true to bring it up again.
   */
  protected readonly isShown = linkedSignal(() => this.shown());

  constructor() {
    let isFirst = true;
    effect((onCleanup) => {
      const shown = this.shown();
      // Read untracked, so that a new delay doesn't restart a running timer; it counts from the
      // next showing.
      const delay = untracked(this.hideDelay);
      // A bar that shows from the start is there to stay.
      if (!isFirst && shown && delay > 0) {
        const timer = setTimeout(() => this.isShown.set(false), delay);
        // Runs before the effect's next run and on destruction, so an old timer can't hide a bar
        // that was shown anew.
        onCleanup(() => clearTimeout(timer));
      }
      isFirst = false;
    });
  }

  protected handleDismissClicked(): void {
    // Leaves `isShown` alone: the bar stays until the parent reacts.
    this.handleDismiss.emit();
  }
}
