/**
 * With it, the engine can measure compressed sizes. Only content authors need that, and begin it themselves with
 * `Orvex.stats.trackDownloadSize()`.
 */
export async function installDeflater(): Promise<void> {
  const { zlibSync } = await import('fflate');
  Object.assign(globalThis, { pako: { deflate: zlibSync } });
}
