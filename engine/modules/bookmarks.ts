import { events } from '../core/events';
import { log } from '../core/log';
import { namespace } from '../core/namespace';
import { plugins } from '../core/plugins';
import { rpc } from '../core/rpc';
import { utils } from '../core/utils';
import { bg } from '../renderer/bg';
import { camera } from '../renderer/camera';
import { clip, type ClipRecord } from '../renderer/clip';
import { fly } from '../renderer/fly';
import { renderer } from '../renderer/renderer';
import type { Transform } from '../scene/node-record';
import type { SceneItem } from '../scene/placed-object';
import { scene } from '../scene/scene';
import type { ObjectProperties, SceneObject } from '../scene/scene-object';
import type { AnnotationRecord } from '../timeline/chapter-record';
import type { BorderCondition, ChapterPosition, RootTimeline } from '../timeline/root-timeline';
import {
  timeline,
  type PlayInstruction,
  type ScrubRequest,
  type TimelineBookmark,
} from '../timeline/timeline';
import type { CameraRecord } from '../types';
import { modules } from './modules';

interface ObjectEntry extends ObjectProperties {
  enabled?: boolean;
  shown?: boolean;
  transform?: Transform;
}

/** The clipping planes of old bookmarks count from 1 and have a state. */
type ClipEntry = ClipRecord & { state?: string | number };

/** What a scene looked like. */
export interface BookmarkRecord {
  engineVersion?: string;
  modules?: { moduleLibs: string[]; activeModules: string[] };
  camera?: CameraRecord;
  clips?: Record<string, ClipEntry>;
  objects?: Record<string, ObjectEntry>;
  timeline?: TimelineBookmark;
  background?: { colors: number[] | null };
  plugins?: Record<string, unknown>;
  modes?: Partial<Record<Mode, boolean>>;
  title?: string;
  description?: string;
  annotations?: AnnotationRecord[];
}

type Part = 'modules' | 'camera' | 'clips' | 'objects' | 'timeline' | 'background';
type Mode = 'highlight' | 'isolate' | 'labels' | 'singlePick' | 'multiPick' | 'xray';
type Done = () => void;
type Fail = (error: unknown) => void;

/** Modes in the order in which they are restored, with the procedures that switch them. */
const MODES: [mode: Mode, procedure: string][] = [
  ['highlight', 'highlight.setEnabled'],
  ['isolate', 'isolate.setEnabled'],
  ['labels', 'labels.setEnabled'],
  ['singlePick', 'pick.single.setEnabled'],
  ['multiPick', 'pick.multi.setEnabled'],
  ['xray', 'xray.setEnabled'],
];
const RESTORED_ASSETS = [
  'tweens',
  'reflections',
  'audio',
  'videos',
  'lights',
  'skyBoxes',
  'geometry',
  'material',
  'transform',
  'morph',
];
const WHOLE_CHAPTER = {
  camera: true,
  graph: true,
  annotations: true,
  properties: true,
  time: true,
  hotspots: true,
};
const IDENTITY = { pivot: 0, translate: 0, scale: 1, rotate: 0 } as const;
const ENABLED_STATES = ['clipping', 3, 'visible', 4];
/** Names a part without a name of its own. */
const ANONYMOUS_END = /_ID\d+$/;

/** Where in its module a timeline begins that was left one chapter. */
const startTimes = new WeakMap<RootTimeline, number>();

/** Remembers scenes, and brings them back. */
export const bookmarks = {
  /** Options name the parts to remember; without them, all. */
  capture(options?: Partial<Record<Part, boolean>>): BookmarkRecord {
    const has = (part: Part) => !options || options[part] === true;
    const record: BookmarkRecord = { engineVersion: namespace.VERSION };
    if (has('modules')) {
      record.modules = {
        moduleLibs: Object.keys(modules.moduleLibs),
        activeModules: Object.keys(modules.activeModules).filter(isActive),
      };
    }
    if (has('camera')) record.camera = utils.deepClone(camera.getLookAt());
    if (has('clips')) record.clips = utils.deepClone(clip.serialize());
    if (has('objects')) {
      record.objects = captureObjects();
      events.fire('bookmarks.captureObjectStates', { data: record.objects });
    }
    if (has('timeline')) record.timeline = captureTime();
    if (has('background')) record.background = { colors: bg.getBGColor() };
    record.plugins = {};
    for (const plugin of Object.values(plugins)) plugin.writeBookmark?.(record);
    events.fire('bookmarks.capture', { bookmark: record });
    return record;
  },

  /**
   * Brings in the module that the bookmark names, when it isn't there, and shows what was shown. A module that is opened
   * meanwhile stays as it is.
   */
  restore(bookmark: BookmarkRecord, done: Done = () => {}, fail: Fail = () => {}): void {
    events.fire('bookmarks.restoring');
    renderer.pushPause();
    renderer.pauseCompilation();
    let isReleased = false;
    const release = () => {
      if (isReleased) return;
      isReleased = true;
      renderer.resumeCompilation();
      renderer.popPause();
    };
    const giveUp = (error: unknown) => {
      release();
      fail(error);
    };
    // Whatever goes wrong, the picture must move again.
    const guard = (step: () => void) => () => {
      try {
        step();
      } catch (error) {
        giveUp(error);
      }
    };

    guard(() => {
      completeOldBookmark(bookmark);
      const moduleId = findMissingModule(bookmark);
      if (!moduleId) {
        showState(bookmark);
        release();
        return done();
      }
      const create = () =>
        modules.create(
          moduleId,
          modules.moduleData[moduleId],
          guard(() => {
            const time = narrowTimeline(moduleId, bookmark);
            writeTitle(moduleId, bookmark);
            const onActive = guard(() => {
              showState(bookmark);
              release();
              const { activeRoot } = timeline;
              const onLoaded = guard(() => {
                if (timeline.activeRoot !== activeRoot) return done();
                restoreTransforms(bookmark);
                restoreClips(bookmark);
                if (time.scrub) timeline.scrub(time.scrub);
                else if (time.play) timeline.play(time.play);
                events.fire('bookmarks.restored', bookmark);
                done();
              });
              const leaves = findShownLeaves(bookmark);
              modules.load(moduleId, leaves, RESTORED_ASSETS, onLoaded, giveUp);
            });
            modules.activate(moduleId, 0, WHOLE_CHAPTER, onActive, giveUp);
          }),
          giveUp,
        );
      const { activeRoot } = timeline;
      const onFetched = guard(() => {
        const isOvertaken = timeline.activeRoot && timeline.activeRoot !== activeRoot;
        if (!isOvertaken) return create();
        release();
        done();
      });
      if (modules.modules[moduleId] && modules.moduleData[moduleId]) create();
      else modules.fetch(moduleId, onFetched, giveUp);
    })();
  },
};

/** Modules that were destroyed while they were active are still listed. */
function isActive(moduleId: string): boolean {
  return !!modules.activeModules[moduleId]?.active;
}

// Capture

function captureObjects(): Record<string, ObjectEntry> {
  const entries: Record<string, ObjectEntry> = {};
  for (const [objectId, object] of Object.entries(scene.objects)) {
    if (object.objects.length || !scene.enabledObjects[objectId]) continue;
    const transform = captureTransform(object);
    const { opacity } = object as SceneObject;
    entries[objectId] = { enabled: true, ...(transform && { transform }), opacity };
  }
  for (const object of scene.rootObjects) {
    const { shown, opacity, objectId } = object as SceneObject;
    if (!shown) entries[objectId] = object.isLeaf() ? { enabled: shown, opacity } : {};
  }
  return entries;
}

/** The axes that aren't at rest. */
function captureTransform(object: SceneItem): Transform | null {
  const parts = Object.entries(IDENTITY).flatMap(([name, rest]) => {
    const axes = Object.entries(object[name as keyof typeof IDENTITY]);
    const moved = axes.filter(([, value]) => value !== rest);
    return moved.length ? [[name, Object.fromEntries(moved)]] : [];
  });
  return parts.length ? Object.fromEntries(parts) : null;
}

/**
 * The time in the whole module. What shows now may have been played, or have come with the module, since the last
 * scrub.
 */
function captureTime(): TimelineBookmark {
  const bookmark = utils.deepClone(timeline.getBookmark());
  const { activeRoot: root, playing, time } = timeline;
  const chapter = root?._nowBranch;
  if (!root || !chapter) return bookmark;
  const start = startTimes.get(root);
  if (playing) return { ...bookmark, play: capturePlay(bookmark.play!, root, start) };
  const scrubbed = bookmark.scrub ? findScrubbed(root, bookmark.scrub) : findChapter(root, 0);
  const isUpToDate =
    scrubbed.branch === chapter && root.mapBranchTime(chapter, scrubbed.time) === time;
  if (isUpToDate && start === undefined) return bookmark;
  const isAtStart = root.mapBranchTime(chapter, 'start') === time;
  const border = { which: isAtStart ? 'second' : 'first', direction: 'forwards' };
  return { ...bookmark, scrub: { time: time + (start ?? 0), borderCondition: border } };
}

/** The instruction itself leads back to where it began, which may be another chapter by now. */
function capturePlay(play: PlayInstruction, root: RootTimeline, start?: number): PlayInstruction {
  const { time, direction, loop, _time1, _time2 } = timeline;
  const [first, last] = direction === 'forwards' ? [_time1, _time2] : [_time2, _time1];
  const border = { which: 'second', direction };
  const isShown = timeline._frameCount > 0;
  const now = isShown
    ? { branch: root._nowBranch!, time: root._nowTime! }
    : findChapter(root, time, border);
  const hasMovedOn = now.branch !== findChapter(root, first, border).branch;
  const isRelative = 'nextChapter' in play || 'prevChapter' in play;
  if (start === undefined && !hasMovedOn && !isRelative) return play;
  const { align = true } = play;
  const offset = start ?? 0;
  const startTime = offset + root.mapBranchTime(now.branch, now.time)!;
  return { startTime, finishTime: offset + last, align, loop };
}

function findScrubbed(root: RootTimeline, request: ScrubRequest): ChapterPosition {
  const { time, chapterId, borderCondition } = request;
  const branch = time === undefined && chapterId ? root.getBranch({ id: chapterId }) : null;
  if (branch) return { branch, time: 0, index: root.whereIsBranch(branch)! };
  const border = { which: 'first', direction: 'forwards', ...borderCondition };
  // Of both, the second one stays.
  if (border.which === 'both') border.which = 'second';
  return findChapter(root, time, border);
}

/** The module begins with its first chapter and ends with its last one, whatever the border condition. */
function findChapter(
  root: RootTimeline,
  time: number | undefined,
  border?: BorderCondition,
): ChapterPosition {
  const at = Number.isFinite(time) ? time! : 0;
  if (at <= 0) return root.mapGlobalTime(0, { tie: 'later' });
  const isAtEnd = at >= root.getTimeFrame().lastTime;
  return root.mapGlobalTime(at, isAtEnd ? { tie: 'earlier' } : border);
}

// Restore

/** Old bookmarks name no module, but their objects do. */
function completeOldBookmark(bookmark: BookmarkRecord): void {
  if (utils.isObject(bookmark.modules)) return;
  bookmark.modules = { activeModules: [], moduleLibs: [] };
  // It would hide everything.
  if (!utils.isObject(bookmark.objects)) throw new Error('A bookmark names modules or objects');
  const names = Object.keys(bookmark.objects!).map(
    (id) => /^(maleAdult|femaleAdult)/.exec(id)?.[0],
  );
  const name = names.find(Boolean);
  if (name) bookmark.modules.activeModules.unshift(`production/${name}/${name}.json`);
}

/** Of the modules that were open, the one that was shown counts. Old bookmarks don't tell which. */
function findMissingModule(bookmark: BookmarkRecord): string | undefined {
  const ids = (bookmark.modules!.activeModules ?? []).map(modules.convertBaseAnatomyModuleId);
  const shownId = modules.convertBaseAnatomyModuleId(bookmark.timeline?.rootName ?? '');
  if (ids.includes(shownId)) return isThere(shownId) ? undefined : shownId;
  const isOnly = ids.length === 1;
  return ids.find((id) => !isThere(id) && (isOnly || !modules.isBaseModule(id)));
}

/** Bodies can stand below a story; a story is there when it is the one that shows. */
function isThere(moduleId: string): boolean {
  const isShown = timeline.activeRoot === modules.modules[moduleId]?.rootTimeline;
  return isActive(moduleId) && (isShown || !!modules.isBaseModule(moduleId));
}

/** Leaves the module the bookmarked chapter alone. Returns what to show or to play of it, which now begins at 0. */
function narrowTimeline(moduleId: string, bookmark: BookmarkRecord): TimelineBookmark {
  const root = modules.modules[moduleId].rootTimeline;
  if (!root._chapters.length) return {};
  const { scrub, play } = bookmark.timeline ?? { scrub: { time: 0 } };
  const range = !scrub && play ? timeline.parsePlayInstruction({ ...play, root }) : undefined;
  const { branch, time, index } = range
    ? findChapter(root, range.t, { which: 'second', direction: range.direction })
    : findScrubbed(root, scrub ?? { time: 0 });
  const offset = root._times[index];
  const { lastTime } = branch.getTimeFrame();
  startTimes.set(root, offset);
  root._chapters = [branch];
  root.build();
  if (scrub) return { scrub: scrub.time === undefined ? scrub : { ...scrub, time } };
  if (!range) return {};
  const finish = (range.direction === 'forwards' ? range.t2 : range.t1) - offset;
  const finishTime = Math.min(Math.max(finish, 0), lastTime);
  return { play: { startTime: time, finishTime, align: play!.align ?? true, loop: range.loop } };
}

/** What the bookmark doesn't name keeps its names. */
function writeTitle(moduleId: string, { title, description, annotations }: BookmarkRecord): void {
  const module = modules.modules[moduleId];
  const [chapter] = module.rootTimeline._chapters;
  const names = {
    ...(title !== undefined && { displayName: title }),
    ...(description !== undefined && { description }),
  };
  Object.assign(module, names);
  if (module.chapters[0]) Object.assign(module.chapters[0], names);
  if (!chapter) return;
  Object.assign(chapter.info, names);
  if (annotations) chapter.annotations = annotations;
}

function showState(bookmark: BookmarkRecord): void {
  scene.setObjectProperties(readObjectStates(bookmark.objects ?? {}));
  // The animations of the chapter may have said more of the objects.
  const { _nowBranch: chapter = null, _nowTime: time = 0 } = timeline.activeRoot ?? {};
  chapter?._update2(time!);
  for (const [mode, procedure] of MODES) {
    const enable = bookmark.modes?.[mode];
    if (enable == null) continue;
    const isPossible = mode !== 'isolate' || scene.anySelected();
    try {
      rpc.call(null, procedure, { enable: isPossible && enable });
    } catch (error) {
      // Modes belong to a part of the engine that this page may not have.
      log.error('Orvex.bookmarks.restore', `The mode can't be restored: ${mode} - ${error}`);
    }
  }
  if (bookmark.camera) fly.flyTo(bookmark.camera);
}

/** Objects that the bookmark doesn't name end hidden. */
function readObjectStates(entries: Record<string, ObjectEntry>): Record<string, ObjectProperties> {
  const states: Record<string, ObjectProperties> = {};
  for (const [objectId, object] of Object.entries(scene.objects)) {
    if (!object.anonymous) states[objectId] = { shown: false };
  }
  for (const [key, entry] of Object.entries(entries)) {
    const isAnonymous = ANONYMOUS_END.test(key);
    const objectId = toObjectId(key);
    const object = scene.objects[objectId] as SceneObject | undefined;
    if (!object) continue;
    if ('enabled' in entry) {
      entry.shown = entry.enabled;
      delete entry.enabled;
    }
    const { pickable, backfaces, opacity, glassFactor, murkiness } = object;
    // A group may have an entry that says nothing, after those of its unnamed parts.
    const said = { ...states[objectId], ...entry };
    states[objectId] = { pickable, backfaces, opacity, ...said, glassFactor, murkiness };
    if (!isAnonymous) continue;
    object.getLeafObjects((leaf) => {
      if (leaf.anonymous) (entries[leaf.objectId] ??= {}).shown = entry.shown;
    });
  }
  return states;
}

function toObjectId(key: string): string {
  return modules.convertBaseAnatomyObjectId(key.replace(ANONYMOUS_END, '_ID'));
}

function findShownLeaves({ objects }: BookmarkRecord): SceneObject[] {
  const leaves = new Set<SceneObject>();
  for (const [key, { shown, enabled }] of Object.entries(objects ?? {})) {
    if (shown !== true && enabled !== true) continue;
    const exactId = modules.convertBaseAnatomyObjectId(key);
    const object = scene.objects[exactId] ?? scene.objects[toObjectId(key)];
    if (object?.isLeaf()) leaves.add(object);
  }
  return [...leaves];
}

/** What a capture leaves out stood at rest, unless its place hadn't come yet. Other bookmarks may not know of places. */
function restoreTransforms({ objects, engineVersion }: BookmarkRecord): void {
  for (const [objectId, { transform, shown }] of Object.entries(objects ?? {})) {
    const object = scene.objects[objectId];
    const wasAtRest = !!engineVersion && shown === true && object?.isLeaf() && !object.transformId;
    if (object && (transform || wasAtRest)) object.setTransform(completeTransform(transform));
  }
}

function completeTransform(transform: Transform = {}): Transform {
  const parts = Object.entries(IDENTITY).map(([name, rest]) => {
    const given = transform[name as keyof typeof IDENTITY];
    return [name, { x: rest, y: rest, z: rest, ...given }];
  });
  return Object.fromEntries(parts);
}

function restoreClips({ clips }: BookmarkRecord): void {
  clip.reset();
  for (const { state, ...entry } of Object.values(clips ?? {})) {
    if (state !== undefined) {
      entry.enabled = ENABLED_STATES.includes(state);
      if (typeof entry.clipId === 'number') entry.clipId--;
    }
    clip.setClip(entry);
  }
}
