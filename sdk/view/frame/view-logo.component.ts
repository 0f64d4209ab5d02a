/*
 * Paints a logo by masking a coloured box with a picture, as a link that reports its clicks or as
 * a plain element. A hidden image loads the picture, and its load event writes the address into
 * the mask signal, which the host hands to the styles as `--mask`. Size picks both the picture and
 * the class, colour the class alone. When the picture's address changes, the mask falls back to a
 * transparent one until the next load.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
  linkedSignal,
} from '@angular/core';
import { Store } from '@ngxs/store';
import { WebAnalyticsService } from '../../shell/analytics/web-analytics.service';
import { environment } from '../../shell/environment/environment';
import { getUI } from '../../shell/view/view.selectors';
import { toCssUrl } from '../../ui/text/css-url';

/** The maker's mark. Where the page allows it, it leads to the maker's site. */
@Component({
  selector: 'app-view-logo',
  template: `
    @if (isHyperLink()) {
      <a
        target="_blank"
        title="Powered by Quorvane"
        aria-label="Powered by Quorvane (opens in a new tab)"
        [class]="classes()"
        [href]="href"
        (click)="handleClick()"
      ></a>
    } @else {
      <div
        title="Powered by Quorvane"
        role="img"
        aria-label="Powered by Quorvane"
        [class]="classes()"
      ></div>
    }
    <!--
      Unlike that of a style, a lost picture of an element is asked for again. Masks are asked for across origins: only what
      came the same way serves as one when the network has gone.
    -->
    <img
      #picture
      hidden
      alt=""
      crossorigin="anonymous"
      [src]="src()"
      (load)="mask.set(toCssUrl(picture.src))"
    />
  `,
  host: { '[style.--mask]': 'mask()' },
  styles: `
    :host {
      display: flex;
      align-items: center;
      height: 52px;
    }
    .view-logo {
      --halo: var(--surface);
      position: relative;
      display: block;
      width: 120px;
      height: 32px;
      border-radius: 4px;
      /* Parts it from the model, and vanishes on the scene's own ground. */
      filter: drop-shadow(0 0 1px var(--halo)) drop-shadow(0 0 1px var(--halo))
        drop-shadow(0 0 1px var(--halo));
    }
    .view-logo--full-white,
    .view-logo--small-white {
      --halo: var(--text);
    }
    .view-logo--small-color,
    .view-logo--small-white {
      width: 28px;
      height: 44px;
    }
    /* One picture for light and dark scenes: another might have to come when the network has gone. */
    .view-logo::before {
      display: block;
      height: 100%;
      background: var(--text);
      mask: var(--mask) no-repeat left / contain;
      content: '';
    }
    .view-logo--full-white::before,
    .view-logo--small-white::before {
      background: var(--on-dark);
    }
    /* Safari repaints only what a box holds: specks of the old halo stayed around it when the ground changed. */
    .view-logo::after {
      position: absolute;
      inset: -4px;
      pointer-events: none;
      content: '';
    }
    /* The colours that people choose hold for the scene too, whatever the chapter's ground, but not below a drawing. */
    @media (forced-colors: active) {
      .view-logo {
        filter: none;
      }
      .view-logo::before {
        forced-color-adjust: none;
      }
      :host-context(:root:not(:has(app-view-whiteboard))) .view-logo::before {
        background: CanvasText;
      }
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewLogoComponent {
  /**
   * Small also changes the box, from 120 by 32 pixels to 28 by 44; both fit the host's height of
   * 52.
   */
  readonly logoSize = input<'full' | 'small'>('full');
  readonly logoColor = input<'color' | 'white'>('color');
  /** The open story. */
  readonly contentId = input('');

  private readonly webAnalytics = inject(WebAnalyticsService);
  private readonly ui = inject(Store).selectSignal(getUI);

  /** From a local file, an address without a host would lead to the disk. */
  protected readonly isHyperLink = computed(
    () => this.ui().logo.isHyperLink && new URL(this.href, location.href).protocol !== 'file:',
  );
  /**
   * By default `view-logo view-logo--full-color`. The styles have no rule for that last class,
   * since `.view-logo` itself holds the size and colours of this case.
   */
  protected readonly classes = computed(
    () => `view-logo view-logo--${this.logoSize()}-${this.logoColor()}`,
  );
  /**
   * Leaves out the colour, so that switching between colour and white neither loads anything nor
   * blanks the mask. Small gives `assets/images/logo-color.svg`.
   */
  protected readonly src = computed(
    () => `assets/images/${this.logoSize() === 'full' ? 'powered-by-quorvane' : 'logo'}-color.svg`,
  );
  /** Nothing shows until the picture is there. */
  protected readonly mask = linkedSignal({
    source: this.src,
    // A transparent picture rather than none: without a mask, the box would show as a filled
    // rectangle. It comes back whenever `src` changes, and stays if the new picture fails to load.
    computation: () => 'linear-gradient(transparent, transparent)',
  });
  /**
   * Templates reach only members of the class, hence this field for an imported function.
   */
  protected readonly toCssUrl = toCssUrl;
  /**
   * Built once for each instance, so a later change of the environment doesn't reach it.
   * `isHyperLink` stands above and reads it all the same, because a computed signal first runs
   * when somebody asks for it.
   */
  protected readonly href = `${environment.homeUrl}?utm_source=${environment.native ? 'orvex_mobile' : 'orvex_web'}&utm_medium=PLG&utm_campaign=poweredby&ref=poweredby`;

  /**
   * Runs beside the browser's own handling of the link, which it doesn't prevent. The story's id
   * is read at the click, and is empty if no parent has set it.
   */
  protected handleClick(): void {
    this.webAnalytics.click('Logo', 'clicked_powered_by', this.contentId());
  }
}
