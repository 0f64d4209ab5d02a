/*
 * Runs the procedures against the engine itself. `call` goes through `rpc.call` under a numbered
 * id, and one listener sorts the results into an array for each id, which a test keeps and
 * compares later. Objects, procedures and properties last through all tests, while spies and
 * whatever was added to `Orvex` are removed after each one.
 */
import { Orvex } from '../../engine/orvex';
import { defineEngineProcedures } from './engine-procedures';

const { bookmarks, events, log, media, properties, renderer, rpc, scene } = Orvex;

const answers = new Map<unknown, unknown[]>();
let lastCall = 0;

/** Calls as a page would. The list of answers grows. */
function call(procedure: string, params?: unknown, id: number = ++lastCall): unknown[] {
  // A repeated id keeps its array, so answers to both calls end up in the same list.
  const results = answers.get(id) ?? [];
  answers.set(id, results);
  rpc.call(id, procedure, params);
  return results;
}

beforeAll(() => {
  rpc.onResult((id, value) => answers.get(id)?.push(value));
  defineEngineProcedures();
  for (const objectId of ['male', 'a', 'b']) scene.createObject({ objectId, fmaId: 7 } as never);
  // The id is a model's id, a dash and a name, the form in which `resolveAnatomyIds` looks objects
  // up.
  scene.createObject({ objectId: 'maleAdult_standard-Right_Soleus_22559_ID' } as never);
});
afterEach(() => {
  vi.restoreAllMocks();
  // Added parts are taken away again, so that each test starts with an engine that lacks them.
  delete (Orvex as any).view;
  delete (Orvex as any).actions;
});

describe('the procedures of the engine', () => {
  it('lists only the public ones', () => {
    expect(rpc.getProcedures()).toEqual([
      'camera.path',
      'scene.pickingMode',
      'scene.selectionMode',
    ]);
  });

  it('knows objects by list, by record and by their numbers in anatomy', () => {
    const show = vi.spyOn(scene, 'setEnabledObjects').mockReturnValue();
    // A list switches its objects on, whereas a record says for each one whether it is on or off.
    call('scene.setEnabledObjects', { objectIds: ['a', 'b'], replace: true });
    call('scene.setEnabledObjects', { objectIds: { a: false } });
    call('scene.setEnabledObjects', { fmaIds: { 22559: true } });
    // `toEqual` ignores undefined members, so the `replace` that the last two calls leave out
    // needn't appear.
    expect(show.mock.calls.map(([request]) => request)).toEqual([
      { objects: { a: true, b: true }, replace: true },
      { objects: { a: false } },
      { objects: { 'maleAdult_standard-Right_Soleus_22559_ID': true } },
    ]);
    // `__proto__` is reachable on any plain object, so only a check for own members refuses it.
    // The text is parsed because a literal would set the prototype instead of a member.
    for (const id of ['1', '__proto__']) {
      const fmaIds = JSON.parse(`{"22559":false,"${id}":true}`);
      expect(() => call('scene.setEnabledObjects', { fmaIds })).toThrow(id);
    }
    // Still three: the ids are resolved before the scene is called, so one unknown id keeps the
    // valid 22559 beside it from being applied.
    expect(show).toHaveBeenCalledTimes(3);
  });

  it('describes objects and moves them', () => {
    const error = vi.spyOn(log, 'error').mockReturnValue();
    expect(call('scene.getObjects', { objectId: 'a' })).toEqual([
      [expect.objectContaining({ objectId: 'a', parentObjectId: null, opacity: 1 })],
    ]);
    // The outer list holds the answers and the inner one the objects, so this is one answer that
    // found nothing.
    expect(call('scene.getObjects', { objectId: 'nowhere' })).toEqual([[]]);
    call('scene.setObjectTransform', { objectId: 'nowhere' });
    expect(error).toHaveBeenCalledWith(
      'scene.setObjectTransform',
      "Scene object not found: 'nowhere'",
    );
  });

  it('streams properties from their next value on, and new ones at once', () => {
    // Even false counts as a value that exists, so this subscription waits for a change, while the
    // one to the missing property is answered at once with an empty record.
    properties.set({ known: false });
    const [known, fresh] = ['known', 'fresh'].map((propId) =>
      call('properties.subscribe', { subId: propId, propId }),
    );
    expect(properties.properties['known']).toBe(false);
    call('properties.set', { props: { known: 2, fresh: 3 } });
    call('properties.unsubscribe', { subId: 'known' });
    call('properties.set', { known: 4 });
    // The 4 is missing because the subscription had ended by then.
    expect([known, fresh]).toEqual([[2], [{}, 3]]);
  });

  it('says whether a view has come back, and lets the picture move again', () => {
    const draw = vi.spyOn(renderer, 'enableRender');
    vi.spyOn(log, 'error').mockReturnValue();
    // The first restore succeeds and the second fails, each calling back on the spot, so both
    // answers are there when compared.
    vi.spyOn(bookmarks, 'restore')
      .mockImplementationOnce((_view, done) => done!())
      .mockImplementationOnce((_view, _done, fail) => fail!(new Error('overtaken')));
    expect([call('bookmarks.restore'), call('bookmarks.restore')]).toEqual([[true], [false]]);
    // Drawing must be enabled after the failure as well.
    expect(draw).toHaveBeenCalledTimes(2);
  });

  it('announces what clips do', () => {
    media.load();
    const heard = vi.fn();
    events.on('audio.status', heard);
    expect(call('audio.open', { clipId: 'beat' })).toEqual([true]);
    // Closes a video of the same name, which mustn't be heard as something that happened to the
    // audio clip.
    call('videos.close', { clipId: 'beat' });
    expect(heard.mock.calls).toEqual([[{ clipId: 'beat', status: 'open' }]]);
  });

  it('switches modes silently where another one takes over, and tells of changes once', () => {
    // Each setting fires the event, even if nothing changes, so repeats have to be filtered by the
    // procedures. Highlight starts switched on.
    const mode = (name: string) => ({
      enabled: name === 'highlight',
      setEnabled(enabled: boolean) {
        this.enabled = enabled;
        events.fire(`${name}.toggled`);
      },
    });
    const names = ['dissect', 'annotations', 'highlight', 'xray', 'isolate'];
    const told = call('apiEvents.on', 'scene.selectionModeUpdated');
    // No page has added `view` yet, so the mode can't be found.
    expect(() => call('scene.selectionMode', 'isolate')).toThrow();
    (Orvex as any).view = Object.fromEntries(names.map((name) => [name, mode(name)]));
    call('scene.selectionMode', 'isolate');
    // Without `enable` this toggles. Highlight had been switched off silently, so it comes on, and
    // its event still reads isolate, which was told already. Only switching isolate off then tells
    // of highlight.
    call('highlight.setEnabled');
    call('scene.selectionMode', 'none');
    expect(told).toEqual([
      { selectionMode: 'isolate' },
      { selectionMode: 'highlight' },
      { selectionMode: 'none' },
    ]);
  });

  it('leaves effects and actions to what a page has added', () => {
    const _doAction = vi.fn();
    const effects = { effects: { glow: { enabled: true } }, setEnabled() {}, setParams() {} };
    Object.assign(Orvex, { actions: { _doAction }, view: { effects } });
    expect(call('effects.getEffects')).toEqual([[{ effectId: 'glow', enabled: true }]]);
    call('actions.doAction', { action: 'turn', arguments: [90] });
    // The action's name and its arguments arrive together in one array.
    expect(_doAction).toHaveBeenCalledWith(['turn', [90]]);
  });
});

describe('subscriptions', () => {
  it('to engine events end by the id of their call, on every channel', () => {
    const error = vi.spyOn(log, 'error').mockReturnValue();
    const channel = events.createChannel({ enabled: true });
    // The last argument is the call's own id, under which the subscription is kept.
    const heard = call('events.on', { type: 'x', mask: {}, channel }, 500);
    // The id is still in use, so this one is refused and the first goes on.
    call('events.on', { type: 'y' }, 500);
    const message = "an event is already bound to this ID: '500'";
    expect(error).toHaveBeenCalledWith('events.on', message);
    call('events.fire', { eventName: 'x', params: 1 });
    call('events.on', { type: 'x', mask: {}, channel: channel + 1 }, 499);
    const late = call('events.on', { type: 'x' }, 501);
    call('events.off');
    call('events.fire', { eventName: 'x', params: 2 });
    // The first heard 1 before `events.off` and not 2 after it; the late one came after 1 and so
    // heard nothing.
    expect([heard, late]).toEqual([[1], []]);
  });

  it('to the log begin with what it remembers, also while listeners log', () => {
    const heard: unknown[] = [];
    log.messageBuf = [{ message: 'old', level: 'warn' }];
    events.on('log.reporters.r', ({ message }) => {
      heard.push(message);
      // Logs from within the replay of old messages; the echo must arrive once and not start the
      // replay over.
      if (message === 'old') log.debug('echo');
    });
    call('log.createReporter', { id: 'r' });
    // A reporter that exists already doesn't get the old messages a second time.
    call('log.createReporter', { id: 'r' });
    call('log.destroyReporter', { id: 'r' });
    log.debug('late');
    expect(heard).toEqual(['old', 'echo']);
  });
});
