import { answerAll, finishOnce } from '../core/answer';
import { events } from '../core/events';
import { log } from '../core/log';
import { mobile } from '../core/mobile';
import { namespace } from '../core/namespace';
import { stats } from '../core/stats';
import { utils } from '../core/utils';
import { renderer } from '../renderer/renderer';
import { isContentId } from './content-id';
import { geometries } from './geometries';
import { materials } from './materials';
import { morphs } from './morphs';
import { reflections } from './reflections';
import { server, type AssetCallback } from './server';

export type AssetType = 'geometry' | 'material' | 'morph' | 'transform';

/** Turns the data of one asset type into assets. */
export interface AssetReader {
  /** `done` gets the asset, or null when the data can't be read; it is always called. */
  parseAsset(assetId: string, data: any, done: (asset: ParsedAsset | null) => void): void;
  destroyAsset(assetId: string): void;
}

export interface ParsedAsset {
  type: AssetType;
}

/** Puts the contents of one kind of asset library where the engine finds them. */
export interface LibraryReader {
  parseLibrary(libraryId: string, data: any, config: unknown, done: () => void): void;
  unloadLibrary?(libraryId: string): void;
}

/** A request for an asset that isn't there yet. */
interface Waiting {
  type: AssetType;
  callback: AssetCallback;
}

const LOADING = 'LOADING';

/** Readers that aren't named by the plural of what they read. */
const READERS: Record<string, string> = {
  geometry: 'geometries',
  audio: 'audio',
  videos: 'video',
  animation: 'tweens',
};

const waiting = new Map<string, Waiting[]>();
/** Whoever has read a library. Those of different kinds may share an id, and then also their uses. */
const libraryReaders = new Map<string, Set<LibraryReader>>();
const missingLibraries = new Set<string>();
let receivedAssets = 0;
let lastPercentage = 0;
/** A native app may show the viewer of a plain web server, which refuses files. */
let isHostWithoutCache = false;

/** The one door to content: fetches every asset once, counts its uses and destroys it after the last. */
export const assets = {
  /** By id: the asset, "LOADING", null when there is none, or data read ahead from a local folder. */
  loadedAssets: Object.create(null) as Record<string, any>,
  nullAssets: Object.create(null) as Record<string, true>,
  assetUseCounts: Object.create(null) as Record<string, number>,
  libUseCounts: Object.create(null) as Record<string, number>,
  /** How many assets the current batch has asked for. */
  requestedAssets: 0,

  init(): void {
    server.init();
    geometries.init();
    materials.init();
    morphs.init();
    reflections.init();
  },

  /** Calls back exactly once, with the asset or null. Each asset given counts as one use, but for transforms. */
  getAsset(assetId: string, type: AssetType, callback: AssetCallback = () => {}): void {
    if (assets.nullAssets[assetId] || !isContentId(assetId)) return callback(null);
    const entry = assets.loadedAssets[assetId];
    const request = { type, callback };
    if (entry === LOADING) {
      waiting.get(assetId)!.push(request);
    } else if (!entry) {
      startLoading(assetId, request);
      fetchAsset(assetId, type);
    } else if (type !== getType(entry)) {
      handOut(assetId, getType(entry), entry, [request]);
    } else if (type === 'transform') {
      countRequested();
      // What was read ahead is there at once. Received before the next is asked for, each would be a batch of its own.
      queueMicrotask(() => countReceived(assetId, type));
      handOut(assetId, type, entry.asset, [request]);
    } else if (entry instanceof ArrayBuffer) {
      startLoading(assetId, request);
      queueMicrotask(() => deliver(assetId, type, entry));
    } else {
      handOut(assetId, type, entry, [request]);
    }
  },

  /** Fetches what will soon be asked for, while other things are done. */
  readAhead(assetIds: Partial<Record<string, string[]>>): void {
    if (!isLocal()) server.readAhead(assetIds);
  },

  /** Gives back one use. */
  putAsset(assetId: string): void {
    if (!assets.assetUseCounts[assetId]) return;
    if (--assets.assetUseCounts[assetId] > 0) return;
    const { type } = assets.loadedAssets[assetId] as ParsedAsset;
    findReader<AssetReader>(type)!.destroyAsset(assetId);
    delete assets.loadedAssets[assetId];
    delete assets.assetUseCounts[assetId];
  },

  /** Calls back when the library can be used, and also when there is no such library. */
  getAssetLibrary(
    kind: string,
    folder: string,
    libraryId: string,
    fileName: string,
    config: unknown,
    done: () => void,
  ): void {
    const nameOfMissing = `${kind} ${libraryId}`;
    if (missingLibraries.has(nameOfMissing)) return done();
    if (useLibraryAgain(kind, libraryId)) return done();
    server.getAssetLibrary(folder, libraryId, fileName, (data) => {
      if (!data) missingLibraries.add(nameOfMissing);
      if (!data || data === server.TIMEOUT) return done();
      const isPlayable = kind !== 'animation' || data.format !== 'binary';
      if (!isPlayable || useLibraryAgain(kind, libraryId)) return done();
      const reader = findReader<LibraryReader>(kind);
      if (!reader) {
        log.error('Orvex.assets.getAssetLibrary', `Unknown asset library type: ${kind}`);
        return done();
      }
      finishOnce<boolean>(
        (parsed) => reader.parseLibrary(libraryId, data, config, () => parsed(true)),
        (error) => {
          log.error('Orvex.assets.getAssetLibrary', `${libraryId}: ${error.message}`);
          return false;
        },
        (isUsable) => {
          if (isUsable) {
            assets.libUseCounts[libraryId] = (assets.libUseCounts[libraryId] ?? 0) + 1;
            libraryReaders.set(libraryId, (libraryReaders.get(libraryId) ?? new Set()).add(reader));
          }
          done();
        },
      );
    });
  },

  putAssetLibrary(libraryId: string): void {
    if (!assets.libUseCounts[libraryId]) return;
    if (--assets.libUseCounts[libraryId] > 0) return;
    delete assets.libUseCounts[libraryId];
    for (const reader of libraryReaders.get(libraryId)!) reader.unloadLibrary?.(libraryId);
    libraryReaders.delete(libraryId);
  },

  /** Lets everything be asked for again that wasn't there. */
  forgetMissing(): void {
    assets.nullAssets = Object.create(null);
    missingLibraries.clear();
  },

  /** Opens a batch; it ends when everything that was asked for has been answered. */
  assetLoadStart(): void {
    events.fire('assets.load.start');
    const { loadSequence, loadTimes } = stats;
    loadSequence.assetsRequested = namespace.timer.now();
    loadTimes.preAsset = loadSequence.assetsRequested - loadSequence.startTime;
    lastPercentage = 0;
  },
};

/** Data that was read ahead from a local folder has none: the bytes of a geometry, or the record of a transform. */
function getType(entry: any): AssetType {
  if (entry instanceof ArrayBuffer) return 'geometry';
  return entry.type ?? 'transform';
}

function startLoading(assetId: string, request: Waiting): void {
  countRequested();
  assets.loadedAssets[assetId] = LOADING;
  waiting.set(assetId, [request]);
}

function findReader<Reader>(name: string): Reader | undefined {
  return (assets as Record<string, any>)[READERS[name] ?? `${name}s`];
}

function useLibraryAgain(kind: string, libraryId: string): boolean {
  const isRead = libraryReaders.get(libraryId)?.has(findReader<LibraryReader>(kind)!);
  if (!isRead) return false;
  assets.libUseCounts[libraryId]++;
  return true;
}

function isLocal(): boolean {
  return !!(globalThis.localContentOnly || mobile.iOS || mobile.android);
}

function fetchAsset(assetId: string, type: AssetType): void {
  if (isLocal()) readLocally(assetId, type);
  else server.getAsset(type, assetId, (data) => deliver(assetId, type, data));
}

/** Reads the asset from the local folder. What a host's cache lacks comes from the server, and goes to the cache. */
function readLocally(assetId: string, type: AssetType): void {
  globalThis.sdkOffline ??= false;
  const { localContentOnly, localBaseDirectory = '/' } = globalThis;
  const file = localContentOnly
    ? assetId.replaceAll('|', '/').replaceAll(':', ';') + (type === 'transform' ? '' : '.qva')
    : assetId;
  const url = `${localBaseDirectory}assets/${file}`;
  const onMissing = () => {
    if (localContentOnly || globalThis.sdkOffline) return deliver(assetId, type, null);
    server.getAsset(type, assetId, (data) => {
      if (data && data !== server.TIMEOUT) storeAtHost(assetId, data);
      deliver(assetId, type, data);
    });
  };
  if (isBinary(type)) {
    utils.getBinary(url, (bytes) => deliver(assetId, type, bytes), onMissing);
  } else {
    utils.getText(url, (text) => deliver(assetId, type, parseLocal(assetId, text)), onMissing);
  }
}

function parseLocal(assetId: string, text: string): unknown {
  try {
    const data = JSON.parse(text);
    return globalThis.localContentOnly ? data.asset : data;
  } catch (error) {
    reportUnreadable(assetId, error as Error);
    return null;
  }
}

/** Once one has been refused, people shall not pay for sending the others. */
function storeAtHost(assetId: string, data: unknown): void {
  if (isHostWithoutCache) return;
  const body = data instanceof ArrayBuffer ? data : JSON.stringify(data);
  fetch(`/assets/${assetId}`, { method: 'PUT', body })
    .then(({ status }) => (isHostWithoutCache ||= status >= 400))
    .catch(() => {});
}

function isBinary(type: AssetType): boolean {
  return type === 'geometry' || type === 'morph';
}

function deliver(assetId: string, type: AssetType, data: any): void {
  countReceived(assetId, type);
  if (!data || data === server.TIMEOUT) {
    if (data !== server.TIMEOUT) assets.nullAssets[assetId] = true;
    settle(assetId, type, null);
  } else if (type === 'transform') {
    settle(assetId, type, data);
  } else {
    finishOnce<ParsedAsset | null>(
      (done) => findReader<AssetReader>(type)!.parseAsset(assetId, data, done),
      (error) => {
        reportUnreadable(assetId, error);
        return null;
      },
      (asset) => {
        if (!asset) assets.nullAssets[assetId] = true;
        settle(assetId, type, asset);
      },
    );
  }
}

/** Answers everybody who waits for the asset. Transforms aren't kept. */
function settle(assetId: string, type: AssetType, asset: any): void {
  const requests = waiting.get(assetId) ?? [];
  waiting.delete(assetId);
  if (type === 'transform') delete assets.loadedAssets[assetId];
  else assets.loadedAssets[assetId] = asset;
  handOut(assetId, type, asset, requests);
}

/** Only one asset is kept under an id: a request for one of another type is answered with null. */
function handOut(assetId: string, type: AssetType, asset: any, requests: Waiting[]): void {
  const isWanted = (request: Waiting) => request.type === type;
  const uses = requests.filter(isWanted).length;
  // Counted before anyone is called, who may give the asset back at once.
  if (asset && type !== 'transform' && uses) {
    assets.assetUseCounts[assetId] = (assets.assetUseCounts[assetId] ?? 0) + uses;
  }
  for (const request of requests) {
    if (!isWanted(request)) log.error('Orvex.assets', `Not a ${request.type}: ${assetId}`);
    answerAll([request.callback], isWanted(request) ? asset : null);
  }
}

function countRequested(): void {
  if (!assets.requestedAssets) assets.assetLoadStart();
  assets.requestedAssets++;
}

function countReceived(assetId: string, assetType: AssetType): void {
  receivedAssets++;
  const { requestedAssets } = assets;
  const percentage = Math.floor((receivedAssets / requestedAssets) * 100);
  if (percentage !== lastPercentage) {
    lastPercentage = percentage;
    events.fire('assets.load.progress', { assetId, assetType, requestedAssets, receivedAssets });
  }
  if (receivedAssets < requestedAssets) return;
  // First, since a listener may open the next batch.
  assets.requestedAssets = 0;
  receivedAssets = 0;
  events.fire('assets.load.finish');
  const { loadSequence, loadTimes } = stats;
  loadSequence.assetsLoaded = namespace.timer.now();
  loadTimes.assetDownload = loadSequence.assetsLoaded - loadSequence.assetsRequested;
  renderer.resetFrameThrottling();
}

function reportUnreadable(assetId: string, error: Error): void {
  log.error('Orvex.assets', `Error parsing asset: ${assetId} - ${error.message}`);
}
