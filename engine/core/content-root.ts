import { properties } from './properties';

/** What the paths of all content begin with: a folder of the host app, or the place of the viewer on its server. */
export function getBaseDirectory(): string {
  const { localBaseDirectory = '/' } = globalThis;
  const isLocal = localBaseDirectory && localBaseDirectory !== '/';
  return isLocal ? localBaseDirectory : (properties.properties['root'] ?? '/');
}

export function getContentRoot(): string {
  return `${getBaseDirectory()}content/`;
}
