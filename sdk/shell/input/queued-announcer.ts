import { LiveAnnouncer, LiveAnnouncerMessage } from '@angular/cdk/a11y';
import { Injectable } from '@angular/core';

/** What a screen reader needs to notice a text before the next one replaces it, in ms. */
const TIME_TO_HEAR = 150;

/** Says all that it is given, in turn. The announcer below would drop whatever something else follows at once. */
@Injectable()
export class QueuedAnnouncer extends LiveAnnouncer {
  private heard = Promise.resolve();

  override announce(message: LiveAnnouncerMessage, ...options: any[]): Promise<void> {
    const said = this.heard.then(() => super.announce(message, ...options));
    this.heard = said.then(() => new Promise((resolve) => setTimeout(resolve, TIME_TO_HEAR)));
    return said;
  }
}
