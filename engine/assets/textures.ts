import { Plexora } from '../../render/plexora';
import { countdown } from '../core/countdown';
import { stats } from '../core/stats';
import { utils } from '../core/utils';

/** A picture on a surface, as content describes it; once loaded, the configuration of a texture node. */
export interface TextureLayer {
  type?: 'texture';
  src?: string | null;
  uri?: string;
  applyTo?: string;
  blendMode?: string;
  blendFactor?: number;
  preloadColor?: unknown;
  preloadSrc?: string;
  /** Its compressed form has the channels of a normal map in other places. */
  swizzledNormals?: boolean;
  compressedSrc?: string | null;
  containerFormat?: string;
  compressedImage?: ArrayBuffer;
  image?: HTMLImageElement;
}

interface Format {
  extension: string;
  suffix: string;
  container: string;
}

/** The formats that stay compressed on the GPU, best first. */
const FORMATS: Format[] = [
  { extension: 'WEBGL_compressed_texture_s3tc', suffix: '-dxt1.dds', container: 'dds' },
  { extension: 'WEBGL_compressed_texture_pvrtc', suffix: '-pvrtc.pvr', container: 'pvr' },
  { extension: 'WEBGL_compressed_texture_etc1', suffix: '-etc1.pvr', container: 'pvr' },
];
const SWIZZLED_SUFFIX = '-sw-dxt5.dds';

/** Content says "add" where it means "over". */
const BLEND_MODES: Record<string, string> = { add: 'over', hack_add: 'add' };

let supported: Format | null | undefined;

/** Loads the pictures of texture layers. */
export const textures = {
  /** Replaces the layers in the list by loaded ones, and drops those without a picture. */
  load(layers: TextureLayer[] | null | undefined, done: () => void): void {
    if (!layers?.length) return done();
    supported ??= FORMATS.find(({ extension }) => Plexora.checkExtension(extension)) ?? null;
    const onLayer = countdown(layers.length, () => {
      utils.filterInPlace(layers, ({ image, compressedImage }) => image || compressedImage);
      done();
    });
    layers.forEach((layer, index) => {
      layers[index] = readLayer(layer);
    });
    for (const layer of [...layers]) loadLayer(layer, onLayer);
  },
};

function readLayer(layer: TextureLayer): TextureLayer {
  const { src, uri, applyTo, blendMode = '', blendFactor, preloadColor, preloadSrc } = layer;
  const source = src ?? uri ?? '';
  const record: TextureLayer = {
    src: source,
    applyTo,
    blendMode: BLEND_MODES[blendMode] ?? layer.blendMode,
    blendFactor,
    preloadColor,
    preloadSrc,
    swizzledNormals: layer.swizzledNormals ?? false,
    compressedSrc: null,
  };
  if (supported) {
    const isSwizzled =
      supported === FORMATS[0] && applyTo === 'normals' && record.swizzledNormals === true;
    const suffix = isSwizzled ? SWIZZLED_SUFFIX : supported.suffix;
    record.compressedSrc = source.replace(/\.(jpg|jpeg|png)$/, '') + suffix;
    record.containerFormat = supported.container;
  }
  return record;
}

function loadLayer(layer: TextureLayer, done: () => void): void {
  const url = layer.compressedSrc;
  if (!url) return loadPicture(layer, done);
  utils.getBinary(
    url,
    (bytes) => {
      layer.type = 'texture';
      layer.compressedImage = bytes;
      layer.src = null;
      if (stats.trackingDownloadSize) countBytes(url, utils.binaryGzipSize(bytes));
      done();
    },
    () => {
      layer.compressedSrc = null;
      loadPicture(layer, done);
    },
  );
}

function loadPicture(layer: TextureLayer, done: () => void): void {
  const url = layer.src!;
  const image = new Image();
  image.onload = () => {
    layer.type = 'texture';
    layer.image = image;
    done();
  };
  image.onerror = done;
  image.src = url;
  layer.src = null;
  layer.swizzledNormals = false;
  if (stats.trackingDownloadSize) {
    utils.getBinary(url, ({ byteLength }) => countBytes(url, byteLength));
  }
}

function countBytes(url: string, size: number): void {
  stats.textureDownloadSizes[url] = size;
  stats.textureDownloadTotal += size;
}
