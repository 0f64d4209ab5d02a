import { events } from '../core/events';
import { utils } from '../core/utils';
import { assets } from './assets';
import { isContentId } from './content-id';

declare global {
  /** Before every path of content: "/" or nothing while there is no local content folder. */
  var localBaseDirectory: string | undefined;
  /** Whether assets come only from the local folder. */
  var localContentOnly: boolean | undefined;
  /** Whether what the local folder lacks is missing for good. */
  var sdkOffline: boolean | undefined;
  /** Set by hosts whose files need a suffix. */
  var requiresFileExtensions: unknown;
}

/** Where a geometry lies in its block file. */
interface BlockEntry {
  block: string;
  offlen: [offset: number, length: number];
}
type BlockItem = [assetId: string, entry: BlockEntry];

let indexesWaiting = 0;

/**
 * Content from a local folder: a module's transforms and geometries are read ahead, many to a file. Whoever attaches
 * the module's assets waits until nothing is `loading` and `blocksWaiting` is 0.
 */
export const unpackAssets = {
  blocksWaiting: 0,
  loading: false,
  transformJson: false,
  geometryJson: false,

  load(): void {
    events.on('scene.setBaseDirectory', (directory: string) => {
      globalThis.localBaseDirectory = directory;
    });
    events.on('native.setSdkOffline', (offline: unknown) => {
      globalThis.sdkOffline = offline === true;
      // What the host's cache lacked was only out of reach.
      assets.forgetMissing();
    });
    events.on('modules.fetch.start', (payload: string | { moduleId: string }) => {
      unpackAssets.fetchModule(typeof payload === 'string' ? payload : payload.moduleId);
    });
  },

  /** Reads the module's packed assets ahead, when there is a local folder. */
  fetchModule(moduleId: string): void {
    // What the last package lacked may be in this one, or at the server.
    if (globalThis.localContentOnly) assets.forgetMissing();
    globalThis.localBaseDirectory ||= '/';
    globalThis.localContentOnly = globalThis.localBaseDirectory !== '/';
    if (!globalThis.localContentOnly || !isContentId(moduleId)) return;

    unpackAssets.transformJson = false;
    unpackAssets.geometryJson = false;
    unpackAssets.loading = true;
    indexesWaiting++;
    readTransforms(`${globalThis.localBaseDirectory}transforms/modules/${moduleId}.json`);
    readBlocks(`${globalThis.localBaseDirectory}blocks/geometry/modules/${moduleId}/`);
  },
};

function readTransforms(url: string): void {
  utils.getText(
    url,
    (text) => {
      unpackAssets.transformJson = true;
      const transforms = parse<Record<string, { asset: unknown }>>(text, url);
      for (const [assetId, entry] of Object.entries(transforms)) {
        if (entry?.asset) preload(assetId, entry);
      }
    },
    () => reportMissing(url),
  );
}

/** However it ends, `loading` is cleared and every block that was asked for is counted off once. */
function readBlocks(folder: string): void {
  const url = `${folder}index.json`;
  const finish = (blocks: Map<string, BlockItem[]>) => {
    unpackAssets.blocksWaiting += blocks.size;
    unpackAssets.loading = --indexesWaiting > 0;
    for (const [block, items] of blocks) readBlock(folder + block, items);
  };
  utils.getText(
    url,
    (text) => {
      unpackAssets.geometryJson = true;
      finish(groupByBlock(parse(text, url)));
    },
    () => {
      reportMissing(url);
      finish(new Map());
    },
  );
}

function groupByBlock(index: Record<string, BlockEntry>): Map<string, BlockItem[]> {
  const blocks = new Map<string, BlockItem[]>();
  for (const item of Object.entries(index)) {
    const { block, offlen } = item[1] ?? {};
    if (!block || !Array.isArray(offlen)) continue;
    const items = blocks.get(block);
    if (items) items.push(item);
    else blocks.set(block, [item]);
  }
  return blocks;
}

/** What the block lacks is left to be read from a file of its own. */
function readBlock(url: string, items: BlockItem[]): void {
  utils.getBinary(
    url,
    (bytes) => {
      unpackAssets.blocksWaiting--;
      for (const [assetId, { offlen }] of items) {
        const [offset, length] = offlen;
        const asset = bytes.slice(offset, offset + length);
        if (asset.byteLength === length) preload(assetId, asset);
      }
    },
    () => {
      unpackAssets.blocksWaiting--;
      reportMissing(url);
    },
  );
}

function preload(assetId: string, entry: unknown): void {
  const isTaken = assets.loadedAssets[assetId] === 'LOADING' || assets.assetUseCounts[assetId];
  if (!isTaken) assets.loadedAssets[assetId] = entry;
}

/** An unreadable file holds nothing. */
function parse<T extends object>(text: string, url: string): T {
  try {
    return Object(JSON.parse(text));
  } catch {
    reportMissing(url);
    return {} as T;
  }
}

function reportMissing(url: string): void {
  console.error(`error getting ${url}`);
}
