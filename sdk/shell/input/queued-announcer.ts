import { LiveAnnouncer, LiveAnnouncerMessage } from '@angular/cdk/a11y';
import { afterNextRender, inject, Injectable, Injector } from '@angular/core';

/** What a screen reader needs to notice a text before the next one replaces it, in ms. */
const TIME_TO_HEAR = 150;

/**
 * Says all that it is given, in turn. The announcer below would drop whatever something else follows at once. It
 * begins with the next picture of the page: before and after that, the browser would lay the page out once more for it.
 */
@Injectable()
export class QueuedAnnouncer extends LiveAnnouncer {
  private readonly injector = inject(Injector);
  private heard = Promise.resolve();

  override announce(message: LiveAnnouncerMessage, ...options: any[]): Promise<void> {
    const said = this.heard
      .then(() => this.awaitRendering())
      .then(() => super.announce(message, ...options));
    this.heard = said.then(() => wait(TIME_TO_HEAR));
    return said;
  }

  private awaitRendering(): Promise<void> {
    const { injector } = this;
    return new Promise((resolve) => afterNextRender({ write: () => resolve() }, { injector }));
  }
}

function wait(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}
