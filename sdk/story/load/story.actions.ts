/*
 * Messages that carry a story from its id to the screen, and later changes to its record. They
 * hold data only; NGXS finds the handlers by the static `type`, so two classes must not share one
 * string. Opening runs from the request through `LoadSuccess` and `BuildStoryInEngine` to
 * `OrvexReadySDK`, after which chunk requests and their successes take turns. `LoadFail` takes the
 * place of what would have followed.
 */
import { ExportType } from '../../shell/environment/enums';
import { ModuleRecord } from './module-record';
import { LoadChunk } from './story.model';

// The road of a story, step by step.

export class SetIncomingStoryId {
  static readonly type = '[Story] Set Incoming Story Id';
  constructor(
    readonly id: string | null,
    readonly type: ExportType | null,
    /** Also when this story is the one that is open. */
    readonly reset = false,
  ) {}
}

/**
 * With 'en', the default, `StoryService.getStory` asks for no translation.
 */
export class LoadCurrentStory {
  static readonly type = '[Story] Load Current Story';
  constructor(
    readonly id: string,
    readonly type: ExportType,
    readonly lang = 'en',
    readonly preview = false,
  ) {}
}

export class LoadSuccess {
  static readonly type = '[Story] Load Success';
  constructor(
    readonly story: ModuleRecord,
    readonly id: string,
    readonly type: ExportType,
  ) {}
}

export class LoadFail {
  static readonly type = '[Story] Load Fail';
  constructor(
    readonly id: string,
    readonly type: ExportType,
    /** It may be there, but the server or the way to it isn't. */
    readonly isOutOfReach = false,
  ) {}
}

/**
 * `chapterIdx` counts from 0 and names the chapter whose assets load first: with 2, chapters a, b,
 * c, d load as c, a, b, d.
 */
export class BuildStoryInEngine {
  static readonly type = '[Story] Build Story In Engine From Story Model';
  constructor(
    readonly id: string,
    readonly story: ModuleRecord,
    readonly type: ExportType,
    readonly chapterIdx?: number,
  ) {}
}

/** All that the app knows of the new story is in its place. */
export class OrvexReadySDK {
  static readonly type = '[Story] Orvex Ready (SDK)';
}

/** The models of all chapters are there. */
export class OrvexReadyWeb {
  static readonly type = '[Story] Orvex Ready (Web)';
}

/**
 * Names no chunk, as the order may change until the moment of loading. It is also sent after the
 * last chunk, when nothing remains.
 */
export class LoadStoryChunk {
  static readonly type = '[Story] Load Story Chunk';
}

export class LoadStoryChunkSuccess {
  static readonly type = '[Story] Load Story Chunk Success';
  constructor(readonly chunk: LoadChunk) {}
}

/**
 * Brings a chapter to the front of those that remain. One that has already loaded is not queued
 * again.
 */
export class ReorderLoadChunks {
  static readonly type = '[Story] Reorder Load Chunks';
  constructor(readonly chapterId: string) {}
}

export class Clear {
  static readonly type = '[Story] Clear';
}

// Another story joins the open one.

export class Import {
  /**
   * The open story keeps its id and type. A failure reaches whoever dispatched this, and leaves
   * the open chapters as they were.
   */
  static readonly type = '[Story] Import';
  constructor(
    readonly id: string,
    readonly type: ExportType,
    readonly lang = 'en',
  ) {}
}

export class ImportSuccess {
  static readonly type = '[Story] Import Success';
  constructor(
    readonly story: ModuleRecord,
    readonly id: string,
    readonly type: ExportType,
  ) {}
}

export class MergeBridgeModuleSuccess {
  static readonly type = '[Story] Merge Bridge Module Success';
  constructor(readonly story: ModuleRecord) {}
}

// Changes to the record.

export class ReplaceStory {
  static readonly type = '[Story] Replace the Story';
  constructor(readonly story: ModuleRecord) {}
}

export class SetStoryId {
  static readonly type = '[Story] Set the Story ID';
  constructor(readonly id: string) {}
}

export class SetStoryText {
  static readonly type = '[Story] Set Story Text';
  constructor(readonly displayName: string) {}
}

export class SetStoryTags {
  static readonly type = '[Story] Set Story Tags';
  constructor(readonly tags: string[]) {}
}

export class SetStoryLightLibs {
  static readonly type = '[Story] Set Story Light Libs';
  constructor(readonly lightLibs: string[]) {}
}

export class SynchronizeChapters {
  static readonly type = '[Story] Synchronize Chapters';
}
