import { Injectable } from '@angular/core';
import { DefaultUrlSerializer, UrlSerializer, UrlTree } from '@angular/router';

/** Reads addresses that were copied out of HTML, and keeps the slashes of module ids readable. */
@Injectable()
export class WidgetUrlSerializer implements UrlSerializer {
  private readonly standard = new DefaultUrlSerializer();

  parse(url: string): UrlTree {
    return this.standard.parse(escapeStrayPercents(url.replaceAll('&amp;', '&')));
  }

  serialize(tree: UrlTree): string {
    return this.standard.serialize(tree).replaceAll('%2F', '/');
  }
}

/** Percent signs that encode no character stand for themselves. The router would drop the whole address. */
function escapeStrayPercents(url: string): string {
  return url.replace(/(%[\da-f]{2})+|%/gi, (code) => {
    try {
      // The build drops a call whose result nobody uses.
      return decodeURIComponent(code) && code;
    } catch {
      return code.replaceAll('%', '%25');
    }
  });
}
