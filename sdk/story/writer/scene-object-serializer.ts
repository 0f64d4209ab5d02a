import { Point, SceneItem } from '../../engine-bridge/engine-types';
import { ModuleRecord } from '../load/module-record';

export type NodeRecord = NonNullable<ModuleRecord['sceneGraph']>[number];
/** The ids of objects that are left out. */
export type TrimMap = Record<string, boolean>;

type Transform = Pick<NodeRecord, 'translate' | 'rotate' | 'scale' | 'pivot'>;
type Renderable = Extract<SceneItem, { renderables: unknown }>['renderables'][number];

const NEGLIGIBLE = 1e-4;
const AXES = ['x', 'y', 'z'] as const;
/** With the value that each axis has where nothing is transformed. */
const TRANSFORM_PARTS = [
  ['translate', 0],
  ['rotate', 0],
  ['scale', 1],
  ['pivot', 0],
] as const;

/** Writes objects of the scene as stories store them: only what differs from a plain object. */
export const SceneObjectSerializer = {
  /** Without the axes, and then the vectors, that change nothing. */
  filterTransformProperties(transform: Transform): Transform {
    const filtered: Transform = {};
    for (const [part, initial] of TRANSFORM_PARTS) {
      const vector: Partial<Point> = {};
      for (const axis of AXES) {
        const value = transform[part]?.[axis] ?? initial;
        if (Math.abs(value - initial) > NEGLIGIBLE) vector[axis] = value;
      }
      if (Object.keys(vector).length) filtered[part] = vector;
    }
    return filtered;
  },

  serializeObjectProperties(object: SceneItem): NodeRecord & { backfaces?: boolean } {
    const { displayName, layer, parent } = object;
    return {
      ...('backfaces' in object && object.backfaces && { backfaces: true }),
      ...(displayName && { displayName }),
      // Without a layer of its own it would take over its parent's.
      ...((layer || parent?.layer) && { layer }),
    };
  },

  /** Where the object belongs, wherever an animation has it just now. */
  serializeTransformData(object: SceneItem): Transform {
    const { translate, rotate, scale, pivot } = object.restTransform ?? object;
    return SceneObjectSerializer.filterTransformProperties({ translate, rotate, scale, pivot });
  },

  serializeRenderables(object: SceneItem): NodeRecord {
    const renderables = 'renderables' in object ? object.renderables.map(writeRenderable) : [];
    return renderables.length > 1 ? { renderables } : { ...renderables[0] };
  },

  /** With all that lies below the object. Null when it is left out. */
  serializeOrvexObject(object: SceneItem, trim: TrimMap): NodeRecord | null {
    const { objectId, transformId, objects } = object;
    if (trim[objectId]) return null;
    return {
      objectId,
      ...SceneObjectSerializer.serializeObjectProperties(object),
      ...(transformId ? { transformId } : SceneObjectSerializer.serializeTransformData(object)),
      ...SceneObjectSerializer.serializeRenderables(object),
      ...(objects.length && { objects: serializeObjects(objects, trim) }),
    };
  },
};

export function serializeObjects(objects: readonly SceneItem[], trim: TrimMap): NodeRecord[] {
  const nodes = objects.map((object) => SceneObjectSerializer.serializeOrvexObject(object, trim));
  return nodes.filter((node) => node !== null);
}

function writeRenderable({ geometryId, morphId, materialId, layer }: Renderable): NodeRecord {
  return {
    ...(geometryId && { geometryId }),
    ...(morphId && { morphId }),
    ...(materialId && { materialId }),
    ...(layer && { layer }),
  };
}
