/*
 * Accelerates particles along a chain of nodes that are added in order. A particle first heads for
 * the start node, then follows the direction of each stretch, and is left alone after the last
 * node. Its place in the chain is an index in the paths attribute, while the vectors of the
 * current particle pass between the methods in shared scratch variables.
 */
import { vec3 } from 'gl-matrix';
import type { ParticleAttributes, PathNodeConfig } from './particle-types';
import { spreadUpwards } from './random';
import { ShapedUpdater } from './shaped-updater';
import { readVector, writeVector } from './vectors';

/** The end of a stretch of the path. The first node only starts it. */
export interface PathNode {
  position: vec3;
  radius: number;
  forceAverage: number;
  forceVariance: number;
  first: boolean;
  /**
   * These three describe the stretch from the previous node to this one and are absent on the
   * first node.
   */
  vec?: vec3;
  dir?: vec3;
  length?: number;
}

// Scratch
const position = vec3.create();
const velocity = vec3.create();
/**
 * Filled by approachStart or followStretch, and read by guide right after.
 */
const pull = vec3.create();

/** Draws particles along a chain of nodes. Each remembers the node that it heads for. */
export class Path extends ShapedUpdater {
  nodes: PathNode[] = [];

  addNode({ position: place, radius, forceAverage, forceVariance = 0 }: PathNodeConfig): void {
    const first = !this.nodes.length;
    const node = {
      position: vec3.clone(place as vec3),
      radius,
      forceAverage,
      forceVariance,
      first,
    };
    this.nodes.push(node);
    this.measure(this.nodes.length - 1);
  }

  updateNode(index: number, changes: Partial<PathNodeConfig>): void {
    const node = this.nodes[index];
    if (changes.position) {
      vec3.copy(node.position, changes.position as vec3);
      this.measure(index);
      // The next stretch starts at this node, so its direction and length change as well. Behind
      // the last node this does nothing.
      this.measure(index + 1);
    }
    node.radius = changes.radius || node.radius;
    node.forceAverage = changes.forceAverage || node.forceAverage;
  }

  private measure(index: number): void {
    const node = this.nodes[index];
    if (!node || node.first) return;
    node.vec = vec3.subtract(vec3.create(), node.position, this.nodes[index - 1].position);
    node.dir = vec3.normalize(vec3.create(), node.vec);
    node.length = vec3.length(node.vec);
  }

  protected act(first: number, last: number, attributes: ParticleAttributes, dt: number): void {
    for (let index = first; index < last; index++) this.guide(index, attributes, dt);
  }

  private guide(index: number, attributes: ParticleAttributes, dt: number): void {
    const { positions, velocities, paths } = attributes;
    // An index past the last node means the particle is through, and it keeps its velocity.
    if (!this.nodes[paths![index]]) return;
    readVector(positions, index, position);
    readVector(velocities, index, velocity);
    const node = this.nodes[paths![index]].first
      ? this.approachStart(index, paths!)
      : this.followStretch(index, paths!);
    if (!node) return;
    const force = spreadUpwards(node.forceAverage, node.forceVariance) * dt;
    // The pull has length 1, so the force alone sets the change: 10 per second over 0.02 seconds
    // adds 0.2 to the speed along it.
    vec3.scaleAndAdd(velocity, velocity, pull, force);
    writeVector(velocities, index, velocity);
  }

  private approachStart(index: number, paths: Uint8Array): PathNode | undefined {
    const start = this.nodes[paths[index]];
    // Inside the radius the particle moves on and is drawn to the next node in the same frame.
    if (vec3.distance(position, start.position) < start.radius) paths[index]++;
    const node = this.nodes[paths[index]];
    if (node) vec3.normalize(pull, vec3.subtract(pull, node.position, position));
    return node;
  }

  /** Past a node the particle turns into the next stretch. */
  private followStretch(index: number, paths: Uint8Array): PathNode | undefined {
    const reached = this.nodes[paths[index]];
    vec3.subtract(pull, position, this.nodes[paths[index] - 1].position);
    // Measures progress along the stretch only. On one from (0, 0, 0) to (10, 0, 0), a particle at
    // (10.5, 3, 0) has come 10.5 and is past the end, however far it is to the side.
    const hasPassed = vec3.dot(pull, reached.dir!) > reached.length!;
    if (hasPassed) paths[index]++;
    const node = this.nodes[paths[index]];
    if (!node) return undefined;
    // Keeps the speed and changes only the direction, so the particle doesn't drift on along the
    // old stretch.
    if (hasPassed) vec3.scale(velocity, node.dir!, vec3.length(velocity));
    vec3.copy(pull, node.dir!);
    return node;
  }
}
