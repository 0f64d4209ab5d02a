import { ViewportRuler } from '@angular/cdk/scrolling';
import { Injectable } from '@angular/core';
import { fromEvent, merge, Observable } from 'rxjs';

/** Lets open menus choose their place anew also when the page moves below them, not only with the window's size. */
@Injectable()
export class PageRuler extends ViewportRuler {
  override change(throttleTime?: number): Observable<Event> {
    return merge(super.change(throttleTime), fromEvent(document, 'scroll'));
  }
}
