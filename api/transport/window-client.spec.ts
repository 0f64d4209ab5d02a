/*
 * Tests the messages between the viewer and the window around it, with mocked peers in place of
 * real windows. `tell` dispatches a message event as if a peer had sent it, and `heard` parses
 * what the viewer posted back. Peer, queue and count are shared by all tests, and are therefore
 * reset before each.
 */
import { Orvex } from '../../engine/orvex';
import { clients } from './clients';
import { windowClient } from './window-client';

const { events, log, rpc } = Orvex;

interface Peer {
  postMessage: ReturnType<typeof vi.fn>;
}

const createPeer = (): Peer => ({ postMessage: vi.fn() });

/** What a window says to the viewer. */
function tell(source: Peer, data: unknown, origin = 'https://school.test'): void {
  const event = new MessageEvent('message', { data: JSON.stringify(data), origin });
  // The constructor accepts only real windows, ports or workers as `source`, so the mock is put on
  // the finished event.
  Object.defineProperty(event, 'source', { value: source });
  window.dispatchEvent(event);
}

const heard = (peer: Peer) => peer.postMessage.mock.calls.map(([text]) => JSON.parse(text));

// Once for all tests: every further load would add listeners, and messages would be handled twice.
windowClient.load();

beforeEach(() => {
  windowClient.peer = null;
  windowClient.queue = [];
  clients.numConnections = 0;
});
afterEach(() => vi.restoreAllMocks());

describe('the window around the viewer', () => {
  it('is the first one that asks, and hears at last what happened before', () => {
    // Nobody is connected yet, so 'ready' waits in the queue and goes out after 'connected'.
    events.fire('started');
    const [peer, late] = [createPeer(), createPeer()];
    // The action goes before the call in the same message: this connects, and 'never' isn't
    // called.
    tell(peer, { action: 'connect', call: 'never' });
    tell(late, { action: 'connect' });
    tell(peer, { action: 'connect' });
    expect(heard(peer)).toEqual([{ message: 'connected' }, { message: 'status', status: 'ready' }]);
    expect(peer.postMessage.mock.lastCall![1]).toBe('https://school.test');
    expect(late.postMessage).not.toHaveBeenCalled();
    expect(clients.numConnections).toBe(1);
  });

  it.each(['null', 'file://'])('is answered also when its origin is %s', (origin) => {
    const peer = createPeer();
    tell(peer, { action: 'connect' }, origin);
    expect(peer.postMessage).toHaveBeenCalledWith('{"message":"connected"}', '*');
  });

  it('calls procedures, alone and from its own origin, and gets every answer', () => {
    rpc.define('echo', function ({ times, ...value }) {
      for (let n = 0; n < times; n++) this.setResult({ ...value, n, page: document });
    });
    const [peer, other] = [createPeer(), createPeer()];
    const call = { call: 'echo', params: { times: 2, a: 1 }, id: 5 };
    // Dropped, as there is no peer yet; calls aren't queued like answers.
    tell(peer, call);
    tell(peer, { action: 'connect' });
    tell(other, call);
    tell(peer, call, 'https://elsewhere.test');
    tell(peer, call);
    // JSON leaves out the undefined id. The procedure runs, but its two results belong to no call
    // and aren't sent.
    tell(peer, { ...call, id: undefined });
    expect(heard(peer).slice(1)).toEqual([
      { results: { 5: { a: 1, n: 0 } } },
      { results: { 5: { a: 1, n: 1 } } },
    ]);
  });

  it('goes on after procedures that fail and answers that can’t be sent, also while it reads the log', () => {
    const error = vi.spyOn(log, 'error');
    vi.spyOn(console, 'error').mockReturnValue();
    const circle: Record<string, unknown> = {};
    circle['self'] = { circle };
    rpc.define('throw', () => {
      throw new Error('no model');
    });
    rpc.define('circle', function () {
      this.setResult(circle);
    });
    rpc.define('listen', function () {
      events.on('_log.error', () => this.setResult(circle));
    });
    const peer = createPeer();
    tell(peer, { action: 'connect' });
    tell(peer, { call: 'throw', id: 5 });
    expect(error).toHaveBeenLastCalledWith(
      'Orvex.clients.windowClient',
      'Error executing RPC call [callId: 5, procedure: throw]: Error: no model',
    );
    // Must come before the failing answer: that failure is logged, the log event makes this
    // listener send the same circle, and the second failure ends at the console instead of the
    // log.
    tell(peer, { call: 'listen', id: 6 });
    tell(peer, { call: 'circle', id: 7 });
    expect(heard(peer)).toEqual([{ message: 'connected' }]);
  });
});
