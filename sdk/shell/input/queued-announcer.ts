import { LiveAnnouncer, LiveAnnouncerMessage } from '@angular/cdk/a11y';
import { Injectable } from '@angular/core';

/** What a screen reader needs to notice a text before the next one replaces it, in ms. */
const TIME_TO_HEAR = 150;

/**
 * Says all that it is given, in turn. The announcer below would drop whatever something else follows at once. It doesn't
 * begin at once either: the browser would lay the page out within the click that leads to it, and again with its outcome.
 */
@Injectable()
export class QueuedAnnouncer extends LiveAnnouncer {
  private heard = Promise.resolve();

  override announce(message: LiveAnnouncerMessage, ...options: any[]): Promise<void> {
    const said = this.heard.then(() => wait(0)).then(() => super.announce(message, ...options));
    this.heard = said.then(() => wait(TIME_TO_HEAR));
    return said;
  }
}

function wait(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}
