/*
 * Exchanges JSON text with the viewer in an iframe. A client polls with `connect` until the viewer
 * reports: `connected` frees the calls in one buffer, `ready` those in the other, and later calls
 * go straight out. A call with a callback takes a handle that travels as its `id`, and results
 * come back keyed by handle, which leads to the callback in `_subs`. Clients of the same frame
 * share its handles and the knowledge of its readiness at module level.
 */
import { readMessage, type ClientMessage } from '../protocol';
import { HandleMap } from './handle-map';
import { runEach } from './run-each';

export interface ClientConfig {
  iframeId: string;
  onConnected?: () => void;
  onReady?: () => void;
  onUnsupported?: (message: string) => void;
}

export type ResultCallback = (value: any) => void;

interface HeldCall {
  call: string;
  params: unknown;
  callback?: ResultCallback;
  /**
   * Left out, it counts as true when an answer comes; only false keeps the callback for more.
   */
  once?: boolean;
}

const POLL_INTERVAL = 100; // ms

/** Viewers that are ready: they say so only once, and clients that come later look here. */
const readyViewers = new WeakSet<MessageEventSource>();
/** Answers reach all clients of a frame, so no two may use the same handle. */
const handles = new WeakMap<HTMLIFrameElement, HandleMap['items']>();

/** Calls the procedures of the viewer in an iframe. Calls wait until the viewer can take them. */
export class WindowRPCClient {
  readonly _iframe: HTMLIFrameElement;
  readonly _handleMap: HandleMap;
  /**
   * Keyed by text, because handles come back as member names of a JSON object.
   */
  readonly _subs = new Map<string, ResultCallback>();
  /**
   * These calls wait for `connected` only, those in `_messageBuffer` for `ready`.
   */
  readonly _messageBufferConnected: HeldCall[] = [];
  readonly _messageBuffer: HeldCall[] = [];
  _connected = false;
  _ready = false;
  destroyed = false;
  private poll?: ReturnType<typeof setInterval>;

  constructor(private readonly config: ClientConfig) {
    this._iframe = findIframe(config?.iframeId);
    if (!handles.has(this._iframe)) handles.set(this._iframe, {});
    this._handleMap = new HandleMap(handles.get(this._iframe), Date.now());
    window.addEventListener('message', (event) => this.onMessage(event));
    const forget = () => readyViewers.delete(this._iframe.contentWindow!);
    // A new `src` means that the present viewer is leaving. Forgetting it before the load event
    // keeps a client that comes in between from taking it for ready.
    new MutationObserver(forget).observe(this._iframe, { attributeFilter: ['src'] });
    this._iframe.addEventListener('load', () => {
      const viewer = this._iframe.contentWindow!;
      // `delete` says whether the viewer was in the set, so of several clients only the first to
      // run here asks.
      const wasReady = readyViewers.delete(viewer);
      this.startPolling();
      if (wasReady) this.askWhetherItStayed(viewer);
    });
    this._iframe.addEventListener('unload', () => this.stopPolling());
    this.startPolling();
  }

  call(call: string, params: unknown, callback?: ResultCallback, once?: boolean): void {
    const held = { call, params, callback, once };
    // Params may be null or plain text, such as an event's name, and neither goes early.
    const goesEarly = (params as { connected?: unknown } | null)?.connected === true;
    if (this._ready || (this._connected && goesEarly)) this.send(held);
    else (goesEarly ? this._messageBufferConnected : this._messageBuffer).push(held);
  }

  /**
   * Handles without a callback here are passed over, since answers meant for other clients of the
   * frame arrive too.
   */
  set(handle: string | number, value: unknown): void {
    this._subs.get(`${handle}`)?.(value);
  }

  destroy(): void {
    this.destroyed = true;
  }

  private startPolling(): void {
    // Without this, a second start would overwrite the first timer's id, and that timer could no
    // longer be stopped.
    this.stopPolling();
    this.poll = setInterval(() => {
      const viewer = this._iframe.contentWindow;
      // A frame taken out of the document has no window, which ends the polling. A client that was
      // ready before also just stops once the viewer is known again, so its `onReady` isn't
      // repeated.
      if (this.destroyed || !viewer) this.stopPolling();
      else if (!readyViewers.has(viewer)) this.post({ action: 'connect' });
      else if (this._ready) this.stopPolling();
      else this.onReady();
    }, POLL_INTERVAL);
  }

  /** Its story may have come before its last pictures. A new viewer doesn't know yet who asks, and gives no answer. */
  private askWhetherItStayed(viewer: Window): void {
    const callback = () => readyViewers.add(viewer);
    // Goes round the buffers on purpose: `call` would hold the question back in a client that
    // isn't ready yet. An answer puts the viewer back in the set, where the next poll finds it.
    this.send({ call: 'camera.getZoom', params: {}, callback });
  }

  private stopPolling(): void {
    clearInterval(this.poll);
  }

  private onMessage({ source, data }: MessageEvent): void {
    // The window's listener also hears other frames and the page itself.
    if (!source || source !== this._iframe.contentWindow) return;
    if (data === 'unsupported') return callIfGiven(this.config.onUnsupported, data);
    const message = readMessage(data);
    if (!message) return;
    if (message['message'] === 'connected') {
      this.onConnected();
    } else if (message['message'] === 'status' && message['status'] === 'ready') {
      readyViewers.add(source);
      this.onReady();
    } else if (message['error']?.fatal) {
      // An error page is about to take its place.
      readyViewers.delete(source);
    }
    // Both members map handles to values: `{ results: { 1001: 5 } }` calls the callback under 1001
    // with 5.
    const results = message['results'] ?? message['response'] ?? {};
    for (const [handle, value] of Object.entries(results)) this.set(handle, value);
  }

  private onConnected(): void {
    this._connected = true;
    runEach(this._messageBufferConnected, (call) => this.send(call));
    callIfGiven(this.config.onConnected);
  }

  private onReady(): void {
    // A client that finds the viewer ready by polling may never have heard `connected`. Its early
    // calls still go out before the rest.
    if (!this._connected) this.onConnected();
    // Must be set before the page's `onReady` runs, or calls made there would land in a buffer
    // that has just been emptied.
    this._ready = true;
    this.stopPolling();
    runEach(this._messageBuffer, (call) => this.send(call));
    callIfGiven(this.config.onReady);
  }

  private send({ call, params, callback, once }: HeldCall): void {
    // The shared record only marks the handle as taken; the callback itself is kept in `_subs`.
    const id = callback && this._handleMap.addItem(true);
    if (callback) {
      const handle = `${id}`;
      this._subs.set(handle, (value) => {
        // Removed before the callback runs, so that one that throws isn't left for a second
        // answer.
        if (once ?? true) this._subs.delete(handle);
        callback(value);
      });
    }
    this.post({ call, params, once, id });
  }

  private post(message: ClientMessage): void {
    if (this.destroyed) return;
    this._iframe.contentWindow?.postMessage(JSON.stringify(message), '*');
  }
}

function findIframe(id: string | undefined): HTMLIFrameElement {
  if (!id) throw new Error('config expected: iframeId');
  const element = document.getElementById(id) as HTMLIFrameElement | null;
  if (!element) throw new Error(`iframe not found: '${id}'`);
  if (!element.contentWindow) throw new Error(`element is not an iframe: '${id}'`);
  return element;
}

function callIfGiven<T extends unknown[]>(fn: unknown, ...args: T): void {
  if (typeof fn === 'function') fn(...args);
}
