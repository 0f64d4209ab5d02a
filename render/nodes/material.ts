/*
 * Holds the colours and lighting values of a material node in a core that nodes with the same
 * coreId share. Setters write into the vectors of the core in place and mark the image dirty;
 * compiling then hands the core down through the state stack to what lies below. Only a change
 * between opaque and translucent costs more, as it also marks the object list dirty. The first
 * user of a core fills it from its config, through the same setters that callers use later.
 */
import { Plexora_NodeFactory } from '../core/node-factory';
import type { NodeConfig, RGB, StateCore } from '../types';
import { Node } from './node';
import { StateStack } from './state-stack';

const PHONG = 0;
const METALLIC = 1;

const SHINE = 70;

/** Vectors as the shaders take them; their last elements hold single values. */
export interface MaterialCore extends StateCore {
  workflow: number;
  /** Red, green, blue, alpha. */
  baseColor: Float32Array;
  /** Red, green, blue, strength. */
  specularColor: Float32Array;
  /** Red, green, blue, strength. */
  emitColor: Float32Array;
  shine: number;
  metalRoughspecularf0: Float32Array;
  /**
   * Follows from alpha: true while the last element of baseColor is below 1.
   */
  transparent: boolean;
  hash: string;
}

/**
 * What null or a missing value falls back to. Emission is white but has strength 0, so a material
 * does not glow until it is given an emit. The last vector holds metallic, roughness and
 * specularf0 in this order.
 */
const DEFAULTS = {
  baseColor: [1, 1, 1, 1],
  specularColor: [1, 1, 1, 1],
  emitColor: [1, 1, 1, 0],
  metalRoughspecularf0: [1, 1, 0.1, 0],
} as const;

type Vector = keyof typeof DEFAULTS;

const states = new StateStack<MaterialCore>('material', {
  type: 'material',
  coreId: null,
  stateId: 0,
  useCount: 0,
  workflow: PHONG,
  ...createVectors(),
  shine: SHINE,
  transparent: false,
  hash: '',
});

/** Colours and lighting of the objects below. */
export class Material extends Node {
  static readonly PHONG = PHONG;
  static readonly METALLIC = METALLIC;
  /**
   * Only declared, so that no field of this class is initialized over the core that the node
   * already has.
   */
  declare core: MaterialCore;

  static load(): void {
    states.load();
    Plexora_NodeFactory.addNodeType('material', Material);
  }

  /**
   * Runs in full for the first user of a core only. A later node with the same coreId takes the
   * values as they are, and its own config has no effect.
   */
  override _init(config: NodeConfig): void {
    const { core } = this;
    if (core.useCount !== 1) return;
    // The setters write in place, so each core needs arrays of its own; with common ones a colour
    // would spread to other materials.
    Object.assign(core, createVectors(), { shine: SHINE, transparent: false });
    const baseColor = config['color'] ?? config['baseColor'];
    if (baseColor) this.setBaseColor(baseColor);
    if (config['specularColor']) this.setSpecularColor(config['specularColor']);
    if (config['emitColor']) this.setEmitColor(config['emitColor']);
    // Compared with null, not tested for truth, so that a strength of 0 is applied.
    if (config['specular'] != null) this.setSpecular(config['specular']);
    if (config['shine'] != null) this.setShine(config['shine']);
    if (config['emit'] != null) this.setEmit(config['emit']);
    if (config['alpha'] != null) this.setAlpha(config['alpha']);
    if (config['metallic'] != null) this.setMetallic(config['metallic']);
    if (config['roughness'] != null) this.setRoughness(config['roughness']);
    if (config['specularf0'] != null) this.setspecularf0(config['specularf0']);
    // Called without a condition: a config that names no workflow gets PHONG here.
    this.setWorkflow(config['workflow']);
  }

  override _compile(): void {
    // Just the workflow goes in, '0' or '1'. Colours and strengths can change without a new hash.
    this.core.hash = `${this.core.workflow}`;
    states.compileBelow(this, this.core);
  }

  /**
   * An unknown name is reported but does not throw, and the workflow becomes phong, even if it was
   * metallic before.
   */
  setWorkflow(name?: string): this {
    if (name && name !== 'phong' && name !== 'metallic') {
      console.error(`Unsupported Plexora material workflow: ${name}`);
    }
    this.core.workflow = name === 'metallic' ? METALLIC : PHONG;
    return this.redraw();
  }
  getWorkflow(): 'phong' | 'metallic' {
    return this.core.workflow === METALLIC ? 'metallic' : 'phong';
  }

  setBaseColor(color: RGB): this {
    return this.setColorOf('baseColor', color);
  }
  getBaseColor(): Required<RGB> {
    return this.getColorOf('baseColor');
  }
  setColor(color: RGB): this {
    return this.setBaseColor(color);
  }
  getColor(): Required<RGB> {
    return this.getBaseColor();
  }
  setSpecularColor(color: RGB): this {
    return this.setColorOf('specularColor', color);
  }
  getSpecularColor(): Required<RGB> {
    return this.getColorOf('specularColor');
  }
  setEmitColor(color: RGB): this {
    return this.setColorOf('emitColor', color);
  }
  getEmitColor(): Required<RGB> {
    return this.getColorOf('emitColor');
  }

  setSpecular(specular?: number | null): this {
    return this.setElement('specularColor', 3, specular);
  }
  getSpecular(): number {
    return this.core.specularColor[3];
  }
  setShine(shine?: number | null): this {
    this.core.shine = shine ?? SHINE;
    return this.redraw();
  }
  getShine(): number {
    return this.core.shine;
  }
  setEmit(emit?: number | null): this {
    return this.setElement('emitColor', 3, emit);
  }
  getEmit(): number {
    return this.core.emitColor[3];
  }

  /** Objects change lists when they become translucent, or opaque again. */
  setAlpha(alpha?: number | null): this {
    const { core } = this;
    // Taken before the write, to tell a crossing from a mere change: 0.5 to 0.3 stays translucent,
    // 1 to 0.999 crosses. The element is read back as a 32-bit float, so 0.99999999 is stored as 1
    // and counts as opaque.
    const wasTransparent = core.baseColor[3] < 1;
    this.setElement('baseColor', 3, alpha);
    core.transparent = core.baseColor[3] < 1;
    if (core.transparent !== wasTransparent) this.engine.display.objectListDirty = true;
    return this;
  }
  getAlpha(): number {
    return this.core.baseColor[3];
  }

  setMetallic(metallic?: number | null): this {
    return this.setElement('metalRoughspecularf0', 0, metallic);
  }
  getMetallic(): number {
    return this.core.metalRoughspecularf0[0];
  }
  setRoughness(roughness?: number | null): this {
    return this.setElement('metalRoughspecularf0', 1, roughness);
  }
  getRoughness(): number {
    return this.core.metalRoughspecularf0[1];
  }
  setspecularf0(specularf0?: number | null): this {
    return this.setElement('metalRoughspecularf0', 2, specularf0);
  }
  getspecularf0(): number {
    return this.core.metalRoughspecularf0[2];
  }

  /** What a colour leaves out takes its default, not the value it had. */
  private setColorOf(vector: Vector, { r, g, b }: RGB): this {
    const defaults = DEFAULTS[vector];
    // Writes three elements and leaves the fourth, so alpha or strength survives a new colour.
    // With { r: 0.5 } the base colour becomes 0.5, 1, 1, whatever green and blue were.
    this.core[vector].set([r ?? defaults[0], g ?? defaults[1], b ?? defaults[2]]);
    return this.redraw();
  }

  private getColorOf(vector: Vector): Required<RGB> {
    // The caller gets a copy; changing it does not touch the core. Values come back in 32-bit
    // precision, so 0.1 is not exactly 0.1.
    const [r, g, b] = this.core[vector];
    return { r, g, b };
  }

  private setElement(vector: Vector, index: number, value?: number | null): this {
    // Null and undefined restore the default of this one element, while 0 is stored as it is.
    this.core[vector][index] = value ?? DEFAULTS[vector][index];
    return this.redraw();
  }

  private redraw(): this {
    this.engine.display.imageDirty = true;
    return this;
  }
}

/**
 * Makes new arrays at every call, so that DEFAULTS and the cores never share memory.
 */
function createVectors(): Record<Vector, Float32Array> {
  return {
    baseColor: new Float32Array(DEFAULTS.baseColor),
    specularColor: new Float32Array(DEFAULTS.specularColor),
    emitColor: new Float32Array(DEFAULTS.emitColor),
    metalRoughspecularf0: new Float32Array(DEFAULTS.metalRoughspecularf0),
  };
}
