import { Directive } from '@angular/core';
import { oldBrowser } from './old-browser';

/** Hides its element from every other browser. */
@Directive({ selector: '[appShowIE11]', host: { '[style.display]': 'display' } })
export class ShowIE11Directive {
  protected readonly display = oldBrowser.isIE ? null : 'none';
}
