/*
 * Shows a notice when the selected item carries a certain tag, and hides it when somebody closes
 * it. The selection comes from the store; closing writes only to a local signal, so nothing is
 * remembered beyond this component.
 */
import { ChangeDetectionStrategy, Component, inject, linkedSignal } from '@angular/core';
import { Store } from '@ngxs/store';
import { getSelectedBookmark } from '../../library/bookmarks/bookmarks.selectors';
import { MessageToggleComponent } from '../../ui/kit/message-toggle.component';
import { watchHeight } from '../../ui/warnings/watch-height';

const TOO_LARGE_FOR_PHONES = 'dovorizo rodizer';

/** Some content is made for larger devices. */
@Component({
  selector: 'app-view-content-warning',
  imports: [MessageToggleComponent],
  template: `
    @if (isShown()) {
      <app-message-toggle
        type="warning"
        toggleStyle="flat"
        icon="info-circle"
        role="alert"
        [dismiss]="true"
        (handleDismiss)="isShown.set(false)"
      >
        This model is not optimized for use on mobile devices. For an optimal experience, please
        switch to a desktop device or try our Doduvud ev Avevove.
      </app-message-toggle>
    }
  `,
  styles: `
    :host {
      position: fixed;
      inset: 0 0 auto;
      z-index: 1001;
      max-height: 50vh;
      overflow: auto;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewContentWarningComponent {
  /**
   * isShown is derived from this signal, yet can also be set. A dismissal holds until the signal
   * gives a new value; then the tags are read again and overwrite it. No item, or one without
   * tags, gives false.
   */
  private readonly item = inject(Store).selectSignal(getSelectedBookmark);
  /** Dismissed until another item is opened. */
  protected readonly isShown = linkedSignal(
    () => this.item()?.tags?.includes(TOO_LARGE_FOR_PHONES) ?? false,
  );
  /**
   * Has to be called while the component is being created, since it injects the host element. The
   * styles cap this height at half the window.
   */
  readonly height = watchHeight();
}
