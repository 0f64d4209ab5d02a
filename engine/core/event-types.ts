/*
 * Ties the name of each event to the type of its payload, so that the two can be checked against
 * each other; nothing of it exists at run time. The events are grouped by who fires them: the
 * engine, the app, or pages and hosts. `EventPayloads` joins the groups and `EventType` takes the
 * names from it, so an event added to a group is known everywhere. Keys with a pattern stand for
 * whole families of names, such as one for each kind of clip.
 */
import type { ClipRecord, StreamType } from '../media/clips';
import type { BookmarkRecord } from '../modules/bookmark-record';
import type { Module } from '../modules/module';
import type { ModuleRecord } from '../modules/module-record';
import type { PickResult } from '../renderer/pick';
import type { SceneItem } from '../scene/placed-object';
import type { ChapterSummary } from '../timeline/root-timeline';
import type { Point } from '../types';
import type { EngineErrorRecord } from './errors';
import type { LogRecord } from './log';

/** What comes with an event that has nothing to add. */
type Nothing = object | null | true;
type Flags = Record<string, boolean>;

/**
 * The wider module payloads extend this, so a handler that needs only `moduleId` can serve them
 * too. Two events differ: 'modules.fetch.start' may carry a bare string, and 'modules.created'
 * carries the module's record.
 */
interface OfModule {
  moduleId: string;
}
/**
 * 'scene.objectCreated' adds an open record to this, so its other fields are unknown and have to
 * be narrowed before use.
 */
interface OfObject {
  objectId: string;
}
/**
 * `config` may be missing and has no known type, so listeners have to check it first.
 */
interface Configured extends OfModule {
  config?: unknown;
}
/**
 * Start and finish of loading and of unloading share this shape, so a listener can pair them by
 * `moduleId`.
 */
interface ModuleAssets extends OfModule {
  graphNodes: SceneItem[];
  assetTypes: string[];
}
/**
 * Carries the whole view, both while the camera moves and once it rests, so a listener needn't
 * remember the event before.
 */
interface CameraEvent {
  eye: Point;
  look: Point;
  up: Point;
  dist: number;
}
/**
 * The same for `tick` and `cull`, so one function can handle either step of a frame.
 */
interface Tick {
  timeStarted: number;
  timeLast: number;
  timeNow: number;
  tick: number;
}
/** What the timeline does, with the time at which it does. */
export type TimeEvent = `timeline.${
  'played' | 'playing' | 'paused' | 'unpaused' | 'stopped' | 'scrubbed'}`;
/**
 * As only changes are listed, an object that is missing from the update keeps its state and
 * mustn't be taken for hidden.
 */
interface ObjectsShown {
  /** Those that changed. */
  enabledObjectsUpdate: Flags;
  showSelectedObjects?: unknown;
}

/** A reporter is an event that carries the log. */
export type ReporterEvent = `log.reporters.${string}`;

/** What the engine fires. */
interface EngineEvents {
  /**
   * `Nothing` allows an object, null or true, so a listener can't read anything from such a
   * payload.
   */
  loaded: Nothing;
  started: Nothing;
  /**
   * Built by `errors._error` for fatal and other errors alike; the field `fatal` tells them apart.
   */
  error: EngineErrorRecord;
  'init.reset': Nothing;
  'net.error': { id: string; type: string; status?: number; statusText?: string };
  'clients.connected': Nothing;
  'clients.disconnected': Nothing;

  // Every frame, in this order
  frameStart: { frameStart: number; lastFrameStart: number };
  tick: Tick;
  cull: Tick;
  frameEnd: { frameStart: number; frameEnd: number; lastFrameEnd: number };

  'camera.updated': CameraEvent;
  'camera.rested': CameraEvent;
  'canvas.resized': { canvasWidth: number; canvasHeight: number };
  'clip.updated': {
    /**
     * A number here, whereas the clips in `ClipEvents` go by strings, so the two kinds of id never
     * compare as equal with `===`.
     */
    clipId: number;
    progress: number;
    enabled: boolean;
    fade: boolean;
    fadeDistance: number;
  };
  'CrossSections.Reset': Nothing;
  'pick.picked': PickResult;
  'pick.missed': PickResult;

  'scene.objectCreated': OfObject & Record<string, unknown>;
  'scene.objectDestroyed': OfObject;
  'scene.objectRenderable': OfObject;
  'scene.objectShown': OfObject;
  'scene.objectHidden': OfObject;
  'scene.objectsShown': ObjectsShown;
  'scene.objectPropertiesSet': { instructions: unknown };
  'scene.markers.added': { id: string };
  'scene.markers.built': { id: string[] };
  'scene.markers.updated': Nothing;
  'scene.markers.deleted': { id: string };

  'assets.load.start': Nothing;
  'assets.load.progress': {
    assetId: string;
    assetType: string;
    /**
     * Both counts come with each event, so a listener can work out a share without counting: 3
     * received of 12 requested is a quarter.
     */
    requestedAssets: number;
    receivedAssets: number;
  };
  'assets.load.finish': Nothing;
  /** All have come that were late. */
  'assets.textures.finish': Nothing;
  'graph.assetAttach.start': Nothing;
  'graph.assetAttach.progress': {
    assetId: string;
    targetObjects: unknown[];
    assetType: string;
    nullAsset: boolean;
  };
  /** The ids that came, by the kind of asset. */
  'graph.assetAttach.finish': Record<string, string[]>;

  'modules.fetch.start': OfModule | string;
  'modules.fetch.finish': OfModule & { moduleData: ModuleRecord };
  'modules.create.start': OfModule & { moduleData: ModuleRecord };
  'modules.created': ModuleRecord;
  'modules.create.finish': OfModule & { module?: Module };
  'modules.activate.start': Configured;
  'modules.activating': OfModule;
  'modules.activated': OfModule;
  'modules.activate.finish': OfModule;
  'modules.load.start': ModuleAssets;
  'modules.load.finish': ModuleAssets;
  'modules.unload.start': ModuleAssets;
  'modules.unload.finish': ModuleAssets;
  'modules.deactivate.start': Configured;
  'modules.deactivated': OfModule;
  'modules.deactivate.finish': OfModule;
  'modules.destory.start': OfModule;
  'modules.destroy.finish': OfModule;

  'bookmarks.capture': { bookmark: BookmarkRecord };
  'bookmarks.captureObjectStates': { data: BookmarkRecord['objects'] };
  'bookmarks.restoring': Nothing;
  'bookmarks.restored': BookmarkRecord;

  'timeline.completed': Nothing;
  'timeline.timeFrame.updated': { firstTime: number; lastTime: number };
  'timeline.chapters.updated': ChapterSummary[];
  'timeline.chapters.activated': {
    oldChapterIndex: number;
    newChapterIndex: number;
    /**
     * May be null, which isn't the same as 0: test for null itself, or a chapter at time 0 looks
     * as if it had no time.
     */
    time: number | null;
    loop?: boolean;
    branchID?: string;
  };
  'timeline.chapters.activate.start': { chapterId: string; params: unknown };
  'timeline.chapters.initializing': { chapterId: string; params: unknown };
  'timeline.chapters.activate.finish': { chapterId: string };
  'timeline.chapter.deactivate.start': Nothing;
  'timeline.chapter.deactivate.finish': Nothing;
  'Timeline.Loaded': Nothing;
  'Timeline.Empty': Nothing;
  /**
   * The key is the event's name at run time, so a change of spelling here needs the same change
   * wherever it is fired or heard.
   */
  TweenVisibilityUpdate: Flags;

  /**
   * Fits any level without a list of them, at the price of an unknown payload. The prefix differs
   * from that of the reporters, so no name falls under both patterns.
   */
  [level: `_log.${string}`]: unknown;
  [reporter: ReporterEvent]: LogRecord;
}

/**
 * Gives each of the six names, from 'timeline.played' to 'timeline.scrubbed', the same payload. A
 * name added to `TimeEvent` gets it without a change here.
 */
type TimeEvents = Record<TimeEvent, { time: number }>;

/** What the engine tells the page's players, for each kind of clip. */
type ClipEvents = Record<`${StreamType}.clips`, ClipRecord[]> &
  Record<`${StreamType}.status`, { clipId: string; status: string }> &
  Record<`${StreamType}.scrubbed`, { clipId: string; time: number }> &
  Record<`${StreamType}.suggestedClips`, string[]> &
  Record<`${StreamType}.suggestedClipInfo`, object>;

/**
 * Events such as 'labels.picked' name the label by `labelId`, while 'labels.created' and its like
 * carry a `Label`, which has the same kind of id under `id`. A shared handler has to tell them
 * apart.
 */
interface OfLabel {
  labelId: string;
}
/** The app's own record. */
interface Label {
  /**
   * The app's records may hold more, but code typed by this sees only the id.
   */
  id: string;
}

/** What the app fires, and hosts listen to. */
interface AppEvents {
  'orvex.ready': Nothing;
  'orvex.error': EngineErrorRecord;
  'orvex.canvasResized': Nothing;
  'orvex.progress': { progress: number };
  'module.interactive': Nothing;
  'scene.ready': Nothing;
  'scene.loaded': Nothing;
  'scene.picked': PickResult;
  'scene.restored': Nothing;
  'scene.objectsSelected': { selectedObjectsUpdate: Flags };
  'scene.xrayEnabled': Nothing;
  'scene.xrayDisabled': Nothing;
  'timeline.chapterTransition': Nothing;

  'annotations.created': Label;
  'annotations.destroyed': Label;
  'annotations.shown': Nothing;
  'annotations.hidden': Nothing;
  'hotspots.entered': Label;
  'hotspots.left': Label;
  'hotspots.picked': Label;
  'hotspots.displayUpdated': Label;
  'hotspots.positionUpdated': Label;
  'labels.created': Label;
  'labels.updated': Label;
  'labels.destroyed': Label;
  'labels.chapterInfo': Label[];
  'labels.shown': OfLabel;
  'labels.hidden': OfLabel;
  'labels.entered': OfLabel;
  'labels.left': OfLabel;
  'labels.picked': OfLabel;
  'labels.moved': OfLabel;
  'labels.enabled': Nothing;
  'labels.disabled': Nothing;

  'quiz.entered': Nothing;
  'quiz.exited': Nothing;
  'quiz.questionLoaded': { id: string };
  'quiz.answerSelected': { questionId: string; answerId: unknown };
  'quiz.answerSubmitted': { questionId: string; answer: unknown };
  'quiz.completed': Nothing;

  'native.share': { type: string; value: unknown };
  'native.deleteData': Nothing;
  'native.googleSignUp': Nothing;
  'native.debugMessage': unknown;
}

/** What pages and hosts fire through the API, and the engine listens to. */
interface HostEvents {
  'scene.setBaseDirectory': string;
  'native.setSdkOffline': unknown;
  /** A mode that the page has brought along. */
  [mode: `${string}.toggled`]: Nothing;
}

/** Every event's payload, by its name. */
export type EventPayloads = EngineEvents & TimeEvents & ClipEvents & AppEvents & HostEvents;
/**
 * Includes the patterns, so 'anything.toggled' passes as a name, while a misspelt name that fits
 * no pattern is refused.
 */
export type EventType = keyof EventPayloads;
