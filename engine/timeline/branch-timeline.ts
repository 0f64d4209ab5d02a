/*
 * Turns a chapter record into a chapter that can set the scene up and play in it. The constructor
 * fills in defaults, ties maps to shared leaf timelines and registers the chapter by its id. The
 * first update after a reset runs the set-up steps through init, and every update then moves the
 * leaves whose maps cover the time and announces the clips that are due. Events fire in the middle
 * of this work, and a listener may reset the chapter or update it again; long methods therefore
 * remember the resets count and stop when it has changed.
 */
import { Plexora } from '../../render/plexora';
import { events } from '../core/events';
import { log } from '../core/log';
import { properties } from '../core/properties';
import { particles } from '../particles/particles';
import { camera } from '../renderer/camera';
import { clip } from '../renderer/clip';
import { groundShadow } from '../renderer/effects/ground-shadow';
import { fly } from '../renderer/fly';
import { postprocess } from '../renderer/postprocess';
import { renderer } from '../renderer/renderer';
import { scene } from '../scene/scene';
import type { CameraRecord, Point } from '../types';
import type {
  AnnotationRecord,
  ChapterCamera,
  ChapterRecord,
  MediaClipRef,
  PostprocessEntry,
  TimelineMapRecord,
} from './chapter-record';
import { LeafTimeline } from './leaf-timeline';
import { timeline, type TimeFrame } from './timeline';
import { TimelineMap } from './timeline-map';

/** The steps that set the scene up for a chapter. */
export interface ChapterInitParams {
  camera?: boolean;
  properties?: boolean;
  graph?: boolean;
  particles?: boolean;
  clipping?: boolean;
  postprocess?: boolean;
  transparencyMode?: boolean;
  annotations?: boolean;
  /** Runs when the camera has arrived. */
  cameraCallback?: () => void;
}

export type ChapterTime = number | 'start' | 'end' | 'last';

interface ClipEntry {
  data: MediaClipRef;
  /**
   * Set when the clip is announced and cleared by a reset, so a clip is announced again when the
   * chapter is entered anew.
   */
  published: boolean;
}

type TimelineMapChanges = Partial<Omit<TimelineMapRecord, 'data'>> & {
  data?: Partial<TimelineMapRecord['data']>;
};

/** The length of a chapter without animations. */
const SHORTEST_CHAPTER = 2;

/** The leaf that chapters without animations share. */
export const PLACEHOLDER_LEAF = 'dummy';

/** What a chapter does to set the scene up, in this order. */
const STEPS = [
  {
    name: 'camera',
    flag: 'initializedCamera',
    // The one step that needs the time and a callback. The callback runs only if this step does: a
    // camera that is already set up doesn't call it.
    run: (chapter, time, { cameraCallback }) => chapter.initCamera(time, cameraCallback),
  },
  { name: 'graph', flag: 'initializedGraph', run: (chapter) => chapter.initGraph() },
  { name: 'properties', flag: 'initializedProperties', run: (chapter) => chapter.initProperties() },
  { name: 'particles', flag: 'initializedParticles', run: (chapter) => chapter.initParticles() },
  {
    name: 'clipping',
    flag: 'initializedClippingPlanes',
    run: (chapter) => chapter.initClippingPlanes(),
  },
  {
    name: 'postprocess',
    flag: 'initializedPostprocess',
    run: (chapter) => chapter.initPostprocess(),
  },
  {
    name: 'transparencyMode',
    flag: 'initializedTransparencyMode',
    run: (chapter) => chapter.initTransparencyMode(),
  },
] as const satisfies {
  /**
   * Checking with satisfies keeps the literal names, so that this[flag] in init is known to be one
   * of the boolean fields.
   */
  name: keyof ChapterInitParams;
  flag: `initialized${string}`;
  run: (chapter: BranchTimeline, time: ChapterTime, params: ChapterInitParams) => void;
}[];

/** The chapter camera that was taken last. */
let latestCamera: ChapterCamera | undefined;

/** One chapter of a module: sets the scene up when it becomes current, and plays its maps and clips. */
export class BranchTimeline {
  readonly level = 'branch';
  id: string;
  maps: Record<string, TimelineMap> = {};
  /**
   * Kept up to date by the methods that change maps, and by init, so that a frame needn't work it
   * out. Code that changes a map's end directly must renew it.
   */
  timeRange: TimeFrame = { firstTime: 0, lastTime: SHORTEST_CHAPTER };
  media: Record<string, ClipEntry> = {};
  info: { displayName: string; description: string };
  animation: { loop: boolean };
  camera: ChapterCamera;
  viewModes: Record<string, unknown>;
  transparencyMode: string;
  reflection?: string;
  lightmap?: string;
  particleSystems: string[];
  ssaa?: boolean;
  postprocess: PostprocessEntry[];
  synchronization: ChapterRecord['synchronization'];
  properties: Record<string, unknown>;
  annotations: AnnotationRecord[];
  hotspots: unknown[];
  options: NonNullable<ChapterRecord['options']>;
  background: object;
  clippingPlanes: NonNullable<ChapterRecord['clippingPlanes']>;
  effects: unknown;
  ui: object;
  lights: ChapterRecord['lights'];
  graph: object;
  customData: NonNullable<ChapterRecord['customData']>;
  translations: Record<string, unknown>;
  tags?: string[];

  /**
   * Tells update to run init. It is separate from the flags below because single steps may have
   * run through init before the first update.
   */
  firstUpdate = true;
  /** How often it has been left. */
  resets = 0;
  /** The moment asked for last. */
  private latestTime: ChapterTime = 0;
  initializedCamera = false;
  initializedAnnotations = false;
  initializedProperties = false;
  initializedGraph = false;
  initializedHotspots = false;
  initializedParticles = false;
  initializedClippingPlanes = false;
  initializedPostprocess = false;
  initializedTransparencyMode = false;

  constructor(record: ChapterRecord) {
    const { displayName = '', description = '' } = record;
    // A default in the destructuring would cover undefined but not null, and records may hold null
    // here.
    const customData = record.customData ?? {};
    this.id = record.id!;
    this.info = { displayName, description };
    this.animation = { loop: !!record.loop };
    this.synchronization = record.synchronization;
    this.properties = record.properties ?? {};
    this.annotations = record.annotations ?? [];
    this.hotspots = record.hotspots ?? [];
    this.options = record.options ?? {};
    this.camera = readCamera(record);
    this.viewModes = record.viewModes ?? {};
    // Compared with undefined so that an explicit false also overrides what the view modes say.
    if (record.xray !== undefined) this.viewModes['xray'] = record.xray;
    this.background = record.background ?? {};
    this.clippingPlanes = record.clippingPlanes ?? {};
    this.transparencyMode = readTransparencyMode(record);
    this.effects = record.effects;
    this.ui = record.ui ?? {};
    this.lights = record.lights;
    this.graph = record.graph ?? {};
    this.translations = record.translations ?? {};
    // An environment replaces the record as the source of both maps: if it names just one, the
    // other isn't looked up in the record. Of each list the first entry is used.
    const { reflectionMap, lightMap } = record.environment ?? record;
    this.reflection = reflectionMap?.[0];
    this.lightmap = lightMap?.[0];

    this.customData = customData;
    this.particleSystems = toList(customData.particleSystems);
    this.ssaa = customData.ssaa;
    this.postprocess = toList(customData.postprocess);
    // Adds the smoothing effect at the end of the list, unless the record already asks for it.
    const needsSmoothing =
      globalThis.localContentOnly && !this.postprocess.some(({ effect }) => effect === 'fxaa');
    if (needsSmoothing) this.postprocess.push({ effect: 'fxaa' });

    for (const map of record.timelineMap ?? []) this.createTimelineMap(map);
    for (const [key, clipRef] of Object.entries(record.media ?? {})) {
      if (clipRef) this.addClip(key, clipRef);
    }
    // A later chapter with the same id takes this place, which is why destroy compares before it
    // deletes.
    timeline.branchTimelines[this.id] = this;
  }

  addClip(key: string, data: MediaClipRef): void {
    // Using a key again replaces its clip, and the new one counts as not yet announced.
    this.media[key] = { data, published: false };
  }

  createTimelineMap(record: TimelineMapRecord): string {
    const leafId = record.data.timeline;
    // Chapters that name the same leaf share it. An unknown leaf is created at once, so a map may
    // be made before its animations are.
    const leaf = timeline.leafTimelines[leafId] ?? new LeafTimeline(leafId);
    const map = new TimelineMap(record, leaf);
    this.maps[map.id] = map;
    this.timeRange = this.getTimeFrame();
    return map.id;
  }

  updateTimelineMap(mapId: string, { data = {}, ...changes }: TimelineMapChanges): void {
    const map = this.maps[mapId];
    // Tests for the key and not the value, so a field that is left out stays as it is. The map
    // must exist if anything is to change.
    if ('name' in changes) map.name = changes.name!;
    if ('start' in changes) map.start = changes.start!;
    if ('end' in changes) map.end = changes.end!;
    if ('start' in data) map.dataStart = data.start!;
    if ('end' in data) map.dataEnd = data.end!;
    if ('fit' in data) map.setFit(data.fit);
    if ('onEnd' in data) map.setOnEnd(data.onEnd);
    this.timeRange = this.getTimeFrame();
  }

  deleteTimelineMap(mapId: string): void {
    // An unknown id changes nothing. The leaf stays, even if no other map uses it.
    delete this.maps[mapId];
    this.timeRange = this.getTimeFrame();
  }

  _getAudio(): MediaClipRef[] {
    const clips = Object.values(this.media).map(({ data }) => data);
    return clips.filter(({ streamType }) => streamType === 'audio');
  }

  getTimeFrame(): TimeFrame {
    // The leading 0 keeps the maximum finite when there are no maps. Ends of 5 and 12 give 12; no
    // maps, or maps that all end at 0, give the shortest length.
    const lastTime = Math.max(0, ...Object.values(this.maps).map(({ end }) => end));
    return { firstTime: 0, lastTime: lastTime || SHORTEST_CHAPTER };
  }

  /** Where the camera belongs at a time of the chapter. */
  getCamera(time: ChapterTime): CameraRecord & { screenPan?: Partial<Point> } {
    const { screenPan } = this.options;
    const animated = this.getAnimatedCamera(time);
    if (animated) return { ...animated, screenPan };
    // The chapter's own location comes before the start camera. The pan of the options is spread
    // last, so it replaces any that the location carries.
    return { ...(this.camera.location ?? camera._startcamera), screenPan };
  }

  /** The camera of the animation that moves it, while that lasts. */
  getAnimatedCamera(time: ChapterTime): CameraRecord | null {
    // Looks for a map that already runs at 0, whatever time is asked for. The time then only
    // decides whether that map still lasts.
    const map = this.whichCameraMap(0);
    const clamped = clampToChapter(time, this.getTimeFrame());
    if (!map || clamped < map.start || clamped > map.end) return null;
    return map.leafTimeline.getCamera(map.calcChildTime(clamped) ?? 0);
  }

  whichCameraMap(time: ChapterTime): TimelineMap | null {
    // If several maps with a camera tween overlap, the first one in the maps wins.
    const found = this.whichMaps(time).find(({ map }) => map.leafTimeline.cameraTween);
    return found?.map ?? null;
  }

  /** The chapter sets the scene up anew when it next becomes current. */
  reset(): void {
    // Tells loops that are still running further up the stack that the chapter has been left.
    // Clearing the flags alone wouldn't do, as a nested update may set them again. The scene
    // itself isn't touched here.
    this.resets++;
    this.firstUpdate = true;
    this.initializedCamera = false;
    this.initializedAnnotations = false;
    this.initializedProperties = false;
    this.initializedGraph = false;
    this.initializedHotspots = false;
    this.initializedParticles = false;
    this.initializedClippingPlanes = false;
    this.initializedPostprocess = false;
    this.initializedTransparencyMode = false;
    for (const entry of Object.values(this.media)) entry.published = false;
  }

  whichMaps(time: ChapterTime): { map: TimelineMap; camera: true }[] {
    // Clamping comes first, so a time past the end still finds the maps that reach the end. Both
    // borders count: at 4, maps from 0 to 4 and from 4 to 9 are both found.
    const at = clampToChapter(time, this.getTimeFrame());
    return Object.values(this.maps)
      .filter(({ start, end }) => start <= at && at <= end)
      .map((map) => ({ map, camera: true }));
  }

  getLeafTimelineMaps(leaf: LeafTimeline): TimelineMap[] {
    return Object.values(this.maps).filter(({ leafTimeline }) => leafTimeline === leaf);
  }

  getChildLeafTimelines(time: ChapterTime): Record<string, number | undefined> {
    const at = clampToChapter(time, this.getTimeFrame());
    const maps = this.whichMaps(at).map(({ map }) => map);
    // If two maps play the same leaf at this time, the later entry's time is the one returned.
    return Object.fromEntries(maps.map((map) => [map.leafTimeline.id, map.calcChildTime(at)]));
  }

  getUniqueLeafTimelines(): Record<string, LeafTimeline> {
    const leaves = Object.values(this.maps).map(({ leafTimeline }) => leafTimeline);
    return Object.fromEntries(leaves.map((leaf) => [leaf.id, leaf]));
  }

  /** The app replaces this step, on the class, to switch chapter cameras off. */
  initCamera(time: ChapterTime, done: () => void = () => {}): void {
    const chapterCamera = this.camera;
    const { action, location, screenPan, rotationCenter, ignore } = chapterCamera;
    const isAnimated = !!this.whichCameraMap(time);
    // An ignored camera leaves even the pan as it was, unless an animation moves the camera at
    // this time.
    if (!isAnimated && ignore) return done();
    // The chapter before may have put the model aside.
    camera.setScreenPan(screenPan ?? {});
    // Comes after the pan, so a chapter without a location still puts the model back in the
    // middle.
    if (!isAnimated && !location) return done();
    const target = isAnimated ? this.getCamera(time) : location!;
    // Must be set before the flight starts, because starting it can end an earlier flight, whose
    // arrival then has to see that it is no longer the latest.
    latestCamera = chapterCamera;
    const arrive = () => {
      // A flight that takes over from this one also ends it.
      if (rotationCenter && latestCamera === chapterCamera) {
        const [x, y, z] = rotationCenter;
        camera.setRotationCenter(x, y, z);
      }
      // Runs even if another chapter has taken the camera, so whoever waits for this one is not
      // left waiting.
      done();
    };
    // Anything but flyTo jumps, including a chapter that has an animated camera and no action.
    if (action === 'flyTo') fly.flyTo(target, arrive);
    else fly.jumpTo(target, arrive);
  }

  initGraph(): void {
    scene.setObjectProperties(this.synchronization ?? {});
  }

  initProperties(): void {
    this.initSurroundings();
    getViewLayer()?.setViewModes(this.viewModes);
    // The defaults go first, so that values of the chapter before don't linger and the chapter's
    // own override them.
    properties.applyDefaults();
    properties.set(this.properties);
  }

  /** Lights the scene. The chapter's libraries may come later than the chapter. */
  initSurroundings(): void {
    timeline.forceRefreshLightsForChapter(this.lights);
    const scene = renderer.getScene();
    // Switching off first clears what the chapter before has lit, also when this chapter names no
    // reflection. The lightmap is handled alike.
    scene.deactivateReflection();
    if (this.reflection) scene.activateReflection(this.reflection);
    scene.deactivateLightmap();
    if (this.lightmap) scene.activateLightmap(this.lightmap);
  }

  initParticles(): void {
    // Systems of the chapter before are stopped and rewound before this chapter's own start.
    particles.disableAll();
    particles.resetAll();
    for (const id of this.particleSystems) particles.enable(id);
  }

  initClippingPlanes(): void {
    // Read before the first plane is set, since setting one can fire an event that resets the
    // chapter.
    const { resets } = this;
    const { clips, boundary } = this.clippingPlanes;
    clip.reset();
    for (const plane of Object.values(clips ?? {})) {
      // Whoever hears of a plane may leave the chapter.
      if (this.resets === resets) clip.setClip({ ...plane, boundary });
    }
  }

  initPostprocess(): void {
    postprocess.show(this.postprocess);
  }

  initTransparencyMode(): void {
    renderer.setTransparencyMode(this.transparencyMode);
  }

  /** Sets the scene up. Each step runs once until the chapter is reset. It ends when the chapter is left meanwhile. */
  init(time: ChapterTime, params: ChapterInitParams, done: () => void = () => {}): void {
    // If this count changes, the chapter has been left and must not touch the scene any more. done
    // is called in that case too.
    const { resets } = this;
    events.fire('timeline.chapters.activate.start', { chapterId: this.id, params });
    this.timeRange = this.getTimeFrame();
    for (const { name, flag, run } of STEPS) {
      if (this.resets !== resets) return done();
      if (!params[name] || this[flag]) continue;
      // Set before the step runs. A listener that updates the chapter during the step then doesn't
      // start it twice, and a reset during the step isn't undone afterwards. It also means that a
      // step that throws isn't tried again until the next reset.
      this[flag] = true;
      try {
        run(this, time, params);
      } catch (error) {
        // The chapter does without what its record says wrongly.
        log.error('Orvex.timeline.BranchTimeline', `${this.id}, ${name}: ${error}`);
      }
    }
    // The check in the loop comes before each step, so a reset during the last one is first
    // noticed here.
    if (this.resets !== resets) return done();
    if (!this.ssaa) renderer.setResolutionScaling(1);
    else if (renderer.getResolutionScalingSupported()) renderer.setResolutionScaling(2);

    events.fire('timeline.chapters.initializing', { chapterId: this.id, params });
    done();
    // done may itself leave the chapter, and then the activation must not be reported as finished.
    if (this.resets !== resets) return;
    events.fire('timeline.chapters.activate.finish', { chapterId: this.id });
  }

  /** Clears what the chapter has set up, unless a module is activated meanwhile. */
  uninit(_params?: unknown, done?: () => void): void {
    events.fire('timeline.chapter.deactivate.start');
    // Asked after the event, because a listener may have activated a module whose scene would be
    // wiped here.
    if (!timeline.activeRoot) {
      this.initAnnotations([]);
      groundShadow.destroy();
      scene.setObjectProperties({});
    }
    done?.();
    events.fire('timeline.chapter.deactivate.finish');
  }

  /** Shows the chapter at one of its times. The first time, it runs the set-up steps that haven't run yet. */
  update(time: ChapterTime, params: ChapterInitParams = {}, done?: () => void): void {
    const { resets } = this;
    // A listener may call update again while init runs. The outer call then shows that newer
    // moment instead of its own: if it came for 3 and a listener asked for 3.5, both show 3.5.
    this.latestTime = time;
    if (this.firstUpdate) {
      // Cleared before init, so that a nested update goes straight to the moment and doesn't begin
      // the set-up again.
      this.firstUpdate = false;
      this.init(time, {
        camera: !this.initializedCamera,
        properties: !this.initializedProperties,
        graph: !this.initializedGraph,
        particles: !this.initializedParticles,
        clipping: !this.initializedClippingPlanes,
        postprocess: !this.initializedPostprocess,
        transparencyMode: !this.initializedTransparencyMode,
        annotations: !this.initializedAnnotations,
        ...params,
      });
    }
    if (this.resets === resets) this._update2(this.latestTime);
    done?.();
  }

  /** Hot: runs in every frame of a play. */
  _update2(time: ChapterTime): void {
    const at = clampToChapter(time, this.timeRange);
    for (const id in this.maps) {
      const map = this.maps[id];
      // Leaves outside their map's span are not moved and stay as they were last shown.
      if (at < map.start || at > map.end) continue;
      const leafTime = map.calcChildTime(at);
      if (leafTime !== undefined) map.leafTimeline.update(true, leafTime);
    }
    // Read after the leaves have moved, so it guards the clips alone.
    const { resets } = this;
    for (const key in this.media) {
      // Whoever hears of a clip may leave the chapter.
      if (this.resets === resets) announceClip(this.media[key], at);
    }
  }

  /** Hands annotations to the view layer, where a page has one. */
  initAnnotations(records: AnnotationRecord[]): void {
    const annotations = getViewLayer()?.annotations;
    if (!annotations) return;
    annotations.clearAnnotations();
    records.forEach((record, index) => {
      const { objectId, title = '', description = '', type = 'default' } = record;
      // Gives annotations without a position of their own the centre of the object they belong to.
      const object = objectId ? scene.objects[objectId] : undefined;
      const isShown = type !== 'secondary';
      // The record is spread first, so the fields below it win. The id is built from chapter and
      // index, such as ___c.0, and secondary annotations are created but hidden.
      annotations.createAnnotation({
        ...record,
        annotationId: `___${this.id}.${index}`,
        pos: record.pos ?? object?.getCenter(),
        title,
        description,
        dir: record.pinVec ?? record.dir,
        type,
        enabled: isShown,
        shown: isShown,
        labelShown: isShown,
        labelOffset: record.labelOffset ?? null,
        saved: true,
      });
    });
  }

  /** Takes its models' animations with it, unless another chapter plays them. */
  destroy(): void {
    // Leaves the entry alone if a newer chapter has registered under the same id.
    if (timeline.branchTimelines[this.id] === this) delete timeline.branchTimelines[this.id];
    for (const leaf of Object.values(this.getUniqueLeafTimelines())) {
      if (leaf.id === PLACEHOLDER_LEAF) continue;
      // A leaf that is still mapped is kept, and its camera tween is looked up anew.
      if (leaf.isMapped()) leaf.findCameraTween();
      else leaf.destroy();
    }
  }
}

function toList<T>(value: T[] | undefined): T[] {
  // Anything but an array counts as empty. An array is handed back itself and not copied.
  return Array.isArray(value) ? value : [];
}

function readCamera(record: ChapterRecord): ChapterCamera {
  // A ready camera is taken as it is, so the pans and locations elsewhere in the record are not
  // looked at.
  if (record.camera) return record.camera;
  const location = record.jumpTo ?? record.flyTo;
  const chapterCamera: ChapterCamera = {};
  if (location) {
    chapterCamera.action = record.jumpTo ? 'jumpTo' : 'flyTo';
    chapterCamera.location = location;
    if (location.screenPan) chapterCamera.screenPan = location.screenPan;
    if (location.rotationCenter) chapterCamera.rotationCenter = location.rotationCenter;
  }
  // Comes after the location, so this pan wins: with x = 1 in jumpTo and x = 2 in the options, the
  // camera gets 2.
  const screenPan = record.options?.screenPan ?? record.screenPan;
  if (screenPan) chapterCamera.screenPan = screenPan;
  return chapterCamera;
}

function readTransparencyMode(record: ChapterRecord): string {
  const transparencyMode = record.transparencyMode || 'alpha';
  const fallbackTransparency = record.fallbackTransparency || 'alpha';
  if (transparencyMode === 'alphaToCoverage') return 'alpha';
  // Just weightedOIT depends on the device. It needs float textures and a scene that doesn't say
  // no; a scene that doesn't exist yet counts as a yes. The fallback is used without a check of
  // its own.
  const isSupported =
    transparencyMode !== 'weightedOIT' ||
    (Plexora.WEBGL_INFO.floatTexturesSupported &&
      renderer.getScene()?.getWeightedOITSupported() !== false);
  return isSupported ? transparencyMode : fallbackTransparency;
}

function clampToChapter(time: ChapterTime, { firstTime, lastTime }: TimeFrame): number {
  if (time === 'start') return firstTime;
  // Both 'end' and 'last' mean the last moment. Numbers are held in range: in a chapter of 9, -1
  // becomes 0 and 99 becomes 9.
  if (typeof time === 'string') return lastTime;
  return Math.min(Math.max(time, firstTime), lastTime);
}

function announceClip(entry: ClipEntry, time: number): void {
  const { streamType, clipId, time1, time2 } = entry.data;
  if (entry.published || time < time1 || time > time2) return;
  // Set before the events, so that a listener that updates the chapter doesn't announce the clip
  // twice. If a listener resets the chapter, this is cleared again and the suggestion below is not
  // fired.
  entry.published = true;
  events.fire(`${streamType}.suggestedClipInfo`, entry.data);
  if (entry.published) events.fire(`${streamType}.suggestedClips`, [clipId], true);
}

/** A page can bring a layer that draws annotations. */
function getViewLayer(): any {
  // Looked up at each call, so a layer that arrives after the engine is still found.
  return (globalThis as any).Orvex?.view;
}
