import { Injectable } from '@angular/core';
import { DefaultUrlSerializer, UrlSerializer, UrlTree } from '@angular/router';

/** Reads addresses that were copied out of HTML, and keeps the slashes of module ids readable. */
@Injectable()
export class WidgetUrlSerializer implements UrlSerializer {
  private readonly standard = new DefaultUrlSerializer();

  parse(url: string): UrlTree {
    return this.standard.parse(url.replaceAll('&amp;', '&'));
  }

  serialize(tree: UrlTree): string {
    return this.standard.serialize(tree).replaceAll('%2F', '/');
  }
}
