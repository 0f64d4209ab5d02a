/*
 * Checks the calls and events by which an embedding page and the engine talk to each other, with
 * one result listener that collects the answers with their call ids. Procedures are defined,
 * called and sometimes held back by promises; a definition may say that it does not wait, needs
 * the open story or is about the next one. Events reach the caller as further results of the call
 * that enabled them. Definitions stay in the shared `rpc` object, so later tests can use or
 * replace them.
 */
import { Orvex } from '../orvex';
import type { RpcCallContext } from './rpc';

const { events, log, rpc } = Orvex;

const results: unknown[][] = [];

beforeAll(() => rpc.onResult((callId, value) => results.push([callId, value])));
beforeEach(() => {
  // Emptied in place, because the listener and the tests hold this very array.
  results.length = 0;
  vi.spyOn(log, 'warn').mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

describe('procedures', () => {
  it('answer through their context, as often as they like', () => {
    // An arrow function would not get the call's context as `this`.
    rpc.define('count', function (this: RpcCallContext, { to = 1 }) {
      for (let n = 1; n <= to; n++) this.setResult(n);
      this.warn(`counted to ${to}`);
    });
    rpc.call('a', 'count', { to: 2 });
    rpc.call(7, 'count');
    expect(results).toEqual([
      ['a', 1],
      ['a', 2],
      [7, 1],
    ]);
    expect(log.warn).toHaveBeenCalledWith('count', 'counted to 2');
  });

  // Two of these names exist on plain objects by inheritance, and must not pass for procedures.
  it.each(['unknown', 'constructor', '__proto__'])('named %s are not found', (name) => {
    rpc.call('a', name);
    expect(results).toEqual([]);
    const message = `Target procedure not found: ${name}`;
    expect(log.warn).toHaveBeenCalledExactlyOnceWith('Orvex.rpc.call', message);
  });

  it('let their exceptions through', () => {
    rpc.define('fail', () => {
      throw new Error('failed');
    });
    expect(() => rpc.call('a', 'fail')).toThrow('failed');
  });

  it('wait in their order while calls are held, but for those that never do', async () => {
    rpc.define('fail', () => {
      throw new Error('failed');
    });
    for (const neverWaits of [false, true]) {
      rpc.define(neverWaits ? 'prompt' : 'patient', ({ tell }) => tell(neverWaits), { neverWaits });
    }
    const onError = vi.spyOn(log, 'error').mockReturnValue();
    const told: unknown[] = [];
    const call = (name: string, id: string) =>
      rpc.call(null, name, { tell: () => told.push(`${name} ${id}`) });
    rpc.holdCalls(Promise.reject());
    call('patient', 'a');
    expect(told).toEqual([]);
    // Runs the waiting call at once, before the promise has been dealt with.
    rpc.releaseCalls();
    // A rejection ends the wait too, and the calls held by it then run.
    rpc.holdCalls(Promise.reject());
    expect(told).toEqual(['patient a']);
    // Once it has waited, there is no caller left to throw to, so its exception is logged and
    // `patient c` still runs.
    rpc.call(7, 'fail');
    call('patient', 'c');
    call('prompt', 'd');
    await vi.waitFor(() => expect(told).toEqual(['patient a', 'prompt d', 'patient c']));
    const line = 'Error executing RPC call [callId: 7, procedure: fail]: Error: failed';
    expect(onError).toHaveBeenCalledExactlyOnceWith('Orvex.rpc.call', line);
  });

  it('wait for all that holds them, also for what one of them begins', async () => {
    const told: string[] = [];
    const pass = (time: string) =>
      new Promise<void>((resolve) => setTimeout(resolve)).then(() => void told.push(time));
    rpc.define('tell', ({ text }) => told.push(text));
    // Holds calls again from within the queue, so `b` must also wait for `way`.
    rpc.define('go', () => rpc.holdCalls(pass('way')));
    rpc.holdCalls(pass('first'));
    rpc.call(null, 'tell', { text: 'a' });
    rpc.call(null, 'go');
    rpc.call(null, 'tell', { text: 'b' });
    // Added after the calls, yet they wait for it as well.
    rpc.holdCalls(pass('second'));
    await vi.waitFor(() => expect(told).toEqual(['first', 'second', 'a', 'way', 'b']));
  });

  it('about the next story wait only where another one still needs the open one', async () => {
    const told: string[] = [];
    const pass = (time: string) =>
      new Promise<void>((resolve) => setTimeout(resolve)).then(() => void told.push(time));
    rpc.define('open', ({ id }) => told.push(id), { isAboutNextStory: true });
    rpc.define('look', () => rpc.holdCalls(pass('picture')), { keepsStory: true });
    rpc.define('glance', () => {}, { keepsStory: true });
    // Needs the story but is done at once, so it does not keep the first `open` waiting.
    rpc.call(null, 'glance');
    rpc.holdCalls(pass('way'));
    // Passes the hold, as no waiting call needs the open story.
    rpc.call(null, 'open', { id: 'a' });
    rpc.call(null, 'look');
    // Waits behind `look`, and also for the picture that `look` begins.
    rpc.call(null, 'open', { id: 'b' });
    await vi.waitFor(() => expect(told).toEqual(['a', 'way', 'picture', 'b']));
  });

  it('stay hidden once they are, and are replaced when defined again', () => {
    const answer = (value: string) =>
      function (this: RpcCallContext) {
        this.setResult(value);
      };
    const define = () => {
      rpc.define('secret', answer('old'));
      throw new Error('half done');
    };
    // The exception passes through, and hiding ends with it: `open`, defined later, is listed.
    expect(() => rpc.hideDefinitions(define)).toThrow('half done');
    rpc.define('private', answer('private'), { hidden: true });
    rpc.define('open', answer('open'));
    // A name once hidden stays hidden when it is defined again without the option.
    rpc.define('secret', answer('new'));
    expect(log.warn).toHaveBeenCalledWith('Orvex.rpc.define', 'Redefining procedure: secret');
    expect(rpc.getProcedures()).toContain('open');
    expect(rpc.getProcedures()).not.toContain('private');
    expect(rpc.getProcedures()).not.toContain('secret');
    rpc.call('a', 'secret');
    expect(results).toEqual([['a', 'new']]);
  });
});

describe('events', () => {
  beforeAll(() =>
    rpc.define('listen', function (this: RpcCallContext, { name, once }) {
      rpc.enableEvent(this, name, once);
    }),
  );

  // With `map`, null is not told at all and 0 arrives as {}. A `once` subscription is used up by
  // the first event even if that gives null, so nothing is told.
  it.each<{ record?: { map?: (value: unknown) => unknown }; once?: boolean; told: unknown[] }>([
    { told: [1, 'x'] },
    { once: true, told: [1] },
    { record: {}, told: [1, 2, 'x'] },
    { record: {}, once: true, told: [1] },
    { record: { map: (value) => (value === 1 ? null : 0) }, told: [{}, {}] },
    { record: { map: (value) => (value === 1 ? null : 0) }, once: true, told: [] },
  ])('go to embedding pages: $record, $once', ({ record, once, told }) => {
    // Fresh names keep the rows apart, since definitions remain.
    const [name, first, second] = [0, 1, 2].map(() => `${Math.random()}` as any);
    const fire: (type: string, payload: unknown) => void = events.fire as any;
    const init = vi.fn();
    rpc.defineEvent(name, record ? { events: [first, second], init, ...record } : first);
    rpc.call('a', 'listen', { name, once });
    fire(first, 1);
    fire(second, 2);
    fire(first, 'x');
    expect(results).toEqual(told.map((value) => ['a', value]));
    expect(init).toHaveBeenCalledTimes(record ? 1 : 0);
  });

  it('are listed behind the one that always exists', () => {
    rpc.defineEvent('named.like.its.own');
    rpc.defineEvent('named.like.its.own');
    expect(log.warn).toHaveBeenCalledWith(
      'Orvex.rpc.defineEvent',
      'Redefining event: named.like.its.own',
    );
    expect(rpc.getEvents()[0]).toBe('orvex.ready');
    expect(rpc.getEvents().filter((name) => name === 'named.like.its.own')).toHaveLength(1);
    rpc.call('b', 'listen', { name: 'constructor' });
    expect(log.warn).toHaveBeenCalledWith(
      'Orvex.rpc.enableEvent',
      'Event: constructor not defined.',
    );
  });
});

it('keeps from results what no window can receive', () => {
  const result = { a: 1, list: [window], element: document.body, event: new Event('x'), window };
  // The array inside is left as it is, window included: only the object's own level is filtered.
  expect(rpc.filterUnsafeProperties(result)).toEqual({ a: 1, list: [window] });
  const list = [document.body];
  expect(rpc.filterUnsafeProperties(list)).toBe(list);
});
