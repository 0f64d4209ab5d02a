import { immerable } from 'immer';
import { CameraRecord } from '../../engine-bridge/engine-types';
import { GradientBackground } from '../../shell/colors/gradient-background';
import { EngineHotspot } from '../labels/engine-hotspot';
import { StoryLabel } from '../labels/story-label';
import { QuizQuestion } from '../quiz/quiz-question';
import { ChapterClipping, DefaultClipping } from './chapter-clipping';
import { ContentBlock } from './content-block';

/** One chapter of the open story. */
export class StoryChapter {
  static readonly [immerable] = true;

  id = '';
  info: { displayName?: string; description?: string } = {};
  labels: StoryLabel[] = [];
  colorRecipeObjects?: Record<string, Record<string, unknown>> = undefined;
  /** Only those that are no labels. They are kept for writing the story back. */
  hotspots: EngineHotspot[] = [];
  /** What the engine does with each object when the chapter starts, by object id. */
  synchronization: Record<string, Record<string, unknown>> = {};
  background: GradientBackground | null = null;
  lights?: { libraries: string[]; lights: unknown[] } = undefined;
  timelineMap: TimelineMapEntry[] = [];
  camera: ChapterCamera = {};
  transitions: ChapterTransitions = {};
  /** Settings of the engine. */
  properties: Record<string, unknown> = {};
  loop?: boolean = undefined;
  customData: Record<string, unknown> = {};
  clippingPlanes: ChapterClipping = DefaultClipping;
  ui: ChapterUI = {};
  graph: object = {};
  viewModes: Record<string, unknown> = {};
  recipes?: Record<string, unknown> = undefined;
  transparencyMode?: string = undefined;
  /** For devices that can't show the chosen one. */
  fallbackTransparency?: string = undefined;
  effects?: unknown = undefined;
  /** Names of files. */
  environment: { reflectionMap?: string[]; lightMap?: string[] } = {};
  /** Clicks go through these, by object id. */
  pickThroughObjects: Record<string, boolean> = {};
  showObjects: Record<string, boolean> = {};
  options: Record<string, unknown> = {};
  /** The engine's own records, which it changes in place. */
  media: Record<string, ChapterMediaEntry> = {};
  legend: LegendEntry[] = [];
  visibilityLayers: ChapterVisibilityLayers = { src: {}, current: {} };
  contentBlocks: ContentBlock[] = [];
  quizQuestions: QuizQuestion[] = [];
  /** Where the stored pictures of the chapter are. */
  thumbnails?: { small: string; large: string } = undefined;

  /** Belongs to what is loaded, not to the chapter: no copy has it. */
  readyState: ChapterReadyState;

  /** Takes the given members as they are. What is left out, or null, is empty. */
  constructor(source: Partial<StoryChapter>) {
    for (const field of Object.keys(this) as (keyof StoryChapter)[]) {
      if (source[field] != null) Object.assign(this, { [field]: source[field] });
    }
    this.readyState = { model: false, animation: false };
  }
}

/** Whether the chapter's assets are there. */
export interface ChapterReadyState {
  model: boolean;
  animation: boolean;
}

export interface ChapterCamera {
  action?: 'jumpTo' | 'flyTo';
  location?: CameraRecord;
  screenPan?: { x?: number; y?: number };
  rotationCenter?: { x: number; y: number; z: number };
  /** The camera stays where it is. */
  ignore?: boolean;
}

export interface ChapterUI {
  /** A count of -1 loops, 0 is for no animation. It starts by itself unless `autoplay` is false. */
  play?: { count?: number; autoplay?: boolean };
  /** The controls that the chapter switches. */
  config?: Record<string, unknown>;
}

/** A stretch of an animation library on the chapter's time axis. Times are in seconds. */
export interface TimelineMapEntry {
  /** The engine's id. */
  id: string;
  name: string;
  start: number;
  end: number;
  data: {
    /** Id of the library. "dummy" animates nothing. */
    timeline: string;
    start: number;
    end: number;
    fit?: boolean;
    onEnd?: 'freeze' | 'loop';
  };
}

/** What is left out stays. */
export type TimelineMapUpdate = Pick<TimelineMapEntry, 'id'> &
  Partial<Omit<TimelineMapEntry, 'data'>> & { data?: Partial<TimelineMapEntry['data']> };

/** A clip of the chapter, and which language it speaks. */
export interface ChapterMediaEntry {
  data: {
    clipId: string;
    streamType: 'audio' | 'videos';
    time1?: number;
    time2?: number;
    fullUrl?: string;
    lang?: string;
    [member: string]: unknown;
  };
  published?: boolean;
}

export interface LegendEntry {
  label: string;
  /** Red, green and blue from 0 to 1. */
  colors: number[];
  description?: string;
}

export interface VisibilityLayer {
  name: string;
  objectIds: string[];
}

/** Both are empty for a chapter without layers. */
export interface ChapterVisibilityLayers {
  /** As they are stored. */
  src: { layers?: VisibilityLayer[]; initIndex?: number };
  /** Cut to what the chapter shows; and where the slider stands: the layer, and how far into it from 0 to 1. */
  current: { layers?: VisibilityLayer[]; index?: number; position?: number };
}

/** What happens when the viewer leaves the chapter: backwards (`pre`) or forwards (`post`). */
export interface ChapterTransitions {
  pre?: ChapterTransition;
  post?: ChapterTransition;
}

export interface ChapterTransition {
  camera?: CameraRecord;
  /** The view fades to it. */
  fadeColor?: string;
  /** In seconds. The next chapter waits for it. */
  duration: number;
  /** Switches `post` on. */
  onNext?: boolean;
  /** Switches `pre` on. */
  onPrevious?: boolean;
}
