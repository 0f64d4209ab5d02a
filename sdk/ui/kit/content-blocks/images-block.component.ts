/*
 * Shows one picture of a block with its caption, and buttons to turn to the others when there are
 * several. The block and a current index determine the picture, and the template follows from
 * these signals. A turn moves the index, stores it in the shared OpenedImages and announces the
 * new picture to screen readers. Because the store outlives the component, a newly created one for
 * the same block starts at the picture that was last open.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
  linkedSignal,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';
import { ImagesBlock } from '../../../story/chapters/content-block';
import { decodeHtml } from '../../markdown/decode-html';
import { MarkdownService } from '../../markdown/markdown.service';
import { ImageViewComponent } from '../image-view.component';
import { PinButtonComponent } from '../pin-button.component';
import { ContentBlockLayout } from './content-block-layout';
import { HtmlComponent } from './html.component';
import { OpenedImages } from './opened-images';

/**
 * Limits both width and height of a picture in the compact layout, through fitSize of the image
 * view.
 */
const COMPACT_SIZE = 100; // px

/** Pictures, one at a time. */
@Component({
  selector: 'app-images-block',
  imports: [HtmlComponent, ImageViewComponent, MatTooltip, PinButtonComponent],
  template: `
    @if (image(); as image) {
      <div class="images-block" [class.images-block--slideshow]="images().length > 1">
        @if (image.urls) {
          <div
            class="images-block__picture"
            [class.images-block__picture--captioned]="image.caption"
          >
            <app-image-view
              [src]="image.urls.small ?? image.urls.default"
              [fullscreenSrc]="image.urls.default"
              [alt]="image.alt"
              [fit]="layout() === 'compact' ? 'auto' : 'normal'"
              [fitSize]="layout() === 'compact' ? compactSize : undefined"
            />
          </div>
        }
        @if (image.caption) {
          <app-html [markdownText]="image.caption" />
        }
        @if (images().length > 1) {
          <div class="images-block__navigation">
            <button
              app-pin-button
              type="button"
              size="small"
              buttonType="ghost"
              icon="chevron-left"
              matTooltip="Previous Image"
              aria-label="Previous Image"
              (click)="handlePrevClick()"
            ></button>
            <button
              app-pin-button
              type="button"
              size="small"
              buttonType="ghost"
              icon="chevron-right"
              matTooltip="Next Image"
              aria-label="Next Image"
              (click)="handleNextClick()"
            ></button>
          </div>
        }
      </div>
    }
  `,
  styles: `
    /* The buttons stay where they are from picture to picture, close by also in a broad text. */
    .images-block--slideshow {
      display: grid;
      max-width: 272px;
      grid-template-columns: 1fr auto;
      column-gap: var(--space-s);
    }
    .images-block--slideshow .images-block__picture {
      grid-column: 1 / -1;
      height: 200px;
    }
    .images-block__picture--captioned {
      margin-bottom: var(--space-s);
    }
    .images-block__navigation {
      grid-column: 2;
      display: flex;
      align-self: start;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ImagesBlockComponent {
  protected readonly compactSize = COMPACT_SIZE;

  readonly imagesBlock = input<ImagesBlock>();
  readonly layout = input<`${ContentBlockLayout}`>(ContentBlockLayout.Normal);

  protected readonly images = computed(() => this.imagesBlock()?.images ?? []);
  private readonly announcer = inject(LiveAnnouncer);
  private readonly markdownService = inject(MarkdownService);
  private readonly opened = inject(OpenedImages);
  /**
   * Starts from the stored index, or 0 for a block nobody has turned yet, and can still be written
   * by step(). It is worked out again when another block is bound. The map is no signal, so a
   * change there alone does not move it.
   */
  private readonly index = linkedSignal(() => this.opened.indexes.get(this.imagesBlock()!) ?? 0);
  /**
   * Undefined without a block or with an empty list, and then the template shows nothing.
   */
  protected readonly image = computed(() => this.images()[this.index()]);

  protected handlePrevClick(): void {
    this.step(-1);
  }
  protected handleNextClick(): void {
    this.step(1);
  }

  private step(by: number): void {
    const { length } = this.images();
    // Adding length keeps the sum from going negative, as % would keep the sign. With 3 pictures,
    // back from 0 gives (0 - 1 + 3) % 3 = 2, and on from 2 gives (2 + 1 + 3) % 3 = 0.
    this.index.update((index) => (index + by + length) % length);
    // The key is the block object itself, so an equal copy of the block would start at 0 again.
    // The buttons exist only with two or more pictures, so a block is present here.
    this.opened.indexes.set(this.imagesBlock()!, this.index());
    // Read after the update, so that the new picture is announced and not the one just left.
    const { alt, caption = '' } = this.images()[this.index()];
    const words = this.markdownService.getWords(decodeHtml(caption));
    // A missing alt or a caption without words drops out, so no stray full stop is read.
    void this.announcer.announce([alt, words].filter(Boolean).join('. '));
  }
}
