/**
 * Keeps one promise for each address, so callers who ask while a script is loading, or after,
 * share its single tag.
 */
const loads = new Map<string, Promise<void>>();

/** Loads a script of another maker, once. */
export function loadVendorScript(address: string): Promise<void> {
  const load =
    loads.get(address) ??
    new Promise<void>((resolve, reject) => {
      const script = document.createElement('script');
      script.src = address;
      script.onload = () => resolve();
      script.onerror = () => {
        // A failed load is forgotten, so the next call tries again.
        loads.delete(address);
        script.remove();
        reject(new Error(`No answer: ${address}`));
      };
      document.head.append(script);
    });
  loads.set(address, load);
  return load;
}
