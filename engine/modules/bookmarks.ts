import { events } from '../core/events';
import { log } from '../core/log';
import { namespace } from '../core/namespace';
import { plugins } from '../core/plugins';
import { rpc } from '../core/rpc';
import { utils } from '../core/utils';
import { bg } from '../renderer/bg';
import { camera } from '../renderer/camera';
import { clip } from '../renderer/clip';
import { fly } from '../renderer/fly';
import { renderer } from '../renderer/renderer';
import { scene } from '../scene/scene';
import { timeline, type TimelineBookmark } from '../timeline/timeline';
import {
  captureObjects,
  findShownLeaves,
  readObjectStates,
  restoreTransforms,
} from './bookmark-objects';
import type { BookmarkRecord, Mode } from './bookmark-record';
import { captureTime, narrowTimeline } from './bookmark-time';
import { modules } from './modules';

type Part = 'modules' | 'camera' | 'clips' | 'objects' | 'timeline' | 'background';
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
const ENABLED_STATES = ['clipping', 3, 'visible', 4];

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

    const begin = () => {
      completeOldBookmark(bookmark);
      const moduleId = findMissingModule(bookmark);
      if (moduleId) return fetch(moduleId);
      showState(bookmark);
      release();
      done();
    };
    const fetch = (moduleId: string) => {
      if (modules.modules[moduleId] && modules.moduleData[moduleId]) return create(moduleId);
      const { activeRoot } = timeline;
      const onFetched = () => {
        const isOvertaken = timeline.activeRoot && timeline.activeRoot !== activeRoot;
        if (!isOvertaken) return create(moduleId);
        release();
        done();
      };
      modules.fetch(moduleId, guard(onFetched), giveUp);
    };
    const create = (moduleId: string) => {
      const onCreated = () => {
        const time = narrowTimeline(moduleId, bookmark);
        writeTitle(moduleId, bookmark);
        const onActive = () => load(moduleId, time);
        modules.activate(moduleId, 0, WHOLE_CHAPTER, guard(onActive), giveUp);
      };
      modules.create(moduleId, modules.moduleData[moduleId], guard(onCreated), giveUp);
    };
    const load = (moduleId: string, time: TimelineBookmark) => {
      showState(bookmark);
      release();
      const { activeRoot } = timeline;
      const onLoaded = () => {
        if (timeline.activeRoot === activeRoot) showMoment(bookmark, time);
        done();
      };
      const leaves = findShownLeaves(bookmark);
      modules.load(moduleId, leaves, RESTORED_ASSETS, guard(onLoaded), giveUp);
    };
    guard(begin)();
  },
};

/** Modules that were destroyed while they were active are still listed. */
function isActive(moduleId: string): boolean {
  return !!modules.activeModules[moduleId]?.active;
}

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

/** What needs the objects and their animations. */
function showMoment(bookmark: BookmarkRecord, time: TimelineBookmark): void {
  restoreTransforms(bookmark);
  restoreClips(bookmark);
  if (time.scrub) timeline.scrub(time.scrub);
  else if (time.play) timeline.play(time.play);
  events.fire('bookmarks.restored', bookmark);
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
