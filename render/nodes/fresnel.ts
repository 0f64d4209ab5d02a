/*
 * Registers the fresnel node and compiles which fresnel applies to each channel of the objects
 * below. A node's core holds its parameters, and its state holds one core a channel: its own for
 * the channel it feeds, those of the enclosing nodes for the others. Setters write into the core
 * and ask for a new image. Only a colour change that alters whether something is opaque marks the
 * node for compiling again.
 */
import { errors, Plexora_error } from '../core/errors';
import { TEXTURE_FLAGS } from '../core/flags';
import { Plexora_NodeFactory } from '../core/node-factory';
import type { NodeConfig, RGB, StateCore } from '../types';
import { Node } from './node';
import { StateStack } from './state-stack';

export interface FresnelCore extends StateCore {
  applyTo?: string;
  /** A blend bit of `TEXTURE_FLAGS`. */
  blendMode: number;
  /** Red, green, blue, bias. */
  centerColor: Float32Array;
  edgeColor: Float32Array;
  power: number;
}

export type FresnelChannel =
  'diffuse' | 'specular' | 'alpha' | 'reflect' | 'emit' | 'fragment' | 'transparency';

/** The fresnels around an object, one a channel. */
export interface FresnelState extends StateCore, Partial<Record<FresnelChannel, FresnelCore>> {
  /**
   * Set when this node or one around it applies to alpha or transparency.
   */
  transparent: boolean;
  /**
   * Set when such a fresnel reaches full opacity at its centre or its edge.
   */
  partiallyOpaque: boolean;
  hash: string;
}

/** What a node can apply to, with the channel that it feeds. */
const CHANNELS = new Map<string | undefined, FresnelChannel>([
  ['color', 'diffuse'],
  ['specular', 'specular'],
  ['alpha', 'alpha'],
  ['reflect', 'reflect'],
  ['emit', 'emit'],
  ['fragment', 'fragment'],
  ['transparency', 'transparency'],
]);

/**
 * Defaults for colour and bias together; the setters fall back on the fourth number when given no
 * bias.
 */
const CENTER = [1, 1, 1, 1];
const EDGE = [0, 0, 0, 0];

const states = new StateStack<FresnelState>('fresnel', {
  type: 'fresnel',
  coreId: null,
  stateId: 0,
  useCount: 0,
  transparent: false,
  partiallyOpaque: false,
  empty: true,
  hash: '',
});

/** Varies one channel of the objects below with the angle at which their surface is seen. */
export class Fresnel extends Node {
  declare core: FresnelCore;
  private state?: FresnelState;

  static load(): void {
    states.load();
    Plexora_NodeFactory.addNodeType('fresnel', Fresnel);
  }

  override _init(config: NodeConfig): void {
    const { core } = this;
    // The core may be shared, and its later users must not put it back to the defaults.
    if (core.useCount !== 1) return;
    const applyTo = config['applyTo'];
    const blendMode = config['blendMode'] || 'multiply';
    // Leaving it out is no error: the node then feeds no channel and passes on the enclosing ones.
    if (applyTo && !CHANNELS.has(applyTo)) {
      reject(
        "fresnel applyTo value is unsupported - should be either 'color', 'specular', 'alpha', 'reflect', 'emit' or 'fragment'",
      );
    }
    const isBlendMode = blendMode === 'add' || blendMode === 'multiply';
    if (!isBlendMode) {
      reject("texture layer blendMode value is unsupported - should be either 'add' or 'multiply'");
    }
    core.applyTo = applyTo;
    core.blendMode = isBlendMode ? TEXTURE_FLAGS[blendMode as 'add' | 'multiply'] : 0;
    // The arrays have to exist before the setters below run, since those write into them, and
    // setting one colour reads the other as well.
    core.centerColor = new Float32Array(CENTER);
    core.edgeColor = new Float32Array(EDGE);
    core.power = 1;
    // Compared with null so that a bias of 0 counts as given.
    if (config['centerBias'] != null) this.setCenterBias(config['centerBias']);
    if (config['edgeBias'] != null) this.setEdgeBias(config['edgeBias']);
    if (config['power'] != null) this.setPower(config['power']);
    if (config['centerColor']) this.setCenterColor(config['centerColor']);
    if (config['edgeColor']) this.setEdgeColor(config['edgeColor']);
  }

  override _compile(): void {
    this.state ??= this.engine._coreFactory.getCore('fresnel') as FresnelState;
    const { core, state } = this;
    const enclosing = states.getEnclosing(this);
    const channels = [...CHANNELS.values()];
    const ownChannel = CHANNELS.get(core.applyTo);
    for (const channel of channels) {
      // Every channel is written, even with undefined, because the state is reused and would
      // otherwise keep cores from the last compile.
      state[channel] = channel === ownChannel ? core : enclosing[channel];
    }
    const fades = core.applyTo === 'alpha' || core.applyTo === 'transparency';
    state.transparent = enclosing.transparent || fades;
    state.partiallyOpaque = enclosing.partiallyOpaque || this.isOpaqueSomewhere();
    // Follows the order of `CHANNELS`, not of nesting, so color around specular gives the same
    // hash as specular around color. The channels' first letters all differ. Colours, biases and
    // power are left out, so changing them keeps the hash.
    state.hash = channels
      .filter((channel) => state[channel])
      .map((channel) => `${channel[0]}${state[channel]!.blendMode};`)
      .join('');
    states.compileBelow(this, state);
  }

  override _destroy(): void {
    // Only the state is given back here; it exists once the node has been compiled.
    if (this.state) this.engine._coreFactory.putCore(this.state);
  }

  getApplyTo(): string | undefined {
    return this.core.applyTo;
  }
  setCenterBias(bias?: number | null): void {
    this.core.centerColor[3] = bias ?? CENTER[3];
    this.redraw();
  }
  getCenterBias(): number {
    return this.core.centerColor[3];
  }
  setEdgeBias(bias?: number | null): void {
    this.core.edgeColor[3] = bias ?? EDGE[3];
    this.redraw();
  }
  getEdgeBias(): number {
    return this.core.edgeColor[3];
  }
  setPower(power?: number | null): void {
    this.core.power = power ?? 1;
    this.redraw();
  }
  getPower(): number {
    return this.core.power;
  }
  /**
   * A component left out becomes 1, whatever it was before.
   */
  setCenterColor({ r, g, b }: RGB): this {
    return this.setColor('centerColor', [r ?? 1, g ?? 1, b ?? 1]);
  }
  getCenterColor(): RGB {
    const [r, g, b] = this.core.centerColor;
    return { r, g, b };
  }
  setEdgeColor({ r, g, b }: RGB): this {
    return this.setColor('edgeColor', [r ?? 0, g ?? 0, b ?? 0]);
  }
  getEdgeColor(): RGB {
    const [r, g, b] = this.core.edgeColor;
    return { r, g, b };
  }

  /** Objects that become opaque somewhere are drawn in other passes. */
  private setColor(name: 'centerColor' | 'edgeColor', color: number[]): this {
    // Has to be asked before the new colour overwrites the old one.
    const wasOpaque = this.isOpaqueSomewhere();
    // Three numbers fill the first three places, so the bias in the fourth stays.
    this.core[name].set(color);
    if (this.isOpaqueSomewhere() !== wasOpaque) this.engine.coreDirty(this);
    return this.redraw();
  }

  /**
   * Looks only at red, and only at the two ends. Transparency from 1 to 0.5 is opaque nowhere,
   * from 1 to 0 it is at the edge. Other channels never count.
   */
  private isOpaqueSomewhere(): boolean {
    const { applyTo, centerColor, edgeColor } = this.core;
    const [center, edge] = [centerColor[0], edgeColor[0]];
    if (applyTo === 'alpha') return center >= 1 || edge >= 1;
    return applyTo === 'transparency' && (center <= 0 || edge <= 0);
  }

  /**
   * Asks for a new image without compiling anything, and returns the node so that colour setters
   * can be chained.
   */
  private redraw(): this {
    this.engine.display.imageDirty = true;
    return this;
  }
}

function reject(message: string): void {
  Plexora_error.fatalError(errors.NODE_CONFIG_EXPECTED, message);
}
