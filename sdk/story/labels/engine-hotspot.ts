import { ContentBlock } from '../chapters/content-block';
import { StoryLabel } from './story-label';

/** The look of a label, as stories store it. */
export enum HotspotTheme {
  classicAnnotation = 'classic-annotation',
  classicHotspot = 'classic-hotspot',
  studioNext = 'studio-light',
}

export enum HotspotType {
  Circle = 'circle',
  CirclePlus = 'circle-plus',
  CircleMinus = 'circle-minus',
  Label = 'label',
  CircleLabel = 'circle-label',
}

/** A label, or one of its two states, as a chapter record stores it. */
export interface EngineHotspot {
  shown?: boolean;
  objectId?: string;
  renderableIndex?: number;
  primitiveIndex?: number;
  barycentric?: number[];
  pos?: number[];
  dir?: number[];
  labelOffset?: [x: number, y: number];
  /** A `HotspotTheme`. */
  theme?: string;
  title?: string;
  description?: string;
  /** A `HotspotType`. */
  type?: string;
  /** Words that tell how pin, wire and tag look. */
  className?: string;
  /** What a click does: verbs, most with a path behind a colon. */
  actions?: string[];
  /** The path in the story's record where the actions are instead. */
  actionSrc?: string;
  contentBlocks?: ContentBlock[];
  /** What the other members can't say of the label that begins with this record. Older stories lack it. */
  label?: Partial<StoryLabel>;
}

/** An older kind of label. Stories still hold them, embedding pages still send them, and nobody writes them. */
export interface AnnotationRecord {
  annotationId?: string;
  title?: string;
  description?: string;
  objectId?: string;
  barycentric?: number[];
  primitiveIndex?: number;
  renderableIndex?: number;
  pos?: number[];
  dir?: number[] | { x: number; y: number; z: number };
  labelOffset?: [x: number, y: number];
  occludable?: boolean;
  shown?: boolean;
  labelShown?: boolean;
}
