/*
 * Applies visibility, picking, opacity and colour changes to a list of objects and what lies below
 * them. Each update walks down from the listed objects and runs apply on the items it meets.
 * Visibility is noted in a table of the timeline, while the rest goes straight to the leaves.
 * Values that are undefined in attr change nothing, so a tween affects just what it names.
 */
import { log } from '../../core/log';
import type { ColorModifier, ModifierRange, OpacityModifier } from '../../scene/object-appearance';
import type { SceneItem } from '../../scene/placed-object';
import { scene } from '../../scene/scene';
import type { SceneObject } from '../../scene/scene-object';
import { timeline } from '../timeline';
import { completeObjectId, reportOnce, type TweenControl } from './control';

/** A number, and where in the world it holds. */
interface ModifierGroup {
  val?: number;
  x?: number;
  y?: number;
  z?: number;
  rmin?: number;
  rmax?: number;
}

interface ObjectAttr {
  attr?: { pickable?: boolean; opacity?: number; shown?: boolean };
  tnt?: ModifierGroup & { r?: number; g?: number; b?: number };
  cst?: ModifierGroup;
  sat?: ModifierGroup;
  brt?: ModifierGroup;
  o?: ModifierGroup;
}

const COLOR_GROUPS = [
  { group: 'cst', applyTo: 'contrast', name: '_CONTRAST_TWEEN_' },
  { group: 'sat', applyTo: 'saturation', name: '__SATURATION_TWEEN_' },
  { group: 'brt', applyTo: 'brightness', name: '__BRIGHTNESS_TWEEN_' },
] as const;

/** How objects look, with all that is below them. */
export class ObjectControl implements TweenControl {
  attr: ObjectAttr = { attr: {}, tnt: {}, cst: {}, sat: {}, brt: {}, o: {} };
  /**
   * Completed ids, which serve as keys both in scene.objects and in the chapter's synchronization.
   */
  private readonly objectIds: string[];
  private readonly reportMissing = reportOnce(log.warn);

  constructor(
    model: string,
    objectIds: string[],
    private readonly tweenId: string,
  ) {
    this.objectIds = objectIds.map((id) => completeObjectId(model, id));
  }

  /** Leaves alone what the chapter hides. */
  update(): void {
    const synchronization = timeline.activeRoot?._nowBranch?.synchronization;
    for (const objectId of this.objectIds) {
      const object = scene.objects[objectId];
      if (!object) {
        const message = `'lerp:objectAttr' tween can't find object: ${objectId}`;
        return this.reportMissing('Orvex.timeline.TweenAnimation', message);
      }
      // Just an explicit false skips the object and its subtree; an object without an entry goes
      // on.
      if (synchronization?.[objectId]?.['shown'] === false) continue;
      object.traverseDown(this.apply);
    }
  }

  /**
   * An arrow function, because traverseDown gets it as a bare callback and it still needs this.
   */
  private apply = (object: SceneItem): void => {
    const { pickable, opacity, shown } = this.attr.attr ?? {};
    // Comes before the leaf test, so groups get their entry as well.
    if (shown !== undefined) timeline.objectVisibilityUpdates[object.objectId] = shown;
    if (!object.isLeaf()) return;
    // The value may be a number between two keys: 0 becomes false, 0.5 becomes true.
    if (pickable !== undefined) object.setPickable(!!pickable);
    // The test against undefined lets an opacity of 0 through. Steady objects keep theirs.
    if (opacity !== undefined && !object.isSteady()) object.setOpacity(opacity);
    this.applyModifiers(object);
  };

  private applyModifiers(object: SceneObject): void {
    const { o, tnt } = this.attr;
    if (o?.val !== undefined) {
      const modifier: OpacityModifier = { value: o.val, range: readRange(o) };
      // The name holds the tween's id, so it stays the same from update to update and differs
      // between tweens with different ids.
      object.setOpacityModifier(`__OPACITY_TWEEN_${this.tweenId}`, modifier);
    }
    // Red decides for the whole colour: a target that gives r must give g and b too.
    if (tnt?.r !== undefined) {
      const value = [tnt.r, tnt.g!, tnt.b!];
      const modifier: ColorModifier = { applyTo: 'tintColor', value, range: readRange(tnt) };
      object.setColorModifier(`__TINT_COLOR_TWEEN_${this.tweenId}`, modifier);
    }
    for (const { group, applyTo, name } of COLOR_GROUPS) {
      const values = this.attr[group];
      if (values?.val === undefined) continue;
      const modifier: ColorModifier = { applyTo, value: values.val, range: readRange(values) };
      object.setColorModifier(`${name}${this.tweenId}`, modifier);
    }
  }
}

function readRange({ x, y, z, rmin, rmax }: ModifierGroup): ModifierRange | null {
  // x decides whether there is a range, and 0 counts as given. With x it needs the other four: x
  // 1, y 2, z 3, rmin 4, rmax 9 gives centre [1, 2, 3] and radii 4 and 9. Without x the range is
  // null.
  return x === undefined ? null : { center: [x, y!, z!], minRadius: rmin!, maxRadius: rmax! };
}
