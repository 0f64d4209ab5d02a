/*
 * Checks how the asset server batches requests, reads replies, changes sockets and gives up. Each
 * test plays the other end of the connection through `TestSocket`, and time passes only when the
 * test moves the clock. `ask` collects what the server hands out in `answers`, so order and number
 * of answers can be compared. The server is one object for all tests, which is why `beforeEach`
 * clears its state and starts it again.
 */
import { Orvex } from '../orvex';
import { HttpError } from '../core/http';
import { files } from './test-files';

const { server } = Orvex.assets;
const { utils } = Orvex;
const GREETING = '{"hello":"viewer"}';
const SECOND = 1000;

/** A socket whose other end is the test. */
class TestSocket {
  /**
   * These have the browser's values, as the class takes the place of the global `WebSocket`.
   */
  static CONNECTING = 0;
  static OPEN = 1;
  /**
   * In the order in which the server opened them, so a test can tell the first socket from its
   * successors.
   */
  static all: TestSocket[] = [];
  static get last(): TestSocket {
    return TestSocket.all.at(-1)!;
  }
  /**
   * Goes from 0, connecting, to 1, open, and 3, closed, and changes only through `open` and
   * `close`.
   */
  readyState = 0;
  sent: string[] = [];
  /**
   * The code under test sets these three handlers; the methods below call them as a browser would.
   */
  onopen!: () => void;
  onmessage!: (event: { data: unknown }) => void;
  onclose!: (event: { code: number; reason: string }) => void;

  constructor(readonly url: string) {
    TestSocket.all.push(this);
  }
  send(message: string): void {
    this.sent.push(message);
  }
  open(): void {
    this.readyState = 1;
    this.onopen();
  }
  /**
   * Tells the handler at once, where a browser would do so later. Code 1006 is the one for a
   * connection that ended without a closing handshake.
   */
  close(): void {
    this.readyState = 3;
    this.onclose({ code: 1006, reason: '' });
  }
  /**
   * Text goes out unchanged, so that a test can send broken JSON such as "{"; an object is written
   * as JSON first.
   */
  reply(data: unknown): void {
    this.onmessage({ data: typeof data === 'object' ? JSON.stringify(data) : data });
  }
  replyWith(file: ArrayBuffer): void {
    this.onmessage({ data: file });
  }
}

/**
 * The exact text of a request, so the order of the assets counts in the comparisons.
 */
const asked = (...assets: string[]) => JSON.stringify({ assets });

describe('asset server', () => {
  let answers: unknown[];
  const ask = (type: string, id: string) =>
    server.getAsset(type, id, (asset) => answers.push(asset));

  beforeEach(() => {
    // Comes before the clock of the engine is tied to `Date.now`, which from here on moves with
    // the fake timers.
    vi.useFakeTimers();
    vi.spyOn(Orvex.timer, 'now').mockImplementation(() => Date.now());
    vi.stubGlobal('WebSocket', TestSocket);
    vi.spyOn(Orvex.log, 'error').mockImplementation(() => {});
    // Forgets failures and retries of the test before; a last retry at minus infinity lies further
    // back than any delay.
    Object.assign(server, { initialized: false, lastRetry: -Infinity, failures: 0 });
    server.assetDomain = 'host';
    server.waiting.clear();
    // Emptied before `init`, because that opens the socket which the tests use as their first.
    TestSocket.all = [];
    answers = [];
    server.init();
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });

  it('asks for each asset once, in batches, after a greeting', () => {
    expect(TestSocket.last.url).toBe('ws://host/assets/ws3');
    ask('geometry', 'm/heart');
    ask('geometry', 'm/heart');
    ask('material', 'm/skin/red');
    TestSocket.last.open();
    ask('morph', 'm/beat');
    ask('transform', 'm/place');
    vi.advanceTimersByTime(100);
    // The two requests for the heart share one place. What was asked before the socket opened and
    // what was asked after make two messages, and the folder of the type goes in after the model:
    // "m/skin/red" becomes "m/materials/skin/red".
    expect(TestSocket.last.sent).toEqual([
      GREETING,
      asked('m/geometry/heart', 'm/materials/skin/red'),
      asked('m/morphs/beat', 'm/transforms/place'),
    ]);
    TestSocket.last.reply({ id: 'm/geometry/heart', asset: 'H' });
    // Nobody waits for the heart any more, so this second reply must add no answer.
    TestSocket.last.reply({ id: 'm/geometry/heart', asset: 'again' });
    expect(answers).toEqual(['H', 'H']);
  });

  // The page's own host is reached by ws, with or without a path behind it, and another host by
  // wss.
  it.each([
    ['ws', location.host],
    ['ws', `${location.host}/anatomy`],
    ['wss', 'assets.example'],
  ])('lets an app have assets by %s from %s', (protocol, assetDomain) => {
    vi.spyOn(Orvex.mobile, 'android', 'get').mockReturnValue(true);
    Object.assign(server, { initialized: false, assetDomain });
    server.init();
    expect(TestSocket.last.url).toBe(`${protocol}://${assetDomain}/assets/ws3`);
  });

  it('has assets sent ahead, and keeps them for whoever asks first', () => {
    TestSocket.last.open();
    server.readAhead({ geometry: ['m/heart', 'm/lung', '../secret'], material: ['m/red'] });
    vi.advanceTimersByTime(100);
    const ids = ['m/geometry/heart', 'm/geometry/lung', 'm/materials/red'];
    // The greeting is cut off before comparing. The id that leads out of its folder is missing
    // from the request.
    expect(TestSocket.last.sent.slice(1)).toEqual([asked(...ids)]);
    TestSocket.last.reply({ id: 'm/geometry/heart', asset: 'H' });
    ask('geometry', 'm/heart');
    ask('geometry', 'm/lung');
    // The heart has arrived, yet its answer comes only with the timers, not inside the call. The
    // lung is still under way and is answered by its reply.
    expect(answers).toEqual([]);
    vi.advanceTimersByTime(100);
    expect(answers).toEqual(['H']);
    TestSocket.last.reply({ id: 'm/geometry/lung', asset: 'L' });
    expect(answers).toEqual(['H', 'L']);

    // The copy sent ahead was handed out once, so the heart must be requested again. The red
    // material was never handed out, but the empty `readAhead` drops it, so it is requested again
    // as well.
    ask('geometry', 'm/heart');
    TestSocket.last.reply({ id: 'm/materials/red', asset: 'R' });
    server.readAhead({});
    ask('material', 'm/red');
    vi.advanceTimersByTime(100);
    expect(TestSocket.last.sent.at(-1)).toBe(asked('m/geometry/heart', 'm/materials/red'));
  });

  // Whatever the reply, the request gets exactly one answer. The last file has only 16 bytes but
  // 999 in its word at offset 12.
  it.each([
    ['an asset', '{"id":"m/geometry/x","asset":{"a":1}}', { a: 1 }],
    ['an error', '{"id":"m/geometry/x","error":true}', null],
    ['nothing', '{"id":"m/geometry/x"}', null],
    ['broken JSON', '{"id":"m/geometry/x","asset":{', null],
    ['no record', 'null', null],
    ['a plain file', files.plainGeometry(), files.plainGeometry()],
    ['a file that says where its id is', files.quantizedMorph(), files.quantizedMorph()],
    ['three bytes', new ArrayBuffer(3), null],
    ['a file whose id lies outside', Uint32Array.of(18, 9, 0, 999).buffer, null],
  ])('answers with one asset or null when the reply is %s', (_, message, expected) => {
    ask('geometry', 'm/x');
    TestSocket.last.open();
    // This message only says that the server lives, so it must not count as a reply.
    TestSocket.last.onmessage({ data: '🍺' });
    expect(answers).toEqual([]);
    TestSocket.last.onmessage({ data: message });
    expect(answers).toEqual([expected]);
    expect(server.waiting.size).toBe(0);
  });

  it('finds out which request an unreadable reply was for', () => {
    TestSocket.last.open();
    for (const name of ['a', 'b', 'c']) ask('material', `m/${name}`);
    vi.advanceTimersByTime(100);
    // Not sent yet when the broken reply arrives, so it can not be the one meant and has to go on
    // waiting.
    ask('material', 'm/later');
    TestSocket.last.reply('{');
    TestSocket.last.reply({ id: 'm/materials/c', asset: 'C' });
    expect(answers).toEqual(['C']);
    TestSocket.last.reply({ id: 'm/materials/a', asset: 'A' });
    // Once a and c have their assets, only b is left of those sent, so the broken reply must have
    // been for it.
    expect(answers).toEqual(['C', 'A', null]);
    expect([...server.waiting.keys()]).toEqual(['m/materials/later']);
  });

  it('takes no unreadable reply for one to a later request', () => {
    TestSocket.last.open();
    for (const name of ['a', 'b']) ask('material', `m/${name}`);
    vi.advanceTimersByTime(100);
    TestSocket.last.reply('{');
    // Past the limit of 120 s, so both a and b time out, and nothing sent remains that the broken
    // reply could be for.
    vi.advanceTimersByTime(121 * SECOND);
    ask('material', 'm/c');
    vi.advanceTimersByTime(100);
    // Comes for a request already given up. It must not lead the server to hold c for the one with
    // the broken reply, so no third answer may appear.
    TestSocket.last.reply({ id: 'm/materials/b', asset: 'late' });
    expect(answers).toEqual([server.TIMEOUT, server.TIMEOUT]);
  });

  it('asks again after the socket has closed', () => {
    TestSocket.last.open();
    ask('geometry', 'm/heart');
    vi.advanceTimersByTime(100);
    TestSocket.last.close();
    ask('geometry', 'm/liver');
    vi.advanceTimersByTime(100);
    expect(TestSocket.all.length).toBe(2);
    TestSocket.last.open();
    // The request lost with the first socket goes out again, in one message with the one made
    // after the closing.
    expect(TestSocket.last.sent).toEqual([GREETING, asked('m/geometry/heart', 'm/geometry/liver')]);
    TestSocket.last.reply({ id: 'm/geometry/heart', asset: 'H' });
    expect(answers).toEqual(['H']);
  });

  // Whichever socket answers first is kept and the other closed. If that is the rival, the silent
  // one was dead, and the liver is still to be asked for; if it is the silent one, its last
  // message is still the first, with both. `patience` is the time in seconds until the kept socket
  // gets a rival of its own.
  it.each([
    { state: 'dead', isDead: true, next: ['m/geometry/liver'], patience: 15 },
    { state: 'slow', isDead: false, next: ['m/geometry/heart', 'm/geometry/liver'], patience: 30 },
  ])('finds out whether a silent socket is $state', ({ isDead, next, patience }) => {
    const [silent] = TestSocket.all;
    silent.open();
    ask('geometry', 'm/heart');
    ask('geometry', 'm/liver');
    vi.advanceTimersByTime(31 * SECOND);
    // Within 31 s two more sockets were opened: one that never got through and was closed, and one
    // that is still connecting.
    const [, lost, rival] = TestSocket.all;
    expect(lost.readyState).toBe(3);
    rival.open();
    // The rival asks for one asset only, though two are outstanding.
    expect(rival.sent).toEqual([GREETING, asked('m/geometry/heart')]);

    const [kept, closed] = isDead ? [rival, silent] : [silent, rival];
    kept.reply({ id: 'm/geometry/heart', asset: 'H' });
    expect(closed.readyState).toBe(3);
    // One second short of the patience there are still three sockets; two seconds later there is a
    // fourth.
    vi.advanceTimersByTime((patience - 1) * SECOND);
    expect(kept.sent.at(-1)).toBe(asked(...next));
    expect(TestSocket.all.length).toBe(3);
    vi.advanceTimersByTime(2 * SECOND);
    expect(TestSocket.all.length).toBe(4);
  });

  it('goes on waiting when the page wakes up after hours', () => {
    TestSocket.last.open();
    ask('geometry', 'm/heart');
    vi.advanceTimersByTime(SECOND);
    // Moves the clock by ten hours without running a timer, as when a computer sleeps. Those hours
    // must not count as waiting.
    vi.setSystemTime(Date.now() + 36_000 * SECOND);
    TestSocket.last.close();
    vi.advanceTimersByTime(SECOND);
    TestSocket.last.open();
    TestSocket.last.reply({ id: 'm/geometry/heart', asset: 'H' });
    expect(answers).toEqual(['H']);
  });

  /** Lets also those have their turn who wait for an answer by HTTP. */
  const pass = async (seconds: number, eachSecond = () => {}) => {
    // Goes second by second, since promises get their turn only at the `await`; a single long jump
    // would run all timers before any answer by HTTP.
    for (let time = 0; time < seconds; time++) {
      eachSecond();
      vi.advanceTimersByTime(SECOND);
      await Promise.resolve();
    }
  };

  // Where HTTP works but sockets do not, waiting is pointless and the request times out. Where
  // nothing can be reached, the network may return, so the request stays.
  it.each([
    { state: 'opens no socket', answer: () => Promise.resolve(new Response()), isGivenUp: true },
    { state: 'can not be reached', answer: () => Promise.reject(), isGivenUp: false },
  ])('pesters no server that $state (gives up: $isGivenUp)', async ({ answer, isGivenUp }) => {
    vi.stubGlobal('fetch', answer);
    ask('geometry', 'm/heart');
    await pass(300, () => {
      if (TestSocket.last.readyState !== 3) TestSocket.last.close();
    });
    expect(answers).toEqual(isGivenUp ? [server.TIMEOUT] : []);
    // Fewer than 30 sockets in 300 s means more than 10 s between tries on average, though each
    // was closed within about a second.
    expect(TestSocket.all.length).toBeLessThan(30);
    // In either case the heart appears once in the next request, whether the first call still
    // waits for it or was given up.
    ask('geometry', 'm/heart');
    await pass(16);
    TestSocket.last.open();
    expect(TestSocket.last.sent).toEqual([GREETING, asked('m/geometry/heart')]);
  });

  it('goes on waiting where a dead socket stays open', async () => {
    vi.stubGlobal('fetch', () => Promise.reject());
    TestSocket.last.open();
    ask('geometry', 'm/heart');
    // Longer than the 600 s after which a server that can be reached is given up.
    await pass(700);
    TestSocket.last.open();
    TestSocket.last.reply({ id: 'm/geometry/heart', asset: 'H' });
    expect(answers).toEqual(['H']);
  });

  // Each sign of life starts the 120 s afresh: two of them, at 100 s and 200 s, give 200 + 120 =
  // 320. With one every 100 s the wait still ends at 600.
  it.each([
    { keepAlives: 0, limit: 120 },
    { keepAlives: 2, limit: 320 },
    { keepAlives: 99, limit: 600 },
  ])(
    'waits $limit s for a server that says $keepAlives times no more than that it lives',
    (row) => {
      const [socket] = TestSocket.all;
      socket.open();
      ask('geometry', 'm/heart');
      for (let time = 0; time < row.limit; time++) {
        if (time % 100 === 0 && time > 0 && time <= 100 * row.keepAlives) socket.reply('🍺');
        vi.advanceTimersByTime(SECOND);
      }
      expect(answers).toEqual([]);
      // At the limit itself nothing has been answered; one second more brings the timeout.
      vi.advanceTimersByTime(SECOND);
      expect(answers).toEqual([server.TIMEOUT]);
    },
  );

  it('waits no longer for one asset because others come', () => {
    TestSocket.last.open();
    ask('geometry', 'm/lost');
    // 62 rounds of 10 s make 620 s, just past the longest wait. The heart is answered in each
    // round, so the one timeout can only be for the lost asset.
    for (let time = 0; time <= 610; time += 10) {
      ask('geometry', 'm/heart');
      TestSocket.last.reply({ id: 'm/geometry/heart', asset: 'H' });
      vi.advanceTimersByTime(10 * SECOND);
    }
    expect(answers.filter((answer) => answer !== 'H')).toEqual([server.TIMEOUT]);
  });

  it('answers the others when a callback fails', () => {
    TestSocket.last.open();
    server.getAsset('geometry', 'm/heart', () => {
      throw new Error('no');
    });
    // Waits for the same asset as the callback that throws, and behind it, so the error must not
    // end the round of answers.
    ask('geometry', 'm/heart');
    TestSocket.last.reply({ id: 'm/geometry/heart', asset: 'H' });
    expect(answers).toEqual(['H']);
  });

  it('has nothing without a host', () => {
    Object.assign(server, { initialized: false, assetDomain: '' });
    server.init();
    ask('geometry', 'm/heart');
    expect(answers).toEqual([null]);
    // The one that `beforeEach` opened; the second `init` added none.
    expect(TestSocket.all.length).toBe(1);
  });

  it('fetches a module once, and gives every caller a record of its own', () => {
    const getText = vi.spyOn(utils, 'getText').mockImplementation((_url, onSuccess) => {
      onSuccess('{"chapters":[]}');
    });
    const records: unknown[] = [];
    server.getModuleDefinition('a/b', (record) => records.push(record));
    server.getModuleDefinition('a/b', (record) => records.push(record));
    expect(getText.mock.calls.map(([url]) => url)).toEqual(['/content/modules/a/b']);
    expect(records).toEqual([{ chapters: [] }, { chapters: [] }]);
    // Equal but separate, so that one caller can change its record without the other noticing.
    expect(records[0]).not.toBe(records[1]);
  });

  it.each([
    ['that is missing', (fail: any) => fail(new HttpError('no', 404, 'Not Found')), 404],
    ['that can not be read', (_fail: any, succeed: any) => succeed('<html>'), undefined],
    ['that is empty', (_fail: any, succeed: any) => succeed('null'), undefined],
  ])('reports a module %s', (_, answer, status) => {
    // The rows take the failure callback first, the other way round than `getText`.
    vi.spyOn(utils, 'getText').mockImplementation((_url, succeed, fail) => answer(fail, succeed));
    const [onError, onFailure] = [vi.fn(), vi.fn()];
    Orvex.events.once('net.error', onError);
    server.getModuleDefinition('a/missing', undefined, onFailure);
    expect(onFailure).toHaveBeenCalledOnce();
    // Only a failure of the request itself carries an HTTP status; text that arrived but is of no
    // use has none.
    expect(onError.mock.calls[0][0]).toMatchObject({ id: 'a/missing', type: 'modules', status });
  });

  it.each([false, undefined])('names library files as the host wants it: %s', (extensions) => {
    vi.stubGlobal('requiresFileExtensions', extensions);
    const getJSON = vi.spyOn(utils, 'getJSON').mockImplementation((_url, onSuccess) => {
      onSuccess(null);
    });
    server.getAssetLibrary('lights', 'm/studio', 'outline', (library) => answers.push(library));
    // A global set to `false` still brings the suffix; one that is undefined does not.
    const suffix = extensions === undefined ? '' : '.json';
    expect(getJSON.mock.calls[0][0]).toBe(`/content/states/m/lights/studio/outline${suffix}`);
    expect(answers).toEqual([null]);
  });

  // Ways to step out of a folder or change the address: dots plain, or written as %2E, a slash as
  // %2F, a query, a fragment. Browsers also read a backslash as a slash and drop tabs inside an
  // address, so a check for ".." alone would miss some of these.
  it.each([
    ...['../x', 'm/..', 'm/./x', 'm/%2E%2e/x', 'm/%2e./x', 'm/a|..|..|x', 'm/..%2Fx'],
    ...['m\\x', 'm/x?y', 'm/x#y', 'm/.\t./x', 'm/.. '],
  ])('asks nobody for %j', (id) => {
    const getters = [vi.spyOn(utils, 'getText'), vi.spyOn(utils, 'getJSON')];
    const note = () => answers.push(null);
    server.getAsset('geometry', id, note);
    server.getModuleDefinition(id, undefined, note);
    server.getStateIndex(id, undefined, note);
    server.getAnimationManifest(id, undefined, note);
    server.getAssetLibrary('lights', id, 'outline', note);
    Orvex.assets.getAsset(id, 'transform', note);
    // One null for each of the six calls, and already there when they return.
    expect(answers).toEqual(Array(6).fill(null));
    for (const getter of getters) expect(getter).not.toHaveBeenCalled();
    expect(server.waiting.size).toBe(0);
  });
});
