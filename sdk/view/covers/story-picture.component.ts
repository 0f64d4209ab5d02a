import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { map, of } from 'rxjs';
import { BookmarksService } from '../../library/bookmarks/bookmarks.service';
import { ImagesService } from '../../library/images/images.service';
import { ExportType } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';
import { toContentAddress } from '../../shell/http/content-address';
import { toCssUrl } from '../../ui/text/css-url';

/** Stands for a story that has yet to come: its picture, out of focus, over the whole page. */
@Component({
  selector: 'app-story-picture',
  template: `<div class="story-picture" [style.background-image]="picture()"></div>`,
  styles: `
    :host {
      position: fixed;
      inset: 0;
      z-index: 2; /* on the engine, and below the logo */
      overflow: hidden;
      background: var(--scene-light);
      transition: opacity var(--move);
    }
    :host(.story-picture--leaving) {
      opacity: 0;
      pointer-events: none;
    }
    .story-picture {
      position: absolute;
      inset: -12px;
      background: center / cover no-repeat;
      filter: blur(6px);
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class StoryPictureComponent {
  readonly contentId = input.required<string>();
  readonly contentType = input.required<ExportType>();

  private readonly bookmarksService = inject(BookmarksService);
  private readonly imagesService = inject(ImagesService);

  private readonly thumbnail = rxResource({
    // The page around the viewer may name the story later.
    params: () =>
      this.contentId() ? { id: this.contentId(), type: this.contentType() } : undefined,
    stream: ({ params: { id, type } }) =>
      type === ExportType.Bookmark
        ? this.bookmarksService
            .getBookmarkModel(id)
            .pipe(map((item) => toContentAddress(item?.thumbnail_url)))
        : of(this.findModulePicture(id)),
  });
  protected readonly picture = computed(() => {
    const url = this.thumbnail.hasValue() ? this.thumbnail.value() : null;
    return url ? toCssUrl(url) : null;
  });

  /** In no folder of the host's own, it lies below the viewer's root. To the engine, "/" is the server. */
  private findModulePicture(id: string): string {
    const address = this.imagesService.getIndexThumbnail(id, 'large');
    return address.replace(/^\/?thumbs\//, `${environment.root}thumbs/`);
  }
}
