import { Directive } from '@angular/core';
import { oldBrowser } from '../../ui/warnings/old-browser';

/** Hides its element where the browser can't do what it offers. */
@Directive({ selector: '[appHideIE11]', host: { '[style.display]': 'display' } })
export class HideIE11Directive {
  protected readonly display = oldBrowser.isIE ? 'none' : null;
}
