import type { RGB } from '../../render/types';
import type { Point } from '../types';
import type { SceneGroup } from './scene-group';

export interface Transform {
  pivot?: Partial<Point>;
  translate?: Partial<Point>;
  scale?: Partial<Point>;
  /** In degrees. */
  rotate?: Partial<Point>;
}

/** One mesh, by the ids of its assets. */
export interface RenderableConfig {
  geometryId?: string | null;
  materialId?: string | null;
  morphId?: string | null;
  layer?: number;
}

/** A node of a module's scene graph. With children it becomes a group. */
export interface NodeRecord extends RenderableConfig, Transform {
  /** Up to its first "-" it names the model. */
  objectId?: string;
  objects?: NodeRecord[] | null;
  /** Meshes besides the node's own. */
  renderables?: RenderableConfig[];
  transformId?: string | null;
  tags?: string[];
  /** Fills the cut where a plane clips the object. */
  capColor?: RGB;
  opacity?: unknown;
  shown?: boolean;
  displayName?: string;
  description?: string;
  fmaId?: string | number;
}

/** What a scene object is made of: its record, completed. */
export interface ObjectConfig extends NodeRecord {
  objectId: string;
  modelId?: string;
  moduleId?: string;
  parentObjectId?: string | null;
  parent?: SceneGroup | null;
  group?: boolean;
  /** The content gave it no id. */
  anonymous?: boolean;
  reflectedX?: boolean;
  reflectedY?: boolean;
  reflectedZ?: boolean;
  /** Ids that the parts of the object would have had. */
  anonymousIdToRenderableIndex?: Record<string, number>;
}
