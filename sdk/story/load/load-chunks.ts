import { EngineChapter } from '../../engine-bridge/engine-types';
import { makeId } from '../../shell/ids/make-id';
import { LoadChunk, StoryLoadConfig } from './story.model';

const OBJECT_ASSETS = ['material', 'geometry', 'transform', 'tweens', 'morph'];
const CHAPTER_ASSETS = [...OBJECT_ASSETS, 'reflections', 'lights'];

/** In the order of the story. */
export function getEngineChapters(storyId: string): EngineChapter[] {
  return Orvex.timeline.rootTimelines[storyId]?._chapters ?? [];
}

/** -1 when the story hasn't been built, or has no such chapter. */
export function getChapterIndex(storyId: string, chapterId: string): number {
  return getEngineChapters(storyId).findIndex(({ id }) => id === chapterId);
}

export function getLoadConfig(storyId: string, chapterIndex = 0): StoryLoadConfig {
  return {
    targetChapterId: getEngineChapters(storyId)[chapterIndex].id,
    chapterAssetBundle: true,
    targetChapterConfig: {
      global: {
        clipping: true,
        graph: true,
        camera: true,
        properties: true,
        transparencyMode: true,
        postprocess: true,
      },
      static: { labels: true },
      dynamic: { timeline: true, particles: true },
    },
    sortBy: 'chapter',
  };
}

/** The steps in which a built story loads. */
export function getStoryLoadChunks(storyId: string, config: StoryLoadConfig): LoadChunk[] {
  const chunks = getOnDemandLoadChunks(storyId, config);
  return chunks.map((chunk) => ({ ...chunk, chunkId: makeId('chunk') }));
}

/** One for each chapter: the target's first, the others in the order of the story. */
export function getOnDemandLoadChunks(storyId: string, config: StoryLoadConfig): LoadChunk[] {
  const chunks = getEngineChapters(storyId).flatMap((chapter) =>
    getChapterLoadChunks(storyId, chapter),
  );
  return putChapterFirst(chunks, config.targetChapterId);
}

export function getChapterLoadChunks(storyId: string, chapter: EngineChapter): LoadChunk[] {
  return [
    {
      storyId,
      chapterId: chapter.id,
      objects: getShownObjectsFromChapter(chapter),
      assetTypes: CHAPTER_ASSETS,
      activate: false,
      readyState: { model: true, animation: true },
    },
  ];
}

/** The groups and objects that the chapter itself names. */
export function getShownObjectsFromChapter({ synchronization = {} }: EngineChapter): string[] {
  return Object.keys(synchronization).filter((id) => synchronization[id]['shown'] === true);
}

/** Loads an object whatever the story. */
export function createLoadObjectChunk(objectId: string): LoadChunk {
  return {
    objects: [objectId],
    assetTypes: OBJECT_ASSETS,
    activate: false,
    readyState: { model: true, animation: true },
  };
}

/** All others keep their order. */
export function putChapterFirst(chunks: LoadChunk[], id: string): LoadChunk[] {
  const isFirst = ({ chapterId }: LoadChunk) => chapterId === id;
  return [...chunks.filter(isFirst), ...chunks.filter((chunk) => !isFirst(chunk))];
}
