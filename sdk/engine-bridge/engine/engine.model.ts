import { StateToken } from '@ngxs/store';
import { PickResult } from '../engine-types';
import { createTreeGraph, TreeGraph, TreeGraphNode } from '../graph/tree-graph';

/** What clicks and taps on the model do. */
export enum EngineTool {
  Select = 'Select',
  Hide = 'Hide',
  Paint = 'Paint',
  Eyedropper = 'Eyedropper',
  Label = 'Label',
  Isolate = 'Isolate',
  Fade = 'Fade',
  Position = 'Position',
  Quiz = 'Quiz',
}

/** What the wheel does over the canvas. With Ctrl it always zooms. */
export enum ScrollCaptureMode {
  /** Zooms. */
  Capture = 'capture',
  /** Scrolls the page, and a hint tells how to zoom. */
  DoNotCaptureShowMessage = 'do_not_capture_show_message',
  DoNotCapture = 'do_not_capture',
}

/** The value is the canvas's place in the stack of the page. */
export enum EngineVisibility {
  Hidden = -1,
  Shown = 1,
}

/** Where the canvas lies, in pixels of the page. */
export class EngineRect {
  constructor(
    readonly left: number,
    readonly top: number,
    readonly width: number,
    readonly height: number,
    readonly visibility: EngineVisibility,
  ) {}
}

export type EnginePosition = EngineRect & { right?: number; bottom?: number };

/** What the engine has set up for the chapter that it activated last. */
export interface ChapterInit {
  /** The chapter's. */
  id: string;
  /** False before the first chapter. */
  init: boolean;
  camera: boolean;
  annotations: boolean;
  graph: boolean;
  properties: boolean;
  particles: boolean;
  clips: boolean;
  postprocessing: boolean;
  transparency: boolean;
}

/** What the app knows of the canvas and its scene. */
export interface EngineStateModel {
  /** The engine has started. */
  ready: boolean;
  /** The structures of the chapter. Nodes are changed in place; each change brings a new record around them. */
  viewGraph: TreeGraph;
  hoveredNode?: TreeGraphNode | null;
  /** Its name is being edited. */
  labelEditNode?: TreeGraphNode | null;
  /** A description is on its way. */
  queryingAnatomy: boolean;
  engine: string;
  /** Id of the chapter that the engine activated last. */
  chapter: string;
  chapterInit: ChapterInit;
  showProgressBar: boolean;
  showCameraBar: boolean;
  showLabels: boolean;
  activeTool: EngineTool;
  animationPlaying: boolean;
  /** Chapters start their animations by themselves. */
  autoplay: boolean;
  /** Narration is on. */
  playAudio: boolean;
  /** The canvas takes part in the page. */
  display: boolean;
  /** The canvas can be seen. */
  visible: boolean;
  scrollMode: ScrollCaptureMode;
  playbackSpeed: number;
  xrayModeEnabled: boolean;
  /** What the open menu is about. */
  contextmenu: { node: TreeGraphNode | null; hit: PickResult | null };
  enginePosition?: EnginePosition;
  watermarkEnabled?: boolean;
}

export const ENGINE = new StateToken<EngineStateModel>('engine');

export const EngineStateDefaults: EngineStateModel = {
  ready: false,
  viewGraph: createTreeGraph(),
  queryingAnatomy: false,
  engine: '',
  chapter: '',
  chapterInit: {
    id: '',
    init: false,
    camera: false,
    annotations: false,
    graph: false,
    properties: false,
    particles: false,
    clips: false,
    postprocessing: false,
    transparency: false,
  },
  showProgressBar: true,
  showCameraBar: true,
  showLabels: true,
  activeTool: EngineTool.Select,
  animationPlaying: true,
  autoplay: true,
  playAudio: false,
  display: true,
  visible: true,
  scrollMode: ScrollCaptureMode.Capture,
  playbackSpeed: 1,
  xrayModeEnabled: false,
  contextmenu: { node: null, hit: null },
};
