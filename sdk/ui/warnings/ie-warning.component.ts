/*
 * Shows a closable bar in Internet Explorer, unless the page's configuration disables it or it was
 * closed before. The computed show joins the UI state from the store, the browser check and the
 * stored dismissal. A click on the cross goes to both a signal and local storage: the signal hides
 * the bar now, the stored item keeps it away on later visits.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { Store } from '@ngxs/store';
import { UIConfig } from '../../shell/elements/ui-elements';
import { StorageKey } from '../../shell/storage/storage-keys';
import { StorageService } from '../../shell/storage/storage.service';
import { getUI } from '../../shell/view/view.selectors';
import { IconComponent } from '../kit/icon.component';
import { oldBrowser } from './old-browser';
import { WarningMessageComponent } from './warning-message.component';

@Component({
  selector: 'app-ie-warning',
  imports: [IconComponent, WarningMessageComponent],
  template: `
    @if (show()) {
      <app-warning-message>
        <div class="ie-warning">
          <span class="ie-warning__text">{{ message }}</span>
          <button class="ie-warning__close" title="Close" (click)="handleDismissClick()">
            <app-icon icon="times" size="lg" />
          </button>
        </div>
      </app-warning-message>
    }
  `,
  styles: `
    .ie-warning {
      display: flex;
      align-items: center;
    }
    .ie-warning__text {
      flex: 1;
      text-align: center;
    }
    .ie-warning__close {
      border: 0;
      background: none;
      color: inherit;
      cursor: pointer;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class IeWarningComponent {
  private readonly storageService = inject(StorageService);
  private readonly ui = inject(Store).selectSignal(getUI);
  private readonly isDismissed = signal(false);

  readonly message =
    'For the full interactive 3D experience please try loading this content in Chrome or Firefox.';
  /**
   * After a dismissal the first operand is false, so shouldShow isn't called again and storage
   * needn't be read.
   */
  readonly show = computed(() => !this.isDismissed() && this.shouldShow(this.ui()));

  shouldShow(ui: UIConfig): boolean {
    const wasDismissed = this.storageService.getLocalItem(StorageKey.InternetExplorerWarning);
    // Only enable decides here. The element's status has no say, so a change of status alone
    // neither shows nor hides the bar.
    return oldBrowser.isIE && !wasDismissed && ui.internetExplorerWarning.enable;
  }

  handleDismissClick(): void {
    this.isDismissed.set(true);
    this.storageService.setLocalItem(StorageKey.InternetExplorerWarning, true);
  }
}
