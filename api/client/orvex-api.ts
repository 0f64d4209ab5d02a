/*
 * Gives pages a chainable way to call procedures and to listen to events, on top of a
 * `WindowRPCClient` that does the sending. Subscribing to an event is itself a call, whose
 * callback stays for further answers unless it is meant for one. Only `orvex.ready` is handled
 * here: its callbacks wait in a list until the client below reports readiness, and later ones run
 * at once. Callbacks get this object as their `this`.
 */
import { HandleMap } from './handle-map';
import { runEach } from './run-each';
import { WindowRPCClient, type ClientConfig, type ResultCallback } from './window-rpc-client';

/** Drives the viewer in an iframe of one's own page. */
export class OrvexAPI {
  static readonly Map = HandleMap;
  static readonly WindowRPCClient = WindowRPCClient;

  readonly _rpc: WindowRPCClient;
  readonly _readyCallbacks: ResultCallback[] = [];
  _ready = false;

  /** Takes the iframe's id, alone or in a record. */
  constructor(config: string | ClientConfig) {
    const given = typeof config === 'string' ? { iframeId: config } : config;
    this._rpc = new WindowRPCClient({ ...given, onReady: () => this.onReady() });
  }

  /** Calls a procedure. The callback receives its first answer. */
  send(procedure: string, callback?: ResultCallback): this;
  send(procedure: string, params?: unknown, callback?: ResultCallback): this;
  send(procedure: string, ...args: unknown[]): this {
    // `send('a', fn)` means empty params and `fn` as callback, while `send('a')` leaves both
    // undefined.
    const [params, callback] = typeof args[0] === 'function' ? [{}, args[0]] : args;
    this._rpc.call(procedure, params, this.bind(callback as ResultCallback | undefined));
    return this;
  }

  on(event: string, callback: ResultCallback): this {
    return this.subscribe(event, callback, false);
  }

  once(event: string, callback: ResultCallback): this {
    return this.subscribe(event, callback, true);
  }

  private subscribe(event: string, callback: ResultCallback, once: boolean): this {
    if (event !== 'orvex.ready') {
      this._rpc.call(once ? 'apiEvents.once' : 'apiEvents.on', event, this.bind(callback), once);
    } else if (this._ready) {
      callback.call(this, undefined);
    } else {
      this._readyCallbacks.push(callback);
    }
    return this;
  }

  private onReady(): void {
    // Set before the callbacks run, so that one of them can subscribe to `orvex.ready` again and
    // be called at once instead of landing in the list already emptied.
    this._ready = true;
    runEach(this._readyCallbacks, (callback) => callback.call(this, undefined));
  }

  private bind(callback: ResultCallback | undefined): ResultCallback | undefined {
    return callback && ((value) => callback.call(this, value));
  }
}
