import { Plexora_Map } from './id-map';

export type TopicHandler = (data?: any) => void;

interface Topic {
  handlers: Map<number, TopicHandler>;
  /** What was last published, for those who come later. */
  retained?: { data: unknown };
}

/** What a scene tells, by topic. */
export class Topics {
  private readonly topics = new Map<string, Topic>();
  private readonly subscriptions = new Plexora_Map<string>();
  private newestHandle = 0;

  /** The listener hears of every topic that somebody begins or ceases to follow. */
  constructor(private readonly onFollowersChanged: (topic: string) => void) {}

  /** Unless told to forget, the topic keeps the publication for later subscribers. Hot: twice a frame. */
  publish(topic: string, data?: unknown, forget = false): void {
    let entry = this.topics.get(topic);
    if (!entry) {
      if (forget) return;
      entry = { handlers: new Map() };
      this.topics.set(topic, entry);
    }
    if (!forget) {
      if (entry.retained) entry.retained.data = data;
      else entry.retained = { data };
    }
    this.deliver(entry, data);
  }

  /** Who subscribes in the meantime has the publication from `on`. */
  private deliver({ handlers }: Topic, data?: unknown): void {
    const lastHandle = this.newestHandle;
    for (const handle of handlers.keys()) {
      if (handle > lastHandle) return;
      handlers.get(handle)!(data);
    }
  }

  unpublish(topic: string): void {
    const entry = this.topics.get(topic);
    if (!entry) return;
    this.deliver(entry);
    if (entry.handlers.size) entry.retained = undefined;
    else this.topics.delete(topic);
  }

  /** Returns the handle for `off`. */
  on(topic: string, handler: TopicHandler): number {
    const handle = this.subscriptions.addItem(topic);
    const entry: Topic = this.topics.get(topic) ?? { handlers: new Map() };
    this.topics.set(topic, entry);
    entry.handlers.set(handle, handler);
    this.newestHandle = handle;
    this.onFollowersChanged(topic);
    if (entry.retained?.data) handler(entry.retained.data);
    return handle;
  }

  off(handle: number): void {
    const topic = this.subscriptions.items[handle];
    if (!topic) return;
    this.subscriptions.removeItem(handle);
    this.topics.get(topic)?.handlers.delete(handle);
    this.onFollowersChanged(topic);
  }

  once(topic: string, handler: TopicHandler): void {
    let isDone = false;
    let handle = -1;
    handle = this.on(topic, (data) => {
      if (isDone) return;
      isDone = true;
      this.off(handle);
      handler(data);
    });
    if (isDone) this.off(handle);
  }
}
