import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { map, of } from 'rxjs';
import { BookmarksService } from '../../library/bookmarks/bookmarks.service';
import { ImagesService } from '../../library/images/images.service';
import { ExportType } from '../../shell/environment/enums';
import { toCssUrl } from '../../ui/text/css-url';
import { ViewService } from '../../ui/view-service/view.service';
import { ButtonLoaderComponent } from './button-loader.component';

/** Shows a picture of the story, and loads nothing until somebody wants it. */
@Component({
  selector: 'app-view-ondemand',
  imports: [ButtonLoaderComponent],
  template: `
    <!-- As with the other covers, a press doesn't take the focus. -->
    <div class="view-ondemand" (mousedown)="$event.preventDefault()" (click)="handleClick()">
      <div class="view-ondemand__picture" [style.background-image]="picture()"></div>
      <app-button-loader />
      <img
        class="view-ondemand__logo"
        src="assets/images/powered-by-quorvane-logo.svg"
        alt="Powered by Quorvane"
      />
    </div>
  `,
  styles: `
    .view-ondemand {
      /* The picture fades towards the logo. */
      --face-ground: linear-gradient(
        color-mix(in srgb, var(--surface) 15%, transparent) 60%,
        color-mix(in srgb, var(--surface) 90%, transparent) 88%
      );
      position: fixed;
      inset: 0;
      z-index: var(--layer-cover);
      overflow: hidden;
      background: var(--scene-light);
      cursor: pointer;
    }
    .view-ondemand__picture {
      position: absolute;
      inset: -12px;
      background: center / cover no-repeat;
      filter: blur(6px);
    }
    .view-ondemand__logo {
      position: absolute;
      bottom: 40px;
      left: 50%;
      z-index: calc(var(--layer-cover) + 1);
      transform: translateX(-50%);
      pointer-events: none;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewOnDemandComponent {
  readonly contentId = input.required<string>();
  readonly contentType = input.required<ExportType>();

  private readonly bookmarksService = inject(BookmarksService);
  private readonly imagesService = inject(ImagesService);
  private readonly viewService = inject(ViewService);

  private readonly thumbnail = rxResource({
    params: () => ({ id: this.contentId(), type: this.contentType() }),
    stream: ({ params: { id, type } }) =>
      type === ExportType.Bookmark
        ? this.bookmarksService.getBookmarkModel(id).pipe(map((item) => item?.thumbnail_url))
        : of(this.imagesService.getIndexThumbnail(id, 'large')),
  });
  protected readonly picture = computed(() => {
    const url = this.thumbnail.hasValue() ? this.thumbnail.value() : null;
    return url ? toCssUrl(url) : null;
  });

  protected handleClick(): void {
    this.viewService.toggleOnDemand(false);
  }
}
