import { events } from '../core/events';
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
import { timeline, type TimelineBookmark } from '../timeline/timeline';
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

/** Remembers scenes, and brings them back. */
export const bookmarks = {
  /** Options name the parts to remember; without them, all. */
  capture(options?: Partial<Record<Part, boolean>>): BookmarkRecord {
    const has = (part: Part) => !options || options[part] === true;
    const record: BookmarkRecord = { engineVersion: namespace.VERSION };
    if (has('modules')) {
      record.modules = {
        moduleLibs: Object.keys(modules.moduleLibs),
        activeModules: Object.keys(modules.activeModules),
      };
    }
    if (has('camera')) record.camera = utils.deepClone(camera.getLookAt());
    if (has('clips')) record.clips = clip.serialize();
    if (has('objects')) {
      record.objects = captureObjects();
      events.fire('bookmarks.captureObjectStates', { data: record.objects });
    }
    if (has('timeline')) record.timeline = timeline.getBookmark();
    if (has('background')) record.background = { colors: bg.getBGColor() };
    record.plugins = {};
    for (const plugin of Object.values(plugins)) plugin.writeBookmark?.(record);
    events.fire('bookmarks.capture', { bookmark: record });
    return record;
  },

  /** Brings in the module that the bookmark names, when it isn't there, and shows what was shown. */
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
    // Whatever goes wrong, the picture must move again.
    const guard =
      <T extends unknown[]>(step: (...args: T) => void) =>
      (...args: T) => {
        try {
          step(...args);
        } catch (error) {
          release();
          fail(error);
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
            const offset = narrowTimeline(moduleId, bookmark);
            writeTitle(moduleId, bookmark);
            modules.activate(moduleId, 0, WHOLE_CHAPTER);
            showState(bookmark);
            release();
            modules.load(moduleId, findShownLeaves(bookmark), RESTORED_ASSETS, () => {
              restoreTransforms(bookmark);
              restoreClips(bookmark);
              restoreTime(bookmark, offset);
              events.fire('bookmarks.restored', bookmark);
              done();
            });
          }),
        );
      if (modules.modules[moduleId]) return create();
      modules.fetch(moduleId, guard(create), (error) => {
        release();
        fail(error);
      });
    })();
  },
};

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

// Restore

/** Old bookmarks name no module, but their objects do. */
function completeOldBookmark(bookmark: BookmarkRecord): void {
  if (utils.isObject(bookmark.modules)) return;
  bookmark.modules = { activeModules: [], moduleLibs: [] };
  if (!utils.isObject(bookmark.objects)) bookmark.objects = {};
  const names = Object.keys(bookmark.objects!).map(
    (id) => /^(maleAdult|femaleAdult)/.exec(id)?.[0],
  );
  const name = names.find(Boolean);
  if (name) bookmark.modules.activeModules.unshift(`production/${name}/${name}.json`);
}

function findMissingModule(bookmark: BookmarkRecord): string | undefined {
  const ids = (bookmark.modules!.activeModules ?? []).map(modules.convertBaseAnatomyModuleId);
  const isOnly = ids.length === 1;
  return ids.find((id) => !modules.activeModules[id] && (isOnly || !modules.isBaseModule(id)));
}

/** Leaves the module the bookmarked chapter alone. Returns the time at which that chapter began. */
function narrowTimeline(moduleId: string, bookmark: BookmarkRecord): number {
  const root = timeline.rootTimelines[moduleId];
  if (!root?._chapters.length) return 0;
  const { scrub, play } = bookmark.timeline ?? {};
  let time = scrub?.time ?? 0;
  if (!scrub && play) time = timeline.parsePlayInstruction({ ...play, root })?.t ?? 0;
  const { branch, index } = root.mapGlobalTime(time || 0, { tie: time ? 'earlier' : 'later' });
  const offset = root._times[index];
  root._chapters = [branch];
  root.build();
  return offset;
}

function writeTitle(moduleId: string, { title, description, annotations }: BookmarkRecord): void {
  const module = modules.modules[moduleId];
  const [chapter] = module.rootTimeline._chapters;
  const displayName = title!;
  if (chapter) {
    Object.assign(chapter.info, { displayName, description });
    chapter.annotations = annotations ?? [];
  }
  Object.assign(module, { displayName, description });
  if (module.chapters[0]) Object.assign(module.chapters[0], { displayName, description });
}

function showState(bookmark: BookmarkRecord): void {
  scene.setObjectProperties(readObjectStates(bookmark.objects ?? {}));
  for (const [mode, procedure] of MODES) {
    const enable = bookmark.modes?.[mode];
    if (enable == null) continue;
    const isPossible = mode !== 'isolate' || scene.anySelected();
    rpc.call(null, procedure, { enable: isPossible && enable });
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
    states[objectId] = { pickable, backfaces, opacity, ...entry, glassFactor, murkiness };
    if (!isAnonymous) continue;
    object.getLeafObjects((leaf) => {
      if (leaf.anonymous)
        entries[leaf.objectId] = { ...entries[leaf.objectId], shown: entry.shown };
    });
  }
  return states;
}

function toObjectId(key: string): string {
  return modules.convertBaseAnatomyObjectId(key.replace(ANONYMOUS_END, '_ID'));
}

function findShownLeaves({ objects = {} }: BookmarkRecord): SceneObject[] {
  const leaves = new Set<SceneObject>();
  for (const [key, { shown, enabled }] of Object.entries(objects)) {
    if (shown !== true && enabled !== true) continue;
    const exactId = modules.convertBaseAnatomyObjectId(key);
    const object = scene.objects[exactId] ?? scene.objects[toObjectId(key)];
    if (object?.isLeaf()) leaves.add(object);
  }
  return [...leaves];
}

function restoreTransforms({ objects = {} }: BookmarkRecord): void {
  for (const [objectId, { transform }] of Object.entries(objects)) {
    if (transform) scene.objects[objectId]?.setTransform(transform);
  }
}

function restoreClips({ clips = {} }: BookmarkRecord): void {
  clip.reset();
  for (const { state, ...entry } of Object.values(clips)) {
    if (state !== undefined) {
      entry.enabled = ENABLED_STATES.includes(state);
      if (typeof entry.clipId === 'number') entry.clipId--;
    }
    clip.setClip(entry);
  }
}

/** The bookmarked chapter now begins at 0. */
function restoreTime({ timeline: bookmark }: BookmarkRecord, offset: number): void {
  const shift = <T extends object>(request: T, ...members: (keyof T)[]): T => {
    const shifted = { ...request };
    for (const member of members) {
      const time = shifted[member];
      if (typeof time === 'number') (shifted[member] as number) = Math.max(time - offset, 0);
    }
    return shifted;
  };
  if (!bookmark) timeline.scrub({ time: 0 });
  else if (bookmark.scrub) timeline.scrub(shift(bookmark.scrub, 'time'));
  else if (bookmark.play) timeline.play(shift(bookmark.play, 'startTime', 'finishTime'));
}
