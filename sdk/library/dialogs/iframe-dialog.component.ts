/*
 * Frames a page of another site in a full-height dialog and lets that page talk back through
 * window messages. The address from the dialog data is parsed first, and just an http or https one
 * becomes the frame's source; the same parsed address later decides which messages count. An
 * accepted message can close the dialog, handing its data to whoever opened it, or pass an event
 * to analytics.
 */
import { ChangeDetectionStrategy, Component, ElementRef, inject, viewChild } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogClose, MatDialogRef } from '@angular/material/dialog';
import { DomSanitizer } from '@angular/platform-browser';
import { ProductService } from '../../account/product/product.service';
import { PendoService } from '../../shell/analytics/pendo.service';
import { ButtonComponent } from '../../ui/kit/button.component';
import { IconComponent } from '../../ui/kit/icon.component';

export interface IframeDialogData {
  title: string;
  url?: string;
  backgroundColor?: string;
}

/** What the page in the frame may ask for. */
interface FrameMessage {
  action?: unknown;
  label?: string;
  metadata?: object;
}

/** Shows a page of another site, which can close the dialog. */
@Component({
  selector: 'app-iframe-dialog',
  imports: [ButtonComponent, IconComponent, MatDialogClose],
  template: `
    <div class="contents" [style.background-color]="data.backgroundColor || '#ffffff'">
      <iframe #frame cdkFocusInitial tabindex="0" [title]="data.title" [src]="source"></iframe>
      <button
        app-button
        type="button"
        class="close"
        buttonTheme="dark"
        buttonType="white"
        buttonShape="circle"
        title="Close"
        aria-label="Close"
        [mat-dialog-close]="undefined"
      >
        <app-icon icon="times" size="lg" />
      </button>
    </div>
  `,
  styles: `
    .contents {
      position: relative;
      height: 100vh;
    }
    iframe {
      display: block;
      width: 100%;
      height: 100%;
      border: 0;
    }
    .close {
      position: absolute;
      top: var(--space-m);
      right: var(--space-m);
    }
  `,
  host: { '(window:message)': 'handleMessage($event)' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class IframeDialogComponent {
  private readonly dialog = inject(MatDialogRef);
  private readonly pendoService = inject(PendoService);
  private readonly productService = inject(ProductService);
  private readonly frame = viewChild.required<ElementRef<HTMLIFrameElement>>('frame');

  protected readonly data = inject<IframeDialogData>(MAT_DIALOG_DATA);
  /**
   * Declared between data and source because field initializers run in this order: it reads the
   * one and is read by the other. For an address that was turned down it is undefined, which
   * leaves the frame without a source and lets no message through.
   */
  private readonly page = readPageAddress(this.data.url);
  protected readonly source =
    this.page && inject(DomSanitizer).bypassSecurityTrustResourceUrl(this.data.url!);

  /** Listens only to the page that was asked for, and only while it is in the frame. */
  protected handleMessage({ source, origin, data }: MessageEvent<FrameMessage | null>): void {
    // The window alone is not enough, because a frame keeps its contentWindow when it moves on to
    // another site; the origin tells the two pages apart.
    if (source !== this.frame().nativeElement.contentWindow || origin !== this.page?.origin) return;
    if (typeof data !== 'object' || data === null) return;
    if (data.action === 'close') this.dialog.close(data);
    if (data.action === 'track') {
      const { productType } = this.productService;
      // platform comes last so that metadata from the page cannot replace it.
      this.pendoService.track(`${data.label}`, { ...data.metadata, platform: productType });
    }
  }
}

/** Scripts in addresses would run as the app's own. */
function readPageAddress(url: string | undefined): URL | undefined {
  if (!url) return undefined;
  try {
    // The base lets relative addresses through; without it, new URL would throw on them.
    const address = new URL(url, document.baseURI);
    // protocol includes the colon. 'javascript:' parses without an error, so it is this test, not
    // the catch, that turns it down.
    return /^https?:$/.test(address.protocol) ? address : undefined;
  } catch {
    return undefined;
  }
}
