import { environment } from '../environment/environment';

/** Where an element of the page finds what the content service calls "/…": below the viewer's root, or in a local folder. */
export function toContentAddress<T extends string | undefined>(address: T): T | string {
  if (!address?.startsWith('/')) return address;
  const root = environment.offline ? (globalThis.localBaseDirectory ?? '') : environment.root;
  return root + address.slice(1);
}
