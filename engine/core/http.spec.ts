/*
 * Checks that a request ends in one of its two callbacks and no more than once, for replies from a
 * server and from local content. `stubReply` replaces XMLHttpRequest with a class that answers
 * inside `send`, so most tests can read the result right after the call. `localContentOnly` is
 * stubbed as a global as well, and both are taken away after each test.
 */
import { Orvex } from '../orvex';

const { utils } = Orvex;

const NOT_PVR = new TextEncoder().encode('<html>').buffer;
/**
 * Just the four bytes that `isPVR` compares, so one byte less has to fail.
 */
const PVR = new TextEncoder().encode('PVR\u0003').buffer;

/** Answers each request at once. */
function stubReply(reply: { status: number; response?: unknown; fails?: boolean }): void {
  class Request {
    status = reply.status;
    statusText = 'text';
    response = reply.response;
    onload!: () => void;
    onerror!: () => void;
    open(): void {}
    send(): void {
      // Works because `get` sets both handlers before it calls `send`.
      if (reply.fails) this.onerror();
      else this.onload();
    }
  }
  vi.stubGlobal('XMLHttpRequest', Request);
}

describe('requests', () => {
  afterEach(() => vi.unstubAllGlobals());

  // 206 passes for local content, where anything below 300 will do, while 204 from a server fails,
  // as only 200 counts there.
  it.each([
    { status: 200, isLocal: false, result: 'reply' },
    { status: 204, isLocal: false, result: 'Failed network request (x.bin): 204 - text' },
    { status: 206, isLocal: true, result: 'reply' },
    { status: 404, isLocal: false, result: 'Failed network request (x.bin): 404 - text' },
    { status: 0, isLocal: true, result: 'reply' },
    { status: 404, isLocal: true, result: 'Failed network request (x.bin): 404 - text' },
    { status: 0, isLocal: true, fails: true, result: 'Failed request (x.bin): 0 - text' },
  ])('end once: %j', ({ isLocal, result, ...reply }) => {
    stubReply({ ...reply, response: 'reply' });
    vi.stubGlobal('localContentOnly', isLocal);
    const results: string[] = [];
    utils.getText(
      'x.bin',
      (text) => results.push(text),
      ({ message }) => results.push(message),
    );
    expect(results).toEqual([result]);
  });

  it('fail later when there is no such address', async () => {
    const onFailure = vi.fn();
    // Nothing is stubbed here: the real `open` has to throw at this address.
    utils.getText('http://[', vi.fn(), onFailure);
    // Checks that the failure isn't reported within the call itself, so callers can count on one
    // order of events.
    expect(onFailure).not.toHaveBeenCalled();
    await vi.waitFor(() => expect(onFailure).toHaveBeenCalledOnce());
    expect(onFailure.mock.calls[0][0].message).toBe('Failed request (http://[): 0 - ');
  });

  it.each([
    [PVR, true],
    [NOT_PVR, false],
    [PVR.slice(0, 3), false],
  ])('see whether a local texture is one', (response, isTexture) => {
    // Status 0 counts as success, so only the content can decide the outcome.
    stubReply({ status: 0, response });
    vi.stubGlobal('localContentOnly', true);
    const [onSuccess, onFailure] = [vi.fn(), vi.fn()];
    // The ending of the name matters: only '-etc1.pvr' has its content checked.
    utils.getBinary('skin-etc1.pvr', onSuccess, onFailure);
    expect(onSuccess).toHaveBeenCalledTimes(isTexture ? 1 : 0);
    if (isTexture) return;
    const [{ message }] = onFailure.mock.calls[0];
    expect(message).toBe('Failed offline PVR get request: 0 - text');
  });
});
