/*
 * Ends, bounces or holds back particles when their lifetime, a shape or a path calls for it. The
 * constraints loop from first up to but not including last and write straight into the shared
 * attribute arrays; ending a particle just sets its byte in dead or stopped. Shape constraints can
 * also wait until a bit in traps is set, and path constraints go by the node index in paths.
 */
import { vec3 } from 'gl-matrix';
import type { Constraint, Direction, ParticleAttributes } from './particle-types';
import type { Path, PathNode } from './path';
import type { Shape } from './shapes';
import { readVector, writeVector } from './vectors';

// Scratch
const point = vec3.create();
const normal = vec3.create();
const velocity = vec3.create();

type Fate = 'dead' | 'stopped';

/** Ends a particle with its lifetime. */
class LifetimeEnd implements Constraint {
  constructor(private readonly fate: Fate) {}

  constrain(first: number, last: number, attributes: ParticleAttributes): void {
    const { ages, lifetimes, [this.fate]: ended } = attributes;
    if (!ages || !lifetimes) return;
    for (let index = first; index < last; index++) {
      if (ages[index] >= lifetimes[index]) ended[index] = 1;
    }
  }
}

class LifetimeKill extends LifetimeEnd {
  constructor() {
    super('dead');
  }
}
class LifetimeStop extends LifetimeEnd {
  constructor() {
    super('stopped');
  }
}

/** Acts on particles on one side of a shape. One that traps lets each particle first come from the other side. */
abstract class ShapeConstraint implements Constraint {
  readonly trap: boolean;
  readonly trapMask: number;

  constructor(
    public shape: Shape,
    public direction: Direction,
    trapIndex: number,
  ) {
    this.trap = trapIndex >= 0;
    // There is one bit for a trap, so indices run from 0 to 31. 1 << 31 is negative, and >>> 0
    // makes it 2147483648.
    this.trapMask = this.trap ? (1 << trapIndex) >>> 0 : 0;
  }

  constrain(first: number, last: number, attributes: ParticleAttributes): void {
    const { positions, traps } = attributes;
    for (let index = first; index < last; index++) {
      if (this.shape[this.direction](positions, index)) {
        // With bit 31 the & gives a negative number, so the test has to be !== 0 and not > 0.
        const isArmed = !this.trap || (traps![index] & this.trapMask) !== 0;
        if (isArmed) this.act(index, attributes);
      } else if (this.trap) {
        // Arms the trap, as the particle is now on the other side. Nothing here clears the bit
        // again.
        traps![index] |= this.trapMask;
      }
    }
  }

  protected abstract act(index: number, attributes: ParticleAttributes): void;
}

class ShapeKill extends ShapeConstraint {
  protected override act(index: number, { dead }: ParticleAttributes): void {
    dead[index] = 1;
  }
}

class ShapeStop extends ShapeConstraint {
  protected override act(index: number, { stopped }: ParticleAttributes): void {
    stopped[index] = 1;
  }
}

/** Puts the particle back on the surface and mirrors its way. */
class ShapeBounce extends ShapeConstraint {
  protected override act(index: number, { positions, velocities }: ParticleAttributes): void {
    this.shape.surfaceProjection(positions, index, point, normal);
    writeVector(positions, index, point);
    readVector(velocities, index, velocity);
    // Takes away twice the part along the normal, which must have length 1: (3, -2, 0) with the
    // normal (0, 1, 0) becomes (3, 2, 0).
    vec3.scaleAndAdd(velocity, velocity, normal, -2 * vec3.dot(velocity, normal));
    writeVector(velocities, index, velocity);
  }
}

/** Keeps particles in a tube around the stretch that they are on. */
class PathRadius implements Constraint {
  nodes: PathNode[];

  constructor(path: Path) {
    // The array is shared with the path, so nodes that are added later count here too.
    this.nodes = path.nodes;
  }

  constrain(first: number, last: number, { positions, paths }: ParticleAttributes): void {
    for (let index = first; index < last; index++) {
      const node = this.nodes[paths![index]];
      // Past the last node there is no entry, and no stretch leads to the first one.
      if (!node || node.first) continue;
      readVector(positions, index, point);
      vec3.subtract(normal, point, this.nodes[paths![index] - 1].position);
      // Leaves the part across the stretch, whose direction must have length 1. An offset of (5,
      // 3, 0) along x gives (0, 3, 0), which a radius of 1 exceeds by 2.
      vec3.scaleAndAdd(normal, normal, node.dir!, -vec3.dot(normal, node.dir!));
      const excess = vec3.length(normal) - node.radius;
      // Written this way round, the test skips NaN as well.
      if (!(excess > 0)) continue;
      vec3.scaleAndAdd(point, point, vec3.normalize(normal, normal), -excess);
      writeVector(positions, index, point);
    }
  }
}

/** Ends a particle behind the last node. */
class PathEnd implements Constraint {
  nodes: PathNode[];

  constructor(
    path: Path,
    private readonly fate: Fate,
  ) {
    this.nodes = path.nodes;
  }

  constrain(first: number, last: number, attributes: ParticleAttributes): void {
    for (let index = first; index < last; index++) {
      const hasArrived = attributes.paths![index] >= this.nodes.length;
      if (hasArrived) attributes[this.fate][index] = 1;
    }
  }
}

class PathKill extends PathEnd {
  constructor(path: Path) {
    super(path, 'dead');
  }
}
class PathStop extends PathEnd {
  constructor(path: Path) {
    super(path, 'stopped');
  }
}

export const constraints = {
  LifetimeKill,
  LifetimeStop,
  PathKill,
  PathRadius,
  PathStop,
  ShapeBounce,
  ShapeStop,
  ShapeKill,
};
