/*
 * Reads morph files of two binary layouts and makes each a geometry node whose factor follows the
 * timeline of its model. `parseAsset` picks the reader by the first word of the file; both readers
 * deliver keys with one target shape per key, from which `createMorph` makes the node, the box
 * around it and the animation. `init` has to come first, as it makes the library node that holds
 * them. The table of morphs decides which are alive: an animation whose asset is no longer in it
 * moves nothing.
 */
import type { MorphGeometry, Node, NodeConfig } from '../../render/types';
import { addBoundary, createBoundary } from '../core/boundary';
import { log } from '../core/log';
import { utils } from '../core/utils';
import { renderer } from '../renderer/renderer';
import { LeafTimeline } from '../timeline/leaf-timeline';
import { timeline } from '../timeline/timeline';
import type { Boundary } from '../types';
import { BlockReader, createDecodeMatrix, readPositionDecode } from './block-reader';
import { findBoundary } from './mesh-boundary';
import { MorphAnimation } from './morph-animation';

export interface MorphAsset {
  type: 'morph';
  morphGeometry: MorphGeometry;
  /** Around all targets. */
  boundary: Boundary;
  center: [x: number, y: number, z: number];
  /**
   * One for each target, in the order of the keys; undefined when the file has no decode block, as
   * with the plain layout.
   */
  positionTranslates?: Float32Array[];
  positionScales?: Float32Array[];
  /** The timeline that moves it. */
  leaf: LeafTimeline;
}

interface MorphConfig {
  morphGeometry: NodeConfig;
  positionTranslates?: Float32Array[];
  positionScales?: Float32Array[];
}

/**
 * The first word of a file in the plain layout; a file with any other is read as quantized.
 */
const PLAIN = 17;
const PLAIN_HEADER_SIZE = 44;

let libraryNode: Node;

/** Shapes that a mesh passes through as time goes on. */
export const morphs = {
  Animation: MorphAnimation,
  morphs: Object.create(null) as Record<string, MorphAsset>,

  init(): void {
    const config = { type: 'library', data: 'Morphs library' };
    libraryNode = renderer.getLibraryRoot().addNode(config)!;
  },

  // Calls back before it returns. A file that can not be read throws from here, and `done` is not
  // called.
  parseAsset(assetId: string, bytes: ArrayBuffer, done: (asset: MorphAsset) => void): void {
    const isPlain = new DataView(bytes).getUint32(0, true) === PLAIN;
    done(morphs.createMorph(assetId, isPlain ? readPlain(bytes) : readQuantized(bytes)));
  },

  findMorph(assetId: string): MorphAsset | null {
    return morphs.morphs[assetId] ?? null;
  },

  /** The morph moves with the timeline of its model. */
  createMorph(assetId: string, config: MorphConfig): MorphAsset {
    const existing = morphs.morphs[assetId];
    if (existing) {
      log.warn('Orvex.assets.morphs.createMorph', `Morph already loaded: ${assetId}`);
      // The config just read is dropped; the node already in use stays the one for this id.
      return existing;
    }
    // The first key is the factor unless the config brings one of its own, as the config is spread
    // after it. The type comes last, so that a file can not change it.
    const node = libraryNode.addNode({
      factor: config.morphGeometry['keys'][0],
      ...config.morphGeometry,
      type: 'morphGeometry',
    }) as MorphGeometry;
    // The box is measured on the targets of the finished node, so a refused morph already has one,
    // which must be destroyed or it would stay in the library without a record.
    const boundary = findBoundaryOfAll(node);
    if (!boundary) {
      node.destroy();
      throw new Error('Vertices out of reach');
    }
    const { xmin, ymin, zmin, xmax, ymax, zmax } = boundary;
    const [model] = assetId.split('/');
    const asset: MorphAsset = {
      type: 'morph',
      morphGeometry: node,
      boundary,
      center: [(xmin + xmax) / 2, (ymin + ymax) / 2, (zmin + zmax) / 2],
      positionTranslates: config.positionTranslates,
      positionScales: config.positionScales,
      leaf: timeline.leafTimelines[model] ?? new LeafTimeline(model),
    };
    // Has to come before `animate`, which may update at once: its callback ignores an asset that
    // is not in the table.
    morphs.morphs[assetId] = asset;
    animate(assetId, asset, config.morphGeometry['keys']);
    return asset;
  },

  /** Without an id, all of them. */
  destroyAsset(assetId?: string): void {
    if (!assetId) return morphs.reset();
    const asset = morphs.morphs[assetId];
    if (!asset) {
      return log.warn('Orvex.assets.morphs.destroyMorph', `Morph not found: ${assetId}`);
    }
    asset.leaf.release(assetId);
    asset.morphGeometry.destroy();
    delete morphs.morphs[assetId];
  },

  reset(): void {
    for (const assetId of Object.keys(morphs.morphs)) morphs.destroyAsset(assetId);
  },
};

function animate(assetId: string, asset: MorphAsset, keys: number[]): void {
  const animation = new MorphAnimation();
  // The keys serve as times: with keys 0, 5 and 10 the span runs from 0 to 10.
  animation.addMorph(keys[0], keys.at(-1)!, (factor) => {
    // Compares the asset itself, not just the id, since another morph may have been loaded under
    // the same id after this one was destroyed.
    if (morphs.morphs[assetId] === asset) asset.morphGeometry.setFactor(factor);
  });
  // Until this call the first and last time are null, so it comes before a timeline gets the
  // animation.
  animation.calculateTimeFrame();
  timeline.addAnimation(assetId, animation);
  asset.leaf.addAnimation(assetId, animation);
  // Time may stand still.
  if (asset.leaf.time !== null) animation.update({}, asset.leaf.time);
}

function readPlain(bytes: ArrayBuffer): MorphConfig {
  const header = new Uint32Array(bytes, 0, PLAIN_HEADER_SIZE / 4);
  // The sizes stand in the order of the blocks. An id of 6 bytes puts the text of the keys at 44 +
  // 6 = 50.
  const [, idSize, keysSize, positionsSize, normalsSize, skippedSize, uvSize] = header;
  const start = PLAIN_HEADER_SIZE + idSize;
  // The keys come first because their number says into how many shares each later block is cut.
  const keys = checkKeys(utils.atoj(bytes, start, keysSize));
  const reader = new BlockReader(bytes, start + keysSize);
  const positions = reader.takeShares(Float32Array, positionsSize, keys.length);
  const normals = reader.takeShares(Float32Array, normalsSize, keys.length);
  // The reader goes through the file from front to back, so a block that is not used must still be
  // passed over, or the next one would be read from the wrong place.
  reader.offset += skippedSize;
  const uvs = reader.takeShares(Float32Array, uvSize, keys.length);
  // Spreading undefined adds nothing, so a target has no member for a block that is not there.
  const targets = keys.map((_, index) => ({
    ...(positions && { positions: positions[index] }),
    ...(normals && { normals: normals[index] }),
    ...(uvs && { uvs: uvs[index] }),
  }));
  return { morphGeometry: { keys, targets } };
}

function readQuantized(bytes: ArrayBuffer): MorphConfig {
  const header = new DataView(bytes);
  const word = (offset: number) => header.getUint32(offset, true);
  // With 36 in the word at 12, 6 in the word at 4 and 100 in the word at 8, the JSON text runs
  // from 42 to 142, and the blocks follow it.
  const start = word(12) + word(4);
  const morphGeometry: NodeConfig = utils.atoj(bytes, start, word(8));
  const { length: count } = checkKeys(morphGeometry['keys']);
  const reader = new BlockReader(bytes, start + word(8));
  const decodeSize = header.getUint16(32, true);
  // Decodes, positions and normals are taken in the order in which they lie in the file; changing
  // the order of these calls would mix them up.
  const decodes = reader.takeShares(Float32Array, decodeSize, count)?.map(readPositionDecode);
  const positions = reader.takeShares(Uint16Array, word(20), count);
  const normals = reader.takeShares(Int8Array, word(24), count);
  // Replaces any targets that the JSON text itself may bring.
  morphGeometry['targets'] = Array.from({ length: count }, (_, index) => ({
    ...(decodes && {
      positionDecodeMat: createDecodeMatrix(decodes[index].translate, decodes[index].scale),
    }),
    ...(positions && { positions: positions[index] }),
    ...(normals && { normals: normals[index] }),
  }));
  return {
    morphGeometry,
    positionTranslates: decodes?.map(({ translate }) => translate),
    positionScales: decodes?.map(({ scale }) => scale),
  };
}

/** To the render library, a morph without two shapes is a fatal error, which one bad file must not cause. */
function checkKeys(keys: unknown): number[] {
  // `Number.isFinite` converts nothing, so the text "5" is refused like NaN or null.
  const isRow = Array.isArray(keys) && keys.length > 1 && keys.every(Number.isFinite);
  if (!isRow) throw new Error('Two keys or more expected');
  return keys;
}

/** Null when a shape has a vertex that is none. A morph of nothing but normals has an empty box. */
function findBoundaryOfAll(node: MorphGeometry): Boundary | null {
  const box = createBoundary();
  for (const { positions, positionDecodeMat } of node.getTargets() ?? []) {
    // `findBoundary` gives null for a shape without vertices too, which would condemn the whole
    // morph.
    if (!positions) continue;
    // Quantized positions are whole numbers; the box is right only with the matrix that puts them
    // in their place.
    const shape = findBoundary(positions, positionDecodeMat);
    if (!shape) return null;
    addBoundary(box, shape);
  }
  return box;
}
