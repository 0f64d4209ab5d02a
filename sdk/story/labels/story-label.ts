import { immerable } from 'immer';
import { CameraRecord } from '../../engine-bridge/engine-types';
import { ContentBlock } from '../chapters/content-block';

export enum PinType {
  Default = 'default',
  Plus = 'plus',
  Minus = 'minus',
  PlusMinus = 'plusMinus',
  Sequential = 'sequential',
  None = 'None',
}

export enum LabelTheme {
  Annotation = 'annotation',
  Classic = 'classic',
  StudioNext = 'studioNext',
  Context = 'context',
}

export enum SequentialType {
  Alphabetical = 'alphabetical',
  Numerical = 'numerical',
}

export enum ErrandType {
  flyToChapter = 'flyToChapter',
  flyToObject = 'flyToObject',
  flyToCamera = 'flyToCamera',
}

/** Back to the chapter's own camera. */
export interface FlyToChapterErrand {
  type: ErrandType.flyToChapter;
  value: null;
}

export interface FlyToObjectErrand {
  type: ErrandType.flyToObject;
  /** Absent where the story names an object that it doesn't hold. */
  value?: string;
}

export interface FlyToCameraErrand {
  type: ErrandType.flyToCamera;
  value?: CameraRecord;
}

/** A flight of the camera that a label asks for. */
export type Errand = FlyToChapterErrand | FlyToObjectErrand | FlyToCameraErrand;

export interface LabelStateEntry {
  title: null;
  description: null;
  errands: Errand[];
}

/** A pin on the model, or in free space, with a tag that says what is there. */
export class StoryLabel {
  static readonly [immerable] = true;

  id!: string;
  chapterId!: string;
  /** Markdown, as the description. */
  title: string;
  description?: string;
  contentBlocks?: ContentBlock[];

  pinType = PinType.PlusMinus;
  /** For sequential pins. */
  sequentialType = SequentialType.Alphabetical;
  theme = LabelTheme.StudioNext;
  expandTag = true;
  showDescription = true;
  /** The description folds away until the label is selected. */
  collapseDescription = false;
  pinGlow = false;
  hideWire = false;
  hideTag = false;
  /** Hides while its anchor is behind the model. */
  occludable?: boolean;
  shown = true;
  /** The tag alone. Only annotations say so. */
  labelShown?: boolean;

  // The anchor: a point in a triangle of an object, or a place in the world.
  objectId?: string;
  renderableIndex?: number;
  /** The offset of the triangle's first vertex index. 0 is a triangle too. */
  primitiveIndex?: number;
  barycentric?: number[];
  pos?: number[];
  /** Where the pin points. */
  dir?: number[];
  /** From the pin to the tag, in pixels of the screen. */
  offset?: [x: number, y: number];

  /** Selecting the label flies the camera. */
  flyTo?: boolean;
  flyToTarget?: ErrandType | null;
  cameraPosition?: CameraRecord;
  /** Empty, or two: the unselected state and the selected one. */
  states: LabelStateEntry[] = [];

  constructor(title: string) {
    this.title = title;
  }
}
