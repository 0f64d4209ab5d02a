/*
 * Tests how assets and libraries are fetched once, shared, counted and released, with the server,
 * the geometry reader and the file getters replaced by mocks. Requests that reach the mocked
 * server land in `open`, where a test answers them by hand, and what callers receive lands in
 * `answers`. All tests work on one shared state of caches, missing marks and batch counters, so
 * fresh ids and the closing of leftover requests keep them apart. The tests of local content also
 * change globals, which have to be put back after each.
 */
import { Orvex } from '../orvex';
import type { AssetType } from './assets';

const { assets, events, log, utils } = Orvex;
const { server, geometries, lights } = assets;

/** What the server was asked for, and hasn't answered yet. */
let open: { type: string; id: string; answer: (data: unknown) => void }[];
/**
 * Kept apart from `open`, which a test may leave partly unanswered. An open request would keep its
 * batch from ending, and the counts would run on into the next test.
 */
const unanswered = new Set<(data: unknown) => void>();
let answers: unknown[];
let batch = 0;

/** Ids of assets that no other test has met. */
const id = (name: string) => `m${batch}/${name}`;
const ask = (name: string, type: AssetType = 'geometry') =>
  assets.getAsset(id(name), type, (asset) => answers.push(asset));

beforeEach(() => {
  // Loaded and missing assets stay recorded between tests, so a repeated id could be answered from
  // an earlier test without any request.
  batch++;
  open = [];
  answers = [];
  vi.spyOn(log, 'error').mockImplementation(() => {});
  vi.spyOn(server, 'getAsset').mockImplementation((type, assetId, answer) => {
    unanswered.add(answer);
    // `delete` is true only the first time, so answering a request twice reaches the engine once.
    open.push({ type, id: assetId, answer: (data) => unanswered.delete(answer) && answer(data) });
  });
  vi.spyOn(geometries, 'parseAsset').mockImplementation((assetId, data, done) =>
    done({ type: 'geometry', assetId, data } as any),
  );
  vi.spyOn(geometries, 'destroyAsset').mockImplementation(() => {});
});
afterEach(() => {
  // Null settles the request, so the batch can finish and the counters return to zero.
  for (const answer of unanswered) answer(null);
  unanswered.clear();
  vi.restoreAllMocks();
});

describe('assets', () => {
  it('fetches an asset once for all, and destroys it after the last use', () => {
    for (let caller = 0; caller < 3; caller++) ask('heart');
    // Nothing is counted before the asset arrives, so giving it back now has no effect and all
    // three callers still hold a use afterwards.
    assets.putAsset(id('heart'));
    expect(open.length).toBe(1);
    open[0].answer('bytes');
    expect(answers.length).toBe(3);
    expect(new Set(answers).size).toBe(1);
    assets.putAsset(id('heart'));
    assets.putAsset(id('heart'));
    expect(geometries.destroyAsset).not.toHaveBeenCalled();
    assets.putAsset(id('heart'));
    // Three uses were counted: two puts left one, the third destroyed the asset, and this fourth
    // finds no count and does nothing.
    assets.putAsset(id('heart'));
    expect(geometries.destroyAsset).toHaveBeenCalledOnce();
    ask('heart');
    expect(open.length).toBe(2);
  });

  it('keeps an asset that one caller gives back at once, and another has yet to get', () => {
    // Both uses are counted before the first callback runs. Its put takes the count from 2 to 1,
    // so the asset survives for the second caller.
    assets.getAsset(id('heart'), 'geometry', () => assets.putAsset(id('heart')));
    ask('heart');
    open[0].answer('bytes');
    expect(geometries.destroyAsset).not.toHaveBeenCalled();
    expect(assets.loadedAssets[id('heart')]).toBe(answers[0]);
  });

  it('takes a failing callback for no fault of the asset', () => {
    assets.getAsset(id('heart'), 'geometry', () => {
      throw new Error('no');
    });
    ask('heart');
    open[0].answer('bytes');
    // Served from the cache, which shows that the thrown error neither marked the asset as missing
    // nor dropped it.
    ask('heart');
    expect(answers[0]).toBeTruthy();
    expect(answers[1]).toBe(answers[0]);
  });

  // Null marks the id as missing, so the second ask makes no request. A timeout leaves no mark, so
  // the server is asked again.
  it.each([
    ['what is missing', null, 1],
    ['what the server kept silent about', server.TIMEOUT, 2],
  ])('asks for %s %s, in all %d times', (_, reply, requestCount) => {
    ask('heart');
    open[0].answer(reply);
    ask('heart');
    expect(open.length).toBe(requestCount);
    expect(answers[0]).toBe(null);
  });

  it('answers only with assets of the type that was asked for', () => {
    ask('heart');
    // Joins the waiting list of the geometry. When that arrives, this request gets null and adds
    // no use, so the count ends at 1.
    ask('heart', 'material');
    open[0].answer('bytes');
    ask('heart', 'material');
    expect(answers).toEqual([expect.objectContaining({ type: 'geometry' }), null, null]);
    expect(assets.assetUseCounts[id('heart')]).toBe(1);
  });

  it('fetches transforms each time, and counts no uses', () => {
    for (const place of [{ x: 1 }, { x: 2 }]) {
      // A transform leaves the cache as soon as it is settled, so the second round makes a new
      // request and gets the new place.
      ask('place', 'transform');
      open.at(-1)!.answer(place);
    }
    expect(answers).toEqual([{ x: 1 }, { x: 2 }]);
    expect(assets.assetUseCounts[id('place')]).toBe(undefined);
  });

  it('tells how far a batch has come, whole percent by whole percent', () => {
    const heard: unknown[] = [];
    const hear = ({ receivedAssets }: any) => heard.push(receivedAssets);
    const onFinish = () => heard.push('finish');
    events.on('assets.load.progress', hear);
    events.on('assets.load.finish', onFinish);
    // Asks from within the finish event, which works because both counters are reset before it
    // fires: the request opens a batch of its own.
    events.once('assets.load.finish', () => ask('next'));
    for (let i = 0; i < 250; i++) ask(`part${i}`);
    // The copy holds just the first batch. Its last answer adds the request for "next" to `open`,
    // which must stay unanswered for now.
    for (const { answer } of open.slice(0, 250)) answer('bytes');
    // One of 250 is 0.4 percent, which rounds down to 0 and isn't told. The third makes 1.2, so 1
    // percent, and the fifth makes 2. That gives 100 steps and one finish, 101 in all.
    expect([heard[0], heard[1], heard.length]).toEqual([3, 5, 101]);
    open.at(-1)!.answer('bytes');
    expect(heard.slice(-3)).toEqual(['finish', 1, 'finish']);
    events.off('assets.load.progress', hear);
    events.off('assets.load.finish', onFinish);
  });
});

const unreadable = {
  get lights(): never {
    throw new Error('no');
  },
};

describe('asset libraries', () => {
  const done = vi.fn();
  const getLibrary = (kind = 'light') =>
    assets.getAssetLibrary(kind, 'lights', id('studio'), 'outline', {}, done);
  let library: any;

  beforeEach(() => {
    done.mockClear();
    library = { lights: [] };
    // Reads `library` at the time of the call, so a test can change the reply between two
    // requests.
    vi.spyOn(server, 'getAssetLibrary').mockImplementation((_folder, _id, _file, answer) =>
      answer(library),
    );
  });

  it('are read once, and leave after the last use', () => {
    const unload = vi.spyOn(lights, 'unloadLibrary');
    getLibrary();
    getLibrary();
    expect(server.getAssetLibrary).toHaveBeenCalledOnce();
    assets.putAssetLibrary(id('studio'));
    expect(unload).not.toHaveBeenCalled();
    assets.putAssetLibrary(id('studio'));
    assets.putAssetLibrary(id('studio'));
    expect(unload).toHaveBeenCalledOnce();
    expect(done).toHaveBeenCalledTimes(2);
  });

  it('of different kinds may share an id', () => {
    const readers = [lights, assets.tweens];
    const parsers = readers.map((reader) => vi.spyOn(reader, 'parseLibrary'));
    const unloaders = readers.map((reader) => vi.spyOn(reader, 'unloadLibrary'));
    // All three uses go into one count under the shared id. The second light finds its reader
    // registered, so each parser runs once.
    for (const kind of ['light', 'animation', 'light']) getLibrary(kind);
    for (const parse of parsers) expect(parse).toHaveBeenCalledOnce();
    for (let use = 0; use < 3; use++) {
      // Also checked when a single use is left: neither kind may be unloaded before the count
      // reaches zero.
      for (const unload of unloaders) expect(unload).not.toHaveBeenCalled();
      assets.putAssetLibrary(id('studio'));
    }
    for (const unload of unloaders) expect(unload).toHaveBeenCalledOnce();

    batch++;
    // A library is marked as missing by kind and id together, so the missing light must not stop
    // the animation from being fetched.
    library = null;
    getLibrary('light');
    library = { tweens: {} };
    getLibrary('animation');
    expect(parsers[1]).toHaveBeenCalledTimes(2);
  });

  // Just the missing library is remembered, hence one request. The other cases leave neither a
  // mark nor a use, so each call asks the server anew.
  it.each([
    ['is missing', 'light', null, 1],
    ['is out of reach', 'light', server.TIMEOUT, 2],
    ['is of no known kind', 'smell', {}, 2],
    ['is made for other players', 'animation', { format: 'binary' }, 2],
    ['can not be read', 'light', unreadable, 2],
  ])('don’t keep anyone waiting when one %s', (_, kind, data, requestCount) => {
    library = data;
    getLibrary(kind);
    getLibrary(kind);
    expect(done).toHaveBeenCalledTimes(2);
    expect(server.getAssetLibrary).toHaveBeenCalledTimes(requestCount);
    expect(assets.libUseCounts[id('studio')]).toBe(undefined);
  });
});

describe('local content', () => {
  /** By path in the folder. What isn't there fails. */
  let folder: Record<string, any>;
  let requests: string[];

  beforeEach(() => {
    requests = [];
    folder = {};
    events.fire('scene.setBaseDirectory', 'pack/');
    // Calls back before it returns, so files are read without waiting; what the tests await is the
    // engine's own microtasks.
    const get = (url: string, onSuccess: (data: any) => void, onFailure?: (e: any) => void) => {
      requests.push(url);
      if (url in folder) onSuccess(folder[url]);
      else onFailure!(new Error(url));
    };
    vi.spyOn(utils, 'getText').mockImplementation(get);
    vi.spyOn(utils, 'getBinary').mockImplementation(get);
    vi.spyOn(console, 'error').mockImplementation(() => {});
  });
  // Restoring the mocks doesn't touch these globals, and left as they are they would send the
  // requests of later tests to the local folder.
  afterEach(() => {
    globalThis.localBaseDirectory = undefined;
    globalThis.localContentOnly = false;
  });

  const fetchModule = () => events.fire('modules.fetch.start', { moduleId: 'a/b' });
  const BLOCKS = 'pack/blocks/geometry/modules/a/b/';

  it('reads the assets of a module ahead, many to a file', async () => {
    folder['pack/transforms/modules/a/b.json'] = JSON.stringify({ [id('place')]: { asset: 'P' } });
    folder[`${BLOCKS}index.json`] = JSON.stringify({
      [id('heart')]: { block: 'first', offlen: [0, 2] },
      [id('liver')]: { block: 'first', offlen: [2, 3] },
      [id('beyond')]: { block: 'first', offlen: [4, 3] },
    });
    folder[`${BLOCKS}first`] = Uint8Array.of(1, 2, 3, 4, 5).buffer;
    fetchModule();
    // Drops the requests for the module's own files, so that the checks below see just what the
    // asks cause.
    requests = [];
    for (const name of ['heart', 'liver']) ask(name);
    ask('place', 'transform');
    ask('place', 'transform');
    await null;
    const bytes = (...values: number[]) => Uint8Array.from(values).buffer;
    // Transforms are handed out at once, but read-ahead bytes in a microtask, so both places come
    // first. With `offlen` as start and length, [2, 3] gives bytes 3, 4, 5.
    expect(answers).toMatchObject(['P', 'P', { data: bytes(1, 2) }, { data: bytes(3, 4, 5) }]);
    expect(requests).toEqual([]);
    // Its range [4, 3] would end at 7 in a block of 5 bytes, so it wasn't read ahead and comes
    // from its own file.
    ask('beyond');
    expect(requests).toEqual([`pack/assets/${id('beyond')}.qva`]);
    assets.putAsset(id('heart'));
    expect(geometries.destroyAsset).toHaveBeenCalledOnce();
  });

  it('makes one batch of what is asked for together, however much a module holds', async () => {
    const block = 'first';
    folder['pack/transforms/modules/a/b.json'] = JSON.stringify({ [id('place')]: { asset: 'P' } });
    folder[`${BLOCKS}index.json`] = JSON.stringify({
      [id('heart')]: { block, offlen: [0, 1] },
      [id('liver')]: { block, offlen: [1, 1] },
      [id('unused')]: { block, offlen: [2, 1] },
    });
    folder[BLOCKS + block] = new ArrayBuffer(3);
    const heard: unknown[] = [];
    const hear = ({ receivedAssets, requestedAssets }: any) =>
      heard.push(`${receivedAssets}/${requestedAssets}`);
    const onFinish = () => heard.push('finish');
    events.on('assets.load.progress', hear);
    events.on('assets.load.finish', onFinish);
    fetchModule();
    ask('heart');
    ask('place', 'transform');
    ask('liver');
    await null;
    events.off('assets.load.progress', hear);
    events.off('assets.load.finish', onFinish);
    // The total is 3 although the module holds four entries: "unused" was never asked for.
    expect(heard).toEqual(['1/3', '2/3', '3/3', 'finish']);
  });

  it.each([
    ['the next package', 'next/'],
    ['the server', '/'],
  ])('asks %s for what a package lacked', (_, directory) => {
    const getLibrary = vi.spyOn(server, 'getAssetLibrary');
    getLibrary.mockImplementation((_folder, _id, _file, answer) => answer(null));
    const askForAll = () => {
      fetchModule();
      ask('heart');
      assets.getAssetLibrary('light', 'lights', id('studio'), 'outline', {}, () => {});
    };
    askForAll();
    // Has to clear the missing marks, or the second round would get null without looking anywhere.
    events.fire('scene.setBaseDirectory', directory);
    folder[`next/assets/${id('heart')}.qva`] = 'bytes';
    askForAll();
    for (const { answer } of open) answer('bytes');
    expect(answers).toEqual([null, expect.objectContaining({ data: 'bytes' })]);
    expect(getLibrary).toHaveBeenCalledTimes(2);
  });

  it('leaves an asset alone that is in use when its module is read again', async () => {
    folder[`${BLOCKS}index.json`] = JSON.stringify({
      [id('heart')]: { block: 'first', offlen: [0, 2] },
    });
    folder[`${BLOCKS}first`] = new ArrayBuffer(2);
    fetchModule();
    ask('heart');
    await null;
    fetchModule();
    ask('heart');
    expect(answers[0]).toBeTruthy();
    expect(answers[1]).toBe(answers[0]);
  });

  it.each([
    ['no index', undefined],
    ['an empty index', '{}'],
    ['a broken index', '{'],
    ['an index of nothing', '{"a/b":null}'],
    ['a missing block', '{"a/b":{"block":"first","offlen":[0,2]}}'],
  ])('doesn’t hold up a module with %s', (_, index) => {
    if (index) folder[`${BLOCKS}index.json`] = index;
    fetchModule();
    expect([Orvex.unpackAssets.loading, Orvex.unpackAssets.blocksWaiting]).toEqual([false, 0]);
    expect(globalThis.localContentOnly).toBe(true);
  });

  it('answers a caller whose transform is asked for again meanwhile', async () => {
    const transforms = { [id('place')]: { asset: 'P' } };
    folder['pack/transforms/modules/a/b.json'] = JSON.stringify(transforms);
    fetchModule();
    events.once('assets.load.finish', () => ask('place', 'transform'));
    ask('place', 'transform');
    await null;
    expect(answers).toEqual(['P', 'P']);
  });

  it('reads other assets from files of their own, and never asks the server', () => {
    fetchModule();
    folder[`pack/assets/${id('a/b;c')}.qva`] = 'bytes';
    folder[`pack/assets/${id('skin')}.qva`] = '{"asset":';
    folder[`pack/assets/${id('place')}`] = '{"asset":"P"}';
    ask('a|b:c');
    ask('skin', 'material');
    ask('place', 'transform');
    ask('missing');
    expect(answers).toEqual([expect.objectContaining({ data: 'bytes' }), null, 'P', null]);
    expect(open).toEqual([]);
  });

  it('fills the cache of a mobile host from the server, until the host refuses', async () => {
    // The string doesn't take the host offline, unlike the boolean in the next test: the server is
    // still asked below.
    events.fire('native.setSdkOffline', 'true');
    const put = vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response());
    vi.spyOn(Orvex.mobile, 'iOS', 'get').mockReturnValue(true);
    ask('heart');
    open[0].answer('bytes');
    expect(put).toHaveBeenCalledWith(`/assets/${id('heart')}`, { method: 'PUT', body: '"bytes"' });
    put.mockResolvedValue(new Response(null, { status: 405 }));
    for (const [index, name] of ['lungs', 'kidneys'].entries()) {
      ask(name);
      open[index + 1].answer('bytes');
      // Lets the reply to the PUT be handled, so the refusal for "lungs" is known before "kidneys"
      // arrives. Nothing resets that refusal, so a later test in the same run sees no PUT.
      await new Promise((resolve) => setTimeout(resolve));
    }
    expect(put).toHaveBeenCalledTimes(2);
  });

  it('asks the server for what the cache of an offline host lacked, once that is online', () => {
    vi.spyOn(Orvex.mobile, 'iOS', 'get').mockReturnValue(true);
    events.fire('native.setSdkOffline', true);
    // Offline, the lacking asset is answered with null and marked as missing, so going online must
    // clear that mark for the next ask to reach the server.
    ask('liver');
    expect(answers).toEqual([null]);
    expect(open).toEqual([]);
    events.fire('native.setSdkOffline', false);
    ask('liver');
    expect(open.length).toBe(1);
  });
});
