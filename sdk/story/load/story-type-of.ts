import { ExportType } from '../../shell/environment/enums';

/** Modules are named by their path. */
export function storyTypeOf(storyId: string): ExportType {
  return storyId.includes('/') ? ExportType.Module : ExportType.Bookmark;
}
