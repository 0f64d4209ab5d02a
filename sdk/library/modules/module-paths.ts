/*
 * Turns the path of a module into its address, its folders and its file name, and a value into the
 * text that is sent to the store. The functions keep no state. generateSaveModule builds on
 * parseScenePath and passes on its null, so callers of either have to allow for a path without a
 * folder.
 */
import { environment } from '../../shell/environment/environment';

const MODULES = '/content/modules/';

/** Where a module lies, as far as its path tells. */
export interface ScenePathInfo {
  fullPath: string;
  relativePath: string;
  sceneName: string;
}

export interface SaveModuleInfo {
  id: string;
  name: string;
  primaryCategory: string;
  secondaryCategory: string;
}

/** A path of one step lies nowhere. */
export function parseScenePath(path: string): ScenePathInfo | null {
  const parts = path.split('/');
  if (parts.length < 2) return null;
  return {
    fullPath: `https://${environment.assetDomain}${MODULES}${path}`,
    relativePath: parts.slice(0, -1).join('/'),
    sceneName: parts.at(-1)!,
  };
}

export function generateSaveModule(path: string): SaveModuleInfo | null {
  const scene = parseScenePath(path);
  if (!scene) return null;
  // Folders past the second are dropped, and a missing one becomes '': "demos/heart" gives "demos"
  // and ''.
  const [primaryCategory = '', secondaryCategory = ''] = scene.relativePath.split('/');
  return { id: path, name: scene.sceneName, primaryCategory, secondaryCategory };
}

export function formatModulePath(path: string): string {
  return path.endsWith('.json') ? path : `${path}.json`;
}

export function generateModulePath(primary: string, secondary: string, file: string): string {
  // An empty file stays empty and is filtered out below, so that the path then names a folder.
  const name = file && !file.includes('.json') ? `${file}.json` : file;
  return [primary, secondary, name].filter(Boolean).join('/');
}

/** Standard JSON in plain ASCII. */
export function JSONStringify(value: unknown): string {
  const escape = (unit: string) => `\\u${unit.charCodeAt(0).toString(16).padStart(4, '0')}`;
  return JSON.stringify(value).replace(/[\u007f-\uffff]/g, escape);
}
