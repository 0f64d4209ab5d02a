/*
 * Hands each publication to the handlers of its topic within the same call. All subscriptions
 * share one map by handle, whatever their topic, and a second map holds what `on` replays to a
 * newcomer.
 */
import { IdMap } from './id-map';

type Handler = (publication: any) => void;

interface Subscription {
  topic: string;
  handler: Handler;
}

/** Publishes values on named topics, and remembers the last one of each for those who come later. */
export class Component {
  private readonly subscriptions = new IdMap<Subscription>();
  private readonly publications = new Map<string, unknown>();

  publish(topic: string, publication: unknown, forget = false): void {
    // With `forget`, only present subscribers get the value, and an earlier remembered one stays
    // in place for later ones.
    if (!forget) this.publications.set(topic, publication);
    const { items } = this.subscriptions;
    for (const [handle, subscription] of Object.entries(items)) {
      // The loop runs over a snapshot, so a handler removed by one before it is still listed and
      // has to be skipped here.
      const unsubscribedMeanwhile = items[handle] !== subscription;
      if (subscription.topic !== topic || unsubscribedMeanwhile) continue;
      subscription.handler(publication);
    }
  }

  /** Returns the handle for `off`. */
  on(topic: string, handler: Handler): number {
    const handle = this.subscriptions.addItem({ topic, handler }) as number;
    // Runs before the caller has the handle. Asking `has` also replays a remembered undefined.
    if (this.publications.has(topic)) handler(this.publications.get(topic));
    return handle;
  }

  /** Takes a handle, or a topic and its handler. */
  off(handleOrTopic: number | string, handler?: Handler): void {
    if (typeof handleOrTopic === 'number') {
      this.subscriptions.removeItem(handleOrTopic);
      return;
    }
    for (const [handle, subscription] of Object.entries(this.subscriptions.items)) {
      const isSame = subscription.topic === handleOrTopic && subscription.handler === handler;
      if (isSame) this.subscriptions.removeItem(handle);
    }
  }

  once(topic: string, handler: Handler): void {
    const wrapped: Handler = (publication) => {
      // Unsubscribes first, so a handler that publishes the same topic again isn't called twice.
      this.off(topic, wrapped);
      handler(publication);
    };
    this.on(topic, wrapped);
  }
}
