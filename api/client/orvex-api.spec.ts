/*
 * Drives the client from both sides of a real iframe element: a mock of the frame's `postMessage`
 * collects what the client sends, and `answer` dispatches what a viewer would say as `message`
 * events on the window. Timers are faked, so polling moves on only when a test advances the clock.
 * Each test gets a new iframe, and with it fresh handles and a viewer that isn't known to be
 * ready.
 */
import { OrvexAPI } from './orvex-api';

let iframe: HTMLIFrameElement;
let sent: ReturnType<typeof vi.spyOn>;

beforeEach(() => {
  // Handles count up from one above the clock's time, so the first call with a callback gets the
  // id 1001.
  vi.useFakeTimers({ now: 1000 });
  iframe = document.createElement('iframe');
  iframe.id = 'viewer';
  document.body.append(iframe);
  sent = vi.spyOn(iframe.contentWindow!, 'postMessage').mockReturnValue();
});
afterEach(() => {
  iframe.remove();
  vi.useRealTimers();
});

const messages = () => sent.mock.calls.map(([text]: unknown[]) => JSON.parse(text as string));

/**
 * The event needs the frame's window as its source, or the client drops it. Strings are passed on
 * as they are, so that broken text can be sent too.
 */
function answer(data: unknown): void {
  const text = typeof data === 'string' ? data : JSON.stringify(data);
  const source = iframe.contentWindow;
  window.dispatchEvent(new MessageEvent('message', { data: text, source }));
}

describe('the client library', () => {
  it('goes on after a call that can’t be sent, and a callback that fails', () => {
    const onError = vi.fn();
    vi.stubGlobal('reportError', onError);
    const endless: Record<string, unknown> = {};
    // A record that holds itself makes `JSON.stringify` throw when the held call is sent at last.
    endless['self'] = endless;
    const fail = () => {
      throw new Error('mine');
    };
    const onReady = vi.fn();
    new OrvexAPI('viewer')
      .on('orvex.ready', fail)
      .on('orvex.ready', onReady)
      .send('scene.showObjects', endless)
      .send('camera.set', null);
    answer({ message: 'status', status: 'ready' });
    vi.unstubAllGlobals();
    expect(onReady).toHaveBeenCalledOnce();
    expect(messages()).toEqual([{ call: 'camera.set', params: null }]);
    // One report comes from the call that couldn't be turned into text, the other from the
    // callback that threw.
    expect(onError).toHaveBeenCalledTimes(2);
  });

  it('asks until the viewer is ready, and holds its calls until then', () => {
    const api = new OrvexAPI('viewer');
    const [onReady, onAnswer, onEvent] = [vi.fn(), vi.fn(), vi.fn()];
    api
      .on('orvex.ready', onReady)
      .send('camera.info', onAnswer)
      .on('scene.picked', onEvent)
      .send('orvex.info', { connected: true })
      .send('camera.set', null);
    // Polls fall at 100 and 200 ms, which makes two requests to connect.
    vi.advanceTimersByTime(250);
    expect(messages()).toEqual([{ action: 'connect' }, { action: 'connect' }]);

    sent.mockClear();
    answer({ message: 'connected' });
    // Being connected frees only the call whose params have `connected: true`; the other three
    // still wait.
    expect(messages()).toEqual([{ call: 'orvex.info', params: { connected: true } }]);
    answer({ message: 'status', status: 'ready' });
    expect(onReady).toHaveBeenCalledOnce();
    // The held calls leave in the order they were made. Only those with a callback have an id,
    // since `JSON.stringify` drops undefined members.
    expect(messages().slice(1)).toEqual([
      { call: 'camera.info', params: {}, id: 1001 },
      { call: 'apiEvents.on', params: 'scene.picked', once: false, id: 1002 },
      { call: 'camera.set', params: null },
    ]);
    // Five more intervals add nothing to the four messages, because being ready ends the polling.
    vi.advanceTimersByTime(500);
    expect(messages()).toHaveLength(4);

    // Both handles are answered twice, but the plain call's callback goes after its first value,
    // while `once: false` keeps the subscription.
    for (const value of [1, 2]) answer({ results: { 1001: value, 1002: value } });
    answer({ response: { 1002: 3 } });
    expect(onAnswer.mock.calls).toEqual([[1]]);
    expect(onAnswer.mock.contexts[0]).toBe(api);
    expect(onEvent.mock.calls).toEqual([[1], [2], [3]]);
    api.once('orvex.ready', onReady);
    expect(onReady).toHaveBeenCalledTimes(2);
  });

  it('works also when it comes late, beside others, but never takes a viewer that goes for the next one', async () => {
    // The two clients share the frame's record of handles, so the first takes 1001 and the second
    // finds it taken and moves on to 1002.
    const [first, other] = [new OrvexAPI('viewer'), new OrvexAPI('viewer')];
    const [onFirst, onOther] = [vi.fn(), vi.fn()];
    answer({ message: 'connected' });
    answer({ message: 'status', status: 'ready' });
    first.send('camera.info', onFirst);
    other.send('timeline.info', onOther);
    answer({ results: { 1001: 'camera' } });
    answer({ results: { 1002: 'timeline' } });
    expect([onFirst.mock.calls, onOther.mock.calls]).toEqual([[['camera']], [['timeline']]]);

    const comeLate = () => {
      sent.mockClear();
      new OrvexAPI('viewer').send('camera.reset');
      // A client that missed the announcement learns of it at its first poll, hence the 100 ms.
      vi.advanceTimersByTime(100);
      return messages();
    };
    expect(comeLate()).toEqual([{ call: 'camera.reset' }]);
    const departures = [
      () => answer({ error: { fatal: true } }),
      () => iframe.setAttribute('src', 'about:blank'),
      () => iframe.dispatchEvent(new Event('load')),
    ];
    for (const leave of departures) {
      // A mutation observer reports in a microtask, so the await lets it run before the next
      // client comes.
      await leave();
      expect(comeLate()).toContainEqual({ action: 'connect' });
      // Makes the viewer known as ready again, so that the next departure has something to undo.
      answer({ message: 'status', status: 'ready' });
    }
  });

  it('knows a viewer again whose last pictures come after its story', () => {
    const onReady = vi.fn();
    // With two clients there are two load listeners, but only the first finds the viewer still in
    // the set and asks.
    for (let i = 0; i < 2; i++) new OrvexAPI('viewer').on('orvex.ready', onReady);
    answer({ message: 'status', status: 'ready' });
    sent.mockClear();
    iframe.dispatchEvent(new Event('load'));
    const [{ id }] = messages();
    answer({ results: { [id]: 1 } });
    vi.advanceTimersByTime(100);
    sent.mockClear();
    new OrvexAPI('viewer').on('orvex.ready', onReady);
    vi.advanceTimersByTime(500);
    expect(messages()).toEqual([]);
    // Two calls come from the first announcement and one from the late client. The load in between
    // doesn't announce readiness again to those that had it.
    expect(onReady).toHaveBeenCalledTimes(3);
  });

  it('takes only what its own frame says', () => {
    const onConnected = vi.fn();
    const onUnsupported = vi.fn();
    new OrvexAPI({ iframeId: 'viewer', onConnected, onUnsupported });
    // This event has no source, so it is dropped although its text is valid.
    window.dispatchEvent(new MessageEvent('message', { data: '{"message":"connected"}' }));
    answer('{');
    expect(onConnected).not.toHaveBeenCalled();
    answer('unsupported');
    expect(onUnsupported).toHaveBeenCalledWith('unsupported');
  });

  it('says what is wrong with its frame, and which ids clash', () => {
    document.body.insertAdjacentHTML('beforeend', '<p id="text"></p>');
    expect(() => new OrvexAPI('')).toThrow('config expected: iframeId');
    expect(() => new OrvexAPI('nowhere')).toThrow("iframe not found: 'nowhere'");
    expect(() => new OrvexAPI('text')).toThrow("element is not an iframe: 'text'");
    const map = new OrvexAPI.Map({ 1: 'taken' });
    expect([map.addItem('a'), map.addItem('b', 'c')]).toEqual([2, 'b']);
    expect(() => map.addItem('b', 'd')).toThrow("ID clash: 'b'");
  });
});
