/*
 * Keeps an image in the page that is hidden on screen and fills the sheet in print. Its address is
 * looked up from the first chapter's id in the registered thumbnails, both taken from the store.
 * Because the img element is there before printing begins, the browser can load it in advance.
 */
import { ChangeDetectionStrategy, Component, inject, linkedSignal } from '@angular/core';
import { Store } from '@ngxs/store';
import { toContentAddress } from '../../shell/http/content-address';
import { getStoryChapters } from '../../story/chapters/story-chapters.selectors';
import { getRegisteredThumbnails } from '../../story/pictures/story-thumbnails.selectors';

/** What a printer gets in place of the model, which can't be printed: the picture of the first chapter. */
@Component({
  selector: 'app-view-print',
  template: `
    <div class="view-print">
      @if (imageUrl(); as url) {
        <img [src]="url" alt="" />
      }
    </div>
  `,
  styles: `
    .view-print {
      display: none;
    }
    @media print {
      .view-print {
        position: fixed;
        inset: 0;
        z-index: 1003;
        display: block;
        background: #fff;
        print-color-adjust: exact;
      }
      img {
        width: 100%;
        height: 100%;
        object-fit: contain;
      }
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewPrintComponent {
  private readonly store = inject(Store);
  private readonly chapters = this.store.selectSignal(getStoryChapters);
  private readonly thumbnails = this.store.selectSignal(getRegisteredThumbnails);

  /** Stays until there is another one. */
  protected readonly imageUrl = linkedSignal<string | undefined, string | undefined>({
    // With no chapters, no thumbnail for the first one or no large size, the chain yields
    // undefined instead of throwing.
    source: () => toContentAddress(this.thumbnails().get(this.chapters()[0]?.id)?.urls?.large),
    // If the source goes from a.jpg to undefined, a.jpg stays; when b.jpg follows, it takes over.
    // Before the first address there is no previous value, and no image is drawn.
    computation: (url, previous) => url ?? previous?.value,
  });
}
