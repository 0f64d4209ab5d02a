/** The engine measures compressed sizes once the page has a deflater. Only content authors need that. */
export async function installDeflater(): Promise<void> {
  const { zlibSync } = await import('fflate');
  Object.assign(globalThis, { pako: { deflate: zlibSync } });
}
