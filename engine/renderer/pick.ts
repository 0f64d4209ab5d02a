import type { PickOptions, PickResult as Hit } from '../../render/types';
import { events } from '../core/events';
import { scene } from '../scene/scene';
import type { SceneObject } from '../scene/scene-object';
import { renderer } from './renderer';

/** What lies under a place of the canvas. */
export interface PickResult extends Partial<Omit<Hit, 'objectId'>> {
  /** Null when there is no scene object. */
  objectId: string | null;
  /** Which of the object's meshes. */
  renderableIndex?: number;
}

export const pick = {
  /** Takes pixels from the top left, and what to find out besides the object. */
  pick(x: number, y: number, options?: PickOptions): PickResult | null {
    const result = pick.corePick(x, y, options);
    if (result) events.fire(result.objectId === null ? 'pick.missed' : 'pick.picked', result);
    return result;
  },

  /** The same, without telling anyone. */
  corePick(x: number, y: number, options?: PickOptions): PickResult | null {
    const graph = renderer.getScene();
    if (!graph) return null;
    renderer.fitCanvas();
    const hit = graph.pick(x, y, options);
    if (!hit) return { objectId: null };
    const { objectId: displayId, ...details } = hit;
    const object = hit.name == null ? undefined : scene.objects[hit.name];
    if (!object) return { ...details, objectId: null };
    const renderableIndex = (object as SceneObject).renderables.findIndex(
      ({ geometryNode }) => geometryNode?.id === displayId,
    );
    const result: PickResult = { ...details, objectId: object.objectId };
    if (renderableIndex >= 0) result.renderableIndex = renderableIndex;
    return result;
  },
};
