/*
 * Gives the objects below a model matrix and derives the matrix for their normals from it.
 * `_compile` hands the core itself to the state stack and `setElements` writes into the core's
 * arrays, so moving an object takes a new image but no compile.
 */
import { mat4 } from 'gl-matrix';
import { errors, Plexora_error } from '../core/errors';
import { Plexora_NodeFactory } from '../core/node-factory';
import type { NodeConfig, StateCore } from '../types';
import { Node } from './node';
import { StateStack } from './state-stack';

export interface XFormCore extends StateCore {
  matrix: Float32Array;
  /** The transpose of the inverse. */
  normalMatrix: Float32Array;
}

/**
 * Scratch space for all nodes, which holds nothing of use between two calls of `setElements`.
 */
const inverse = mat4.create();

const states = new StateStack<XFormCore>('modelTransform', {
  type: 'xform',
  coreId: null,
  stateId: 0,
  useCount: 0,
  matrix: mat4.create() as Float32Array,
  normalMatrix: mat4.create() as Float32Array,
});

/** Places the objects below in the world. Nested ones don't combine. */
export class XForm extends Node {
  declare core: XFormCore;

  static load(): void {
    states.load();
    Plexora_NodeFactory.addNodeType('xform', XForm);
  }

  override _init({ elements }: NodeConfig): void {
    // A node that shares an existing core leaves its matrices alone, even if it brings `elements`.
    if (this.core.useCount !== 1) return;
    this.core.matrix = mat4.create() as Float32Array;
    this.core.normalMatrix = mat4.create() as Float32Array;
    if (elements) this.setElements(elements);
  }

  override _compile(): void {
    states.compileBelow(this, this.core);
  }

  setElements(elements: ArrayLike<number>): this {
    const { matrix, normalMatrix } = this.core;
    if (elements.length !== 16) {
      const message = 'Plexora.XForm elements should number 16';
      Plexora_error.fatalError(errors.ILLEGAL_NODE_CONFIG, message);
    }
    // A short list leaves the remaining elements as they were, and a long one is cut off.
    const count = Math.min(elements.length, 16);
    for (let index = 0; index < count; index++) matrix[index] = elements[index];
    // A matrix flattened to nothing has no inverse: the normals stay as they were.
    if (mat4.invert(inverse, matrix)) mat4.transpose(normalMatrix, inverse);
    this.engine.display.imageDirty = true;
    return this;
  }

  getMatrix(): Float32Array {
    // The live array, not a copy: writing to it directly updates neither the normals nor the
    // image.
    return this.core.matrix;
  }
  getElements(): Float32Array {
    return this.core.matrix;
  }
}
