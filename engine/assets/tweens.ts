/*
 * Builds tweens from the records of a library and gathers them in one animation under the
 * library's id. `parseLibrary` takes the model from that id, finds or makes its leaf timeline, and
 * has `createTween` check each record and choose its control by the second half of its type. A
 * record that fails is logged and left out, and the others go on. The animation is added to
 * `timeline` first and to the leaf after that, and `unloadLibrary` releases it through the leaf.
 */
import { log } from '../core/log';
import { LeafTimeline } from '../timeline/leaf-timeline';
import { timeline } from '../timeline/timeline';
import { CameraControl } from '../timeline/tweens/camera-control';
import type { TweenControl } from '../timeline/tweens/control';
import { FresnelControl } from '../timeline/tweens/fresnel-control';
import { MaterialControl } from '../timeline/tweens/material-control';
import { ObjectControl } from '../timeline/tweens/object-control';
import { ObjectTransformControl } from '../timeline/tweens/object-transform-control';
import { ParticleComponentControl } from '../timeline/tweens/particle-component-control';
import { ParticleSystemControl } from '../timeline/tweens/particle-system-control';
import { Switch } from '../timeline/tweens/switch';
import { TextureControl } from '../timeline/tweens/texture-control';
import { Tween, type TweenTarget } from '../timeline/tweens/tween';
import { TweenAnimation } from '../timeline/tweens/tween-animation';

export interface TweenRecord {
  /** What to do and to what, such as "tween:camera". */
  type: string;
  /** In seconds of the model's time. */
  keys: number[];
  /**
   * One for each key, and at least two; `createTween` refuses anything else.
   */
  targets: TweenTarget[];
  objectId?: string;
  /**
   * Used for "objectAttr" when there is neither `objectId` nor `targetId`. These ids are passed on
   * as written, without the model being added.
   */
  objectIds?: string[];
  materialId?: string;
  /**
   * Stands in for a missing `objectId` or `materialId` in the object, material and texture
   * controls.
   */
  targetId?: string;
  targetLayer?: number;
  fresnelType?: string;
  particleSystemId?: string;
  componentId?: string;
  options?: object;
}

export interface TweenLibrary {
  tweens?: Record<string, TweenRecord>;
}

type ControlFactory = (model: string, record: TweenRecord, tweenId: string) => TweenControl;

/**
 * The keys are the second half of a record's type: "lerp:objectAttr" leads to `objectAttr`. A new
 * entry here is at once accepted by `createTween`.
 */
const CONTROLS: Record<string, ControlFactory> = {
  objectAttr: (model, record, tweenId) => {
    const objectId = complete(model, record.objectId ?? record.targetId);
    return new ObjectControl(model, objectId ? [objectId] : (record.objectIds ?? []), tweenId);
  },
  objectXForm: (model, { objectId, targetId, targets }) =>
    new ObjectTransformControl(model, complete(model, objectId ?? targetId)!, targets[0]),
  material: (model, { materialId, targetId, targets }) =>
    new MaterialControl(model, complete(model, materialId ?? targetId)!, targets[0]),
  texture: (model, { materialId, targetId, targetLayer }) =>
    new TextureControl(model, complete(model, materialId ?? targetId)!, targetLayer),
  fresnel: (model, { materialId, fresnelType }) =>
    new FresnelControl(model, complete(model, materialId)!, fresnelType!),
  // Particle ids go on as written; the model isn't put before them.
  particleSystem: (_model, { particleSystemId }) => new ParticleSystemControl(particleSystemId!),
  particleComponent: (_model, { particleSystemId, componentId }) =>
    new ParticleComponentControl(particleSystemId!, componentId!),
  camera: () => new CameraControl(),
};

/** Turns the animations of content into tweens. */
export const tweens = {
  parseLibrary(
    libraryId: string,
    library: TweenLibrary,
    _options?: unknown,
    done?: () => void,
  ): void {
    // 'm/film' belongs to the model 'm'.
    const [model] = libraryId.split('/');
    const leaf = timeline.leafTimelines[model] ?? new LeafTimeline(model);
    // `flatMap` lets a failed record vanish by returning an empty list, so `built` holds only
    // finished tweens, in the order of the records.
    const built = Object.entries(library.tweens ?? {}).flatMap(([tweenId, record]) => {
      try {
        return [createTween(model, tweenId, record)];
      } catch (error) {
        log.error('Orvex.timeline.tweenAnimationLoader', (error as Error).message);
        return [];
      }
    });
    if (built.length) {
      timeline.addAnimation(libraryId, new TweenAnimation({ tweens: built }));
    }
    // Has to follow `timeline.addAnimation`, because the leaf is given what `timeline` now holds
    // under the id. For a new library without a usable tween that is undefined, which the leaf
    // logs as an error.
    leaf.addAnimation(libraryId, timeline.animations[libraryId]);
    done?.();
  },

  unloadLibrary(libraryId: string): void {
    timeline.leafTimelines[libraryId.split('/')[0]]?.release(libraryId);
  },
};

function createTween(model: string, tweenId: string, record: TweenRecord): Tween | Switch {
  // A record that is null throws here already, and `parseLibrary` catches that like the errors
  // below.
  const { keys, targets, type } = record;
  if (!keys) throw new Error("Tween attribute missing: 'keys'");
  if (!targets) throw new Error("Tween attribute missing: 'targets'");
  // Comes before the comparison of lengths, so one key with three targets is reported as too few,
  // not as a mismatch.
  if (keys.length < 2 || targets.length < 2) {
    throw new Error('tween has insufficient keys or targets - minimum of two required');
  }
  if (keys.length !== targets.length) {
    throw new Error('tween has mismatching numbers of keys and targets');
  }
  if (!type) throw new Error("Tween attribute missing: 'type'");
  // 'lerp' leaves `target` undefined and ':camera' leaves `kind` empty; both are refused by the
  // next check.
  const [kind, target] = type.split(':');
  if (!kind || !target) throw new Error("Tween attribute invalid: 'type'");
  const isStep = kind === 'switch';
  const isKnown =
    (isStep || kind === 'tween' || kind === 'lerp') && Object.hasOwn(CONTROLS, target);
  if (!isKnown) throw new Error(`Unsupported tween type: ${type}`);
  // The factories read `targets[0]` and the ids without checks of their own, so this has to stay
  // below the checks.
  const control = CONTROLS[target](model, record, tweenId);
  return isStep ? new Switch({ keys, targets, control }) : new Tween({ keys, targets, control });
}

/** Ids of content may leave out the model. */
function complete(model: string, id: string | undefined): string | undefined {
  // An id with a dot counts as complete. In model 'm', 'heart' becomes 'm-heart' and 'm.heart'
  // stays as it is.
  return id === undefined || id.includes('.') ? id : `${model}-${id}`;
}
