import { namespace } from './namespace';

/** How long loading took, in milliseconds, and how much it brought, in compressed bytes. */
export const stats = {
  trackingDownloadSize: false,
  jsonDownloadTotal: 0,
  geometryDownloadTotal: 0,
  textureDownloadTotal: 0,
  jsonDownloadSizes: {} as Record<string, number>,
  geometryDownloadSizes: {} as Record<string, number>,
  textureDownloadSizes: {} as Record<string, number>,
  loadSequence: {
    startTime: 0,
    moduleRequest: 0,
    moduleLoaded: 0,
    assetsRequested: 0,
    assetsLoaded: 0,
    texturesRequested: 0,
    texturesLoaded: 0,
  },
  loadTimes: {
    preModule: 0,
    moduleDownload: 0,
    preAsset: 0,
    assetDownload: 0,
    preTexture: 0,
    textureDownload: 0,
  },

  load(): void {
    stats.loadSequence.startTime = namespace.timer.now();
  },

  /** Sizes can be measured only where the page brings a deflater. */
  trackDownloadSize(): void {
    if ((globalThis as any).pako) stats.trackingDownloadSize = true;
  },
};
