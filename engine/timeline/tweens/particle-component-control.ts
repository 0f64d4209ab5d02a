/*
 * Writes tweened numbers and vectors into one component of a particle system. Each update finds
 * the system through tweenParticleLookup, then the component, and calls apply if the system is
 * enabled. Apply copies plain values first, rebuilds the component's matrix from rotation and
 * scale, and ends with the shape, if there is one.
 */
import { vec3 } from 'gl-matrix';
import { log } from '../../core/log';
import { math } from '../../core/math';
import type { Point } from '../../types';
import { reportOnce, type TweenControl } from './control';
import { tweenParticleLookup } from './particle-lookup';

type Group = Partial<Point> | undefined;

const NUMBERS = [
  'average',
  'variance',
  'forceAverage',
  'forceVariance',
  'frequency',
  'friction',
  'radius',
  'directionVariance',
] as const;
const VECTOR_GROUPS = [
  'position',
  'translate',
  'scale',
  'rotate',
  'directionAverage',
  'shapeTranslate',
  'shapeScale',
  'shapeRotate',
] as const;

/** What one component does to the particles of its system. */
export class ParticleComponentControl implements TweenControl {
  /**
   * The groups start empty, which means no change until they get an x.
   */
  attr = {
    attr: {} as Partial<Record<(typeof NUMBERS)[number], number>> | undefined,
    ...(Object.fromEntries(VECTOR_GROUPS.map((group) => [group, {}])) as Record<
      (typeof VECTOR_GROUPS)[number],
      Group
    >),
  };
  private readonly reportMissing = reportOnce(log.warn);

  constructor(
    private readonly systemId: string,
    private readonly componentId: string,
  ) {}

  update(): void {
    const system = tweenParticleLookup(this.systemId);
    if (!system) {
      return this.reportMissing("ParticleComponentControl: can't find system: ", this.systemId);
    }
    const component = system.components[this.componentId];
    if (!component) {
      return this.reportMissing(
        `ParticleComponentControl: can't find component: ${this.componentId}`,
      );
    }
    // Checked after the lookups, so a missing component is reported even for a disabled system.
    if (system.enabled) this.apply(component);
  }

  /** Vectors that the component doesn't have stay away. */
  private apply(component: any): void {
    const { attr, position, translate, scale, rotate, directionAverage } = this.attr;
    for (const name of NUMBERS) {
      const value = attr?.[name];
      // Friction is stored as the part that remains: 0.1 becomes 0.9. It is worked out from attr
      // and not from the component, so repeated updates don't add up.
      if (value !== undefined) component[name] = name === 'friction' ? 1 - value : value;
    }
    copy(position, component.position);
    copy(translate, component.translate);
    const rotation = toArray(rotate);
    const scaling = toArray(scale);
    // One of the two is enough to rebuild the matrix; the other is then passed as null.
    if (component.xform && (rotation || scaling)) {
      math.buildRotationScaleMat3(component.xform, rotation, scaling);
    }
    // Scales a newly copied direction to length 1: (0, 3, 4) becomes (0, 0.6, 0.8). Without a new
    // one the old direction stays untouched.
    if (copy(directionAverage, component.directionAverage)) {
      vec3.normalize(component.directionAverage, component.directionAverage);
    }
    const { shape } = component;
    if (!shape) return;
    const { shapeTranslate, shapeRotate, shapeScale } = this.attr;
    copy(shapeTranslate, shape.translate);
    copy(shapeRotate, shape.rotate);
    copy(shapeScale, shape.scale);
    // Has to follow the three copies, so that it works with the new values.
    shape.updateXform();
  }
}

function copy(group: Group, vector: vec3 | null | undefined): boolean {
  // x stands for the whole group: without it the vector keeps its values and the caller gets
  // false.
  if (group?.x === undefined || !vector) return false;
  math.vec3ObjToArray(group, vector);
  return true;
}

function toArray(group: Group): number[] | null {
  return group?.x === undefined ? null : [group.x, group.y ?? 0, group.z ?? 0];
}
