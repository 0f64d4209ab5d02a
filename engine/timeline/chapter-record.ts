import type { ClipRecord } from '../renderer/clip';
import type { Boundary, CameraRecord, Point } from '../types';

/** A stretch of a model's animations on a chapter's time axis. Times are in seconds. */
export interface TimelineMapRecord {
  name?: string;
  start: number;
  end: number;
  data: {
    /** Id of the leaf timeline. */
    timeline: string;
    start: number;
    end: number;
    /** Stretches the animations over the map. */
    fit?: boolean;
    /** Without `fit`: what follows when the animations are shorter than the map. */
    onEnd?: 'freeze' | 'loop';
  };
}

export interface MediaClipRef {
  streamType: 'audio' | 'videos';
  clipId: string;
  time1: number;
  time2: number;
  [member: string]: unknown;
}

export interface ChapterCamera {
  /** "flyTo"; anything else jumps. */
  action?: string;
  /** A camera, or what else a flight can go to. */
  location?: CameraRecord;
  screenPan?: Partial<Point>;
  rotationCenter?: number[];
  /** The camera stays where it is. */
  ignore?: boolean;
}

type ChapterCameraRecord = CameraRecord & Pick<ChapterCamera, 'screenPan' | 'rotationCenter'>;

export interface ChapterLights {
  libraries: string[];
  lights: unknown[];
}

export interface ChapterEnvironment {
  reflectionMap?: string[];
  lightMap?: string[];
}

export interface PostprocessEntry {
  effect: string;
  [param: string]: unknown;
}

/** Object id to whatever the chapter says of the object. */
type ObjectMap<T> = Record<string, T>;

/** One step of a story, as modules store it. The app keeps members of its own here. */
export interface ChapterRecord extends ChapterEnvironment {
  id?: string;
  displayName?: string;
  description?: string;
  timelineMap?: TimelineMapRecord[];
  media?: Record<string, MediaClipRef>;
  loop?: boolean;
  /** Stands before `jumpTo` and `flyTo`. */
  camera?: ChapterCamera;
  jumpTo?: ChapterCameraRecord;
  flyTo?: ChapterCameraRecord;
  screenPan?: Partial<Point>;
  options?: { screenPan?: Partial<Point> };
  synchronization?: ObjectMap<Record<string, unknown>>;
  showObjects?: ObjectMap<boolean>;
  selectObjects?: ObjectMap<boolean>;
  pickThroughObjects?: ObjectMap<boolean>;
  labelOccludingObjects?: ObjectMap<boolean>;
  opacityObjects?: ObjectMap<number>;
  colorRecipeObjects?: Record<string, ObjectMap<unknown>>;
  properties?: Record<string, unknown>;
  viewModes?: Record<string, unknown>;
  xray?: boolean;
  lights?: ChapterLights;
  environment?: ChapterEnvironment;
  clippingPlanes?: { clips?: Record<string, ClipRecord>; boundary?: Boundary };
  transparencyMode?: string;
  fallbackTransparency?: string;
  customData?: {
    particleSystems?: string[];
    /** Draws at twice the resolution. */
    ssaa?: boolean;
    postprocess?: PostprocessEntry[];
    [member: string]: unknown;
  };
  annotations?: AnnotationRecord[];
  hotspots?: unknown[];
  background?: object;
  ui?: object;
  graph?: object;
  effects?: unknown;
  translations?: Record<string, unknown>;
  [member: string]: unknown;
}

export interface AnnotationRecord {
  objectId?: string;
  pos?: unknown;
  title?: string;
  description?: string;
  pinVec?: unknown;
  dir?: unknown;
  type?: string;
  labelOffset?: unknown;
}
