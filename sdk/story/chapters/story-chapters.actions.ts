/*
 * Declares the messages by which the app changes the list of chapters, the selection and the
 * members of single chapters. The classes have no behaviour: a static `type` tells NGXS which
 * handler of `StoryChaptersState` to run, and the readonly constructor parameters are what that
 * handler reads. Most name their chapter by id, while selecting, duplicating and removing take the
 * chapter itself. A few are shorthands whose handlers dispatch another action from here, such as
 * `NextChapter`, which ends in `SelectChapter`.
 */
import { CameraRecord, ClippingPlane } from '../../engine-bridge/engine-types';
import { GradientBackground } from '../../shell/colors/gradient-background';
import { PatchGroup, StatePatch } from '../../shell/undo/undo.model';
import { ContentBlock } from './content-block';
import {
  ChapterCamera,
  ChapterMediaEntry,
  ChapterReadyState,
  ChapterTransition,
  ChapterUI,
  LegendEntry,
  StoryChapter,
  TimelineMapEntry,
  TimelineMapUpdate,
} from './story-chapter';

// Which chapter shows. `NextChapter` and `PreviousChapter` go from the chapter that the engine shows.

export class NextChapter {
  /**
   * NGXS finds handlers by this string and not by the class, so two actions with the same string
   * would run each other's handlers.
   */
  static readonly type = '[Story Chapter] Next Chapter';
}

/**
 * At the first chapter it selects that chapter again. When the engine's chapter isn't in the list,
 * nothing is selected.
 */
export class PreviousChapter {
  static readonly type = '[Story Chapter] Previous Chapter';
}

export class FirstChapter {
  static readonly type = '[Story Chapter] First Chapter';
}

/**
 * On an empty list the index becomes -1, no chapter is found and the selection stays.
 */
export class LastChapter {
  static readonly type = '[Story Chapter] Last Chapter';
}

/**
 * Null or undefined changes nothing, so a lookup that found no chapter can be passed on unchecked.
 */
export class SelectChapter {
  static readonly type = '[Story Chapter] Select Chapter';
  constructor(readonly chapter?: StoryChapter | null) {}
}

/** Only that: the chapter doesn't count as viewed, and the selection of objects stays. */
export class SelectChapterById {
  static readonly type = '[Story Chapter] Select Chapter by chapter id';
  constructor(readonly chapterId: string) {}
}

// The list of chapters.

export class SetChapters {
  /**
   * Replaces the list but not the selection or the viewed ids; `Reset` clears those.
   */
  static readonly type = '[Story Chapter] Set Chapters';
  constructor(readonly chapters: StoryChapter[]) {}
}

/**
 * `currentIndex` counts in the list from which the chapter has already been taken out. Indexes
 * outside the list are moved to its nearest end.
 */
export class ReorderChapters {
  static readonly type = '[Story Chapter] Reorder Chapters';
  constructor(
    readonly previousIndex: number,
    readonly currentIndex: number,
  ) {}
}

/** The new id needs its node state first. */
export class DuplicateChapter {
  static readonly type = '[Story Chapter] Duplicate An Existing Chapter';
  constructor(
    readonly chapter: StoryChapter,
    /** The copy's. */
    readonly chapterId: string,
  ) {}
}

/**
 * Its id decides what is removed from the list, so an outdated copy of the chapter will do. The
 * last remaining chapter stays.
 */
export class RemoveChapter {
  static readonly type = '[Story Chapter] Remove Chapter';
  constructor(readonly chapter: StoryChapter) {}
}

export class Reset {
  static readonly type = '[Story Chapter] Reset';
}

// One chapter's members.

export class ApplyPatch {
  /**
   * Undo steps carry this `type` as their `patchAction` and are replayed as plain objects with
   * `type` and `patches`. A path starts with 'chapters' and the chapter's id, not its index.
   */
  static readonly type = '[Story Chapter] Apply Patch';
  constructor(readonly patches: StatePatch[]) {}
}

/** The only way by which a chapter becomes ready. Members that are left out stay. */
export class SetReadyState {
  static readonly type = '[Story Chapter] Set Readystate';
  constructor(
    readonly chapterId: string | null | undefined,
    readonly readyState: Partial<ChapterReadyState>,
  ) {}
}

export class SetCameraAction {
  static readonly type = '[Story Chapter] Set Chapter Camera Action';
  constructor(
    readonly chapterId: string,
    readonly cameraAction: NonNullable<ChapterCamera['action']>,
  ) {}
}

/**
 * Without `rotationCenter` the chapter keeps the one that it has.
 */
export class RecordCamera {
  static readonly type = '[Story Chapters] Record Camera';
  constructor(
    readonly chapterId: string,
    readonly camera: CameraRecord,
    readonly rotationCenter?: ChapterCamera['rotationCenter'],
  ) {}
}

export class SetChapterUI {
  static readonly type = '[Story Chapter] Set Chapter UI';
  constructor(
    readonly chapterId: string,
    readonly ui: ChapterUI,
  ) {}
}

export class SetChapterInfo {
  static readonly type = '[Story Chapter] Set Chapter Info';
  constructor(
    readonly chapterId: string,
    readonly info: StoryChapter['info'],
  ) {}
}

/**
 * Replaces the whole legend, while `AddToChapterLegend` appends one entry.
 */
export class SetChapterLegend {
  static readonly type = '[Story Chapter] Set Chapter Legend';
  constructor(
    readonly chapterId: string,
    readonly legend: LegendEntry[],
  ) {}
}

export class AddToChapterLegend {
  static readonly type = '[Story Chapter] Add To Chapter Legend';
  constructor(
    readonly chapterId: string,
    readonly legend: LegendEntry,
  ) {}
}

/**
 * The two parts are treated differently: `effects` replaces what was there, while `properties` is
 * merged into the chapter's other properties.
 */
export class SetPostProcessing {
  static readonly type = '[Story Chapter] Set Chapter PostProcessing';
  constructor(
    readonly chapterId: string,
    readonly effects: unknown,
    readonly properties: Record<string, unknown>,
  ) {}
}

/**
 * The transition under the other key stays.
 */
export class SetTransition {
  static readonly type = '[Story Chapter] Set Chapter Transitions';
  constructor(
    readonly chapterId: string,
    readonly transition: ChapterTransition,
    readonly key: 'pre' | 'post',
  ) {}
}

/**
 * Merges into what the chapters have. If one of the ids isn't in the list, none of the chapters
 * change.
 */
export class SetChapterProperties {
  static readonly type = '[Story Chapter] Set Chapter Properties';
  constructor(
    readonly chapterIds: string[],
    readonly properties: Record<string, unknown>,
  ) {}
}

/**
 * A key that a chapter doesn't have is passed over.
 */
export class RemoveChapterProperties {
  static readonly type = '[Story Chapter] Remove Chapter Properties';
  constructor(
    readonly chapterIds: string[],
    /** Their keys. */
    readonly properties: string[],
  ) {}
}

export class SetTransparencyMode {
  static readonly type = '[Story Chapter] Set Chapter Transparency Mode';
  constructor(
    readonly chapterId: string,
    readonly transparencyMode: string,
  ) {}
}

/** Without `record` the change joins the next one that is recorded: a drag is one undo step. */
export class SetClippingPlanes {
  static readonly type = '[Story Chapter] Set Chapter Clipping Planes';
  constructor(
    readonly chapterId: string,
    readonly clips: Record<string, ClippingPlane>,
    readonly enabled: boolean,
    readonly record: boolean,
  ) {}
}

/** Where the layer slider stands. `record` is as for the clipping planes, and `others` belong to the same undo step. */
export class SetVisibilityLayersPosition {
  static readonly type = '[Story Chapters] Set the current visibility layers index and position';
  constructor(
    readonly chapterId: string,
    readonly index: number,
    readonly position: number,
    readonly record: boolean,
    readonly others: PatchGroup = [],
  ) {}
}

export class SetMedia {
  static readonly type = '[Story Chapters] Set the media object';
  constructor(
    readonly chapterId: string,
    readonly media: Record<string, ChapterMediaEntry>,
  ) {}
}

/**
 * The order given here isn't quite the one that is stored, since tickers are moved to the front.
 */
export class SetContentBlocks {
  static readonly type = '[Story Chapters] Set the content blocks';
  constructor(
    readonly chapterId: string,
    readonly contentBlocks: ContentBlock[],
  ) {}
}

/**
 * Changes both the chapter and the engine. The library replaces those that the chapter had.
 */
export class SetLights {
  static readonly type = '[Story Chapters] Set the lights';
  constructor(
    readonly chapterId: string,
    /** Id of the library. */
    readonly lights: string,
  ) {}
}

// Backgrounds.

export class SetChapterBackground {
  static readonly type = '[Story Chapter] Set Chapter Background';
  constructor(
    readonly chapterId: string,
    readonly background: GradientBackground | null,
  ) {}
}

export class SetAllChaptersBackground {
  static readonly type = '[Story Chapter] Set All Chapters Background';
  constructor(readonly background: GradientBackground | null) {}
}

export class ResetSelectedChapterBackground {
  static readonly type = '[Story Chapter] Reset Selected Chapter Background';
}

/**
 * Needs a selected chapter, because the handler passes its id on to `SetChapterBackground`.
 */
export class SetSelectedChapterBackground {
  static readonly type = '[Story Chapter] Set Selected Chapter Background';
  constructor(readonly background: GradientBackground | null) {}
}

// The timeline maps of the models. Those of the engine change through the animation service.

export class AddTimelineMaps {
  /**
   * Appends without comparing ids, so an entry with a known id doesn't replace the older one.
   */
  static readonly type = '[Story Chapters] Add to timelineMap array';
  constructor(
    readonly chapterId: string,
    readonly timelineMaps: TimelineMapEntry[],
  ) {}
}

/**
 * Merges each update into the entry with its id, and `data` into that entry's `data`. Ids that
 * aren't there are passed over.
 */
export class UpdateTimelineMaps {
  static readonly type = '[Story Chapters] Update timelineMap array';
  constructor(
    readonly chapterId: string,
    readonly updates: TimelineMapUpdate[],
  ) {}
}

export class RemoveTimelineMaps {
  static readonly type = '[Story Chapters] Remove from timelineMap array';
  constructor(
    readonly chapterId: string,
    readonly timelineMapIds: string[],
  ) {}
}
