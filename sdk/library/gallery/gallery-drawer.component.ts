/*
 * Wraps the expanded filters in a modal panel that slides up from the lower edge. The focus trap
 * takes the focus when the panel appears and keeps the Tab key inside it, as aria-modal promises.
 * The panel does not remove itself: the Close button and the Escape key both dispatch an action,
 * and the overlay that holds the panel belongs to GalleryService.
 */
import { CdkTrapFocus } from '@angular/cdk/a11y';
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { ButtonComponent } from '../../ui/kit/button.component';
import { EventFenceDirective } from '../../ui/kit/event-fence.directive';
import { IconComponent } from '../../ui/kit/icon.component';
import { GalleryFiltersComponent } from './gallery-filters.component';
import { ShowFilters } from './gallery.actions';

/** The filters, at the lower edge of the page. */
@Component({
  selector: 'app-gallery-drawer',
  imports: [
    ButtonComponent,
    CdkTrapFocus,
    EventFenceDirective,
    GalleryFiltersComponent,
    IconComponent,
  ],
  template: `
    <div
      class="drawer"
      role="dialog"
      aria-modal="true"
      aria-labelledby="galleryDrawerTitle"
      appEventFence
      cdkTrapFocus
      cdkTrapFocusAutoCapture
      (keydown.escape)="close()"
    >
      <header class="dialog__header">
        <h2 id="galleryDrawerTitle">Filters</h2>
        <button
          app-button
          type="button"
          buttonType="ghost"
          buttonTheme="light"
          title="Close"
          aria-label="Close"
          (click)="close()"
        >
          <app-icon icon="times" size="lg" />
        </button>
      </header>
      <div class="dialog__body"><app-gallery-filters viewMode="expanded" /></div>
    </div>
  `,
  styles: `
    .drawer {
      position: fixed;
      inset: auto 0 0;
      max-height: 80vh;
      overflow-y: auto;
      background: var(--surface);
      box-shadow: var(--shadow);
      animation: slide-up 250ms ease-in-out;
    }
    @keyframes slide-up {
      from {
        transform: translateY(100%);
      }
    }
    @media (prefers-reduced-motion: reduce) {
      .drawer {
        animation: none;
      }
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class GalleryDrawerComponent {
  private readonly store = inject(Store);

  /**
   * Sends the same action as a click on the backdrop in GalleryService. The second argument is
   * triggerDrawer; it defaults to false, so leaving it out would ask for a change of the flag and
   * not for the drawer to go.
   */
  close(): void {
    this.store.dispatch(new ShowFilters(false, true));
  }
}
