import { StateToken } from '@ngxs/store';
import { ExportType } from '../../shell/environment/enums';
import { ModuleRecord } from './module-record';

/** Which story: its id means something only together with its kind. */
export interface StoryInfo {
  id?: string | null;
  type?: ExportType | null;
}

/** A step of loading: the assets of one chapter. */
export interface LoadChunk {
  /** Absent, as the story and the chapter, when a single object is loaded. */
  chunkId?: string;
  /** Also the id of the engine's module. */
  storyId?: string;
  chapterId?: string;
  /** Ids of what the chapter shows. */
  objects: string[];
  assetTypes: string[];
  activate: boolean;
  /** What the chapter is ready for once the assets are there. */
  readyState: { model: boolean; animation: boolean };
}

/** How a story is loaded. Only the chapter that comes first is ever a choice. */
export interface StoryLoadConfig {
  targetChapterId: string;
  chapterAssetBundle: boolean;
  targetChapterConfig: {
    global: {
      clipping: boolean;
      graph: boolean;
      camera: boolean;
      properties: boolean;
      transparencyMode: boolean;
      postprocess: boolean;
    };
    static: { labels: boolean };
    dynamic: { timeline: boolean; particles: boolean };
  };
  sortBy: 'chapter';
}

/** The story that is open, and how far its assets have come. */
export interface StoryStateModel {
  /** Asked for, and not built yet. */
  incoming: StoryInfo;
  storyId?: string;
  storyType?: ExportType;
  /** The engine reads the same record. */
  story?: ModuleRecord;
  loadingChunk: LoadChunk | null;
  loadChunks: LoadChunk[];
  /** In the order in which they will load. The one that loads now is still among them. */
  loadChunksRemaining: LoadChunk[];
}

export const STORY = new StateToken<StoryStateModel>('story');

export const storyDefaults: StoryStateModel = {
  incoming: { id: undefined, type: undefined },
  storyId: undefined,
  storyType: undefined,
  story: undefined,
  loadingChunk: null,
  loadChunks: [],
  loadChunksRemaining: [],
};
