/** Where content lies: on the page's own server, or in a folder of the host. */
export function getContentRoot(): string {
  return `${globalThis.localBaseDirectory || '/'}content/`;
}
