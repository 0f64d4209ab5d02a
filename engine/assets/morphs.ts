import { vec3 } from 'gl-matrix';
import type { MorphGeometry, Node, NodeConfig } from '../../render/types';
import { addPoint, createBoundary } from '../core/boundary';
import { log } from '../core/log';
import { math } from '../core/math';
import { utils } from '../core/utils';
import { renderer } from '../renderer/renderer';
import { LeafTimeline } from '../timeline/leaf-timeline';
import { timeline } from '../timeline/timeline';
import type { Boundary } from '../types';
import { BlockReader, createDecodeMatrix, readPositionDecode } from './block-reader';
import { MorphAnimation } from './morph-animation';

export interface MorphAsset {
  type: 'morph';
  morphGeometry: MorphGeometry;
  /** Around all targets. */
  boundary: Boundary;
  center: [x: number, y: number, z: number];
  positionTranslates?: Float32Array[];
  positionScales?: Float32Array[];
}

interface MorphConfig {
  morphGeometry: NodeConfig;
  positionTranslates?: Float32Array[];
  positionScales?: Float32Array[];
}

const PLAIN = 17;
const PLAIN_HEADER_SIZE = 44;

const point = vec3.create(); // scratch
let libraryNode: Node;

/** Shapes that a mesh passes through as time goes on. */
export const morphs = {
  Animation: MorphAnimation,
  morphs: Object.create(null) as Record<string, MorphAsset>,

  init(): void {
    const config = { type: 'library', data: 'Morphs library' };
    libraryNode = renderer.getLibraryRoot().addNode(config)!;
  },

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
      return existing;
    }
    const node = libraryNode.addNode({
      ...config.morphGeometry,
      type: 'morphGeometry',
    }) as MorphGeometry;
    const boundary = findBoundary(node);
    const { xmin, ymin, zmin, xmax, ymax, zmax } = boundary;
    const asset: MorphAsset = {
      type: 'morph',
      morphGeometry: node,
      boundary,
      center: [(xmin + xmax) / 2, (ymin + ymax) / 2, (zmin + zmax) / 2],
      positionTranslates: config.positionTranslates,
      positionScales: config.positionScales,
    };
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
    asset.morphGeometry.destroy();
    delete morphs.morphs[assetId];
  },

  reset(): void {
    for (const assetId of Object.keys(morphs.morphs)) morphs.destroyAsset(assetId);
  },
};

/** The animation outlives the morph. */
function animate(assetId: string, asset: MorphAsset, keys: number[]): void {
  const animation = new MorphAnimation();
  animation.addMorph(keys[0], keys.at(-1)!, (factor) => {
    if (morphs.morphs[assetId] === asset) asset.morphGeometry.setFactor(factor);
  });
  animation.calculateTimeFrame();
  timeline.addAnimation(assetId, animation);
  const [model] = assetId.split('/');
  const leaf = timeline.leafTimelines[model] ?? new LeafTimeline(model);
  leaf.addAnimation(assetId, animation);
}

function readPlain(bytes: ArrayBuffer): MorphConfig {
  const header = new Uint32Array(bytes, 0, PLAIN_HEADER_SIZE / 4);
  const [, idSize, keysSize, positionsSize, normalsSize, skippedSize, uvSize] = header;
  const start = PLAIN_HEADER_SIZE + idSize;
  const keys = checkKeys(utils.atoj(bytes, start, keysSize));
  const reader = new BlockReader(bytes, start + keysSize);
  const positions = reader.takeShares(Float32Array, positionsSize, keys.length);
  const normals = reader.takeShares(Float32Array, normalsSize, keys.length);
  reader.offset += skippedSize;
  const uvs = reader.takeShares(Float32Array, uvSize, keys.length);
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
  const start = word(12) + word(4);
  const morphGeometry: NodeConfig = utils.atoj(bytes, start, word(8));
  const { length: count } = checkKeys(morphGeometry['keys']);
  const reader = new BlockReader(bytes, start + word(8));
  const decodeSize = header.getUint16(32, true);
  const decodes = reader.takeShares(Float32Array, decodeSize, count)?.map(readPositionDecode);
  const positions = reader.takeShares(Uint16Array, word(20), count);
  const normals = reader.takeShares(Int8Array, word(24), count);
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
  const isRow = Array.isArray(keys) && keys.length > 1 && keys.every(Number.isFinite);
  if (!isRow) throw new Error('Two keys or more expected');
  return keys;
}

function findBoundary(node: MorphGeometry): Boundary {
  const box = createBoundary();
  for (const { positions = [], positionDecodeMat } of node.getTargets() ?? []) {
    for (let i = 0; i + 2 < positions.length; i += 3) {
      vec3.set(point, positions[i], positions[i + 1], positions[i + 2]);
      if (positionDecodeMat) math.decompressPosition(point, point, positionDecodeMat);
      addPoint(box, point[0], point[1], point[2]);
    }
  }
  return box;
}
