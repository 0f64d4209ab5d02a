/*
 * Blends the geometry below between the two targets that enclose a factor. On the first use of a
 * core the config is read into typed arrays, gaps are filled from neighbouring targets, and a
 * buffer is made for each attribute; setFactor then only picks a pair and a blend, which compiling
 * passes down through the state stack. Nodes with the same coreId share targets and blend. A core
 * without targets, after a bad config or a failed upload, stays valid and morphs nothing. The
 * arrays are kept in main memory, as the buffers must be rebuilt from them on a restored context.
 */
import { errors, Plexora_error } from '../core/errors';
import { Plexora_NodeFactory } from '../core/node-factory';
import { createVertexBuffer, type ArrayBuffer } from '../gl/array-buffer';
import type { NodeConfig, StateCore } from '../types';
import type { CreateBuffer } from './geometry-core';
import type { MorphedMesh } from './morphed-mesh';
import { Node } from './node';
import { StateStack } from './state-stack';

type Numbers = ArrayLike<number>;
type Positions = Float32Array | Uint16Array;

interface TargetConfig {
  positions?: Numbers;
  positionDecodeMat?: Numbers | null;
  normals?: Numbers;
  uv?: Numbers;
  uv2?: Numbers;
}

/** Another shape for the geometry below, in main memory and on the GPU. */
export interface MorphTarget {
  positions?: Positions;
  positionDecodeMat?: Numbers | null;
  normals?: Float32Array | Int8Array;
  uv?: Float32Array;
  uv2?: Float32Array;
  vertexBuf?: ArrayBuffer;
  normalBuf?: ArrayBuffer;
  uvBuf?: ArrayBuffer;
  uvBuf2?: ArrayBuffer;
}

export interface MorphGeometryCore extends StateCore {
  keys: number[];
  /** Without targets nothing morphs. */
  targets?: MorphTarget[];
  /** The targets on both sides of the current factor, and where between them it lies. */
  key1: number;
  /**
   * One more than key1, so both are valid indices only with at least two targets.
   */
  key2: number;
  /**
   * 0 at key1 and 1 at key2; below 0 or above 1 when the factor lies beyond the keys.
   */
  factor: number;
  compressedPositions: boolean;
  compressedNormals: boolean;
  hash: string;
  /** Those below it of which it has derived something. */
  meshes: Set<MorphedMesh>;
}

export interface MorphFrame {
  key1: number;
  key2: number;
  factor: number;
  target1: MorphTarget;
  target2: MorphTarget;
}

const ATTRIBUTES = ['positions', 'normals', 'uv', 'uv2'] as const;

const states = new StateStack<MorphGeometryCore>('morphGeometry', {
  type: 'morphGeometry',
  coreId: null,
  stateId: 0,
  useCount: 0,
  empty: true,
  hash: '',
} as MorphGeometryCore);

/** Deforms the geometry below along a row of targets. */
export class MorphGeometry extends Node {
  declare core: MorphGeometryCore;
  /** Told of each change of the blend, and of each change of the targets. */
  onUpdate?: (frame: MorphFrame) => void;
  onFrameUpdate?: (frame: MorphFrame) => void;
  /**
   * In units of the keys, as the caller gave it, while core.factor is the blend between two
   * targets. With keys 0, 10, 20 a factor of 15 here is 0.5 there.
   */
  private factor = 0;

  static load(): void {
    states.load();
    Plexora_NodeFactory.addNodeType('morphGeometry', MorphGeometry);
  }

  override _init(config: NodeConfig): void {
    const { core } = this;
    if (core.useCount === 1) this.setUp(config);
    if (config['factor'] == null) core.factor = 0;
    else this.setFactor(config['factor']);
  }

  private setUp({ keys = [], targets = [] }: NodeConfig): void {
    const { core } = this;
    // Comes before the checks, so that a rejected config still leaves a complete core, just one
    // without targets.
    Object.assign(core, {
      keys,
      key1: 0,
      key2: 1,
      factor: 0,
      compressedPositions: false,
      compressedNormals: false,
      hash: '',
      meshes: new Set(),
    });
    if (targets.length < 2) return reject('morphGeometry node should have at least two targets');
    if (keys.length !== targets.length) {
      return reject('morphGeometry node mismatch in number of keys and targets');
    }
    core.targets = readTargets(targets);
    // A single quantized target sets the flag for the whole core.
    core.compressedPositions = core.targets.some(({ positionDecodeMat }) => positionDecodeMat);
    core.compressedNormals = core.targets.some(({ normals }) => normals instanceof Int8Array);
    core.webglRestored = () => this.buildBuffers();
    this.buildBuffers();
    const { memory } = this.engine.stats;
    // Asked again, since buildBuffers drops the targets when an upload fails.
    for (const { positions, normals } of core.targets ?? []) {
      memory.morphPositions += positions?.byteLength ?? 0;
      memory.morphNormals += normals?.byteLength ?? 0;
    }
  }

  /**
   * Reads the context at each call, so that a rebuild after a restore uses the one the canvas has
   * then.
   */
  private createBuffer: CreateBuffer = (data, itemSize, normalize) =>
    createVertexBuffer(this.engine.canvas.gl!, data, itemSize, normalize);

  private buildBuffers(): void {
    const { core } = this;
    const targets = core.targets ?? [];
    try {
      for (const target of targets) {
        const { positions, normals, uv, uv2 } = target;
        const isEncoded = normals instanceof Int8Array;
        target.vertexBuf = positions && this.createBuffer(positions, 3);
        target.normalBuf = normals && this.createBuffer(normals, isEncoded ? 2 : 3, isEncoded);
        target.uvBuf = uv && this.createBuffer(uv, 2);
        target.uvBuf2 = uv2 && this.createBuffer(uv2, 2);
      }
    } catch (error) {
      // The failure may come halfway through the row. Targets that were not reached have no
      // buffers yet, and those are skipped.
      for (const target of targets) destroyBuffers(target);
      // From here on the node lets the geometry below through unmorphed: setFactor returns early
      // and the hash stays empty.
      core.targets = undefined;
      core.compressedPositions = core.compressedNormals = false;
      const message = `Failed to allocate VBO(s) for morphGeometry: ${(error as Error).message}`;
      Plexora_error.fatalError(errors.ERROR, message);
    }
  }

  override _compile(): void {
    const { core } = this;
    // Built at the first compile and then kept, because the set of attributes does not change with
    // the factor.
    core.hash ||= buildHash(core);
    states.compileBelow(this, core);
  }

  override _destroy(): void {
    const { core, engine } = this;
    // Others still use the core; the last one to go cleans up.
    if (core.useCount !== 1) return;
    for (const mesh of core.meshes) mesh.destroy();
    if (!document.getElementById(engine.canvas.canvasId)) return;
    for (const target of core.targets ?? []) destroyBuffers(target);
  }

  /** Chooses the two targets whose keys enclose the factor. Beyond the keys their change goes on. */
  setFactor(factor?: unknown): void {
    const { core } = this;
    const { keys, targets, key1: lastKey1, factor: lastBlend } = core;
    // Undefined, null and text that is no number become 0.
    const value = Number(factor) || 0;
    this.factor = value;
    if (!targets) return;

    let { key1 } = core;
    // The keys must ascend. A factor outside them goes straight to the first or last pair;
    // otherwise the loops below walk from the pair chosen last, which takes few steps when the
    // factor moves smoothly. Both compare strictly, so a factor exactly on a key keeps the present
    // pair: at 10 with keys 0, 10, 20 that is blend 1 of the first or 0 of the second.
    if (value < keys[0]) key1 = 0;
    else if (value > keys[keys.length - 1]) key1 = keys.length - 2;
    while (key1 > 0 && keys[key1] > value) key1--;
    while (key1 < keys.length - 2 && keys[key1 + 1] < value) key1++;
    core.key1 = key1;
    core.key2 = key1 + 1;
    // Not clamped. With keys 0, 10, 20 a factor of 25 gives (25 - 10) / 10 = 1.5, and -5 gives
    // -0.5.
    core.factor = (value - keys[key1]) / (keys[key1 + 1] - keys[key1]);

    const hasNewTargets = key1 !== lastKey1;
    if (hasNewTargets || core.factor !== lastBlend) {
      // The frame object is made only if somebody listens, as this may run for every picture.
      if (this.onUpdate || this.onFrameUpdate) {
        const frame = this.getCurrentFrame();
        // The core is already up to date here, and onUpdate is told before onFrameUpdate.
        this.onUpdate?.(frame);
        if (hasNewTargets) this.onFrameUpdate?.(frame);
      }
    }
    this.engine.display.imageDirty = true;
  }

  getFactor(): number {
    return this.factor;
  }
  getKeys(): number[] {
    return this.core.keys;
  }
  getTargets(): MorphTarget[] | undefined {
    return this.core.targets;
  }

  getCurrentFrame(): MorphFrame {
    const { key1, key2, factor, targets = [] } = this.core;
    return { key1, key2, factor, target1: targets[key1], target2: targets[key2] };
  }
}

/** An attribute that a target lacks is that of the one before it, or else the first there is. */
function readTargets(configs: TargetConfig[]): MorphTarget[] {
  // Seeds each attribute with the first value found in the row, for targets that come before it.
  // One that no target has stays undefined.
  const carried = Object.fromEntries(
    ATTRIBUTES.map((name) => [name, configs.find((config) => config[name])?.[name]]),
  ) as TargetConfig;
  return configs.map((config) => {
    // Carries over from one target to the next, so the configs must be read in order.
    for (const name of ATTRIBUTES) carried[name] = config[name] ?? carried[name];
    const { positions, normals, uv, uv2 } = carried;
    const { positionDecodeMat } = config;
    // Quantized positions and encoded normals keep their arrays, since their type decides how they
    // are uploaded and decoded.
    return {
      positionDecodeMat,
      positions: positionDecodeMat ? (positions as Positions) : toFloats(positions),
      normals: normals instanceof Int8Array ? normals : toFloats(normals),
      uv: toFloats(uv),
      uv2: toFloats(uv2),
    };
  });
}

function destroyBuffers(target: MorphTarget): void {
  const { vertexBuf, normalBuf, uvBuf, uvBuf2 } = target;
  for (const buffer of [vertexBuf, normalBuf, uvBuf, uvBuf2]) buffer?.destroy();
}

function buildHash({ targets }: MorphGeometryCore): string {
  if (!targets) return '';
  // The first target can speak for the rest: after readTargets they have the same attributes.
  const { vertexBuf, normalBuf, uvBuf, uvBuf2 } = targets[0];
  return [vertexBuf, normalBuf, uvBuf, uvBuf2].map((buffer) => (buffer ? 't' : 'f')).join('');
}

function toFloats(values: Numbers | undefined): Float32Array | undefined {
  // A Float32Array is returned itself, not copied, so the target then shares memory with the
  // config.
  return values && !(values instanceof Float32Array) ? new Float32Array(values) : values;
}

function reject(message: string): void {
  Plexora_error.fatalError(errors.ILLEGAL_NODE_CONFIG, message);
}
