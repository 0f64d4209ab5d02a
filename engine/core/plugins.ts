import type { BookmarkRecord } from '../modules/bookmark-record';

export interface Plugin {
  /** Adds what the plugin remembers to a bookmark. */
  writeBookmark?(bookmark: BookmarkRecord): void;
}

export const plugins: Record<string, Plugin> = {};

export function addPlugin(name: string, plugin: Plugin): void {
  plugins[name] = plugin;
}
