/*
 * Answers for a subtree by asking the nodes below. Most questions go to the direct children and so
 * work their way down, while visibility and the lists of objects start from the leaves. An empty
 * group counts as renderable and pinnable, but neither as seen nor as clippable, as `every` and
 * `some` have it.
 */
import type { ObjectConfig } from './node-record';
import { PlacedObject } from './placed-object';
import type { SceneObject } from './scene-object';

type Visit = (leaf: SceneObject) => void;

/** An inner node of the tree. It moves what is below it; it has no looks of its own. */
export class SceneGroup extends PlacedObject {
  layer?: number;

  constructor(config: ObjectConfig) {
    super(config);
    this.layer = config.layer;
    this.applyOwnTransform(config);
  }

  override isLeaf(): this is SceneObject {
    return false;
  }

  override checkRenderable(): void {
    for (const child of this.objects) child.checkRenderable();
  }

  override isRenderable(): boolean {
    return this.objects.every((child) => child.isRenderable());
  }

  isVisible(): boolean {
    return this.getLeafObjects().every((leaf) => leaf.isVisible());
  }

  isSeen(): boolean {
    return this.objects.some((child) => child.isSeen());
  }

  isClippable(): boolean {
    return this.objects.some((child) => child.isClippable());
  }

  isPinnable(): boolean {
    return this.objects.every((child) => child.isPinnable());
  }

  getDefaultProperties() {
    return {
      shown: false,
      pickable: true,
      backfaces: false,
      glassFactor: 0,
      murkiness: 1,
      opacity: 1,
    };
  }

  /**
   * The group's own flag comes first, then each child gets the same value. A leaf overrides this
   * method to choose its front face anew.
   */
  protected override setReflected(axis: 'X' | 'Y' | 'Z', reflected: boolean): void {
    super.setReflected(axis, reflected);
    for (const child of this.objects) child[`setReflected${axis}`](reflected);
  }

  /**
   * Builds a new list, so a loop still running over the old one skips nobody.
   */
  _removeObject(objectId: string): void {
    this.objects = this.objects.filter((child) => child.objectId !== objectId);
  }

  getRenderableObjects(fn?: Visit): SceneObject[] {
    return select(this.getLeafObjects(), (leaf) => leaf.isRenderable(), fn);
  }

  getShownObjects(fn?: Visit): SceneObject[] {
    return select(this.getLeafObjects(), (leaf) => leaf.shown, fn);
  }
}

/**
 * The choice is complete before `fn` runs, so a callback that hides a leaf cannot change the
 * result.
 */
function select(leaves: SceneObject[], isChosen: (leaf: SceneObject) => boolean, fn?: Visit) {
  const chosen = leaves.filter(isChosen);
  if (fn) chosen.forEach(fn);
  return chosen;
}
